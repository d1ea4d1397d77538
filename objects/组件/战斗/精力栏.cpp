#include "objects/组件/战斗/精力栏.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/核心/数值文本.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/滑动条.h"

DEFINE_FIELDS(精力栏, field_range("精力增加动画时长", 0.01, 1), field_range("精力减少动画时长", 0.01, 1))

void 精力栏::绑定角色(Node* 角色) { 绑定属性(查找属性(角色)); }

void 精力栏::绑定属性(Stats* 属性) {
	if (auto 原先 = _当前属性.get()) 原先->精力变化.disconnect(*this, &精力栏::更新精力显示);
	_当前属性 = 属性;
	if (属性) 属性->精力变化.connect(*this, &精力栏::更新精力显示);
	刷新精力显示();
}

void 精力栏::刷新精力显示() {
	Stats* 属性 = _当前属性.alive();
	更新精力显示(属性 ? 属性->精力 : 0, 属性 ? 属性->最大精力 : 0);
}

void 精力栏::更新精力显示(double 当前值, double 最大值) {
	最大值 = std::max(最大值, 0.0);
	当前值 = std::clamp(当前值, 0.0, 最大值);
	if (精力条) {
		精力条->停下();
		精力条->set_highest(std::max(最大值, 1.0));
		if (启用精力动画)
			精力条->滑到(当前值, 当前值 >= 精力条->value() ? 精力增加动画时长 : 精力减少动画时长);
		else
			精力条->set_value(当前值);
	}
	if (数值文本) 数值文本->set_text(::数值文本(当前值) + "/" + ::数值文本(最大值));
}
