#pragma once
#include "engine/ui/boxes.h"

class Button;
class InputEvent;
class PictureBox;
class SkillData;
class Timer;
class 提示窗;

// Base of 技能板 and 被动技能小板: a skill's icon, a button for the pointer, and a tooltip with the skill's
// description. The text is written each time it is shown, since the skill may change.
class 技能提示板 : public Panel {
public:
	void 显示技能提示();
	void 隐藏技能提示();
	// Called when the board leaves its place: the current press then has no effect.
	void 打断按压();

	// By default the first button below the board, and the first picture named 图标.
	Ref<Button> 按钮;
	Ref<PictureBox> 图标节点;

	bool 启用自定义提示 = true; // off: no tooltip
	double 提示最大屏幕宽度比例 = 0.75;
	double 提示内边距 = 6, 提示字体大小 = 16;
	Color 提示背景颜色{0.13, 0.13, 0.16, 0.92}, 提示描边颜色{0.08, 0.08, 0.1, 1}, 提示文字颜色;
	Color 提示基础描述颜色, 提示升级描述颜色{0.98, 0.85, 0.3, 1}, 提示进阶描述颜色{0.72, 0.46, 1, 1};
	double 移动端长按预览时长 = 0.35, 移动端长按取消距离 = 24;

	void ready() override;
	FIELDS(技能提示板, Panel, 按钮, 图标节点, 启用自定义提示, 提示最大屏幕宽度比例, 提示内边距, 提示字体大小,
	       提示背景颜色, 提示描边颜色, 提示文字颜色, 提示基础描述颜色, 提示升级描述颜色, 提示进阶描述颜色,
	       移动端长按预览时长, 移动端长按取消距离)

protected:
	// 预览: a long press shows the tooltip until the finger lifts. A press whose finger moves away by
	// 移动端长按取消距离 is cancelled.
	enum class 按压 : std::uint8_t { 无, 按下, 预览 };

	技能提示板(Id 提示名, Id 计时器名) : _提示名(提示名), _计时器名(计时器名) {}

	// --- Implemented by each kind of board
	virtual std::string 提示富文本() const = 0; // empty: no tooltip
	virtual void 安放提示(提示窗& 提示) = 0;
	virtual void 按下(const InputEvent& event) = 0;
	virtual void 松开(const InputEvent& event, 按压 之前) = 0;

	// --- Functions for the derived boards
	// One line for each stage of the skill that has a description.
	std::string 描述富文本(const Res<SkillData>& 技能, int 技能等级) const;
	void 显示图标(const Res<Picture>& 图片);
	void 开始长按(const InputEvent& event);
	void 取消长按();
	按压 当前按压() const { return _按压; }
	Vec2 按压位置() const { return _按压位置; } // screen coordinates
	bool 提示显示中() const;

private:
	void 触碰(InputEvent& event);

	Id _提示名, _计时器名;
	Ref<提示窗> _提示;
	Ref<Timer> _计时器;
	按压 _按压 = 按压::无;
	Vec2 _按压位置;
};
