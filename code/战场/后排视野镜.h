#pragma once
#include "code/战场/精灵镜像表.h"
#include "code/战斗/角色标识.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"

class Camera;
class Control;
class PictureBox;
class Timer;
class View;
class 主角色;

// A small window that keeps one hero in sight: it opens when he has left the screen or is covered by panels, and closes
// when he can be seen again. It shows copies of him, of arrows and of the background in a world of their own, so that
// nothing is drawn while it is closed. The player may switch it off.
class 后排视野镜 : public Layer {
public:
	Ref<Camera> 主相机, 观察相机;
	Ref<Control> 镜框;
	Ref<PictureBox> 镜面;
	Ref<View> 观察视口;
	// What is copied from the battle, and where the copies go.
	Ref<Node2D> 世界节点, 背景来源, 视差背景来源;
	Ref<Node2D> 人物镜像根节点, 箭矢镜像根节点, 背景镜像根节点, 视差镜像根节点;
	Ref<Timer> 目标刷新计时器;
	std::vector<Ref<Control>> 主视野遮挡区域;
	// The shader of fighters behind the foreground. Copies don't use it, since it depends on the screen.
	Res<Shader> 主视野遮挡着色器;

	Id 目标角色标识 = 角色标识::游侠;
	Vec2 屏幕位置{12, 178};
	double 观察放大倍率 = 0.78;
	Vec2 观察中心偏移{2, -18};                 // from the hero, in his own coordinates
	Rect 主视野判定范围{{-10, -30}, {20, 30}}; // the part of the hero that must be visible, in the same coordinates
	// The window only opens when the hero is this far outside of the screen, and only closes when he is this far
	// inside; in design pixels.
	double 视野边缘缓冲 = 8;
	double 吞入动画时长 = 0.22;

	void enter() override;
	void exit() override;
	FIELDS(后排视野镜, Layer, 主相机, 观察相机, 镜框, 镜面, 观察视口, 世界节点, 背景来源, 视差背景来源, 人物镜像根节点,
	       箭矢镜像根节点, 背景镜像根节点, 视差镜像根节点, 目标刷新计时器, 主视野遮挡区域, 主视野遮挡着色器,
	       目标角色标识, 屏幕位置, 观察放大倍率, 观察中心偏移, 主视野判定范围, 视野边缘缓冲, 吞入动画时长)

private:
	void 应用开关(bool 启用);
	void 停止监听();

	// --- What is copied
	void 刷新目标();
	void 收集现有箭矢(Node& 分支);
	void 世界节点加入(Node& 节点);

	// --- Every frame
	void 绘制前同步();
	bool 角色已进入主视野() const;
	void 同步镜像();

	// --- Opening and closing
	void 设置显示(bool 显示);
	void 立即隐藏();
	void 停止绘制();

	bool _启用 = false, _需要显示 = false;
	Ref<主角色> _目标角色;
	Tween _动画;
	精灵镜像表 _人物镜像, _箭矢镜像, _背景镜像, _视差镜像;
};
