#include "objects/组件/背包/背包主面板.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/relic_resource.h"
#include "engine/tree/tree.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包选择栏.h"
#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(背包主面板, field_range("双击售出间隔", 0.1, 1))

namespace {
constexpr int 同屏行数 = 3;
constexpr float 未展开不透明度 = 0.4f;
}

void 背包主面板::enter() { join_group(投放组::背包面板); }

void 背包主面板::ready() {
	_包 = child<背包>("背包");
	_选择栏 = child<背包选择栏>("选择栏");
	_列表 = child<ScrollBox>("列表");
	_更多 = child<Control>("更多");
	auto 收集 = [this](Node& 行) {
		for (Node* 节点 : 行.children())
			if (auto 格子 = dynamic_cast<物品格子*>(节点)) _格子.push_back(格子);
	};
	if (auto 行列 = find("列表/边/行"))
		for (Node* 行 : 行列->children()) {
			_行.push_back(dynamic_cast<Control*>(行));
			收集(*行);
		}
	if (auto 奇迹行 = child("奇迹")) 收集(*奇迹行);
	for (auto& 格子 : _格子) {
		格子->slot_clicked.connect(*this, &背包主面板::处理点击);
		格子->slot_long_press_started.connect(*this, &背包主面板::提起);
	}
	_包->物品变化.connect(*this, &背包主面板::刷新);
	_列表->scrolled.connect(*this, [this] {
		刷新背包行显示();
		if (_选择栏->当前格子()) 关闭详情(); // the actions belong to a cell that has now moved away
	});
	became_visible.connect(*this, &背包主面板::刷新更多提示);
	became_hidden.connect(*this, [this] {
		_待打开.stop();
		_选择栏->关闭(true);
		刷新背包行显示();
	});
	刷新();
}

// --- Content

物品格子* 背包主面板::获取格子控件(int 格号) const {
	return 格号 >= 0 && 格号 < int(_格子.size()) ? _格子[std::size_t(格号)].get() : nullptr;
}

int 背包主面板::获取格号(const 物品格子& 格子) const {
	auto 找到 = std::ranges::find(_格子, &格子, &Ref<物品格子>::get);
	return 找到 == _格子.end() ? -1 : int(找到 - _格子.begin());
}

void 背包主面板::刷新() {
	for (int 格号 = 0; 格号 < int(_格子.size()); 格号++) _格子[std::size_t(格号)]->设置物品堆叠(_包->格子(格号));
	刷新背包行显示();
}

// A further row opens when the others are full. The first 同屏行数 rows are always visible, but pale until they open.
// While the list is scrolled, no row vanishes: that would move the list under the finger.
void 背包主面板::刷新背包行显示() {
	const int 占用 = int(_包->获取全部背包物品列表().size());
	const bool 滚动着 = visible_in_tree() && _列表->offset() > 0;
	int 容量 = 0;
	for (int 第几行 = 0; auto& 行 : _行) {
		auto 余下 = _包->普通格子().subspan(std::size_t(第几行 * 背包::每行格数));
		bool 展开 = 第几行 == 0 || 占用 > 容量 || std::ranges::any_of(余下, [](auto& 堆) { return bool(堆); });
		if (展开) 容量 += 背包::每行格数;
		行->tint.a = 展开 ? 1 : 未展开不透明度;
		行->set_visible(展开 || 第几行 < 同屏行数 || (滚动着 && 行->visible()));
		第几行++;
	}
	刷新更多提示();
}

void 背包主面板::刷新更多提示() { _更多->set_visible(_列表->offset() + 1 < _列表->furthest()); }

// --- Items that fly in

// Returns the item's cell or, if the cell is scrolled out of sight, the list. While the backpack is closed, returns the
// button that opens the backpack.
Control* 背包主面板::获取场景物品飞行目标(int 格号) {
	Control* 目标 = 获取格子控件(格号);
	if (目标 && 查找格号(*tree(), 目标->screen_rect().center()) != 格号) 目标 = _列表.get();
	if (auto 主节点 = ancestor<背包面板节点>()) return 主节点->获取场景物品飞行目标(目标);
	return 目标 && 目标->visible_in_tree() ? 目标 : this;
}

void 背包主面板::播放场景物品格子弹跳(int 格号) {
	Control* 目标 = 获取场景物品飞行目标(格号);
	if (目标 == _列表.get() || 目标 == this) return;
	tween(*目标, {.pause = PauseRule::RunsOn})
	    .to("scale", Vec2{1.16, 1.16}, 0.12)
	    .from(Vec2{1, 1})
	    .ease(Ease::BackOut)
	    .then()
	    .to("scale", Vec2{1, 1}, 0.16)
	    .ease(Ease::SineOut);
}

