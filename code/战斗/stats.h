#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/战斗/hit_result.h"
#include "code/战斗/战斗伙伴.h"
#include "code/战斗/来源表.h"
#include "engine/tree/node.h"

class SkillContext;
class 状态管理器;
struct 添加状态结果;

// The fighter's child "Stats": has his numbers, and handles all that changes them, such as hits, healing, armour and
// effects. Each effect changes numbers under a source id of its own, so that it can undo exactly its own change. Every
// signal is sent before the function that causes it returns. Listeners may call functions of the same fighter.
class Stats : public Node, public 本局存档参与者 {
public:
	Signal<double, double> 血量变化;         // 当前, 最大
	Signal<double, double, double> 血量恢复; // health gained, 当前, 最大
	Signal<double, double> 防御变化, 法力值变化, 精力变化, 护甲值变化;
	Signal<double> 护甲上限变化;
	Signal<> 死亡; // sent once for each death
	Signal<Stats&> 致命一击被保留;
	Signal<bool> 等待休息站复活状态变化;
	Signal<double> 无敌帧开始;
	Signal<> 无敌帧结束, 闪避成功;
	Signal<const std::vector<Id>&, double, const HitResult&> 完全免伤拦截; // sources of the immunity, damage prevented
	Signal<double, double, double> 护甲吸收伤害;                           // damage absorbed, 当前, 最大
	Signal<double> 护甲被伤害击破;                                         // armour before the hit
	Signal<Id, double, const Record&> 来源型护甲自然到期;                  // source, armour left, context
	Signal<const 治疗结果&> 治疗结算完成;

	// --- Hits
	HitResult 结算受击(double 基础物理伤害, const Stats* 攻击者属性 = nullptr, double 暴击伤害倍率 = 2,
	                   const 结算选项& 选项 = {});
	double 受到伤害(double 伤害值) { return 结算受击(伤害值).最终伤害; }
	// Each call of a function 是否…成功 decides anew at random.
	bool 是否闪避成功();
	bool 是否招架成功();
	bool 是否暴击成功(double 额外暴击率 = 0) const;
	bool 可尝试触发破甲(double 额外破甲率 = 0) const;
	bool 是否触发破甲成功(double 额外破甲率 = 0) const;
	double 获取破甲防御倍率() const { return std::clamp(破甲防御倍率, 0.0, 1.0); }
	double 计算招架概率() const; // percent

	// --- Health
	void 设置血量(double 数值);
	治疗结果 结算治疗(double 基础治疗量, const Record& 上下文 = {});
	double 恢复血量(double 数值, const Record& 上下文 = {}) { return 结算治疗(数值, 上下文).实际恢复量; }
	void 设置致死保留(bool 是否保留); // a lethal hit leaves 1 health; `主角色倒下` then decides what happens
	void 设置等待休息站复活(bool 是否等待);
	bool 是否等待休息站复活() const { return _等待休息站复活; }
	bool 是否存活() const { return 血量 > 0 && !_等待休息站复活; }
	bool 血量是否已满() const;
	double 血量比例() const { return 血量 / std::max(最大血量, 1.0); }
	void 缩放血量上限(double 倍率);
	// The part of 最大血量 that comes from effects. Code that overwrites 最大血量 must add this part again.
	void 设置最大血量加成来源(Id 来源标识, double 加成);
	void 移除最大血量加成来源(Id 来源标识) { 设置最大血量加成来源(来源标识, 0); }
	double 获取最大血量加成() const { return _最大血量加成来源.合计(); }

	// --- Defence, mana, energy: each call sends the signal, even if nothing has changed
	void 设置防御(double 数值);
	void 恢复防御(double 数值) { 设置防御(防御 + 数值); }
	void 消耗防御(double 数值) { 设置防御(防御 - 数值); }
	void 设置法力值(double 数值);
	void 恢复法力值(double 数值) { 设置法力值(法力值 + 数值); }
	bool 消耗法力值(double 数值);
	bool 法力值是否已满() const;
	void 设置精力(double 数值);
	double 恢复精力(double 数值); // returns the energy gained, which the maximum may limit
	bool 消耗精力(double 数值);
	bool 精力是否已满() const;

