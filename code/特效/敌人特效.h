#pragma once
#include "engine/tree/canvas_node.h"

class PackedScene;
class 战斗者;

// Effects of enemies' special attacks, and of equipment that copies them. Each effect is a scene whose root implements
// one of these classes. Effects don't know their owner and do no damage; each frees itself at its end. An example:
//
//     if (auto 火 = 放出特效<喷火特效>(喷火特效场景, 特效世界(*this), 喷火口))
//         火->setup_dragon_fire({.方向 = {朝向, 0}, .长度 = 喷火长度, .半高 = 喷火半高});

// --- Creating an effect. Null if scene or parent is missing, or if the scene's root is no T.
// As a child of 主人, at a place in his coordinates; it moves with him and takes his scale.
template <class T = Node2D> T* 附上特效(const Res<PackedScene>& 场景, Node* 主人, Vec2 位置 = {});
// At a fixed place in the world. 世界比例 is the effect's scale in the world, whatever the parent's scale is.
template <class T = Node2D>
T* 放出特效(const Res<PackedScene>& 场景, Node* 父节点, Vec2 世界位置, Vec2 世界比例 = {1, 1});
// The parent for effects that stay behind. Returns the first of these that exists: the battle's world, the scene, the
// parent of 来源.
Node* 特效世界(const Node& 来源);

// --- Effects in the world
// A breath of fire that begins at the effect's place. 方向 only tells whether the fire goes left or right.
class 喷火特效 {
public:
	struct 火焰 {
		Vec2 方向{1, 0};
		std::optional<double> 长度, 半高; // empty: as in the scene
	};
	virtual ~喷火特效() = default;
	virtual void setup_dragon_fire(const 火焰& 新的) = 0;
	// Prepares the data that all breaths of this size share, so that the first breath doesn't cause a delay.
	virtual void 预热共享粒子资源(const 火焰& 样子) = 0;
};

// Dust behind a charging fighter.
class 撞击尾迹特效 {
public:
	struct 跟随 {
		Node2D* 目标 = nullptr; // null: the effect frees itself immediately
		Vec2 方向{1, 0};
		std::optional<double> 持续时间; // empty: the scene's own time
		double 视觉比例 = 1;
	};
	struct 直线 {
		// 起点 and 终点 are places in the world. If one of them is empty, the effect's own place is used. If 方向 is
		// empty, the direction is from 起点 to 终点.
		std::optional<Vec2> 起点, 终点, 方向;
	};
	virtual ~撞击尾迹特效() = default;
	virtual void setup_dragon_charge_follow_trail(const 跟随& 新的) = 0;
	virtual void stop_following() = 0; // from now on no new grains appear; the old ones fade
	virtual void setup_dragon_charge_trail(const 直线& 新的) = 0;
};

// A puff of smoke after a bite.
class 撕咬烟雾特效 {
public:
	virtual ~撕咬烟雾特效() = default;
	virtual void setup_dragon_attack_smoke(Vec2 方向 = {1, 0}) = 0;
};

// Afterimages and dark dust behind a dashing fighter.
class 暗影突击特效 {
public:
	virtual ~暗影突击特效() = default;
	virtual void 开始暗影突击(战斗者& 来源角色, double 跟随时间, double 方向) = 0;
	virtual void 结束暗影突击() = 0; // called automatically after 跟随时间, or when the fighter is gone
};

// --- Effects that are children of a fighter
class 狂暴特效 {
public:
	virtual ~狂暴特效() = default;
	virtual void 开始狂暴() = 0;
	virtual void 停止狂暴() = 0; // fades, then frees itself
	virtual bool 是否正在持续发射() const = 0;
};

class 血怒特效 {
public:
	virtual ~血怒特效() = default;
	virtual void 开始血怒() = 0;
	virtual void 停止血怒() = 0; // fades, then frees itself
};

// Holy ground that heals at intervals.
class 圣域特效 {
public:
	virtual ~圣域特效() = default;
	// Ends by itself one second after 持续时间 is over. If 持续时间 is 0, it lasts until 结束圣域 is called.
	virtual void 开始圣域(double 持续时间 = 9) = 0;
	virtual void 播放治疗脉冲() = 0; // call it at every heal
	virtual void 结束圣域(bool 快速结束 = false) = 0;
	virtual bool 是否正在圣域() const = 0;
	virtual int 获取活动加号数量() const = 0;
};

// A few crosses of light that rise from a healed fighter.
class 十字治疗特效 {
public:
	virtual ~十字治疗特效() = default;
	virtual void 播放十字粒子() = 0; // call it once
};

// --- Implementation of 附上特效 and 放出特效
namespace 敌人特效 {
// 位置 is a place in the world if 世界比例 is given, else a place in the parent's coordinates.
Node2D* 制作(const Res<PackedScene>& 场景, Node* 父节点, Vec2 位置, std::optional<Vec2> 世界比例,
             bool (*合适)(Node2D&));
template <class T> T* 制作(const Res<PackedScene>& 场景, Node* 父节点, Vec2 位置, std::optional<Vec2> 世界比例 = {}) {
	auto 是它 = [](Node2D& 节点) { return dynamic_cast<T*>(&节点) != nullptr; };
	return dynamic_cast<T*>(制作(场景, 父节点, 位置, 世界比例, 是它));
}
}
template <class T> T* 附上特效(const Res<PackedScene>& 场景, Node* 主人, Vec2 位置) {
	return 敌人特效::制作<T>(场景, 主人, 位置);
}
template <class T> T* 放出特效(const Res<PackedScene>& 场景, Node* 父节点, Vec2 世界位置, Vec2 世界比例) {
	return 敌人特效::制作<T>(场景, 父节点, 世界位置, 世界比例);
}
