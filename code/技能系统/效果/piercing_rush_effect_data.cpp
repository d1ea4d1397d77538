#include "code/战斗/在场.h"
#include "code/技能系统/runtime/rush_invincibility_keeper.h"
#include "code/技能系统/runtime/位移运行器.h"
#include "code/技能系统/target_rule_data.h"

namespace {
// The caster dashes through a row of enemies. At the end, those whom he has passed are hit, and the last one harder.
class PiercingRushEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Res<TargetRuleData> 目标规则;
	int 最大目标数 = 3;
	double 停止距离 = 18, 持续时间 = 0.18;
	std::vector<Res<SkillEffectData>> 中途目标效果, 最终目标效果;
	bool 突进期间免伤 = true;
	double 免伤保持时间 = 0.8;

	FIELDS(PiercingRushEffectData, SkillEffectData, 目标规则, 最大目标数, 停止距离, 持续时间, 中途目标效果,
	       最终目标效果, 突进期间免伤, 免伤保持时间)
};
DEFINE_FIELDS(PiercingRushEffectData, field_range("最大目标数", 1, 10), field_range("停止距离", 0, 100),
              field_range("持续时间", 0.01, 2), field_range("免伤保持时间", 0.1, 3))

class PiercingRushRunner : public 位移运行器 {
public:
	PiercingRushRunner(const SkillContext& context, const PiercingRushEffectData& 效果)
	    : 位移运行器(context, "piercing_rush"), _效果(持有(效果)), _朝向(context.direction.x < 0 ? -1 : 1) {}

	void ready() override;
	void exit() override;

protected:
	void 运行(double delta) override;
	void 位移结束(bool 到达) override;

private:
	std::vector<战斗者*> 寻找一排() const; // sorted, the nearest first
	void 穿过(战斗者& 敌人);
	void 放开(bool 仅已分开);
	bool 还有目标();
	Vec2 终点() const;

	Res<PiercingRushEffectData> _效果;
	double _朝向;
	std::vector<Ref<战斗者>> _目标; // sorted; the last one is the farthest
	std::vector<Ref<Body>> _穿过的; // enemies whose collision with the caster is switched off
	bool _已停下 = false;
};

void PiercingRushEffectData::apply(SkillContext& context) const {
	auto 施法者 = context.caster.alive();
	if (!施法者) return;
	if (突进期间免伤) RushInvincibilityKeeper::施加突进免伤(*施法者, 免伤保持时间);
	if (目标规则) 施法者->add(std::make_unique<PiercingRushRunner>(context, *this));
}

void PiercingRushRunner::ready() {
	auto 一排 = 寻找一排();
	if (一排.empty()) return free_later();
	for (auto 敌人 : 一排) 穿过(*敌人);
	// If there are more than 最大目标数, keep the nearest enemies and the farthest one.
	std::size_t 数量 = std::min(一排.size(), std::size_t(_效果->最大目标数));
	_目标.assign(一排.begin(), 一排.begin() + std::ptrdiff_t(数量 - 1));
	_目标.push_back(一排.back());
	if (!开始位移(终点(), _效果->持续时间, true)) free_later();
}

void PiercingRushRunner::exit() {
	位移运行器::exit();
	放开(false);
}

std::vector<战斗者*> PiercingRushRunner::寻找一排() const {
	auto 一排 = _效果->目标规则->find_targets_from_snapshot(*context.caster, context.cast_position, _朝向);
	std::ranges::sort(一排, {}, [this](auto 敌人) { return 敌人->world_position().x * _朝向; });
	return 一排;
}

void PiercingRushRunner::穿过(战斗者& 敌人) {
	if (context.caster->excepts(敌人)) return;
	context.caster->add_exception(敌人);
	_穿过的.push_back(敌人);
}

// Lets the caster collide with the enemies again. If 仅已分开 is true, leaves out enemies who still overlap him,
// because such a collision would throw him back.
void PiercingRushRunner::放开(bool 仅已分开) {
	auto 施法者 = context.caster.get();
	std::erase_if(_穿过的, [&](auto& 敌人) {
		if (!敌人 || !施法者) return true;
		const Rect 甲 = 施法者->world_bounds(), 乙 = 敌人->world_bounds();
		if (仅已分开 && 甲.position.x < 乙.end().x && 乙.position.x < 甲.end().x) return false;
		施法者->remove_exception(*敌人);
		return true;
	});
}

bool PiercingRushRunner::还有目标() {
	std::erase_if(_目标, [](auto& 目标) { return !仍存活(目标.alive()); });
	return !_目标.empty();
}

Vec2 PiercingRushRunner::终点() const {
	return {_目标.back()->world_position().x - _朝向 * _效果->停止距离, context.caster->world_position().y};
}

void PiercingRushRunner::运行(double) {
	if (!_已停下 && 还有目标()) return 改变终点(终点());
	if (!std::exchange(_已停下, true)) 取消位移();
	放开(true);
	if (_穿过的.empty()) free_later();
}

void PiercingRushRunner::位移结束(bool 到达) {
	_已停下 = true;
	if (!到达 || !还有目标()) return;
	for (auto& 目标 : _目标) {
		if (!仍存活(目标.alive())) continue; // may have died from the blow at another target
		auto 之后 = context.新目标(std::vector{目标.get()});
		之后.direction = {_朝向, 0};
		之后.effect_data.knockback_direction_override = _朝向;
		施加(&目标 == &_目标.back() ? _效果->最终目标效果 : _效果->中途目标效果, 之后);
	}
}
}
