#pragma once
#include "code/save_system/存档文件.h"
#include "code/save_system/长期档案.h"
#include "code/save_system/长期档案内容.h"
#include "code/战斗/角色标识.h"
#include "engine/time/signal.h"
#include "engine/tree/node.h"

class EventDifficultyProfileData;

struct 新局准备数据 {
	std::string run_id;
	Id difficulty_path;
	Id difficulty_id;
	std::vector<Id> deployment_character_ids;
};

struct 进入战斗结果 : 操作结果 {
	Id mode;
	std::string run_id;
	std::int64_t checkpoint_serial = 0;
	int required_count = 0; // only set if the party has a wrong number of heroes: the number that is required
};

struct 本局存档摘要 : 操作结果 {
	std::string run_id;
	std::int64_t checkpoint_serial = 0;
	std::int64_t saved_unix_time = 0;
	Id difficulty_id;
	std::int64_t next_event_index = 0;
	std::int64_t event_count = 0;
};

struct 检查点结果 : 操作结果 {
	std::int64_t checkpoint_serial = 0;
};

struct 清除结果 : 操作结果 {
	std::vector<std::string> failed_paths;
};

struct 通关结果 : 操作结果 {
	std::int64_t clear_count = 0;
};

struct 难度通关结果 : 操作结果 {
	bool already_cleared = false;
};

// Stores everything that outlives the process: the player's profile, the checkpoint of the running battle and three
// slots for tests. Nobody else opens these files. SaveManager also decides how the next battle begins: as a new run or
// from a checkpoint. SaveManager must enter the tree before PlayerData.
//
// Each write is finished when the function returns. What must survive a power cut (currencies, goods, settled runs,
// checkpoints) waits for the disk, which can take as long as a frame. What changes in the middle of a fight (hints,
// discoveries, the blessing's countdown, the progress of daily tasks) does not wait.
class SaveManager : public Node, public 长期档案 {
public:
	Signal<bool> 本局存档变化;                           // 是否存在
	Signal<std::int64_t, std::int64_t> 本局检查点已写入; // 检查点序号, 下一事件索引
	Signal<Id, const std::string&> 本局存档读取失败;     // 原因, 信息

	void enter() override;

	// --- Profile: the part that PlayerData uses (see 长期档案). A failed write changes nothing.
	const 长期玩家数据& 获取长期玩家数据() const override { return _档案.玩家; }
	操作结果 保存长期玩家数据(const 长期玩家数据改动& 改动) override;
	// Calls `改动` and writes its changes to the file together. Flags, counts and daily tasks stay in memory at first.
	// They are written with the next payment of currencies, or when `改动` returns. So after a crash the file has both
	// a victory and its payment, or neither.
	void 一并写入(const std::function<void()>& 改动);
	// Returns a message about damaged files; empty if there are none. Only the first call returns it, so that only one
	// screen shows it.
	std::string 取出档案提醒() { return std::exchange(_档案提醒, {}); }

	// --- Profile: flags and lists. If a write fails, the change stays in memory, so that no hint or story comes twice,
	// and the next successful write stores it. The forge hint is an exception: it changes in memory only after a
	// successful write.
	bool 是否已经开始过首次探索() const { return _档案.首次探索已开始; }
	操作结果 标记首次探索已开始() { return 标记(&长期档案内容::首次探索已开始); }
	bool 是否已播放序章() const { return _档案.序章已播放; }
	操作结果 标记序章已播放() { return 标记(&长期档案内容::序章已播放); }
	bool 是否已展示评价提醒() const { return _档案.评价提醒已展示; }
	操作结果 标记评价提醒已展示() { return 标记(&长期档案内容::评价提醒已展示); }
	bool 是否已展示装备栏提醒() const { return _档案.装备栏提醒已展示; }
	操作结果 标记装备栏提醒已展示() { return 标记(&长期档案内容::装备栏提醒已展示); }
	bool 是否已展示背包栏提醒() const { return _档案.背包栏提醒已展示; }
	操作结果 标记背包栏提醒已展示() { return 标记(&长期档案内容::背包栏提醒已展示); }
	bool 是否已展示魔法栏提醒() const { return _档案.魔法栏提醒已展示; }
	操作结果 标记魔法栏提醒已展示();

	std::int64_t 获取通关次数() const { return _档案.通关次数; }
	通关结果 记录本局通关();
	bool 本局通关已记录() const { return _档案.最近通关对局 == 获取当前对局标识(); }
	const std::vector<std::string>& 获取已通关事件难度标识() const { return _档案.玩家.已通关难度标识; }
	bool 是否已通关事件难度(Id 难度标识) const;
	// True if the player can choose the difficulty in the camp.
	bool 难度是否已解锁(const EventDifficultyProfileData& 难度配置) const;
	难度通关结果 标记事件难度已通关(Id 难度标识);
	const std::vector<std::string>& 获取长期图鉴发现标识() const { return _档案.图鉴发现标识; }
	操作结果 保存长期图鉴发现标识(const std::vector<std::string>& 标识列表);

