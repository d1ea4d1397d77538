#include "code/事件系统/event_system.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/事件提示.h"
#include "code/事件系统/后期经济.h"
#include "code/事件系统/宝箱执行.h"
#include "code/事件系统/战斗悬赏.h"
#include "code/事件系统/本局编排.h"
#include "code/事件系统/站点执行.h"
#include "code/事件系统/红色保底.h"
#include "code/事件系统/遭遇开关.h"
#include "code/事件系统/遭遇执行.h"
#include "code/奇迹系统/奇迹遭遇.h"
#include "code/战斗/在场.h"
#include "code/核心/game.h"
#include "code/物品/物品目录.h"
#include "code/站点/事件界面宿主.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/tree/canvas_node.h"

DEFINE_FIELDS(Event_system, field_range("事件完成后等待时间", 0, 60), field_range("固定随机种子", 0, 2147483647),
              field_range("后期经济扫描起始项", 1, 50), field_range("后期经济扫描事件数量", 1, 50),
              field_range("已有设施后继续判定事件数", 0, 50), field_range("敌人默认出生距离", 0, 4000),
              field_range("事件前方最小出生距离", 0, 4000), field_range("镜头外额外缓冲距离", 0, 4000),
              field_range("身后判定距离", 0, 120), field_range("身后持续时间", 0.1, 10),
              field_range("重新进场屏幕外距离", 0, 400), field_range("提示淡入时间", 0, 5),
              field_range("提示停留时间", 0, 5), field_range("提示淡出时间", 0, 5), field_range("提示顶部偏移", 0, 400),
              field_range("提示字体大小", 12, 72))

Event_system::Event_system()
    : 编排(std::make_unique<本局编排>(*this)), 遭遇(std::make_unique<遭遇执行>(*this)),
      宝箱(std::make_unique<宝箱执行>(*this)), 站点(std::make_unique<站点执行>(*this)),
      悬赏(std::make_unique<战斗悬赏>(*this)), 经济(std::make_unique<后期经济>(*this)),
      保底(std::make_unique<红色保底>(*this)), 提示(std::make_unique<事件提示>(*this)) {
	// This node must also run in a pause: the scene may change then, and events wait for panels that pause the game.
	set_pause_mode(PauseMode::AlwaysRuns);
	事件完成.connect(*this, &Event_system::记录通关);
}

Event_system::~Event_system() = default;

void Event_system::frame(double delta) {
	_sync_scene_context();
	if (!tree()->paused()) 遭遇->检查身后敌人();
}

// --- Scenes

void Event_system::_sync_scene_context() {
	Ref<Node> 场景 = tree()->current_scene();
	if (场景 == 状态.当前场景) return;
	状态.当前场景 = 场景;
	场景已切换();
}

void Event_system::场景已切换() {
	作废场景令牌();
	遭遇->清空当前事件();
	悬赏->清除全部战斗悬赏状态();
	编排->清理本局事件编排运行状态();
	状态.上下文.reset();
	提示->立即隐藏();

	if (!自动开始事件序列 || !场景允许遭遇()) return;
	auto 存档 = singleton<SaveManager>(*this);
	if (存档 && 存档->是否等待战斗场景初始化()) _存档恢复门闩 = true;
	if (_存档恢复门闩) return 调试日志("等待本局存档桥接完成，暂不生成事件。");
	编排->确保生成本局事件序列();
	排队运行事件序列();
}

void Event_system::作废场景令牌() {
	状态.场景令牌++;
	_事件序列 = {};
	_调试事件启动中 = false;
	if (auto 奇迹 = singleton<奇迹遭遇>(*this)) 奇迹->取消当前遭遇();
}

bool Event_system::场景令牌有效(std::uint64_t 令牌) const {
	return 令牌 == 状态.场景令牌 && 状态.当前场景 == Ref<Node>(tree()->current_scene());
}

