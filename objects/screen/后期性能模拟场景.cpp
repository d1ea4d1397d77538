/*
 * Builds the late-game load and offers its steps to a test node, which decides when to call them.
 * 开始 checks the bindings, makes the sampler and then one of two test nodes; that node adds heroes,
 * equipment and enemies, names the phases and finally passes its report to 完成. Meanwhile frame
 * keeps new enemies alive and renews the monitor's text, whatever the test is doing.
 */
#include "objects/screen/后期性能模拟场景.h"
#include "code/事件系统/event_system.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战场/前景遮挡管理器.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/system/counters.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/ui/label.h"
#include "objects/screen/test_screen.h"
#include "objects/screen/后期基准测试.h"
#include "objects/screen/性能采样.h"
#include "objects/screen/连续清场测试.h"

DEFINE_FIELDS(后期性能模拟场景, field_range("预热秒数", 1, 30), field_range("采样秒数", 2, 60),
              field_range("满配预热秒数", 1, 30), field_range("满配采样秒数", 2, 60), field_range("清场轮数", 1, 1000))

namespace {
constexpr double 敌人测试血量 = 1e9;
constexpr double 间隔 = 0.25;         // seconds between updates of the enemies' health and of the monitor's text
constexpr std::size_t 圣遗物件数 = 3; // the number that a hero can wear
}

void 后期性能模拟场景::ready() {
	defer([this] {
		Node* 场景 = tree()->current_scene();
		if (场景 && 场景->is_ancestor_of(*this)) 开始();
	});
}

void 后期性能模拟场景::开始() {
	// After a stop there is no test node, so no report is written and the game isn't asked to
	// quit.
	auto 停止 = [this](const char* 原因) {
		log_error("%s", 原因);
		设置阶段("配置无效，已停止");
	};
	if (!配置有效()) return 停止("后期性能模拟场景存在未绑定的节点或资源。");
	// Tools can play a scene without the game's singletons.
	if (!singleton<Event_system>(*this)) return 停止("后期性能模拟场景无法启动怪物军团：missing_event_system");
	// Must exist before the test node, since 采样() dereferences it without a check.
	_采样 = make_child<性能采样>("采样");
	tree()->device().has_argument("--multi-round") ? void(make_child<连续清场测试>("连续清场"))
	                                               : void(make_child<后期基准测试>("基准测试"));
}

bool 后期性能模拟场景::配置有效() const {
	// The sizes matter as much as the bindings: relics are later indexed by slot and miracle items
	// by cell, with no further check.
	return 测试场景根 && 战士 && 前景遮挡 && 监控文本 && 后期怪物军团 && !战士满级技能.empty() &&
	       !游侠满级技能.empty() && 满级圣遗物.size() >= 圣遗物件数 && 满槽奇迹物.size() >= 背包::奇迹格数 &&
	       战士核心 && 游侠核心;
}

void 后期性能模拟场景::frame(double delta) {
	// The remainder is dropped, not carried over: with frames of 0.1 s an update comes every 0.3
	// s.
	if ((_计时 += delta) < 间隔) return;
	_计时 = 0;
	保持敌人存活();
	刷新监控文本();
}

// --- Heroes and enemies

void 后期性能模拟场景::取消冷却上限() { 测试场景根->设置冷却上限启用(false); }

void 后期性能模拟场景::生成并配置游侠() {
	// Has to be set before the call below, which acts on it.
	测试场景根->启用队友角色 = true;
	测试场景根->_配置队友角色();
	auto 游侠 = 测试场景根->获取队友角色();
	if (!游侠) return log_error("后期性能模拟场景未能生成游侠。");
	测试场景根->_set_character_debug_health(*游侠);
	测试场景根->_set_character_debug_energy(*游侠);
	// Comes after health and energy, so that whatever they change in his attributes belongs to the
	// base.
	测试场景根->_sync_character_debug_equipment_baseline(*游侠);
	测试场景根->_disable_leveling(*游侠);
}

void 后期性能模拟场景::配置战士满配() { 配置角色满配(*战士, 战士满级技能, 战士核心); }

void 后期性能模拟场景::配置游侠满配() {
	// Without a ranger nothing happens, and the phase is measured with the warrior alone.
	if (auto 游侠 = 测试场景根->获取队友角色()) 配置角色满配(*游侠, 游侠满级技能, 游侠核心);
}

