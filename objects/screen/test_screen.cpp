#include "objects/screen/test_screen.h"
#include "code/事件系统/core_altar_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/物品/equip_node.h"
#include "code/站点/事件界面宿主.h"
#include "code/站点/站点控制器.h"
#include "code/站点/站点根节点.h"
#include "code/调试/战斗调试面板.h"
#include "engine/system/log.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(TestScreen)

namespace {
constexpr double 测试血量 = 999999, 测试精力 = 9999;
constexpr double 最长冷却 = 1, 自动生成间隔 = 5;
constexpr Vec2 队友生成偏移{-344, -16}, 祭坛偏移{180, 0}; // offsets from the warrior's position

// The layer and mask that a collider had before `设置碰撞启用` changed them for the first time.
constexpr Key<std::uint32_t> 原碰撞层{"test_screen_original_collision_layer"},
    原碰撞遮罩{"test_screen_original_collision_mask"};

void 设置碰撞启用(Collider& 对象, bool 启用) {
	auto& 记录 = 对象.store();
	if (!记录.has(原碰撞层)) {
		记录.set(原碰撞层, 对象.layer());
		记录.set(原碰撞遮罩, 对象.mask());
	}
	对象.set_layer(启用 ? 记录.get(原碰撞层) : 0);
	对象.set_mask(启用 ? 记录.get(原碰撞遮罩) : 0);
}

// A fighter who doesn't take part is invisible and paused, and collides with nothing.
void 设置参战(战斗者& 角色, Id 组, bool 启用) {
	角色.set_visible(启用);
	角色.set_pause_mode(启用 ? PauseMode::Inherit : PauseMode::Disabled);
	角色.each(
	    [=](Node& 节点) {
		    if (auto 对象 = dynamic_cast<Collider*>(&节点)) 设置碰撞启用(*对象, 启用);
	    },
	    true);
	启用 ? 角色.join_group(组) : 角色.leave_group(组);
}
}

主角色* TestScreen::获取主角色() const { return find<主角色>(主角色路径); }
主角色* TestScreen::获取队友角色() const { return find<主角色>(队友角色路径); }

void TestScreen::ready() {
	defer([this] { 初始化(); });
}

void TestScreen::初始化() {
	auto 角色 = 获取主角色();
	if (角色) 配置主角色(*角色);
	_配置队友角色();
	配置骷髅();
	auto 面板 = find<战斗调试面板>(调试面板路径);
	if (!面板) 面板 = first<战斗调试面板>();
	if (面板) 面板->设置强制调试显示(true, true);
	设置冷却上限启用(true);
	if (角色 && 生成核心祭坛) 配置核心祭坛(*角色);
	配置石质祭坛();
}

void TestScreen::frame(double delta) {
	if (!自动生成怪物军团 || (_自动生成冷却计时 += delta) < 自动生成间隔) return;
	_自动生成冷却计时 = 0;
	// `调试启动事件` starts nothing while the previous legion still fights.
	if (auto 系统 = singleton<Event_system>(*this)) 系统->调试启动事件(怪物军团事件);
}

// --- Heroes

void TestScreen::配置主角色(主角色& 角色) {
	角色.属性节点->设置致死保留(!允许主角色死亡);
	_set_character_debug_health(角色);
	_set_character_debug_energy(角色);
	_sync_character_debug_equipment_baseline(角色);
	if (禁止主角色升级) _disable_leveling(角色);
	角色.child<LevelNode>("Level_node")->等级变化.connect(*this, &TestScreen::_on_character_leveled_up);
}

void TestScreen::_set_character_debug_health(战斗者& character) {
	auto& 属性 = *character.属性节点;
	属性.最大血量 = 测试血量;
	属性.同步属性range();
	属性.设置血量(测试血量);
}

void TestScreen::_set_character_debug_energy(主角色& character) {
	auto& 属性 = *character.属性节点;
	属性.最大精力 = 测试精力;
	属性.同步属性range();
	属性.设置精力(测试精力);
}

void TestScreen::_sync_character_debug_equipment_baseline(主角色& character) {
	character.child<EquipNode>("Equip_node")->记录当前属性为基础属性();
}

void TestScreen::_disable_leveling(主角色& character) {
	auto& 等级 = *character.child<LevelNode>("Level_node");
	等级.当前经验值 = 0;
	等级.调试禁止自动升级 = true;
}

