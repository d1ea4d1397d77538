#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/位移运行器.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/普攻数值.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"
#include "code/技能系统/效果/damage_effect_data.h"

namespace {
// The caster steps back, is invulnerable meanwhile, and then dashes at an enemy for a counter-blow.
class TacticalDodgeEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	const std::vector<Res<SkillEffectData>>& 获取反击效果(int 技能等级) const;

	Res<TargetRuleData> 反击目标规则; // null: the skill's own rule
	std::vector<double> 后撤距离表{48, 56, 56};
	double 后撤时间 = 0.14, 转折等待时间 = 0.05, 反击位移时间 = 0.18;
	std::vector<double> 反击越过原点最大距离表{58, 58, 58};
	double 目标前停止距离 = 6;
	double 反打后额外免伤时间 = 0.2;
	double 最大命中距离 = 72, 最大垂直命中距离 = 72;
	std::vector<Res<SkillEffectData>> 一级反击效果, 二级反击效果, 三级反击效果;

	// A kill by this cast resets its cool-down, up to 击杀监听时长 seconds after the dodge.
	bool 击杀重置冷却 = false;
	double 击杀监听时长 = 1.2;
	// Each attack that the dodge stops adds this share of a normal attack's damage to the counter-blow, at most
	// 最大累计拦截次数 times.
	double 每次拦截追加普攻比例 = 0;
	int 最大累计拦截次数 = 0;
	double 拦截后护甲最大生命比例 = 0;

	std::vector<Res<SkillVfxData>> 闪身表现, 反击表现;

	FIELDS(TacticalDodgeEffectData, SkillEffectData, 反击目标规则, 后撤距离表, 后撤时间, 转折等待时间, 反击位移时间,
	       反击越过原点最大距离表, 目标前停止距离, 反打后额外免伤时间, 最大命中距离, 最大垂直命中距离, 一级反击效果,
	       二级反击效果, 三级反击效果, 击杀重置冷却, 击杀监听时长, 每次拦截追加普攻比例, 最大累计拦截次数,
	       拦截后护甲最大生命比例, 闪身表现, 反击表现)
};
DEFINE_FIELDS(TacticalDodgeEffectData, field_range("后撤时间", 0.01, 1), field_range("转折等待时间", 0, 1),
              field_range("反击位移时间", 0.01, 1), field_range("目标前停止距离", 0, 100),
              field_range("反打后额外免伤时间", 0, 2), field_range("最大命中距离", 0, 300),
              field_range("最大垂直命中距离", 0, 300), field_range("击杀监听时长", 0, 5),
              field_range("每次拦截追加普攻比例", 0, 2), field_range("最大累计拦截次数", 0, 10),
              field_range("拦截后护甲最大生命比例", 0, 1))

const std::vector<Res<SkillEffectData>>& TacticalDodgeEffectData::获取反击效果(int 技能等级) const {
	return 技能等级 >= 3 ? 三级反击效果 : 技能等级 == 2 ? 二级反击效果 : 一级反击效果;
}

class TacticalDodgeRunner : public 位移运行器 {
public:
	TacticalDodgeRunner(const SkillContext& context, const TacticalDodgeEffectData& 效果)
	    : 位移运行器(context, "tactical_dodge"), _效果(持有(效果)), _免伤来源(来源标识("tactical_dodge_immunity")) {}

	void ready() override;
	void exit() override;

protected:
	void 运行(double delta) override;
	void 位移结束(bool 到达) override;

private:
	enum class 阶段 : std::uint8_t { 后撤, 转折, 反击, 结束 };

	// --- Movement and counter-blow
	void 后撤();
	void 转折();
	void 反击();
	void 反击结束();
	bool 移动(Id 阶段名, Vec2 终点, double 时间);
	战斗者* 寻找反击目标() const;
	Vec2 反击终点(const 战斗者& 目标) const;
	bool 够得着(const 战斗者& 目标) const;
	void 击中(战斗者& 目标);
	void 结束(bool 成功);
	void 播放(Id 音效, double 随机音高, int 最小间隔毫秒) const;

	// --- Gains from stopped attacks and kills
	void 拦截(const std::vector<Id>& 来源列表, double 伤害);
	void 敌人被击败(战斗者& 敌人, const Record& 攻击数据);
	bool 监听击杀() const { return _效果->击杀重置冷却 && context.effect_data.cast_uid > 0; }
	void 获得护甲();
	void 解除免伤();

	战斗者& 施法者() const { return *context.caster; }
	Stats& 属性() const { return *施法者().属性节点; }

