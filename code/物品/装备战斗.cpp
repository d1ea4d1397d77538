#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/武器组件.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_floater.h"
#include "code/物品/relic_resource.h"
#include "code/物品/装备特技.h"
#include "code/状态系统/状态管理器.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

// The part of EquipNode for fights: it calls the hooks of the effects, and reports which piece has acted.

namespace {
bool 修正闪避(const EquipmentResource& 装备) {
	return std::ranges::find(装备.数值修正列表, Id("闪避值"), &EquipmentStatModifier::属性名) !=
	       装备.数值修正列表.end();
}
}

// Calls a hook of all effects. Returns the swing, cast or frame to which this moment belongs.
template <auto 钩子> 逻辑触发标识 EquipNode::通知特效(Node* 目标, Record* 攻击数据, const HitResult* 结果) {
	装备效果上下文 上下文;
	上下文.持有者 = 获取持有者();
	上下文.属性节点 = 获取属性节点();
	上下文.目标节点 = 目标;
	上下文.攻击数据 = 攻击数据;
	上下文.结算结果 = 结果;
	上下文.标识 = 所属事件(攻击数据);
	_特效.逐个([&](auto& 特效) { (特效.*钩子)(上下文, *this); });
	return 上下文.标识;
}

逻辑触发标识 EquipNode::所属事件(const Record* 攻击数据) const {
	using enum 逻辑触发标识::种类;
	if (攻击数据) {
		Node* 攻击者 = 查找攻击者(*攻击数据);
		ObjectId 来源 = 攻击者 ? 攻击者->object_id() : 0;
		if (auto 编号 = 攻击数据->get(攻击键::普通攻击编号); 编号 > 0) return {普通攻击, 来源, 编号};
		if (auto 编号 = 攻击数据->get(攻击键::施法编号); 编号 > 0) return {施法, 来源, 编号};
	}
	return {帧, 0, in_tree() ? std::int64_t(tree()->frame_number()) : 0};
}

void EquipNode::跟随遭遇() {
	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return;
	auto 转告 = [this](void (EquipmentEffectResource::*钩子)(EquipNode&)) {
		return [this, 钩子](const EncounterEventResource& 事件) {
			if (事件.事件类型 == EventType::ENEMY) _特效.逐个([&](auto& 特效) { (特效.*钩子)(*this); });
		};
	};
	进程->事件开始.connect(*this, 转告(&EquipmentEffectResource::敌人遭遇开始));
	进程->事件完成.connect(*this, 转告(&EquipmentEffectResource::敌人遭遇结束));
}

// --- Hits that the wearer takes

void EquipNode::处理拥有者受击前(Record& 攻击数据) {
	通知特效<&EquipmentEffectResource::受击前处理>(nullptr, &攻击数据);
}

void EquipNode::处理拥有者受击后(Record& 攻击数据, const HitResult& 结果) {
	auto 标识 = 通知特效<&EquipmentEffectResource::受击后处理>(nullptr, &攻击数据, &结果);
	if (!结果.是否闪避 && 结果.最终伤害 <= 0) return;
	Id 触发类型 = 结果.是否闪避 ? Id("闪避生效") : Id("承伤属性生效");
	for (std::size_t 槽 = 副武器槽; 槽 <= 护甲槽; 槽++)
		if (auto& 装备 = _槽位[槽].装备; 装备 && (!结果.是否闪避 || 修正闪避(*装备))) 报告槽位触发(槽, 触发类型, 标识);
}

// --- Hits that the wearer deals

void EquipNode::处理拥有者造成伤害前(Node& 目标, Record& 攻击数据) {
	_特效.逐个([&](auto& 特效) { 特效.修改造成伤害前(&目标, 攻击数据, *this); });
}

void EquipNode::修正普攻基础快照(Record& 攻击数据) {
	_特效.逐个([&](auto& 特效) { 特效.修正普攻基础快照(攻击数据); });
}

void EquipNode::处理拥有者造成任意伤害(Node& 目标, Record& 攻击数据, const HitResult& 结果) {
	通知特效<&EquipmentEffectResource::造成任意伤害后处理>(&目标, &攻击数据, &结果);
}

void EquipNode::处理拥有者造成有效命中(Node& 目标, Record& 攻击数据, const HitResult& 结果) {
	auto 属性 = 获取属性节点();
	if (auto 状态 = 属性 ? 属性->获取状态管理器() : nullptr) 状态->闪烁提示("攻击");
	auto 标识 = 通知特效<&EquipmentEffectResource::造成有效命中后处理>(&目标, &攻击数据, &结果);
	报告槽位触发(主武器槽, "造成有效伤害", 标识);
}

// Also called for hits on enemies who are already dead. Those hits don't count as kills.
void EquipNode::处理拥有者击杀(Node& 目标, Record& 攻击数据, const HitResult& 结果) {
	if (!结果.是否本次致死) return;
	通知特效<&EquipmentEffectResource::击杀后处理>(&目标, &攻击数据, &结果);
}

void EquipNode::处理拥有者重置目标连击(Node& 目标) { 通知特效<&EquipmentEffectResource::重置目标连击后处理>(&目标); }

void EquipNode::处理怪物生成(Node& 怪物) { 通知特效<&EquipmentEffectResource::怪物生成后处理>(&怪物); }

