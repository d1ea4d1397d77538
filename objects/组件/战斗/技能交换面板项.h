#pragma once
#include "code/技能系统/skill_data.h"
#include "engine/ui/boxes.h"
#include "objects/组件/通用/可选卡牌.h"

class Label;
class PictureBox;

// One skill in 技能交换面板: the new one, or one that can be replaced. The chosen one is brighter, and the line 选中路
// connects it with the new skill.
class 技能交换面板项 : public Panel, public 可选卡牌 {
public:
	void set_item_resource(Res<SkillData> item); // null: the panel is empty and can't be chosen
	const Res<SkillData>& get_item_resource() const { return _技能; }
	void set_selected(bool 选中);
	void set_interactable(bool 可选);
	Rect get_card_global_rect() const override { return screen_rect(); }

	Ref<PictureBox> icon;
	Ref<Label> label;
	Ref<CanvasNode> 选中路;
	Res<FrameLook> 选中外观;
	std::string 空标题 = "空";
	Color 选中调制{1.18f, 1.18f, 1.18f, 1};
	double 空面板透明度 = 0.42;

	void ready() override;
	void pointer(InputEvent& event) override;
	FIELDS(技能交换面板项, Panel, icon, label, 选中路, 选中外观, 空标题, 选中调制, 空面板透明度)

private:
	void 刷新();

	Res<SkillData> _技能;
	Res<FrameLook> _平常外观;
	bool _选中 = false, _可选 = false;
};
