#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Label;
class PackedScene;
class Sprite;
class 战斗者;

// Shows what is seen of the enemies' tricks, one after the other and again and again, each to the right and then to the
// left: an enemy plays it, and somebody stands where it strikes.
class 敌人特效试验 : public Node2D, public 遭遇开关 {
public:
	struct 一项 {
		std::string 名称;
		Res<PackedScene> 特效;
		Id 图片;           // of the enemy
		double 比例 = 3;   // at which his scene is shown
		Vec2 位置;         // from his feet, if he faces right
		bool 跟随 = false; // it hangs on him, and the place is one in his own coordinates
		double 距离 = 240; // to whom it strikes
		double 时长 = 1.5;
		Vec2 火焰; // length and half height
		STRUCT_FIELDS(一项, 名称, 特效, 图片, 比例, 位置, 跟随, 距离, 时长, 火焰)
	};
	std::vector<一项> 特效列表;
	Ref<战斗者> 敌人, 对手;
	Ref<Label> 名称;

	bool 是否禁用遭遇事件() const override { return true; }
	void enter() override;
	void ready() override;
	FIELDS(敌人特效试验, Node2D, 特效列表, 敌人, 对手, 名称)

private:
	Task<> 轮流播放();
	void 就位(const 一项& 项, double 朝向);
	void 播放(Node2D& 特效, const 一项& 项, double 朝向);
	void 冲过去(double 朝向, double 时长);

	Ref<Sprite> _身;
};
