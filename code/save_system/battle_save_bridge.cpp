#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/save_system/本局存档参与者.h"
#include "code/save_system/本局载荷.h"
#include "code/事件系统/event_system.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战场/战斗场景.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/掉落/战场掉落.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(BattleSaveBridge)

namespace {
// A section of the checkpoint. Some sections exist once: `寻找` finds the node that owns the section. Other sections
// exist once for each hero: `寻找` is null, and the hero's child named `组件` owns the section.
struct 存档段 {
	const char* 键;
	本局存档参与者* (*寻找)(const Node&);
	Id 组件;
	void (*导入后)(const 主角色&) = nullptr;
};
template <class 类> 本局存档参与者* 全局(const Node& 桥) { return singleton<类>(桥); }
Node* 主视口窗(const Node& 桥) {
	auto 场景 = 桥.ancestor<战斗场景>();
	return 场景 ? 场景->获取主视口窗() : nullptr;
}
本局存档参与者* 寻找背包(const Node& 桥) { return 背包::查找(*桥.tree()); }
本局存档参与者* 升级请求(const Node& 桥) {
	auto 界面 = 主视口窗(桥);
	return 界面 ? 界面->child<本局存档参与者>("升级请求") : nullptr;
}
// Updates the hero's passive skills. Some depend on his health, which has just been restored.
void 更新被动(const 主角色& 角色) {
	if (auto 技能 = 角色.child<SkillCaster>("SkillCaster")) 技能->被动组->同步();
}
本局存档参与者* 寻找战场掉落(const Node& 桥) { return 桥.parent()->child<战场掉落>("战场掉落"); }

// All sections of a checkpoint, in the order in which they are restored. Statuses come before equipment and skills,
// which add their own statuses when they are restored. Health ("resources") comes after everything that sets its
// maximum.
constexpr 存档段 存档段表[] = {
    {"event_system", 全局<Event_system>, {}},
    {"global_data", 全局<GlobalData>, {}},
    {"item_dictionary", 全局<ItemDic>, {}},
    {"global_stats", 全局<Global_stats>, {}},
    {"level", nullptr, "Level_node"},
    {"statuses", nullptr, "StatusController"},
    {"equipment", nullptr, "Equip_node"},
    {"inventory", 寻找背包, {}},
    {"miracles", 全局<MiracleController>, {}},
    {"skills", nullptr, "SkillCaster"},
    {"core", nullptr, "CoreController"},
    {"resources", nullptr, "Stats", 更新被动},
    {"battle_ui", 升级请求, {}},
    {"dropped", 寻找战场掉落, {}},
};

本局存档结果 角色失败(Id 原因, Id 角色标识) {
	auto 结果 = 失败<本局存档结果>(原因);
	结果.character_id = 角色标识;
	return 结果;
}

// The saved heroes by their ids. They must be the same as those in the scene.
using 角色存档表 = std::map<Id, const Value*>;
本局存档结果 读出角色存档(const Value& 快照, std::span<主角色* const> 角色列表, 角色存档表& 存档表) {
	auto 存档列表 = 快照["characters"].as_list();
	if (!存档列表 || 存档列表->empty() || 存档列表->size() > 角色标识::全部.size())
		return 失败<本局存档结果>("invalid_character_list");
	for (auto& 存档 : *存档列表) {
		if (!存档.as_dict()) return 失败<本局存档结果>("invalid_character_entry");
		Id 标识(存档.get("character_id", ""));
		if (标识.empty() || !存档表.emplace(标识, &存档).second) return 角色失败("invalid_character_id", 标识);
		if (std::ranges::find(角色标识::全部, 标识) == 角色标识::全部.end())
			return 角色失败("unknown_character_id", 标识);
	}
	if (!存档表.contains(角色标识::战士)) return 角色失败("missing_required_character", 角色标识::战士);

	std::set<Id> 场上;
	for (auto 角色 : 角色列表) {
		Id 标识 = 角色->获取存档角色标识();
		if (!场上.insert(标识).second) return 角色失败("duplicate_character_instance", 标识);
		if (!存档表.contains(标识)) return 角色失败("missing_character_save", 标识);
	}
	for (auto& [标识, 存档] : 存档表)
		if (!场上.contains(标识)) return 角色失败("missing_character_instance", 标识);
	return {};
}
}

