#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"

class AnimationPlayer;
class Button;
class ChestRewardData;
class Label;
class 刷新栏;
class 卡牌容器;
class 箭头;
struct 操作结果;

// Shows rewards as cards. From a chest the player can take all of them, from an altar or the forge only one (宝箱模式).
// The game is paused meanwhile, so the animations use real time.
class 宝箱开启界面 : public Control, public 宝箱弹窗 {
public:
	using 奖励列表 = 事件界面宿主::奖励列表;

	宝箱开启界面();
	void 打开(const 奖励列表& 奖励, 宝箱模式 模式, const 宝箱结算上下文& 上下文) override;

	std::vector<Ref<CanvasNode>> 来处; // pictures of the rewards' origin, in the order of 宝箱模式
	Ref<Label> 提醒标签;
	Ref<Control> 单列, 双列; // the cards in one row, and in two; 双列 is used if 单列 has too few cards
	Ref<::箭头> 箭头;
	Ref<Control> 按钮容器;
	Ref<Button> 获得按钮, 丢弃按钮, 一键获取按钮;
	Ref<Label> 继续提示; // shown instead of the buttons while a chest still has cards and none is chosen
	// Tells how to read more than the short texts on the small cards of 双列; shown until a card is chosen.
	Ref<Label> 全文提示;
	Ref<刷新栏> 刷新;
	Ref<AnimationPlayer> 动画播放器;
	Id 关闭动画名 = "close";
	// seconds in which a card that disappears first grows, then vanishes
	double 卡牌弹起动画时长 = 0.07, 卡牌隐藏动画时长 = 0.18;
	double 主容器反馈动画时长 = 0.16; // seconds in which the other cards are then squeezed and return
	int 默认随机物品数量 = 3;         // number of random items in a chest for which no rewards are given

	void ready() override;
	FIELDS(宝箱开启界面, Control, 来处, 提醒标签, 单列, 双列, 箭头, 按钮容器, 获得按钮, 丢弃按钮, 一键获取按钮,
	       继续提示, 全文提示, 刷新, 动画播放器, 关闭动画名, 卡牌弹起动画时长, 卡牌隐藏动画时长, 主容器反馈动画时长,
	       默认随机物品数量)

private:
	struct 奖励牌 {
		Ref<卡牌容器> 卡牌;
		Res<ChestRewardData> 奖励; // null after the reward was taken
		Tween 离场;
	};

	// --- Cards
	奖励列表 抽取随机物品() const;
	void 摆上(const 奖励列表& 奖励);
	void 选中(卡牌容器* 卡牌);
	void 清除选择();
	void 更新按钮();
	const Tween& 送走(奖励牌& 牌);
	void 挤压();

	// --- The player's actions
	void 获得();
	void 丢弃();
	操作结果 领取(const Res<ChestRewardData>& 奖励);
	操作结果 放弃(const Res<ChestRewardData>& 奖励);
	void 说明拒绝(const 操作结果& 结果);
	Task<> 收走选中的();
	Task<> 一键获取();
	void 换一批();
	奖励列表 重新抽取();

	// --- Closing
	bool 已空() const;
	Task<> 关闭();
	void 结束();

	宝箱模式 _模式{};
	宝箱结算上下文 _上下文;
	std::vector<奖励牌> _牌; // cards with a reward, or whose reward was taken
	奖励牌* _选中 = nullptr;
	bool _忙碌 = false;           // while true, nothing can be chosen
	bool _一键获取已收起 = false; // true once the player has chosen a single card: 一键获取按钮 then stays hidden
	RoutineToken _步骤;
};
