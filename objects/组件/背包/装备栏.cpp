#include "objects/组件/背包/装备栏.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/system/clock.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "objects/组件/背包/快捷栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(装备栏, field_range("长按拖拽时长", 0.1, 2), field_range("双击售出间隔", 0.1, 1),
              field_range("最小格子数", 0, 7), field_range("最大格子数", 0, 7), field_range("同槽触发去重时间", 0, 0.5))

namespace {
bool 战斗锁定(const Node& 节点, const 物品堆& 内容) {
	return 内容.物品.as<RelicResource>() && 背包::是否战斗锁定(节点);
}
}

装备栏* 装备栏::查找(const Tree& 树, const EquipNode& 装备节点) {
	装备栏* 找到 = nullptr;
	树.each_in_group(投放组::装备栏, [&](Node& 节点) {
		auto 栏 = dynamic_cast<装备栏*>(&节点);
		if (!找到 && 栏 && 栏->当前监听装备节点() == &装备节点) 找到 = 栏;
	});
	return 找到;
}

void 装备栏::enter() { join_group(投放组::装备栏); }

// --- The hero on display

void 装备栏::frame(double) {
	if (当前监听装备节点()) return;
	auto 英雄 = 自动查找装备节点 ? 全队(*tree()).第一个() : nullptr;
	auto 新的 = 英雄 ? dynamic_cast<EquipNode*>(英雄->获取装备组件()) : nullptr;
	if (新的 || !_显示槽位.empty()) bind_equip_node(新的);
}

void 装备栏::bind_equip_node(EquipNode* 新装备节点) {
	if (auto 原先 = _装备.get()) {
		原先->装备已刷新.disconnect(*this, &装备栏::手动刷新);
		原先->装备视觉触发.disconnect(*this, &装备栏::装备触发);
	}
	_装备 = 新装备节点;
	_上次触发毫秒.clear();
	if (新装备节点) {
		if (启用第三圣遗物槽位) 新装备节点->设置第三圣遗物槽位启用(true);
		新装备节点->装备已刷新.connect(*this, &装备栏::手动刷新);
		新装备节点->装备视觉触发.connect(*this, &装备栏::装备触发);
	}
	手动刷新();
}

主角色* 装备栏::投放目标角色() {
	auto 装备 = 当前监听装备节点();
	return 装备 ? 装备->ancestor<主角色>() : nullptr;
}

// --- Cells: as many as there are pieces, in the order of their slots

void 装备栏::手动刷新() {
	_显示槽位.clear();
	auto 装备 = 当前监听装备节点();
	for (Id 槽位 : EquipNode::槽位名列表) {
		bool 停用 = 槽位 == "圣遗物3" && 装备 && !装备->是否启用第三圣遗物槽位();
		if (装备 && !停用 && 装备->获取装备资源(槽位)) _显示槽位.push_back(槽位);
	}
	const auto 格数 = std::size_t(std::clamp(int(_显示槽位.size()), 最小格子数, std::max(最小格子数, 最大格子数)));
	_显示槽位.resize(std::min(_显示槽位.size(), 格数));
	备足格子(格数);
	for (std::size_t i = 0; i < _格子.size(); i++) {
		_格子[i]->设置物品堆叠(i < _显示槽位.size() ? 物品堆(装备->获取装备资源(_显示槽位[i])) : 物品堆());
		_格子[i]->set_visible(i < 格数);
	}
}

void 装备栏::备足格子(std::size_t 数量) {
	while (_格子.size() < 数量 && 槽位容器 && 物品格子场景) {
		auto& 新的 = 槽位容器->add(物品格子场景->make<物品格子>());
		新的.长按时长 = 长按拖拽时长;
		新的.slot_clicked.connect(*this, &装备栏::点击格子);
		新的.slot_long_press_started.connect(*this, &装备栏::拿起);
		_格子.emplace_back(新的);
	}
}

Id 装备栏::槽位名(const 物品格子& 格子) const {
	for (std::size_t i = 0; i < _显示槽位.size(); i++)
		if (_格子[i].get() == &格子) return _显示槽位[i];
	return {};
}

void 装备栏::装备触发(Id 槽位, const EquipmentResource& 装备, Id) {
	for (std::size_t i = 0; i < _显示槽位.size(); i++) {
		if (_显示槽位[i] != 槽位 || _格子[i]->获取内容().物品.get() != &装备) continue;
		auto 现在 = tree()->clock().milliseconds();
		auto [上次, 首次] = _上次触发毫秒.try_emplace(槽位, 现在);
		if (!首次 && 现在 - 上次->second < std::lround(同槽触发去重时间 * 1000)) return;
		上次->second = 现在;
		_格子[i]->播放装备触发动画();
	}
}

// --- Taps. If an open page accepts the piece, a double tap moves it there, and a single tap waits for a second one

void 装备栏::点击格子(物品格子& 格子) {
	const auto 物 = 获取投放物(格子);
	for (auto [面板组, 单击] : {std::pair(投放组::售出栏, &装备栏::切换详情), {投放组::熔炉, &装备栏::打开选择}}) {
		if (!物.内容 || !投放目标::查找(*tree(), 面板组, 物, false)) continue;
		if (!格子.成双点击(双击售出间隔)) return 稍后(格子, 面板组, 单击);
		_延迟动作.stop();
		if (!选中格子::快速投放(*this, 格子, 面板组) && 面板组 == 投放组::熔炉) 打开选择(格子);
		return;
	}
	打开选择(格子);
}

