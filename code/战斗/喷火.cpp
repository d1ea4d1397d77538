#include "code/战斗/喷火.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/战斗/敌人招式.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_data.h"
#include "engine/physics/physics.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(喷火字段, field_range("喷火冷却", 0.05, 30), field_range("喷火动作时间", 0.05, 2),
              field_range("喷火伤害", 0, 999999), field_range("喷火击退值", 0, 3000), field_range("喷火长度", 1, 600),
              field_range("喷火半高", 1, 200))

void 喷火(敌人& 自己, const 喷火字段& 设置, const 一口火& 火) {
	Vec2 口 = 敌人招式::身上位置(自己, 设置.喷火口偏移, 火.朝向);
	if (auto 特效 = 放出特效<喷火特效>(设置.喷火特效场景, 特效世界(自己), 口))
		特效->setup_dragon_fire({.方向 = {火.朝向, 0}, .长度 = 设置.喷火长度, .半高 = 设置.喷火半高});

	auto 范围 = Outline::rectangle({设置.喷火长度, 设置.喷火半高 * 2});
	const Transform 处{{1, 0}, {0, 1}, 口 + Vec2{火.朝向 * 设置.喷火长度 / 2, 0}};
	auto 区域列表 = 自己.tree()->physics().areas_in(范围, 处, {.mask = 火.攻击遮罩, .asker = &自己});
	Record 攻击 =
	    敌人招式::攻击数据(自己, {.伤害 = 火.伤害, .击退值 = 设置.喷火击退值, .方向 = 火.朝向, .强制击退 = true});
	攻击.set(攻击键::攻击类型, "喷火"); // an empty type would count as melee
	std::vector<Ref<HurtBox>> 已命中;
	for (auto& 区域 : 区域列表) {
		Ref<HurtBox> 受击区域 = 碰到的受击框(区域.alive(), 自己);
		if (!受击区域 || std::ranges::find(已命中, 受击区域) != 已命中.end()) continue;
		已命中.push_back(受击区域);
		Record 这次 = 攻击; // each target gets a copy, since hooks change the data
		auto 结果 = 受击区域->受到武器伤害(这次);
		if (受击区域.alive()) 敌人招式::命中后添加状态(*受击区域, 结果, 设置.灼烧状态, 火.灼烧时间, 自己);
	}
}
