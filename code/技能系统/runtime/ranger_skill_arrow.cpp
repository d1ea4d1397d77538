#include "code/技能系统/runtime/ranger_skill_arrow.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "code/武器/基础远程武器节点.h"

DEFINE_FIELDS(RangerSkillArrow)

void RangerSkillArrow::初始化技能箭(const SkillContext& context, const RangerArrowEffectData& 配置,
                                    RangerCombatController& 控制器) {
	_context = context;
	_配置 = 持有(配置);
	_控制器 = 控制器;
	_允许穿过非锁定受击框 = true;
}

void RangerSkillArrow::重置对象池状态() {
	ArrowProjectile::重置对象池状态();
	_context = {};
	_配置 = nullptr;
	_控制器 = nullptr;
	_已命中.clear();
}

void RangerSkillArrow::fixed(double delta) {
	if (!_context.caster.alive() || !_控制器.alive()) return free_later();
	auto 技能 = _context.释放器();
	if (!技能 || !技能->技能运行是否暂停()) ArrowProjectile::fixed(delta);
}

// --- Arrows that follow their target

// Steers the arrow towards its target, who may be thrown about meanwhile. If the target dies before the arrow arrives,
// the nearest enemy ahead becomes the new target.
void RangerSkillArrow::追随目标() {
	if (_context.targets.empty()) return;
	Vec2 位置 = world_position();
	if (!仍存活(_context.target())) {
		战斗者* 下一个[] = {在场敌人(*tree()).前方(位置, _飞行.速度.x).最近(位置)};
		if (!下一个[0]) return;
		_context = _context.新目标(下一个);
		_目标节点 = 下一个[0];
		_目标受击区域 = 下一个[0]->受击框;
	}
	Vec2 身体 = 基础远程武器节点::获取技能箭瞄准位置(_目标受击区域.get()).value_or(_目标位置), 路 = 身体 - 位置;
	if (路.x * _飞行.速度.x <= 0) return; // an arrow never turns back
	_目标位置 = 身体;
	_飞行.速度 = 路.normalized() * _配置->飞行速度;
	_飞行.最大飞行时间 = std::min(_飞行.已飞行时间 + 路.length() / _配置->飞行速度, _配置->最大射程 / _配置->飞行速度);
}

// --- Arrows that pierce everybody in their way

bool RangerSkillArrow::贯穿() const { return _配置->最大贯穿目标 > 1; }
bool RangerSkillArrow::已命中(const 战斗者& 谁) const { return std::ranges::count(_已命中, 谁.object_id()); }

// The nearest contact with an enemy whom this arrow has not hit yet.
std::optional<ArrowProjectile::箭尖接触> RangerSkillArrow::下一接触(Vec2 起点, Vec2 终点) {
	std::optional<箭尖接触> 最近;
	for (战斗者& 谁 : 在场敌人(*tree())) {
		if (已命中(谁)) continue;
		_目标受击区域 = 谁.受击框;
		auto 接触 = 获取箭尖接触(起点, 终点);
		if (接触 && 接触->允许伤害 && (!最近 || 接触->比例 < 最近->比例)) 最近 = 接触;
	}
	if (最近) _目标受击区域 = 最近->受击区域;
	return 最近;
}

void RangerSkillArrow::更新飞行(double delta) {
	if (!贯穿()) {
		追随目标();
		return ArrowProjectile::更新飞行(delta);
	}
	_飞行.已飞行时间 += delta;
	Vec2 起点 = world_position(), 终点 = 起点 + _飞行.速度 * delta, 箭尖 = 箭尖偏移();
	auto 地面 = 检测箭身地面(起点, 终点, rotation(), rotation());
	while (auto 接触 = 下一接触(起点 + 箭尖, 终点 + 箭尖)) {
		if (地面 && 地面->比例 <= 接触->比例) break;
		set_world_position(接触->位置 - 箭尖);
		结算命中伤害(接触->受击区域);
		if (int(_已命中.size()) >= _配置->最大贯穿目标) return 开始命中反弹(接触->法线);
	}
	set_world_position(地面 ? 地面->根位置 : 终点);
	if (地面)
		落地到位置(地面->位置, 地面->接触本地点);
	else if (飞行结束())
		开始坠落(false);
}

// --- Hits

// Lets the arrow fall to the ground. An arrow that has hit nobody yet first hits its target, if the target is still
// near the place at which the arrow was aimed.
void RangerSkillArrow::开始坠落(bool 是否命中后坠落) {
	auto 目标 = _context.target();
	if (!贯穿() && !是否命中后坠落 && _已命中.empty() && 仍存活(目标) && 目标->受击框 &&
	    伸入圆内(*目标->受击框, _目标位置, 锁定落点命中半径))
		结算命中伤害(目标->受击框.get());
	ArrowProjectile::开始坠落(是否命中后坠落);
}

void RangerSkillArrow::结算命中伤害(HurtBox* 命中受击区域) {
	Ref<战斗者> 目标 = 命中受击区域 ? dynamic_cast<战斗者*>(命中受击区域->parent()) : nullptr;
	if (!目标 || 已命中(*目标)) return;
	_已命中.push_back(目标.object_id());

	战斗者* 目标列表[] = {目标.get()};
	SkillContext 命中 = _context.新目标(目标列表);
	auto& 数据 = 命中.effect_data;
	数据.ranger_damage_ratio = 按等级(_配置->贯穿分档倍率, int(_已命中.size()), 数据.ranger_damage_ratio);
	_配置->命中伤害->apply(命中);
	auto 结果 = 命中.获取命中结果(*目标);
	if (!结果) return;
	检查插身命中结果(*结果);
	if (有效命中(*结果)) {
		for (auto& 效果 : _配置->命中后效果)
			if (目标.alive()) 效果->apply(命中);
		播放命中音效();
	}
	if (_控制器) _控制器->记录箭段(数据.cast_uid, 数据.ranger_segment, 目标.get(), *结果);
}
