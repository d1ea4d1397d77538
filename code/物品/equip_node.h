#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/物品/equipment_resource.h"
#include "code/物品/装备属性.h"
#include "code/物品/装备特效.h"
#include "code/物品/装备组件.h"
#include "engine/tree/node.h"

class MainWeaponResource;
class Node2D;
class PackedScene;
class RelicFloater;
class RelicResource;

// A hero's equipment, the hero's child "Equip_node". In the hero's scene it must come before the nodes that read the
// hero's stats. It checks what the hero may wear. After every change it updates the effects, the stats and the nodes
// that show the pieces.
class EquipNode : public Node, public 装备组件, public 本局存档参与者 {
public:
	static constexpr std::array<Id, 装备特效::槽位数> 槽位名列表{"主武器", "副武器",  "头盔",   "护甲",
	                                                             "圣遗物", "圣遗物2", "圣遗物3"};

	// A piece has acted. The arguments are its slot, the piece, and the kind of action (触发类型).
	Signal<Id, const EquipmentResource&, Id> 装备视觉触发;

	// --- Putting on and taking off. If something is refused, the result contains the reason. If it also has a
	// message, the player has already seen that message.
	操作结果 设置装备资源(Id 槽位名, const Res<物品定义>& 新装备) override; // null takes off the present piece
	Res<EquipmentResource> 获取装备资源(Id 槽位名) const;
	std::span<const Id> 获取圣遗物槽位名列表() const; // includes the third slot only while that slot is enabled
	// While the third slot is disabled, a relic in it has no effect.
	void 设置第三圣遗物槽位启用(bool 是否启用);
	bool 是否启用第三圣遗物槽位() const { return _启用第三圣遗物槽位; }
	// Whether this hero can use this kind of weapon. If not, the caller must show the message of the result.
	操作结果 主武器是否允许(const MainWeaponResource& 武器) const;
	操作结果 副武器是否允许(const OffhandWeaponResource& 副手) const;
	bool 适合(const EquipmentResource& 装备) const; // whether the hero could put it on now
	std::vector<Res<物品定义>> 获取已装备资源列表() const override;
	// The node that shows a slot's piece on the hero. Of the relic slots, only the first one has such a node.
	Node* 获取槽位实例节点(Id 槽位名) const override;

	// --- Stats
	void 设置等级基础属性(std::span<const std::pair<Id, double>> 属性表, bool 初始化当前资源) override;
	void 记录当前属性为基础属性();
	// Growth lasts for the rest of the run and is saved. Growth from a set is removed when the set is no longer
	// complete.
	void 增加消耗品成长(Id 属性名, double 增量);
	void 增加套装成长属性(Id 来源标识, Id 属性名, double 增量);
	void 移除套装成长属性来源(Id 来源标识);

