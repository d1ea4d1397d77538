#include "code/物品/equip_node.h"
#include "code/图鉴/物品图鉴.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(EquipNode)

namespace {
struct 槽位规则 {
	const ClassInfo& (*类)();
	std::string EquipNode::*挂点路径; // null: this slot isn't shown on the hero
};
constexpr std::array<槽位规则, 装备特效::槽位数> 槽位规则表{{
    {MainWeaponResource::static_class, &EquipNode::主武器挂点路径},
    {OffhandWeaponResource::static_class, &EquipNode::副武器挂点路径},
    {HelmetResource::static_class, &EquipNode::头盔挂点路径},
    {ArmorResource::static_class, &EquipNode::护甲挂点路径},
    {RelicResource::static_class, &EquipNode::圣遗物挂点路径},
    {RelicResource::static_class, nullptr},
    {RelicResource::static_class, nullptr},
}};

// Relics are copied, because each wearer needs a separate copy.
Res<EquipmentResource> 自有实例(const Res<EquipmentResource>& 装备) {
	auto 圣遗物 = 装备.as<RelicResource>();
	return 圣遗物 ? Res<EquipmentResource>(RelicResource::确保独立实例(圣遗物)) : 装备;
}

bool 包含(const std::vector<Id>& 列表, Id 标识) { return std::ranges::find(列表, 标识) != 列表.end(); }
}

void EquipNode::ready() {
	if (!持有者) 持有者 = dynamic_cast<Node2D*>(parent());
	if (!属性节点 && 持有者) 属性节点 = 持有者->child<Stats>("Stats");
	for (auto& [槽位名, 装备] : 初始装备)
		if (auto 槽 = 槽位号(槽位名)) _槽位[*槽].装备 = 自有实例(装备);
	记录当前属性为基础属性();
	刷新全部装备();
	跟随遭遇();
	defer([this] { 发现全部装备(); });
}

// --- Slots

std::optional<std::size_t> EquipNode::槽位号(Id 槽位名) {
	auto 找到 = std::ranges::find(槽位名列表, 槽位名);
	if (找到 == 槽位名列表.end()) return std::nullopt;
	return 找到 - 槽位名列表.begin();
}

bool EquipNode::计入(std::size_t 槽) const { return 槽 != 第三圣遗物槽 || _启用第三圣遗物槽位; }

Res<EquipmentResource> EquipNode::获取装备资源(Id 槽位名) const {
	auto 槽 = 槽位号(槽位名);
	return 槽 ? _槽位[*槽].装备 : nullptr;
}

std::vector<Res<物品定义>> EquipNode::获取已装备资源列表() const {
	std::vector<Res<物品定义>> 列表;
	for (std::size_t 槽 = 0; 槽 < _槽位.size(); 槽++)
		if (_槽位[槽].装备 && 计入(槽)) 列表.push_back(_槽位[槽].装备);
	return 列表;
}

std::span<const Id> EquipNode::获取圣遗物槽位名列表() const {
	return std::span(槽位名列表).subspan(首个圣遗物槽, _启用第三圣遗物槽位 ? 3 : 2);
}

void EquipNode::设置第三圣遗物槽位启用(bool 是否启用) {
	if (std::exchange(_启用第三圣遗物槽位, 是否启用) != 是否启用) 刷新全部装备();
}

// --- What the hero may wear

操作结果 EquipNode::主武器是否允许(const MainWeaponResource& 武器) const {
	if (主武器允许大类.empty()) return {};
	if (!包含(主武器允许大类, 武器.获取武器大类标识()))
		return 失败("main_weapon_category_not_allowed", 主武器类别不符提示);
	if (!主武器允许子类.empty() && !包含(主武器允许子类, 武器.获取武器类别标识()))
		return 失败("main_weapon_subcategory_not_allowed", 主武器子类不符提示);
	return {};
}

操作结果 EquipNode::副武器是否允许(const OffhandWeaponResource& 副手) const {
	if (副手.需要主武器大类.empty() || 主武器允许大类.empty() || 包含(主武器允许大类, 副手.需要主武器大类)) return {};
	return 失败("offhand_category_not_allowed", 副武器类别不符提示);
}

