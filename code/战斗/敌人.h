#pragma once
#include "code/战斗/战斗角色.h"
#include "code/掉落/敌人掉落字段.h"
#include "code/核心/死亡收益队列.h"

enum class 敌人难度档位枚举 : std::uint8_t;

enum class 受击移动类型枚举 : std::uint8_t { 陆行, 飞行 };
ENUM_NAMES(受击移动类型枚举, 陆行, 飞行)

// The base of all kinds of enemies: normal attacks in a rhythm, strength by the run's difficulty, and rewards when they
// die. A kind with special attacks overrides fixed() and calls 敌人::fixed() while no special attack is due. Summoned
// allies of the heroes can be of this class too; they are in the group "我方召唤单位", not in "敌人".
class 敌人 : public 战斗角色, public 敌人掉落字段, public 永久货币敌人, public 可结算死亡收益 {
public:
	// True if the next normal attack comes within this many seconds.
	bool 是否即将攻击(double 提前时间 = 0.35);
	// Breaks off the cycle of normal attacks; false if there was none. If `重新开始连击冷却` is true, the enemy then
	// rests as after a full cycle. If it is false, he may attack immediately.
	bool 重置攻击连击(bool 重新开始连击冷却 = false);
	void 重置眩晕后攻击连击() override;
	Record 获取当前普通攻击连击快照() const override;
	bool 是否忽略前景遮挡() const { return 受击移动类型 == 受击移动类型枚举::飞行; }

	void 开始死亡流程(const Record& 攻击数据 = {}) override;
	void 注册致死后续击退(const Record& 击退数据) override;
	void 禁用身体碰撞(bool 穿过地面 = false) override;
	void 结算排队死亡收益(const Record& 攻击数据) override; // only the first call counts
	bool 死亡收益已结算() const override { return _死亡收益已结算; }
	永久货币敌人类型枚举 获取永久货币敌人类型() const override { return 永久货币敌人类型; }
	bool 可掉落永久货币() const override { return 是否提供击杀收益; }

	敌人难度档位枚举 难度标准覆盖{}; // replaces the strength that the run's difficulty sets
	double 武器伤害倍率覆盖 = 1, 血量倍率覆盖 = 1;
	bool 启用攻击频率 = false; // false: the weapon attacks by its own timer
	受击移动类型枚举 受击移动类型 = 受击移动类型枚举::陆行;
	std::uint32_t 死亡后碰撞遮罩 = layers::World;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(敌人, 战斗角色, 难度标准覆盖, 武器伤害倍率覆盖, 血量倍率覆盖, 启用攻击频率, 受击移动类型, 死亡后碰撞遮罩)

protected:
	bool 可以离场() const override;
	// −1 if the point lies to the left, else 1.
	double 朝向点(Vec2 点) const { return 点.x < world_position().x ? -1 : 1; }
	// True if the enemy can both move and attack now, as a leap requires.
	bool 可以跃起() const;
	// Plays a sound at `位置`, by default where the enemy stands. Does nothing if any fighter has played the same sound
	// less than `最小间隔毫秒` ago.
	void 播放音效(Id 音效标识, int 最小间隔毫秒, double 音高范围 = 0, std::optional<Vec2> 位置 = {}) const;
	// Called once, at the death. Kinds of enemies with their own sound override it.
	virtual void 播放死亡音效() const { 播放音效("SFX_ENEMY_DEATH", 80); }

private:
	void 应用难度倍率();
	// What the enemy's ray meets now, or null.
	Collider* 查看前方();
	bool 有攻击目标(const Collider* 前方);

	bool _死亡已宣告 = false, _死亡收益已结算 = false;
};
