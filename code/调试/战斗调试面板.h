#pragma once
#include "code/战斗/分组.h"
#include "engine/ui/control.h"

class CoreController;
class EncounterEventResource;
class EquipNode;
class LevelNode;
class SkillCaster;
class Stats;
struct 调试启动结果;

// What testers do in a battle: a small ball that can be dragged about, and a page of tools that opens beside it. It is
// there in debug mode only, or where its scene wants it. What it has to say goes to the log, never to the player.
class 战斗调试面板 : public Control {
public:
	战斗调试面板();
	// With 启用 the panel is there whatever the game's debug mode.
	void 设置强制调试显示(bool 启用, bool 是否展开 = true);

	// --- For the tools. All of it is looked for anew each time, since heroes come and go; null where there is none
	Node2D* 目标角色() const; // whom the tools are for: the first hero, if the scene names nobody
	Stats* 目标属性() const;
	CoreController* 目标核心控制器() const;
	EquipNode* 目标装备节点() const;
	SkillCaster* 目标技能释放器() const;
	LevelNode* 目标等级节点() const;
	// One event outside of the run's plan; one at a time.
	调试启动结果 调试启动事件(const Res<EncounterEventResource>& 事件资源, bool 显示消息,
	                          Id 调试阶段标识 = "debug") const;

	bool 强制显示调试面板 = false, 默认展开 = false;
	std::string 目标角色路径;
	Id 主角色组名 = 分组::主角色;

	FIELDS(战斗调试面板, Control, 强制显示调试面板, 默认展开, 目标角色路径, 主角色组名)

private:
	// The first hero who has the part; a hero's parts hang below him.
	template <class T> T* 目标部件(Id 名称) const;
};

// A line in the log that tells where it comes from.
[[gnu::format(printf, 1, 2)]] void 调试日志(const char* 格式, ...);
