#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/效果/ranger_core_effect_data.h"
#include "code/技能系统/核心/core_controller.h"

namespace {
// The core's state from the shot of the heavy arrow until its hit. After the hit, the second arrow is shot.
struct 鹰眼 {
	int 编号 = 0;
	double 已等待 = 0;
	bool 已命中 = false;
	Ref<战斗者> 命中者;
};

// Shoots one heavy arrow at the marked prey, else at the enemy with the most health. After a hit, a second arrow can
// fly at another enemy.
class RangerEagleCoreEffectData : public RangerCoreEffectData {
public:
	bool can_trigger(CoreController&, 核心触发& 触发, const 核心状态& 状态) const override {
		return 状态.为空() && 主目标(触发.caster);
	}
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override;
	void on_direct_hit(CoreController& 控制器, 战斗者& 目标, const Record& 攻击数据, const HitResult& 结果,
	                   核心状态& 状态) const override;

	double 主箭伤害倍率 = 2.5;
	double 连锁伤害倍率 = 0; // 0: no second arrow
	double 连锁等待超时秒 = 1.5;

	FIELDS(RangerEagleCoreEffectData, RangerCoreEffectData, 主箭伤害倍率, 连锁伤害倍率, 连锁等待超时秒)

private:
	战斗者* 主目标(const 战斗者& 主人) const;
	void 射连锁箭(CoreController& 控制器, const 鹰眼& 这次) const;
};
DEFINE_FIELDS(RangerEagleCoreEffectData, field_range("主箭伤害倍率", 0.5, 10), field_range("连锁伤害倍率", 0, 5),
              field_range("连锁等待超时秒", 0.1, 5))

战斗者* RangerEagleCoreEffectData::主目标(const 战斗者& 主人) const {
	auto 猎手 = RangerCombatController::查找(主人);
	if (auto 猎物 = 猎手 ? 猎手->获取有效标记目标() : nullptr) return 猎物;
	auto 距离 = [&](const 战斗者& 谁) { return (谁.world_position() - 主人.world_position()).length_squared(); };
	auto 更值得 = [&](const 战斗者& 谁, const 战斗者& 比谁) {
		double 血量 = 谁.属性节点->血量, 比血量 = 比谁.属性节点->血量;
		if (!approximately_equal(血量, 比血量)) return 血量 > 比血量;
		double 远近 = 距离(谁), 比远近 = 距离(比谁);
		return approximately_equal(远近, 比远近) ? 谁.object_id() < 比谁.object_id() : 远近 < 比远近;
	};
	战斗者* 最值得 = nullptr;
	for (战斗者& 谁 : 在场敌人(*主人.tree(), 敌人生成组名))
		if (谁.属性节点 && (!最值得 || 更值得(谁, *最值得))) 最值得 = &谁;
	return 最值得;
}

bool RangerEagleCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	auto 目标 = 主目标(触发.caster);
	auto 这次 = 目标 ? 张弓(控制器) : std::nullopt;
	if (!这次) return false;
	射箭(瞄准(*这次, *目标, 1), 控制器.参数("damage_ratio", 主箭伤害倍率));
	if (控制器.参数("chain_followup", 连锁伤害倍率) > 0) 状态.开始<鹰眼>().编号 = 这次->effect_data.cast_uid;
	return true;
}

// Stores the hit in the core's state. `process` shoots the second arrow in the next step, to spread the work.
void RangerEagleCoreEffectData::on_direct_hit(CoreController&, 战斗者& 目标, const Record& 攻击数据, const HitResult&,
                                              核心状态& 状态) const {
	auto& 这次 = *状态.取得<鹰眼>();
	if (这次.已命中 || !是否命中(攻击数据, 这次.编号) || 攻击数据.get(攻击键::段号, 1) != 1) return;
	这次.已命中 = true;
	这次.命中者 = 目标;
}

void RangerEagleCoreEffectData::process(CoreController& 控制器, double delta, 核心状态& 状态) const {
	auto& 这次 = *状态.取得<鹰眼>();
	if (这次.已命中) 射连锁箭(控制器, 这次);
	if (这次.已命中 || (这次.已等待 += delta) >= 连锁等待超时秒) 状态.清空();
}

void RangerEagleCoreEffectData::射连锁箭(CoreController& 控制器, const 鹰眼& 这次) const {
	double 倍率 = 控制器.参数("chain_followup", 连锁伤害倍率);
	auto 主人 = 控制器._get_character_node();
	if (倍率 <= 0 || !主人) return;
	auto 目标 = 在场敌人(*主人->tree(), 敌人生成组名).除了(这次.命中者.get()).最近(主人->world_position());
	auto 连锁 = 目标 ? 张弓(控制器) : std::nullopt;
	if (!连锁) return;
	连锁->effect_data.cast_uid = 这次.编号;
	射箭(瞄准(*连锁, *目标, 2), 倍率);
}
}
