#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/物品/命中计数.h"

namespace {
// Every n-th attack that hurts an enemy also breaks armour: the first enemy hit by this attack gets a status.
class ThornBattleAxeEffect : public EquipmentEffectResource {
public:
	int 触发攻击次数 = 2;
	bool 仅普通近战触发 = true;
	Res<Resource> buff_data;
	double 持续时间 = 4;

	void 装备时生效(EquipNode&) override { _计数.重置(); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode&) override {
		if (!_计数.记入(上下文, 触发攻击次数, 仅普通近战触发)) return;
		auto 属性 = 查找属性(上下文.目标节点);
		if (属性 && 属性->是否存活()) 属性->添加Buff(buff_data, 持续时间);
	}

	FIELDS(ThornBattleAxeEffect, EquipmentEffectResource, 触发攻击次数, 仅普通近战触发, buff_data, 持续时间)

private:
	命中计数 _计数;
};

DEFINE_FIELDS(ThornBattleAxeEffect, field_range("触发攻击次数", 1, 20), field_range("持续时间", 0, 30))
}
