#include "objects/screen/试验/技能试验.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/target_rule_data.h"
#include "code/核心/hitstop_manager.h"
#include "code/武器/投射物池.h"
#include "code/特效/vfx_spawner.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/label.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(技能试验, field_range("敌人数量", 0, 50), field_range("间隔", 0, 60))

namespace {
constexpr double 来处 = 420, 敌人间距 = 60, 够近 = 200; // 来处: distance from the leader at which enemies appear
// Shares of full health. The heroes' health is kept between these two, so that healing has an effect.
constexpr double 重伤 = 0.3, 轻伤 = 0.7;
constexpr int 进阶等级 = 3; // the only level of an evolved skill

bool 有目标(const SkillData& 技能, 战斗者& 英雄) {
	return 技能.目标规则 ? 技能.目标规则->find_target(英雄) != nullptr
	                     : 在场敌人(*英雄.tree()).圆内(英雄.world_position(), 够近).第一个() != nullptr;
}
}

void 技能试验::enter() {
	补上单例<投射物池>(*this, "投射物池");
	补上单例<HitstopManager>(*this, "HitstopManager");
	补上单例<VfxSpawner>(*this, "VfxSpawner");
}

void 技能试验::fixed(double delta) {
	补充敌人();
	for (主角色* 英雄 : 在场英雄(*tree()).列表()) {
		auto& 到 = _进度[英雄->获取存档角色标识()];
		到.等待 -= delta;
		施放(*英雄, 英雄->获取存档角色标识() == 角色标识::战士 ? 战士技能 : 游侠技能, 到);
	}
}

void 技能试验::补充敌人() {
	auto 先头 = dynamic_cast<战斗者*>(领队(*tree()));
	auto 在场 = 在场敌人(*tree()).列表();
	if (!先头 || 敌人场景.empty() || int(在场.size()) >= 敌人数量) return;
	const double 前方 = 先头->移动节点->获取前进符号(), 起点 = 先头->position().x;
	double 最远 = 来处;
	for (战斗者* 谁 : 在场) 最远 = std::max(最远, (谁->position().x - 起点) * 前方 + 敌人间距);
	auto 新的 = 敌人场景[_来过++ % 敌人场景.size()]->make<战斗者>();
	新的->set_position({起点 + 最远 * 前方, 先头->position().y});
	新的->set_scale({3, 3});
	新的->child<BasicMoveNode>("Basic_move_node")->自动前进方向 =
	    前方 < 0 ? ForwardDirection::RIGHT : ForwardDirection::LEFT;
	add(std::move(新的));
}

void 技能试验::施放(主角色& 英雄, const std::vector<Res<SkillData>>& 技能列表, 进度& 到) {
	if (技能列表.empty() || 到.等待 > 0) return;
	auto& 技能 = 技能列表[到.第几个 % 技能列表.size()];
	auto& 释放器 = *英雄.child<SkillCaster>("SkillCaster");
	if (!释放器.是否拥有技能(技能->获取skill_id())) {
		std::vector<Res<SkillData>> 会的{技能};
		if (&技能列表 == &战士技能) 会的.insert(会的.end(), 战士被动.begin(), 战士被动.end());
		释放器.设置技能列表(会的);
		for (auto& 一个 : 释放器.skill_instances())
			if (一个->data->进阶选项.empty()) 一个->技能等级 = 进阶等级;
	}
	auto& 属性 = *英雄.属性节点;
	if (double 比例 = 属性.血量比例(); 比例 < 重伤 || 比例 > 轻伤) 属性.设置血量(属性.最大血量 * 轻伤);
	属性.设置精力(属性.最大精力);
	const int 槽 = 释放器.获取技能数据槽索引(技能->获取skill_id());
	释放器.设置技能冷却(槽, 0);
	if (!有目标(*技能, 英雄) || !释放器.cast_skill(槽, true)) return;
	到 = {到.第几个 + 1, 间隔, 技能->技能名称};
	std::string 全部;
	for (auto& [谁, 他的] : _进度) (全部 += 全部.empty() || 他的.名称.empty() ? "" : "　") += 他的.名称;
	if (名称) 名称->set_text(全部);
}