bool Event_system::场景允许遭遇() const {
	Node* 场景 = tree()->current_scene();
	auto 开关 = dynamic_cast<遭遇开关*>(场景);
	const bool 禁用 = 开关 && 开关->是否禁用遭遇事件();
	if (禁用) 调试日志("当前场景已禁用遭遇事件，停止自动事件序列。");
	return 场景 && !禁用;
}

void Event_system::开始存档恢复门闩() { _存档恢复门闩 = true; }

void Event_system::完成存档恢复门闩(bool 是否成功) {
	_存档恢复门闩 = false;
	if (是否成功 && 场景允许遭遇()) 排队运行事件序列();
}

// --- The run

void Event_system::排队运行事件序列() {
	defer([this, 令牌 = 状态.场景令牌] {
		if (场景令牌有效(令牌) && !_事件序列.running()) _事件序列 = start(运行事件序列(令牌));
	});
}

Task<> Event_system::运行事件序列(std::uint64_t 场景令牌) {
	if (_存档恢复门闩 || 编排->是否正在恢复存档路线()) co_return;
	if (获取本局事件总数() == 0) co_return 调试日志("事件序列为空或全部无效，已停止执行。");
	const bool 可循环 = 循环事件序列 && 状态.本局事件序列.empty();
	if (!co_await 等待队伍就绪(场景令牌)) co_return;

	int 索引 = 状态.下一检查点事件索引;
	while (场景令牌有效(场景令牌)) {
		if (状态.当前事件 || _调试事件启动中 || !获取存活领队()) {
			if (!co_await 等待(0.25, 场景令牌)) co_return;
			continue;
		}
		auto 序列 = 获取有效事件序列();
		if (序列.empty()) co_return 调试日志("运行中检测到事件序列为空或无效，已停止执行。");
		const int 数量 = int(序列.size());
		if (索引 >= 数量) {
			// A new plan sets the checkpoint's index back to 0. If it is shorter than the old one, go on with its end.
			if (!可循环 && 状态.下一检查点事件索引 >= 数量) co_return 结束已完成的一局(*序列.back());
			索引 = 可循环 ? 0 : 数量 - 1;
		}
		if (状态.调试强制下一事件索引 >= 0) 索引 = std::min(std::exchange(状态.调试强制下一事件索引, -1), 数量 - 1);
		状态.下一检查点事件索引 = 索引; // a run that is saved during the event begins it again

		if (auto 额外事件 = 准备额外事件(索引)) {
			更新当前编排阶段(索引);
			状态.上下文 = 经济->创建后期经济额外事件上下文(索引);
			if (!co_await 遭遇->执行事件(额外事件, 场景令牌)) co_return;
			经济->清除待执行后期经济事件();
			发出检查点(索引, *状态.上下文, "late_economy_completed");
		} else {
			状态.当前事件索引 = 索引;
			更新当前编排阶段(索引);
			状态.上下文 = 创建事件运行上下文(索引);
			if (!co_await 遭遇->执行事件(序列[std::size_t(索引++)], 场景令牌)) co_return;
			发出检查点(索引, *状态.上下文);
		}
		状态.上下文.reset();
		if (索引 >= int(序列.size()) && !可循环) co_return 完成当前编排阶段();
		// Waits for at least one frame. Without that, events that all end immediately would make this loop endless.
		if (!co_await 等待一帧(场景令牌) || !co_await 等待(事件完成后等待时间, 场景令牌)) co_return;
	}
}

Task<bool> Event_system::等待队伍就绪(std::uint64_t 场景令牌) {
	for (;;) {
		double 秒数 = 0.25;
		if (!获取领队())
			秒数 = 0.1;
		else if (获取存活领队() && !(等待场上敌人清空后开始 && 在场敌人<Node2D>(*tree(), 敌人组名).第一个()))
			co_return true;
		if (!co_await 等待(秒数, 场景令牌)) co_return false;
	}
}

// Ends a restored run that was saved after its final event. The run may have been saved before the victory was
// recorded, so this records the victory.
void Event_system::结束已完成的一局(const EncounterEventResource& 最后事件) {
	状态.上下文 = 创建事件运行上下文(状态.当前事件索引);
	记录通关(最后事件);
	状态.上下文.reset();
	完成当前编排阶段();
}

