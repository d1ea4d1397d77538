#pragma once
#include "code/武器/武器组件.h"
#include "engine/core/resource.h"
#include "engine/physics/area.h"

class HurtBox;
class Node;
class PackedScene;

// A target, and the point to aim at.
struct 目标数据 {
	Ref<HurtBox> 受击区域;
	Ref<Node2D> 位置节点; // the owner of the hurt box, or a target without a hurt box
	Vec2 位置;
};

// The nearest target within an area. `建立目标` is called with each node that the area overlaps, and returns a target
// or nothing. It is called twice for a fighter if the area overlaps both his hurt box and his body.
template <class 调用> std::optional<目标数据> 范围内最近目标(const Area& 范围, Vec2 起点, 调用 建立目标) {
	std::optional<目标数据> 最近;
	double 最近距离 = std::numeric_limits<double>::infinity();
	auto 比较 = [&](Node2D* 对象) {
		auto 目标 = 建立目标(对象);
		if (!目标) return;
		double 距离 = (目标->位置 - 起点).length_squared();
		if (距离 < 最近距离) 最近 = std::move(目标), 最近距离 = 距离;
	};
	for (auto& 区域 : 范围.areas()) 比较(区域.get());
	for (auto& 身体 : 范围.bodies()) 比较(身体.get());
	return 最近;
}

enum class 远程职业类型枚举 : std::uint8_t { 射手, 法师 };
ENUM_NAMES(远程职业类型枚举, 射手, 法师)

namespace 攻击键 {
inline constexpr Key<远程职业类型枚举> 远程职业类型{"远程职业类型"};
}

// The settings of a launch. Each kind of projectile uses only some of them.
struct 投射物配置 {
	Ref<Node> 发射者;
	Ref<Node2D> 目标节点;
	Ref<HurtBox> 目标受击区域;
	Record 攻击数据;
	std::uint32_t 攻击遮罩 = 0;
	Vec2 瞄准偏移;
	bool 锁定目标位置 = true; // true: aims at the target's place at the launch; false: follows the target
	bool 平射 = false;
	std::optional<Vec2> 起点, 目标位置;
	远程职业类型枚举 远程职业类型 = 远程职业类型枚举::射手;
	Res<PackedScene> 武器尾迹场景;

	// --- The path. If 初始速度 is set, it decides the whole path, together with the next two fields.
	std::optional<Vec2> 初始速度;
	std::optional<double> 飞行重力, 最大飞行时间;
	// Without 初始速度 the projectile computes its path itself, and these are added to its own speed and height.
	double 额外飞行速度 = 0, 额外抛物线高度 = 0, 平射抛物线高度 = 0;

	// --- After the flight; replaces the projectile's own settings
	std::optional<double> 坠落重力, 兜底地面Y, 落地表面回退距离, 落地停留时间, 淡出时间;
	std::optional<std::uint32_t> 地面检测遮罩;
};

// Implemented by everything that can be shot. After the launch it flies by itself.
class 投射物 {
public:
	virtual ~投射物() = default;
	virtual void 初始化投射物(const 投射物配置& 配置) = 0;
};
