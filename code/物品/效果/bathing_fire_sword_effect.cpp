#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人招式.h"
#include "code/物品/装备特技.h"
#include "code/物品/计数特技.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_data.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
// The sword breathes fire, which burns enemies and pushes them away.
class BathingFireSwordEffect : public 计数特技 {
	double 特技基础伤害 = 14, 特技击退值 = 220;
	double 特技长度 = 145, 特技半高 = 16; // in the wearer's coordinates, like 喷火口偏移
	Vec2 喷火口偏移{22, -14};
	double 喷火特效前移 = 20; // distance in px from 喷火口偏移 to where the fire is drawn
	Res<PackedScene> 喷火特效场景;
	Res<StatusData> 灼烧状态;
	double 灼烧持续时间 = 4;

	void 施展(const 一次& 特技) override;

	FIELDS(BathingFireSwordEffect, 计数特技, 特技基础伤害, 特技击退值, 特技长度, 特技半高, 喷火口偏移, 喷火特效前移,
	       喷火特效场景, 灼烧状态, 灼烧持续时间)
};
DEFINE_FIELDS(BathingFireSwordEffect, field_range("特技基础伤害", 0, 999999), field_range("特技击退值", 0, 3000),
              field_range("特技长度", 8, 600), field_range("特技半高", 2, 200), field_range("喷火特效前移", 0, 200),
              field_range("灼烧持续时间", 0, 30))

void BathingFireSwordEffect::施展(const 一次& 特技) {
	Node2D& 持有者 = *特技.持有者;
	const Vec2 口 = 特技.身前(喷火口偏移), 方向{特技.朝向, 0}, 起点 = 口 + 方向 * 喷火特效前移;
	const Vec2 范围 = Vec2{特技长度, 特技半高 * 2} * 特技.持有者大小();
	播放音效(持有者, "SFX_WEAPON_BATHING_FIRE", 口, 0, 0.03, 100);
	if (auto 火 = 放出特效<喷火特效>(喷火特效场景, 特效世界(持有者), 起点))
		火->setup_dragon_fire({.方向 = 方向, .长度 = 范围.x, .半高 = 范围.y / 2});

	const Transform 处{{1, 0}, {0, 1}, 起点 + 方向 * 范围.x / 2};
	for (auto& 受击框 : 范围内(特技, Outline::rectangle(范围), 处)) {
		if (!受击框.alive()) continue;
		auto 结果 = 击中(*受击框, 装备特技攻击(持有者, 特技基础伤害, 特技击退值, 特技.朝向));
		if (结果 && 受击框.alive()) 敌人招式::命中后添加状态(*受击框, *结果, 灼烧状态, 灼烧持续时间, 持有者);
	}
}
}