Res<EncounterEventResource> Event_system::准备额外事件(int 索引) {
	auto 记录 = [&](Id 原因) { 发出检查点(索引, 创建事件运行上下文(索引), 原因); };
	if (经济->准备后期经济额外事件(索引)) 记录("late_economy_decision");
	if (状态.待执行后期经济事件类型.empty()) return nullptr;
	if (状态.待执行后期经济事件目标索引 != 索引) {
		log_warning("[EventSystem] 待执行后期经济事件的目标索引与下一原事件不一致，已安全关闭该辅助事件。");
		经济->关闭并清除待执行后期经济事件();
		return 记录("late_economy_invalid_pending"), nullptr;
	}
	auto 事件 = 经济->加载待执行后期经济事件资源();
	if (事件 && 事件->是否有效()) return 事件;
	log_warning("[EventSystem] 后期经济额外事件资源缺失或无效，已跳过并继续原事件序列。");
	经济->关闭并清除待执行后期经济事件();
	return 记录("late_economy_missing_resource"), nullptr;
}

std::vector<Res<EncounterEventResource>> Event_system::获取有效事件序列() const {
	auto 序列 = 状态.本局事件序列.empty() ? 事件序列 : 状态.本局事件序列;
	std::erase_if(序列, [](auto& 事件) { return !事件 || !事件->是否有效(); });
	return 序列;
}

int Event_system::获取本局事件总数() const { return int(获取有效事件序列().size()); }

void Event_system::更新当前编排阶段(int 索引) {
	if (索引 >= int(状态.本局事件编排条目.size())) return;
	auto& 条目 = 状态.本局事件编排条目[std::size_t(索引)];
	if (条目.stage_id == 状态.当前编排阶段标识 && 条目.stage_index == 状态.当前编排阶段索引) return;
	完成当前编排阶段();
	状态.当前编排阶段标识 = 条目.stage_id;
	状态.当前编排阶段索引 = 条目.stage_index;
	if (!条目.stage_id.empty()) 事件阶段开始(条目.stage_id, 条目.stage_index);
}

void Event_system::完成当前编排阶段() {
	if (状态.当前编排阶段标识.empty() || 状态.当前编排阶段索引 < 0) return;
	事件阶段完成(状态.当前编排阶段标识, 状态.当前编排阶段索引);
	状态.当前编排阶段标识 = {};
	状态.当前编排阶段索引 = -1;
}

事件运行上下文 Event_system::创建事件运行上下文(int 索引) const {
	事件运行上下文 上下文;
	if (auto 存档 = singleton<SaveManager>(*this)) 上下文.run_id = 存档->获取当前对局标识();
	上下文.global_index = 索引;
	上下文.is_debug = false;
	if (索引 < int(状态.本局事件编排条目.size())) {
		auto& 条目 = 状态.本局事件编排条目[std::size_t(索引)];
		auto 位置 = 编排->获取阶段内事件位置(索引);
		上下文.event_instance_id = 条目.event_instance_id;
		上下文.event_seed = 条目.event_seed;
		上下文.stage_id = 条目.stage_id;
		上下文.stage_index = 条目.stage_index;
		上下文.stage_event_index = 位置.index;
		上下文.stage_event_count = 位置.count;
	} else {
		上下文.event_instance_id = 上下文.run_id + ":" + std::to_string(索引);
		auto 种子 = 状态.本局事件编排快照["seed"].as_int().value_or(1);
		上下文.event_seed = std::max<std::int64_t>(种子 + 索引 * 7919, 1);
		上下文.stage_id = 状态.当前编排阶段标识;
	}
	return 上下文;
}

void Event_system::发出检查点(int 下一事件索引, 事件运行上下文 上下文, Id 原因) {
	// Set before the signal, because listeners write the checkpoint while the signal is emitted.
	状态.下一检查点事件索引 = 下一事件索引;
	事件检查点就绪({下一事件索引, 状态.当前事件索引, std::move(上下文), 原因});
}

