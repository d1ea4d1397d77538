#include "code/前台/闲话.h"
#include "code/核心/game.h"
#include "engine/tree/tree.h"

namespace {
// Shows what the heroes say when an event begins, typed over the battle.
class 全局视频窗 : public 闲话 {
	void ready() override {
		闲话::ready();
		auto game = singleton<Game>(*this);
		if (game) game->请求播放寒暄文本.connect(*this, [this](const std::string& 文本) { 说(文本); });
	}
	FIELDS(全局视频窗, 闲话)
};

DEFINE_FIELDS(全局视频窗)
}
