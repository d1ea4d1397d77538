/*
 * Gives developers items, a direct start in the test scene and unlocked levels. Changes of the
 * debug mode, of a field or of the tree only queue a hand-out; the deferred step then tries to
 * equip each item and falls back to the backpack. A record of scene and item keeps the many
 * triggers from giving anything twice. The manual request shares the equip step but ignores that
 * record.
 */
#include "code/核心/调试开关.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/在场.h"
#include "code/核心/game.h"
#include "code/物品/物品定义.h"
#include "code/物品/背包.h"
#include "code/物品/装备组件.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/system/text.h"

DEFINE_FIELDS(调试开关)

namespace {
constexpr Id 测试场景路径 = "objects/screen/test_screen";

std::string 显示名称(const 物品定义& 物品) { return first_text({物品.title, 物品.name(), "未命名物品"}); }
}

Game* 调试开关::game() const { return dynamic_cast<Game*>(parent()); }

void 调试开关::enter() {
	if (!game()) return;
	game()->调试模式变化.connect(*this, &调试开关::排队发放物品);
	// Heroes and the backpack may enter the tree long after their scene.
	tree()->node_added.connect(*this, &调试开关::排队发放物品);
	if (启动直接进入测试场景) defer([this] { 进入测试场景(); });
}

// Unlocking works outside the tree check, while item fields matter only once the node is in the
// tree.
void 调试开关::field_changed(Id 字段) {
	if (字段 == "调试解锁全部地图关卡") {
		if (调试解锁全部地图关卡) defer([this] { 解锁全部关卡(); });
	} else if (in_tree()) {
		排队发放物品();
	}
}

// --- Items

std::vector<Res<物品定义>> 调试开关::获取调试物品() const {
	std::vector<Res<物品定义>> 物品列表;
	// An item that is set both alone and in the list is given once; empty entries are dropped.
	auto 加入 = [&](const Res<物品定义>& 物品) {
		if (物品 && std::ranges::find(物品列表, 物品) == 物品列表.end()) 物品列表.push_back(物品);
	};
	加入(调试获得物品);
	std::ranges::for_each(调试获得物品列表, 加入);
	return 物品列表;
}

bool 调试开关::当前场景不发物品() const {
	auto 场景 = dynamic_cast<不发调试物品*>(tree()->current_scene());
	return 场景 && 场景->disables_debug_auto_equip();
}

// Many nodes can enter in one frame. The flag turns all their signals into a single deferred
// hand-out.
void 调试开关::排队发放物品() {
	if (_发放已排队 || !调试自动获得物品 || !game() || !game()->是否启用调试模式()) return;
	if (!调试获得物品 && 调试获得物品列表.empty()) return;
	_发放已排队 = true;
	defer([this] { 发放物品(); });
}

void 调试开关::发放物品() {
	// Cleared before the early returns, or no later hand-out could be queued.
	_发放已排队 = false;
	// Checked again, because the mode, the switch or the scene may have changed since queuing.
	if (!game()->是否启用调试模式() || !调试自动获得物品 || 当前场景不发物品()) return;
	for (auto& 物品 : 获取调试物品()) {
		// The key holds the scene object, not its path, so loading the same scene again gives the
		// items again.
		std::pair 键(Ref(tree()->current_scene()).object_id(), 物品.get());
		if (_已发放.contains(键)) continue;
		auto 装备 = 尝试直接装备(物品);
		// Both an item that can't be worn and a failed attempt to equip it lead to the backpack.
		if (!装备 || !*装备) {
			auto 面板 = 背包::查找(*tree());
			if (!面板) return; // there is no backpack yet; the other items are given when it comes
			// Not recorded as given, so the next trigger tries this item again.
			if (!面板->尝试添加物品(物品)) continue;
		}
		_已发放.insert(键);
		game()->消息提醒((装备 && *装备 ? "调试装备：" : "调试获得：") + 显示名称(*物品));
	}
}

