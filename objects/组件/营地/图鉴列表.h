#pragma once
#include "code/图鉴/codex_system.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class AnimationPlayer;
class Grid;
class Label;
class PackedScene;
class Panel;
class ScrollBox;
class 图鉴单格子;
class 图鉴画框;
class 图鉴进度;
class 返回节点;

// All entries of a category of the codex. The details of a pressed entry open above the list, which becomes smaller for
// them.
class 图鉴列表 : public Control {
public:
	void 打开(图鉴分类 分类, const std::string& 标题, const std::string& 说明);
	void 关闭();
	void 刷新(); // call this after a discovery

	Ref<Panel> 列表面板;
	Ref<AnimationPlayer> 列表动画; // this player and 详情动画 have the clips 打开 and 关闭
	Ref<Label> 列表标题, 列表说明;
	Ref<ScrollBox> 列表内容;
	Ref<Grid> 列表网格;
	Ref<图鉴进度> 进度;
	Ref<返回节点> 返回按钮;
	Res<PackedScene> 图鉴单格子场景;
	Ref<CanvasNode> 下层; // hidden while the open list covers it

	Ref<Panel> 详情面板;
	Ref<AnimationPlayer> 详情动画;
	Ref<图鉴画框> 详情图像;
	Ref<Label> 详情名称, 详情文本;
	double 间距 = 8;

	void ready() override;
	FIELDS(图鉴列表, Control, 列表面板, 列表动画, 列表标题, 列表说明, 列表内容, 列表网格, 进度, 返回按钮,
	       图鉴单格子场景, 下层, 详情面板, 详情动画, 详情图像, 详情名称, 详情文本, 间距)

private:
	void 添加格子();
	void 选中(图鉴单格子* 格子);
	void 显示详情();
	void 让出位置(double 高度);

	bool _已打开 = false;
	图鉴分类 _分类 = 图鉴分类::奇迹物;
	std::vector<Ref<图鉴单格子>> _格子; // as many as the longest list so far has needed
	Ref<图鉴单格子> _选中;
	Rect _列表原位;
	Tween _移动;
};
