#include "code/save_system/save_manager.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/新局上报.h"
#include "code/save_system/日期.h"
#include "code/save_system/本局存档参与者.h"
#include "code/save_system/本局结算.h"
#include "code/save_system/本局载荷.h"
#include "code/save_system/角色解锁情况.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SaveManager)

namespace {
constexpr Id 档案类型 = "profile", 本局类型 = "run";

// True if writing this change needn't wait for the disk. That is so if it contains only values that change in the
// middle of a fight, where the player would notice the wait.
bool 可稍后落盘(const 长期玩家数据改动& 改动) {
	长期玩家数据改动 战斗中;
	战斗中.圣女祈福冷却剩余秒数 = 改动.圣女祈福冷却剩余秒数;
	战斗中.每日任务 = 改动.每日任务;
	return 改动 == 战斗中;
}
}

void SaveManager::enter() {
	auto 对局文件 = [&](const std::string& 文件名) {
		auto 路径 = 存档目录 + "/" + 文件名;
		return std::make_unique<存档文件>(tree()->files(), 本局类型, 路径, 存档文件::换后缀(路径, ".tmp"));
	};
	auto 档案路径 = 存档目录 + "/" + 长期档案文件名;
	_长期档案文件 =
	    std::make_unique<存档文件>(tree()->files(), 档案类型, 档案路径, 档案路径 + ".tmp", 存档文件::损坏时::另存);
	_本局文件 = 对局文件(本局存档文件名);
	for (std::size_t i = 0; i < _槽位文件.size(); i++)
		_槽位文件[i] = 对局文件("run_slot_" + std::to_string(i + 1) + ".sav");
	读取长期档案();
	defer([this] { 连接本局结算(); }); // the statistics may enter the tree after this node
}

// --- Profile

void SaveManager::读取长期档案() {
	auto 读取 = _长期档案文件->读取();
	_档案 = 长期档案内容::读取(读取.记录.载荷, tree()->clock().unix_seconds());
	清理游玩日期(_档案.玩家.已游玩日期列表);
	if (_长期档案文件->待另存文件().empty()) return;
	if (!读取)
		_档案提醒 = "玩家档案无法读取，游戏从新档案开始。原文件已保留。";
	else if (读取.used_backup)
		_档案提醒 = "最近一次的玩家档案无法读取，已恢复到前一次。原文件已保留。";
	else
		_档案提醒 = "玩家档案的备份无法读取，进度没有丢失。原文件已保留。";
}

操作结果 SaveManager::写入长期档案(长期档案内容& 内容, Flush 落盘) {
	内容.整理();
	清理游玩日期(内容.玩家.已游玩日期列表);
	return _长期档案文件->写入({档案类型, 档案类型.str(), 0, tree()->clock().unix_seconds(), 内容.导出()}, 落盘);
}

操作结果 SaveManager::写入长期档案候选(长期档案内容 候选, Flush 落盘) {
	auto 结果 = 写入长期档案(候选, 落盘);
	if (!结果) return 结果;
	_档案 = std::move(候选);
	_档案未保存 = false;
	return {};
}

template <class 类型> 操作结果 SaveManager::改写(类型& 档案项, std::type_identity_t<类型> 值, Flush 落盘) {
	if (档案项 == 值 && !_档案未保存) return {};
	档案项 = std::move(值);
	_档案未保存 = true;
	if (_一并写入中) return {};
	auto 结果 = 写入长期档案(_档案, 落盘);
	_档案未保存 = !结果;
	return 结果;
}

操作结果 SaveManager::标记(bool 长期档案内容::*标记) { return 改写(_档案.*标记, true); }

void SaveManager::一并写入(const std::function<void()>& 改动) {
	_一并写入中 = true;
	改动();
	_一并写入中 = false;
	if (_档案未保存) _档案未保存 = !写入长期档案(_档案, Flush::Now);
}

操作结果 SaveManager::保存长期玩家数据(const 长期玩家数据改动& 改动) {
	if (Id 原因 = 不合规则(改动); !原因.empty()) return 失败(原因);
	auto 候选 = _档案;
	候选.应用(改动);
	if (_一并写入中 && 可稍后落盘(改动)) {
		_档案 = std::move(候选);
		_档案未保存 = true;
		return {};
	}
	auto 结果 = 写入长期档案候选(std::move(候选), 可稍后落盘(改动) ? Flush::Later : Flush::Now);
	if (结果 && 改动.已结算本局奖励标识) _本局存档摘要.reset();
	return 结果;
}