void BattleSaveBridge::enter() {
	if (auto 事件系统 = singleton<Event_system>(*this))
		事件系统->事件检查点就绪.connect(*this, &BattleSaveBridge::on事件检查点就绪);
	defer([this] { start(初始化正式本局()); }); // waits until the whole party is there
}

Task<> BattleSaveBridge::初始化正式本局() {
	auto 存档 = singleton<SaveManager>(*this);
	auto 事件系统 = singleton<Event_system>(*this);
	if (!存档 && !事件系统) co_return; // the scene runs alone, without the rest of the game
	auto 是当前场景 = [this] {
		auto 场景 = dynamic_cast<战斗场景*>(tree()->current_scene());
		return 场景 && 场景 == ancestor<战斗场景>();
	};
	if (!是当前场景()) {
		if (!co_await next_frame()) co_return;
		if (!是当前场景()) co_return 恢复失败("battle_scene_not_current", "战场没能打开");
	}
	if (!存档 || !事件系统) {
		log_warning("[BattleSaveBridge] 恢复初始化缺少 SaveManager 或 Event_system，终止本局恢复。");
		co_return 恢复失败("missing_restore_dependencies", "游戏不完整");
	}
	// Tell the events and the statistics about the new scene, so that they reset what is left of the last run.
	事件系统->_sync_scene_context();
	if (auto 统计 = singleton<Global_stats>(*this)) 统计->_sync_scene_context();

	Id 模式 = 存档->获取本次进入模式();
	if (模式 == 进入模式::新局) co_return 开始新本局();
	if (模式 == 进入模式::恢复) {
		co_await 恢复本局();
		co_return;
	}
	log_warning("[BattleSaveBridge] 未知战斗进入模式：%s，终止本局初始化。", 模式.c_str());
	恢复失败("invalid_battle_entry_mode", "没有准备好的冒险");
}

// --- A new run

void BattleSaveBridge::开始新本局() {
	auto& 存档 = *singleton<SaveManager>(*this);
	auto& 事件系统 = *singleton<Event_system>(*this);
	记录出战角色();
	if (!事件系统.重新生成本局事件序列()) return 恢复失败("event_sequence_generation_failed", "没有找到可走的路线");
	if (auto 结果 = 发放永久成长开局物品(); !结果) return 恢复失败(结果.reason, 结果.message);
	if (!写入(导出本局存档())) return 恢复失败("initial_checkpoint_failed", "进度无法保存，请检查存储空间");
	存档.标记首次探索已开始();
	存档.确认恢复完成(true);
	if (auto 任务 = singleton<每日任务进度>(*this)) 任务->记录每日任务挑战();
	事件系统.完成存档恢复门闩(true);
}

操作结果 BattleSaveBridge::发放永久成长开局物品() const {
	auto 商店 = singleton<永久商店>(*this);
	if (!商店) return 失败("missing_player_data", "找不到玩家档案");
	auto 物品列表 = 商店->获取新本局初始物品();
	if (物品列表.empty()) return {};
	auto 包 = 背包::查找(*tree());
	if (!包) return 失败("missing_inventory_panel", "找不到背包");
	for (auto& 初始 : 物品列表) {
		if (!初始.item || 初始.quantity <= 0) return 失败("invalid_initial_item_entry", "开局物品有误");
		if (!包->尝试添加物品(初始.item, 初始.quantity))
			return 失败("initial_inventory_full", "背包装不下全部开局物品");
	}
	return {};
}

// --- A saved run

Task<> BattleSaveBridge::恢复本局() {
	constexpr const char* 已损坏 = "保存的进度已损坏";
	Value 快照 = _检查点 = singleton<SaveManager>(*this)->获取待恢复快照();
	if (auto 结果 = 验证本局存档(快照); !结果) {
		log_warning("[BattleSaveBridge] 存档预检失败：%s %s %s", 结果.reason.c_str(), 结果.段.c_str(),
		            结果.character_id.c_str());
		co_return 恢复失败(结果.reason.empty() ? "restore_validation_failed" : 结果.reason, 已损坏);
	}
	if (auto 结果 = co_await 导入本局存档(std::move(快照)); !结果) {
		log_warning("[BattleSaveBridge] 存档导入失败：%s %s %s", 结果.reason.c_str(), 结果.段.c_str(),
		            结果.character_id.c_str());
		co_return 恢复失败(结果.reason.empty() ? "restore_apply_failed" : 结果.reason, 已损坏);
	}
	if (auto 玩家 = singleton<PlayerData>(*this)) {
		const auto 已用 = 玩家->获取已用刷新次数();
		const auto 当时 = _检查点.get("refreshes_spent", 已用); // older checkpoints lack it
		if (!玩家->退还刷新(当时)) _未退还刷新 = 已用 - 当时;
	}
	singleton<SaveManager>(*this)->确认恢复完成(true);
	singleton<Event_system>(*this)->完成存档恢复门闩(true);
	处理恢复后暂停核对();
}

