#include "code/audio/sound_manager.h"
#include "code/shop_item/saint_blessing_data.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/技能消耗.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/核心/game.h"
#include "code/核心/数值文本.h"
#include "code/玩家数据/player_data.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/range.h"

namespace {
constexpr TimeOptions 玩家时间{.scaled = false};

enum class 祈福阶段 : std::uint8_t { 隐藏, 入场, 点击, 隐退 };

// The hero who lacks energy, and the skill for which he needs it.
struct 祈福对象 {
	Ref<SkillCaster> 释放器;
	int 技能槽 = -1;
	std::shared_ptr<SkillInstance> 实例;
	Res<SkillData> 技能;
	Ref<Stats> 属性;
	int 事件序号 = 0;
};

// The saint's help in a fight: she appears when the player wants a skill for which a hero lacks energy. Enough quick
// taps bring the missing energy; after success, or when the time is up, her help has to cool down. She leaves as soon
// as the hero doesn't need her any more. The animation ignores the game's speed, and stops in a pause.
class 圣女祈福节点 : public Control {
public:
	圣女祈福节点() {
		set_pause_mode(PauseMode::Stops);
		set_visible(false);
	}

	Ref<Control> 浮动内容, 提示文本;
	Ref<Button> 点击区域;
	Ref<ProgressBar> 进度条;
	Ref<Timer> 点击计时器, 状态计时器;
	Ref<Control> 快捷栏; // the saint stands above this bar; she appears shifted as far as the bar
	double 入场秒数 = 0.3;
	double 弹起放大倍数 = 1.2, 弹起放大秒数 = 0.08, 弹起缩小秒数 = 0.14;
	double 浮动幅度 = 6, 浮动半周期 = 0.6;
	double 文本抖动幅度 = 1;

	void ready() override;
	FIELDS(圣女祈福节点, Control, 浮动内容, 提示文本, 点击区域, 进度条, 点击计时器, 状态计时器, 快捷栏, 入场秒数,
	       弹起放大倍数, 弹起放大秒数, 弹起缩小秒数, 浮动幅度, 浮动半周期, 文本抖动幅度)

private:
	void 收到请求(SkillCaster& 释放器, int 技能槽, SkillInstance& 实例, Stats& 属性);
	消耗支付结果 花费() const { return _对象.释放器->询问消耗(*_对象.实例); }
	double 缺口() const { return 花费().需要精力 - _对象.属性->精力; }
	bool 请求有效() const;
	bool 仍然有效(); // false: the request isn't valid any more, and the saint leaves
	void 入场();
	void 开始点击();
	void 点击();
	void 超时();
	void 结算(bool 成功);
	void 取消();
	void 隐退();
	void 隐藏();
	void 检查状态();