bool EquipNode::适合(const EquipmentResource& 装备) const {
	// A hero can't wear two relics of the same kind, whatever the slot.
	auto 圣遗物 = dynamic_cast<const RelicResource*>(&装备);
	if (圣遗物 && 已佩戴(槽位名列表.size(), *圣遗物)) return false;
	auto 槽 = 槽位号(装备.获取装备槽位名());
	return 槽 && 检查(*槽, 装备);
}

操作结果 EquipNode::检查(std::size_t 槽, const 物品定义& 物品) const {
	auto 结果 = 检查类别(槽, 物品);
	auto 圣遗物 = dynamic_cast<const RelicResource*>(&物品);
	return 结果 && 圣遗物 ? 检查圣遗物(槽, *圣遗物) : 结果;
}

操作结果 EquipNode::检查类别(std::size_t 槽, const 物品定义& 物品) const {
	if (!物品.class_info().is(槽位规则表[槽].类())) return 失败("invalid_equipment_type");
	if (槽 == 主武器槽) return 主武器是否允许(static_cast<const MainWeaponResource&>(物品));
	if (槽 == 副武器槽) return 副武器是否允许(static_cast<const OffhandWeaponResource&>(物品));
	return {};
}

操作结果 EquipNode::检查圣遗物(std::size_t 槽, const RelicResource& 圣遗物) const {
	auto 英雄 = dynamic_cast<主角色*>(获取持有者());
	bool 专属 = !圣遗物.专属职业标识.empty();
	if (专属 && (!英雄 || 英雄->获取存档角色标识() != 圣遗物.专属职业标识)) return 失败("role_locked_relic");
	return 已佩戴(槽, 圣遗物) ? 失败("duplicate_relic") : 操作结果();
}

bool EquipNode::已佩戴(std::size_t 除外槽, const RelicResource& 圣遗物) const {
	for (std::size_t 槽 = 首个圣遗物槽; 槽 < _槽位.size(); 槽++) {
		auto 另一个 = _槽位[槽].装备.as<RelicResource>();
		if (槽 != 除外槽 && 计入(槽) && 另一个 && 另一个->获取唯一标识() == 圣遗物.获取唯一标识()) return true;
	}
	return false;
}

// --- Putting on and taking off

操作结果 EquipNode::设置装备资源(Id 槽位名, const Res<物品定义>& 新装备) {
	auto 槽 = 槽位号(槽位名);
	if (!槽) return 失败("invalid_slot");
	if (新装备) {
		auto 结果 = 检查(*槽, *新装备);
		if (!结果.message.empty()) 提醒玩家(*this, 结果.message);
		if (!结果) return 结果;
		发现(*新装备);
	}
	_槽位[*槽].装备 = 自有实例(新装备.as<EquipmentResource>());
	刷新全部装备();
	return {};
}

void EquipNode::刷新全部装备() {
	装备特效::各槽位 生效的;
	for (std::size_t 槽 = 0; 槽 < _槽位.size(); 槽++) {
		_槽位[槽].触发类型 = {};
		if (计入(槽)) 生效的[槽] = _槽位[槽].装备;
	}
	_特效.更新(生效的);
	重新挂载来源型状态();
	刷新装备属性();
	刷新装备显示();
	装备已刷新();
}

void EquipNode::重新挂载来源型状态() {
	_特效.逐个([this](auto& 特效) { 特效.同步套装状态(*this); });
}

void EquipNode::发现(const 物品定义& 物品) const {
	if (auto 图鉴 = singleton<物品图鉴>(*this)) 图鉴->发现物品(物品);
}

void EquipNode::发现全部装备() const {
	for (auto& 槽位 : _槽位)
		if (槽位.装备) 发现(*槽位.装备);
}

// --- Stats

void EquipNode::记录当前属性为基础属性() {
	if (auto 属性 = 获取属性节点()) _属性.记录基础(*属性);
}

