#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/target_rule_data.h"
#include "code/核心/game.h"
#include "code/武器/武器组件.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/time/animation_player.h"
#include "engine/time/timeline.h"

namespace {
// Switches on a rage that costs health all the time, until the hero casts the skill again. Shares are of his maximum
// health.
class DesperateCounterEffectData : public SkillEffectData {
public:
	double 开启扣血比例 = 0.05, 每秒扣血比例 = 0.01;
	double 强化扣血开始时间 = 10, 强化每秒扣血比例 = 0.02;

	int 连击数加成 = 1;
	double 暴击率倍率 = 2;
	double 武器伤害初始加成 = 1, 武器伤害成长间隔 = 2, 武器伤害成长加成 = 1;
	// When the rage ends, he is healed by this share of the damage that he has dealt during it.
	double 结束恢复伤害比例 = 0;

	bool 泰山免伤 = false; // true: enemies can't hurt him, but the rage costs him health at the rate 泰山每秒扣血比例
	double 泰山每秒扣血比例 = 0.025;

	bool 爆发启用 = false; // after his first kill he dashes at an enemy again and again
	Res<SkillEffectData> 爆发突进效果;
	double 爆发突进间隔 = 1;
	Res<TargetRuleData> 爆发目标规则;
	double 爆发突进击杀恢复生命比例 = 0.03, 爆发期间每秒额外扣血比例 = 0.02;
	Id 爆发突进动画名 = "断首突进", 爆发突进音效 = "SFX_SKILL_DUANSHOU_DASH";

	Res<StatusData> 状态数据; // shown during the rage

	void apply(SkillContext& context) const override;
	操作结果 检查施放条件(const 战斗者& 施法者, double 生命价格) const override {
		auto 属性 = 施法者.属性节点.get();
		if (!属性 || 属性->血量 - 生命价格 > 属性->最大血量 * 开启扣血比例) return {};
		return 失败("not_enough_health", "生命不足，无法开启绝地反击");
	}

	FIELDS(DesperateCounterEffectData, SkillEffectData, 开启扣血比例, 每秒扣血比例, 强化扣血开始时间, 强化每秒扣血比例,
	       连击数加成, 暴击率倍率, 武器伤害初始加成, 武器伤害成长间隔, 武器伤害成长加成, 结束恢复伤害比例, 泰山免伤,
	       泰山每秒扣血比例, 爆发启用, 爆发突进效果, 爆发突进间隔, 爆发目标规则, 爆发突进击杀恢复生命比例,
	       爆发期间每秒额外扣血比例, 爆发突进动画名, 爆发突进音效, 状态数据)
};
DEFINE_FIELDS(DesperateCounterEffectData, field_range("开启扣血比例", 0, 1), field_range("每秒扣血比例", 0, 1),
              field_range("强化扣血开始时间", 0, 600), field_range("强化每秒扣血比例", 0, 1),
              field_range("连击数加成", 0, 5), field_range("暴击率倍率", 1, 10),
              field_range("武器伤害初始加成", 0, 100), field_range("武器伤害成长间隔", 0.1, 30),
              field_range("武器伤害成长加成", 0, 100), field_range("结束恢复伤害比例", 0, 5),
              field_range("泰山每秒扣血比例", 0, 1), field_range("爆发突进间隔", 0, 10),
              field_range("爆发突进击杀恢复生命比例", 0, 1), field_range("爆发期间每秒额外扣血比例", 0, 1))

constexpr Id 控制器名 = "绝地反击控制器", 来源标识 = "jue_di_fan_ji";
constexpr double 扣血间隔 = 1;

// One dash of the burst. Times are in seconds; if the hero has a clip for the dash, they are taken from the clip.
struct 爆发突进 {
	Ref<AnimationPlayer> 播放器;
	double 生效时间 = 0, 时长 = 0.15, 已过 = 0;
	bool 已出手 = false;
};

class DesperateCounterController : public 技能效果运行器, public 开关技能运行时 {
public:
	DesperateCounterController(const SkillContext& context, const DesperateCounterEffectData& 效果)
	    : 技能效果运行器(context), _效果(持有(效果)) {
		set_name(控制器名);
	}

