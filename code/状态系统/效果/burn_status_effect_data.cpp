#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/状态系统/burn_vfx_pool.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"
#include "engine/tree/tree.h"

namespace {
constexpr Key<double> 未结算时间{"burn_tick_accumulator"}, 上次剩余时间{"burn_last_remaining"};

// Fire that does fixed damage at intervals. No protection helps against it.
class BurnStatusEffectData : public StatusEffectData {
	double 每跳固定伤害 = 4;
	double 跳伤间隔 = 1;

	// Also called when the status is renewed, which changes its remaining time. 更新 computes from the stored remaining
	// time how long the fire has burnt, so the new remaining time is stored here.
	void 应用(StatusController& 控制器, StatusInstance& 实例) const override {
		实例.效果记录.set(上次剩余时间, 实例.剩余时间);
		auto 角色 = dynamic_cast<Node2D*>(控制器.parent());
		if (auto 特效池 = singleton<BurnVfxPool>(控制器); 特效池 && 角色) 特效池->附加灼烧特效(*角色);
	}

	void 移除(StatusController& 控制器, StatusInstance& 实例) const override {
		实例.效果记录.erase(未结算时间);
		实例.效果记录.erase(上次剩余时间);
		if (auto 特效池 = singleton<BurnVfxPool>(控制器); 特效池 && 控制器.parent())
			特效池->按实例ID移除(控制器.parent()->object_id());
	}

	void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const override {
		auto& 记录 = 实例.效果记录;
		double 已烧 = 记录.get(上次剩余时间, 实例.剩余时间) - 实例.剩余时间;
		记录.set(上次剩余时间, 实例.剩余时间);
		if (已烧 <= 0) return;
		constexpr double 计时误差 = 0.000001;
		double 间隔 = std::max(跳伤间隔, 0.05), 时间 = 记录.get(未结算时间) + 已烧;
		while (时间 + 计时误差 >= 间隔) {
			时间 -= 间隔;
			if (!造成跳伤(控制器, 实例)) break;
		}
		记录.set(未结算时间, std::max(时间, 0.0));
	}

	// True if the fighter is still alive.
	bool 造成跳伤(StatusController& 控制器, const StatusInstance& 实例) const {
		auto 属性 = 控制器.获取属性节点();
		auto 受击框 = 属性 && 属性->是否存活() ? 控制器.parent()->child<HurtBox>("HurtBox") : nullptr;
		if (!受击框) return false;

		Record 攻击 = 实例.状态伤害(每跳固定伤害, "状态持续伤害", "burning");
		using namespace 攻击键;
		for (auto 开关 : {忽略防御, 忽略护甲, 忽略招架, 忽略无敌, 忽略伤害承受倍率, 忽略完全免伤, 跳过攻击前修改,
		                  跳过承伤装备特效, 跳过攻击者命中通知, 跳过装备任意伤害特效, 跳过装备命中特效, 阻断被动触发,
		                  跳过攻击冷却暂停, 跳过受击反馈, 跳过受击音效})
			攻击.set(开关, true);
		受击框->受到武器伤害(攻击);
		return 属性->是否存活();
	}

	FIELDS(BurnStatusEffectData, StatusEffectData, 每跳固定伤害, 跳伤间隔)
};

DEFINE_FIELDS(BurnStatusEffectData, field_range("每跳固定伤害", 0, 999999), field_range("跳伤间隔", 0.05, 60))
}
