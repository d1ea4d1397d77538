#include "code/技能系统/核心/core_controller.h"

namespace {
constexpr double 重显试验能量 = 40; // energy for the test, so that the refilling is visible
}

// Gives the hero a core by the normal steps of a run. Level 2 needs a branch; if 分支标识 is empty, the first branch is
// taken.
bool CoreController::调试配置核心(const Res<CoreData>& 核心, int 等级, double 能量, Id 分支标识) {
	if (!核心) return false;
	重置核心();
	if (!选择核心(核心)) return false;
	if (等级 >= 2) {
		auto 选项 = 核心->获取进阶选项(分支标识);
		auto 全部 = 核心->获取合法进阶选项();
		if (!选项 && !全部.empty()) 选项 = 全部.front();
		if (!尝试应用核心进阶(选项)) return 重置核心(), false;
	}
	设置调试能量(能量);
	尝试触发核心();
	return true;
}

void CoreController::设置调试能量(double 数值) {
	double 之前 = std::exchange(当前能量, std::clamp(数值, 0.0, 最多能量()));
	if (!是否已满()) {
		是否准备完成 = _能量满后无目标 = false;
		if (当前周期状态 == 核心周期状态::准备完成) 进入(核心周期状态::充能中);
	}
	if (当前能量 != 之前) 通知能量变化(当前能量 - 之前);
}

bool CoreController::调试快速结束当前核心效果() {
	if (当前周期状态 != 核心周期状态::效果生效中) return false;
	中断效果阶段();
	return true;
}

// Shows how the panel refills after an effect, without running one.
bool CoreController::调试验证重显周期() {
	if (!当前核心) return false;
	if (当前能量 < 重显试验能量) 设置调试能量(重显试验能量);
	if (调试快速结束当前核心效果()) return true;
	当前面板显示能量 = 当前核心->能量上限;
	进入(核心周期状态::效果生效中);
	结束效果阶段();
	return true;
}

Id CoreController::获取周期状态名称() const { return enum_names(当前周期状态)[std::size_t(当前周期状态)].name; }
