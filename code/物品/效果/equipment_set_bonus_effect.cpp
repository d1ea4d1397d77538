#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/物品/equip_node.h"
#include "code/物品/效果/反伤.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
enum class 触发类型枚举 : std::uint8_t {
	无,
	闪避恢复精力,
	暴击恢复生命,
	承伤概率固定一点,
	击杀概率增加护甲,
	击杀概率增加防御,
	反伤转治疗,
	承伤概率反击,
	承伤概率增加最大生命,
	近战受击额外反伤,
};
ENUM_NAMES(触发类型枚举, 无, 闪避恢复精力, 暴击恢复生命, 承伤概率固定一点, 击杀概率增加护甲, 击杀概率增加防御,
           反伤转治疗, 承伤概率反击, 承伤概率增加最大生命, 近战受击额外反伤)

// Set in the attack data when a hit was blocked: the damage that the attacker takes in return.
constexpr Key<double> 套装反击伤害{"套装圣女反击伤害"};

// Gives a bonus to a hero who wears a certain helmet together with a certain armour. 触发状态 shows that the set is
// complete. The id of that status also marks all bonuses that the set gives to other systems, so that they can be
// removed together.
class EquipmentSetBonusEffect : public EquipmentEffectResource {
public:
	Id 需要头盔名称, 需要护甲名称; // titles of the items; empty: any item or none
	Res<StatusData> 触发状态;

	std::map<Id, double> 基础属性加成;
	double 防御倍率 = 1, 暴击伤害倍率 = 1;

	触发类型枚举 触发类型 = 触发类型枚举::无;
	double 触发概率 = 0, 触发数值 = 0;

	void 同步套装状态(EquipNode& 装备组件) override;
	void 卸下时失效(EquipNode& 装备组件) override { 收回(装备组件, "equipment_removed"); }
	double 修正最终属性(Id 属性名, double 当前值, EquipNode&) override;
	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override;
	void 受击前处理(装备效果上下文& 上下文, EquipNode& 装备组件) override;
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override;
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode&) override;
	void 击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override;

	FIELDS(EquipmentSetBonusEffect, EquipmentEffectResource, 需要头盔名称, 需要护甲名称, 触发状态, 基础属性加成,
	       防御倍率, 暴击伤害倍率, 触发类型, 触发概率, 触发数值)

private:
	bool 是否成套(const EquipNode& 装备组件) const;
	void 收回(EquipNode& 装备组件, Id 原因);
	Id 来源标识() const { return 触发状态 ? 触发状态->状态标识 : Id(); }
	bool 抽中(const EquipNode& 装备组件) const { return 装备组件.tree()->random().chance(触发概率); }

	bool _成套 = false;
};

DEFINE_FIELDS(EquipmentSetBonusEffect, field_range("防御倍率", 0, 10), field_range("暴击伤害倍率", 1, 10),
              field_range("触发概率", 0, 1), field_range("触发数值", 0, 999999))

// --- Whether the set is complete

bool EquipmentSetBonusEffect::是否成套(const EquipNode& 装备组件) const {
	auto 符合 = [&](Id 槽位名, Id 需要) {
		auto 装备 = 装备组件.获取装备资源(槽位名);
		return 需要.empty() || (装备 && 装备->title == 需要.text());
	};
	bool 有条件 = !需要头盔名称.empty() || !需要护甲名称.empty();
	return 有条件 && 符合("头盔", 需要头盔名称) && 符合("护甲", 需要护甲名称);
}

void EquipmentSetBonusEffect::同步套装状态(EquipNode& 装备组件) {
	_成套 = 是否成套(装备组件);
	if (!_成套) return 收回(装备组件, "equipment_changed");
	auto 属性 = 装备组件.获取属性节点();
	if (!属性) return;
	属性->添加状态(触发状态);
	if (!approximately_equal(防御倍率, 1)) 属性->设置防御倍率来源(来源标识(), 防御倍率);
}

