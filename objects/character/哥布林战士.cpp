/*
 * Raises 破甲率 when the rage breaks out and restores the stored value at death or exit.
 */
#include "objects/character/哥布林战士.h"
#include "code/战斗/stats.h"
#include "engine/core/mixed_in_fields.h"

DEFINE_FIELDS(哥布林战士, mixed_in_fields<哥布林战士, 血怒字段>(), field_range("血怒破甲率倍率", 1, 10))

void 哥布林战士::ready() {
	兽人战士::ready();
	if (!属性节点) return;
	_平时破甲率 = 属性节点->破甲率;
	// With factor 2, 0.3 becomes 0.6, but 0.7 stops at 1.
	_血怒.爆发.connect(*this, [this] { 属性节点->破甲率 = std::clamp(_平时破甲率 * 血怒破甲率倍率, 0.0, 1.0); });
	_血怒.准备();
}

void 哥布林战士::开始死亡流程(const Record& 攻击数据) {
	结束血怒();
	兽人战士::开始死亡流程(攻击数据);
}

void 哥布林战士::exit() { 结束血怒(); }

void 哥布林战士::结束血怒() {
	if (_血怒.进行中() && 属性节点) 属性节点->破甲率 = _平时破甲率;
	_血怒.结束();
}
