#pragma once
#include "engine/core/fields.h"
#include "engine/core/resource.h"

class HurtBox;
class PackedScene;
class StatusData;
class 狂暴特效;
class 紫菱龙;
struct HitResult;

// The settings of a dragon's stronger forms. The dragon includes them among its own fields by mixed_in_fields. All
// shares of health refer to the dragon's maximum health.
struct 紫菱龙阶段字段 {
	bool 精英 = false;
	double 精英最大血量加成 = 200, 精英攻击伤害加成 = 5;
	double 精英半血触发比例 = 0.5; // below this share of its health the dragon flies into a rage
	double 精英技能冷却缩减比例 = 0.25, 精英半血伤害增加比例 = 0.25;
	double 精英撞击击退倍率 = 0.5; // for every charge of an elite, even before its rage
	double 精英撞击晕眩时间 = 2;
	Res<StatusData> 精英撞击晕眩状态;
	Res<PackedScene> 精英半血特效场景;
	Vec2 精英半血特效偏移{0, -14};

	bool 强化 = false; // an elite with 强化 also uses the following settings in its rage
	double 强化回血触发比例 = 0.5, 强化回血间隔 = 5, 强化回血血量比例 = 0.05;
	int 强化回血次数上限 = 10;
	Res<PackedScene> 强化召唤死灵法师场景, 强化召唤骑士守卫场景, 强化召唤骷髅场景;
	Vec2 强化召唤缩放{3, 3};
	bool 强化召唤物提供击杀收益 = false;
	double 强化骷髅生成间隔 = 10;
	int 强化骷髅每批数量 = 2, 强化骷髅总上限 = 6;
	double 强化召唤出生间距 = 42;

	STRUCT_FIELDS(紫菱龙阶段字段, 精英, 精英最大血量加成, 精英攻击伤害加成, 精英半血触发比例, 精英技能冷却缩减比例,
	              精英半血伤害增加比例, 精英撞击击退倍率, 精英撞击晕眩时间, 精英撞击晕眩状态, 精英半血特效场景,
	              精英半血特效偏移, 强化, 强化回血触发比例, 强化回血间隔, 强化回血血量比例, 强化回血次数上限,
	              强化召唤死灵法师场景, 强化召唤骑士守卫场景, 强化召唤骷髅场景, 强化召唤缩放, 强化召唤物提供击杀收益,
	              强化骷髅生成间隔, 强化骷髅每批数量, 强化骷髅总上限, 强化召唤出生间距)
};

// The additional abilities of an elite dragon. Below half its health it flies into a rage that lasts until it dies: it
// hits harder, and its charge stuns. In its rage, a dragon with `强化` also heals itself and calls a knight, a
// necromancer and, from time to time, skeletons.
class 紫菱龙阶段 {
public:
	紫菱龙阶段(紫菱龙& 龙, const 紫菱龙阶段字段& 设置) : _龙(龙), _设置(设置) {}
	void 准备();             // call in the dragon's ready(); the rage may begin from now on
	void 更新(double delta); // call this in each fixed step
	void 结束();             // call this when the dragon dies
	bool 半血() const { return _半血; }

	double 攻击伤害(double 基础伤害) const;
	double 技能冷却倍率() const { return _半血 ? 1 - _设置.精英技能冷却缩减比例 : 1; }
	double 撞击击退(double 击退值) const { return 击退值 * (_设置.精英 ? _设置.精英撞击击退倍率 : 1); }
	void 撞中(HurtBox& 受击区域, const HitResult& 结果);

private:
	void 检查(double 血量, double 最大血量);
	void 回血(double delta);
	void 召唤骷髅(double delta);
	bool 召唤(const Res<PackedScene>& 场景, int 序号);

	紫菱龙& _龙;
	const 紫菱龙阶段字段& _设置;
	Ref<狂暴特效> _半血特效;
	bool _半血 = false, _已召唤帮手 = false;
	int _已生成骷髅 = 0, _已回血次数 = 0;
	double _回血剩余时间 = 0, _骷髅剩余时间 = 0;
};
