#include "code/audio/sound_manager.h"
#include "code/核心/game.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include "engine/ui/picture_box.h"

namespace {
constexpr Id 标题场景路径 = "objects/screen/title_screen";
constexpr double 变黑时间 = 0.5;           // seconds
constexpr Color 黑 = Color::hex(0x120f24); // the colour with which the title begins

// The game's first scene: shows the logo, darkens, and makes way for the title.
class logo演示 : public Layer {
public:
	logo演示() { set_pause_mode(PauseMode::AlwaysRuns); }
	void ready() override {
		auto game = singleton<Game>(*this);
		if (game && game->是否启用调试模式())
			defer([this] { tree()->change_scene(标题场景路径); });
		else
			start(演示());
	}

	Ref<AnimationPlayer> 动画播放器;
	Ref<ColorBlock> 色块;
	FIELDS(logo演示, Layer, 动画播放器, 色块)

	void 落地声() { 播放音效(*this, "SFX_REWARD_COIN_DROP"); }

private:
	Task<> 演示() {
		动画播放器->play("显示logo");
		if (!co_await wait_for_end(*动画播放器)) co_return;
		if (co_await wait_for(tween(*this).to(*色块, "color", 黑, 变黑时间))) tree()->change_scene(标题场景路径);
	}
};

DEFINE_FIELDS(logo演示, field_operation<&logo演示::落地声>("落地声"))
}
