#include "code/技能系统/效果/低血姿态.h"
#include "code/战斗/stats.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"

bool 低血姿态::是否低血() const { return 属性()->是否存活() && 属性()->血量比例() < 血量阈值(); }

void 低血姿态::更新加成() {
	_激活中 = 是否低血();
	if (_激活中)
		应用姿态();
	else
		收回加成();
	显示状态(_激活中 ? 姿态状态() : nullptr);
}

void 低血姿态::显示状态(const Res<StatusData>& 状态) {
	auto 管理器 = 主人()->child<StatusController>("StatusController");
	if (!管理器 || 状态 == _显示中) return;
	if (auto 之前 = std::exchange(_显示中, 状态)) 管理器->移除状态(之前->状态标识);
	constexpr double 不限时 = 99999;
	if (状态) 管理器->添加状态(状态, 状态->默认持续时间 > 0 ? 状态->默认持续时间 : 不限时, 主人());
}

void 低血姿态::on_process(double delta) {
	bool 刚激活 = false;
	if (是否低血() != _激活中) {
		更新加成();
		_报告计时 = 0;
		刚激活 = _激活中;
		if (刚激活) 报告视觉触发("低血激活");
	}
	if (!_激活中) return;
	if (到时(_报告计时, delta, 报告间隔()) || (刚激活 && _激活时报告))
		报告事实(SkillFactIds::PASSIVE_TRIGGER, _source_system);
}

void 低血姿态::on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键 遭遇) {
	if (_激活中) 报告视觉触发("低血激活", 遭遇);
}