	Res<TacticalDodgeEffectData> _效果;
	Id _免伤来源;
	阶段 _阶段 = 阶段::后撤;
	Vec2 _原点, _反击起点;
	double _原朝向 = 1, _反击方向 = 1;
	Ref<战斗者> _反击目标;
	int _拦截次数 = 0;
	bool _已反击 = false;
	// Both times are counted after the dodge, in seconds. _免伤剩余 is the time until the hero can be hurt again, _剩余
	// the time until this node is freed.
	double _免伤剩余 = 0, _剩余 = 0;
};

void TacticalDodgeEffectData::apply(SkillContext& context) const {
	auto 施法者 = context.caster.alive();
	if (施法者 && 施法者->属性节点 && 施法者->移动节点)
		施法者->add(std::make_unique<TacticalDodgeRunner>(context, *this));
}

// --- Movement and counter-blow

void TacticalDodgeRunner::ready() {
	_原点 = 施法者().world_position();
	_原朝向 = 朝向符号(施法者());
	if (auto 技能 = 释放器(); 技能 && 监听击杀()) 技能->敌人被击败.connect(*this, &TacticalDodgeRunner::敌人被击败);
	属性().设置完全免伤来源(_免伤来源);
	属性().完全免伤拦截.connect(*this, [this](auto& 来源列表, double 伤害, auto&) { 拦截(来源列表, 伤害); });
	播放("SFX_SKILL_SHANSHEN_INVULN", 0.02, 80);
	后撤();
}

void TacticalDodgeRunner::exit() {
	if (_阶段 != 阶段::结束) 施法者().移动节点->设置朝向符号(_原朝向);
	解除免伤();
	位移运行器::exit();
}

void TacticalDodgeRunner::运行(double delta) {
	if (_阶段 != 阶段::结束) {
		if (施法已失效()) 结束(false);
		return;
	}
	if (倒数(_免伤剩余, delta)) 解除免伤();
	if (倒数(_剩余, delta) || !仍存活(&施法者())) free_later();
}

// Starts the next part of the dodge when a movement has ended, even if somebody stood in the way.
void TacticalDodgeRunner::位移结束(bool) {
	if (施法已失效()) return 结束(false);
	switch (_阶段) {
	case 阶段::后撤: return 转折();
	case 阶段::转折: return 反击();
	case 阶段::反击: return 反击结束();
	case 阶段::结束: return;
	}
}

void TacticalDodgeRunner::后撤() {
	double 距离 = std::max(按等级(_效果->后撤距离表, context.skill_level, 48), 0.0);
	if (!移动("backstep", _原点 - Vec2{_原朝向 * 距离, 0}, _效果->后撤时间)) 结束(false);
}

void TacticalDodgeRunner::转折() {
	_阶段 = 阶段::转折;
	if (_效果->转折等待时间 <= 0) return 反击();
	if (!开始位移(施法者().world_position(), _效果->转折等待时间, true)) 结束(false);
}

void TacticalDodgeRunner::反击() {
	auto 目标 = 寻找反击目标();
	if (!目标) return 结束(true);
	_阶段 = 阶段::反击;
	_反击目标 = 目标;
	_反击起点 = 施法者().world_position();
	double 距离 = 目标->world_position().x - _反击起点.x;
	_反击方向 = 距离 == 0 ? _原朝向 : 距离 < 0 ? -1 : 1;
	播放("SFX_SKILL_SHANSHEN_COUNTER", 0.025, 60);
	if (!移动("counter", 反击终点(*目标), _效果->反击位移时间)) 结束(false);
}

bool TacticalDodgeRunner::移动(Id 阶段名, Vec2 终点, double 时间) {
	Vec2 起点 = 施法者().world_position(), 路程 = 终点 - 起点;
	Vec2 方向 = 路程 == Vec2() ? Vec2{_原朝向, 0} : 路程.normalized();
	context.effect_data.tactical_dodge = 位移轨迹{起点, 终点, 方向, 路程.length(), 阶段名};
	context.hit_position = 终点;
	context.direction = 方向;
	生成表现(*this, _效果->闪身表现, context);
	return 开始位移(终点, 时间, true);
}

战斗者* TacticalDodgeRunner::寻找反击目标() const {
	auto 规则 = context.选用规则(_效果->反击目标规则.get());
	if (!规则) return nullptr;
	if (auto 目标 = 规则->find_target(施法者())) return 目标;
	for (战斗者* 目标 : context.获取效果目标列表())
		if (仍存活(目标)) return 目标;
	return nullptr;
}

