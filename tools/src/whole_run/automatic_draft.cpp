#include "tools/src/whole_run/automatic_draft.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "objects/组件/战斗/升级请求队列.h"

namespace {
int least_advanced(const SkillCaster& caster) {
	auto slots = caster.获取可占用技能槽索引列表();
	return *std::ranges::min_element(slots, {}, [&](int slot) { return caster.获取技能实例(slot)->技能等级; });
}

void choose(const Node2D& hero) {
	auto& draft = *hero.child<SkillDraftController>("SkillDraftController");
	auto offers = draft.生成升级候选();
	if (offers.empty()) return;
	auto chosen = draft.应用选择(offers.front());
	if (!chosen.branch_offers.empty()) chosen = draft.应用选择(chosen.branch_offers.front());
	if (chosen.requires_exchange)
		draft.应用替换选择(chosen.offer, least_advanced(*hero.child<SkillCaster>("SkillCaster")));
}
}

void AutomaticDraft::打开() {
	choose(*_hero);
	升级选择已应用();
	if (!请求队列->尝试切换下一个升级请求()) set_visible(false);
}
