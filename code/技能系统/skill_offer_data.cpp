#include "code/技能系统/skill_offer_data.h"
#include "engine/draw/picture.h"
#include "engine/system/text.h"

namespace {
SkillOfferData 关于技能(OfferType 类型, Res<SkillData> 技能, int 等级, std::string 描述) {
	SkillOfferData 选项{.选项类型 = 类型, .技能数据 = 技能, .目标技能标识 = 技能->获取skill_id(), .目标等级 = 等级};
	选项.显示标题 = 技能->获取显示名称();
	选项.显示描述 = std::move(描述);
	选项.显示图标 = 技能->图标;
	return 选项;
}
}

SkillOfferData SkillOfferData::创建新技能(Res<SkillData> skill) {
	return 关于技能(OfferType::新技能, skill, 1, skill->获取面向玩家描述(1));
}

SkillOfferData SkillOfferData::创建技能升级(Res<SkillData> skill, int current_level) {
	return 关于技能(OfferType::技能升级, skill, current_level + 1, skill->获取升级摘要(current_level + 1));
}

SkillOfferData SkillOfferData::创建技能进阶入口(Res<SkillData> skill, int current_level) {
	return 关于技能(OfferType::技能进阶, skill, std::max(current_level + 1, 3),
	                "本次提升：技能可进行进阶，确认后选择一个方向。");
}

SkillOfferData SkillOfferData::创建技能分支(Res<SkillEvolutionOptionData> option) {
	auto 选项 = 关于技能(OfferType::技能分支, option->结果技能, option->要求等级, option->获取面向玩家描述());
	选项.目标技能标识 = option->来源技能标识;
	选项.显示标题 = first_text({option->获取分支副标题(), 选项.显示标题});
	if (option->显示图标) 选项.显示图标 = option->显示图标;
	选项.进阶选项 = option;
	return 选项;
}

std::string SkillOfferData::获取实际用途说明() const {
	return 进阶选项 ? 进阶选项->获取实际用途说明() : 技能数据->获取实际用途说明(目标等级);
}

bool SkillOfferData::operator==(const SkillOfferData& 另一个) const {
	auto 分支 = [](auto& 选项) { return 选项.进阶选项 ? 选项.进阶选项->分支标识 : Id(); };
	return 选项类型 == 另一个.选项类型 && 目标技能标识 == 另一个.目标技能标识 && 目标等级 == 另一个.目标等级 &&
	       分支(*this) == 分支(另一个);
}