	bool 是否开启中() const override { return _开启; }
	void 停止开关(bool 是否死亡 = false) override;

	void ready() override;
	void exit() override { 停止开关(true); }

private:
	void 运行(double delta) override;
	void 暂停中(double) override { 结束突进(); }
	void 扣血(double 比例);
	double 每秒扣血() const;
	void 设置武器加成(double 加成);
	void on击杀(const Record& 攻击数据);
	void 爆发(double delta);
	void 开始突进();
	void 突进出手();
	void 结束突进();

	Stats& 属性() const { return *context.获取攻击者属性(); }

	Res<DesperateCounterEffectData> _效果;
	bool _开启 = false;
	double _开启时间 = 0, _扣血剩余 = 扣血间隔, _成长剩余 = _效果->武器伤害成长间隔;
	double _武器加成 = 0, _造成伤害 = 0;
	bool _爆发中 = false;
	double _突进等待 = 0; // seconds until the next dash
	std::optional<爆发突进> _突进;
};

void DesperateCounterEffectData::apply(SkillContext& context) const {
	if (!context.获取攻击者属性() || !context.skill_data || !context.释放器()) return;
	if (auto 条件 = 检查施放条件(*context.caster, 0); !条件) return 提醒玩家(*context.caster, 条件.message);
	// End the old rage first: its end removes all bonuses under this source, and the new rage uses the same source.
	if (auto 之前 = context.caster->first<DesperateCounterController>()) 之前->停止开关();
	context.caster->add(std::make_unique<DesperateCounterController>(context, *this));
}

void DesperateCounterController::ready() {
	_开启 = true;
	if (_效果->暴击率倍率 > 1) 属性().设置暴击率倍率来源(来源标识, _效果->暴击率倍率);
	if (_效果->连击数加成 > 0) context.caster->设置连击数加成来源(来源标识, _效果->连击数加成);
	设置武器加成(_效果->武器伤害初始加成);
	if (_效果->泰山免伤) 属性().设置完全免伤来源(来源标识);
	if (_效果->状态数据) 属性().添加状态(_效果->状态数据, -1, this);

	释放器()->拥有者攻击有效命中.connect(*this, [this](auto&, auto&, const HitResult& 结果) {
		if (!结果.是否闪避 && !结果.是否无敌) _造成伤害 += 结果.最终伤害;
	});
	释放器()->敌人被击败.connect(*this, [this](auto&, const Record& 攻击数据) { on击杀(攻击数据); });
	释放器()->注册开关技能运行时(*context.skill_data, *this);
	扣血(_效果->开启扣血比例);
}

void DesperateCounterController::停止开关(bool 是否死亡) {
	if (!std::exchange(_开启, false)) return;
	结束突进();
	属性().移除暴击率倍率来源(来源标识);
	属性().移除武器伤害加成来源(来源标识);
	属性().移除完全免伤来源(来源标识);
	context.caster->移除连击数加成来源(来源标识);
	auto 状态 = context.caster->child<StatusController>("StatusController");
	if (状态 && _效果->状态数据) 状态->移除状态(_效果->状态数据->状态标识);
	if (!是否死亡 && _造成伤害 > 0 && 属性().是否存活()) 属性().恢复血量(_造成伤害 * _效果->结束恢复伤害比例);
	if (auto 技能 = 释放器()) 技能->注销开关技能运行时(*context.skill_data, *this);
	free_later();
}

void DesperateCounterController::运行(double delta) {
	if (!属性().是否存活()) return 停止开关(true);
	if (!释放器()->是否拥有技能(context.skill_data->获取skill_id())) return 停止开关();
	_开启时间 += delta;
	if (倒数(_扣血剩余, delta)) {
		_扣血剩余 += 扣血间隔;
		扣血(每秒扣血());
		if (!_开启) return; // the loss of health has killed him
	}
	if (倒数(_成长剩余, delta)) {
		_成长剩余 += _效果->武器伤害成长间隔;
		设置武器加成(_武器加成 + _效果->武器伤害成长加成);
	}
	if (_爆发中) 爆发(delta);
}

// Takes health directly, whatever armour or immunity the hero has. This can kill him.
void DesperateCounterController::扣血(double 比例) {
	if (比例 > 0 && 属性().是否存活()) 属性().设置血量(属性().血量 - 属性().最大血量 * 比例);
}

double DesperateCounterController::每秒扣血() const {
	double 额外 = _爆发中 ? _效果->爆发期间每秒额外扣血比例 : 0;
	if (_效果->泰山免伤) return _效果->泰山每秒扣血比例 + 额外;
	return (_开启时间 + TimePassed::rounding >= _效果->强化扣血开始时间 ? _效果->强化每秒扣血比例
	                                                                    : _效果->每秒扣血比例) +
	       额外;
}

void DesperateCounterController::设置武器加成(double 加成) {
	_武器加成 = 加成;
	属性().设置武器伤害加成来源(来源标识, 加成);
}

// --- The burst

void DesperateCounterController::on击杀(const Record& 攻击数据) {
	if (!_开启 || !_效果->爆发启用 || !_效果->爆发突进效果) return;
	if (攻击数据.get(攻击键::技能数据) == context.skill_data.get() && 属性().是否存活())
		属性().恢复血量(属性().最大血量 * _效果->爆发突进击杀恢复生命比例);
	if (查找攻击者(攻击数据) == context.caster.get()) _爆发中 = true;
}

void DesperateCounterController::爆发(double delta) {
	if (释放器()->是否施法锁定()) return 结束突进();
	if (!_突进) {
		if (倒数(_突进等待, delta)) 开始突进();
		return;
	}
	constexpr double 收招时间 = 0.05;
	_突进->已过 += delta;
	if (_突进->已过 >= _突进->生效时间 && !std::exchange(_突进->已出手, true)) 突进出手();
	if (_突进 && _突进->已过 >= _突进->时长 + 收招时间) 结束突进();
}

// Does nothing while another clip plays; the next step tries again.
void DesperateCounterController::开始突进() {
	auto& 施法者 = *context.caster;
	auto 播放器 = dynamic_cast<AnimationPlayer*>(施法者.first(释放器()->通用近战技能动画节点名));
	if (!施法者.移动节点 || (播放器 && 播放器->playing())) return;
	_突进.emplace();
	if (auto 武器 = 施法者.武器控制节点.get()) {
		武器->停止攻击并重置();
		武器->设置技能动作锁定(true);
	}
	Id 动画名 = _效果->爆发突进动画名;
	if (播放器 && 播放器->has(动画名)) {
		_突进->播放器 = 播放器;
		_突进->时长 = std::max(播放器->length(动画名), 0.1);
		_突进->生效时间 = 播放器->time_of_call(动画名, "take_effect").value_or(0.15);
		播放器->play(动画名);
	}
	播放音效(*this, _效果->爆发突进音效, 施法者.world_position(), 0, 0.025, 45);
}

void DesperateCounterController::突进出手() {
	auto 目标 = _效果->爆发目标规则 ? _效果->爆发目标规则->find_target(*context.caster) : nullptr;
	SkillContext 这次(context.caster.get(), std::span(&目标, 目标 ? 1 : 0), context.skill_data, context.skill_level);
	_效果->爆发突进效果->apply(这次);
}

// Ends the dash and its clip. If another cast has started a clip by now, leaves that clip and the weapon alone.
void DesperateCounterController::结束突进() {
	auto 这次 = std::exchange(_突进, {});
	if (!这次) return;
	_突进等待 = _效果->爆发突进间隔;
	auto 技能 = 释放器();
	if (技能 && 技能->是否处于武器技能动作中()) return;
	auto 播放器 = 这次->播放器.get();
	if (播放器 && 播放器->playing() && 播放器->current() == _效果->爆发突进动画名) 播放器->stop();
	if (播放器 && 播放器->playing()) return;
	if (auto 武器 = context.caster->武器控制节点.get()) 武器->设置技能动作锁定(false);
	// Tell 技能姿势 to reset his pose, since the clip may have stopped half-way.
	if (技能) 技能->武器技能动画结束(context.skill_data.get(), 0, false);
}
}
