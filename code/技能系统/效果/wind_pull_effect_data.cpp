#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_context.h"

namespace {
// Pulls enemies towards the caster; those farther away are pulled farther.
class WindPullEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	// One number for each level; distances in px.
	std::vector<double> 拉近比例表{0.26, 0.34, 0.42}, 最小位移表{24, 30, 36}, 最大位移表{64, 82, 100};
	double 施法者前停止距离 = 34;
	double 牵引弹起倍率 = 0.8;
	double 风力轨迹抬升高度 = 12; // px by which the middle of the drawn line is raised
	bool 应用于全部目标 = true;

	FIELDS(WindPullEffectData, SkillEffectData, 拉近比例表, 最小位移表, 最大位移表, 施法者前停止距离, 牵引弹起倍率,
	       风力轨迹抬升高度, 应用于全部目标)

private:
	double 位移(double 距离, int 技能等级) const;
	牵引轨迹 轨迹(战斗者& 目标, double 方向, double 路程) const;
};
DEFINE_FIELDS(WindPullEffectData, field_range("施法者前停止距离", 0, 300), field_range("牵引弹起倍率", 0, 2),
              field_range("风力轨迹抬升高度", 0, 100))

void WindPullEffectData::apply(SkillContext& context) const {
	auto 施法者 = context.caster.alive();
	if (!施法者) return;
	auto& 轨迹表 = context.effect_data.wind_pull;
	轨迹表.clear();
	for (战斗者* 目标 : context.获取效果目标列表(应用于全部目标)) {
		double 距离 = 施法者->world_position().x - 目标->world_position().x, 方向 = 距离 < 0 ? -1 : 1;
		double 路程 = 位移(std::abs(距离), context.skill_level);
		if (路程 <= 0 || !目标->移动节点 || !仍存活(目标)) continue;
		轨迹表.push_back(轨迹(*目标, 方向, 路程));
		目标->移动节点->施加牵引(方向, 路程, 牵引弹起倍率);
	}
	if (!轨迹表.empty()) 播放音效(*施法者, "SFX_SKILL_JUFENG_PULL", 施法者->world_position(), 0, 0.03, 70);
}

double WindPullEffectData::位移(double 距离, int 技能等级) const {
	double 比例 = std::clamp(按等级(拉近比例表, 技能等级, 0.26), 0.0, 1.0);
	double 最小 = std::max(按等级(最小位移表, 技能等级, 24), 0.0);
	double 最大 = std::max(按等级(最大位移表, 技能等级, 64), 最小);
	return std::min(std::clamp(距离 * 比例, 最小, 最大), 距离 - 施法者前停止距离);
}

牵引轨迹 WindPullEffectData::轨迹(战斗者& 目标, double 方向, double 路程) const {
	Vec2 起点 = 目标.world_position(), 终点 = 起点 + Vec2{方向 * 路程, 0};
	Vec2 最高点 = lerp(起点, 终点, 0.5) - Vec2{0, 风力轨迹抬升高度};
	return {目标, 起点, 终点, 最高点, Vec2{方向, -牵引弹起倍率}.normalized(), 路程, 牵引弹起倍率};
}
}