	祈福阶段 _阶段 = 祈福阶段::隐藏;
	祈福对象 _对象;
	Tween _缩放, _浮动;
	int _抖动方向 = 1;
};

DEFINE_FIELDS(圣女祈福节点, field_range("弹起放大倍数", 1, 2), field_range("弹起放大秒数", 0.05, 1),
              field_range("弹起缩小秒数", 0.05, 1))

void 圣女祈福节点::ready() {
	点击区域->set_disabled(true);
	点击区域->pressed.connect(*this, &圣女祈福节点::点击);
	点击计时器->timeout.connect(*this, &圣女祈福节点::超时);
	状态计时器->timeout.connect(*this, &圣女祈福节点::检查状态);
	if (auto 玩家 = singleton<PlayerData>(*this)) {
		玩家->圣女祈福请求.connect(*this, &圣女祈福节点::收到请求);
		玩家->云存档数据已应用.connect(*this, &圣女祈福节点::取消);
	}
	if (auto 事件 = singleton<Event_system>(*this)) 事件->事件完成.connect(*this, &圣女祈福节点::取消);
	if (auto game = singleton<Game>(*this)) game->请求进入结局.connect(*this, &圣女祈福节点::取消);
}

// --- The request

void 圣女祈福节点::收到请求(SkillCaster& 释放器, int 技能槽, SkillInstance& 实例, Stats& 属性) {
	auto 祈福 = singleton<圣女祈福>(*this);
	if (_阶段 != 祈福阶段::隐藏 || !runs() || !祈福->获取圣女祈福状态().available) return;
	_对象 = {释放器,    技能槽, 释放器.skill_instances()[std::size_t(技能槽)],
	         实例.data, 属性,   singleton<Event_system>(*this)->获取当前事件运行序号()};
	if (!请求有效()) return;
	auto 配置 = 祈福->获取圣女祈福配置();
	进度条->set_highest(配置->获取点击次数(缺口()));
	进度条->set_value(0);
	点击计时器->seconds = 配置->点击窗口秒数;
	入场();
}

// True while the same fight goes on and only a lack of energy keeps the hero from casting the same skill. His maximum
// energy must be enough for it.
bool 圣女祈福节点::请求有效() const {
	auto& [释放器, 技能槽, 实例, 技能, 属性, 事件序号] = _对象;
	auto 事件 = singleton<Event_system>(*this);
	return 释放器 && 属性 && 属性->是否存活() && 事件->是否处于敌人已参战的事件() &&
	       事件->获取当前事件运行序号() == 事件序号 && 释放器->获取技能实例(技能槽) == 实例.get() &&
	       实例->data == 技能 && 花费().reason == "not_enough_energy" && 花费().需要精力 <= 属性->最大精力;
}

bool 圣女祈福节点::仍然有效() {
	if (请求有效()) return true;
	取消();
	return false;
}

// --- Taps

void 圣女祈福节点::入场() {
	_阶段 = 祈福阶段::入场;
	set_shift({0, 快捷栏 ? 快捷栏->shift().y : 0});
	set_visible(true);
	_缩放 = tween(*this, 玩家时间)
	            .to("scale", Vec2{1.1, 1.1}, 入场秒数 * 5 / 6)
	            .from(Vec2{0.2, 0.2})
	            .ease(Ease::QuadOut)
	            .then()
	            .to("scale", Vec2{1, 1}, 入场秒数 / 6)
	            .then()
	            .call([this] { 开始点击(); });
	_浮动 = tween(*浮动内容, 玩家时间)
	            .ease(Ease::SineInOut)
	            .to("shift.y", -浮动幅度, 浮动半周期)
	            .then()
	            .to("shift.y", 浮动幅度, 浮动半周期)
	            .loop();
	状态计时器->start();
}

void 圣女祈福节点::开始点击() {
	if (!仍然有效()) return;
	_阶段 = 祈福阶段::点击;
	点击区域->set_disabled(false);
	点击计时器->start();
}

void 圣女祈福节点::点击() {
	if (!仍然有效()) return;
	进度条->set_value(进度条->value() + 1);
	if (进度条->value() >= 进度条->highest()) 结算(true);
}

void 圣女祈福节点::超时() {
	if (仍然有效()) 结算(false);
}

// The hero gets the energy only if the start of the cooldown could be written to the player's saved data.
void 圣女祈福节点::结算(bool 成功) {
	const double 数值 = 缺口();
	if (!singleton<圣女祈福>(*this)->尝试开始圣女祈福冷却())
		提醒玩家(*this, "祈福保存失败，本次未补充精力，请稍后重试");
	else if (成功) {
		_对象.属性->设置精力(花费().需要精力); // the exact cost: a sum with `数值` could be too low by a rounding error
		播放音效(*this, "SFX_UI_CHEST_CARD_RESOLVE", 0, 0.02, 80);
		提醒玩家(*this, "圣女祈福：补充" + 一位小数(数值) + "点精力");
	}
	隐退();
}

// --- The saint leaves

void 圣女祈福节点::取消() {
	if (_阶段 == 祈福阶段::入场 || _阶段 == 祈福阶段::点击) 隐退();
}

void 圣女祈福节点::隐退() {
	_阶段 = 祈福阶段::隐退;
	点击计时器->stop();
	点击区域->set_disabled(true);
	_缩放.stop();
	_缩放 = tween(*this, 玩家时间)
	            .to("scale", Vec2{1, 1} * 弹起放大倍数, 弹起放大秒数)
	            .ease(Ease::QuadOut)
	            .then()
	            .to("scale", Vec2(), 弹起缩小秒数)
	            .ease(Ease::BackIn)
	            .to("tint.a", 0, 弹起缩小秒数)
	            .then()
	            .call([this] { 隐藏(); });
}

void 圣女祈福节点::隐藏() {
	_阶段 = 祈福阶段::隐藏;
	set_visible(false);
	tint.a = 1;
	状态计时器->stop();
	_浮动.stop();
	浮动内容->set_shift({});
	提示文本->set_shift({});
	_对象 = {};
}

void 圣女祈福节点::检查状态() {
	if (_阶段 != 祈福阶段::隐退 && !仍然有效()) return;
	_抖动方向 = -_抖动方向;
	提示文本->set_shift({_抖动方向 * 文本抖动幅度, 0});
}
}
