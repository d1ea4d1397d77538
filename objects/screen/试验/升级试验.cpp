#include "objects/screen/试验/升级试验.h"
#include "code/战斗/level_node.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "engine/time/routines.h"

DEFINE_FIELDS(试验技能, field_range("等级", 1, 6))
DEFINE_FIELDS(升级场合)
DEFINE_FIELDS(升级试验, field_range("间隔", 0.1, 60))

void 升级试验::ready() { start(陆续升级()); }

// The interval stands still while the game is paused, since this node pauses too.
Task<> 升级试验::陆续升级() {
	if (!co_await next_frame()) co_return; // wait until the HUD listens to the heroes' levels
	for (std::size_t 第几次 = 0;; 第几次++) {
		for (auto& [英雄, 各次] : 场合) 升级(英雄, 各次[第几次 % 各次.size()]);
		if (!co_await wait_seconds(间隔)) co_return;
	}
}

void 升级试验::升级(Id 英雄标识, const 升级场合& 这次) {
	auto 英雄 = 主角色::查找(*tree(), 英雄标识);
	auto 池 = make_resource<SkillPoolData>();
	for (auto& 技能 : 这次.候选) 池.edit().条目列表.push_back({技能});
	英雄->child<SkillDraftController>("SkillDraftController")->技能池 = 池;
	auto& 释放器 = *英雄->child<SkillCaster>("SkillCaster");
	释放器.设置技能列表({});
	for (auto& [技能, 等级] : 这次.已有) 释放器.调试设置技能等级(技能, 等级);
	英雄->child<LevelNode>("Level_node")->调试强制升级一级();
}