	// --- Armour is counted separately for each source. To give armour from a source, compute the amount with
	// 计算护甲获取量. Then set the source's maximum, and after that its value.
	void 设置护甲值(double 新值);
	void 设置最大护甲值(double 新值);
	void 设置护甲值来源(Id 来源标识, double 数值);
	double 获取护甲值来源(Id 来源标识) const;
	void 增加护甲值来源(Id 来源标识, double 增量);
	double 移除护甲值来源(Id 来源标识);
	double 自然到期护甲值来源(Id 来源标识, const Record& 上下文 = {});
	void 设置最大护甲值来源(Id 来源标识, double 数值);
	void 移除最大护甲值来源(Id 来源标识);
	double 计算护甲获取量(double 基础护甲值) const { return std::max(基础护甲值, 0.0) * 获取护甲获取倍率(); }

	// --- Timers, in seconds; −1 means the fighter's own setting
	void 开始无敌帧(double 持续时间 = -1);
	void 清除无敌帧();
	bool 是否处于无敌帧() const { return _无敌帧剩余时间 > 0; }
	double 获取无敌帧剩余时间() const { return std::max(_无敌帧剩余时间, 0.0); }
	void 触发受击攻击冷却暂停(double 持续时间 = -1);
	bool 是否暂停攻击冷却计时() const { return _受击攻击冷却暂停剩余时间 > 0; }
	double 获取攻击冷却暂停剩余时间() const { return std::max(_受击攻击冷却暂停剩余时间, 0.0); }

