#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/战斗/受击抗打断.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/core_data.h"
#include "code/技能系统/core_effect_data.h"
#include "code/技能系统/runtime/核心控制器.h"
#include "code/技能系统/核心/核心动作队列.h"
#include "engine/tree/node.h"

class EncounterEventResource;
class SkillCaster;
struct SkillTagChargeRuleData;
struct 技能事实;

enum class 核心周期状态 : std::uint8_t {
	未选择,
	充能中,
	准备完成,   // full; the effect starts as soon as it can
	效果生效中, // new energy counts towards the next activation
	结算缓冲,   // the effect has ended; a short break before the panel moves
	展示新能量, // the panel fills from 0 to the energy gained during the effect
};
ENUM_NAMES(核心周期状态, 未选择, 充能中, 准备完成, 效果生效中, 结算缓冲, 展示新能量)

// The core of a hero, his child "CoreController": which core he has, how skills charge it, and when its effect starts.
// He gets a core at an altar and keeps it for the run. It charges only in fights. The end of a fight or the hero's fall
// costs no energy. Everything is updated in fixed steps.
class CoreController : public Node, public 核心控制器, public 受击抗打断, public 本局存档参与者 {
public:
	// --- Changes of the core
	Signal<const CoreData*> 核心选择变化; // null: he has none now
	Signal<int> 核心等级变化;             // 0 without a core
	Signal<const CoreData*, Id> 核心分支变化;
	Signal<const CoreData&, Id> 核心已进阶;
	// --- Energy and effect
	// Current energy, energy when full, change, tag, the skill that has charged it.
	Signal<double, double, double, Id, Id> 核心能量变化;
	Signal<const CoreData&> 核心准备完成;
	Signal<const CoreData&, int, double> 核心已触发;         // level, energy beyond the full amount
	Signal<const CoreData&, int> 核心效果开始, 核心效果结束; // level
	Signal<double, double, double> 核心能量重显开始; // energy to which the panel refills, energy when full, seconds
	Signal<double, double> 核心能量重显完成;         // current energy, energy when full
	Signal<核心周期状态> 核心周期状态变化;

	// --- The current core
	bool 选择核心(const Res<CoreData>& 核心); // false if he has a core already, or can't have this one
	操作结果 尝试应用核心进阶(const Res<CoreEvolutionOptionData>& 选项);
	const CoreLevelData* 获取当前核心等级配置() const;
	// A number for the effect at the core's current level, by its name in the data.
	double 参数(Id 键, double 缺省) const;
	void 重置核心(); // takes his core away

	// --- Charging
	bool 尝试结算技能事实(const 技能事实& 事实); // true if the fact has charged the core
	// Called by 通知有效命中 for each hit by an active skill. The core remembers whether two different skills have hit in
	// this fight.
	void 通知不同技能连携完成(const SkillData& 技能);
	// All cores that these skills can charge; empty if he has a core.
	std::vector<Res<CoreData>> 获取可选核心(std::span<const Res<SkillData>> 主动技能列表) const;
	double 获取能量上限() const { return 当前核心 ? 当前核心->能量上限 : 缺省能量上限; }
	double 获取后台累计能量() const; // energy that came while the effect was running

	// --- Starting the effect
	bool 尝试触发核心();
	战斗者* _get_character_node() const { return _主人.get(); } // the hero; null if there is none
	SkillCaster* 获取技能释放器() const { return _释放器.alive(); }
	bool 是否处于断首突进连斩中() const;
	// Returns a new id for a volley of core arrows. These ids start far above the cast ids, so that the two never
	// clash.
	int 下一核心箭编号() { return ++_核心箭编号; }

	// --- Plays a clip of the hero, and calls 提交回调 at the clip's blow. Returns false if another clip is waiting
	// already; the effect must then strike without a clip.
	bool 请求播放核心动作(Id 动画名, std::function<void()> 提交回调, std::function<void()> 取消回调 = {}) {
		return _动作.请求(动画名, std::move(提交回调), std::move(取消回调));
	}
	bool 取消待执行核心动作() { return _动作.取消待执行(); } // false if the clip is playing already
	Id 获取待执行核心动作名称() const { return _动作.名称(); }

	// --- For tests and debug tools
	bool 调试配置核心(const Res<CoreData>& 核心, int 等级 = 1, double 能量 = 0, Id 分支标识 = {});
	void 设置调试能量(double 数值);
	bool 调试快速结束当前核心效果();
	bool 调试验证重显周期();
	Id 获取周期状态名称() const;
	double 获取周期剩余时间() const { return _周期剩余时间; }

