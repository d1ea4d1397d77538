#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_dic.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SkillDraftController, field_range("默认抽取数量", 1, 8), field_range("被动技能上限数量", 1, 12),
              field_range("选择历史保留数量", 0, 20))

namespace {
constexpr Id 新主动 = "new_active", 新被动 = "new_passive", 升级 = "owned_upgrade", 任意一个 = "weighted_any";
constexpr int 熟手技能数 = 3;
}

SkillCaster* SkillDraftController::释放器() const {
	return parent() ? parent()->child<SkillCaster>("SkillCaster") : nullptr;
}

// --- Drawing offers

std::vector<SkillOfferData> SkillDraftController::生成升级候选(std::span<const SkillOfferData> 排除候选) {
	auto 技能 = 释放器();
	if (!技能) return {};
	抽取 本次{*技能, singleton<SkillDic>(*this), 统计(*技能), {排除候选.begin(), 排除候选.end()}, {}};
	auto 数量 = std::size_t(std::max(技能池 ? 技能池->抽取数量 : 默认抽取数量, 1));
	for (Id 模板 : 选择模板(本次)) {
		if (本次.结果.size() >= 数量) break;
		if (!抽一个(本次, 模板)) 抽一个(本次, 任意一个);
	}
	while (本次.结果.size() < 数量 && 抽一个(本次, 任意一个)) {
	}
	offers_generated(本次.结果);
	return 本次.结果;
}

拥有技能概况 SkillDraftController::统计(const SkillCaster& 释放器) const {
	拥有技能概况 概况;
	for (auto& 实例 : 释放器.skill_instances()) {
		概况.owned_total++;
		(实例->data->是否被动类() ? 概况.passive_count : 概况.active_count)++;
		概况.owned_tags.insert(实例->data->技能标签.begin(), 实例->data->技能标签.end());
	}
	return 概况;
}

const std::vector<Id>& SkillDraftController::选择模板(const 抽取& 本次) const {
	const SkillPoolPhaseData* 阶段 = nullptr;
	if (技能池)
		for (auto& 候选阶段 : 技能池->阶段列表)
			if (候选阶段.matches(本次.概况) && (!阶段 || 候选阶段.优先级 > 阶段->优先级)) 阶段 = &候选阶段;
	if (阶段 && !阶段->槽位模板.empty()) return 阶段->槽位模板;
	if (本次.概况.owned_total < 熟手技能数) return 主动已满(本次) ? 主动已满补被动模板 : 新手固定模板;
	return 主动已满(本次) ? 强化期模板 : 主动不足模板;
}

bool SkillDraftController::抽一个(抽取& 本次, Id 模板) {
	std::vector<候选> 候选列表;
	if (模板 != 新主动 && 模板 != 新被动) 加入升级(本次, 候选列表);
	if (模板 != 升级)
		加入新技能(本次, 模板 == 新主动 ? 种类::主动 : 模板 == 新被动 ? 种类::被动 : 种类::任意, 候选列表);
	std::vector<double> 权重列表;
	for (auto& 一个 : 候选列表) 权重列表.push_back(一个.权重);
	auto 抽中 = tree()->random().pick(权重列表);
	if (!抽中) return false;
	本次.已有.push_back(候选列表[*抽中].选项);
	本次.结果.push_back(候选列表[*抽中].选项);
	return true;
}

// --- Candidates

void SkillDraftController::加入升级(const 抽取& 本次, std::vector<候选>& 到) const {
	for (auto& 实例 : 本次.释放器.skill_instances()) {
		auto& 技能 = 实例->data;
		auto 条目 = 技能池 ? 技能池->获取条目(技能->获取skill_id()) : nullptr;
		if (实例->技能等级 >= 技能->获取最大等级() || (条目 && !条目->允许作为升级)) continue;
		加入(本次,
		     技能->需要选择分支(实例->技能等级) ? SkillOfferData::创建技能进阶入口(技能, 实例->技能等级)
		                                        : SkillOfferData::创建技能升级(技能, 实例->技能等级),
		     到);
	}
}

void SkillDraftController::加入新技能(const 抽取& 本次, 种类 要, std::vector<候选>& 到) const {
	bool 被动已满 = 本次.概况.passive_count >= 被动技能上限数量;
	if (被动已满 && 主动已满(本次)) return;
	for (auto& 技能 : 池中技能(本次)) {
		bool 是被动 = 技能->是否被动类();
		if ((是被动 && 被动已满) || (要 != 种类::任意 && 是被动 != (要 == 种类::被动))) continue;
		auto 条目 = 技能池 ? 技能池->获取条目(技能->获取skill_id()) : nullptr;
		if ((条目 && !条目->允许作为新技能) || 已取得(本次.释放器, *技能)) continue;
		加入(本次, SkillOfferData::创建新技能(技能), 到);
	}
}

void SkillDraftController::加入(const 抽取& 本次, SkillOfferData 选项, std::vector<候选>& 到) const {
	double 多大 = 权重(本次, 选项);
	if (多大 > 0 && std::ranges::find(本次.已有, 选项) == 本次.已有.end()) 到.push_back({std::move(选项), 多大});
}

