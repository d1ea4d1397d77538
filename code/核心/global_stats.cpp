/*
 * Follows a run from the moment its battle scene becomes current until an ending is requested or
 * the scene is left. Each frame first compares the scene, then looks for new heroes and a due
 * defeat, and only then advances the run's time. Signals from Game add kills and damage in
 * between. The two base parts for currencies and fallen heroes work on the same _本局, so replacing
 * it resets or restores them too.
 */
#include "code/核心/global_stats.h"
#include "code/save_system/长期档案.h"
#include "code/战场/战斗场景.h"
#include "code/掉落/永久货币掉落.h"
#include "code/核心/global_data.h"
#include "code/玩家数据/每日任务进度.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Global_stats, field_range("全灭后结局延迟", 0, 10), field_range("每局免费复活次数", 0, 99),
              field_range("每局广告复活次数", 0, 99), field_range("伤害区间时长秒数", 0.2, 10))

Global_stats::Global_stats() : 本局永久货币(*this, _本局), 主角色倒下(*this, _本局) {
	set_pause_mode(PauseMode::AlwaysRuns);
}

void Global_stats::enter() {
	if (auto game = singleton<Game>(*this)) {
		game->敌人被击败.connect(*this, [this](Node& 敌人, const Record&) { on敌人被击败(敌人); });
		game->请求进入结局.connect(*this, &Global_stats::on请求进入结局);
		game->我方伤害跳出.connect(*this, &Global_stats::上报我方伤害跳出);
	}
	defer([this] { _sync_scene_context(); });
}

void Global_stats::frame(double delta) {
	_sync_scene_context();
	if (!_本局.进行中) return;
	监听主角色();
	推进全灭结局();
	// 推进全灭结局 may just have ended the run, so 进行中 is tested again. A pause stops the played time
	// and the damage interval, but not the countdown to the defeat, which goes by the clock.
	if (!_本局.进行中 || tree()->paused()) return;
	if (_本局.伤害区间剩余秒数 > 0 && (_本局.伤害区间剩余秒数 -= delta) <= 0) 结算当前伤害区间();
	_本局.游玩秒数 += delta;
	游戏时间推进(delta);
}

// --- Begin and end

void Global_stats::_sync_scene_context() {
	auto 场景 = tree()->current_scene();
	if (_当前场景 == Ref(场景)) return;
	// Stored before the run begins or is reset, so that the same scene doesn't trigger this again
	// in the next frame.
	_当前场景 = 场景;
	if (场景 && (场景->scene_path() == 战斗场景路径 || dynamic_cast<战斗场景*>(场景)))
		开始本局();
	else if (_本局.进行中)
		重置本局(); // the player has left the run before its end; data of a finished run are kept
}

void Global_stats::开始本局() {
	tree()->root().each([](Node& 节点) {
		if (auto 参与者 = dynamic_cast<本局存档参与者*>(&节点)) 参与者->重置本局();
	});
	// Must follow the loop above: this node is a 本局存档参与者 as well, and its 重置本局 clears the flag.
	_本局.进行中 = true;
	if (auto game = singleton<Game>(*this)) game->重置结局请求状态();
	// While a saved run is being restored, it isn't complete yet. The restoring code sends this signal afterwards.
	if (auto 档案 = singleton<长期档案>(*this); !档案 || !档案->正在恢复本局()) 本局开始();
	杀敌数量变化(0);
	defer([this] { 监听主角色(); });
}

void Global_stats::on请求进入结局(结局状态 状态) {
	if (!_本局.进行中) return;
	// Permanent currencies that still lie about are collected now, since the heroes won't pick them up any more.
	if (_当前场景.alive())
		_当前场景->each([](Node& 节点) {
			if (auto 掉落 = dynamic_cast<永久货币掉落*>(&节点)) 掉落->强制吸取();
		});
	if (auto 任务 = singleton<每日任务进度>(*this); 任务 && 状态 == 结局状态::胜利) 任务->记录每日任务通关();
	// From here on a second request returns at the top, and kills or damage no longer count. The
	// collecting above has to happen while the run is still in progress.
	_本局.已结算 = true;
	_本局.进行中 = false;
	_本局.全灭结局截止毫秒.reset();
	结算本局永久货币();
	本局统计已结算(int(状态), _本局.游玩秒数, _本局.杀敌数量);
}

// --- Counting

void Global_stats::on敌人被击败(Node& 敌人) {
	// The set of object ids lets an enemy that is reported twice count once.
	if (!_本局.进行中 || !_本局.已统计敌人.insert(敌人.object_id()).second) return;
	_本局.杀敌数量++;
	if (auto 经济 = singleton<GlobalData>(*this)) 经济->增加击败敌人数量();
	杀敌数量变化(_本局.杀敌数量);
}

void Global_stats::上报我方伤害跳出(int 伤害值) {
	if (!_本局.进行中 || 伤害值 <= 0) return;
	if (_本局.伤害区间剩余秒数 <= 0) {
		_本局.当前区间伤害 = 0;
		// The first hit opens the interval, and later hits don't extend it. With 1 second, hits of
		// 30 at 0 s and 50 at 0.6 s make 80; a hit of 40 at 1.2 s starts again at 40, and the
		// highest stays 80. The lower limit of 0.1 keeps a setting of 0 from making each hit its
		// own interval.
		_本局.伤害区间剩余秒数 = std::max(伤害区间时长秒数, 0.1);
	}
	_本局.当前区间伤害 += 伤害值;
	_本局.最高区间伤害 = std::max(_本局.最高区间伤害, _本局.当前区间伤害);
}