// --- Dropped items

投放结果 背包主面板::尝试接收(const 投放物& 物) {
	auto 拒绝 = [this](Id 原因, const char* 消息) {
		提醒玩家(*this, 消息);
		return 失败<投放结果>(原因, 消息);
	};
	auto& 物品 = 物.内容.物品;
	if (物.穿着者 && 物品.as<RelicResource>() && 背包::是否战斗锁定(*this))
		return 拒绝("battle_locked", 背包::战斗取下限制提示);
	int 格号 = 查找格号(*tree(), 物.位置);
	if (格号 < 0) 格号 = _包->查找空格(*物品, 物.搁着);
	if (格号 < 0) return 拒绝("inventory_full", "背包已满");
	// The hero puts on the cell's former item in exchange, so that item must fit into the same slot.
	auto& 原有 = _包->格子(格号).物品;
	if (物.穿着者 && 原有 && 原有->获取装备槽位名() != 物品->获取装备槽位名()) return 失败<投放结果>("not_admitted");
	auto 换入 = _包->尝试换入格子(格号, 物.内容);
	if (!换入) return 换入.message.empty() ? 失败<投放结果>(换入) : 拒绝(换入.reason, 换入.message.c_str());

	投放结果 答;
	答.接收数量 = 物.内容.数量;
	答.换回 = 换入.换出;
	答.展示换回 = true;
	答.目标格 = 格号;
	return 答;
}

void 背包主面板::撤销接收(const 投放物& 物, const 投放结果& 结果) {
	int 其余 = 物.内容.数量 - _包->从格子提取(结果.目标格, 物.内容.数量);
	if (其余 > 0) _包->尝试移除物品(*物.内容.物品, 其余);
	_包->放入格子(结果.目标格, 结果.换回);
}

// --- Items dragged away

void 背包主面板::提起(物品格子& 格子) {
	_待打开.stop();
	if (auto 携带者 = 选中格子::查找(*tree())) 携带者->开始拖拽(*this, 格子);
}

投放物 背包主面板::获取投放物(物品格子& 格子) {
	const int 格号 = 获取格号(格子);
	return {.内容 = _包->格子(格号), .搁着 = !背包::是奇迹格(格号)};
}

std::span<const Id> 背包主面板::投放次序() const {
	static constexpr Id 次序[] = {投放组::熔炉, 投放组::售出栏, 投放组::消耗品, 投放组::装备栏};
	return 次序;
}

bool 背包主面板::交出(物品格子& 格子, const 投放物&, const 投放结果& 结果) {
	const int 格号 = 获取格号(格子);
	if (!结果.换回) return _包->从格子提取(格号, 结果.接收数量) == 结果.接收数量;
	// The item that comes in exchange needs this cell, so the target must have taken the whole stack.
	return 结果.接收数量 == _包->格子(格号).数量 && _包->尝试换入格子(格号, 结果.换回);
}

// --- Taps

void 背包主面板::处理点击(物品格子& 格子) {
	_待打开.stop();
	auto 物 = 获取投放物(格子);
	if (!物.内容) return 关闭详情();
	auto 熔炉 = 投放目标::查找(*tree(), 投放组::熔炉, 物, false);
	if (熔炉 && 熔炉->点击即收(物) && 选中格子::快速投放(*this, 格子, 投放组::熔炉)) return 关闭详情();
	if (格子.成双点击(双击售出间隔)) return 处理双击(格子);
	_待打开 = tween(*this, real_time).wait(双击售出间隔).then();
	_待打开.call([this, 谁 = Ref(格子), 物品 = 物.内容.物品] {
		if (谁 && 获取投放物(*谁).内容.物品 == 物品) 打开选择栏(*谁);
	});
}

void 背包主面板::处理双击(物品格子& 格子) {
	关闭详情();
	for (Id 组 : {投放组::熔炉, 投放组::售出栏}) {
		auto 目标 = 投放目标::查找(*tree(), 组, 获取投放物(格子), false);
		if (!目标) continue;
		if (!选中格子::快速投放(*this, 格子, 组) && 目标->拒绝后选择()) 打开选择栏(格子);
		return;
	}
}

// Closes the item's details and its actions.
void 背包主面板::关闭详情() {
	if (auto 主节点 = 背包面板节点::查找(*tree())) 主节点->关闭物品详情面板();
}

void 背包主面板::打开选择栏(物品格子& 格子) {
	const int 格号 = 获取格号(格子);
	_选择栏->打开(格号, 格子);
	if (auto 主节点 = 背包面板节点::查找(*tree())) 主节点->更新物品详情面板(_包->格子(格号).物品, &格子);
}
