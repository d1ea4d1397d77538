#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/位移运行器.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/hitstop_manager.h"
#include "engine/time/timeline.h"

namespace {
constexpr Id 免伤来源 = "hunt_core";
constexpr Id 血怒分支 = "blood_rage";
constexpr double 标记音效延迟 = 0.2;

bool 在前方(const 战斗者& 主人, const 战斗者& 目标, double 余量) {
	return 目标.world_position().x > 主人.world_position().x + 余量;
}
double 水平距离(const 战斗者& 一个, const 战斗者& 另一个) {
	return std::abs(一个.world_position().x - 另一个.world_position().x);
}

// The hero's dash at his prey. It ends at the context's hit_position or at the prey's body, and is given up when the
// hero or the prey dies, or when the prey is no longer ahead.
class HuntCoreRushRunner : public 位移运行器 {
public:
	using 到达回调 = std::function<void(战斗者*)>; // gets null if the prey is gone
	HuntCoreRushRunner(const SkillContext& context, double 前方余量, 到达回调 到达)
	    : 位移运行器(context, "hunt_core_rush"), _前方余量(前方余量), _到达(std::move(到达)) {}

	bool setup(double 持续时间) {
		return 可继续() && 开始位移(context.hit_position, 持续时间, false, context.target());
	}

private:
	bool 可继续() const {
		auto 主人 = context.caster.alive(), 目标 = context.target();
		return 仍存活(主人) && 仍存活(目标) && 在前方(*主人, *目标, _前方余量);
	}
	void 运行(double) override {
		if (可继续()) return;
		取消位移();
		free_later();
	}
	void 位移结束(bool 到达) override {
		free_later();
		if (到达) _到达(context.target());
	}

	double _前方余量;
	到达回调 _到达;
};

struct 猎杀 {
	Ref<战斗者> 目标;
	Ref<Node2D> 标记;
	Ref<Node> 突进; // only during the dash
	bool 动作已排队 = false, 是否追加猎杀 = false;
	int 剩余追加次数 = 0;
};

// The hero marks the enemy with the smallest share of health left, waits until no other enemy is in the way, dashes at
// the marked enemy and strikes once. No blow can hurt the hero from the mark until he strikes.
class HuntCoreEffectData : public CoreEffectData {
public:
	bool can_trigger(CoreController& 控制器, 核心触发& 触发, const 核心状态& 状态) const override;
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override;
	void cancel(CoreController& 控制器, 核心状态& 状态) const override;

	Id 敌人组名 = 分组::敌人;
	double 阻挡纵向容差 = 48; // px up or down; enemies farther off don't block the way
	double 阻挡边界容差 = 2, 前方判定边界容差 = 2;
	Id 核心武器动画名 = "猎杀核心攻击";
	Res<SkillVfxData> 头顶标记表现, 突进残影表现, 命中表现;

	FIELDS(HuntCoreEffectData, CoreEffectData, 敌人组名, 阻挡纵向容差, 阻挡边界容差, 前方判定边界容差, 核心武器动画名,
	       头顶标记表现, 突进残影表现, 命中表现)

private:
	// --- Choosing the prey
	在场者<战斗者> 敌人们(const 战斗者& 主人) const { return 在场敌人(*主人.tree(), 敌人组名); }
	战斗者* 伤得最重(const 战斗者& 主人) const; // the nearest enemy if nobody is hurt
	战斗者* 最近(const 战斗者& 主人, const Node* 除外 = nullptr) const;
	bool 可出手(const 战斗者& 主人, const 战斗者& 目标, const 猎杀& 这次) const;
	void 标记(战斗者& 主人, 战斗者& 目标, 猎杀& 这次) const;
	static void 播放标记音效(战斗者& 主人, Vec2 位置) { 播放核心音效(主人, "SFX_CORE_HUNT_MARK", 位置, 0.02, 100); }
	bool 改换目标(CoreController& 控制器, 核心状态& 状态) const; // false: no enemy is left, and the hunt has ended

