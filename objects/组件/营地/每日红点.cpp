#include "code/玩家数据/每日足迹.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/picture_box.h"

namespace {
enum class 每日入口 : std::uint8_t { 商店菜单, 补给入口 };
ENUM_NAMES(每日入口, 商店菜单, 补给入口)

struct 入口操作 {
	bool (每日足迹::*是否未点击)() const;
	每日红点结果 (每日足迹::*标记)();
};
constexpr 入口操作 操作表[] = {{&每日足迹::是否今日未点击商店菜单, &每日足迹::标记今日已点击商店菜单},
                               {&每日足迹::是否今日未点击补给入口, &每日足迹::标记今日已点击补给入口}};

// A red dot on a button that the player hasn't pressed today. It disappears when he presses the button, and is back
// when he enters the camp on another day.
class 每日红点 : public PictureBox {
	每日入口 入口 = 每日入口::商店菜单;
	Ref<Button> 按钮;

	void ready() override {
		auto 足迹 = singleton<每日足迹>(*this);
		set_visible(足迹 && (足迹->*操作().是否未点击)());
		if (足迹 && 按钮) 按钮->pressed.connect(*this, &每日红点::点击);
	}
	void 点击() {
		if ((singleton<每日足迹>(*this)->*操作().标记)()) set_visible(false);
	}
	const 入口操作& 操作() const { return 操作表[std::size_t(入口)]; }
	FIELDS(每日红点, PictureBox, 入口, 按钮)
};

DEFINE_FIELDS(每日红点)
}
