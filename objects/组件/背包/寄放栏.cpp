#include "objects/组件/背包/寄放栏.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/equip_node.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/背包/物品格子.h"

DEFINE_FIELDS(寄放栏, field_range("长按拖拽时长", 0.1, 2), field_range("双击取回间隔", 0.1, 1))

void 寄放栏::ready() {
	each([this](Node& 节点) {
		auto 格子 = dynamic_cast<物品格子*>(&节点);
		if (!格子) return;
		_各处.push_back({.格子 = *格子});
		格子->长按时长 = 长按拖拽时长;
		格子->slot_clicked.connect(*this, &寄放栏::点击);
		格子->slot_long_press_started.connect(*this, &寄放栏::提起);
	});
}

// --- Contents

int 寄放栏::格号(const 物品格子& 格子) const {
	return int(std::ranges::find(_各处, &格子, [](auto& 处) { return 处.格子.get(); }) - _各处.begin());
}

const 物品堆& 寄放栏::获取内容(int 格) const { return _各处[std::size_t(格)].格子->获取内容(); }

void 寄放栏::设置内容(int 格, 物品堆 新的) {
	const bool 同一件 = 新的.物品 == 获取内容(格).物品;
	放上(格, std::move(新的), 同一件 ? _各处[std::size_t(格)].来处 : 投放物());
}

void 寄放栏::放上(int 格, 物品堆 新的, 投放物 来处) {
	auto& 处 = _各处[std::size_t(格)];
	处.来处 = std::move(来处);
	处.格子->设置物品堆叠(std::move(新的));
	内容变化();
}

bool 寄放栏::可动手() const {
	return std::ranges::any_of(_各处, [](auto& 处) { return bool(处.格子->获取内容()); });
}

void 寄放栏::点亮(Button& 按钮) const {
	按钮.set_look(可动手() ? theme_entry(按钮, "主题/按钮_主要").as<ButtonLook>() : nullptr);
}

// --- Receiving items

int 寄放栏::指下格(Vec2 屏幕位置) const {
	auto 找到 = std::ranges::find_if(
	    _各处, [&](auto& 处) { return 处.格子->visible() && 处.格子->screen_rect().contains(屏幕位置); });
	return 找到 == _各处.end() ? -1 : int(找到 - _各处.begin());
}

// A piece that comes from a hero needs an empty cell. In an exchange the hero would have to wear the cell's former
// content, which might not suit him. Equal items add up, but a piece that a hero wore stays alone: it goes back to him.
int 寄放栏::自由格(const 投放物& 物, int 指下) const {
	auto 同样 = [&](int 格) { return 获取内容(格).物品 == 物.内容.物品; };
	auto 可相加 = [&](int 格) { return 同样(格) && !物.穿着者 && !_各处[std::size_t(格)].来处.穿着者; };
	if (指下 >= 0 && (!获取内容(指下) || (同样(指下) ? 可相加(指下) : !物.穿着者))) return 指下;
	int 空格 = -1;
	for (int 格 = 0; 格 < 格数(); 格++) {
		if (可相加(格)) return 格;
		if (!获取内容(格) && 空格 < 0) 空格 = 格;
	}
	return 空格;
}

投放结果 寄放栏::放入(const 投放物& 物, int 指下) {
	const 安排 这里 =
	    安排物品 ? 安排物品(物) : 安排{.格 = 自由格(物, 指下), .数量 = 物.内容.数量, .拒绝提示 = 已满提示};
	if (这里.格 < 0 || 这里.数量 <= 0) {
		if (!这里.拒绝提示.empty()) 提醒玩家(*this, 这里.拒绝提示);
		return 失败<投放结果>("full", 这里.拒绝提示);
	}
	_原来处 = _各处[std::size_t(这里.格)].来处;
	投放结果 答;
	答.目标格 = 这里.格;
	答.接收数量 = 这里.数量;
	物品堆 新的(物.内容.物品, 这里.数量);
	auto& 原有 = 获取内容(这里.格);
	if (原有.物品 == 新的.物品)
		新的.数量 += 原有.数量; // no upper limit: stacks are only limited in the backpack
	else
		答.换回 = 原有;
	放上(这里.格, std::move(新的), 物);
	收到物品();
	return 答;
}

void 寄放栏::撤销接收(const 投放物& 物, const 投放结果& 结果) {
	auto 余下 = 获取内容(结果.目标格);
	余下.提取数量(结果.接收数量);
	放上(结果.目标格, 结果.换回 ? 结果.换回 : 余下, _原来处);
}

// --- Returning items

static bool 可穿回(const 投放物& 来处) { return 来处.穿着者.alive() && !来处.穿着者->获取装备资源(来处.槽位名); }