void Event_system::记录通关(const EncounterEventResource& 事件资源) {
	if (!事件资源.是否通关事件) return;
	auto 存档 = singleton<SaveManager>(*this);
	if (!存档) return 请求胜利结局();
	存档->一并写入([&] {
		if (!存档->本局通关已记录()) 存档->记录本局通关();
		if (当前难度事件配置 && !当前难度事件配置->难度标识.empty())
			存档->标记事件难度已通关(当前难度事件配置->难度标识);
		请求胜利结局();
	});
}

void Event_system::请求胜利结局() {
	if (auto game = singleton<Game>(*this)) game->尝试请求进入结局(结局状态::胜利);
}

bool Event_system::是否处于敌人已参战的事件() const {
	return 状态.当前事件 && (状态.当前事件已交战 || !状态.当前事件敌人.empty());
}

bool Event_system::是否胜局已定() const {
	return 状态.当前事件 && 状态.当前事件->是否通关事件 && 状态.敌人已全部登场 && !遭遇->有存活敌人();
}

bool Event_system::当前事件允许永久货币掉落() const { return 状态.当前事件 && 状态.上下文 && !状态.上下文->is_debug; }

// --- Single events

调试启动结果 Event_system::调试启动事件(Res<EncounterEventResource> 事件资源, Id 调试阶段标识) {
	if (!事件资源) return 失败<调试启动结果>("missing_event");
	if (!事件资源->是否有效()) return 失败<调试启动结果>("invalid_event");
	_sync_scene_context();
	if (!tree()->current_scene()) return 失败<调试启动结果>("missing_scene");
	if (状态.当前事件 || _调试事件启动中) return 失败<调试启动结果>("event_running");
	if (!获取存活领队()) return 失败<调试启动结果>("missing_alive_player");

	_调试事件启动中 = true;
	defer([this, 事件资源, 调试阶段标识, 令牌 = 状态.场景令牌] {
		if (场景令牌有效(令牌)) start(运行调试事件(事件资源, 调试阶段标识, 令牌));
	});
	调试启动结果 结果;
	结果.reason = "started";
	结果.scheduled_count = int(事件资源->获取有效敌人生成列表().size());
	结果.event_name = 事件资源->获取提示文本();
	return 结果;
}

Task<> Event_system::运行调试事件(Res<EncounterEventResource> 事件资源, Id 调试阶段标识, std::uint64_t 场景令牌) {
	事件运行上下文 上下文;
	上下文.run_id = "debug";
	上下文.event_instance_id = "debug:" + std::to_string(状态.当前事件运行序号);
	上下文.event_seed = tree()->clock().microseconds() & 0x7fffffff;
	上下文.stage_id = 调试阶段标识.empty() ? Id("debug") : 调试阶段标识;
	状态.上下文 = 上下文;
	bool 已完成 = co_await 遭遇->执行事件(事件资源, 场景令牌);
	if (!场景令牌有效(场景令牌)) co_return; // the event was broken off, and another one may be running
	_调试事件启动中 = false;
	状态.上下文.reset();
	if (!已完成) 遭遇->清空当前事件();
}

void Event_system::调试停止当前事件() {
	作废场景令牌();
	for (auto& 敌人 : 状态.当前事件敌人)
		if (敌人.alive()) 敌人->free_later();
	if (auto 场景节点 = 状态.当前事件场景节点.alive()) 场景节点->free_later();
	遭遇->清空当前事件();
	状态.上下文.reset();
	悬赏->清除当前战斗悬赏();
	提示->立即隐藏();
}

// --- Difficulty and plan