	// --- Fights
	void 处理拥有者受击前(Record& 攻击数据) override;
	void 处理拥有者受击后(Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者造成伤害前(Node& 目标, Record& 攻击数据) override;
	void 处理拥有者造成任意伤害(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者造成有效命中(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者击杀(Node& 目标, Record& 攻击数据, const HitResult& 结果) override;
	void 处理拥有者重置目标连击(Node& 目标) override;
	void 处理怪物生成(Node& 怪物) override;
	void 修正普攻基础快照(Record& 攻击数据) override;
	double 获取经验收益倍率() const override;
	double 获取经营产出倍率() const override;
	消耗支付结果 尝试支付主动技能消耗(double 精力消耗, double 生命消耗) override;
	消耗支付结果 询问主动技能消耗(double 精力消耗, double 生命消耗) override;

	// --- For effects
	Node2D* 获取持有者() const { return 持有者.alive(); }
	Stats* 获取属性节点() const { return 属性节点.alive(); }
	static EquipNode* 获取攻击者装备组件(const Record& 攻击数据); // null if the attacker has no equipment
	// Deals damage to the attacker named in 攻击数据. This counts as a hit by this hero.
	HitResult 对攻击者造成真实伤害(const Record& 攻击数据, double 伤害值);
	void 报告圣遗物实际触发(const EquipmentEffectResource& 特效, Id 触发类型);
	void 报告装备实际触发(const EquipmentEffectResource& 特效, Id 触发类型, const 逻辑触发标识& 标识 = {});

	// --- Saves
	void 重新挂载来源型状态(); // call after all statuses were cleared: sets then apply their statuses again
	void 重置本局() override;
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	Ref<Node2D> 持有者;                            // the hero; null: the parent node
	Ref<Stats> 属性节点;                           // null: the hero's child "Stats"
	std::map<Id, Res<EquipmentResource>> 初始装备; // by slot

	// An empty list allows all weapons.
	std::vector<Id> 主武器允许大类, 主武器允许子类;
	std::string 主武器类别不符提示 = "该角色只能装备近战武器";
	std::string 主武器子类不符提示 = "该角色只能装备弓";
	std::string 副武器类别不符提示 = "该副手装备与角色武器类型不符";

	bool 自动挂载装备节点 = true;
	std::string 主武器挂点路径 = "../graphics";
	// The hero's scene may already have a node at such a path. That node is visible only while the slot is empty.
	std::string 副武器挂点路径 = "../graphics/副手位节点";
	std::string 头盔挂点路径 = "../graphics/头盔节点";
	std::string 护甲挂点路径 = "../graphics/护甲节点";
	std::string 圣遗物挂点路径 = "../graphics/圣遗物节点";
	Res<PackedScene> 圣遗物浮标场景;

	void ready() override;
	FIELDS(EquipNode, Node, 持有者, 属性节点, 初始装备, 主武器允许大类, 主武器允许子类, 主武器类别不符提示,
	       主武器子类不符提示, 副武器类别不符提示, 自动挂载装备节点, 主武器挂点路径, 副武器挂点路径, 头盔挂点路径,
	       护甲挂点路径, 圣遗物挂点路径, 圣遗物浮标场景)

private:
	struct 槽位 {
		Res<EquipmentResource> 装备;
		Ref<Node> 外观;                  // the node that shows the piece on the hero
		Res<EquipmentResource> 外观所属; // the piece for which 外观 was made
		// The slot's latest report: 触发类型 is the kind of action, 触发标识 is its cause.
		Id 触发类型;
		逻辑触发标识 触发标识;
	};
	struct 存档;
	enum 槽位序号 : std::size_t { 主武器槽, 副武器槽, 头盔槽, 护甲槽, 首个圣遗物槽, 第三圣遗物槽 = 6 };

	// --- Slots
	static std::optional<std::size_t> 槽位号(Id 槽位名);
	bool 计入(std::size_t 槽) const;
	操作结果 检查(std::size_t 槽, const 物品定义& 物品) const;
	操作结果 检查类别(std::size_t 槽, const 物品定义& 物品) const;
	操作结果 检查圣遗物(std::size_t 槽, const RelicResource& 圣遗物) const;
	bool 已佩戴(std::size_t 除外槽, const RelicResource& 圣遗物) const;
	void 刷新全部装备();
	void 刷新装备属性();
	void 发现(const 物品定义& 物品) const;
	void 发现全部装备() const;

	// --- Nodes that show the pieces on the hero
	void 刷新装备显示();
	static bool 更换外观(槽位& 槽, Node& 挂点, bool 代替原有); // returns whether anything has changed
	void 武器置前();
	void 报告槽位触发(std::size_t 槽, Id 触发类型, const 逻辑触发标识& 标识);
	RelicFloater* 获取浮标(Node2D& 英雄);

	// --- Fights
	void 跟随遭遇();
	template <auto 钩子>
	逻辑触发标识 通知特效(Node* 目标 = nullptr, Record* 攻击数据 = nullptr, const HitResult* 结果 = nullptr);
	逻辑触发标识 所属事件(const Record* 攻击数据 = nullptr) const;
	template <auto 钩子> double 收益倍率() const;
	主动技能消耗 构建主动技能消耗(double 精力消耗, double 生命消耗, bool 只是询问);

	操作结果 读出(const Value& 快照, 存档& 到) const;
	操作结果 读出装备(std::size_t 槽, const Value& 条目, Res<EquipmentResource>& 到) const;

	std::array<槽位, 装备特效::槽位数> _槽位;
	bool _启用第三圣遗物槽位 = false;
	装备属性 _属性;
	mutable 装备特效 _特效{*this};
	Ref<RelicFloater> _浮标;
};
