#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/target_rule_data.h"
#include "code/武器/基础远程武器节点.h"
#include "code/物品/装备组件.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(RangerCombatController, field_range("连续命中要求", 1, 10), field_range("标记持续时间", 0.1, 30),
              field_range("标记直接伤害倍率", 1, 5), field_range("标记显示倍率", 0.1, 6))

namespace {
constexpr std::size_t 最多记住普攻 = 32; // enough, because the arrows of older attacks have already landed
}

RangerCombatController* RangerCombatController::查找(const 战斗者& 角色) {
	auto 释放器 = 角色.child<SkillCaster>("SkillCaster");
	return 释放器 ? 释放器->职业战斗控制器.alive() : nullptr;
}

SkillCaster* RangerCombatController::释放器() const {
	return 主人() ? 主人()->child<SkillCaster>("SkillCaster") : nullptr;
}

void RangerCombatController::enter() {
	_主人 = dynamic_cast<战斗者*>(parent());
	if (auto 属性 = 主人() ? 主人()->属性节点.get() : nullptr) {
		属性->死亡.connect(*this, &RangerCombatController::清理死亡);
		属性->等待休息站复活状态变化.connect(*this, &RangerCombatController::清理死亡);
	}
	if (auto 进程 = singleton<事件进程>(*this)) {
		进程->事件开始.connect(*this, &RangerCombatController::清理遭遇);
		进程->事件完成.connect(*this, &RangerCombatController::清理遭遇);
	}
}

// --- The marked prey

战斗者* RangerCombatController::获取有效标记目标() const {
	auto 目标 = _标记目标.alive();
	return 仍存活(目标) ? 目标 : nullptr;
}

void RangerCombatController::施加猎物标记(战斗者& 目标) {
	if (!仍存活(&目标) || !仍存活(主人())) return;
	_标记剩余时间 = 标记持续时间;
	if (_标记目标 == &目标) return;
	移除标记();
	_标记目标 = 目标;
	auto 图形 = 标记场景 ? 标记场景->make<Node2D>() : nullptr;
	if (!图形) return;
	auto& 新的 = 目标.add(std::move(图形));
	新的.set_world_transform(Transform::from(目标.world_position() + 标记世界偏移, 0, {标记显示倍率, 标记显示倍率}));
	_标记图形 = 新的;
}

void RangerCombatController::移除标记() {
	_标记目标 = nullptr;
	if (auto 图形 = std::exchange(_标记图形, {}).alive()) 图形->free_later();
}

void RangerCombatController::fixed(double delta) {
	if (_标记目标.empty()) return;
	auto 技能 = 释放器();
	if (!技能 || !技能->技能运行是否暂停()) _标记剩余时间 -= delta;
	if (_标记剩余时间 <= 0 || !获取有效标记目标()) 移除标记();
}

// --- The ranger's hits

void RangerCombatController::注册职业倍率提供者(Id 来源标识, 职业倍率 回调) {
	注销职业倍率提供者(来源标识);
	_倍率提供者.emplace_back(来源标识, std::move(回调));
}

void RangerCombatController::注销职业倍率提供者(Id 来源标识) {
	std::erase_if(_倍率提供者, [=](auto& 一个) { return 一个.first == 来源标识; });
}

void RangerCombatController::处理直接伤害前(战斗者& 目标, Record& 攻击数据) {
	using namespace 攻击键;
	if (查找攻击者(攻击数据) != 主人() || !是否直接攻击(攻击数据)) return;
	if (攻击数据.get(来源系统) == 攻击来源::核心 || 攻击数据.get(游侠排除直接倍率)) return;
	if (攻击数据.get(已应用游侠直接倍率)) return;
	攻击数据.set(已应用游侠直接倍率, true);

	auto 乘 = [&](double 倍率) { 攻击数据.set(基础伤害, std::max(攻击数据.get(基础伤害), 0.0) * 倍率); };
	if (获取有效标记目标() == &目标) 乘(标记直接伤害倍率);
	for (auto& [来源, 提供] : _倍率提供者) {
		double 倍率 = 提供(目标, 攻击数据);
		if (倍率 <= 0 || approximately_equal(倍率, 1)) continue;
		乘(倍率);
		攻击数据.set(职业倍率来源, 来源);
	}
}

