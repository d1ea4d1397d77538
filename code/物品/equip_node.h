#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/物品/equipment_resource.h"
#include "code/物品/装备组件.h"
#include "engine/tree/node.h"

class RelicResource;
class 主角色;

// What a hero wears: his child "Equip_node".
class EquipNode : public Node, public 装备组件, public 本局存档参与者 {
public:
	static constexpr std::array<Id, 7> 槽位名列表{"主武器", "副武器", "头盔", "护甲", "圣遗物", "圣遗物2", "圣遗物3"};

	// A piece has acted, and of which kind that was.
	Signal<Id, const EquipmentResource&, Id> 装备视觉触发;

	// --- Putting on and taking off. A refusal has its reason, and has told the player where there is more to say.
	操作结果 设置装备资源(Id 槽位名, const Res<物品定义>& 新装备); // null takes off what is there
	Res<EquipmentResource> 获取装备资源(Id 槽位名) const;
	std::span<const Id> 获取圣遗物槽位名列表() const; // the third one only while it is enabled
	void 设置第三圣遗物槽位启用(bool 是否启用);
	bool 是否启用第三圣遗物槽位() const { return false; }

	// For the rest of the run; what is no stat of his equipment is ignored.
	void 增加消耗品成长(Id 属性名, double 增量);

	// --- For 装备组件
	void 处理拥有者受击前(Record& 攻击数据) override;
	void 处理拥有者受击后(Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者造成任意伤害(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者造成有效命中(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者击杀(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 设置等级基础属性(std::span<const std::pair<Id, double>> 属性表, bool 初始化当前资源) override;
	消耗支付结果 尝试支付主动技能消耗(double 精力消耗, double 生命消耗) override;
	bool 设置主武器(Res<物品定义> 新装备) override;
	void 设置副武器(Res<物品定义> 新装备) override;
	void 设置头盔(Res<物品定义> 新装备) override;
	void 设置护甲(Res<物品定义> 新装备) override;
	void 设置圣遗物(Res<物品定义> 新装备) override;

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	FIELDS(EquipNode, Node)
};
