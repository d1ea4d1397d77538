#pragma once
#include "code/战斗/分组.h"
#include "engine/tree/canvas_node.h"

class Button;
class Control;
class CoreController;
class EncounterEventResource;
class EquipNode;
class InputEvent;
class LevelNode;
class SkillCaster;
class Stats;
struct 调试启动结果;

// The debug panel of a battle: a small ball that can be dragged, and a page of tools that opens next to it. It exists
// only in debug mode, or if its scene requires it. The page is built when it is first opened. The tools write their
// messages to the log and never show them to the player.
//
// The layer's origin is the position of the ball, so the page moves with the ball.
class 战斗调试面板 : public Layer {
public:
	战斗调试面板();
	// With 启用, the panel is shown even if the game isn't in debug mode.
	void 设置强制调试显示(bool 启用, bool 是否展开 = true);
	void 展开页面(bool 是否展开);
	bool 已展开() const;

	// --- For the tools. Each call searches again, because heroes come and go; null if nothing is found
	Node2D* 目标角色() const; // the hero to whom the tools apply: the first one, if the scene doesn't name another
	Stats* 目标属性() const;
	CoreController* 目标核心控制器() const;
	// If the first hero has no such part, the part of the next hero is returned.
	EquipNode* 目标装备节点() const;
	SkillCaster* 目标技能释放器() const;
	LevelNode* 目标等级节点() const;
	// Starts a single event outside of the run's plan. Fails while another event is running.
	调试启动结果 调试启动事件(const Res<EncounterEventResource>& 事件资源, bool 显示消息,
	                          Id 调试阶段标识 = "debug") const;

	// --- For other code. Both functions return how many enemies will appear
	static constexpr Id 怪物军团2事件 = "objects/event/事件资源/战斗遭遇/遭遇二阶段中期怪物军团";
	// If 显示失败日志 is false, a failure isn't logged when its cause is that another event is running.
	int 调试生成怪物军团2(bool 显示失败日志 = true) const;
	int 调试生成哥布林弓箭手() const; // appears near the hero, outside of any event

	Ref<Button> 小球按钮;
	Id 页面场景;
	bool 默认展开 = false, 强制显示调试面板 = false;
	std::string 目标角色路径, 目标装备节点路径, 目标技能释放器路径;
	Id 主角色组名 = 分组::主角色;

	void ready() override;
	FIELDS(战斗调试面板, Layer, 小球按钮, 页面场景, 默认展开, 强制显示调试面板, 目标角色路径, 目标装备节点路径,
	       目标技能释放器路径, 主角色组名)

private:
	void 核对显示();
	void 拖动小球(InputEvent& 事件);
	void 刷新布局();
	template <class T> T* 指定的(const std::string& 路径) const;
	template <class T> T* 目标部件(Id 名称) const;

	Ref<Control> _页面;
	Vec2 _页面大小; // the page's size if the screen has enough room
	int _手指 = 0;
	Vec2 _按下位置, _按下时原点;
	bool _拖动中 = false;
};

// Writes a line to the log, marked as coming from the debug tools.
[[gnu::format(printf, 1, 2)]] void 调试日志(const char* 格式, ...);
