#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/技能系统/runtime/技能事实.h"
#include "code/技能系统/runtime/技能操作.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "engine/tree/node.h"

class AnimationPlayer;
class GuardCounterWindowEffectData;
class RangerCombatController;
class SkillInstance;
class SkillReleaseNode;
class 冷却调整;
class 命中响应;
class 圣遗物回声;
class 技能存档;
class 技能槽;
struct 技能运行状态;
struct 施法记录;
struct 消耗支付结果;
class 效果提交;
class 施法流程;
class 核心控制器;
class 武器技能动画;
class 被动技能组;
class 装备组件;
class 防守反击窗口;

// Manages a hero's skills: which he owns, casting, cool-downs and passives. It is the hero's child "SkillCaster". Other
// code should use only this class. Each task has a helper class in a file of its own; the helpers share 技能运行状态.
// Everything is updated in fixed steps, so a fight goes the same way at every game speed.
class SkillCaster : public Node, public 技能释放者, public 本局存档参与者 {
public:
	SkillCaster();
	~SkillCaster() override;

	Signal<const SkillData&, const SkillContext&> skill_cast; // the skill's effects have begun
	Signal<const SkillData&, Id> skill_failed;                // a cast was refused; the Id is the reason
	Signal<> 技能槽变化;                                      // a slot has another skill or level
	Signal<int, double, double> 技能冷却变化;                 // slot, seconds left, seconds of a whole cool-down
	Signal<const SkillData&, int> 技能等级变化;
	Signal<const SkillData&, const SkillData&, Id> 技能已进阶; // old skill, new skill, branch
	Signal<bool> 技能暂停状态变化;
	// The clip of a cast has ended: skill, cast id, true if the clip played to its end. The skill is null if the cast's
	// record no longer exists.
	Signal<const SkillData*, int, bool> 武器技能动画结束;
	// Tells the skill board that this passive was triggered, and by what.
	Signal<const SkillData&, Id, 视觉触发键> 被动技能视觉触发;
	// Emitted for every hit by the hero, even if the target dodges.
	Signal<战斗者&, const Record&, const HitResult&> 拥有者攻击有效命中;
	Signal<战斗者&, const Record&> 敌人被击败; // an enemy has died, whoever killed him; emitted in that fixed step
	Signal<const 技能事实&> 核心充能事实;
	Signal<const SkillData&, bool> 开关技能状态变化;
	Signal<> 即将存档; // runners now give him what they would have given him later

	// --- Partners
	战斗者* 主人() const { return _主人.get(); }
	装备组件* 获取装备组件() const;
	核心控制器* 获取核心控制器() const { return _核心.get(); }

	// --- Owned skills. Slots are counted from 0. For a skill that he doesn't own, the functions return null, −1, 0 or
	// false.
	std::span<const std::shared_ptr<SkillInstance>> skill_instances() const;
	SkillInstance* 获取技能实例(int 槽) const;
	int 获取技能数据槽索引(Id 技能标识) const;
	Res<SkillData> 获取拥有技能数据(Id 技能标识) const;
	int 获取技能等级(Id 技能标识) const;
	bool 是否拥有技能(Id 技能标识) const { return 获取技能数据槽索引(技能标识) >= 0; }
	bool 是否技能满级(Id 技能标识) const;
	std::vector<int> 获取可占用技能槽索引列表() const; // slots of skills that count towards 最大可占用技能槽数
	bool 是否可占用技能槽已满() const;
	std::vector<标签统计> 获取核心选择标签统计(double 主标签分值 = 2, double 副标签分值 = 1) const;

