#pragma once
#include "engine/tree/node.h"

class Body;
class MovingBody;

// How bouncy and how heavy a thing feels.
enum class 重量类型 : std::uint8_t { 极轻, 轻, 重, 极重, 超重 };
ENUM_NAMES(重量类型, 极轻, 轻, 重, 极重, 超重)

// Marks the battle's ground strips. They move along with the camera, so nothing may be attached to them.
inline constexpr Key<bool> 循环地面标记{"_battle_loop_ground"};

// Makes its parent, a moving body, fall, bounce and come to rest like a thing that was thrown. At rest this node costs
// nothing, and the body becomes a child of the ground on which it lies, so that it moves with the ground.
class BaseItemPhysicsNode : public Node {
public:
	Signal<> 已稳定; // sent each time the body has come to rest

	// 设置初始速度 and 施加额外速度 also wake an item that is at rest.
	void 设置初始速度(Vec2 速度);
	void 施加额外速度(Vec2 速度);
	void 唤醒物理();
	void 立即休眠();
	void 暂停物理(); // permanently: other code moves the body from now on

	bool 启动时启用物理 = true;
	重量类型 物品重量 = 重量类型::轻;
	bool 应用局内物品缩放 = false;
	double 局内物品缩放倍率 = 2;
	double 基础重力 = 1600, 最大下落速度 = 2200;
	double 空中水平阻力 = 36, 地面摩擦 = 520; // px/s²
	bool 稳定后附着到StaticBody = true, 避免附着到循环地面 = true;
	double 稳定速度阈值 = 14, 地面法线阈值 = 0.72;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(BaseItemPhysicsNode, Node, 启动时启用物理, 物品重量, 应用局内物品缩放, 局内物品缩放倍率, 基础重力,
	       最大下落速度, 空中水平阻力, 地面摩擦, 稳定后附着到StaticBody, 避免附着到循环地面, 稳定速度阈值, 地面法线阈值)

private:
	struct 重量参数;
	const 重量参数& 参数() const;
	void 反弹(Vec2 碰撞前速度);
	void 附着到支撑();
	void 回到原父节点();

	Ref<MovingBody> _身体;
	Ref<Node> _原父节点;
	Ref<Body> _支撑; // the body on which the item stood in the last step; null if that body can move
	double _稳定时间 = 0;
	bool _已休眠 = false, _已暂停 = false;
};
