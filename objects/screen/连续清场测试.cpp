#include "objects/screen/连续清场测试.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/ranger_skill_arrow.h"
#include "code/掉落/coin_pool.h"
#include "code/掉落/world_item_base.h"
#include "code/掉落/掉落货币.h"
#include "code/核心/game.h"
#include "code/武器/necro_smoke_vfx_pool.h"
#include "code/武器/投射物池.h"
#include "code/武器/死灵黑烟.h"
#include "code/状态系统/burn_vfx_pool.h"
#include "engine/data/resources.h"
#include "engine/system/clock.h"
#include "engine/system/counters.h"
#include "engine/system/device.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "objects/screen/后期性能模拟场景.h"
#include "objects/组件/战斗/status_board.h"

DEFINE_FIELDS(清场快照::敌人详情)
DEFINE_FIELDS(清场快照)
DEFINE_FIELDS(连续清场测试)

namespace {
constexpr Key<int> 击杀序号{"性能测试击杀序号"};

template <class T> Value 写出(const T& 数据) { return field_type<T>().write(&数据); }

// A copy of the legion's event in which all enemies appear at once.
Res<EncounterEventResource> 快速副本(const Res<EncounterEventResource>& 军团) {
	auto 副本 = copy_of(军团);
	auto& 改 = 副本.edit();
	改.开始前等待 = 改.后续敌人最小间隔 = 0;
	改.首敌生成提前 = 改.次敌生成推后 = false;
	for (auto& 条目 : 改.敌人生成列表) {
		条目 = copy_of(条目, CopyDepth::Shallow, true); // keeps the path, by which the codex identifies enemies
		条目.edit().生成延迟 = 0;
	}
	return 副本;
}
}

后期性能模拟场景& 连续清场测试::模拟() const { return static_cast<后期性能模拟场景&>(*parent()); }

void 连续清场测试::ready() {
	auto& game = *singleton<Game>(*this);
	game.敌人被击败.connect(
	    *this, [this](Node&, const Record& 攻击数据) { _本轮.逐杀.push_back(攻击数据.get(击杀序号, -1)); });
	game.敌人被击败批次.connect(*this, [this](std::span<const 击败条目> 条目列表) {
		_本轮.批次大小.push_back(int(条目列表.size()));
		for (auto& 条目 : 条目列表) _本轮.批次.push_back(条目.攻击数据.get(击杀序号, -1));
	});
	singleton<MiracleController>(*this)->奇迹触发.connect(
	    *this, [this](const 奇迹触发上下文& 上下文) { _本轮.奇迹触发[上下文.奇迹标识]++; });
	// Raises the enemies' health in the step in which they appear, or a hero could kill some of them before the others.
	singleton<Event_system>(*this)->敌人交战开始.connect(*this, [this] { defer([this] { 模拟().保持敌人存活(); }); });
	start(运行());
}

Task<> 连续清场测试::运行() {
	auto& 模拟 = this->模拟();
	(void)co_await next_frame();
	模拟.取消冷却上限();
	模拟.生成并配置游侠();
	(void)co_await next_frame();
	模拟.配置战士满配();
	模拟.配置游侠满配();
	模拟.应用满槽奇迹物();
	singleton<Game>(*this)->重置死亡收益队列调试统计();
	// Load all sounds now: a sound that is only loaded in the tenth round would look like a leak.
	for (Id 声音 : tree()->resources().paths_in("声音表")) tree()->resources().load(声音);
	(void)co_await wait_seconds(1);

	const auto 起点 = 生成清场快照();
	const auto 军团 = 快速副本(模拟.后期怪物军团);
	for (int 轮次 = 1; 轮次 <= 模拟.清场轮数; 轮次++) {
		模拟.设置阶段(formatted("连续清场 %d/%d：生成", 轮次, 模拟.清场轮数));
		auto 记录 = co_await 生成军团(轮次, 军团);
		const bool 已生成 = *记录["success"].as_bool();
		if (已生成)
			记录 = co_await 击杀军团(std::move(记录));
		else
			log_info("[PERF_MULTI_ROUND_FAILED] round=%d reason=%s", 轮次, 记录["reason"].as_text()->c_str());
		_各轮.emplace_back(std::move(记录));
		if (!已生成) break;
	}
	完成(起点);
}

Task<Value::Dict> 连续清场测试::生成军团(int 轮次, Res<EncounterEventResource> 军团) {
	auto 开始 = singleton<Event_system>(*this)->调试启动事件(军团, Id("performance_round_" + std::to_string(轮次)));
	if (!开始) co_return {{"round", 轮次}, {"success", false}, {"reason", 开始.reason}};
	auto 人数 = [this] { return tree()->group_size(分组::敌人); };
	if (!co_await 等待(5, [&] { return 人数() >= 开始.scheduled_count; }))
		co_return {{"round", 轮次}, {"success", false}, {"reason", "spawn_timeout"}, {"spawned", 人数()}};
	// The drum in the miracle bar costs him health in each fight. Without this he would fall after some 80 rounds.
	模拟().战士->属性节点->设置血量(模拟().战士->属性节点->最大血量);
	(void)co_await wait_seconds(0.75);
	模拟().应用满槽奇迹物();
	co_return {{"round", 轮次}, {"success", true}, {"scheduled", 开始.scheduled_count}};
}