bool RangerCombatController::是否计入连击(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	using namespace 攻击键;
	if (攻击数据.get(来源系统) != 攻击来源::普攻 || !是否武器攻击(攻击数据)) return false;
	if (攻击数据.get(阻断被动触发) || 攻击数据.get(禁止核心充能) || !有效命中(结果)) return false;
	if (查找攻击者(攻击数据) != 主人() || !仍存活(&目标) || !仍存活(主人())) return false;
	if (auto 技能 = 释放器(); 技能 && 技能->技能运行是否暂停()) return false;

	auto 编号 = 攻击数据.get(普通攻击编号);
	if (编号 <= 0 || std::ranges::count(_已计普攻, 编号)) return false;
	if (_已计普攻.size() == 最多记住普攻) _已计普攻.erase(_已计普攻.begin());
	_已计普攻.push_back(编号);
	return true;
}

void RangerCombatController::通知有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	if (!是否计入连击(目标, 攻击数据, 结果)) return;
	_连续次数 = _计数目标 == &目标 ? _连续次数 + 1 : 1;
	_计数目标 = 目标;
	if (_标记目标 == &目标 || _连续次数 >= 连续命中要求) 施加猎物标记(目标);
	if (输出调试日志) log_info("[RangerMark] %s", 获取调试文本().c_str());
}

// --- Arrows of skills

基础远程武器节点* RangerCombatController::获取弓控制器() const {
	auto 弓 = 主人() ? dynamic_cast<基础远程武器节点*>(主人()->武器控制节点.alive()) : nullptr;
	return 弓 && 弓->是否持有弓() ? 弓 : nullptr;
}

std::shared_ptr<const 弓技能快照> RangerCombatController::创建弓技能快照(const SkillData* 技能) const {
	auto 弓 = 获取弓控制器();
	if (!弓) return nullptr;
	auto 快照 = std::make_shared<弓技能快照>();
	快照->攻击数据 = 弓->获取弓技能基础快照();
	if (auto 装备 = 释放器() ? 释放器()->获取装备组件() : nullptr) 装备->修正普攻基础快照(快照->攻击数据);
	if (技能 && 技能->目标规则) 技能->目标规则->创建起手快照(*主人(), *快照);
	return 快照;
}

void RangerCombatController::记录箭段(int 施法编号, int 段号, 战斗者* 目标, const HitResult& 结果) {
	if (输出调试日志) {
		auto 是否 = [](bool 是) { return 是 ? "是" : "否"; };
		_最近箭段 =
		    formatted("%d/%d → %s 伤害%.0f 暴击%s 闪避%s 无敌%s", 施法编号, 段号, 目标 ? 目标->name().c_str() : "空",
		              结果.最终伤害, 是否(结果.是否暴击), 是否(结果.是否闪避), 是否(结果.是否无敌));
		log_info("[RangerArrow] %s", _最近箭段.c_str());
	}
	箭段命中(施法编号, 段号, 目标, 结果);
}

std::string RangerCombatController::获取调试文本() const {
	auto 名称 = [](const 战斗者* 谁) { return 谁 ? 谁->name().c_str() : "无"; };
	auto 目标 = _计数目标.alive(), 猎物 = 获取有效标记目标();
	return formatted("目标:%s 连续:%d 标记:%s %.2fs\n施法/段:%s", 名称(目标), 目标 ? _连续次数 : 0, 名称(猎物),
	                 猎物 ? _标记剩余时间 : 0, _最近箭段.c_str());
}

// --- Freeing nodes at the end of an encounter

void RangerCombatController::登记临时节点(Node& 节点) {
	// Forget arrows that have landed: they are back in their pool, outside of the tree.
	std::erase_if(_临时节点, [&](auto& 一个) { return !一个 || !一个->in_tree() || 一个 == &节点; });
	_临时节点.push_back(节点);
}

void RangerCombatController::清理死亡() {
	取消未发射箭();
	_计数目标 = nullptr;
	_已计普攻.clear();
	移除标记();
}

void RangerCombatController::清理遭遇() {
	清理死亡();
	_节用施法.clear();
	if (auto 技能 = 释放器(); 技能 && 技能->in_tree()) 技能->取消职业技能动作();
	for (auto& 一个 : std::exchange(_临时节点, {}))
		if (auto 节点 = 一个.alive(); 节点 && 节点->in_tree()) 节点->free_later();
}
