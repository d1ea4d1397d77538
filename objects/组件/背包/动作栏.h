#pragma once
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"

class Button;
class CharacterDefinitionData;
class 主角色;
class 物品格子;

// Buttons that pop up beside a cell, one for each action that is possible with its item. The first suitable action is
// golden. The bar closes when the player presses elsewhere, or when it is hidden.
class 动作栏 : public Panel {
public:
	// Call this once for each action. Its button is visible while `可用` holds, and may be golden while `合适` holds
	// (without `合适`: always).
	void 添加动作(Id 按钮名, std::function<bool()> 可用, std::function<void()> 执行, std::function<bool()> 合适 = {});
	// Adds the same action once for each living hero, up to the number of button names. The button shows `文字` and the
	// hero's name.
	void 添加角色动作(std::initializer_list<Id> 按钮名, const std::string& 文字, std::function<bool(主角色&)> 可用,
	                  std::function<void(主角色&)> 执行, std::function<bool(主角色&)> 合适 = {});

	// Opens the bar below or above the cell, always within the screen. A press on another cell of `格子主人` doesn't
	// close the bar: the owner decides what happens then.
	void 弹出(物品格子& 格子, const Node& 格子主人);
	void 刷新(); // call this when other actions have become possible
	void 收回(bool 立即 = false);
	物品格子* 当前格子() const { return _格子.alive(); } // null while the bar is closed or closing

	std::vector<Res<CharacterDefinitionData>> 角色定义列表; // the buttons take the heroes' names from here
	Res<ButtonLook> 首选外观;
	double 弹出时间 = 0.12, 收回时间 = 0.1; // seconds
	bool 首选上方 = false;                  // true: above the cell if both sides have room
	double 屏幕边距 = 6;

	void ready() override;
	void input(InputEvent& event) override;
	FIELDS(动作栏, Panel, 角色定义列表, 首选外观, 弹出时间, 收回时间, 首选上方, 屏幕边距)

private:
	struct 动作 {
		Ref<Button> 按钮;
		std::function<bool()> 可用, 合适;
	};
	const std::string& 名称(主角色& 角色) const;
	void 放置();

	std::vector<动作> _动作;
	std::vector<Ref<主角色>> _英雄; // the living heroes, in the order of their buttons
	Ref<物品格子> _格子;
	Ref<const Node> _格子主人;
	Tween _动画;
};