操作结果 调试开关::调试获得指定物品(Res<物品定义> 物品, bool 显示消息) {
	auto 提醒 = [&](const std::string& 消息) {
		if (显示消息 && game()) game()->消息提醒(消息);
	};
	if (!物品) 物品 = 调试获得物品;
	if (!game() || !game()->是否启用调试模式()) {
		提醒("调试模式未开启，不能直接获得物品");
		return 失败("debug_disabled");
	}
	if (!物品) {
		提醒("请先在 Game 的调试获得物品里指定资源");
		return 失败("empty_item");
	}
	if (当前场景不发物品()) return 失败("debug_equip_disabled_in_scene");
	if (auto 装备 = 尝试直接装备(物品); 装备 && *装备) {
		提醒("调试装备：" + 显示名称(*物品));
		return *装备;
	}
	auto 面板 = 背包::查找(*tree());
	if (!面板) {
		提醒("未找到背包面板，无法加入调试物品");
		return 失败("inventory_not_found");
	}
	auto 结果 = 面板->尝试添加物品(物品);
	if (结果)
		提醒("调试获得：" + 显示名称(*物品));
	else
		提醒(结果.reason == "inventory_full" ? "背包已满，无法加入调试物品" : "调试物品加入失败");
	return 结果;
}

// Three outcomes: empty if the item's slot isn't in the table, a failure if equipping didn't work,
// or a success whose reason names the slot.
std::optional<操作结果> 调试开关::尝试直接装备(const Res<物品定义>& 物品) const {
	Node* 英雄 = 领队(*tree());
	auto 装备 = 英雄 ? 英雄->child<装备组件>("Equip_node") : nullptr;
	constexpr std::pair<Id, Id> 成功原因[] = {{"主武器", "equip_main_weapon"},
	                                          {"副武器", "equip_offhand"},
	                                          {"头盔", "equip_helmet"},
	                                          {"护甲", "equip_armor"},
	                                          {"圣遗物", "equip_relic"}};
	Id 名称 = 物品->获取装备槽位名();
	auto 槽位 = std::ranges::find(成功原因, 名称, &std::pair<Id, Id>::first);
	if (槽位 == std::end(成功原因)) return std::nullopt;
	if (!装备) return 失败("equip_node_not_found");
	auto 结果 = 装备->设置装备资源(名称, 物品);
	if (结果) 结果.reason = 槽位->second;
	return 结果;
}

// --- Scenes

void 调试开关::进入测试场景() {
	if (tree()->change_scene(测试场景路径) == SceneError::None)
		log_info("[Game] 启动直接进入测试场景：%s", 测试场景路径.c_str());
	else
		log_warning("[Game] 测试场景不存在，跳过启动直进：%s", 测试场景路径.c_str());
}

void 调试开关::解锁全部关卡() {
	// Switched off first, so that the early returns below also leave it off.
	调试解锁全部地图关卡 = false;
	auto 放弃 = [](const char* 原因) { log_warning("调试解锁全部地图关卡失败：%s", 原因); };
	auto 存档 = singleton<SaveManager>(*this);
	if (!存档) return 放弃("找不到 SaveManager");
	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return 放弃("找不到 Event_system");
	std::set<Id> 难度;
	int 新标记 = 0;
	for (auto& 配置 : 进程->获取可用难度事件配置()) {
		Id 标识(trimmed(配置 ? 配置->难度标识.text() : ""));
		// Several settings may share one difficulty; after trimming, each is marked and counted
		// once.
		if (标识.empty() || !难度.insert(标识).second) continue;
		auto 结果 = 存档->标记事件难度已通关(标识);
		// Counts only difficulties that weren't cleared before, so a second use reports 0.
		新标记 += 结果 && !结果.already_cleared;
	}
	if (难度.empty()) return 放弃("没有已注册的难度配置");
	log_info("调试解锁全部地图关卡：共%d个难度，本次新标记%d个，主菜单已开放最高等级关卡", int(难度.size()), 新标记);
}
