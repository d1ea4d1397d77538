#include "code/战场/battle_screen.h"
#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/save_system/角色解锁情况.h"
#include "code/战斗/角色标识.h"
#include "engine/system/log.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(BattleScreen)

namespace {
constexpr Id 游侠节点名 = "游侠1";
}

void BattleScreen::ready() {
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->进入战斗场景();
	生成本局游侠();
}

void BattleScreen::exit() {
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->退出战斗场景();
}

Node* BattleScreen::获取主视口窗() {
	if (!_主视口窗.alive()) _主视口窗 = find(主视口窗路径);
	return _主视口窗.alive();
}

Node2D* BattleScreen::获取主角色() {
	if (!_主角色.alive()) _主角色 = find<Node2D>(主角色路径);
	return _主角色.alive();
}

// --- The ranger

std::vector<Id> BattleScreen::获取本次出战角色() const {
	auto 存档 = singleton<SaveManager>(*this);
	Id 模式 = 存档 ? 存档->获取本次进入模式() : Id();
	if (模式 == 进入模式::新局) return 存档->获取新局准备数据().deployment_character_ids;
	std::vector<Id> 标识列表;
	if (模式 != 进入模式::恢复) return 标识列表;
	if (auto 角色列表 = 存档->获取待恢复快照()["characters"].as_list())
		for (auto& 角色 : *角色列表) 标识列表.push_back(Id(角色.get("character_id", "")));
	return 标识列表;
}

bool BattleScreen::新局游侠资格有效() const {
	auto 解锁 = singleton<角色解锁情况>(*this);
	if (!解锁)
		log_warning("[BattleScreen] PlayerData不可用，已拒绝生成游侠。");
	else if (!解锁->是否角色已解锁(角色标识::游侠))
		log_warning("[BattleScreen] 游侠尚未永久解锁，已拒绝生成。");
	else
		return true;
	return false;
}

void BattleScreen::生成本局游侠() {
	auto 出战角色 = 获取本次出战角色();
	if (std::ranges::find(出战角色, 角色标识::游侠) == 出战角色.end()) return;
	// A saved run keeps its ranger; only a new run requires that she is unlocked.
	if (singleton<SaveManager>(*this)->获取本次进入模式() == 进入模式::新局 && !新局游侠资格有效()) return;
	if (!角色父节点 || !战士角色) return log_warning("[BattleScreen] 队伍生成节点未绑定，无法生成游侠。");
	if (!游侠角色场景) return log_warning("[BattleScreen] 游侠角色场景缺失，存档恢复将由BattleSaveBridge拒绝。");
	if (角色父节点->child(游侠节点名)) return;
	auto 游侠 = 游侠角色场景->make<Node2D>();
	if (!游侠) return;
	游侠->set_name(游侠节点名);
	游侠->set_position(战士角色->position() + 游侠生成偏移);
	游侠->set_scale(战士角色->scale());
	角色父节点->add(std::move(游侠));
}
