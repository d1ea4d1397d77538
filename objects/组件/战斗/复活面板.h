#pragma once
#include "code/核心/复活执行者.h"
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class PackedScene;

// Opens when the party's last hero is about to die: the player revives him, for free or for a video, or ends the run.
// The game is paused until he has chosen.
class 复活面板 : public Control, public 复活执行者 {
public:
	复活面板();
	Signal<bool> 复活状态变化; // true: the panel opens

	void 请求显示复活面板(Stats& 属性);
	操作结果 尝试广告复活(Stats& 属性);
	void 执行复活(Stats& 属性) override;
	void 应用打开状态(bool 打开, bool 立即完成 = false);
	bool 是否复活面板可见() const { return visible(); }

	Ref<Button> 免费复活按钮, 广告复活按钮, 放弃按钮;
	Ref<AnimationPlayer> 复活面板动画; // without it, or without one of these clips, the panel is simply shown or hidden
	Id 打开复活面板动画名 = "打开复活面板", 关闭复活面板动画名 = "关闭复活面板";
	double 复活冲击伤害 = 20;      // damage to every enemy, regardless of all protection
	Res<PackedScene> 复活特效场景; // scene of a 复活特效, which is added to the hero
	Id 复活音效标识 = "SFX_STATUS_REVIVE";
	double 复活音效附加音量分贝 = 0, 复活音效随机音高范围 = 0.02;
	int 复活音效最小间隔毫秒 = 100;

	void ready() override;
	FIELDS(复活面板, Control, 免费复活按钮, 广告复活按钮, 放弃按钮, 复活面板动画, 打开复活面板动画名,
	       关闭复活面板动画名, 复活冲击伤害, 复活特效场景, 复活音效标识, 复活音效附加音量分贝, 复活音效随机音高范围,
	       复活音效最小间隔毫秒)

private:
	// --- The player's choice
	void 免费复活();
	void 广告复活();
	void 放弃();
	bool 广告奖励(Ref<Stats> 属性);
	void 广告失败();
	void 关闭(bool 立即完成 = false);
	void 本局开始();

	// --- The steps of a revive
	void 复活等待休息站的队友() const;
	void 对在场敌人施加复活冲击() const;
	void 播放复活特效(Node2D& 角色) const;
	void 播放复活音效(const Node2D& 角色) const;
	void 保存进度() const;

	bool _复活面板打开 = false;
	Ref<Stats> _待复活属性;
	// Exists while a video is requested. Closing the panel destroys this object, which cancels a video that hasn't
	// begun.
	std::optional<Object> _等广告;
};
