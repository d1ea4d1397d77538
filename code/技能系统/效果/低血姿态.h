#pragma once
#include "code/技能系统/runtime/被动运行时.h"

class StatusData;

// Base of passives that are active while the hero has little health left. They give him bonuses, show a status, and
// report a fact to his core at intervals.
class 低血姿态 : public 被动运行时 {
public:
	低血姿态(Id source_system, bool 激活时报告) : _source_system(source_system), _激活时报告(激活时报告) {}
	void 更新加成() override;
	void on_detach() override { 显示状态(nullptr); }
	void on_process(double delta) override;
	void on_enemy_encounter_started(const EncounterEventResource& 事件, 视觉触发键 遭遇) override;

protected:
	virtual double 血量阈值() const = 0; // share of his maximum health
	virtual void 应用姿态() = 0;         // registers the bonuses
	virtual Res<StatusData> 姿态状态() const = 0;
	virtual double 报告间隔() const { return 3; } // seconds

	bool 是否低血() const;
	bool 激活中() const { return _激活中; }

private:
	void 显示状态(const Res<StatusData>& 状态);

	Id _source_system;
	bool _激活时报告, _激活中 = false;
	double _报告计时 = 0;
	Res<StatusData> _显示中;
};
