#include "tools/src/whole_run/automatic_caster.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/target_rule_data.h"
#include "code/物品/equip_node.h"
#include "code/玩家数据/圣女祈福.h"
#include "engine/ui/button.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "objects/组件/战斗/技能板.h"
#include "tools/src/whole_run/miracle_keeper.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticCaster)

namespace {
constexpr int steps_between_looks = 6;
// A skill that needs no target is only cast when an enemy is within this distance, in px.
constexpr double near = 300;
constexpr double hurt = 0.7, in_danger = 0.5; // shares of full health

int latest(const SkillCaster& caster) {
	auto& casts = caster.状态->施法记录表;
	return casts.empty() ? 0 : casts.rbegin()->first;
}

// Whether the hero wears the ring that takes health for each cast.
bool wears_the_ring(const 战斗者& hero) {
	return std::ranges::any_of(hero.child<EquipNode>("Equip_node")->获取已装备资源列表(),
	                           [](auto& piece) { return piece->title == "沸血指环"; });
}

bool is_wanted(const SkillData& skill, 战斗者& hero, double health) {
	if (health <= in_danger && wears_the_ring(hero)) return false;
	if (!singleton<Taste>(hero)->casts(dynamic_cast<主角色&>(hero))) return false;
	if (skill.禁止满血释放 && health > hurt) return false;
	if (skill.开关型技能 && health < hurt) return false;
	if (skill.目标规则 && skill.目标规则->目标类型 != TargetType::自身) return skill.目标规则->find_target(hero);
	return 在场敌人(*hero.tree()).圆内(hero.world_position(), near).第一个();
}
}

void AutomaticCaster::fixed(double) {
	if (tree()->fixed_number() % steps_between_looks) return;
	if (!_battle) find_boards();
	for (auto& board : _boards)
		if (board && board->技能释放器()) look_at(*board);
	if (_blessing && !_blessing->disabled() && _blessing->visible_in_tree()) _blessing->press();
}

void AutomaticCaster::find_boards() {
	_battle = tree()->current_scene();
	if (!_battle) return;
	_boards.clear();
	_battle->each([this](Node& node) {
		if (auto board = dynamic_cast<技能板*>(&node)) _boards.emplace_back(board);
		if (node.name() == "圣女祈福节点") _blessing = node.child<Button>("点击区域");
	});
}

void AutomaticCaster::look_at(const 技能板& board) {
	auto& caster = *board.技能释放器();
	listen(caster);
	auto own = caster.获取技能实例(board.技能槽索引());
	if (!own) return;
	auto& hero = *caster.主人();
	double health = hero.属性节点->血量比例();
	if (caster.是否开关技能开启中(own->data->获取skill_id())) {
		if (health < in_danger) tap(board);
	} else if (own->can_cast() && !caster.是否处于武器技能动作中() && can_pay(caster, *own) &&
	           is_wanted(*own->data, hero, health))
		tap(board);
}

// Whether the hero can pay for the skill. If he has too little energy, the saint's blessing may give him more, or a
// miracle item may pay for the cast. If a tap has led to no cast, the item isn't tried again in the same fight.
bool AutomaticCaster::can_pay(const SkillCaster& caster, const SkillInstance& skill) const {
	auto price = caster.询问消耗(skill);
	if (price || price.reason != "not_enough_energy") return bool(price);
	if (_blessing && !_blessing->visible_in_tree() && singleton<圣女祈福>(*this)->获取圣女祈福状态().available)
		return true;
	auto refused = _refused.find(caster.object_id());
	return MiracleKeeper::in_bar(*this, "赊命羊皮卷") && (refused == _refused.end() || refused->second != fight());
}

int AutomaticCaster::fight() const { return singleton<MiracleController>(*this)->获取当前敌人遭遇序号(); }

// Taps the board, unless something lies above it.
void AutomaticCaster::tap(const 技能板& board) {
	auto there = tree()->layout().pointer().controls_at(board.screen_rect().center());
	if (there.empty() || there.front() != board.按钮.get()) return;
	auto& caster = *board.技能释放器();
	Id skill(caster.获取技能实例(board.技能槽索引())->data->技能名称);
	int before = latest(caster);
	board.按钮->press();
	if (latest(caster) != before)
		_casts[{caster.object_id(), latest(caster)}] = skill;
	else
		_refused[caster.object_id()] = fight();
}

void AutomaticCaster::listen(SkillCaster& caster) {
	ObjectId who = caster.object_id();
	if (!_known.insert(who).second) return;
	caster.拥有者攻击有效命中.connect(*this, [=, this](auto&, const Record& attack, const HitResult& result) {
		if (有效命中(result)) _with_effect.emplace(who, attack.get(攻击键::施法编号));
	});
	caster.核心充能事实.connect(*this, [=, this](const 技能事实& fact) {
		if (!fact.来自被动 && fact.事实标识 != SkillFactIds::HEAL_NO_EFFECT) _with_effect.emplace(who, fact.编号);
	});
	// A cast whose cost was given back doesn't count.
	caster.武器技能动画结束.connect(*this, [=, this](const SkillData* skill, int cast, bool) {
		if (!skill) _casts.erase({who, cast});
	});
	caster.开关技能状态变化.connect(*this,
	                                [=, this, &caster](auto&, bool) { _with_effect.emplace(who, latest(caster)); });
}

Value::Dict AutomaticCaster::casts() const {
	std::map<Id, std::pair<int, int>> counts;
	for (auto& [cast, skill] : _casts) {
		auto& [all, vain] = counts[skill];
		all++;
		if (!_with_effect.contains(cast)) vain++;
	}
	Value::Dict result;
	for (auto& [skill, count] : counts)
		result.set(skill.str(), Value::Dict{{"all", count.first}, {"vain", count.second}});
	return result;
}