void Global_stats::结算当前伤害区间() {
	_本局.伤害区间剩余秒数 = 0;
	_本局.当前区间伤害 = 0;
}

void Global_stats::重置本局伤害区间() {
	结算当前伤害区间();
	_本局.最高区间伤害 = 0;
}

bool Global_stats::拓展包圣遗物本局是否已被获取(Id 物品标识) const {
	auto& 已获取 = _本局.已获取拓展包圣遗物;
	return std::ranges::find(已获取, 物品标识) != 已获取.end();
}

void Global_stats::标记拓展包圣遗物本局已被获取(Id 物品标识) {
	if (!物品标识.empty() && !拓展包圣遗物本局是否已被获取(物品标识)) _本局.已获取拓展包圣遗物.push_back(物品标识);
}

// --- Checkpoint

Value Global_stats::导出本局存档() const {
	Value::List 圣遗物(_本局.已获取拓展包圣遗物.begin(), _本局.已获取拓展包圣遗物.end());
	Value 段 = Value::Dict{
	    {"elapsed_seconds", _本局.进行中 ? _本局.游玩秒数 : 0.0},
	    {"enemy_kills", _本局.杀敌数量},
	    {"run_raven_copper", _本局.渡鸦铜币},
	    {"run_miracle_crystal", _本局.奇迹晶石},
	    {"relic_pack_obtained_ids", std::move(圣遗物)},
	    {"max_burst_damage", _本局.最高区间伤害},
	};
	写入复活次数(段);
	return 段;
}

void Global_stats::写入复活次数(Value& 段) const {
	// Overwrites just these two entries, so revives used after a checkpoint can be recorded
	// without changing the rest of it. `段` must hold a dictionary.
	段.as_dict()->set("free_revives_used", _本局.免费复活已使用次数);
	段.as_dict()->set("ad_revives_used", _本局.广告复活已使用次数);
}

namespace {
// Values that are too large or of a wrong type are refused, like negative numbers.
操作结果 读出(const Value& 快照, 本局数据& 到) {
	auto 读 = [&]<class T>(const char* 键, T& 数值) {
		auto 读到 = 读取整数(快照, 键);
		if (!读到 || *读到 < 0 || !std::in_range<T>(*读到)) return false;
		数值 = T(*读到);
		return true;
	};
	auto& 秒数 = 快照["elapsed_seconds"];
	// A missing time counts as 0, while a wrong type becomes -1 and is refused below.
	到.游玩秒数 = 秒数.is_null() ? 0 : 秒数.as_real().value_or(-1);
	// Written as a negated comparison so that NaN is refused too.
	if (!(到.游玩秒数 >= 0) || std::isinf(到.游玩秒数)) return 失败("negative_elapsed_time");
	// Rounds to whole milliseconds: 12.34567 becomes 12.346.
	到.游玩秒数 = double(round_to_int(到.游玩秒数 * 1000)) / 1000;
	if (!读("enemy_kills", 到.杀敌数量)) return 失败("negative_enemy_kills");
	if (!读("max_burst_damage", 到.最高区间伤害)) return 失败("negative_max_burst_damage");
	if (!读("run_raven_copper", 到.渡鸦铜币)) return 失败("negative_run_raven_copper");
	if (!读("run_miracle_crystal", 到.奇迹晶石)) return 失败("negative_run_miracle_crystal");
	if (!读("free_revives_used", 到.免费复活已使用次数)) return 失败("negative_free_revives_used");
	if (!读("ad_revives_used", 到.广告复活已使用次数)) return 失败("negative_ad_revives_used");

	auto& 圣遗物 = 快照["relic_pack_obtained_ids"];
	// A snapshot without this list is accepted, and no relic counts as obtained.
	if (圣遗物.is_null()) return {};
	if (!圣遗物.as_list()) return 失败("invalid_relic_pack_obtained_ids");
	for (auto& 标识 : *圣遗物.as_list()) {
		if (!标识.as_text()) return 失败("invalid_relic_pack_obtained_ids");
		到.已获取拓展包圣遗物.push_back(Id(*标识.as_text()));
	}
	return {};
}
}

操作结果 Global_stats::验证本局存档(const Value& 快照) const {
	本局数据 读到;
	return 读出(快照, 读到);
}

操作结果 Global_stats::导入本局存档(const Value& 快照) {
	本局数据 读到;
	if (auto 结果 = 读出(快照, 读到); !结果) return 结果;
	// The snapshot doesn't contain this flag. Without it, frame would neither count time nor watch
	// the heroes.
	读到.进行中 = true;
	_本局 = std::move(读到);
	if (auto game = singleton<Game>(*this)) game->重置结局请求状态();
	杀敌数量变化(_本局.杀敌数量);
	本局永久货币变化(_本局.渡鸦铜币, _本局.奇迹晶石);
	defer([this] { 监听主角色(); });
	_当前场景 = tree()->current_scene(); // otherwise _sync_scene_context would replace this run by a new one
	return {};
}