void SaveManager::清理游玩日期(std::vector<std::string>& 日期列表) const {
	std::set<std::string> 有效;
	for (auto& 文本 : 日期列表)
		if (auto 日期 = 规范日期(文本); 日期 && *日期 >= 游玩日期有效起始日) 有效.insert(*日期);
	日期列表.assign(有效.begin(), 有效.end());
}

操作结果 SaveManager::标记魔法栏提醒已展示() {
	auto 候选 = _档案;
	候选.魔法栏提醒已展示 = true;
	return 写入长期档案候选(std::move(候选), Flush::Later);
}

通关结果 SaveManager::记录本局通关() {
	_档案.最近通关对局 = _当前对局标识;
	return {改写(_档案.通关次数, _档案.通关次数 + 1, Flush::Now), _档案.通关次数};
}

bool SaveManager::是否已通关事件难度(Id 难度标识) const {
	return std::ranges::find(获取已通关事件难度标识(), 难度标识.text()) != 获取已通关事件难度标识().end();
}

bool SaveManager::难度是否已解锁(const EventDifficultyProfileData& 难度配置) const {
	auto 已通关 = [this](Id 难度标识) { return 是否已通关事件难度(难度标识); };
	if (!难度配置.营地可选 || (难度配置.通关后消失 && 已通关(难度配置.难度标识))) return false;
	return std::ranges::all_of(难度配置.需先通关, 已通关);
}

难度通关结果 SaveManager::标记事件难度已通关(Id 难度标识) {
	if (trimmed(难度标识.text()).empty()) return 失败<难度通关结果>("invalid_difficulty_id");
	bool 已通关 = 是否已通关事件难度(难度标识);
	auto 列表 = 获取已通关事件难度标识();
	if (!已通关) 列表.push_back(难度标识.str());
	return {改写(_档案.玩家.已通关难度标识, std::move(列表), Flush::Now), 已通关};
}

操作结果 SaveManager::保存长期图鉴发现标识(const std::vector<std::string>& 标识列表) {
	return 改写(_档案.图鉴发现标识, 去重文本(标识列表));
}

// --- The saved run

本局存档摘要 SaveManager::获取本局存档摘要() {
	if (_本局存档摘要) return *_本局存档摘要;
	auto 读取 = 读取可继续本局记录();
	if (!读取) return _本局存档摘要.emplace(失败<本局存档摘要>(读取));
	auto& 事件 = 读取.记录.载荷["event_system"];
	auto 序列 = 事件["sequence_paths"].as_list();
	本局存档摘要 摘要;
	摘要.run_id = 读取.记录.对局标识;
	摘要.checkpoint_serial = 读取.记录.检查点序号;
	摘要.saved_unix_time = 读取.记录.保存时间;
	摘要.difficulty_id = Id(事件.get("difficulty_id", ""));
	摘要.next_event_index = 事件.get("next_event_index", 0);
	摘要.event_count = 序列 ? std::int64_t(序列->size()) : 0;
	return _本局存档摘要.emplace(std::move(摘要));
}

// Gives the record's run an id if it has none, since it could neither be saved nor paid without one. The id is made
// from the record's own data. So the same record always gets the same id, and the run isn't paid twice.
static void 补上对局标识(存档记录& 记录) {
	if (trimmed(记录.对局标识).empty())
		记录.对局标识 = std::to_string(记录.保存时间) + "-" + std::to_string(记录.检查点序号);
}

存档文件::读取结果 SaveManager::读取可继续本局记录() {
	auto 读取 = _本局文件->读取();
	补上对局标识(读取.记录);
	if (!读取 || !本局标识已经结算(读取.记录.对局标识)) return 读取;
	// Set the summary before calling `删除本局存档`: that function sends a signal, and its listeners may ask for the
	// summary. Without this line they would read the file again if it could not be deleted.
	_本局存档摘要 = 失败<本局存档摘要>("run_already_settled");
	// Reset the state only if it belongs to this run: another run may be prepared or played by now.
	if (读取.记录.对局标识 == _当前对局标识) 进入({}, {}, 0);
	删除本局存档("settled_run_checkpoint");
	return 失败<存档文件::读取结果>("run_already_settled");
}