void EquipNode::刷新装备属性() {
	auto 属性 = 获取属性节点();
	if (!属性) return;
	_属性.写入(*属性, *this, _特效);
	if (auto 本局 = singleton<GlobalData>(*this))
		属性->最大血量 = std::max(属性->最大血量 - double(本局->获取全员最大生命诅咒扣减()), 1.0);
	属性->最大血量 += 属性->获取最大血量加成();
	属性->同步属性range();
}

// Computes the hero's stats again and fills the health. The stats were first computed when the curse of the previous
// run still lowered the maximum health.
void EquipNode::重置本局() {
	刷新装备属性();
	if (auto 属性 = 获取属性节点()) {
		属性->血量 = 属性->最大血量;
		属性->同步属性range();
	}
}

void EquipNode::设置等级基础属性(std::span<const std::pair<Id, double>> 属性表, bool 初始化当前资源) {
	auto 属性 = 获取属性节点();
	if (!属性 || 属性表.empty()) return;
	属性->换上等级属性(初始化当前资源, [&] {
		for (auto& [属性名, 数值] : 属性表) _属性.设置基础(属性名, 数值);
		刷新装备属性();
	});
	装备已刷新();
}

void EquipNode::增加消耗品成长(Id 属性名, double 增量) {
	auto 序号 = 装备属性::序号(属性名);
	if (!序号 || 增量 == 0) return;
	_属性.成长.消耗品[*序号] += 增量;
	刷新装备属性();
	装备已刷新();
}

void EquipNode::增加套装成长属性(Id 来源标识, Id 属性名, double 增量) {
	auto 序号 = 装备属性::序号(属性名);
	if (来源标识.empty() || !序号 || 增量 == 0) return;
	_属性.成长.套装[来源标识][*序号] += 增量;
	刷新装备属性();
}

void EquipNode::移除套装成长属性来源(Id 来源标识) {
	if (_属性.成长.套装.erase(来源标识)) 刷新装备属性();
}

// --- Nodes that show the pieces on the hero

Node* EquipNode::获取槽位实例节点(Id 槽位名) const {
	auto 槽 = 槽位号(槽位名);
	return 槽 ? _槽位[*槽].外观.alive() : nullptr;
}

void EquipNode::刷新装备显示() {
	if (!自动挂载装备节点) return;
	bool 有变化 = false;
	for (std::size_t 槽 = 0; 槽 < _槽位.size(); 槽++)
		if (auto 路径 = 槽位规则表[槽].挂点路径)
			if (Node* 挂点 = find(this->*路径)) 有变化 |= 更换外观(_槽位[槽], *挂点, 槽 != 主武器槽);
	if (有变化) defer([this] { 武器置前(); });
}

// Keeps the node of a piece that the hero still wears. Replacing it would interrupt an animation, such as the swing of
// the sword when only the helmet changes.
bool EquipNode::更换外观(槽位& 槽, Node& 挂点, bool 代替原有) {
	auto 原来的 = 槽.外观.alive();
	if (槽.外观所属 == 槽.装备 && (槽.外观.empty() || (原来的 && 原来的->parent() == &挂点))) return false;
	if (原来的) 原来的->free_now();
	auto 新的 = 槽.装备 ? 槽.装备->创建对应节点() : nullptr;
	if (代替原有)
		for (Node* 原有 : 挂点.children())
			if (auto 衣物 = dynamic_cast<CanvasNode*>(原有)) 衣物->set_visible(!新的);
	槽.外观 = 新的 ? &挂点.add(std::move(新的)) : nullptr;
	槽.外观所属 = 槽.装备;
	return true;
}

// Draws the main weapon above all other pieces, and the off-hand above the main weapon.
void EquipNode::武器置前() {
	for (auto 槽 : {主武器槽, 副武器槽}) {
		auto 外观 = dynamic_cast<CanvasNode*>(_槽位[槽].外观.alive());
		if (!外观) continue;
		外观->z = 0;
		外观->z_relative = true;
		Node* 置前 = 槽 == 主武器槽 ? 外观 : 外观->parent();
		置前->move_to(-1);
	}
}
