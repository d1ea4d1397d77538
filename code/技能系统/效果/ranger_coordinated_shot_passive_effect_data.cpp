#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "code/武器/武器组件.h"
#include "engine/physics/area.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"

namespace {
// Every few seconds, when the warrior hits an enemy, the ranger shoots an extra arrow at that enemy.
class RangerCoordinatedShotPassiveEffectData : public PassiveSkillEffectData {
public:
	std::unique_ptr<被动运行时> 创建运行时() const override;

	std::vector<double> 追加箭倍率表{0.4, 0.6, 0.9}, 内部冷却表{5};
	Res<PackedScene> 箭场景, 粒子尾迹场景;
	Res<RangerArrowDamageEffectData> 协同箭命中伤害;
	double 箭飞行速度 = 650, 箭最大射程 = 650;
	double 战士重绑间隔 = 1.5;
	double 等待动作最长时间 = 1; // seconds; if she is casting, the arrow waits at most this long
	Id 协同箭来源 = "ranger_coordinated";
	FIELDS(RangerCoordinatedShotPassiveEffectData, PassiveSkillEffectData, 追加箭倍率表, 内部冷却表, 箭场景,
	       粒子尾迹场景, 协同箭命中伤害, 箭飞行速度, 箭最大射程, 战士重绑间隔, 等待动作最长时间, 协同箭来源)
};
DEFINE_FIELDS(RangerCoordinatedShotPassiveEffectData, field_range("箭飞行速度", 50, 2000),
              field_range("箭最大射程", 50, 2000), field_range("战士重绑间隔", 0.2, 5),
              field_range("等待动作最长时间", 0.1, 3))

constexpr int 编号起点 = 100'000'000; // ids of these extra arrows start here, far above the ids of casts

class 协同射击 : public 被动<RangerCoordinatedShotPassiveEffectData> {
	void on_attach() override;
	void on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键) override;
	void on_process(double delta) override;
	std::string 获取调试文本() const override {
		return formatted("协同：ICD%.2fs 待发%s", _内部冷却, _待发 ? "有" : "无");
	}

	void 寻找战士();
	void 战士命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);
	void 箭段命中(int 编号, int 段号, 战斗者* 目标, const HitResult& 结果);
	bool 是否可射(战斗者* 目标) const;
	void 发射();

	struct 待发 {
		Ref<战斗者> 目标;
		std::shared_ptr<const 弓技能快照> 快照; // from the moment of the warrior's hit
		double 等待;
	};
	std::optional<待发> _待发;
	double _内部冷却 = 0, _重绑剩余 = 0;
	std::int64_t _已应普攻 = 0; // the warrior's latest normal attack that was answered by an arrow
	int _箭编号 = 编号起点;
	Ref<SkillCaster> _战士;
	Res<RangerArrowEffectData> _箭;
};

std::unique_ptr<被动运行时> RangerCoordinatedShotPassiveEffectData::创建运行时() const {
	return std::make_unique<协同射击>();
}

void 协同射击::on_attach() {
	_箭 = make_resource<RangerArrowEffectData>();
	auto& 箭 = _箭.edit();
	箭.箭场景 = 配置().箭场景;
	箭.粒子尾迹场景 = 配置().粒子尾迹场景;
	箭.命中伤害 = 配置().协同箭命中伤害 ? 配置().协同箭命中伤害 : make_resource<RangerArrowDamageEffectData>();
	箭.来源系统 = 配置().协同箭来源;
	箭.飞行速度 = 配置().箭飞行速度;
	箭.最大射程 = 配置().箭最大射程;
	if (auto 控制器 = 释放器->职业战斗控制器.get()) 控制器->箭段命中.connect(*this, &协同射击::箭段命中);
	寻找战士();
}

void 协同射击::on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键) {
	_待发.reset();
	_内部冷却 = 0;
}

void 协同射击::on_process(double delta) {
	_内部冷却 = std::max(_内部冷却 - delta, 0.0);
	if (!_战士.alive() && (_重绑剩余 -= delta) <= 0) 寻找战士();
	if (!_待发) return;
	if (!是否可射(_待发->目标.alive()) || !_战士.alive() || !仍存活(_战士->主人())) return _待发.reset();
	if (释放器->是否处于武器技能动作中() || 释放器->是否施法锁定())
		_待发->等待 -= delta;
	else
		_待发->等待 = 0;
	if (_待发->等待 <= 0) 发射();
}

void 协同射击::寻找战士() {
	_重绑剩余 = 配置().战士重绑间隔;
	for (auto& 队友 : 全队(*释放器->tree()).除了(主人())) {
		auto 技能 = 队友.child<SkillCaster>("SkillCaster");
		if (!技能 || 技能->职业战斗控制器) continue;
		技能->拥有者攻击有效命中.connect(*this, &协同射击::战士命中);
		_战士 = 技能;
		return;
	}
}

// True if ranger and target are alive, and the target is within the range of her normal attacks.
bool 协同射击::是否可射(战斗者* 目标) const {
	if (!仍存活(目标) || !仍存活(主人()) || !主人()->移动节点) return false;
	auto 范围 = 主人()->移动节点->远程攻击范围节点.get();
	if (!范围 || 范围->shapes().empty() || 范围->shapes()[0]->kind() != ShapeKind::Circle) return false;
	double 半径 = 范围->shapes()[0]->radius() * std::abs(范围->world_transform().scale().x);
	return 目标->world_position().distance_to(主人()->world_position()) <= 半径;
}

void 协同射击::战士命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	using namespace 攻击键;
	if (_待发 || _内部冷却 > 0 || !有效命中(结果)) return;
	auto 编号 = 攻击数据.get(普通攻击编号);
	if (!是否武器攻击(攻击数据) || 编号 <= 0 || 编号 == _已应普攻) return;
	if (攻击数据.get(阻断被动触发) || SkillFactIds::是否核心来源攻击(攻击数据) || !是否可射(&目标)) return;
	auto 控制器 = 释放器->职业战斗控制器.get();
	auto 快照 = 控制器 ? 控制器->创建弓技能快照() : nullptr;
	if (!快照 || 快照->攻击数据.get(基础伤害) <= 0) return;
	_内部冷却 = std::max(本级(配置().内部冷却表, 5), 0.1);
	_已应普攻 = 编号;
	_待发 = {目标, 快照, 配置().等待动作最长时间};
}

void 协同射击::发射() {
	auto 这次 = *std::exchange(_待发, {});
	战斗者* 目标列表[] = {这次.目标.get()};
	SkillContext context(主人(), 目标列表, 实例->data, 技能等级());
	context.effect_data.ranger_snapshot = 这次.快照;
	context.effect_data.cast_uid = ++_箭编号;
	double 倍率 = 本级(配置().追加箭倍率表, 0.4);
	if (auto 控制器 = 释放器->职业战斗控制器.get())
		_箭->发射单箭(*控制器, context, {.目标 = 目标列表[0], .倍率 = 倍率, .追加 = true, .放弦声 = true});
}

void 协同射击::箭段命中(int 编号, int, 战斗者*, const HitResult& 结果) {
	if (编号 <= 编号起点 || 编号 > _箭编号 || 结果.最终伤害 <= 0) return;
	报告视觉触发("协同补箭");
	报告事实(SkillFactIds::PASSIVE_TRIGGER, "coordinated_shot");
}
}
