/*
 * Runs six load phases as one routine, and each builds on the heroes, enemies and equipment that
 * the earlier ones left in the scene, so their order can't be changed freely. Each phase goes
 * through 采样阶段, which warms up, records with the parent's sampler and appends a result to _阶段报告.
 * The parent must be a 后期性能模拟场景 that has already made its sampler, because neither is checked
 * here. 完成 hands the collected results to the parent, which writes them.
 */
#include "objects/screen/后期基准测试.h"
#include "code/事件系统/event_system.h"
#include "code/战场/前景遮挡管理器.h"
#include "code/武器/死灵黑烟.h"
#include "engine/draw/view.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "objects/screen/后期性能模拟场景.h"

DEFINE_FIELDS(后期基准测试)

后期性能模拟场景& 后期基准测试::模拟() const { return static_cast<后期性能模拟场景&>(*parent()); }

void 后期基准测试::ready() { start(运行()); }

Task<> 后期基准测试::运行() {
	constexpr double 遮挡预热 = 2;
	auto& 模拟 = this->模拟();
	const double 预热 = 模拟.预热秒数, 采样 = 模拟.采样秒数;
	// Phases with full equipment are never sampled for less time than the others: 20 s in 采样秒数
	// wins over 15 s in 满配采样秒数.
	const double 满配预热 = 模拟.满配预热秒数, 满配采样 = std::max(采样, 模拟.满配采样秒数);
	(void)co_await next_frame();
	模拟.取消冷却上限();
	co_await 采样阶段("01_单战士空闲", 预热, 采样);

	模拟.生成并配置游侠();
	co_await 采样阶段("02_双角色空闲", 预热, 采样);

	co_await 采样无遮挡阶段("03_双角色空闲_暂停前景遮挡", 遮挡预热, 采样);

	// Without the legion the later phases make no sense, but the three results so far are still
	// reported.
	if (!co_await 启动后期军团()) co_return 完成();
	co_await 采样阶段("04_双角色_后期八敌人_基础装备", 预热, 采样);

	模拟.配置战士满配();
	模拟.应用满槽奇迹物();
	co_await 采样阶段("05_后期八敌人_单战士满配施法", 满配预热, 满配采样);

	模拟.配置游侠满配();
	co_await 采样阶段("06_后期八敌人_双角色满配施法", 满配预热, 满配采样);
	完成();
}

Task<> 后期基准测试::采样阶段(std::string 名称, double 预热秒数, double 采样秒数) {
	log_info("[PERF_PHASE_BEGIN] %s", 名称.c_str());
	模拟().设置阶段(名称 + " 预热");
	// Done before the warm-up, so that the cost of freeing the smoke stays out of the sample.
	清理上阶段黑烟();
	(void)co_await wait_seconds(预热秒数);
	模拟().设置阶段(名称 + " 采样");
	模拟().采样().开始();
	(void)co_await wait_seconds(采样秒数);
	// The samples outlive 停止. The result is taken without a wait in between, since its node counts
	// are those of the moment of the call.
	模拟().采样().停止();
	auto& 结果 = _阶段报告.emplace_back(模拟().采样().获取结果(名称));
	log_info("[PERF_RESULT] %s", write_json(field_type<阶段结果>().write(&结果), {.sorted = true}).c_str());
}

Task<> 后期基准测试::采样无遮挡阶段(std::string 名称, double 预热秒数, double 采样秒数) {
	auto& 遮挡 = *模拟().前景遮挡;
	// Compare this phase with the one before it: the scene is the same, so the difference is the
	// cost of the occlusion.
	const Refresh 原更新模式 = std::exchange(遮挡.遮罩视口->refresh, Refresh::Never);
	遮挡.set_pause_mode(PauseMode::Disabled);
	log_info("[PERF_OCCLUSION] enabled=false");
	co_await 采样阶段(std::move(名称), 预热秒数, 采样秒数);
	遮挡.遮罩视口->refresh = 原更新模式;
	遮挡.set_pause_mode(PauseMode::Inherit);
	log_info("[PERF_OCCLUSION] enabled=true");
}

Task<bool> 后期基准测试::启动后期军团() {
	constexpr std::int64_t 最多等待毫秒 = 15000;
	auto 结果 = singleton<Event_system>(*this)->调试启动事件(模拟().后期怪物军团, "performance_probe");
	if (!结果) {
		log_error("后期性能模拟场景无法启动怪物军团：%s", 结果.reason.c_str());
		co_return false;
	}
	模拟().设置阶段("等待后期敌群生成");
	const auto 期限 = tree()->clock().milliseconds() + 最多等待毫秒;
	// Running out of time isn't a failure: the test goes on with the enemies that have come, and
	// the log shows both numbers.
	while (tree()->group_size(分组::敌人) < 结果.scheduled_count && tree()->clock().milliseconds() < 期限)
		(void)co_await wait_seconds(0.25);
	模拟().保持敌人存活();
	log_info("[PERF_ENCOUNTER_READY] expected=%d actual=%d", 结果.scheduled_count, tree()->group_size(分组::敌人));
	co_return true;
}

// Smoke left over from the previous phase would distort the next measurement.
void 后期基准测试::清理上阶段黑烟() {
	// free_later, because the walk is still going through the tree.
	tree()->root().each([](Node& 节点) {
		if (dynamic_cast<死灵黑烟*>(&节点)) 节点.free_later();
	});
}

void 后期基准测试::完成() {
	模拟().设置阶段("完成");
	const Value 报告 = Value::Dict{{"generated_unix", tree()->clock().unix_seconds()},
	                               {"renderer", tree()->device().renderer},
	                               {"display_driver", tree()->device().display_driver()},
	                               {"phases", field_type<std::vector<阶段结果>>().write(&_阶段报告)}};
	// The report is also its own summary, so the log receives all of it.
	模拟().完成("late_game_performance_report.json", "PERF", 报告, 报告);
}
