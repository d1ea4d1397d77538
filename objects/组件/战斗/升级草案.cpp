#include "objects/组件/战斗/升级草案.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/skill_dic.h"
#include "engine/system/random.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

namespace {
constexpr std::size_t 选项数 = 3;
}

SkillCaster* 升级草案::释放器() const { return 角色.alive() ? 角色->first<SkillCaster>() : nullptr; }

SkillDraftController* 升级草案::控制器() const { return 角色.alive() ? 角色->first<SkillDraftController>() : nullptr; }

升级草案::选项列表 升级草案::抽取(std::span<const SkillOfferData> 排除) const {
	if (auto 草案 = 控制器()) return 草案->生成升级候选(排除);
	选项列表 选项;
	if (!释放器()) return 选项;
	for (auto& 技能 : 备用技能池()) {
		if (选项.size() == 选项数) break;
		auto 新技能 = SkillOfferData::创建新技能(技能);
		if (SkillDraftController::已取得(*释放器(), *技能) || std::ranges::find(排除, 新技能) != 排除.end()) continue;
		选项.push_back(std::move(新技能));
	}
	return 选项;
}

std::vector<Res<SkillData>> 升级草案::备用技能池() const {
	std::vector<Res<SkillData>> 池;
	if (auto 目录 = singleton<SkillDic>(*角色)) 池 = 目录->获取玩家可用技能();
	std::erase_if(池, [](auto& 技能) { return 技能->技能系列.text().starts_with("ranger_"); });
	if (池.empty()) 池 = 备用技能;
	角色->tree()->random().shuffle(池);
	return 池;
}

技能选择结果 升级草案::应用(const SkillOfferData& 选项) const {
	if (auto 草案 = 控制器()) return 草案->应用选择(选项);
	return 释放器()->尝试应用技能选择(选项);
}

技能选择结果 升级草案::应用替换(const SkillOfferData& 选项, int 槽) const {
	if (auto 草案 = 控制器()) return 草案->应用替换选择(选项, 槽);
	技能选择结果 结果{{}, 选项};
	结果.success = 释放器()->替换技能(槽, 选项.技能数据);
	return 结果;
}
