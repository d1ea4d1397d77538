#include "objects/screen/试验/核心试验.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/time/timeline.h"
#include "engine/ui/label.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(核心试验::一轮)
DEFINE_FIELDS(核心试验, field_range("初始能量", 0, 100), field_range("换核心时间", 0, 60))

namespace {
CoreController& 他的核心(const 主角色& 英雄) { return *英雄.child<CoreController>("CoreController"); }
}

// Cores connect to `Event_system` in their `ready`, so `Event_system` is added before that.
void 核心试验::enter() {
	技能试验::enter();
	补上单例<Event_system>(*this, "Event_system");
}

void 核心试验::ready() {
	for (主角色& 英雄 : 全队(*tree())) {
		轮到下一个(英雄);
		auto& 核心 = 他的核心(英雄);
		核心.核心效果结束.connect(英雄, [&, this] {
			if (核心.是否处于敌人遭遇) after(英雄, 换核心时间, [&, this] { 轮到下一个(英雄); });
		});
	}
}

void 核心试验::轮到下一个(主角色& 英雄) {
	const bool 是战士 = 英雄.获取存档角色标识() == 角色标识::战士;
	std::vector<std::pair<const 一轮*, Id>> 全部;
	for (auto& 这轮 : 是战士 ? 战士核心 : 游侠核心) {
		全部.emplace_back(&这轮, Id());
		for (auto& 选项 : 这轮.核心->获取合法进阶选项()) 全部.emplace_back(&这轮, 选项->分支标识);
	}
	auto [这轮, 分支] = 全部[_轮次[英雄.获取存档角色标识()]++ % 全部.size()];
	(是战士 ? 战士技能 : 游侠技能) = 这轮->技能;
	英雄.child<SkillCaster>("SkillCaster")->设置技能列表(这轮->技能);
	他的核心(英雄).调试配置核心(这轮->核心, 分支.empty() ? 1 : 2, 初始能量, 分支);
	写名称();
}

void 核心试验::写名称() {
	std::string 全部;
	for (主角色& 英雄 : 全队(*tree())) {
		auto& 他的 = 他的核心(英雄);
		if (!他的.当前核心) continue;
		auto 选项 = 他的.当前核心->获取进阶选项(他的.当前核心分支ID);
		(全部 += 全部.empty() ? "" : "　") += 选项 ? 选项->显示标题 : 他的.当前核心->显示名称;
	}
	核心名称->set_text(全部);
}
