#include "code/武器/死灵法球.h"
#include "code/武器/necro_smoke_vfx_pool.h"
#include "code/武器/死灵黑烟.h"
#include "engine/system/random.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(死灵法球, field_range("黑烟生成间隔", 0.02, 1), field_range("命中额外黑烟次数", 0, 8))

void 死灵法球::初始化投射物(const 投射物配置& 配置) {
	定点魔法球::初始化投射物(配置);
	生成黑烟();
}

void 死灵法球::fixed(double delta) {
	定点魔法球::fixed(delta);
	if (freeing()) return;
	for (_黑烟计时 += delta; _黑烟计时 >= 黑烟生成间隔; _黑烟计时 -= 黑烟生成间隔) 生成黑烟();
}

void 死灵法球::命中结算() {
	for (int i = 0; i < 命中额外黑烟次数; i++) 生成黑烟();
	定点魔法球::命中结算();
}

void 死灵法球::生成黑烟() {
	if (!黑烟场景 || !in_tree()) return;
	Random& 随机 = tree()->random();
	Vec2 范围 = 黑烟生成范围;
	Vec2 位置 = world_position() + Vec2{随机.real(-范围.x, 范围.x), 随机.real(-范围.y, 范围.y)};
	黑烟配置 配置{黑烟起始颜色, 黑烟中段颜色, 黑烟末尾颜色};
	auto 池 = singleton<NecroSmokeVfxPool>(*this);
	if (池 && 池->生成黑烟(黑烟场景, *parent(), 位置, 配置)) return;
	auto 黑烟 = 黑烟场景->make<死灵黑烟>();
	if (!黑烟) return;
	黑烟->设置黑烟配置(配置);
	黑烟->set_position(位置);
	parent()->add(std::move(黑烟));
}