	// --- Called by the hero's skills, by the hero when a hit would interrupt him, and by checkpoints
	void 处理造成伤害前(战斗者& 目标, Record& 攻击数据) override;
	void 通知任意直接有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) override;
	void 通知有效命中(const SkillData& 技能, 战斗者& 目标, Vec2 命中位置, int 施法编号) override;
	void 提交核心动作(int 动作令牌) override { _动作.提交(动作令牌); }
	bool 尝试消费受击抗打断() override;
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	// --- Settings
	std::vector<Res<CoreData>> 角色允许核心列表; // empty: all cores
	double 结算缓冲时间 = 1, 能量重显时间 = 0.6;
	double 后台能量上限倍率 = 1.5; // the energy can exceed 能量上限, up to this multiple of it
	Res<CoreData> 调试自动核心;    // he starts with it in debug mode

	// --- Read only: use the functions above to change them.
	Res<CoreData> 当前核心; // null: none
	int 当前核心等级 = 1;
	Id 当前核心分支ID;
	double 当前能量 = 0, 当前面板显示能量 = 0; // the panel's value stands still while the effect runs
	核心周期状态 当前周期状态 = 核心周期状态::未选择;
	bool 是否准备完成 = false; // the core has reported that it is full, and its effect has not started yet
	bool 是否处于敌人遭遇 = false;
	核心状态 核心效果状态;

	void enter() override;
	void exit() override;
	void fixed(double delta) override;
	FIELDS(CoreController, Node, 角色允许核心列表, 结算缓冲时间, 能量重显时间, 后台能量上限倍率, 调试自动核心)

private:
	static constexpr double 缺省能量上限 = 100; // used without a core

	void 认识伙伴();
	void 换上核心(const Res<CoreData>& 核心, int 等级);
	void 宣告核心();
	void 遭遇开始(const EncounterEventResource& 事件);
	void 遭遇结束(const EncounterEventResource& 事件);

	// --- Charging
	bool 允许结算(const 技能事实& 事实, const SkillTagChargeRuleData& 规则);
	void 被动冷却计时(double delta);
	bool 是否已满() const { return 当前核心 && 当前能量 >= 当前核心->能量上限; }
	double 最多能量() const { return 获取能量上限() * std::max(后台能量上限倍率, 1.0); }
	void 通知能量变化(double 变化量, Id 来源技能 = {});
	void 忘记命中();

	// --- The cycle of charging, effect and refilling
	void 进入(核心周期状态 状态);
	bool 周期倒数(double delta);
	void 准备就绪();
	void 准备计时(double delta);
	void 开始效果阶段();
	void 效果计时(double delta);
	void 核对效果结束(); // ends the phase when 核心效果状态 is empty
	void 结束效果阶段();
	void 中断效果阶段();
	void 取消效果();
	void 立即清空周期(); // cancels the effect and waiting clips; the energy stays
	void 倒下();
	void 开始重显();
	void 重显计时(double delta);

	// --- The running effect; null if none runs
	const CoreEffectData* 运行中的效果() const;
	void 技能已释放(const SkillData& 技能, const SkillContext& context);

	struct 存档内容;
	操作结果 读出存档(const Value& 快照, 存档内容& 到) const;

	核心动作队列 _动作{*this};
	Ref<战斗者> _主人;
	Ref<SkillCaster> _释放器;
	double _周期剩余时间 = 0, _重显起始真实能量 = 0;
	bool _能量满后无目标 = false, _正在触发 = false;
	int _核心箭编号 = 200'000'000; // the latest volley's id; far above the ids of casts and of other arrows

	// --- Hits of his active skills in this fight
	Ref<战斗者> _最近有效主动命中目标;
	Vec2 _最近命中位置;
	Id _最近有效主动技能ID, _首个命中技能ID;
	bool _已连携不同技能 = false;

	// --- Limits of charge rules: how often each has counted for a cast, and the waiting times of passive skills
	struct 施法结算 {
		int 编号;
		Id 标签, 结算键;
		int 次数;
	};
	struct 被动冷却 {
		Id 技能, 事实, 标签, 结算键;
		double 剩余时间;
		bool 同一规则(const 被动冷却& 另一个) const {
			return 技能 == 另一个.技能 && 事实 == 另一个.事实 && 标签 == 另一个.标签 && 结算键 == 另一个.结算键;
		}
	};
	std::vector<施法结算> _施法结算;
	std::vector<被动冷却> _被动冷却;
};
