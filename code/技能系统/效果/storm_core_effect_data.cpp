#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗层.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/skill_data.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/physics/physics.h"
#include "engine/time/timeline.h"

namespace {
constexpr double 最低脉冲伤害 = 1, 爆发弹起倍率 = 0.45;

// What one gust of the storm does to every enemy in reach.
struct 一阵风 {
	double 伤害倍率 = 0, 拉近距离 = 0, 弹起倍率 = 0, 晕眩秒 = 0;
};
struct 风暴 {
	Vec2 位置;
	Id 首个技能;
	bool 已成形 = false; // the hero's clip has reached its blow, and the storm has begun

	double 已过时间 = 0, 持续时间 = 0, 间隔 = 0, 距下一阵 = 0;
	int 应刮 = 0, 已刮 = 0;
	bool 换过技能 = false;
	double 半径 = 0;
	一阵风 脉冲, 爆发;

	Ref<Node2D> 风眼;
	Ref<SoundNode2D> 风声;
};

// A storm at the place where the hero's latest skill has hit. It strikes everybody around several times. If he hits
// with a different skill meanwhile, the storm strikes once more, and may end with a burst.
class StormCoreEffectData : public CoreEffectData {
public:
	bool can_trigger(CoreController&, 核心触发& 触发, const 核心状态& 状态) const override {
		return 状态.为空() && 触发.hit_position != Vec2();
	}
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override;
	void on_skill_fact(CoreController&, const 核心命中事实& 事实, 核心状态& 状态) const override;
	void cancel(CoreController&, 核心状态& 状态) const override;

	double 风暴半径 = 78; // the scenes of the storm are drawn for this radius
	double 风暴持续时间 = 2.5;
	int 基础脉冲次数 = 3;
	double 脉冲伤害倍率 = 0.35, 脉冲伤害加成 = 3;
	double 脉冲间隔 = 0; // seconds between two strikes; 0: they are spread evenly over the storm's time
	Id 敌人生成组名 = 分组::敌人;
	std::uint32_t 敌人受击框检测遮罩 = layers::EnemyHurtBoxes;
	Id 核心武器动画名 = "风暴核心攻击";
	Res<SkillVfxData> 持续风眼表现, 脉冲表现, 最终爆发表现;

	FIELDS(StormCoreEffectData, CoreEffectData, 风暴半径, 风暴持续时间, 基础脉冲次数, 脉冲伤害倍率, 脉冲伤害加成,
	       脉冲间隔, 敌人生成组名, 敌人受击框检测遮罩, 核心武器动画名, 持续风眼表现, 脉冲表现, 最终爆发表现)

private:
	void 成形(CoreController& 控制器) const;
	void 读取参数(const CoreController& 控制器, 风暴& 这次) const;
	Node2D* 展现(const Res<SkillVfxData>& 表现, 战斗者& 主人, const 风暴& 这次) const;
	void 刮风(CoreController& 控制器, 核心状态& 状态, const 一阵风& 这阵, const Res<SkillVfxData>& 表现) const;
	std::vector<Ref<战斗者>> 范围内敌人(Tree& 树, const 风暴& 这次) const;
	static void 拉近(战斗者& 敌人, double 中心x, const 一阵风& 这阵);
};
DEFINE_FIELDS(StormCoreEffectData, field_range("风暴半径", 8, 256), field_range("风暴持续时间", 0.1, 10),
              field_range("基础脉冲次数", 1, 12), field_range("脉冲伤害倍率", 0, 5),
              field_range("脉冲伤害加成", 0, 999999), field_range("脉冲间隔", 0, 3))

// --- The beginning of the storm

bool StormCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	auto& 这次 = 状态.开始<风暴>();
	这次.位置 = 触发.hit_position;
	这次.首个技能 = 触发.first_hit_skill_id;
	auto 起风 = [自己 = 持有(*this), &控制器] { 自己->成形(控制器); };
	auto 作罢 = [&控制器] { 控制器.核心效果状态.清空(); };
	if (!控制器.请求播放核心动作(核心武器动画名, 起风, 作罢)) 起风();
	return !状态.为空();
}

void StormCoreEffectData::成形(CoreController& 控制器) const {
	auto 这次 = 控制器.核心效果状态.取得<风暴>();
	auto 主人 = 控制器._get_character_node();
	if (!这次) return;
	if (!主人) return 控制器.核心效果状态.清空();
	读取参数(控制器, *这次);
	这次->已成形 = true;
	这次->风眼 = 展现(持续风眼表现, *主人, *这次);
	播放核心音效(*主人, "SFX_CORE_STORM_CAST", 这次->位置, 0.025, 100);
	auto 声音 = singleton<SoundManager>(控制器);
	这次->风声 = 声音 ? 声音->play_sfx_attached("SFX_CORE_STORM_LOOP", *主人, true, 0, 0.02) : nullptr;
	if (这次->风声) 这次->风声->set_pause_mode(PauseMode::AlwaysRuns); // goes on while the game is paused
}