	// --- Changes by effects, each under its source id. The functions 获取… without an id return the product of all
	// factors or the sum of all bonuses.
	void 设置伤害承受倍率来源(Id 来源标识, double 倍率) { _伤害承受倍率来源.设置(来源标识, 倍率); }
	void 移除伤害承受倍率来源(Id 来源标识) { _伤害承受倍率来源.移除(来源标识); }
	double 获取伤害承受倍率() const { return _伤害承受倍率来源.合计(); }
	void 设置最终伤害倍率来源(Id 来源标识, double 倍率) { _最终伤害倍率来源.设置(来源标识, 倍率); }
	void 移除最终伤害倍率来源(Id 来源标识) { _最终伤害倍率来源.移除(来源标识); }
	double 获取最终伤害倍率() const { return _最终伤害倍率来源.合计(); }
	void 设置造成伤害倍率来源(Id 来源标识, double 倍率) { _造成伤害倍率来源.设置(来源标识, 倍率); }
	void 移除造成伤害倍率来源(Id 来源标识) { _造成伤害倍率来源.移除(来源标识); }
	double 获取造成伤害倍率() const { return _造成伤害倍率来源.合计(); }
	void 设置受到治疗倍率来源(Id 来源标识, double 倍率) { _受到治疗倍率来源.设置(来源标识, 倍率); }
	void 移除受到治疗倍率来源(Id 来源标识) { _受到治疗倍率来源.移除(来源标识); }
	double 获取受到治疗倍率() const { return _受到治疗倍率来源.合计(); }
	void 设置护甲获取倍率来源(Id 来源标识, double 倍率) { _护甲获取倍率来源.设置(来源标识, 倍率); }
	void 移除护甲获取倍率来源(Id 来源标识) { _护甲获取倍率来源.移除(来源标识); }
	double 获取护甲获取倍率() const { return _护甲获取倍率来源.合计(); }
	void 设置防御倍率来源(Id 来源标识, double 倍率);
	void 移除防御倍率来源(Id 来源标识);
	double 获取防御倍率() const { return _防御倍率来源.合计(); }
	double 获取防御倍率来源(Id 来源标识) const { return _防御倍率来源.获取(来源标识).value_or(1); }
	void 设置临时防御加成来源(Id 来源标识, double 加成); // may be below 0
	void 增加临时防御加成来源(Id 来源标识, double 增量);
	void 移除临时防御加成来源(Id 来源标识);
	double 获取临时防御加成() const { return _临时防御加成来源.合计(); }
	void 设置攻击间隔倍率来源(Id 来源标识, double 倍率) { _攻击间隔倍率来源.设置(来源标识, 倍率); }
	void 移除攻击间隔倍率来源(Id 来源标识) { _攻击间隔倍率来源.移除(来源标识); }
	double 获取攻击间隔倍率() const { return _攻击间隔倍率来源.合计(); }
	void 设置敏捷倍率来源(Id 来源标识, double 倍率) { _敏捷倍率来源.设置(来源标识, 倍率); }
	void 移除敏捷倍率来源(Id 来源标识) { _敏捷倍率来源.移除(来源标识); }
	double 获取敏捷倍率() const { return _敏捷倍率来源.合计(); }
	void 设置敏捷起手速度倍率来源(Id 来源标识, double 倍率) { _敏捷起手速度倍率来源.设置(来源标识, 倍率); }
	void 移除敏捷起手速度倍率来源(Id 来源标识) { _敏捷起手速度倍率来源.移除(来源标识); }
	double 获取敏捷起手速度倍率() const { return _敏捷起手速度倍率来源.合计(); }
	void 设置暴击率倍率来源(Id 来源标识, double 倍率) { _暴击率倍率来源.设置(来源标识, 倍率); }
	void 移除暴击率倍率来源(Id 来源标识) { _暴击率倍率来源.移除(来源标识); }
	double 获取暴击率倍率() const { return _暴击率倍率来源.合计(); }
	void 设置武器伤害加成来源(Id 来源标识, double 加成) { _武器伤害加成来源.设置(来源标识, 加成); }
	void 移除武器伤害加成来源(Id 来源标识) { _武器伤害加成来源.移除(来源标识); }
	double 获取武器伤害加成() const { return _武器伤害加成来源.合计(); }
	void 设置闪避值加成来源(Id 来源标识, double 加成) { _闪避值加成来源.设置(来源标识, 加成); }
	void 移除闪避值加成来源(Id 来源标识) { _闪避值加成来源.移除(来源标识); }
	double 获取闪避值加成() const { return _闪避值加成来源.合计(); }
	void 设置完全免伤来源(Id 来源标识, bool 是否启用 = true);
	void 移除完全免伤来源(Id 来源标识) { _完全免伤来源.移除(来源标识); }
	bool 是否完全免伤() const { return !_完全免伤来源.为空(); }
	std::vector<Id> 获取完全免伤来源列表() const;

	double 获取有效防御() const;
	double 获取指定防御减伤率(double 指定防御) const;
	double 获取当前防御减伤率() const { return 获取指定防御减伤率(获取有效防御()); }
	double 获取有效敏捷() const { return std::max(敏捷, 0.0) * 获取敏捷倍率(); }
	double 获取有效暴击率() const { return std::clamp(std::max(暴击率, 0.0) * 获取暴击率倍率(), 0.0, 100.0); }
	double 获取破甲保底伤害() const { return 破甲保底伤害; }
	double 获取敏捷起手等待时间() const; // seconds before the first swing at a new opponent

	// Call this after writing the fields below: it clamps them and sends the signals of health, defence, mana and
	// energy.
	void 同步属性range();
	// Applies a new level: `写入` must write its numbers into the fields. With `回满`, health, mana and energy are full
	// afterwards. Otherwise health and mana keep their values, and energy rises by the same number as its maximum.
	void 换上等级属性(bool 回满, const std::function<void()>& 写入);

