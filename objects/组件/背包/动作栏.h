#pragma once
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"

class Button;
class CharacterDefinitionData;
class 主角色;
class 物品格子;

// Buttons that pop up beside a cell and say what can be done with its item. They stand in rows; those that make no
// sense now are left out, and the first that suits is golden. The bar goes when the player presses elsewhere, or
// when it is no longer to be seen.
class 动作栏 : public Panel {
public:
	// --- Once, for a button of this name: when it makes sense, and what it does; and, unless always, when it suits.
	void 添加动作(Id 按钮名, std::function<bool()> 可用, std::function<void()> 执行, std::function<bool()> 合适 = {});
	// The same for a button for each living hero, the first ones of them: it says what is done, and then his name.
	void 添加角色动作(std::initializer_list<Id> 按钮名, const std::string& 文字, std::function<bool(主角色&)> 可用,
	                  std::function<void(主角色&)> 执行, std::function<bool(主角色&)> 合适 = {});

	// Below the cell or above it, so that its row and all of the bar can be seen. A press on another cell of the same
	// owner leaves it open: what becomes of it is the owner's business.
	void 弹出(物品格子& 格子, const Node& 格子主人);
	void 刷新(); // other actions make sense now
	void 收回(bool 立即 = false);
	物品格子* 当前格子() const { return _格子.alive(); } // null: it is closed, or closing

	std::vector<Res<CharacterDefinitionData>> 角色定义列表; // for the names
	Res<ButtonLook> 首选外观;
	double 弹出时间 = 0.12, 回弹时间 = 0.08, 收回时间 = 0.1; // seconds
	double 弹出峰值 = 1.05, 起始缩放 = 0.08;
	bool 首选上方 = false; // where both sides have room
	Vec2 格子偏移{10, 4};  // from the middle of the cell, and from its edge
	double 屏幕边距 = 6;

	void ready() override;
	void input(InputEvent& event) override;
	FIELDS(动作栏, Panel, 角色定义列表, 首选外观, 弹出时间, 回弹时间, 收回时间, 弹出峰值, 起始缩放, 首选上方, 格子偏移,
	       屏幕边距)

private:
	struct 动作 {
		Ref<Button> 按钮;
		std::function<bool()> 可用, 合适;
	};
	const std::string& 名称(主角色& 角色) const;
	void 放置();

	std::vector<动作> _动作;
	std::vector<Ref<主角色>> _英雄; // whom the buttons name
	Ref<物品格子> _格子;
	Ref<const Node> _格子主人;
	Tween _动画;
};
