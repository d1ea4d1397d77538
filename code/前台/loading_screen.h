#pragma once
#include "code/前台/loading_text_pool.h"
#include "code/前台/后台加载.h"
#include "code/前台/场景加载.h"
#include "engine/time/tween.h"

class AnimationPlayer;
class CanvasNode;
class Label;
class Layer;
class 战斗预热;

// Changes scenes behind a page with a map, on which the party walks forward as the loading proceeds. A wipe of diamonds
// lies between the old scene, the page and the new scene. The old scene is only hidden until the new one is loaded. If
// the loading fails, the old scene is shown again.
class LoadingScreen : public Node, public 场景加载 {
public:
	LoadingScreen();
	void 加载并切换场景(Id 场景路径 = {}) override;
	bool 加载中() const override { return _开始毫秒.has_value(); }

	Id 默认目标场景路径 = "objects/screen/battle_screen"; // used if the caller passes no scene
	std::vector<Id> 额外预加载资源;                       // loaded with every scene
	std::unique_ptr<资源来源> 来源;                       // by default the tree's resources

	// Seconds: game time in the first line of fields, real time in the second line.
	double 最短显示时间 = 4, 遮屏时间 = 0.45, 揭示时间 = 0.45;
	double 加载停滞超时秒 = 15, 最大加载秒 = 45;

	Res<LoadingTextPool> 提示文本池, 进度文本池;
	Ref<Label> 提示文本条, 进度文本条, 进度百分比;
	Ref<AnimationPlayer> 行程; // has the clip in which the party walks across the map; the clip lasts a second
	Ref<Layer> 加载画布, 转场画布;
	Ref<CanvasNode> 转场层; // its material draws the diamonds
	Ref<战斗预热> 预热;

	void ready() override;
	FIELDS(LoadingScreen, Node, 默认目标场景路径, 额外预加载资源, 最短显示时间, 遮屏时间, 揭示时间, 加载停滞超时秒,
	       最大加载秒, 提示文本池, 进度文本池, 提示文本条, 进度文本条, 进度百分比, 行程, 加载画布, 转场画布, 转场层,
	       预热)

private:
	Task<> 换场(Id 目标);
	// Returns whether the scene itself was loaded.
	Task<bool> 加载(Id 目标);
	Task<> 稍后满格();
	Task<bool> 转场(double 目标, double 秒数); // 1 covers the screen, 0 shows it
	std::vector<Id> 加载清单(Id 目标) const;
	void 挑选文本();
	void 显示进度(double 进度);
	void 隐藏(Node& 旧场景);
	void 恢复旧场景();
	void 收尾();
	bool 调试模式() const;

	std::optional<std::int64_t> _开始毫秒; // when the present change of scenes began; empty if there is none
	RoutineToken _流程;
	std::vector<Ref<Node>> _已隐藏;
	double _遮盖 = 0, _走到 = 0;
	Tween _行走;
	Id _上次提示, _上次进度;
};
