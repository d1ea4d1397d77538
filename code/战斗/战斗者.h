#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/普攻节奏.h"
#include "engine/physics/moving_body.h"

class AnimationPlayer;
class BasicMoveNode;
class HurtBox;
class Ray;
class Stats;
class 武器组件;
struct 行动限制;
enum class 行动枚举 : std::uint8_t;

// The common base of heroes and enemies. It is a body that finds its components, which are children with fixed names.
// It also has the animations for standing, being hit and being stunned, and the rhythm of normal attacks.
class 战斗者 : public MovingBody {
public:
	// --- May he act?
	// Returns the first thing that prevents the action, with the id of the effect that causes it. States, normal
	// attacks, weapons and skills all call this. They still check conditions of their own, such as a cool-down, a
	// missing target or a busy weapon. Cheap enough to call for every fighter in every step.
	行动限制 获取行动限制(行动枚举 行动) const;

	// --- Being hit
	virtual void 记录最近受击数据(const Record& 攻击数据);
	const Record& 获取最近受击攻击数据() const { return _最近受击攻击数据; } // empty if there was none
	// After this call the fighter's first swing at the attacker comes without the usual wait.
	virtual void 记录敏捷接敌攻击者(const Record& 攻击数据);
	virtual void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {}
	// Lets the fighter change the damage of a hit; only called if 有承伤裁决() returns true. `结果` doesn't have the
	// final damage yet.
	virtual double 裁决最终承伤(const Record& 攻击数据, const HitResult& 结果, double 候选伤害) { return 候选伤害; }
	virtual bool 有承伤裁决() const { return false; }
	// Called when the fighter has killed somebody.
	virtual void 处理造成角色击杀(Node& 被击杀角色, const Record& 攻击数据, const HitResult& 结果) {}

	// --- Control: stunned or held as long as any source says so
	virtual void 设置控制状态来源(Id 来源标识, bool 是否启用);
	virtual bool 是否处于控制状态() const { return !_控制状态来源.empty(); }
	virtual void 重置眩晕后攻击连击();

	// --- Normal attacks
	// Returns entries for the attack data, which say which swing of the cycle is starting. The weapon adds them to the
	// data of that swing.
	virtual Record 获取当前普通攻击连击快照() const { return 节奏.获取当前普通攻击连击快照(); }
	// Only heroes override these; for other fighters they do nothing.
	virtual void 设置连击数加成来源(Id 来源标识, int 加成) {}
	virtual void 移除连击数加成来源(Id 来源标识) {}
	virtual void 设置连击冷却缩减来源(Id 来源标识, double 缩减) {}
	virtual void 移除连击冷却缩减来源(Id 来源标识) {}
	普攻节奏 节奏{*this};

	// --- Animations
	static constexpr Id 待机动画 = "idle", 静止动画 = "RESET", 受伤动画 = "hurt", 死亡动画 = "die";
	void 播放受伤动画();
	// Returns to the animation for standing or walking, unless the fighter is being hit, stunned or dead.
	void 更新待机动画状态();

	// True for a dead fighter, and for a hero who is down.
	bool 已死亡() const { return _已死亡; }

	// The fighter's kind, such as objects/character/史莱姆王; by default the path of his scene. Some sounds are chosen
	// by words in this name.
	Id 种类;
	Ref<Node2D> 图形节点;
	Ref<AnimationPlayer> 动画播放器;
	Ref<HurtBox> 受击框;
	Ref<BasicMoveNode> 移动节点;
	Ref<Stats> 属性节点;
	Ref<Ray> 敌人检测射线;
	Ref<武器组件> 武器控制节点;

	double 攻击频率 = 1; // seconds between two swings of a cycle; the weapon may add more seconds
	int 连击数 = 2;      // swings in a cycle
	double 连击冷却 = 1; // seconds after a cycle
	bool 启用武器连招 = false;
	double 连招前攻击间隔倍率 = 0.5;

	void enter() override;
	void ready() override;
	FIELDS(战斗者, MovingBody, 种类, 图形节点, 动画播放器, 受击框, 移动节点, 属性节点, 敌人检测射线, 攻击频率, 连击数,
	       连击冷却, 启用武器连招, 连招前攻击间隔倍率)

protected:
	// The first weapon below the graphics, or else the first one anywhere below the fighter.
	void 查找武器();
	virtual void _进入控制状态表现();
	virtual void _退出控制状态表现() { 更新待机动画状态(); }
	virtual bool _should_play_idle_animation() const;
	bool _is_holder_animation_blocking_attack() const;
	// Overridden by subclasses with more reasons to stand still, such as an event.
	virtual 行动限制 获取牵制() const;

	Record _最近受击攻击数据;
	std::vector<Id> _控制状态来源;
	bool _已死亡 = false;
	bool _待进入受伤状态 = false; // true: the hurt state begins in the next step; only for subclasses with such a state

private:
	void 受伤动画结束(Id 动画名);
};

// The Stats of a hurt box, a fighter or a part of a fighter; null if there are none.
Stats* 查找属性(Node* 对象);
// The attacker of a hit; null if he is unknown or gone.
Node* 查找攻击者(const Record& 攻击数据);
