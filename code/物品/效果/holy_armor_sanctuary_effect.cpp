#include "code/save_system/长期档案.h"
#include "code/战斗/stats.h"
#include "code/战斗/圣域.h"
#include "code/物品/equip_node.h"
#include "engine/time/timer.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
// When the wearer has lost most of the health, holy ground appears and heals the wearer in several steps. Then the
// armour has a long cool-down.
class HolyArmorSanctuaryEffect : public EquipmentEffectResource {
public:
	double 触发血量比例 = 0.3;
	double 单次恢复最大生命比例 = 0.1;
	double 恢复间隔 = 3;
	int 总恢复次数 = 3;
	double 触发冷却时间 = 90; // cool-down in seconds
	Res<PackedScene> 圣域特效场景;
	Vec2 圣域特效偏移{0, -18};

private:
	void 装备时生效(EquipNode& 装备组件) override;
	void 卸下时失效(EquipNode&) override {
		if (auto 运行节点 = std::exchange(_运行节点, {}).alive()) 运行节点->free_later();
	}
	Ref<Node> _运行节点;

	FIELDS(HolyArmorSanctuaryEffect, EquipmentEffectResource, 触发血量比例, 单次恢复最大生命比例, 恢复间隔, 总恢复次数,
	       触发冷却时间, 圣域特效场景, 圣域特效偏移)
};
DEFINE_FIELDS(HolyArmorSanctuaryEffect, field_range("触发血量比例", 0.01, 1), field_range("单次恢复最大生命比例", 0, 1),
              field_range("恢复间隔", 0.05, 30), field_range("总恢复次数", 1, 20),
              field_range("触发冷却时间", 0.05, 999))

// Watches the wearer's health until the wearer dies or takes the armour off. A child of the wearer's `EquipNode`.
class HolyArmorSanctuaryRuntime : public Node {
public:
	HolyArmorSanctuaryRuntime(const HolyArmorSanctuaryEffect& 效果, EquipNode& 装备组件, Node2D& 持有者, Stats& 属性)
	    : _效果(效果), _装备组件(装备组件), _持有者(持有者), _属性(属性) {}

private:
	void ready() override;
	// Checks the health once, in the next step, after all other changes. While a saved run is being loaded it waits,
	// because the hero's health isn't restored yet.
	void fixed(double) override {
		if (auto 档案 = singleton<长期档案>(*this); 档案 && 档案->正在恢复本局()) return;
		set_fixed_enabled(false);
		尝试触发圣域();
	}
	void exit() override { _圣域.结束(true); }

	void 尝试触发圣域();
	void 执行单次恢复();

	const HolyArmorSanctuaryEffect& _效果; // outlives this node, because it frees the node in 卸下时失效
	EquipNode& _装备组件;
	Node2D& _持有者;
	Stats& _属性;
	Ref<Timer> _恢复计时器, _冷却计时器;
	圣域 _圣域;
	bool _已报告 = false;
};

void HolyArmorSanctuaryRuntime::ready() {
	auto 计时器 = [this](Node& 归属, Id 名称, auto 到时) {
		auto 原有 = 归属.child<Timer>(名称);
		auto& 这个 = 原有 ? *原有 : 归属.make_child<Timer>(名称);
		这个.fixed_time = true;
		这个.timeout.connect(*this, 到时);
		return Ref(这个);
	};
	_恢复计时器 = 计时器(*this, "圣域恢复计时器", &HolyArmorSanctuaryRuntime::执行单次恢复);
	// The timer is a child of the `EquipNode`, so that the cool-down continues while the armour is off. Otherwise,
	// taking the armour off and on would reset it.
	_冷却计时器 = 计时器(_装备组件, "圣域冷却计时器", &HolyArmorSanctuaryRuntime::尝试触发圣域);
	_冷却计时器->once = true;
	_属性.血量变化.connect(*this, &HolyArmorSanctuaryRuntime::尝试触发圣域);
	// The hero may still fall in this step, so check the health in the next step
	_属性.致命一击被保留.connect(*this, [this] { set_fixed_enabled(true); });
	_属性.死亡.connect(*this, [this] { free_later(); });
}

void HolyArmorSanctuaryRuntime::尝试触发圣域() {
	if (freeing() || fixed_enabled() || _圣域.进行中() || _冷却计时器->running() || !_属性.是否存活()) return;
	if (_属性.血量 >= _属性.最大血量 * _效果.触发血量比例) return;
	_冷却计时器->start(_效果.触发冷却时间);
	_已报告 = false;
	_圣域.展开(_持有者, _恢复计时器.get(),
	           {_效果.单次恢复最大生命比例, _效果.恢复间隔, _效果.总恢复次数, _效果.圣域特效场景, _效果.圣域特效偏移});
	执行单次恢复();
}

void HolyArmorSanctuaryRuntime::执行单次恢复() {
	if (_圣域.恢复一次() <= 0 || freeing() || std::exchange(_已报告, true)) return;
	_效果.报告装备实际触发(_装备组件, "低血圣域");
}

void HolyArmorSanctuaryEffect::装备时生效(EquipNode& 装备组件) {
	卸下时失效(装备组件);
	Node2D* 持有者 = 装备组件.获取持有者();
	Stats* 属性 = 装备组件.获取属性节点();
	if (!持有者 || !属性) return;
	auto 新的 = std::make_unique<HolyArmorSanctuaryRuntime>(*this, 装备组件, *持有者, *属性);
	新的->set_name("神圣铠甲圣域运行节点");
	_运行节点 = 装备组件.add(std::move(新的));
}
}