	// --- Learning
	void 设置技能列表(std::span<const Res<SkillData>> 技能列表); // skills that he already owns keep their level
	bool 添加技能(Res<SkillData> 技能, int 等级 = 1);
	bool 替换技能(int 槽, Res<SkillData> 技能);
	技能操作结果 尝试获得技能(Res<SkillData> 技能);
	技能操作结果 尝试升级技能(Id 技能标识);
	技能操作结果 尝试应用技能进阶(Id 来源技能标识, const Res<SkillEvolutionOptionData>& 选项);
	技能选择结果 尝试应用技能选择(const SkillOfferData& 选择);
	技能操作结果 调试获取技能(Res<SkillData> 技能);
	技能操作结果 调试设置技能等级(Res<SkillData> 技能, int 等级, bool 没有就获得 = true);
	技能操作结果 调试选择技能进阶分支(Res<SkillData> 来源, const Res<SkillEvolutionOptionData>& 选项,
	                                  bool 没有就获得 = true);

	// --- Casting. `手动请求`: the player tapped the skill. True: the cast began or will begin later, or it switched a
	// running skill off.
	bool cast_skill(int 槽, bool 手动请求 = false);
	bool cast_skill_data(Res<SkillData> 技能); // learns the skill first if needed
	// Registers a condition. While any registered condition is true, casts are postponed, so that they don't interrupt
	// an action. 排空延后手动施法 starts the postponed casts.
	void 设置手动施法延后条件(Object& 要求者, std::function<bool()> 条件);
	void 清除手动施法延后条件(const Object& 要求者);
	void 排空延后手动施法();
	const 施法记录* 获取施法记录(int cast_uid) const;
	// The price of casting this skill now, and whether he can pay it.
	消耗支付结果 询问消耗(const SkillInstance& 实例) const;

	// --- The animation clip of a cast, and follow-up strikes within the same cast
	bool 是否武器技能动画施法有效(int cast_uid) const; // the clip of this cast is playing
	bool 是否处于武器技能动作中() const;
	bool 是否处于断首突进连斩中() const;
	bool 请求追加武器技能(const SkillContext& context, int 最大追加次数); // below 0: no limit
	void 取消职业技能动作();