	// --- Dash and blow
	void 排队动作(CoreController& 控制器, 猎杀& 这次) const;
	void 突进(CoreController& 控制器) const;
	Vec2 突进终点(const CoreController& 控制器, Vec2 起点, Vec2 目标位置) const;
	void 到达(CoreController& 控制器, 战斗者* 目标) const;
	HitResult 斩击(CoreController& 控制器, 战斗者& 主人, 战斗者& 目标) const;
	void 追猎下一个(CoreController& 控制器, 核心状态& 状态, const Node* 死者) const;
};
DEFINE_FIELDS(HuntCoreEffectData, field_range("阻挡纵向容差", 0, 160), field_range("阻挡边界容差", 0, 16),
              field_range("前方判定边界容差", 0, 32))

void 面向前方(战斗者& 主人) {
	if (主人.移动节点) 主人.移动节点->设置朝向符号(1);
}

// --- Choosing the prey

战斗者* HuntCoreEffectData::伤得最重(const 战斗者& 主人) const {
	战斗者* 最重 = nullptr;
	double 最低 = 0;
	for (战斗者& 谁 : 敌人们(主人)) {
		auto 属性 = 谁.属性节点.get();
		if (!属性 || 属性->血量 >= 属性->最大血量) continue;
		double 比例 = 属性->血量比例();
		bool 更近 = 最重 && 水平距离(谁, 主人) < 水平距离(*最重, 主人);
		if (!最重 || 比例 < 最低 - 0.0001 || (更近 && std::abs(比例 - 最低) <= 0.00001)) 最重 = &谁, 最低 = 比例;
	}
	return 最重 ? 最重 : 最近(主人);
}

战斗者* HuntCoreEffectData::最近(const 战斗者& 主人, const Node* 除外) const {
	return 敌人们(主人).除了(除外).最近([&](const 战斗者& 谁) { return 水平距离(谁, 主人); });
}

// True if the hero may dash now. The prey must be in front of him. If it is the first prey of this hunt, no other enemy
// may stand between them.
bool HuntCoreEffectData::可出手(const 战斗者& 主人, const 战斗者& 目标, const 猎杀& 这次) const {
	if (!在前方(主人, 目标, 前方判定边界容差)) return false;
	return 这次.是否追加猎杀 || !隔着敌人(主人, 目标, 阻挡纵向容差, 阻挡边界容差, 敌人组名);
}

void HuntCoreEffectData::标记(战斗者& 主人, 战斗者& 目标, 猎杀& 这次) const {
	清理持续核心表现(这次.标记);
	这次.目标 = 目标;
	这次.标记 = 播放核心表现(头顶标记表现, 主人, &目标);
}

bool HuntCoreEffectData::改换目标(CoreController& 控制器, 核心状态& 状态) const {
	auto& 这次 = *状态.取得<猎杀>();
	auto& 主人 = *控制器._get_character_node();
	auto 下一个 = 这次.是否追加猎杀 ? nullptr : 伤得最重(主人);
	if (!下一个) return cancel(控制器, 状态), false;
	标记(主人, *下一个, 这次);
	播放标记音效(主人, 下一个->world_position());
	return true;
}

// --- The hunt

bool HuntCoreEffectData::can_trigger(CoreController& 控制器, 核心触发& 触发, const 核心状态& 状态) const {
	if (!状态.为空() || 控制器.是否处于断首突进连斩中()) return false;
	触发.target = 伤得最重(触发.caster);
	return 触发.target;
}

bool HuntCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	if (!仍存活(触发.target)) return false;
	auto& 这次 = 状态.开始<猎杀>();
	这次.剩余追加次数 = int(控制器.参数("followup_count", 0));
	标记(触发.caster, *触发.target, 这次);
	after(触发.caster, 标记音效延迟,
	      [&主人 = 触发.caster, 位置 = 触发.target->world_position()] { 播放标记音效(主人, 位置); });
	if (触发.caster.属性节点) 触发.caster.属性节点->设置完全免伤来源(免伤来源);
	return true;
}

void HuntCoreEffectData::process(CoreController& 控制器, double, 核心状态& 状态) const {
	auto& 这次 = *状态.取得<猎杀>();
	if (这次.突进.alive()) return;
	auto 主人 = 控制器._get_character_node();
	if (!仍存活(主人)) return cancel(控制器, 状态);
	if (!仍存活(这次.目标.alive()) && !改换目标(控制器, 状态)) return;
	if (!在前方(*主人, *这次.目标, 前方判定边界容差)) {
		if (这次.动作已排队 && !控制器.取消待执行核心动作()) 面向前方(*主人);
		return;
	}
	if (!这次.动作已排队 && 可出手(*主人, *这次.目标, 这次) && !控制器.是否处于断首突进连斩中()) 排队动作(控制器, 这次);
}

void HuntCoreEffectData::cancel(CoreController& 控制器, 核心状态& 状态) const {
	auto 主人 = 控制器._get_character_node();
	if (主人 && 主人->属性节点) 主人->属性节点->移除完全免伤来源(免伤来源);
	if (auto 这次 = 状态.取得<猎杀>()) {
		清理持续核心表现(这次->标记);
		if (这次->动作已排队) 控制器.取消待执行核心动作(); // else the hero would strike after the end of the hunt
	}
	状态.清空();
}

// --- Dash and blow

void HuntCoreEffectData::排队动作(CoreController& 控制器, 猎杀& 这次) const {
	面向前方(*控制器._get_character_node());
	这次.动作已排队 = true;
	auto 出手 = [自己 = 持有(*this), &控制器] { 自己->突进(控制器); };
	auto 撤回 = [&控制器] {
		if (auto 还在 = 控制器.核心效果状态.取得<猎杀>()) 还在->动作已排队 = false;
	};
	if (!控制器.请求播放核心动作(核心武器动画名, 出手, 撤回)) 出手();
}