// A new level changes the hero's health and energy, so the test values are set again.
void TestScreen::_on_character_leveled_up() {
	auto 角色 = 获取主角色();
	if (!角色) return;
	_set_character_debug_health(*角色);
	_set_character_debug_energy(*角色);
}

void TestScreen::设置冷却上限启用(bool 启用) {
	auto 角色 = 获取主角色();
	if (!角色) return;
	auto& 冷却变化 = 角色->child<SkillCaster>("SkillCaster")->技能冷却变化;
	启用 ? void(冷却变化.connect(*this, &TestScreen::_on_skill_cooldown_changed))
	     : 冷却变化.disconnect(*this, &TestScreen::_on_skill_cooldown_changed);
}

void TestScreen::_on_skill_cooldown_changed(int slot_index, double, double) {
	auto& 技能 = *获取主角色()->child<SkillCaster>("SkillCaster")->获取技能实例(slot_index);
	技能.cooldown_left = std::min(技能.cooldown_left, 最长冷却);
	技能.本次冷却总时长 = std::min(技能.本次冷却总时长, 最长冷却);
}

void TestScreen::_配置队友角色() {
	if (!获取队友角色() && 启用队友角色) 生成队友角色();
	auto 队友 = 获取队友角色();
	if (!队友) return;
	设置参战(*队友, 分组::主角色, 启用队友角色);
	if (启用队友角色) 队友->属性节点->设置致死保留(!允许主角色死亡);
}

void TestScreen::生成队友角色() {
	auto 角色 = 获取主角色();
	const auto 末段 = 队友角色路径.rfind('/');
	Node* 父节点 = 角色 ? 角色->parent() : find(队友角色路径.substr(0, 末段));
	auto 队友 = 父节点 && 队友角色场景 ? 队友角色场景->make<主角色>() : nullptr;
	if (!队友) return;
	队友->set_name(Id(队友角色路径.substr(末段 + 1)));
	if (角色) {
		队友->set_position(角色->position() + 队友生成偏移);
		队友->set_scale(角色->scale());
	}
	父节点->add(std::move(队友));
	log_info("[test_screen] 已生成游侠队友：%s", 队友角色路径.c_str());
}

void TestScreen::配置骷髅() {
	auto 骷髅 = find<战斗者>(骷髅路径);
	if (!骷髅) return;
	设置参战(*骷髅, 分组::敌人, 初始骷髅启用);
	if (初始骷髅启用) _set_character_debug_health(*骷髅);
}

// --- Altars

void TestScreen::配置核心祭坛(主角色& 角色) {
	if (!核心祭坛事件资源 || !核心祭坛事件资源->是否有效())
		return log_info("[test_screen] 核心祭坛事件无效，祭坛未生成");
	auto 新祭坛 = 核心祭坛事件资源->创建站点(角色, {});
	新祭坛->set_scale(核心祭坛事件资源->缩放);
	新祭坛->set_position(角色.position() + 祭坛偏移);
	Ref<站点控制器> 控制器 = 角色.parent()->add(std::move(新祭坛)).获取控制器();
	if (控制器)
		控制器->请求打开界面.connect(*this, [this, 控制器](Node2D& 到来者) {
			auto 界面 = child<事件界面宿主>("主视口窗");
			if (控制器 && !(界面 && 界面->播放核心选择界面(到来者, *控制器))) 控制器->结束站点();
		});
	log_info("[test_screen] 核心祭坛已生成（接近战士右侧触发）");
}

void TestScreen::配置石质祭坛() {
	auto 事件 = 生成石质祭坛奇迹物 ? 石质祭坛奇迹物事件资源 : 生成石质祭坛圣遗物 ? 石质祭坛圣遗物事件资源 : nullptr;
	if (!事件) return;
	auto 系统 = singleton<Event_system>(*this);
	if (!系统) return log_info("[test_screen] 找不到事件系统，石质祭坛未生成");
	if (auto 结果 = 系统->调试启动事件(事件))
		log_info("[test_screen] 石质祭坛事件已启动：%s", 结果.event_name.c_str());
	else
		log_info("[test_screen] 石质祭坛事件启动失败：%s", 结果.reason.c_str());
}
