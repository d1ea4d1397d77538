#include "code/shop_item/saint_blessing_data.h"

DEFINE_FIELDS(SaintBlessingData, field_range("冷却秒数", 1, 3600), field_range("点击窗口秒数", 0.1, 60),
              field_range("每点精力点击数", 1, 20), field_range("基础点击数", 0, 20))

int SaintBlessingData::获取点击次数(double 缺口) const {
	return 每点精力点击数 * int(std::ceil(std::max(缺口, 0.0))) + 基础点击数;
}

std::string SaintBlessingData::获取配置错误() const {
	bool 有效 = 冷却秒数 > 0 && 点击窗口秒数 > 0 && 每点精力点击数 > 0 && 基础点击数 >= 0;
	return 有效 ? "" : "祈福冷却、点击窗口及次数配置无效";
}
