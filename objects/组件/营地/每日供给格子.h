#pragma once
#include "engine/ui/control.h"

class Button;
class ButtonLook;
class Label;
class Picture;
class Timer;
class PlayerData;
class 每日补给;

// What the shop gives every day, so many times. PlayerData knows how often it was taken and what is allowed; the card
// shows that, lets the player watch an advertisement where one is asked for, and takes the gift.
class 每日供给格子 : public Control {
public:
	Ref<Button> 获得按钮;
	Ref<Control> 获得内容;     // lies on that in place of its text, while there is something to take
	Res<Picture> 广告图标;     // of the button, when it asks for an advertisement
	Res<ButtonLook> 免费外观;  // and when it doesn't
	Ref<Label> 限定次数标签;   // may be missing
	Ref<CanvasNode> 商品栏;    // all but the button
	Color 领完色调;            // of that, when there is nothing left today
	Ref<Timer> 每日刷新计时器; // for midnight

	void ready() override;
	FIELDS(每日供给格子, Control, 获得按钮, 获得内容, 广告图标, 免费外观, 限定次数标签, 商品栏, 领完色调,
	       每日刷新计时器)

protected:
	// --- What a kind of gift fills in
	virtual std::int64_t 每日限定次数() const = 0;
	virtual std::int64_t 今日次数(const 每日补给& 玩家) const = 0;
	virtual bool 需要广告(std::int64_t 今日次数) const = 0;
	// Gives the player his gift and answers whether he got it; if not, he is told why. At the end of a video this card
	// may have gone, so the function has its own copy of what it needs.
	using 赠送 = std::function<bool(PlayerData& 玩家)>;
	virtual 赠送 准备(bool 已看广告) = 0;

	void 设置忙碌(bool 忙碌);
	// Tells him the reason's own text, or else the last one. Answers false, as who gives the gift does then.
	static bool 提醒失败(const PlayerData& 玩家, Id 原因, std::initializer_list<std::pair<Id, const char*>> 各原因,
	                     const char* 其他);

private:
	void 刷新();
	void 获得();
	void 看广告(PlayerData& 玩家);

	bool _忙碌 = false; // an advertisement or a gift isn't over yet
};