// --- Rewards and skills

template <auto 钩子> double EquipNode::收益倍率() const {
	double 倍率 = 1;
	auto& 自己 = const_cast<EquipNode&>(*this);
	_特效.逐个([&](auto& 特效) { 倍率 = (特效.*钩子)(倍率, 自己); });
	return std::max(倍率, 0.0);
}
double EquipNode::获取经验收益倍率() const { return 收益倍率<&EquipmentEffectResource::修改经验收益倍率>(); }
double EquipNode::获取经营产出倍率() const { return 收益倍率<&EquipmentEffectResource::修改经营产出倍率>(); }

主动技能消耗 EquipNode::构建主动技能消耗(double 精力消耗, double 生命消耗, bool 只是询问) {
	const double 原价 = std::max(精力消耗, 0.0);
	主动技能消耗 消耗;
	消耗.精力 = 消耗.法力 = 原价;
	消耗.生命 = std::max(生命消耗, 0.0);
	消耗.只是询问 = 只是询问;
	_特效.逐个([&](auto& 特效) { 特效.修改主动技能消耗(消耗, *this); });
	if (approximately_equal(消耗.精力, 原价)) 消耗.精力 = 消耗.法力;
	if (!消耗.是否改用生命) 消耗.精力 *= 消耗.缺精力时倍率;
	消耗.精力 = 消耗.法力 = std::max(消耗.精力, 0.0);
	消耗.生命 = std::max(消耗.生命, 0.0);
	return 消耗;
}

消耗支付结果 EquipNode::询问主动技能消耗(double 精力消耗, double 生命消耗) {
	auto 消耗 = 构建主动技能消耗(精力消耗, 生命消耗, true);
	auto 属性 = 获取属性节点();
	return 属性 ? 消耗支付结果::核对(*属性, 消耗.精力, 消耗.生命) : 失败<消耗支付结果>("no_stats");
}

消耗支付结果 EquipNode::尝试支付主动技能消耗(double 精力消耗, double 生命消耗) {
	auto 消耗 = 构建主动技能消耗(精力消耗, 生命消耗, false);
	auto 英雄 = 获取持有者();
	auto 属性 = 获取属性节点();
	if (!英雄 || !属性) return 失败<消耗支付结果>("no_stats");
	auto 结果 = 消耗支付结果::核对(*属性, 消耗.精力, 消耗.生命);
	结果.支付(*英雄, *属性);
	if (结果) _特效.逐个([&](auto& 特效) { 特效.主动技能支付后处理(消耗, *this); });
	return 结果;
}

// --- Hitting back

EquipNode* EquipNode::获取攻击者装备组件(const Record& 攻击数据) {
	Node* 攻击者 = 查找攻击者(攻击数据);
	return 攻击者 ? 攻击者->child<EquipNode>("Equip_node") : nullptr;
}

HitResult EquipNode::对攻击者造成真实伤害(const Record& 攻击数据, double 伤害值) {
	auto 英雄 = 获取持有者();
	auto 攻击者 = dynamic_cast<Node2D*>(查找攻击者(攻击数据));
	if (!英雄 || !攻击者 || 伤害值 <= 0) return {};
	return 击中(*攻击者, 装备反击(*英雄, *攻击者, 伤害值)).value_or(HitResult());
}

// --- Which piece has acted

void EquipNode::报告装备实际触发(const EquipmentEffectResource& 特效, Id 触发类型, const 逻辑触发标识& 标识) {
	int 槽 = 装备特效::槽位号(特效);
	if (槽 >= 0) 报告槽位触发(std::size_t(槽), 触发类型, 标识.编号 ? 标识 : 所属事件());
}

void EquipNode::报告槽位触发(std::size_t 槽, Id 触发类型, const 逻辑触发标识& 标识) {
	auto& 槽位 = _槽位[槽];
	if (!槽位.装备 || (槽位.触发类型 == 触发类型 && 槽位.触发标识 == 标识)) return;
	槽位.触发类型 = 触发类型;
	槽位.触发标识 = 标识;
	装备视觉触发(槽位名列表[槽], *槽位.装备, 触发类型);
}

void EquipNode::报告圣遗物实际触发(const EquipmentEffectResource& 特效, Id 触发类型) {
	int 槽 = 装备特效::槽位号(特效);
	auto 圣遗物 = 槽 < 0 ? nullptr : _槽位[std::size_t(槽)].装备.as<RelicResource>();
	if (!圣遗物) return;
	报告槽位触发(std::size_t(槽), 触发类型, 所属事件());
	auto 英雄 = 获取持有者();
	if (!英雄 || !圣遗物->main_sprite) return;
	if (auto 浮标 = 获取浮标(*英雄)) {
		浮标->设置触发位置(英雄->position());
		浮标->接收圣遗物触发(圣遗物->main_sprite, 触发类型);
	}
}

// Returns the node that shows the icons of relics, and makes it if needed. It is a sibling of the hero, so that the
// icons don't move with the hero.
RelicFloater* EquipNode::获取浮标(Node2D& 英雄) {
	if (!_浮标.alive() && 圣遗物浮标场景 && 英雄.parent())
		if (auto 新的 = 圣遗物浮标场景->make<RelicFloater>()) _浮标 = 英雄.parent()->add(std::move(新的));
	return _浮标.alive();
}
