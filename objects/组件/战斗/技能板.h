#pragma once
#include "code/技能系统/skill_data.h"
#include "engine/time/tween.h"
#include "objects/组件/战斗/技能提示板.h"

class Label;
class SkillCaster;
class SkillInstance;
class 冷却帘;

// The button of a hero's active skill: icon, name and remaining cooldown. A tap only sends 请求释放技能; the hero's
// panel then casts the skill. The frame is golden when the hero can cast the skill, and the icon dark when he can't pay
// or is in the middle of another skill. The label is rewritten only when its text changes, so frames allocate no
// memory.
class 技能板 : public 技能提示板 {
public:
	Signal<int> 请求释放技能; // the player has tapped a board with a skill; the value is its slot

	技能板() : 技能提示板("技能提示", "长按预览计时器") {}

	void 绑定技能释放器(SkillCaster* 释放器, int 槽); // null: the board shows no skill
	void 设置技能槽索引(int 槽);
	void 设置角色阵亡状态(bool 是否阵亡);
	void 刷新显示();

	SkillCaster* 技能释放器() const;
	int 技能槽索引() const { return _槽; } // −1 for none

	Ref<Label> 名称文本; // by default the first label below the board
	std::string 空槽文本 = "空", 冷却文本格式 = "%.1fs";
	bool 冷却中禁用按钮 = true;
	std::string 开启提示文本 = "点击停止"; // tooltip of a skill that runs until it is tapped again
	Color 开启高亮颜色{1, 0.82, 0.5, 1};
	double 开关过渡时长 = 0.35;
	double 提示与技能板间距 = 8;
	Vec2 提示窗口偏移{0, -10};
	Color 提示精力消耗颜色{0.47, 0.75, 1, 1};

	void ready() override;
	void frame(double delta) override;
	FIELDS(技能板, 技能提示板, 名称文本, 空槽文本, 冷却文本格式, 冷却中禁用按钮, 开启提示文本, 开启高亮颜色,
	       开关过渡时长, 提示与技能板间距, 提示窗口偏移, 提示精力消耗颜色)

protected:
	std::string 提示富文本() const override;
	void 安放提示(提示窗& 提示) override;
	void 按下(const InputEvent& event) override;
	void 松开(const InputEvent& event, 按压 之前) override;

private:
	enum class 状态 : std::uint8_t { 空, 就绪, 冷却, 开启, 放不出 };
	// Everything on which the label and the frame depend.
	struct 面貌 {
		Res<SkillData> 技能;
		状态 现状 = 状态::空;
		bool 阵亡 = false;
		int 剩余十分秒 = 0;
		bool operator==(const 面貌&) const = default;
	};

	const SkillInstance* 当前实例() const;
	状态 现状(const SkillInstance& 实例) const;
	void 下沉(bool 按住);
	void 点按();

	void 换上(面貌 新的);
	std::string 标签文本() const;
	void 重置开关过渡状态();
	Color 目标色调() const;
	void 更新色调();
	void 过渡到(Color 目标, bool 先闪亮);

	Ref<SkillCaster> _释放器;
	int _槽 = -1;
	bool _角色阵亡 = false;
	bool _屏蔽下一次按钮释放 = false; // a long press has shown the tooltip, so lifting the finger doesn't cast

	Ref<冷却帘> _帘;
	Ref<CanvasNode> _底; // background of the icon
	面貌 _面貌;
	std::optional<bool> _开关显示状态; // empty until a skill has been shown
	Tween _开关过渡补间;
};
