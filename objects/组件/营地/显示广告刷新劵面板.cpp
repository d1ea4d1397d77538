#include "code/玩家数据/每日补给.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/label.h"

namespace {
// Shows how many tickets to refresh offers the player has.
class 显示广告刷新劵面板 : public Row {
	Ref<Label> 数量标签;

	void ready() override {
		auto 玩家 = singleton<每日补给>(*this);
		if (!玩家) return;
		显示数量(玩家->获取商店刷新券数量());
		玩家->商店刷新券数量变化.connect(*this, [this](std::int64_t 数量, std::int64_t) { 显示数量(数量); });
	}
	void 显示数量(std::int64_t 数量) { 数量标签->set_text("x" + std::to_string(数量)); }

	FIELDS(显示广告刷新劵面板, Row, 数量标签)
};

DEFINE_FIELDS(显示广告刷新劵面板)
}
