/*
 * Absorbs damage to the heroes from one pool of health and uses up the item when the pool is
 * empty. 修改承受伤害 draws on the pool and returns what is left of the damage, and 碎裂 follows later as
 * a deferred call.
 */
#include "code/audio/sound_manager.h"
#include "code/奇迹系统/miracle_controller.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

namespace {
constexpr double 最大容量 = 9999;

struct 替身人偶状态 {
	double 剩余血量 = 0;
	STRUCT_FIELDS(替身人偶状态, 剩余血量)
};
DEFINE_FIELDS(替身人偶状态, field_range("剩余血量", 0, 最大容量))

// Takes damage in place of the heroes until it breaks. All dolls of a run share the same health, so a new doll doesn't
// start at full health.
class SubstituteDollMiracleEffect : public MiracleEffectResource {
	static constexpr int 最小间隔毫秒 = 80;
	double 人偶血量上限 = 180;
	Id 受击音效标识 = "SFX_STATUS_BARRIER_SHATTER", 碎裂音效标识 = "SFX_UI_CANCEL";
	替身人偶状态 状态;

	void loaded() override {
		MiracleEffectResource::loaded();
		状态.剩余血量 = 人偶血量上限;
	}
	奇迹效果状态 本局状态() override { return 状态; }

	double 修改承受伤害(Node& 承伤角色, double 当前伤害, const HitResult&, MiracleController& 控制器) override {
		// With 30 health left, a hit of 50 takes all 30 and 20 gets through to the hero.
		const double 吸收 = std::min(状态.剩余血量, 当前伤害);
		if (吸收 <= 0) return 当前伤害;
		状态.剩余血量 -= 吸收;
		if (auto 角色 = dynamic_cast<Node2D*>(&承伤角色))
			播放音效(控制器, 受击音效标识, 角色->world_position(), 0, 0.03, 最小间隔毫秒);
		控制器.通知奇迹触发(*this);
		// Deferred so that the item isn't used up while this damage is still being worked out.
		// Further hits before then find an empty pool and return early, so they don't schedule 碎裂
		// again.
		if (状态.剩余血量 <= 0) 控制器.tree()->defer(*this, [this, &控制器] { 碎裂(控制器); });
		return 当前伤害 - 吸收;
	}
	void 碎裂(MiracleController& 控制器) {
		播放音效(控制器, 碎裂音效标识, -2, 0.02, 最小间隔毫秒);
		控制器.消耗奇迹物品(*this);
	}
	std::string 获取当前积累提示(MiracleController&) override {
		// Rounds up, so that a doll with 0.4 health left shows 1 and not 0.
		return "人偶剩余血量：" + std::to_string(int(std::ceil(状态.剩余血量))) + "/" +
		       std::to_string(round_to_int(人偶血量上限));
	}
	FIELDS(SubstituteDollMiracleEffect, MiracleEffectResource, 人偶血量上限, 受击音效标识, 碎裂音效标识)
};
DEFINE_FIELDS(SubstituteDollMiracleEffect, field_range("人偶血量上限", 1, 最大容量))
}