	// --- Effects. 提交技能效果 applies the effects of a running cast. 提交外部技能效果 applies the effects of any
	// skill, without a cast and for free.
	bool 提交技能效果(int cast_uid, bool 是否追加释放 = false);
	bool 提交外部技能效果(Res<SkillData> 技能, int 技能等级 = 1);
	// Call this when a lasting effect has struck again. The hero's passives then react as if he had cast the skill
	// again.
	void 通知技能效果命中(const SkillContext& context);
	void 报告核心充能事实(技能事实 事实);
	// Tells the hero's core a fact about this cast.
	void 报告核心充能事实(const SkillContext& context, Id 事实标识, Id source_system);
	void 报告被动技能视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键 键 = {});

	// --- Hits that he deals, hits on him, and loot
	void 处理造成伤害前(Node& 目标, Record& 攻击数据) override;
	void 通知造成有效命中(Node& 目标, const Record& 攻击数据, const HitResult& 结果) override;
	void 通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果) override;
	double 获取物品掉落概率倍率(Node& 敌人, const Resource& 掉落条目, const Record& 攻击数据) override;
	int 获取物品掉落额外数量(Node& 敌人, const Resource& 掉落条目, const Resource& 物品,
	                         const Record& 攻击数据) override;

	// --- The guard window: enemies' attacks do no damage, but their damage is summed up for a counter-blow at the end
	bool 开始防守反击窗口(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果);
	bool 是否处于防守反击窗口() const;
	double 获取防守反击累计伤害() const;

	// --- Cool-downs. 缩短… and 延长… return true if any cool-down has changed.
	bool 缩短其他主动技能冷却(const SkillData& 除外, double 秒数);
	bool 缩短全部主动技能剩余冷却比例(double 比例);
	bool 缩短全部占槽主动技能冷却(double 秒数);
	bool 缩短施法冷却(int cast_uid, double 总时长倍率); // also works before the cool-down has begun
	bool 延长施法冷却(int cast_uid, double 总时长倍率);
	void 设置技能冷却(int 槽, double 秒数);
	void 重置技能冷却(Id 技能标识);
	// Casts the skill once more for free after 延迟时间 seconds, with weaker effects and without charging the core.
	bool 请求圣遗物回声施法(int 槽, Res<SkillData> 技能, int 技能等级, double 延迟时间 = 0.4, double 效果倍率 = 0.45);
	void 取消全部圣遗物回声施法();

	// --- Skills that run until they are switched off. A new 运行时 for the same skill ends the old one.
	void 注册开关技能运行时(const SkillData& 技能, 开关技能运行时& 运行时);
	void 注销开关技能运行时(const SkillData& 技能, const 开关技能运行时& 运行时);
	开关技能运行时* 获取开关技能运行时(Id 技能标识) const;
	bool 是否开关技能开启中(Id 技能标识) const;

	// --- Pauses and locks. Each lasts until all of its sources have been removed. A pause stops casts, cool-downs and
	// passives; a lock breaks off the running cast and prevents new ones.
	void 设置技能暂停来源(Id 来源标识, bool 是否暂停);
	void 设置事件暂停(bool 是否暂停) override { 设置技能暂停来源("character_event", 是否暂停); }
	bool 技能运行是否暂停() const;
	void 设置施法锁定来源(Id 来源标识, bool 是否锁定) override;
	bool 是否施法锁定() const;

	// Call this before a checkpoint is written. The checkpoint keeps the price of a cast, but neither its clip nor its
	// runners. So the blow falls now, and healing that was still to come comes now.
	void 准备存档();
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	// --- Helpers, public only so that they can use each other
	std::unique_ptr<技能运行状态> 状态;
	std::unique_ptr<技能槽> 槽;
	std::unique_ptr<施法流程> 施法;
	std::unique_ptr<武器技能动画> 动画;
	std::unique_ptr<效果提交> 提交;
	std::unique_ptr<命中响应> 命中;
	std::unique_ptr<防守反击窗口> 防守;
	std::unique_ptr<冷却调整> 冷却;
	std::unique_ptr<圣遗物回声> 回声;
	std::unique_ptr<被动技能组> 被动组;
	std::unique_ptr<技能存档> 存档;
	// Ends the running clip, waiting follow-ups, a waiting retry and the guard window, without refunds.
	void 中断技能动作();
	[[gnu::format(printf, 3, 4)]] void 调试日志(const SkillData* 技能, const char* 格式, ...) const;

	// --- Settings
	std::vector<Res<SkillData>> 技能数据列表; // the skills that he begins with …
	std::map<Id, int> 技能等级表;             // … and their levels, by skill id
	int 最大可占用技能槽数 = 2;
	bool 输出调试日志 = false;
	bool 自动释放 = false;
	double 自动释放检测间隔 = 0.1;
	bool 优先使用武器技能动画 = true;
	Id 通用近战技能动画节点名 = "通用近战技能动画", 技能释放节点名 = "技能释放节点";
	double 技能释放重试延迟 = 0.1;
	Ref<RangerCombatController> 职业战斗控制器;
	Ref<AnimationPlayer> 职业技能动画播放器;
	Ref<SkillReleaseNode> 职业技能释放节点;

	void enter() override;
	void exit() override;
	void fixed(double delta) override;
	FIELDS(SkillCaster, Node, 技能数据列表, 技能等级表, 最大可占用技能槽数, 输出调试日志, 自动释放, 自动释放检测间隔,
	       优先使用武器技能动画, 通用近战技能动画节点名, 技能释放节点名, 技能释放重试延迟, 职业战斗控制器,
	       职业技能动画播放器, 职业技能释放节点)

private:
	void 倒下();
	void 自动施法(double delta);
	void 认识伙伴();
	void 宣告击败(Node& 敌人, const Record& 攻击数据);
	Ref<战斗者> _主人;
	Ref<核心控制器> _核心;
	double _自动释放倒计时 = 0;
	std::map<Id, Ref<开关技能运行时>> _开关; // by skill id
};
