#include "objects/组件/战斗/倍速按钮.h"
#include "code/核心/game.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/动效.h"

DEFINE_FIELDS(倍速按钮, field_range("加速倍速", 0.1, 4), field_range("基础倍率", 1, 2), field_range("旋转幅度", 1, 30),
              field_range("动画时长", 0.1, 1))

倍速按钮::倍速按钮() { set_pause_mode(PauseMode::AlwaysRuns); }

void 倍速按钮::ready() {
	if (点击按钮)
		点击按钮->pressed.connect(*this, [this] {
			播放按下动画();
			设置倍速状态(!_已启用倍速);
		});
	auto game = singleton<Game>(*this);
	if (game) {
		game->请求设置倍速.connect(*this, &倍速按钮::设置倍速状态);
		game->基础倍率设置变化.connect(*this, [this] { 设置倍速状态(_已启用倍速); });
	}
	设置倍速状态(false);
	if (game) game->同步自动倍速请求();
}

void 倍速按钮::exit() {
	if (!离开场景时恢复正常倍速) return;
	tree()->set_speed(1);
	if (auto game = singleton<Game>(*this)) game->同步倍速实际状态(false, 1);
}

double 倍速按钮::目标倍速() const {
	if (_已启用倍速) return 加速倍速;
	auto game = singleton<Game>(*this);
	return game && game->获取基础倍率启用() ? 基础倍率 : 1;
}

void 倍速按钮::设置倍速状态(bool 启用) {
	_已启用倍速 = 启用;
	double 倍速 = std::max(目标倍速(), 0.1);
	tree()->set_speed(倍速);
	if (加速图标) 加速图标->set_visible(启用);
	if (常速图标) 常速图标->set_visible(!启用);
	倍速状态变化(启用, 倍速);
	if (auto game = singleton<Game>(*this)) game->同步倍速实际状态(启用, 倍速);
}

void 倍速按钮::播放按下动画() { 动效::摇晃(*this, 旋转幅度, 动画时长); }