bool SaveManager::本局标识已经结算(const std::string& 对局标识) const {
	auto& 已结算 = _档案.玩家.已结算本局奖励标识;
	return std::ranges::binary_search(已结算, trimmed(对局标识));
}

清除结果 SaveManager::清除本局存档(Id 原因) {
	_本局存档摘要.reset();
	进入({}, {}, 0);
	return 删除本局存档(原因);
}

清除结果 SaveManager::删除本局存档(Id 原因) {
	清除结果 结果;
	if (auto 未删除 = _本局文件->清除(); !未删除.empty()) {
		log_error("[SaveManager] 本局存档无法删除：%s（%s）", 未删除.front().c_str(), 原因.c_str());
		结果 = 失败<清除结果>("delete_run_save_failed");
		结果.failed_paths = std::move(未删除);
	}
	本局存档变化(false);
	return 结果;
}

void SaveManager::连接本局结算() {
	auto 结算 = singleton<本局结算>(*this);
	if (!结算) return;
	结算->本局永久货币结算完成.connect(*this, [this] { 清除本局存档("run_rewards_settled"); });
	// If the run's rewards could not be paid, the checkpoint stays, so that the rewards aren't lost.
	结算->本局统计已结算.connect(*this, [this] {
		if (singleton<本局结算>(*this)->本局永久货币是否已结算成功()) 清除本局存档("run_finished");
	});
}

// --- Entering a battle

进入战斗结果 SaveManager::准备开始新本局(const EventDifficultyProfileData* 难度配置,
                                         const std::vector<Id>& 出战角色标识) {
	if (!难度配置 || 难度配置->path().empty()) return 失败<进入战斗结果>("invalid_difficulty_profile");
	if (auto 结果 = 校验新局出战角色(出战角色标识); !结果) return 失败<进入战斗结果>(结果);
	if (int(出战角色标识.size()) != 难度配置->出战人数) {
		auto 结果 = 失败<进入战斗结果>("difficulty_party_mismatch");
		结果.required_count = 难度配置->出战人数;
		return 结果;
	}
	进入(进入模式::新局, 生成对局标识(), 0);
	_新局准备数据 = {_当前对局标识, 难度配置->path(), 难度配置->难度标识, 出战角色标识};
	if (auto 上报 = singleton<新局上报>(*this)) 上报->上报新局开始();
	return {{}, _进入战斗模式, _当前对局标识};
}

操作结果 SaveManager::校验新局出战角色(const std::vector<Id>& 出战角色标识) const {
	if (出战角色标识.empty() || 出战角色标识.size() > 角色标识::全部.size()) return 失败("invalid_deployment");
	if (出战角色标识[0] != 角色标识::战士) return 失败("warrior_required");
	if (出战角色标识.size() == 1) return {};
	if (出战角色标识[1] != 角色标识::游侠) return 失败("invalid_deployment");
	auto 解锁情况 = singleton<角色解锁情况>(*this);
	if (!解锁情况) return 失败("missing_player_data");
	return 解锁情况->是否角色已解锁(角色标识::游侠) ? 操作结果() : 失败("character_locked");
}

// Makes an id for a new run from the time. It must not be the id of a settled run, or the new run's checkpoints would
// be deleted. The same id can come up again if a test uses a clock that always starts at the same time.
std::string SaveManager::生成对局标识() const {
	auto& 时钟 = tree()->clock();
	for (auto 微秒 = 时钟.microseconds();; 微秒++) {
		auto 标识 = std::to_string(时钟.unix_seconds()) + "-" + std::to_string(微秒 & 0x7FFFFFFF);
		if (!本局标识已经结算(标识)) return 标识;
	}
}

进入战斗结果 SaveManager::准备继续本局() {
	_本局存档摘要.reset(); // the file may have vanished, and then the camp must not offer it again
	return 准备恢复(读取可继续本局记录(), "无法读取本局存档", "本局存档版本无法迁移");
}