	// --- The saved run. The first two functions are cheap: they read the file only after a change.
	bool 是否存在可继续本局() { return 获取本局存档摘要().success; }
	本局存档摘要 获取本局存档摘要();
	// True only at the first call after the game's start, since the continue prompt is shown once in each launch.
	bool 消耗本局继续提示窗口() { return !std::exchange(_本局继续提示窗口已消耗, true); }
	清除结果 清除本局存档(Id 原因);

	// --- Entering a battle
	进入战斗结果 准备开始新本局(const EventDifficultyProfileData* 难度配置,
	                            const std::vector<Id>& 出战角色标识 = {角色标识::战士});
	进入战斗结果 准备继续本局();

	// --- For the battle scene
	Id 获取本次进入模式() const override { return _进入战斗模式; }
	bool 是否等待战斗场景初始化() const;
	const Value& 获取待恢复快照() const { return _待恢复载荷; }
	新局准备数据 获取新局准备数据() const { return _新局准备数据; }
	std::string 获取当前对局标识() const override { return _当前对局标识; }
	void 确认恢复完成(bool 是否成功);
	void 设置恢复后需暂停核对(bool 是否) { _恢复后需暂停核对 = 是否; }
	bool 消费恢复后需暂停核对() { return std::exchange(_恢复后需暂停核对, false); }
	检查点结果 写入本局检查点(Value 快照);

	// --- Slots for tests, numbered from 1
	int 获取手动槽位数量() const { return 手动槽位数量; }
	bool 槽位是否存在(int 槽位);
	操作结果 手动存档到槽位(int 槽位, Value 快照);
	进入战斗结果 准备从槽位恢复(int 槽位);

	// --- Settings
	std::string 存档目录 = "saves"; // below the player's data folder
	std::string 长期档案文件名 = "profile_v1.sav";
	std::string 本局存档文件名 = "run_slot_0.sav";
	std::string 游玩日期有效起始日 = "2026-09-06";

	FIELDS(SaveManager, Node, 存档目录, 长期档案文件名, 本局存档文件名, 游玩日期有效起始日)

private:
	static constexpr int 手动槽位数量 = 3;

	// Profile. `写入长期档案候选` writes the file first and changes memory only after a success. `改写` changes memory
	// first.
	void 读取长期档案();
	// Removes invalid dates, dates before the first day that counts, and repeats. Sorts the rest.
	void 清理游玩日期(std::vector<std::string>& 日期列表) const;
	操作结果 写入长期档案(长期档案内容& 内容, Flush 落盘);
	操作结果 写入长期档案候选(长期档案内容 候选, Flush 落盘);
	操作结果 标记(bool 长期档案内容::*标记);
	template <class 类型> 操作结果 改写(类型& 档案项, std::type_identity_t<类型> 值, Flush 落盘 = Flush::Later);

	// Runs
	存档文件::读取结果 读取可继续本局记录();
	bool 本局标识已经结算(const std::string& 对局标识) const;
	清除结果 删除本局存档(Id 原因);
	void 连接本局结算();
	操作结果 校验新局出战角色(const std::vector<Id>& 出战角色标识) const;
	进入战斗结果 准备恢复(存档文件::读取结果 读取, const char* 读取失败信息, const char* 迁移失败信息);
	进入战斗结果 恢复失败(Id 原因, const std::string& 信息);
	std::string 生成对局标识() const;
	操作结果 写入本局记录(存档文件& 文件, std::string 对局标识, Value 快照);
	void 进入(Id 模式, std::string 对局标识, std::int64_t 检查点序号);
	存档文件* 槽位文件(int 槽位);

	std::unique_ptr<存档文件> _长期档案文件, _本局文件;
	std::array<std::unique_ptr<存档文件>, 手动槽位数量> _槽位文件;
	长期档案内容 _档案;
	std::string _档案提醒;
	bool _档案未保存 = false; // memory has changes that the file lacks: their write has failed or is still to come
	bool _一并写入中 = false;

	Id _进入战斗模式;
	Value _待恢复载荷;
	新局准备数据 _新局准备数据;
	std::string _当前对局标识;
	std::int64_t _当前检查点序号 = 0;
	std::optional<本局存档摘要> _本局存档摘要; // cached until the file or the settled runs change
	bool _恢复后需暂停核对 = false;
	bool _本局继续提示窗口已消耗 = false;
};