void StormCoreEffectData::读取参数(const CoreController& 控制器, 风暴& 这次) const {
	这次.持续时间 = 控制器.参数("storm_duration", 风暴持续时间);
	这次.应刮 = int(控制器.参数("base_pulse_count", 基础脉冲次数));
	这次.间隔 = 脉冲间隔 > 0 ? 脉冲间隔 : 这次.持续时间 / std::max(这次.应刮, 1);
	这次.半径 = 控制器.参数("storm_radius", 风暴半径);
	这次.脉冲 = {.伤害倍率 = 控制器.参数("pulse_damage_ratio", 脉冲伤害倍率),
	             .拉近距离 = 控制器.参数("pulse_pull_distance", 0),
	             .弹起倍率 = std::max(控制器.参数("pulse_lift_ratio", 0), 0.0)};
	double 坍缩伤害倍率 = 控制器.参数("collapse_damage_ratio", 0);
	这次.爆发 = {.伤害倍率 = 坍缩伤害倍率 > 0 ? 坍缩伤害倍率 : 控制器.参数("final_burst_damage_ratio", 0),
	             .拉近距离 = 控制器.参数("collapse_pull_distance", 0),
	             .弹起倍率 = 爆发弹起倍率,
	             .晕眩秒 = 控制器.参数("collapse_stun_duration", 0)};
}

// Shows an effect, scaled to the storm's radius.
Node2D* StormCoreEffectData::展现(const Res<SkillVfxData>& 表现, 战斗者& 主人, const 风暴& 这次) const {
	auto 特效 = 播放核心表现(表现, 主人, nullptr, 这次.位置);
	if (特效) 特效->set_scale(特效->scale() * (这次.半径 / 风暴半径));
	return 特效;
}

// --- The storm's time

void StormCoreEffectData::process(CoreController& 控制器, double delta, 核心状态& 状态) const {
	auto 这次 = 状态.取得<风暴>();
	if (!这次->已成形) return;
	这次->已过时间 += delta;
	这次->距下一阵 -= delta;
	if (这次->距下一阵 <= TimePassed::rounding && 这次->已刮 < 这次->应刮) {
		这次->距下一阵 += 这次->间隔;
		刮风(控制器, 状态, 这次->脉冲, 脉冲表现);
		这次 = 状态.取得<风暴>();
	}
	if (!这次 || 这次->已过时间 < 这次->持续时间 - TimePassed::rounding || 这次->已刮 < 这次->应刮) return;
	if (这次->换过技能 && 这次->爆发.伤害倍率 > 0) 刮风(控制器, 状态, 这次->爆发, 最终爆发表现);
	cancel(控制器, 状态);
}

void StormCoreEffectData::on_skill_fact(CoreController&, const 核心命中事实& 事实, 核心状态& 状态) const {
	auto 这次 = 状态.取得<风暴>();
	if (!这次 || !这次->已成形 || 这次->换过技能 || 事实.source_skill_data.获取skill_id() == 这次->首个技能) return;
	这次->换过技能 = true;
	这次->应刮++;
	这次->持续时间 += 这次->间隔;
}

void StormCoreEffectData::刮风(CoreController& 控制器, 核心状态& 状态, const 一阵风& 这阵,
                               const Res<SkillVfxData>& 表现) const {
	auto& 这次 = *状态.取得<风暴>();
	这次.已刮++;
	auto 主人 = 控制器._get_character_node();
	if (!主人) return;
	播放核心音效(*主人, "SFX_CORE_STORM_PULSE", 这次.位置, 0.035, 90);
	展现(表现, *主人, 这次);
	double 伤害 = std::max(普通攻击(*主人).基础伤害 * 这阵.伤害倍率, 最低脉冲伤害);
	Record 攻击 = 核心攻击数据(*主人, 伤害 + 脉冲伤害加成);
	攻击.set(攻击键::暴击伤害倍率, 1);
	for (auto& 敌人 : 范围内敌人(*控制器.tree(), 这次)) {
		if (状态.为空()) return; // an enemy has struck back and killed the hero
		auto 结果 = 敌人 ? 击中(*敌人, 攻击) : std::nullopt;
		if (!结果 || 结果->最终伤害 <= 0 || !敌人) continue;
		拉近(*敌人, 这次.位置.x, 这阵);
		晕眩(*敌人, 这阵.晕眩秒, *主人);
	}
}

// All enemies whose HurtBox reaches into the storm.
std::vector<Ref<战斗者>> StormCoreEffectData::范围内敌人(Tree& 树, const 风暴& 这次) const {
	const Question 问题{.mask = 敌人受击框检测遮罩, .most = std::numeric_limits<int>::max()};
	std::vector<Ref<战斗者>> 敌人们;
	for (auto& 区域 : 树.physics().areas_in(Outline::circle(这次.半径), {{1, 0}, {0, 1}, 这次.位置}, 问题)) {
		Ref<战斗者> 谁 = dynamic_cast<战斗者*>(区域->parent());
		if (谁 && 谁->in_group(敌人生成组名) && std::ranges::find(敌人们, 谁) == 敌人们.end()) 敌人们.push_back(谁);
	}
	return 敌人们;
}

void StormCoreEffectData::拉近(战斗者& 敌人, double 中心x, const 一阵风& 这阵) {
	double 路程 = 中心x - 敌人.world_position().x;
	if (这阵.拉近距离 > 0 && 路程 != 0 && 敌人.移动节点)
		敌人.移动节点->施加定距击退(路程 < 0 ? -1 : 1, 这阵.拉近距离, 这阵.弹起倍率);
}

void StormCoreEffectData::cancel(CoreController&, 核心状态& 状态) const {
	if (auto 这次 = 状态.取得<风暴>()) {
		清理持续核心表现(这次->风眼);
		if (auto 风声 = 这次->风声.alive()) 风声->looping = false; // the sound plays to its end
	}
	状态.清空();
}
}
