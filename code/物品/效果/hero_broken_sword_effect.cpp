#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/投射物池.h"
#include "code/物品/equip_node.h"
#include "code/物品/命中计数.h"
#include "code/物品/装备特技.h"
#include "code/特效/敌人特效.h"
#include "engine/time/animation_player.h"
#include "engine/tree/packed_scene.h"

namespace {
// A wave of light from the hero's blade. It flies straight ahead, hits every enemy on its way once, and returns to its
// pool.
class 勇者剑气 : public Node2D, public 可复用投射物 {
public:
	struct 飞行 {
		Ref<Node> 主人;
		Vec2 起点, 路程;
		double 时间 = 0;
		Record 攻击;
	};
	void 放出(const 飞行& 新的) {
		_飞行 = 新的;
		_已飞时间 = 0;
		_已命中.clear();
		set_rotation(新的.路程.angle());
		set_world_position(新的.起点);
		reset_interpolation();
		if (auto 动画 = first<AnimationPlayer>()) 动画->play_posed("default");
		set_fixed_enabled(true);
	}

	void 从对象池取出() override { set_visible(true); }
	void 重置对象池状态() override {
		set_visible(false);
		set_fixed_enabled(false);
	}
	void ready() override { set_fixed_enabled(false); }

	void fixed(double delta) override {
		if (!_飞行.主人.alive()) return 投射物池::收回(*this);
		_已飞时间 = std::min(_已飞时间 + delta, _飞行.时间);
		const Vec2 之前 = world_position();
		set_world_position(_飞行.起点 + _飞行.路程 * (_已飞时间 / _飞行.时间));
		扫过(*this, 之前, [this](HurtBox& 受击框) { 命中(受击框); });
		if (_已飞时间 > _飞行.时间 - TimePassed::rounding) 投射物池::收回(*this);
	}
	FIELDS(勇者剑气, Node2D)

private:
	void 命中(HurtBox& 受击框) {
		Node* 敌人 = 受击框.parent();
		if (!敌人->in_group(分组::敌人) || std::ranges::count(_已命中, 敌人->object_id())) return;
		_已命中.push_back(敌人->object_id());
		击中(*敌人, _飞行.攻击);
	}

	飞行 _飞行;
	double _已飞时间 = 0;
	std::vector<ObjectId> _已命中;
};
DEFINE_FIELDS(勇者剑气)

// Every n-th normal attack that hurts an enemy sends out a wave, which does a part of that attack's damage.
class HeroBrokenSwordEffect : public EquipmentEffectResource {
public:
	bool 应用重铸(Id 标识) override {
		if (标识 == Id("hero_sword_sharp")) return 剑气伤害倍率 = 0.65, true;
		if (标识 == Id("hero_sword_reach")) return 剑气飞行距离 = 650, 剑气击退值 = 320, true;
		return false;
	}
	void 装备时生效(EquipNode&) override { _计数.重置(); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		if (!_计数.记入(上下文, 触发攻击次数, 仅普通近战触发)) return;
		auto 英雄 = dynamic_cast<战斗者*>(上下文.持有者);
		if (英雄 && 释放剑气(*英雄, *上下文.攻击数据)) 报告圣遗物实际触发(装备组件, "勇者剑气");
	}

	int 触发攻击次数 = 2;
	bool 仅普通近战触发 = true;
	Res<PackedScene> 剑气场景;
	double 剑气伤害倍率 = 0.5, 剑气击退值 = 220;
	double 剑气飞行距离 = 450, 剑气飞行时间 = 0.8;
	double 前向偏移 = 20;
	Vec2 局部偏移{0, -25};

	FIELDS(HeroBrokenSwordEffect, EquipmentEffectResource, 触发攻击次数, 仅普通近战触发, 剑气场景, 剑气伤害倍率,
	       剑气击退值, 剑气飞行距离, 剑气飞行时间, 前向偏移, 局部偏移)

private:
	bool 释放剑气(战斗者& 英雄, const Record& 挥击) const {
		const double 伤害 = 挥击.get(攻击键::基础伤害) * 剑气伤害倍率;
		Node* 世界 = 特效世界(英雄);
		if (!剑气场景 || 伤害 <= 0 || !世界) return false;
		auto 新的 = 投射物池::取出(英雄, 剑气场景);
		if (!dynamic_cast<勇者剑气*>(新的.get())) return false;
		auto& 剑气 = static_cast<勇者剑气&>(世界->add(std::move(新的)));

		const double 朝向 = 朝向符号(英雄);
		const Vec2 起点 = 英雄.world_position() + Vec2{朝向 * 前向偏移, 0} + 局部偏移;
		Record 攻击 = 装备特技攻击(英雄, 伤害, 剑气击退值, 朝向);
		// The damage of the swing already includes the hero's own factor. This flag prevents applying it again.
		攻击.set(攻击键::已应用造成伤害倍率, 挥击.get(攻击键::已应用造成伤害倍率));
		剑气.放出({.主人 = 英雄, .起点 = 起点, .路程 = {朝向 * 剑气飞行距离, 0}, .时间 = 剑气飞行时间, .攻击 = 攻击});
		播放音效(英雄, "SFX_SKILL_JUFENG_PULL", 起点, 0, 0.03, 70);
		return true;
	}

	命中计数 _计数;
};
DEFINE_FIELDS(HeroBrokenSwordEffect, field_range("触发攻击次数", 1, 20), field_range("剑气伤害倍率", 0, 100),
              field_range("剑气击退值", 0, 3000), field_range("剑气飞行距离", 1, 3000),
              field_range("剑气飞行时间", 0.05, 5), field_range("前向偏移", 0, 500))
}
