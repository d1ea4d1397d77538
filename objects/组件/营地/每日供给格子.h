#pragma once
#include "engine/ui/control.h"

class Button;
class ButtonLook;
class Label;
class Picture;
class Timer;
class PlayerData;
class 每日补给;

// A gift that the shop gives a limited number of times a day. PlayerData counts the gifts and checks the limit; the
// card shows the count, plays an advertisement if the gift requires one, and collects the gift.
class 每日供给格子 : public Control {
public:
	Ref<Button> 获得按钮;
	Ref<Control> 获得内容;     // lies on 获得按钮 in place of its text, while there is something to collect
	Res<Picture> 广告图标;     // icon of 获得按钮 if the gift requires an advertisement
	Res<ButtonLook> 免费外观;  // look of 获得按钮 if the gift requires no advertisement
	Ref<Label> 限定次数标签;   // optional
	Ref<CanvasNode> 商品栏;    // everything except 获得按钮
	Color 领完色调;            // tint of 商品栏 when nothing is left today
	Ref<Timer> 每日刷新计时器; // notices when a new day begins

	void ready() override;
	FIELDS(每日供给格子, Control, 获得按钮, 获得内容, 广告图标, 免费外观, 限定次数标签, 商品栏, 领完色调,
	       每日刷新计时器)

protected:
	// --- Implemented by each kind of gift
	virtual std::int64_t 每日限定次数() const = 0;
	virtual std::int64_t 今日次数(const 每日补给& 玩家) const = 0;
	virtual bool 需要广告(std::int64_t 今日次数) const = 0;
	// Gives the player his gift. False: he didn't get it, and has been told why. The function must not refer to this
	// card, which may be gone when a video ends.
	using 赠送 = std::function<bool(PlayerData& 玩家)>;
	virtual 赠送 准备(bool 已看广告) = 0;

	void 设置忙碌(bool 忙碌);
	// Shows the player the text that `各原因` contains for `原因`. If it contains none, shows `其他`. Always returns
	// false, which 赠送 can return in turn.
	static bool 提醒失败(const PlayerData& 玩家, Id 原因, std::initializer_list<std::pair<Id, const char*>> 各原因,
	                     const char* 其他);

private:
	void 刷新();
	void 获得();
	void 看广告(PlayerData& 玩家);

	bool _忙碌 = false; // an advertisement, or the display of a gift, is still running
};
