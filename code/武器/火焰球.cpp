#include "code/武器/火焰球.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"

DEFINE_FIELDS(火焰球, field_range("伤害倍率", 0, 100), field_range("灼烧持续时间", 0, 30))

void 火焰球::初始化投射物(const 投射物配置& 配置) {
	定点魔法球::初始化投射物(配置);
	_攻击数据.set(攻击键::基础伤害, std::max(_攻击数据.get(攻击键::基础伤害) * 伤害倍率, 0.0));
}

void 火焰球::命中结算后处理(HurtBox& 受击区域, const HitResult& 结算结果) {
	if (!有效命中(结算结果) || 结算结果.是否死亡 || !灼烧状态 || 灼烧持续时间 <= 0) return;
	if (Stats* 属性 = 查找属性(&受击区域); 属性 && 属性->是否存活())
		属性->添加状态(灼烧状态, 灼烧持续时间, _发射者.get());
}