void HuntCoreEffectData::突进(CoreController& 控制器) const {
	auto 这次 = 控制器.核心效果状态.取得<猎杀>();
	if (!这次) return;
	这次->动作已排队 = false; // if the dash can't start now, process() queues the clip again
	auto 主人 = 控制器._get_character_node(), 目标 = 这次->目标.alive();
	if (!仍存活(主人) || !仍存活(目标) || !可出手(*主人, *目标, *这次) || 控制器.是否处于断首突进连斩中()) return;
	面向前方(*主人);

	SkillContext context(主人, {&目标, 1}, nullptr);
	Vec2 起点 = context.cast_position, 终点 = 突进终点(控制器, 起点, 目标->world_position()), 路程 = 终点 - 起点;
	context.hit_position = 终点;
	context.direction = 路程.normalized();
	context.effect_data.hunt_core_rush = 位移轨迹{起点, 终点, context.direction, 路程.length(), {}};
	生成表现(*主人, 突进残影表现, context);
	播放核心音效(*主人, "SFX_CORE_HUNT_DASH", 起点, 0.03, 80);

	auto& 新的 = 主人->add(std::make_unique<HuntCoreRushRunner>(
	    context, 前方判定边界容差, [自己 = 持有(*this), &控制器](战斗者* 到了谁) { 自己->到达(控制器, 到了谁); }));
	这次->突进 = 新的;
	if (新的.setup(控制器.参数("rush_duration", 0.12))) return;
	新的.free_later();
	cancel(控制器, 控制器.核心效果状态);
}

// The dash stays on the ground and never goes backwards.
Vec2 HuntCoreEffectData::突进终点(const CoreController& 控制器, Vec2 起点, Vec2 目标位置) const {
	double 停止 = (目标位置 - 起点).normalized().x * 控制器.参数("rush_stop_distance", 18);
	double 最远 = 控制器.参数("rush_max_distance", 280);
	double 距离 = std::max(目标位置.x - 停止 - 起点.x, 0.0);
	return 起点 + Vec2{最远 > 0 ? std::min(距离, 最远) : 距离, 0};
}

void HuntCoreEffectData::到达(CoreController& 控制器, 战斗者* 目标) const {
	auto& 状态 = 控制器.核心效果状态;
	if (!状态.取得<猎杀>()) return;
	auto 主人 = 控制器._get_character_node();
	if (!仍存活(主人)) return cancel(控制器, 状态);
	if (!仍存活(目标)) return void(改换目标(控制器, 状态));
	if (!在前方(*主人, *目标, 前方判定边界容差)) return;

	HitResult 结果 = 斩击(控制器, *主人, *目标);
	auto 这次 = 状态.取得<猎杀>();
	if (!这次) return; // the enemy's counter-blow has ended the hunt
	清理持续核心表现(std::exchange(这次->标记, {}));
	if (!有效命中(结果) || !结果.是否死亡) return cancel(控制器, 状态);
	if (控制器.当前核心分支ID == 血怒分支 && 主人->属性节点)
		主人->属性节点->恢复血量(主人->属性节点->最大血量 * 控制器.参数("kill_heal_ratio", 0.1));
	追猎下一个(控制器, 状态, 目标);
}

HitResult HuntCoreEffectData::斩击(CoreController& 控制器, 战斗者& 主人, 战斗者& 目标) const {
	auto 普攻 = 普通攻击(主人);
	Record 攻击 = 核心攻击数据(主人, 普攻.基础伤害 * 控制器.参数("damage_ratio", 1));
	攻击.set(攻击键::暴击伤害倍率, 普攻.暴击伤害倍率);
	Ref<战斗者> 仍在 = 目标;
	Vec2 位置 = 目标.world_position();
	HitResult 结果 = 击中(目标, 攻击).value_or(HitResult());
	if (!有效命中(结果)) return 结果;

	播放核心表现(命中表现, 主人, 仍在.alive(), 位置);
	if (!结果.是否死亡 && 仍在 && 仍在->移动节点)
		仍在->移动节点->施加击退(位置.x < 主人.world_position().x ? -1 : 1,
		                         std::max(控制器.参数("knockback", 1008), 0.0),
		                         std::max(控制器.参数("lift", 0.5), 0.0));
	double 停顿 = 控制器.参数("hitstop", 0.1);
	if (auto 管理器 = singleton<HitstopManager>(控制器); 管理器 && 停顿 > 0) 管理器->start_hitstop(停顿);
	return 结果;
}

void HuntCoreEffectData::追猎下一个(CoreController& 控制器, 核心状态& 状态, const Node* 死者) const {
	auto 这次 = 状态.取得<猎杀>();
	auto 下一个 = 这次 && 这次->剩余追加次数 > 0 ? 最近(*控制器._get_character_node(), 死者) : nullptr;
	if (!下一个) return cancel(控制器, 状态);
	这次->剩余追加次数--;
	这次->目标 = 下一个;
	这次->是否追加猎杀 = true;
}
}