// The ranger's skills are offered only if a pool lists them, never from the whole catalogue.
std::vector<Res<SkillData>> SkillDraftController::池中技能(const 抽取& 本次) const {
	std::vector<Res<SkillData>> 技能列表;
	if (技能池 && !技能池->条目列表.empty()) {
		for (auto& 条目 : 技能池->条目列表)
			if (!本次.目录 || 本次.目录->是否技能当前可用(*条目.技能数据)) 技能列表.push_back(条目.技能数据);
	} else if (本次.目录) {
		技能列表 = 本次.目录->获取玩家可用技能();
		std::erase_if(技能列表, [](auto& 技能) { return 技能->技能系列.text().starts_with("ranger_"); });
	}
	return 技能列表;
}

bool SkillDraftController::已取得(const SkillCaster& 释放器, const SkillData& 技能) {
	return 释放器.是否拥有技能(技能.获取skill_id()) || std::ranges::any_of(技能.获取合法进阶选项(), [&](auto& 选项) {
		       return 释放器.是否拥有技能(选项->结果技能->获取skill_id());
	       });
}

bool SkillDraftController::主动已满(const 抽取& 本次) const {
	return 本次.概况.active_count >= 本次.释放器.最大可占用技能槽数;
}

double SkillDraftController::权重(const 抽取& 本次, const SkillOfferData& 选项) const {
	if (!技能池) return 1;
	auto 条目 = 技能池->获取条目(选项.目标技能标识);
	double 多大 = 条目 ? 条目->基础权重 : 1;
	auto 针对 = 选项.选项类型 == OfferType::新技能 ? TargetOfferType::新技能 : TargetOfferType::技能升级;
	for (auto& 规则 : 技能池->权重规则)
		if ((规则.目标选项类型 == TargetOfferType::任意 || 规则.目标选项类型 == 针对) &&
		    条件成立(本次, 规则, *选项.技能数据))
			多大 = 多大 * 规则.权重倍率 + 规则.额外权重;
	return std::max(多大, 0.0);
}

bool SkillDraftController::条件成立(const 抽取& 本次, const SkillPoolWeightRuleData& 规则,
                                    const SkillData& 技能) const {
	switch (规则.条件) {
	case ConditionType::始终: return true;
	case ConditionType::拥有主动技能数至少: return 本次.概况.active_count >= 规则.阈值;
	case ConditionType::拥有技能总数至少: return 本次.概况.owned_total >= 规则.阈值;
	case ConditionType::未拥有被动: return 本次.概况.passive_count == 0;
	case ConditionType::已拥有技能: return 本次.释放器.是否拥有技能(规则.技能标识);
	case ConditionType::未拥有技能: return !本次.释放器.是否拥有技能(规则.技能标识);
	case ConditionType::技能已满级: return 本次.释放器.是否技能满级(规则.技能标识);
	case ConditionType::最近选择同系列: return !技能.技能系列.empty() && std::ranges::count(_选择历史, 技能.技能系列);
	case ConditionType::拥有指定标签: return 本次.概况.owned_tags.contains(规则.标签);
	case ConditionType::主动已满后的新主动候选: return !技能.是否被动类() && 技能.是否主动技能() && 主动已满(本次);
	}
	return false;
}

// --- Taking an offer

技能选择结果 SkillDraftController::应用选择(const SkillOfferData& offer) {
	auto 技能 = 释放器();
	if (!技能) return 完成({失败<技能操作结果>("missing_skill_caster"), offer});
	if (offer.选项类型 != OfferType::技能进阶) return 完成(技能->尝试应用技能选择(offer));
	技能选择结果 结果{失败<技能操作结果>("requires_branch_selection"), offer};
	auto 来源 = 技能->获取拥有技能数据(offer.目标技能标识);
	if (来源 && 来源->需要选择分支(技能->获取技能等级(offer.目标技能标识)))
		for (auto& 选项 : 来源->获取合法进阶选项()) 结果.branch_offers.push_back(SkillOfferData::创建技能分支(选项));
	return 完成(std::move(结果));
}

技能选择结果 SkillDraftController::应用替换选择(const SkillOfferData& offer, int slot_index) {
	auto 技能 = 释放器();
	if (!技能) return 完成({失败<技能操作结果>("missing_skill_caster"), offer});
	if (!offer.技能数据->占用技能槽) return 完成(技能->尝试应用技能选择(offer));
	技能选择结果 结果{{}, offer};
	结果.success = 技能->替换技能(slot_index, offer.技能数据);
	结果.reason = 结果.success ? Id("replaced") : Id("replace_failed");
	结果.skill_data = offer.技能数据;
	结果.slot_index = slot_index;
	return 完成(std::move(结果));
}

技能选择结果 SkillDraftController::完成(技能选择结果 结果) {
	if (结果) {
		auto& 技能 = *结果.offer.技能数据;
		_选择历史.push_back(技能.获取skill_id());
		if (!技能.技能系列.empty()) _选择历史.push_back(技能.技能系列);
		while (int(_选择历史.size()) > 选择历史保留数量) _选择历史.pop_front();
	}
	offer_applied(结果);
	return 结果;
}
