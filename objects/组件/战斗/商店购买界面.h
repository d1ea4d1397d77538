#pragma once
#include "engine/time/task.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/战斗/技能面板滑动.h"

class AnimationPlayer;
class Button;
class ButtonLook;
class ShopController;
class 卡牌容器2;
class 商店售出面板;
class 商店锁头节点;

// The travelling merchant's screen: one page to buy his goods, one to sell him items. The game runs on meanwhile. The
// panel takes the place of the skill boards until the party leaves.
class 商店购买界面 : public Control, public 站点弹窗 {
public:
	商店购买界面();
	void 打开(Node2D& 角色, 站点控制器& 控制器) override;

	// --- The page where the player buys
	Ref<CanvasNode> 商店购买面板;
	std::vector<Ref<卡牌容器2>> 商店卡牌列表; // one card for each of the merchant's slots, in their order
	// titles of the last two slots, visible while the merchant has these slots
	Ref<CanvasNode> 槽位4空槽文字, 槽位5空槽文字;
	Ref<Button> 获得按钮;     // buys the chosen item
	Ref<CanvasNode> 选购提示; // shown instead of 获得按钮 until an item is chosen
	Ref<Button> 刷新按钮, 售出按钮, 出发按钮;
	Res<ButtonLook> 付不起外观; // look of 刷新按钮 while the player can't pay for it
	Ref<CanvasNode> 精力行;     // shows each hero's energy, since the merchant sells items that restore it
	Ref<CanvasNode> 锁头栏;
	std::vector<Ref<商店锁头节点>> 锁头节点列表; // one is shown for each lock that the player can still use
	// --- The page where the player sells
	Ref<::商店售出面板> 商店售出面板;
	Ref<Button> 售出返回按钮;

	Ref<AnimationPlayer> 商店购买界面动画;

	void ready() override;
	void exit() override { 结束停留(); }
	FIELDS(商店购买界面, Control, 商店购买面板, 商店卡牌列表, 槽位4空槽文字, 槽位5空槽文字, 获得按钮, 选购提示,
	       刷新按钮, 售出按钮, 出发按钮, 付不起外观, 精力行, 锁头栏, 锁头节点列表, 商店售出面板, 售出返回按钮,
	       商店购买界面动画)

private:
	// --- Goods
	void 刷新();
	void 刷新锁头();
	void 显示精力();
	void 标明付得起();
	void 选中(int 槽索引); // −1: nothing
	void 选择锁定(bool 开始);

	void 按下卡牌(int 槽索引);
	void 按下锁头();
	void 锁定(int 槽索引);
	void 解锁(int 槽索引);
	void 购买();
	void 刷新商品();

	// --- Pages
	Task<> 播放(Id 动画名, bool 打开);
	Task<> 换页(Id 关闭动画, Id 打开动画);
	void 去售出();
	void 返回();
	void 出发();
	void 站点已完成();
	Task<> 离开();
	void 结束停留();

	Ref<ShopController> _商店; // null once the party leaves
	int _选中槽 = -1;
	bool _锁定选择中 = false;   // the next item that is pressed gets a lock
	bool _正在切换界面 = false; // while true, the panel ignores its buttons
	RoutineToken _步骤;
	技能面板滑动 _技能面板;
};
