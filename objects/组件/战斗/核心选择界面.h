#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"

class AnimationPlayer;
class Button;
class CoreData;
class Label;
class 卡牌容器;
class 核心祭坛;
class 箭头;
struct 核心祭坛状态;

// Lets the player choose a core for each hero who has none. The altar names the hero and the cores, a tap picks a card,
// and the button confirms it. The game is paused meanwhile.
class 核心选择界面 : public Control, public 站点弹窗 {
public:
	核心选择界面();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;

	Ref<Control> 卡牌主容器;
	Ref<卡牌容器> 第一核心卡牌, 第二核心卡牌;
	Ref<Label> 第一充能说明, 第二充能说明; // the skills that fill the core
	Ref<Control> 按钮容器;
	Ref<Button> 选择核心按钮;
	Ref<::箭头> 箭头;
	Ref<Label> 提醒标签;
	Ref<AnimationPlayer> 动画播放器;
	Id 关闭动画名 = "close";
	// Seconds for the next hero's cards: until they are opaque, and until they have popped up.
	double 角色切换退场时间 = 0.12, 角色切换弹入时间 = 0.28;

	void ready() override;
	FIELDS(核心选择界面, Control, 卡牌主容器, 第一核心卡牌, 第二核心卡牌, 第一充能说明, 第二充能说明, 按钮容器,
	       选择核心按钮, 箭头, 提醒标签, 动画播放器, 关闭动画名, 角色切换退场时间, 角色切换弹入时间)

private:
	void 换人(const 核心祭坛状态& 状态);
	void 显示(const 核心祭坛状态& 状态);
	std::string 充能文字(const CoreData& 核心) const;
	void 弹出卡牌();
	void 选中(卡牌容器* 卡牌);
	void 清除选择();
	void 确认();
	void 祭坛已结束();
	Task<> 离开();

	Ref<核心祭坛> _祭坛;
	Res<CoreData> _当前选中核心;
	bool _正在交互 = false; // while true, nothing can be chosen
	Tween _角色切换动画;
};
