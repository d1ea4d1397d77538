#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class CoreAltarEventResource;
class EncounterEventResource;
class PackedScene;
class 主角色;
class 战斗者;

// A battle without a run, for developers: the warrior can hardly die, can cast again after a second, and meets only
// enemies sent by the settings below or by the debug panel. It isn't a 战斗场景, so nothing that happens here changes
// the player's progress.
class TestScreen : public Node, public 遭遇开关 {
public:
	bool 是否禁用遭遇事件() const override { return 禁用遭遇事件; }

	// --- Functions for this scene and for scenes that build on it
	void _配置队友角色(); // call it again after changing 启用队友角色
	主角色* 获取队友角色() const;
	void _set_character_debug_health(战斗者& character);
	void _set_character_debug_energy(主角色& character);
	// Makes the hero's current attributes the base to which equipment bonuses are added.
	void _sync_character_debug_equipment_baseline(主角色& character);
	void _disable_leveling(主角色& character);
	void 设置冷却上限启用(bool 启用); // limits the warrior's cooldowns to 1 second

	std::string 主角色路径 = "中心点/物理中心点/战士1", 骷髅路径 = "中心点/物理中心点/骷髅",
	            调试面板路径 = "战斗调试面板";
	bool 初始骷髅启用 = false;
	bool 禁用遭遇事件 = true; // true: no event starts by itself; testers can still start single events
	bool 禁止主角色升级 = true;
	bool 自动生成怪物军团 = false;
	bool 允许主角色死亡 = true;
	// --- Two heroes
	bool 启用队友角色 = false;
	std::string 队友角色路径 = "中心点/物理中心点/游侠1";
	Res<PackedScene> 队友角色场景; // instantiated when there is nobody at 队友角色路径
	// --- Altars that appear at the start
	bool 生成核心祭坛 = false;
	Res<CoreAltarEventResource> 核心祭坛事件资源;
	bool 生成石质祭坛奇迹物 = false;
	Res<EncounterEventResource> 石质祭坛奇迹物事件资源;
	bool 生成石质祭坛圣遗物 = false; // ignored while 生成石质祭坛奇迹物 is on
	Res<EncounterEventResource> 石质祭坛圣遗物事件资源;
	Res<EncounterEventResource> 怪物军团事件;

	void ready() override;
	void frame(double delta) override;
	FIELDS(TestScreen, Node, 主角色路径, 骷髅路径, 调试面板路径, 初始骷髅启用, 禁用遭遇事件, 禁止主角色升级,
	       自动生成怪物军团, 允许主角色死亡, 启用队友角色, 队友角色路径, 队友角色场景, 生成核心祭坛, 核心祭坛事件资源,
	       生成石质祭坛奇迹物, 石质祭坛奇迹物事件资源, 生成石质祭坛圣遗物, 石质祭坛圣遗物事件资源, 怪物军团事件)

private:
	主角色* 获取主角色() const;
	void 初始化();
	void 配置主角色(主角色& 角色);
	void 生成队友角色();
	void 配置骷髅();
	void 配置核心祭坛(主角色& 角色);
	void 配置石质祭坛();
	void _on_character_leveled_up();
	void _on_skill_cooldown_changed(int slot_index, double, double);

	double _自动生成冷却计时 = 0;
};