进入战斗结果 SaveManager::准备恢复(存档文件::读取结果 读取, const char* 读取失败信息, const char* 迁移失败信息) {
	if (!读取) return 恢复失败(读取.reason, 读取失败信息);
	auto& 记录 = 读取.记录;
	补上对局标识(记录);
	if (auto 结果 = 迁移本局载荷(记录.载荷); !结果) return 恢复失败(结果.reason, 迁移失败信息);
	if (auto 结果 = 校验待恢复队伍(记录.载荷); !结果) return 恢复失败(结果.reason, 结果.message);
	进入(进入模式::恢复, std::move(记录.对局标识), 记录.检查点序号);
	_待恢复载荷 = std::move(记录.载荷);
	return {{}, _进入战斗模式, _当前对局标识, _当前检查点序号};
}

进入战斗结果 SaveManager::恢复失败(Id 原因, const std::string& 信息) {
	本局存档读取失败(原因, 信息);
	return 失败<进入战斗结果>(原因, 信息);
}

void SaveManager::进入(Id 模式, std::string 对局标识, std::int64_t 检查点序号) {
	_进入战斗模式 = 模式;
	_当前对局标识 = std::move(对局标识);
	_当前检查点序号 = 检查点序号;
	_待恢复载荷 = {};
	_新局准备数据 = {};
}

// --- For the battle scene

bool SaveManager::是否等待战斗场景初始化() const {
	return _进入战斗模式 == 进入模式::新局 || _进入战斗模式 == 进入模式::恢复;
}

void SaveManager::确认恢复完成(bool 是否成功) {
	进入(是否成功 ? 进入模式::进行中 : Id(), _当前对局标识, _当前检查点序号);
	if (!是否成功) _恢复后需暂停核对 = false;
}

检查点结果 SaveManager::写入本局检查点(Value 快照) {
	if (_当前对局标识.empty()) return 失败<检查点结果>("missing_run_id");
	auto 下一事件索引 = 快照["event_system"].get("next_event_index", 0);
	auto 结果 = 写入本局记录(*_本局文件, _当前对局标识, std::move(快照));
	_本局存档摘要.reset();
	if (!结果) return 失败<检查点结果>(结果);
	auto 序号 = ++_当前检查点序号;
	本局检查点已写入(序号, 下一事件索引);
	本局存档变化(true);
	return {{}, 序号};
}

操作结果 SaveManager::写入本局记录(存档文件& 文件, std::string 对局标识, Value 快照) {
	// A run could not go on with an infinite number or a NaN in it. Refuse it, so that the previous checkpoint stays
	// usable.
	auto 位置 = 快照.as_dict() ? 非有限数位置(快照) : "";
	if (位置) {
		log_error("[SaveManager] 本局快照含有无法保存的值，检查点未写入：%s", 位置->c_str());
		return 失败("unsafe_payload");
	}
	return 文件.写入(
	    {本局类型, std::move(对局标识), _当前检查点序号 + 1, tree()->clock().unix_seconds(), std::move(快照)});
}

// --- Slots

存档文件* SaveManager::槽位文件(int 槽位) {
	return 槽位 >= 1 && 槽位 <= 手动槽位数量 ? _槽位文件[std::size_t(槽位 - 1)].get() : nullptr;
}

bool SaveManager::槽位是否存在(int 槽位) {
	auto 文件 = 槽位文件(槽位);
	return 文件 && 文件->读取();
}

操作结果 SaveManager::手动存档到槽位(int 槽位, Value 快照) {
	auto 文件 = 槽位文件(槽位);
	if (!文件) return 失败("invalid_slot");
	return 写入本局记录(*文件, _当前对局标识.empty() ? 生成对局标识() : _当前对局标识, std::move(快照));
}

进入战斗结果 SaveManager::准备从槽位恢复(int 槽位) {
	auto 文件 = 槽位文件(槽位);
	if (!文件) return 恢复失败("invalid_slot", "无效的存档槽位");
	auto 读取 = 文件->读取();
	// If the slot's run has been settled meanwhile, it needs a new id: checkpoints of settled runs are deleted.
	if (读取 && 本局标识已经结算(读取.记录.对局标识)) 读取.记录.对局标识 = 生成对局标识();
	return 准备恢复(std::move(读取), "无法读取槽位存档", "槽位存档版本无法迁移");
}