void BattleSaveBridge::处理恢复后暂停核对() {
	if (!singleton<SaveManager>(*this)->消费恢复后需暂停核对()) return;
	auto 界面 = 主视口窗(*this);
	// The notice keeps the game paused until the player closes it. If no notice can be shown, the battle's window keeps
	// the game paused, as if the player had pressed pause.
	Node* 暂停者 = 界面 ? 界面 : this;
	if (!读取存档提示场景)
		log_warning("[BattleSaveBridge] 未绑定「读取存档提示场景」，本局已暂停但没有提示界面。");
	else if (!界面)
		log_warning("[BattleSaveBridge] 未绑定「主视口窗」，无法挂载读取存档提示界面。");
	else
		暂停者 = &界面->add(读取存档提示场景->make());
	tree()->hold_pause(*暂停者);
}

void BattleSaveBridge::恢复失败(Id 原因, const std::string& 说明) {
	log_warning("[BattleSaveBridge] 恢复流程终止：%s", 原因.c_str());
	if (auto 事件系统 = singleton<Event_system>(*this)) 事件系统->完成存档恢复门闩(false);
	if (auto 存档 = singleton<SaveManager>(*this)) 存档->确认恢复完成(false);
	auto game = singleton<Game>(*this);
	// This node leaves the tree together with its scene. So `Game` shows the message, once the next scene is there.
	if (tree()->change_scene(返回主菜单场景路径) != SceneError::None)
		log_error("[BattleSaveBridge] 无法返回 %s", 返回主菜单场景路径.c_str());
	if (game) game->defer([game, 说明] { game->消息提醒("冒险没能开始：" + 说明); });
}

// --- The checkpoint

std::vector<主角色*> BattleSaveBridge::获取存档角色列表() const {
	auto 列表 = 全队(*tree()).列表();
	std::ranges::sort(列表, {}, &主角色::获取存档角色标识);
	return 列表;
}

void BattleSaveBridge::记录出战角色() const {
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录) return;
	std::vector<Id> 标识列表;
	for (auto 角色 : 获取存档角色列表()) 标识列表.push_back(角色->获取存档角色标识());
	目录->设置本局出战角色(std::move(标识列表));
}

Value BattleSaveBridge::导出本局存档() const {
	auto 角色列表 = 获取存档角色列表();
	Value::Dict 快照{{"save_version", 当前本局存档版本}};
	std::vector<Value::Dict> 角色存档;
	for (auto 角色 : 角色列表) 角色存档.push_back({{"character_id", 角色->获取存档角色标识()}});
	auto 导出 = [](const 本局存档参与者* 参与者) { return 参与者 ? 参与者->导出本局存档() : Value(Value::Dict()); };
	for (auto& 段 : 存档段表) {
		if (段.寻找) 快照.set(段.键, 导出(段.寻找(*this)));
		for (std::size_t i = 0; !段.寻找 && i < 角色列表.size(); i++)
			角色存档[i].set(段.键, 导出(角色列表[i]->child<本局存档参与者>(段.组件)));
	}
	快照.set("characters", Value::List(角色存档.begin(), 角色存档.end()));
	if (auto 玩家 = singleton<PlayerData>(*this)) 快照.set("refreshes_spent", 玩家->获取已用刷新次数() - _未退还刷新);
	return 快照;
}

