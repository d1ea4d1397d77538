#pragma once
#include "engine/tree/canvas_node.h"

class PackedScene;
class 战斗者;

// What enemies, and the equipment that has learned from them, ask of what is seen of their tricks. Each effect is a
// scene whose topmost node offers one of these classes. None knows who has made it or deals damage, and each frees
// itself when it has played. How to show one:
//
//     if (auto 火 = 放出特效<喷火特效>(喷火特效场景, 特效世界(*this), 喷火口))
//         火->setup_dragon_fire({.方向 = {朝向, 0}, .长度 = 喷火长度, .半高 = 喷火半高});

// --- Making one. Null, and nothing made, without a scene or a parent, or where the scene's topmost node is no T.
// As a part of somebody: at a place in his own coordinates; it goes with him and takes his scale.
template <class T = Node2D> T* 附上特效(const Res<PackedScene>& 场景, Node* 主人, Vec2 位置 = {});
// Beside him: at a place in the world, where it stays, and as large as the scale says, whatever its parent's is.
template <class T = Node2D>
T* 放出特效(const Res<PackedScene>& 场景, Node* 父节点, Vec2 世界位置, Vec2 世界比例 = {1, 1});
// Where things stay that somebody leaves behind: the battle's world, else the scene, else where he stands himself.
Node* 特效世界(const Node& 来源);

// --- Left in the world
// A breath of fire from its mouth on. Of the direction only left or right counts.
class 喷火特效 {
public:
	struct 火焰 {
		Vec2 方向{1, 0};
		std::optional<double> 长度, 半高; // else as the scene has them
	};
	virtual ~喷火特效() = default;
	virtual void setup_dragon_fire(const 火焰& 新的) = 0;
	// Makes what all breaths of this size share, so that the first one need not.
	virtual void 预热共享粒子资源(const 火焰& 样子) = 0;
};

// Dust behind somebody who charges.
class 撞击尾迹特效 {
public:
	struct 跟随 {
		Node2D* 目标 = nullptr; // without one it leaves at once
		Vec2 方向{1, 0};
		std::optional<double> 持续时间; // else as long as a grain lives
		double 视觉比例 = 1;
	};
	struct 直线 {
		std::optional<Vec2> 起点, 终点, 方向; // in the world; else where it stands, and from start to end
	};
	virtual ~撞击尾迹特效() = default;
	virtual void setup_dragon_charge_follow_trail(const 跟随& 新的) = 0;
	virtual void stop_following() = 0; // no new grains; the others play out
	virtual void setup_dragon_charge_trail(const 直线& 新的) = 0;
};

// A puff where teeth have closed.
class 撕咬烟雾特效 {
public:
	virtual ~撕咬烟雾特效() = default;
	virtual void setup_dragon_attack_smoke(Vec2 方向 = {1, 0}) = 0;
};

// Shadows and dark dust behind a fighter who dashes.
class 暗影突击特效 {
public:
	virtual ~暗影突击特效() = default;
	virtual void 开始暗影突击(战斗者& 来源角色, double 跟随时间, double 方向) = 0;
	virtual void 结束暗影突击() = 0; // by itself after that time, or when he is gone
};

// --- Children of a fighter
class 狂暴特效 {
public:
	virtual ~狂暴特效() = default;
	virtual void 开始狂暴() = 0;
	virtual void 停止狂暴() = 0; // fades and leaves
	virtual bool 是否正在持续发射() const = 0;
};

class 血怒特效 {
public:
	virtual ~血怒特效() = default;
	virtual void 开始血怒() = 0;
	virtual void 停止血怒() = 0; // fades and leaves
};

// Holy ground that heals again and again.
class 圣域特效 {
public:
	virtual ~圣域特效() = default;
	virtual void 开始圣域(double 持续时间 = 9) = 0; // it ends by itself a second later; with 0 only when told to
	virtual void 播放治疗脉冲() = 0;                // with every heal
	virtual void 结束圣域(bool 快速结束 = false) = 0;
	virtual bool 是否正在圣域() const = 0;
	virtual int 获取活动加号数量() const = 0;
};

// A few crosses that rise from somebody who was healed.
class 十字治疗特效 {
public:
	virtual ~十字治疗特效() = default;
	virtual void 播放十字粒子() = 0; // once
};

// --- How the two above are made
namespace 敌人特效 {
// With a scale of the world's, the place is one in the world, too.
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
