#pragma once
#include "code/技能系统/skill_offer_data.h"
#include "engine/ui/look.h"
#include "objects/组件/通用/可选卡牌.h"

class Label;
class Panel;
class PictureBox;

// Frame and colours of one kind of offer.
struct 升级卡牌外观 {
	Res<FrameLook> 卡面, 字牌;
	Res<Picture> 图标框;
	Color 颜色;
	STRUCT_FIELDS(升级卡牌外观, 卡面, 字牌, 图标框, 颜色)
};

// A card with one of the things that a new level offers. Its first child is its face, which takes the taps. A chosen
// card gets a larger face instead of a scale, by which its pixels and letters would come out uneven.
class 升级卡牌容器 : public Control, public 可选卡牌 {
public:
	void set_offer_data(std::optional<SkillOfferData> offer); // nothing: it is empty
	const std::optional<SkillOfferData>& get_offer_data() const { return _选项; }
	void set_selected(bool 选中);
	void set_interactable(bool 可选); // one that can't be chosen is pale
	Rect get_card_global_rect() const override;

	Ref<Label> title, text, type_label, 技能等级标签;
	Ref<PictureBox> icon, 图标框;
	Ref<Panel> 字牌;                     // around type_label
	Ref<CanvasNode> 选中光;              // only around a chosen card
	std::map<Id, 升级卡牌外观> 各类外观; // by what type_label says
	std::string 空标题 = "空", 空描述 = "什么都没有。。";
	bool 无技能图标时使用默认图标 = true; // the one that it has in its scene
	bool 显示精力消耗 = false;
	Vec2 选中缩放{1.05, 1.05};
	double 禁用透明度 = 0.42;

	void ready() override;
	FIELDS(升级卡牌容器, Control, title, text, type_label, 技能等级标签, icon, 图标框, 字牌, 选中光, 各类外观, 空标题,
	       空描述, 无技能图标时使用默认图标, 显示精力消耗, 选中缩放, 禁用透明度)

private:
	Panel& 卡面() const;
	void 按下(InputEvent& event);
	void 刷新内容();
	void 刷新外观();
	Id 类型文本() const;
	std::string 等级文本() const;
	std::string 描述文本() const;

	std::optional<SkillOfferData> _选项;
	Res<Picture> _默认图标;
	bool _选中 = false, _可选 = true;
};
