#pragma once
#include "code/战斗/敌人.h"

// A strong fighter with an axe. An elite charges once: he leaps low at the nearest hero, swings his axe on the way, and
// bounces off the hero he hits. Apart from that he only makes normal attacks.
class 兽人战士 : public 敌人 {
public:
	enum class 精英冲撞状态 : std::uint8_t { 待机, 冲撞中, 反弹中 };

	精英冲撞状态 获取精英冲撞状态() const { return _冲撞.状态; }
	// The nearest hero who is within reach and not behind another enemy; null if there is none.
	战斗者* 查找精英冲撞目标() const;

	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	// --- The charge, in px and px/s
	bool 是否精英 = false;
	double 精英冲撞触发距离 = 250;
	double 精英冲撞伤害 = 15, 精英冲撞击退值 = 150; // for a hit with his body; the axe has its own damage
	double 精英冲撞水平速度 = 300, 精英冲撞最大弹起高度 = 8;
	double 精英冲撞命中宽度 = 18;       // he hits heroes up to this far before or behind him
	double 精英冲撞普攻触发进度 = 0.25; // share of the way after which he swings the axe
	double 精英冲撞普攻击退身位数 = 3;  // knockback by the blade, in widths of the hero who is hit
	double 精英冲撞反弹水平速度 = 96, 精英冲撞反弹高度 = 5;

	void fixed(double delta) override;
	FIELDS(兽人战士, 敌人, 是否精英, 精英冲撞触发距离, 精英冲撞伤害, 精英冲撞击退值, 精英冲撞水平速度,
	       精英冲撞最大弹起高度, 精英冲撞命中宽度, 精英冲撞普攻触发进度, 精英冲撞普攻击退身位数, 精英冲撞反弹水平速度,
	       精英冲撞反弹高度)

private:
	bool 尝试精英冲撞();
	void 开始精英冲撞(战斗者& 英雄);
	void 清理精英冲撞状态(); // forgets the charge; a leap that has begun goes on until he lands
	void 推进冲撞();
	void 推进反弹();
	void 沿途挥砍();
	bool 挥砍已命中() const;
	bool 已撞上() const;
	void 击退挥砍目标();
	void 开始反弹();
	double 冲撞进度() const;
	double 弹起速度(double 最大高度) const;

	bool _已使用精英冲撞 = false;
	struct 冲撞 {
		精英冲撞状态 状态 = 精英冲撞状态::待机;
		Ref<战斗者> 英雄;
		double 方向 = 0;
		double 起点X = 0, 目标X = 0, 上一步X = 0;
		bool 已挥砍 = false;
		std::int64_t 挥砍编号 = 0; // the swing's attack id; 0: it has none, so its hit can't be recognised
	} _冲撞;
};
