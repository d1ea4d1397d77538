/*
 * Turns the defence bonus on at most once, either as a status or as a named multiplier in Stats,
 * and takes it off before the node is deleted. Signals of the event system and the hero's death
 * drive both steps.
 */
#include "code/物品/iron_skin_potion_runner.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(IronSkinPotionRunner)

static constexpr Id 防御来源 = "铁皮药剂";

void IronSkinPotionRunner::ready() {
	if (auto 属性 = parent()->child<Stats>("Stats")) 属性->死亡.connect(*this, &IronSkinPotionRunner::停止);
	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return;
	进程->事件开始.connect(*this, &IronSkinPotionRunner::生效);
	// An event that ends before the effect has begun doesn't use up the potion.
	进程->事件完成.connect(*this, [this] {
		if (_已生效) 停止();
	});
	auto 事件 = 进程->获取当前事件资源();
	if (事件 && 事件->事件类型 == EventType::ENEMY) 生效();
}

void IronSkinPotionRunner::生效() {
	// After 停止 the node exists a little longer, so a late signal must not start the effect again.
	if (_已生效 || freeing()) return;
	_已生效 = true;
	auto 状态管理 = parent()->child<StatusController>("StatusController");
	if (状态管理 && 药剂状态)
		状态管理->添加状态(药剂状态, -1, this, {}, 防御倍率);
	else if (auto 属性 = parent()->child<Stats>("Stats"))
		属性->设置防御倍率来源(防御来源, 防御倍率);
}

void IronSkinPotionRunner::停止() {
	auto 状态管理 = parent()->child<StatusController>("StatusController");
	// Both forms are removed without checking which one was used.
	if (状态管理 && 药剂状态) 状态管理->移除状态(药剂状态->状态标识);
	if (auto 属性 = parent()->child<Stats>("Stats")) 属性->移除防御倍率来源(防御来源);
	free_later();
}