void 装备栏::稍后(物品格子& 格子, Id 面板组, void (装备栏::*动作)(物品格子&)) {
	_延迟动作.stop();
	_延迟动作 =
	    tween(*this, {.scaled = false}).wait(双击售出间隔).then().call([=, this, &格子, 物品 = 格子.获取内容().物品] {
		    auto 物 = 获取投放物(格子);
		    if (物.内容.物品 == 物品 && 投放目标::查找(*tree(), 面板组, 物, false)) (this->*动作)(格子);
	    });
}

void 装备栏::切换详情(物品格子& 格子) {
	if (auto 宿主 = 背包面板节点::查找(*tree())) 宿主->更新物品详情面板(格子.获取内容().物品, &格子);
}

void 装备栏::打开选择(物品格子& 格子) {
	切换详情(格子);
	auto 宿主 = 背包面板节点::查找(*tree());
	if (!宿主 || !宿主->是当前物品详情来源(格子)) return; // this tap has closed the details, so the actions stay closed
	if (auto 快捷 = 宿主->first<快捷栏>()) 快捷->打开装备外部选择栏(*this, 格子);
}

void 装备栏::关闭详情() {
	auto 宿主 = 背包面板节点::查找(*tree());
	if (!宿主) return;
	宿主->关闭物品详情面板();
	if (auto 快捷 = 宿主->first<快捷栏>()) 快捷->关闭外部选择栏(true);
}

操作结果 装备栏::脱下装备到背包(物品格子& 格子) {
	const auto 物 = 获取投放物(格子);
	auto 包 = 背包::查找(*tree());
	if (!物.内容 || !包) return 失败("missing_item");
	if (战斗锁定(*this, 物.内容)) return 失败("battle_locked", 背包::战斗取下限制提示);
	if (auto 结果 = 包->尝试收入背包(物.内容.物品); !结果) return 失败<操作结果>(结果);
	交出(格子, 物, {});
	return {};
}

// --- Dropped items

// A little larger than the bar: its cells have so little height that a finger easily misses them.
Rect 装备栏::获取拖拽判定矩形() const { return screen_rect().grown(4); }

bool 装备栏::可以接收(const 投放物& 物) {
	if (物.内容.物品.as<EquipmentResource>()) return 当前监听装备节点();
	return 消耗品投放目标::可以接收(物);
}

// Returns the slot for a dropped item. For a relic that is the relic slot under the finger, else a free one, else the
// first one.
Id 装备栏::接收槽位(const 投放物& 物) const {
	if (!物.内容.物品.as<RelicResource>()) return 物.内容.物品->获取装备槽位名();
	auto 圣遗物槽 = _装备->获取圣遗物槽位名列表();
	for (std::size_t i = 0; i < _显示槽位.size(); i++)
		if (std::ranges::find(圣遗物槽, _显示槽位[i]) != 圣遗物槽.end() && _格子[i]->screen_rect().contains(物.位置))
			return _显示槽位[i];
	auto 空槽 = std::ranges::find_if(圣遗物槽, [&](Id 槽位) { return !_装备->获取装备资源(槽位); });
	return 空槽 == 圣遗物槽.end() ? 圣遗物槽.front() : *空槽;
}

投放结果 装备栏::尝试接收(const 投放物& 物) {
	if (!可以接收(物)) return 失败<投放结果>("not_accepted");
	if (!物.内容.物品.as<EquipmentResource>()) return 消耗品投放目标::尝试接收(物);
	const Id 槽位 = 接收槽位(物);
	投放结果 答;
	答.接收数量 = 1;
	答.换回 = _装备->获取装备资源(槽位);
	auto 结果 = 战斗锁定(*this, 答.换回) ? 失败("battle_locked") : _装备->设置装备资源(槽位, 物.内容.物品);
	if (结果) return 答;
	for (auto [原因, 提示] : {std::pair(Id("battle_locked"), 背包::战斗取下限制提示),
	                          {Id("duplicate_relic"), 重复圣遗物提示},
	                          {Id("role_locked_relic"), 职业不符圣遗物提示}})
		if (结果.reason == 原因) 提醒玩家(*this, 结果.message = 提示);
	return 失败<投放结果>(结果);
}

// --- Items dragged away

void 装备栏::拿起(物品格子& 格子) {
	_延迟动作.stop();
	if (auto 手 = 选中格子::查找(*tree())) 手->开始拖拽(*this, 格子);
}

投放物 装备栏::获取投放物(物品格子& 格子) {
	Id 槽位 = 槽位名(格子);
	auto 装备 = 当前监听装备节点();
	if (!装备 || 槽位.empty()) return {};
	return {装备->获取装备资源(槽位), {}, *装备, 槽位};
}

std::span<const Id> 装备栏::投放次序() const {
	static constexpr std::array 次序{投放组::熔炉, 投放组::售出栏, 投放组::背包面板};
	return 次序;
}

bool 装备栏::交出(物品格子&, const 投放物& 物, const 投放结果& 结果) {
	auto 穿着者 = 物.穿着者.alive();
	if (!穿着者 || !穿着者->设置装备资源(物.槽位名, 结果.换回.物品)) return false;
	关闭详情();
	return true;
}
