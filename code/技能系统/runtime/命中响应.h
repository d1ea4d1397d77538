#pragma once
#include "code/技能系统/runtime/技能事实.h"

class Record;
class SkillCaster;
class 战斗者;
struct HitResult;

// Lets equipment, core and passives change the hero's hits, and tells them the results. Also tells his core the facts
// that charge it, and tells the skill board which passives were triggered.
class 命中响应 {
public:
	explicit 命中响应(SkillCaster& 释放器) : _释放器(释放器) {}

	void 处理造成伤害前(战斗者& 目标, Record& 攻击数据);
	void 通知造成有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);
	void 报告核心充能事实(技能事实 事实);
	void 报告视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键 键);
	void 忘记视觉触发() { _已触发 = {}; }

private:
	void 应用一次性倍率(Record& 攻击数据);
	void 报告有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);

	static constexpr std::size_t 已触发数 = 512;
	struct 触发记录 {
		Id 技能标识;
		视觉触发键 键;
		bool operator==(const 触发记录&) const = default;
		std::size_t 位置() const;
	};
	SkillCaster& _释放器;
	int _被动事件编号 = 0;
	int _散击编号 = 0; // number of the latest hit without a cast; these hits count −1, −2, …
	// Triggers that have been shown, in a small hash table, so that a hit needs no search. A new trigger may overwrite
	// an older one, which can then be shown twice.
	std::array<触发记录, 已触发数> _已触发;
};
