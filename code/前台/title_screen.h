#pragma once
#include "engine/tree/canvas_node.h"

class Button;
class Label;
enum class SceneError : std::uint8_t;

// The game's title. A tap anywhere logs the player in, if a login is required. The next tap leads into the game: to the
// camp, or at the very first start into the prologue.
class TitleScreen : public Layer {
public:
	TitleScreen();

	Id 目标场景路径 = "objects/screen/main_screen";
	Ref<Button> 继续按钮;
	Ref<Label> 版本号;
	Ref<CanvasNode> 进入黑幕;
	double 进入淡入时间 = 0.8;

	void ready() override;
	void late_input(InputEvent& event) override;
	FIELDS(TitleScreen, Layer, 目标场景路径, 继续按钮, 版本号, 进入黑幕, 进入淡入时间)

private:
	void 淡入();
	void 显示版本号();
	void 请求进入();
	void 进入游戏();
	bool 该播放序章() const;
	void 交还按钮();
	void on登录验证完成(bool 成功, Id 原因);
	void on场景加载失败(Id 场景路径, SceneError 错误码);

	bool _已请求进入 = false, _淡入中 = false;
	bool _已通过登录 = false;
};