void EquipmentSetBonusEffect::收回(EquipNode& 装备组件, Id 原因) {
	auto 属性 = 装备组件.获取属性节点();
	Id 来源 = 来源标识();
	if (!属性 || 来源.empty()) return;
	if (auto 状态 = dynamic_cast<StatusController*>(属性->获取状态管理器())) 状态->移除状态(来源, 原因);
	属性->移除防御倍率来源(来源);
	属性->移除临时防御加成来源(来源);
	属性->移除护甲值来源(来源);
	装备组件.移除套装成长属性来源(来源);
}

// --- Bonuses to stats and critical hits

double EquipmentSetBonusEffect::修正最终属性(Id 属性名, double 当前值, EquipNode&) {
	auto 加成 = 基础属性加成.find(属性名);
	return _成套 && 加成 != 基础属性加成.end() ? 当前值 + 加成->second : 当前值;
}

void EquipmentSetBonusEffect::修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) {
	if (!_成套 || 暴击伤害倍率 <= 1) return;
	double 原来 = std::max(攻击数据.get(攻击键::暴击伤害倍率, 2), 1.0);
	攻击数据.set(攻击键::暴击伤害倍率, 原来 * 暴击伤害倍率);
}

// --- Hits that the wearer takes

void EquipmentSetBonusEffect::受击前处理(装备效果上下文& 上下文, EquipNode& 装备组件) {
	using enum 触发类型枚举;
	bool 反击 = 触发类型 == 承伤概率反击;
	if (!_成套 || (!反击 && 触发类型 != 承伤概率固定一点) || !抽中(装备组件)) return;
	Record& 攻击 = *上下文.攻击数据;
	攻击.set(攻击键::固定最终伤害, 反击 ? 0 : 1);
	攻击.set(攻击键::忽略护甲, true);
	if (!反击) return;
	攻击.set(套装反击伤害, 攻击.get(攻击键::基础伤害));
	攻击.set(攻击键::不触发无敌帧, true);
	攻击.set(攻击键::跳过受击反馈, true);
}

void EquipmentSetBonusEffect::受击后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {
	if (!_成套 || !上下文.属性节点) return;
	Stats& 属性 = *上下文.属性节点;
	const Record& 攻击 = *上下文.攻击数据;
	const HitResult& 结果 = *上下文.结算结果;
	using enum 触发类型枚举;
	switch (触发类型) {
	case 闪避恢复精力:
		if (结果.是否闪避) 属性.恢复精力(触发数值);
		break;
	case 反伤转治疗:
		if (double 反伤 = 上下文.标记.get(反伤实际伤害); 反伤 > 0 && 属性.是否存活()) 属性.恢复血量(反伤 * 触发数值);
		break;
	case 承伤概率反击: 装备组件.对攻击者造成真实伤害(攻击, 攻击.get(套装反击伤害)); break;
	case 承伤概率增加最大生命:
		if (!结果.是否闪避 && 抽中(装备组件)) 装备组件.增加套装成长属性(来源标识(), "最大血量", 触发数值);
		break;
	case 近战受击额外反伤:
		if (有效命中(结果) && 是否近身攻击(攻击) && 是否来自敌人(攻击)) 装备组件.对攻击者造成真实伤害(攻击, 触发数值);
		break;
	default: break;
	}
}

// --- Hits that the wearer deals

void EquipmentSetBonusEffect::造成有效命中后处理(装备效果上下文& 上下文, EquipNode&) {
	if (!_成套 || 触发类型 != 触发类型枚举::暴击恢复生命 || !上下文.结算结果->是否暴击) return;
	// An arrow may hit an enemy after the hero who shot it has fallen.
	if (auto 属性 = 上下文.属性节点; 属性 && 属性->是否存活()) 属性->恢复血量(触发数值);
}

void EquipmentSetBonusEffect::击杀后处理(装备效果上下文& 上下文, EquipNode& 装备组件) {
	if (!_成套 || !上下文.属性节点 || !抽中(装备组件)) return;
	if (触发类型 == 触发类型枚举::击杀概率增加护甲) 上下文.属性节点->增加护甲值来源(来源标识(), 触发数值);
	if (触发类型 == 触发类型枚举::击杀概率增加防御) 上下文.属性节点->增加临时防御加成来源(来源标识(), 触发数值);
}
}