// The place where the dash of the counter-blow ends. It is in front of the target, but not too far beyond the place
// where the dodge began. The dash never goes backwards.
Vec2 TacticalDodgeRunner::反击终点(const 战斗者& 目标) const {
	auto 进度 = [this](double x) { return (x - _原点.x) * _反击方向; };
	double 最远 = std::max(按等级(_效果->反击越过原点最大距离表, context.skill_level, 58), 0.0);
	double 目标前 = 进度(目标.world_position().x) - _效果->目标前停止距离;
	double 终点 = std::max(std::min(目标前, 最远), 进度(_反击起点.x));
	return {_原点.x + 终点 * _反击方向, _反击起点.y};
}

bool TacticalDodgeRunner::够得着(const 战斗者& 目标) const {
	Vec2 位置 = 施法者().world_position(), 目标位置 = 目标.world_position();
	double 路程 = (位置.x - _反击起点.x) * _反击方向, 目标路程 = (目标位置.x - _反击起点.x) * _反击方向;
	if (路程 < 0 || std::abs(目标位置.y - 位置.y) > _效果->最大垂直命中距离) return false;
	return (目标路程 >= 0 && 目标路程 <= 路程) || std::abs(目标位置.x - 位置.x) <= _效果->最大命中距离;
}

// If the target has died or is out of reach, the blow hits another enemy whom the rule finds.
void TacticalDodgeRunner::反击结束() {
	auto 目标 = _反击目标.alive();
	if (!仍存活(目标) || !够得着(*目标)) _反击目标 = 目标 = 寻找反击目标();
	if (目标 && 够得着(*目标)) 击中(*目标);
	结束(true);
}

void TacticalDodgeRunner::击中(战斗者& 目标) {
	_已反击 = true;
	auto 之后 = context.新目标(std::vector{&目标});
	之后.direction = {_反击方向, 0};
	之后.effect_data.knockback_direction_override = _反击方向;
	之后.effect_data.数值.set_number("tactical_intercept_damage_bonus",
	                                 获取普攻伤害(施法者()) * _效果->每次拦截追加普攻比例 * _拦截次数);
	应用效果(_效果->获取反击效果(context.skill_level), 之后);
	if (_反击目标.alive()) DamageEffectData::重置连击(之后, 目标);
	生成表现(*this, _效果->反击表现, 之后);
}

void TacticalDodgeRunner::结束(bool 成功) {
	if (_阶段 == 阶段::结束) return;
	if (成功 && _阶段 == 阶段::反击) _免伤剩余 = _效果->反打后额外免伤时间;
	_阶段 = 阶段::结束;
	取消位移();
	施法者().移动节点->设置朝向符号(_原朝向);
	获得护甲();
	_剩余 = 监听击杀() ? _效果->击杀监听时长 : _免伤剩余;
	if (_免伤剩余 <= 0) 解除免伤();
	if (_剩余 <= 0) free_later();
}

void TacticalDodgeRunner::播放(Id 音效, double 随机音高, int 最小间隔毫秒) const {
	播放音效(*this, 音效, 施法者().world_position(), 0, 随机音高, 最小间隔毫秒);
}

// --- Gains from stopped attacks and kills

void TacticalDodgeRunner::拦截(const std::vector<Id>& 来源列表, double 伤害) {
	if (_阶段 == 阶段::结束 || _已反击 || 伤害 <= 0 || _拦截次数 >= _效果->最大累计拦截次数) return;
	if (!std::ranges::count(来源列表, _免伤来源)) return;
	if (auto 技能 = 释放器(); ++_拦截次数 == 1 && 技能)
		技能->报告核心充能事实(context, SkillFactIds::GUARD_INTERCEPTED, "tactical_leverage");
}

void TacticalDodgeRunner::敌人被击败(战斗者&, const Record& 攻击数据) {
	bool 是这次 =
	    攻击数据.get(攻击键::施法编号) == context.effect_data.cast_uid && 攻击数据.get(攻击键::攻击类型) == "技能";
	if (是这次 && context.skill_data) 释放器()->重置技能冷却(context.skill_data->获取skill_id());
}

void TacticalDodgeRunner::获得护甲() {
	if (_拦截次数 == 0 || _效果->拦截后护甲最大生命比例 <= 0 || !仍存活(&施法者())) return;
	Id 来源("tactical_leverage_armor:" + std::to_string(context.effect_data.cast_uid));
	double 护甲 =
	    属性().计算护甲获取量(属性().最大血量 * _效果->拦截后护甲最大生命比例 * context.获取通用技能效果倍率());
	属性().设置最大护甲值来源(来源, 护甲);
	属性().设置护甲值来源(来源, 护甲);
}

void TacticalDodgeRunner::解除免伤() { 属性().移除完全免伤来源(_免伤来源); }
}