Task<Value::Dict> 连续清场测试::击杀军团(Value::Dict 记录) {
	auto& game = *singleton<Game>(*this);
	auto 毫秒 = [this] { return double(tree()->clock().microseconds()) / 1000; };
	记录.set("spawned_snapshot", 写出(生成清场快照()));
	模拟().采样().开始(true);
	_本轮 = {};

	// --- All enemies die
	const auto 之前结算 = game.获取死亡收益队列调试统计().total_processed;
	const double 开始毫秒 = 毫秒();
	记录.set("death_triggered", 同帧触发全部敌人死亡());
	记录.set("death_sync_ms", 毫秒() - 开始毫秒);
	const int 等待结算 = game.获取死亡收益队列调试统计().pending_count;

	// --- Rewards, paid over the next frames
	const bool 已结算 =
	    co_await 等待(2, [&] { return !game.是否有待处理死亡收益结算() && !game.是否有待处理敌人击败批次(); });
	const auto 统计 = game.获取死亡收益队列调试统计();
	记录.set("death_reward_queue", Value::Dict{{"drained", 已结算},
	                                           {"pending_immediately_after_death", 等待结算},
	                                           {"processed_this_round", 统计.total_processed - 之前结算},
	                                           {"stats", 写出(统计)}});
	记录.set("defeat_batch", 击败批次记录());
	记录.set("miracle_kill_hooks", 奇迹触发记录());
	记录.set("currency_value", 货币价值记录());
	(void)co_await wait_seconds(1);
	模拟().采样().停止();
	const auto 死亡窗口 = 模拟().采样().获取结果(formatted("连续清场_%02d_死亡窗口", int(*记录["round"].as_int())));
	记录.set("death_window", 写出(死亡窗口));

	// --- Wait until all objects are back in their pools
	auto& 系统 = *singleton<Event_system>(*this);
	记录.set("event_completed", co_await 等待(3, [&] { return !系统.调试事件启动中() && !系统.获取当前事件资源(); }));
	const bool 已清理 = co_await 等待(5, [this] { return this->已清理(); });
	记录.set("cleanup_completed", 已清理);
	(void)co_await next_frame();
	const auto 清理后 = 生成清场快照();
	记录.set("cleanup_snapshot", 写出(清理后));
	if (!已清理) 强制清理已死残留敌人();

	Value::Dict 摘要{{"frame_max_ms", 死亡窗口.frame_ms_max},
	                 {"process_average_ms", 死亡窗口.process_ms_average},
	                 {"nodes_after_cleanup", 清理后.node_count},
	                 {"enemy_after_cleanup", 清理后.enemy_count},
	                 {"pools", 写出(清理后.pools)}};
	for (auto 键 :
	     {"round", "death_sync_ms", "death_reward_queue", "defeat_batch", "miracle_kill_hooks", "currency_value"})
		摘要.set(键, 记录[键]);
	log_info("[PERF_MULTI_ROUND] %s", write_json(摘要, {.sorted = true}).c_str());
	co_return 记录;
}

Task<bool> 连续清场测试::等待(double 最多秒数, std::function<bool()> 条件) {
	const auto 期限 = tree()->clock().microseconds() + std::int64_t(最多秒数 * 1e6);
	while (!条件()) {
		if (tree()->clock().microseconds() >= 期限) co_return false;
		(void)co_await next_frame();
	}
	co_return true;
}

int 连续清场测试::同帧触发全部敌人死亡() {
	int 击杀数 = 0;
	for (战斗者* 敌人 : 在场敌人(*tree()).列表()) {
		Record 攻击数据;
		攻击数据.set(攻击键::攻击者, 模拟().战士);
		攻击数据.set(攻击键::攻击者属性, 模拟().战士->属性节点);
		攻击数据.set(攻击键::来源系统, "performance_multi_round");
		攻击数据.set(击杀序号, 击杀数++);
		敌人->记录最近受击数据(攻击数据);
		敌人->属性节点->设置致死保留(false);
		敌人->属性节点->设置血量(0);
	}
	return 击杀数;
}

bool 连续清场测试::已清理() const {
	const auto 货币 = singleton<CoinPool>(*this)->获取对象池统计();
	const auto 灼烧 = singleton<BurnVfxPool>(*this)->获取对象池统计();
	const auto 黑烟 = singleton<NecroSmokeVfxPool>(*this)->获取对象池统计();
	return tree()->group_size(分组::敌人) == 0 && 货币.active == 0 && 灼烧.active + 灼烧.fading == 0 &&
	       黑烟.idle >= 黑烟.managed;
}

