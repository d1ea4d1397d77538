#pragma once
#include "engine/core/record.h"

// The result of a hit, passed to everybody who is notified of the hit.
struct HitResult {
	bool 是否闪避 = false;
	bool 是否招架 = false;
	bool 是否无敌 = false;           // invincibility frames stopped the hit
	bool 是否被完全拦截 = false;     // full immunity stopped the hit
	bool 是否被承伤裁决拦截 = false; // the fighter's own function 裁决最终承伤 reduced the damage to 0
	bool 是否本次致死 = false;       // this hit killed the fighter
	bool 是否暴击 = false;
	bool 是否被防御抵消 = false; // defence reduced the damage to its minimum
	bool 是否触发破甲 = false;
	bool 是否真实伤害 = false;
	double 基础物理伤害 = 0;
	double 暴击后伤害 = 0;
	// Rounded. For enemies this includes the damage that armour has absorbed, for heroes it doesn't.
	double 最终伤害 = 0;
	double 拦截前最终伤害 = 0;
	std::vector<Id> 完全免伤来源;
	double 伤害承受倍率 = 1;
	double 有效防御 = 0, 参与结算防御 = 0; // 参与结算防御: after the attacker's armour break
	bool 防御是否参与结算 = false;
	double 防御减伤率 = 0, 防御减免伤害 = 0;
	double 剩余血量 = 0;
	bool 是否死亡 = false; // also true if the fighter was dead or down before the hit
};
// True if the hit did damage: it was neither dodged nor blocked.
inline bool 有效命中(const HitResult& 结果) {
	return 结果.最终伤害 > 0 && !结果.是否闪避 && !结果.是否无敌 && !结果.是否被完全拦截;
}

// Options for resolving a hit; the hurt box reads them from the attack data.
struct 结算选项 {
	bool 是否真实伤害 = false;
	bool 忽略无敌 = false, 忽略闪避 = false, 忽略招架 = false, 忽略防御 = false, 忽略护甲 = false;
	bool 强制暴击 = false, 禁止暴击 = false;
	double 暴击率加成 = 0, 破甲率加成 = 0;
	double 固定最终伤害 = -1;
	bool 忽略伤害承受倍率 = false, 忽略最终伤害倍率 = false, 忽略完全免伤 = false;
	bool 不触发无敌帧 = false;
	const Record* 攻击数据 = nullptr;
};

struct 治疗结果 {
	double 基础治疗量 = 0, 治疗倍率 = 1, 有效治疗量 = 0;
	double 实际恢复量 = 0, 溢出治疗量 = 0;
	double 治疗前血量 = 0, 治疗后血量 = 0;
	Record 上下文; // data that the healer has passed along with the healing
};
