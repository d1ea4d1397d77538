#pragma once
#include "code/技能系统/skill_offer_data.h"
#include "engine/ui/look.h"
#include "objects/组件/通用/卡牌.h"

// Frame and colours of one kind of offer.
struct 升级卡牌外观 {
	Res<FrameLook> 卡面, 字牌;
	Res<Picture> 图标框;
	Color 颜色;
	STRUCT_FIELDS(升级卡牌外观, 卡面, 字牌, 图标框, 颜色)
};

// A card with one of the skills that a hero may learn at a new level.
class 升级卡牌容器 : public 卡牌 {
public:
	void set_offer_data(std::optional<SkillOfferData> offer); // without an offer the card is empty
	const std::optional<SkillOfferData>& get_offer_data() const { return _选项; }

	Ref<Label> type_label, 技能等级标签;
	Ref<Panel> 字牌;                     // around type_label
	std::map<Id, 升级卡牌外观> 各类外观; // frame and colours for each text of type_label
	std::string 空标题 = "空", 空描述 = "什么都没有。。";
	bool 无技能图标时使用默认图标 = true; // a skill without an icon gets the scene's picture
	bool 显示精力消耗 = false;

	void ready() override;
	FIELDS(升级卡牌容器, 卡牌, type_label, 技能等级标签, 字牌, 各类外观, 空标题, 空描述, 无技能图标时使用默认图标,
	       显示精力消耗)

private:
	void 刷新内容();
	Id 类型文本() const;
	std::string 等级文本() const;
	std::string 描述文本() const;

	std::optional<SkillOfferData> _选项;
	Res<Picture> _默认图标;
};
