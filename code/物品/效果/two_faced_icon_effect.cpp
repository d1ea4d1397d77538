#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/在场.h"
#include "code/物品/equip_node.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/system/random.h"

namespace {
// Whether the hero has drawn the holy face in this fight. The hero stores this, not the relic: otherwise the player
// could take the relic off and on to draw another face.
constexpr Key<bool> 抽到圣面{"双面圣像_抽到圣面"};
constexpr Key<int> 所属事件{"双面圣像_所属事件"};

// In each fight the wearer has the status of a holy or a demonic face. The status ends with the fight or with the
// wearer's death.
class TwoFacedIconEffect : public EquipmentEffectResource {
	Res<StatusData> 圣面状态, 魔面状态, 双重面像状态;
	Id 固定面相;               // "holy" or "demon"; empty: one of them is drawn in each fight
	bool 使用双重面像 = false; // true: the wearer has both faces in each fight

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "icon_fixed_holy")
			固定面相 = "holy";
		else if (重铸标识 == "icon_fixed_demon")
			固定面相 = "demon";
		else if (重铸标识 == "icon_dual_faces")
			使用双重面像 = true;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		auto 事件系统 = singleton<Event_system>(装备组件);
		if (!事件系统) return;
		事件系统->事件开始.connect(*this, &TwoFacedIconEffect::遭遇开始, Ref(装备组件));
		事件系统->事件完成.connect(*this, &TwoFacedIconEffect::遭遇完成, Ref(装备组件));
		if (auto 事件 = 事件系统->获取当前事件资源()) 遭遇开始(*事件, 装备组件);
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		ConnectionBase::end_all(*this);
		取下面相(装备组件);
	}

	void 遭遇开始(const EncounterEventResource& 事件, Ref<EquipNode> 装备组件) {
		auto 英雄 = 装备组件->获取持有者();
		auto 状态管理 = 装备组件->find<StatusController>("../StatusController");
		if (事件.事件类型 != EventType::ENEMY || !状态管理 || !仍存活(英雄)) return;
		取下面相(*装备组件);
		if (状态管理->添加状态(选择面相(*英雄))) 报告圣遗物实际触发(*装备组件, "遭遇面相");
	}
	void 遭遇完成(const EncounterEventResource& 事件, Ref<EquipNode> 装备组件) {
		if (事件.事件类型 == EventType::ENEMY) 取下面相(*装备组件);
	}
	void 取下面相(EquipNode& 装备组件) const {
		auto 状态管理 = 装备组件.find<StatusController>("../StatusController");
		for (auto& 状态 : {圣面状态, 魔面状态, 双重面像状态})
			if (状态管理 && 状态) 状态管理->移除状态(状态->状态标识, "relic_face_removed");
	}

	const Res<StatusData>& 选择面相(Node& 英雄) const {
		if (使用双重面像) return 双重面像状态;
		if (固定面相 == "holy") return 圣面状态;
		if (固定面相 == "demon") return 魔面状态;
		auto& 记得 = 英雄.store();
		const int 这场 = singleton<Event_system>(英雄)->获取当前事件运行序号();
		if (记得.get(所属事件) != 这场) {
			记得.set(所属事件, 这场);
			记得.set(抽到圣面, 英雄.tree()->random().chance(0.5));
		}
		return 记得.get(抽到圣面) ? 圣面状态 : 魔面状态;
	}

	FIELDS(TwoFacedIconEffect, EquipmentEffectResource, 圣面状态, 魔面状态, 双重面像状态, 固定面相, 使用双重面像)
};

DEFINE_FIELDS(TwoFacedIconEffect)
}