void 连续清场测试::强制清理已死残留敌人() {
	for (Node* 敌人 : tree()->group(分组::敌人))
		if (!仍存活(敌人)) 敌人->free_later();
}

void 连续清场测试::完成(const 清场快照& 起点) {
	模拟().设置阶段(std::to_string(模拟().清场轮数) + "轮连续清场完成");
	const auto 终点 = 生成清场快照();
	Value::Dict 摘要{{"completed_rounds", _各轮.size()},
	                 {"node_growth", 终点.node_count - 起点.node_count},
	                 {"orphan_growth", 终点.orphan_node_count - 起点.orphan_node_count},
	                 {"resource_growth", 终点.resource_count - 起点.resource_count}};
	Value::Dict 报告 = 摘要;
	报告.set("generated_unix", tree()->clock().unix_seconds());
	报告.set("renderer", tree()->device().renderer);
	报告.set("display_driver", tree()->device().display_driver());
	报告.set("requested_rounds", 模拟().清场轮数);
	报告.set("baseline", 写出(起点));
	报告.set("rounds", std::move(_各轮));
	报告.set("final", 写出(终点));
	摘要.set("final_pools", 写出(终点.pools));
	模拟().完成("late_game_multi_round_report.json", "PERF_MULTI", 报告, 摘要);
}

// --- Records

清场快照 连续清场测试::生成清场快照() const {
	const Counters& 计数 = tree()->counters();
	const auto 脚本数量 = nodes_by_kind(tree()->root());
	清场快照 快照{.node_count = 计数.nodes_in_tree,
	              .orphan_node_count = 计数.nodes_outside,
	              .resource_count = 计数.resources,
	              .static_memory_mb = double(计数.memory) / (1 << 20),
	              .enemy_count = tree()->group_size(分组::敌人),
	              .scene_type_counts = 统计关键节点(脚本数量),
	              .pools = {{Id("currency"), 写出(singleton<CoinPool>(*this)->获取对象池统计())},
	                        {Id("burn"), 写出(singleton<BurnVfxPool>(*this)->获取对象池统计())},
	                        {Id("necro_smoke"), 写出(singleton<NecroSmokeVfxPool>(*this)->获取对象池统计())},
	                        {Id("arrow"), 写出(singleton<投射物池>(*this)->获取对象池统计())}}};
	for (战斗者& 敌人 : 在场者<战斗者>(*tree(), 分组::敌人, false)) {
		auto 动画 = 敌人.动画播放器.alive();
		快照.enemy_details.push_back({敌人.name().str(), 敌人.scene_path(), 仍存活(&敌人), 敌人.freeing(),
		                              敌人.已死亡(), 敌人.on_floor(), 动画 ? 动画->current() : Id(),
		                              动画 && 动画->playing()});
	}
	for (auto 种类 :
	     {&掉落金币::static_class(), &WorldItemBase::static_class(), &死灵黑烟::static_class(),
	      &ArrowProjectile::static_class(), &RangerSkillArrow::static_class(), &StatusBoard::static_class()})
		快照.watched_scripts[种类->name] = 种类数量(脚本数量, *种类);
	return 快照;
}

Value 连续清场测试::击败批次记录() const {
	constexpr int 每批上限 = 2;
	Value::List 大小(_本轮.批次大小.begin(), _本轮.批次大小.end());
	return Value::Dict{
	    {"legacy_count", _本轮.逐杀.size()},
	    {"batch_count", _本轮.批次大小.size()},
	    {"batch_entry_count", _本轮.批次.size()},
	    {"batch_sizes", std::move(大小)},
	    {"batch_size_limit_preserved", std::ranges::all_of(_本轮.批次大小, [](int 个数) { return 个数 <= 每批上限; })},
	    {"order_preserved", _本轮.逐杀 == _本轮.批次}};
}

Value 连续清场测试::奇迹触发记录() const {
	auto 次数 = [this](Id 标题) {
		auto 找到 = _本轮.奇迹触发.find(标题);
		return 找到 == _本轮.奇迹触发.end() ? 0 : 找到->second;
	};
	constexpr int 军团人数 = 8;
	const int 骨哨 = 次数("猎人骨哨"), 马刺 = 次数("生锈马刺");
	return Value::Dict{{"hunter_whistle_count", 骨哨},
	                   {"rusty_spur_count", 马刺},
	                   {"expected_once_and_per_kill", 骨哨 == 1 && 马刺 == 军团人数}};
}

Value 连续清场测试::货币价值记录() const {
	int 总值 = 0, 最大 = 0;
	auto 使用中 = singleton<CoinPool>(*this)->使用中();
	for (auto& 货币 : 使用中) {
		总值 += 货币->拾取价值;
		最大 = std::max(最大, 货币->拾取价值);
	}
	return Value::Dict{{"entity_count", 使用中.size()}, {"total_value", 总值}, {"max_single_value", 最大}};
}