操作结果 寄放栏::交还(int 格, const 物品堆& 什么) {
	auto& 来处 = _各处[std::size_t(格)].来处;
	auto 装备 = 什么.物品.as<EquipmentResource>(); // after the forge's work the piece may not suit the hero any more
	if (可穿回(来处) && 装备 && 来处.穿着者->适合(*装备) && 来处.穿着者->设置装备资源(来处.槽位名, 装备)) return {};
	auto 包 = 背包::查找(*tree());
	if (!包) return 失败("inventory", "找不到背包");
	// What comes back unchanged lies in the backpack again. Only something new may be put on automatically.
	if (什么.物品 == 获取内容(格).物品) return 包->尝试收入背包(什么.物品, 什么.数量, 来处.搁着);
	return 包->尝试添加物品(什么.物品, 什么.数量);
}

bool 寄放栏::可全部退回() const {
	// If two pieces come from the same slot, only one goes back there. The other one needs room in the backpack.
	std::set<std::pair<EquipNode*, Id>> 穿回;
	std::vector<物品堆> 其余;
	for (auto& [格子, 来处] : _各处)
		if (auto& 内容 = 格子->获取内容();
		    内容 && !(可穿回(来处) && 穿回.emplace(来处.穿着者.get(), 来处.槽位名).second))
			其余.push_back(内容);
	auto 包 = 背包::查找(*tree());
	return 其余.empty() || (包 && 包->是否可接收物品列表(其余));
}

bool 寄放栏::尽量全部退回() {
	// What can go to the miracle row comes last, since it has room there when the normal slots are full. What came from
	// the row returns first: then the row may refuse another one of its kind, which needs a normal slot.
	auto 包 = 背包::查找(*tree());
	auto 先后 = [&](int 格) {
		return std::pair(包 && 背包::是奇迹格(包->查找空格(*获取内容(格).物品)), _各处[std::size_t(格)].来处.搁着);
	};
	std::vector<int> 其余;
	for (int 格 = 0; 格 < 格数(); 格++)
		if (获取内容(格)) 其余.push_back(格);
	while (!其余.empty()) {
		auto 下一个 = std::ranges::min_element(其余, {}, 先后);
		if (交还(*下一个, 获取内容(*下一个))) 清空(*下一个);
		其余.erase(下一个);
	}
	return std::ranges::none_of(_各处, [](auto& 处) { return bool(处.格子->获取内容()); });
}

void 寄放栏::清场() {
	结束拖拽();
	锁定 = true;
	auto 包 = 背包::查找(*tree());
	if (尽量全部退回() || !包) return;
	for (int 格 = 0; 格 < 格数(); 格++)
		if (auto 内容 = 获取内容(格)) {
			清空(格);
			包->有空位时放入(内容);
		}
	提醒玩家(*this, "背包已满，其余物品有空位时自动放回");
}

// --- Fingers

void 寄放栏::点击(物品格子& 格子) {
	const int 格 = 格号(格子);
	auto 内容 = 获取内容(格);
	if (!内容 || 锁定) return;
	auto& 来处 = _各处[std::size_t(格)].来处;
	const bool 单个 = 点击即收({.内容 = 内容, .穿着者 = 来处.穿着者, .槽位名 = 来处.槽位名});
	if (!单个 && !格子.成双点击(双击取回间隔)) return;
	const int 数量 = 单个 ? 1 : 内容.数量;
	if (!交还(格, {内容.物品, 数量})) return 提醒玩家(*this, 无法退回提示);
	内容.提取数量(数量);
	设置内容(格, 内容);
}

void 寄放栏::提起(物品格子& 格子) {
	if (auto 手 = 选中格子::查找(*tree()); 手 && !锁定) 手->开始拖拽(*this, 格子);
}

void 寄放栏::结束拖拽() {
	if (auto 手 = 选中格子::查找(*tree())) 手->放弃拖拽();
}

投放物 寄放栏::获取投放物(物品格子& 格子) {
	return {.内容 = 格子.获取内容(), .搁着 = _各处[std::size_t(格号(格子))].来处.搁着};
}

std::span<const Id> 寄放栏::投放次序() const {
	static constexpr Id 次序[] = {投放组::背包面板};
	return 次序;
}

// If the target gives another item in exchange, that item goes into this cell. It goes into the backpack instead
// if the page assigns the cells (安排物品), or if both items are the same.
bool 寄放栏::交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) {
	const bool 换来 = 结果.换回 && !安排物品 && 结果.换回.物品 != 物.内容.物品;
	const bool 搁着 = !背包::是奇迹格(结果.目标格); // where it lay
	auto 包 = 背包::查找(*tree());
	if (结果.换回 && !换来 && !包->尝试收入背包(结果.换回.物品, 结果.换回.数量, 搁着)) return false;
	放上(格号(格子), 换来 ? 结果.换回 : 物品堆(), {.搁着 = 搁着});
	return true;
}

void 寄放栏::自行放下(物品格子& 格子, const 投放物& 物) {
	const int 从 = 格号(格子), 到 = 指下格(物.位置);
	if (安排物品 || 到 < 0 || 到 == 从) return;
	auto &这里 = _各处[std::size_t(从)], &那里 = _各处[std::size_t(到)];
	std::swap(这里.来处, 那里.来处);
	auto 原有 = 那里.格子->获取内容();
	那里.格子->设置物品堆叠(这里.格子->获取内容());
	这里.格子->设置物品堆叠(原有);
	内容变化();
}
