#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/技能消耗.h"
#include "code/核心/金币结算.h"

class Node;
class Stats;

// How the miracle items in the player's bar change hits, skills, gold and drops; implemented by the miracle system.
// Each function passes a value through all items, in their order, and returns the result.
class 奇迹结算 {
public:
	virtual ~奇迹结算() = default;

	// --- Hits
	virtual double 修改暴击率加成(const Record& 攻击数据, Node& 承伤角色, double 当前暴击率加成) = 0;
	virtual double 修改破甲率加成(const Record& 攻击数据, Node& 承伤角色, double 当前破甲率加成) = 0;
	virtual double 修改造成伤害(const Record& 攻击数据, Node& 承伤角色, double 当前伤害) = 0;
	virtual double 修改承受伤害(Node& 承伤角色, double 当前伤害, const HitResult& 结果) = 0;
	virtual void 通知攻击被招架(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) = 0;
	virtual void 通知攻击造成暴击(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) = 0;
	// True: an item revives the hero at the end of the frame.
	virtual bool 尝试拦截复活面板(Stats& 属性) = 0;

	// --- Skills. Called when a hero has less energy than a skill needs (需要精力): an item may pay the missing part.
	virtual 消耗支付结果 尝试赊命支付(Node& 角色, Stats& 属性, double 需要精力) {
		return 失败<消耗支付结果>("not_enough_energy");
	}
	// Call when a cast was cancelled and an item had paid a part of its price.
	virtual void 撤销赊命(Node& 角色, Id 奇迹效果标识) {}
	virtual void 通知主动技能已释放(Node& 角色, double 实际精力消耗) {}

	// --- Gold and drops
	virtual 金币结算 结算金币收入(std::int64_t 数量, Id 来源) = 0;
	virtual double 获取经济物掉落概率总加成() = 0;
	virtual void 通知经济物实际掉落() = 0;
};