void 后期性能模拟场景::配置角色满配(主角色& 角色, std::span<const Res<SkillData>> 技能, const Res<CoreData>& 核心) {
	auto& 释放器 = *角色.child<SkillCaster>("SkillCaster");
	释放器.设置技能列表(技能);
	for (auto& 一个 : 技能) 释放器.调试设置技能等级(一个, 一个->获取最大等级());
	释放器.输出调试日志 = false;
	释放器.自动释放 = true;

	auto& 装备 = *角色.child<EquipNode>("Equip_node");
	// Switched on before the slots are listed and filled. Relic i goes into slot i, so there must
	// be at least as many relics as slots.
	装备.设置第三圣遗物槽位启用(true);
	for (std::size_t i = 0; Id 槽位 : 装备.获取圣遗物槽位名列表()) {
		// The level is set on a separate instance, so the shared resource stays as it is and both
		// heroes can wear the same relic.
		auto 圣遗物 = 满级圣遗物[i++]->创建独立实例();
		圣遗物.edit().设置当前等级(圣遗物->等级上限);
		装备.设置装备资源(槽位, 圣遗物);
	}
	角色.child<CoreController>("CoreController")->调试配置核心(核心, 2);
}

// Puts the miracle items into their cells of the backpack, and empties all other cells. If the backpack were full, loot
// would stay on the ground and look like a leak.
void 后期性能模拟场景::应用满槽奇迹物() {
	auto 包 = 背包::查找(*tree());
	// Miracle cells follow the ordinary ones: cell 普通格数 takes item 0, the next one item 1. Without
	// a backpack the loop doesn't run.
	for (int 格号 = 0; 包 && 格号 < 背包::总格数; 格号++)
		包->放入格子(格号, 背包::是奇迹格(格号) ? 满槽奇迹物[std::size_t(格号 - 背包::普通格数)] : nullptr);
	log_info("[PERF_MIRACLES_READY] miracles=%d", int(满槽奇迹物.size()));
}

void 后期性能模拟场景::保持敌人存活() {
	for (战斗者& 敌人 : 在场敌人(*tree())) {
		auto& 属性 = *敌人.属性节点;
		// An enemy is raised once. Later calls skip him, so the damage he has taken stays, while
		// newcomers are caught by the next call.
		if (属性.最大血量 >= 敌人测试血量) continue;
		// The maximum goes first, so that the new health lies within it when it is set.
		属性.最大血量 = 敌人测试血量;
		属性.设置血量(敌人测试血量);
		属性.设置致死保留(true);
	}
}

// --- Phase and report

void 后期性能模拟场景::设置阶段(std::string 阶段) {
	_当前阶段 = std::move(阶段);
	刷新监控文本();
}

void 后期性能模拟场景::刷新监控文本() {
	// The text may be unbound: 开始 calls 设置阶段 even when 配置有效 has failed.
	if (!监控文本) return;
	const Counters& 计数 = tree()->counters();
	// Logic is what remains of a frame: 16 ms in all, less 4 ms of fixed steps and 5 ms of
	// drawing, shows 7.00 ms.
	监控文本->set_text(
	    formatted("后期性能监控\n阶段：%s\nFPS：%.1f\n节点：%d  敌人：%d  角色：%d\n逻辑：%.2fms  物理：%.2fms\n"
	              "Draw Calls：%d  物理对象：%d",
	              _当前阶段.c_str(), 计数.frames_per_second, 计数.nodes_in_tree, tree()->group_size(分组::敌人),
	              tree()->group_size(分组::主角色), (计数.frame_time - 计数.fixed_time - 计数.drawing_time) * 1000,
	              计数.fixed_time * 1000, 计数.draw_calls, 计数.moving_bodies));
}

void 后期性能模拟场景::完成(const char* 文件名, const char* 标记前缀, const Value& 报告, const Value& 摘要) {
	// The file is indented for reading, while the summary in the log stays on one line. A failed
	// write is logged and doesn't prevent the quit below.
	const auto 错误 = tree()->files().write(文件名, write_json(报告, {.indent = "  ", .sorted = true}));
	if (错误 == FileError::None)
		log_info("[%s_REPORT_PATH] %s", 标记前缀, tree()->files().absolute(文件名).c_str());
	else
		log_error("%s 无法写入：%s", 文件名, text_of(错误));
	log_info("[%s_COMPLETE] %s", 标记前缀, write_json(摘要, {.sorted = true}).c_str());
	if (完成后自动退出) tree()->request_quit();
}