本局存档结果 BattleSaveBridge::处理各段(const Value& 快照, 处理 方式) const {
	auto 角色列表 = 获取存档角色列表();
	角色存档表 角色存档;
	if (auto 结果 = 读出角色存档(快照, 角色列表, 角色存档); !结果) return 结果;

	auto 处理一段 = [&](const 存档段& 段, 本局存档参与者* 参与者, const Value& 内容, Id 角色标识 = {}) {
		操作结果 结果 = !参与者              ? 失败("missing_save_participant")
		                : 方式 == 处理::验证 ? 参与者->验证本局存档(内容)
		                                     : 参与者->导入本局存档(内容);
		return 本局存档结果{结果, 段.键, 角色标识};
	};
	for (auto& 段 : 存档段表) {
		if (段.寻找) {
			if (auto 结果 = 处理一段(段, 段.寻找(*this), 快照[段.键]); !结果) return 结果;
			continue;
		}
		for (auto 角色 : 角色列表) {
			Id 标识 = 角色->获取存档角色标识();
			auto 结果 = 处理一段(段, 角色->child<本局存档参与者>(段.组件), (*角色存档[标识])[段.键], 标识);
			if (!结果) return 结果;
			if (方式 == 处理::导入 && 段.导入后) 段.导入后(*角色);
		}
	}
	return {};
}

本局存档结果 BattleSaveBridge::验证本局存档(const Value& 快照) const { return 处理各段(快照, 处理::验证); }

Task<本局存档结果> BattleSaveBridge::导入本局存档(Value 快照) {
	if (auto 结果 = 验证本局存档(快照); !结果) co_return 结果;
	for (auto 角色 : 获取存档角色列表()) 角色->准备从事件检查点恢复();
	if (auto 结果 = 处理各段(快照, 处理::导入); !结果) co_return 结果;
	记录出战角色();
	if (auto 统计 = singleton<Global_stats>(*this)) 统计->本局开始();
	if (!co_await next_frame()) co_return 失败<本局存档结果>("scene_left");
	co_return {};
}

// --- Writing a checkpoint

检查点结果 BattleSaveBridge::写入(Value 快照) {
	auto 存档 = singleton<SaveManager>(*this);
	auto 结果 = 存档 ? 存档->写入本局检查点(快照) : 失败<检查点结果>("missing_save_manager");
	if (结果) _检查点 = std::move(快照);
	return 结果;
}

操作结果 BattleSaveBridge::保存当前进度() { return 写入(导出本局存档()); }
操作结果 BattleSaveBridge::保存复活() { return 写入(导出复活存档()); }

Value BattleSaveBridge::导出复活存档() const {
	auto 事件系统 = singleton<Event_system>(*this);
	auto 统计 = singleton<Global_stats>(*this);
	if (!事件系统 || !事件系统->获取当前事件资源() || !统计 || !_检查点.as_dict()) return 导出本局存档();
	Value 快照 = _检查点;
	auto& 统计段 = (*快照.as_dict())["global_stats"];
	if (!统计段.as_dict()) 统计段 = Value::Dict();
	统计->写入复活次数(统计段);
	for (auto& 角色存档 : *(*快照.as_dict())["characters"].as_list())
		if (auto 角色 = 主角色::查找(*tree(), Id(角色存档.get("character_id", ""))); 角色 && 角色->属性节点)
			角色存档.as_dict()->set("resources", 角色->属性节点->导出本局存档());
	return 快照;
}

void BattleSaveBridge::on事件检查点就绪(const 事件检查点& 检查点) {
	if (检查点.event_context.is_debug) return;
	// If a listener asks for another checkpoint while one is being written, the new one is written afterwards.
	if (_检查点写入中)
		_待补写检查点 = true;
	else
		写入安全检查点();
}

void BattleSaveBridge::写入安全检查点() {
	auto 存档 = singleton<SaveManager>(*this);
	if (!存档 || 存档->获取本次进入模式() != 进入模式::进行中) return; // the run may be over by now
	_检查点写入中 = true;
	for (auto 角色 : 获取存档角色列表())
		if (auto 技能 = 角色->child<SkillCaster>("SkillCaster")) 技能->准备存档();
	if (auto 结果 = 写入(导出本局存档())) {
		_已提醒未保存 = false;
		本局检查点已保存详情(结果.checkpoint_serial, _检查点);
	} else {
		log_warning("[BattleSaveBridge] 检查点写入失败。");
		// Tell the player only about the first of several failures in a row.
		if (!std::exchange(_已提醒未保存, true)) 提醒玩家(*this, "进度没存上，请检查存储空间");
	}
	_检查点写入中 = false;
	if (std::exchange(_待补写检查点, false)) defer([this] { 写入安全检查点(); });
}
