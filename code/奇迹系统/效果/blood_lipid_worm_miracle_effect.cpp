/*
 * Keeps one signed ratio for the run: 事件完成时 lowers it, and 推进 counts down to the ticks in which 跳动
 * applies it. Above zero the tick heals, below zero it goes through 流失, which also shows the loss
 * as a number. Until the first event is over, the ratio is 基础恢复比例.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/数值文本.h"
#include "engine/time/timeline.h"

namespace {
struct 血脂虫状态 {
	std::optional<double> 当前恢复比例; // empty until the first event is over
	STRUCT_FIELDS(血脂虫状态, 当前恢复比例)
};
// The ratio has no lower stop while events go on, hence the wide negative range.
DEFINE_FIELDS(血脂虫状态, field_range("当前恢复比例", -1000, 1))

// Heals the party at regular intervals. Each event makes the healing weaker, until it turns into a loss of health.
class BloodLipidWormMiracleEffect : public MiracleEffectResource {
	double 基础恢复比例 = 0.02, 每事件扣除比例 = 0.0025, 跳动间隔秒数 = 3;
	Vec2 流失跳字偏移{-14, -14}; // relative to where the numbers of hits appear
	血脂虫状态 状态;
	double _距下次跳动 = 0;

	奇迹效果状态 本局状态() override { return 状态; }
	double 恢复比例() const { return 状态.当前恢复比例.value_or(基础恢复比例); }

	void 激活时(MiracleController&) override { _距下次跳动 = 跳动间隔秒数; }

	void 事件完成时(MiracleController& 控制器) override {
		constexpr double 误差 = 1e-9; // tolerance for the rounding errors of many subtractions
		const double 之前 = 恢复比例(), 现在 = 之前 - 每事件扣除比例;
		// Snaps a tiny remainder to exactly 0, which the description compares with. From 0.02,
		// eight deductions of 0.0025 reach 0 and the ninth gives -0.0025.
		状态.当前恢复比例 = std::abs(现在) < 误差 ? 0 : 现在;
		// True only in the event that crosses below zero, so the turn is reported once.
		if (之前 >= 0 && 恢复比例() < 0) 控制器.延后通知奇迹负面触发(*this);
	}

	void 推进(MiracleController& 控制器, double delta) override {
		_距下次跳动 -= delta;
		if (_距下次跳动 > TimePassed::rounding) return;
		_距下次跳动 += 跳动间隔秒数;
		// The countdown goes on during events without enemies, but their ticks have no effect and
		// aren't made up for later.
		if (!控制器.是否处于非敌人事件()) 跳动(控制器);
	}

	void 跳动(MiracleController& 控制器) {
		const double 比例 = 恢复比例();
		double 合计 = 0;
		for (主角色& 英雄 : 在场英雄(*控制器.tree())) {
			const double 数值 = 英雄.属性节点->最大血量 * std::abs(比例);
			合计 += 比例 > 0 ? 英雄.属性节点->恢复血量(数值) : 流失(英雄, 数值);
		}
		// Covers a ratio of 0 and heroes at full health: nothing changed, so nothing is reported.
		if (合计 <= 0) return;
		比例 > 0 ? 控制器.通知奇迹触发(*this) : 控制器.通知奇迹负面触发(*this);
	}

	double 流失(主角色& 英雄, double 数值) const {
		Stats& 属性 = *英雄.属性节点;
		const double 之前 = 属性.血量;
		属性.设置血量(之前 - 数值);
		// Measured from the health itself, so the result is what was really lost, even if 设置血量
		// limits the value.
		const double 实际 = 之前 - 属性.血量;
		跳字层 层;
		if (auto 显示 = 实际 > 0 ? 层.寻找(英雄) : nullptr) {
			const Vec2 受击跳字 = 英雄.受击框 ? 英雄.受击框->伤害跳字偏移 : Vec2{};
			// Rounded up, so that a loss of 0.25 appears as 1 and not as 0.
			显示->create_hit_effect(int(std::ceil(实际)), 层.换算(英雄.world_position() + 受击跳字 + 流失跳字偏移));
		}
		return 实际;
	}

	std::string 获取当前积累提示(MiracleController&) override {
		auto 百分比 = [](double 数值) { return formatted("%.2f%%", 数值 * 100); };
		const double 比例 = 恢复比例();
		const std::string 扣除 = "-" + 百分比(每事件扣除比例) + "）";
		if (比例 == 0) return "恢复比例已归零（每过1个事件" + 扣除;
		const std::string 开头 = "每" + 数值文本(跳动间隔秒数) + "秒";
		if (比例 > 0) return 开头 + "恢复：" + 百分比(比例) + "最大生命（每过1个事件" + 扣除;
		return 开头 + "流失：" + 百分比(比例) + "最大生命（反噬中，每过1个事件再" + 扣除;
	}

	FIELDS(BloodLipidWormMiracleEffect, MiracleEffectResource, 基础恢复比例, 每事件扣除比例, 跳动间隔秒数, 流失跳字偏移)
};
DEFINE_FIELDS(BloodLipidWormMiracleEffect, field_range("基础恢复比例", 0, 1), field_range("每事件扣除比例", 0, 1),
              field_range("跳动间隔秒数", 0.5, 60))
}
