#include "objects/组件/战斗/护甲条.h"
#include "code/战斗/stats.h"
#include "objects/组件/战斗/血条.h"

DEFINE_FIELDS(护甲条, field_range("最小护甲显示像素", 0, 4), field_range("出现动画时长", 0.01, 1),
              field_range("减少动画时长", 0.01, 1))

void 护甲条::ready() {
	set_value(0);
	set_visible(false);
	defer([this] { 绑定属性(); }); // deferred until the health bar has found the fighter's Stats
}

void 护甲条::绑定属性() {
	if (auto 条 = dynamic_cast<血条*>(parent()); 条 && !属性节点) 属性节点 = 条->属性节点;
	Stats* 属性 = 属性节点.alive();
	if (!属性) return;
	属性->护甲值变化.connect(*this, &护甲条::刷新护甲条显示);
	属性->护甲上限变化.connect(*this, &护甲条::刷新护甲条显示);
	刷新护甲条显示();
}

void 护甲条::刷新护甲条显示() {
	Stats* 属性 = 属性节点.alive();
	if (!属性) return;
	double 护甲 = std::max(属性->护甲值, 0.0);
	set_highest(std::max({属性->最大护甲值, 护甲, 1.0}));
	double 填充宽度 = 护甲 / highest() * (size().x - (look() ? 2 * look()->edge : 0));
	if (approximately_equal(护甲, 0) || 填充宽度 < 最小护甲显示像素) {
		停下();
		set_value(0);
		return set_visible(false);
	}
	if (!visible()) {
		set_value(0);
		set_visible(true);
	}
	滑到(护甲, 护甲 >= value() ? 出现动画时长 : 减少动画时长);
}