操作结果 Event_system::设置当前难度配置(Res<EventDifficultyProfileData> 难度配置) {
	return 编排->设置当前难度配置(std::move(难度配置));
}
操作结果 Event_system::重新生成本局事件序列(std::int64_t 随机种子) { return 编排->重新生成本局事件序列(随机种子); }
bool Event_system::是否难度排除物品(Id 物品标识) const { return 保底->是否难度排除物品(物品标识); }
void Event_system::记录本局实际获得物品(const 物品定义& 物品) {
	保底->记录本局实际获得物品(物品);
	if (auto 目录 = singleton<物品目录>(*this)) 目录->记录本局获得(物品);
}
红色品质保底配置 Event_system::获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文) {
	return 保底->获取红色品质保底配置(std::move(事件上下文));
}
Value Event_system::导出本局存档() const { return 编排->导出本局存档(); }
操作结果 Event_system::验证本局存档(const Value& 快照) const { return 编排->验证本局存档(快照); }
操作结果 Event_system::导入本局存档(const Value& 快照) { return 编排->导入本局存档(快照); }

// --- For choice events

void Event_system::关闭通用事件界面() {
	if (auto 宿主 = 查找界面<事件界面宿主>()) 宿主->关闭通用事件界面();
}
Task<bool> Event_system::执行通用事件伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表) {
	return 站点->执行伏击(std::move(敌人条目列表));
}
Task<bool> Event_system::播放并等待通用事件普通宝箱(std::vector<Res<物品定义>> 物品列表, bool 关闭后保持角色事件停留) {
	return 宝箱->打开通用事件宝箱({.物品列表 = std::move(物品列表)}, 关闭后保持角色事件停留);
}
Task<bool> Event_system::播放并等待通用事件宝箱配置(Res<ChestRewardProfileData> 奖励配置,
                                                    std::optional<事件运行上下文> 事件上下文) {
	if (!奖励配置) co_return false;
	co_return co_await 宝箱->打开通用事件宝箱({.上下文 = 事件上下文, .奖励配置 = 奖励配置}, false);
}
操作结果 Event_system::设置下一场战斗悬赏(Id 悬赏类型, Res<MonsterBountyEventData> 配置) {
	return 悬赏->设置下一场战斗悬赏(悬赏类型, std::move(配置));
}
void Event_system::清除下一场战斗悬赏() { 悬赏->清除下一场战斗悬赏(); }

// --- For enemies that summon others

Vec2 Event_system::获取事件敌人生成位置(double 出生距离覆盖, Vec2 出生偏移, bool 朝左) {
	return 遭遇->获取召唤生成位置(出生距离覆盖, 出生偏移, 朝左);
}
bool Event_system::注册当前事件召唤敌人(Node2D& 敌人节点) { return 遭遇->注册召唤敌人(敌人节点); }
bool Event_system::请求敌人从屏幕右侧重新进场(Node2D& 敌人节点) { return 遭遇->从屏幕右侧重新进场(敌人节点); }

// --- Called by the parts

Task<bool> Event_system::等待(double 秒数, std::uint64_t 场景令牌) {
	if (秒数 > 0 && !co_await wait_seconds(秒数, {.pause = PauseRule::Stops})) co_return false;
	while (tree()->paused()) // a panel has opened in the frame in which the time was over
		if (!co_await 等待一帧(场景令牌)) co_return false;
	co_return 场景令牌有效(场景令牌);
}

Task<bool> Event_system::等待一帧(std::uint64_t 场景令牌) { co_return co_await next_frame() && 场景令牌有效(场景令牌); }

Node2D* Event_system::获取领队() const {
	Node2D* 存活领队 = 获取存活领队();
	return 存活领队 ? 存活领队 : dynamic_cast<Node2D*>(tree()->first_in_group(主角色组名));
}

Node2D* Event_system::获取存活领队() const {
	return 在场英雄<Node2D>(*tree(), 主角色组名).最近([](Node2D& 角色) { return -角色.world_position().x; });
}

Node2D* Event_system::获取最后存活角色() const {
	return 在场英雄<Node2D>(*tree(), 主角色组名).最近([](Node2D& 角色) { return 角色.world_position().x; });
}

void Event_system::调试日志(const char* 格式, ...) const {
	if (!输出调试日志) return;
	va_list 参数;
	va_start(参数, 格式);
	log_info("[EventSystem] %s", formatted_list(格式, 参数).c_str());
	va_end(参数);
}
