#include "code/战斗/在场.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/效果/ranger_core_effect_data.h"
#include "code/技能系统/核心/core_controller.h"

namespace {
constexpr double 身后余量 = 20; // px; enemies this close behind her still count as in front

struct 箭幕 {
	Ref<Node> 最后一箭; // the node that waits to shoot the last arrow; freed after the shot
};

// Shoots an arrow at each of the nearest enemies in front of the ranger. The arrows can stun.
class RangerBarrageCoreEffectData : public RangerCoreEffectData {
public:
	bool can_trigger(CoreController&, 核心触发& 触发, const 核心状态& 状态) const override {
		return 状态.为空() && !面前敌人(触发.caster).empty();
	}
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController&, double, 核心状态& 状态) const override {
		if (!状态.取得<箭幕>()->最后一箭.alive()) 状态.清空();
	}

	double 每箭伤害倍率 = 1.2;
	int 最大目标数 = 3;
	double 每箭间隔发射 = 0; // seconds between two arrows; 0: all in the same moment
	double 命中眩晕秒 = 0;

	FIELDS(RangerBarrageCoreEffectData, RangerCoreEffectData, 每箭伤害倍率, 最大目标数, 每箭间隔发射, 命中眩晕秒)

private:
	struct 威力 {
		double 倍率, 眩晕秒;
	};
	class 延迟箭;
	class RangerBarrageStunProbe;
	std::vector<战斗者*> 面前敌人(const 战斗者& 主人) const; // sorted, the nearest first; at most 最大目标数
	void 发射(const SkillContext& 这支, 威力 多大) const;
};
DEFINE_FIELDS(RangerBarrageCoreEffectData, field_range("每箭伤害倍率", 0.2, 10), field_range("最大目标数", 1, 6),
              field_range("每箭间隔发射", 0, 5), field_range("命中眩晕秒", 0, 3))

// Shoots one of the later arrows, with the bow's numbers from the moment of the first arrow.
class RangerBarrageCoreEffectData::延迟箭 : public 延迟运行器 {
public:
	延迟箭(const RangerBarrageCoreEffectData& 核心, const SkillContext& 这支, double 延迟, 威力 多大)
	    : 延迟运行器(这支, 延迟), _核心(持有(核心)), _多大(多大) {}

private:
	void 到时() override {
		if (仍存活(context.caster.alive()) && context.target()) _核心->发射(context, _多大);
	}
	Res<RangerBarrageCoreEffectData> _核心;
	威力 _多大;
};

// Waits until this core's arrow reaches an enemy, and then stuns him, even if the arrow did no damage. Stops waiting
// after `_等待剩余` seconds.
class RangerBarrageCoreEffectData::RangerBarrageStunProbe : public 技能效果运行器 {
public:
	RangerBarrageStunProbe(const SkillContext& 这支, double 眩晕秒) : 技能效果运行器(这支), _眩晕秒(眩晕秒) {}

private:
	void 运行(double delta) override {
		auto 目标 = context.target();
		if (倒数(_等待剩余, delta) || !目标) return free_later();
		if (!是否命中(目标->获取最近受击攻击数据(), context.effect_data.cast_uid)) return;
		晕眩(*目标, _眩晕秒, *context.caster);
		free_later();
	}
	double _眩晕秒, _等待剩余 = 1.2;
};

std::vector<战斗者*> RangerBarrageCoreEffectData::面前敌人(const 战斗者& 主人) const {
	Vec2 处 = 主人.world_position();
	std::vector<战斗者*> 全部;
	for (战斗者& 谁 : 在场敌人(*主人.tree(), 敌人生成组名))
		if ((谁.world_position().x - 处.x) * 朝向符号(主人) >= -身后余量) 全部.push_back(&谁);
	std::ranges::sort(全部, {}, [=](auto 谁) { return (谁->world_position() - 处).length_squared(); });
	if (全部.size() > std::size_t(最大目标数)) 全部.resize(最大目标数);
	return 全部;
}

bool RangerBarrageCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	auto 目标们 = 面前敌人(触发.caster);
	auto 这次 = 目标们.empty() ? std::nullopt : 张弓(控制器);
	if (!这次) return false;
	威力 多大{控制器.参数("damage_ratio", 每箭伤害倍率), 控制器.参数("hit_stun", 命中眩晕秒)};
	for (std::size_t i = 0; i < 目标们.size(); i++) {
		SkillContext 这支 = 瞄准(*这次, *目标们[i], int(i) + 1);
		if (i == 0 || 每箭间隔发射 <= 0)
			发射(这支, 多大);
		else
			状态.开始<箭幕>().最后一箭 =
			    触发.caster.add(std::make_unique<延迟箭>(*this, 这支, 每箭间隔发射 * double(i), 多大));
	}
	return true;
}

void RangerBarrageCoreEffectData::发射(const SkillContext& 这支, 威力 多大) const {
	射箭(这支, 多大.倍率, 这支.effect_data.ranger_segment == 1);
	if (多大.眩晕秒 > 0) 这支.caster->add(std::make_unique<RangerBarrageStunProbe>(这支, 多大.眩晕秒));
}
}