	// --- The fighter's other components
	const 战斗伙伴& 获取伙伴() const;
	// Statuses are kept by the fighter's child "StatusController". Callers of 添加状态 include 状态系统/状态管理器.h.
	状态管理器* 获取状态管理器() const { return 获取伙伴().状态.get(); }
	添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间 = -1, Node* 来源 = nullptr,
	                      const SkillContext* 上下文 = nullptr);
	void 添加Buff(Res<Resource> buff_data, double duration, const SkillContext* context = nullptr);

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	double 最大血量 = 100, 血量 = 100;
	double 最大防御 = 50, 防御 = 0;
	double 最大法力值 = 50, 法力值 = 50;
	double 最大精力 = 10, 精力 = 10;
	double 敏捷 = 0;
	double 敏捷起手等待最高时间 = 2, 敏捷起手等待最低时间 = 0.5;
	double 闪避值 = 0, 暴击率 = 0; // percent
	double 破甲率 = 0.1;           // 0 to 1
	bool 是否启用破甲 = true;
	double 破甲保底伤害 = 1, 破甲防御倍率 = 0.2;
	double 防御减伤常数 = 20, 最大防御减伤率 = 0.7, 最低伤害比例 = 0.08, 最低普通伤害 = 1;
	std::vector<double> 招架防御阈值{6, 12, 16, 20, 24};
	std::vector<double> 招架概率表{5, 8, 12, 16, 20}; // percent, one for each threshold
	double 招架超出增量 = 1, 招架概率上限 = 99;
	double 无敌帧时间 = 0.2, 受击后攻击冷却暂停时间 = 0;

	// Other classes may only read these two fields. To change armour, they must call the functions of this class.
	double 护甲值 = 0, 最大护甲值 = 0;

	void enter() override;
	void ready() override;
	void fixed(double delta) override;

	FIELDS(Stats, Node, 最大血量, 血量, 最大防御, 防御, 最大法力值, 法力值, 最大精力, 精力, 敏捷, 敏捷起手等待最高时间,
	       敏捷起手等待最低时间, 闪避值, 暴击率, 破甲率, 是否启用破甲, 破甲保底伤害, 破甲防御倍率, 防御减伤常数,
	       最大防御减伤率, 最低伤害比例, 最低普通伤害, 招架防御阈值, 招架概率表, 招架超出增量, 招架概率上限, 无敌帧时间,
	       受击后攻击冷却暂停时间)

private:
	// --- The steps of a hit
	bool 是否被挡下(const 结算选项& 选项, bool 完全免伤中, HitResult& 结果);
	double 结算暴击(double 伤害, const Stats* 攻击者属性, double 暴击伤害倍率, const 结算选项& 选项, HitResult& 结果);
	double 结算防御(double 伤害, const Stats* 攻击者属性, const 结算选项& 选项, HitResult& 结果);
	double 结算承伤裁决(double 伤害, const 结算选项& 选项, HitResult& 结果);
	void 承受(double 伤害, const 结算选项& 选项, HitResult& 结果);
	double 结算护甲(double 伤害);
	bool 抽中(double 百分比) const;

	void 消耗来源型护甲(double 吸收量);
	void 刷新最大护甲值();
	void 应用最大护甲值变化();
	void 报告临时防御变化(double 之前的加成);
	void 播放音效(Id 音效标识, double 附加音量分贝, int 最小间隔毫秒);
	void 伙伴到来() { _伙伴已过时 = true; }

	static constexpr auto 相乘 = 来源表::合成::相乘, 相加 = 来源表::合成::相加;
	来源表 _伤害承受倍率来源{相乘}, _最终伤害倍率来源{相乘}, _造成伤害倍率来源{相乘}, _受到治疗倍率来源{相乘},
	    _护甲获取倍率来源{相乘}, _防御倍率来源{相乘}, _临时防御加成来源{相加, 来源表::无下限},
	    _攻击间隔倍率来源{相乘, 0.05}, _敏捷倍率来源{相乘}, _敏捷起手速度倍率来源{相乘}, _暴击率倍率来源{相乘},
	    _武器伤害加成来源{相加}, _闪避值加成来源{相加}, _完全免伤来源{相加}, _护甲值来源{相加}, _最大护甲值来源{相加},
	    _最大血量加成来源{相加};
	bool _已死亡 = false, _致死保留 = false, _等待休息站复活 = false;
	double _无敌帧剩余时间 = 0, _受击攻击冷却暂停剩余时间 = 0, _基础最大护甲值 = 0;
	mutable 战斗伙伴 _伙伴;
	mutable bool _伙伴已过时 = true;
};
