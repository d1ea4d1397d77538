#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Label;
class PackedScene;
class Sprite;
class 战斗者;

// Shows the effects of enemies' attacks in an endless loop, each to the right and then to the left: one enemy plays the
// effect, an opponent stands where it strikes.
class 敌人特效试验 : public Node2D, public 遭遇开关 {
public:
	struct 一项 {
		std::string 名称;
		Res<PackedScene> 特效;
		Id 图片;           // the enemy's picture
		double 比例 = 3;   // scale of the enemy's scene
		Vec2 位置;         // offset from the enemy's feet when he faces right
		bool 跟随 = false; // the effect is attached to the enemy, and 位置 is in his own coordinates
		double 距离 = 240; // distance between the enemy and his opponent
		double 时长 = 1.5;
		Vec2 火焰; // length and half the height of the fire; only used if the effect is fire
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
