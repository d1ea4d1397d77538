/*
 * Colours a price by what the player holds, both when a price is set and when the amount of that
 * currency changes.
 */
#include "objects/组件/营地/货币价格.h"
#include "code/玩家数据/玩家数据状态.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(货币价格)

void 货币价格::ready() {
	_颜色 = 数量标签->color();
	auto 玩家 = singleton<玩家数据状态>(*this);
	if (!玩家) return;
	auto& 变化 = 货币 == 永久货币类型::奇迹晶石 ? 玩家->奇迹晶石变化 : 玩家->渡鸦铜币变化;
	变化.connect(*this, [this](std::int64_t 数量, std::int64_t) { 标明付得起(数量); });
}

void 货币价格::显示价格(std::int64_t 价格) {
	_价格 = 价格;
	set_visible(价格 > 0);
	数量标签->set_text(std::to_string(价格));
	if (auto 玩家 = singleton<玩家数据状态>(*this))
		标明付得起(货币 == 永久货币类型::奇迹晶石 ? 玩家->获取奇迹晶石数量() : 玩家->获取渡鸦铜币数量());
}

// An equal amount is enough: a price of 50 with 50 held keeps the normal colour.
void 货币价格::标明付得起(std::int64_t 持有数量) { 数量标签->set_color(_价格 > 持有数量 ? 付不起颜色 : _颜色); }
