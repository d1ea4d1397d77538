#pragma once
#include "code/战斗/分组.h"
#include "engine/core/resource.h"
#include "engine/time/tween.h"
#include "objects/组件/通用/滑动条.h"

class CharacterDefinitionData;
class CoreController;
class Label;
class 主角色;
enum class 核心周期状态 : std::uint8_t;

// Shows how full a hero's core is. Hidden until he has a core; while the core is full or at work the bar pulses.
// Without a call of 绑定角色 the panel finds a hero by itself.
class CoreEnergyPanel : public 滑动条 {
public:
	void 绑定角色(主角色* 角色); // null: the panel looks for a hero again
	void 绑定控制器(CoreController* 控制器);
	CoreController* 获取当前控制器() const { return _当前控制器.alive(); }
	double 获取显示能量() const { return value(); }

	// --- The panel shows the hero at 指定角色路径. If there is none, it shows the group's hero with this 角色定义 or,
	// without a 角色定义, the group's first hero
	std::string 指定角色路径;
	Id 主角色组名 = 分组::主角色;
	Res<CharacterDefinitionData> 角色定义;

	Ref<Label> 等级标签;
	std::string 等级文字格式 = "Level %d";
	bool 未选择核心时隐藏 = true;
	double 动画时长 = 0.28, 充能动画时长 = 0.6; // seconds that the bar takes to fall, and to rise

	// --- While the core is full or at work
	Res<BarLook> 满能外观;
	Ref<CanvasNode> 满能光环;   // pulses together with the bar
	double 满能脉动时长 = 0.55; // seconds until the bar is palest; it takes as long to return
	double 满能脉动最低透明度 = 0.72;

	// --- When the panel appears
	double 显现动画时长 = 0.6;
	bool 显现使用弹性 = true;

	void enter() override;
	void ready() override;
	void exit() override;
	void frame(double delta) override;
	FIELDS(CoreEnergyPanel, 滑动条, 指定角色路径, 主角色组名, 角色定义, 等级标签, 等级文字格式, 未选择核心时隐藏,
	       动画时长, 充能动画时长, 满能外观, 满能光环, 满能脉动时长, 满能脉动最低透明度, 显现动画时长, 显现使用弹性)

private:
	void 自动绑定();
	void 监听(CoreController& 控制器);

	// --- Signals of the controller
	void 能量变化(double 当前, double 上限);
	void 周期状态变化(核心周期状态 状态);
	void 重显开始(double 目标能量, double 上限, double 时长);

	// --- Display
	void 刷新显示();
	void 清空显示();
	void 立即显示(double 能量, double 上限);
	void 显示满能();
	void 写等级(int 等级);
	void 开始脉动();
	void 停止脉动();
	void 脉动(double 透明度);
	void 换上外观(bool 满能);

	Ref<CoreController> _当前控制器;
	Object _监听; // receives the controller's signals
	bool _等待自动绑定 = true;
	struct 填充 {
		double 目标, 时长;
	};
	std::optional<填充> _随后; // the next value, to which the bar rises after it has run empty
	Tween _脉动补间;
	Res<BarLook> _平时外观;
};
