#pragma once
#include "code/战斗/来源表.h"
#include "engine/tree/canvas_node.h"

class Area;
class MovingBody;
class Ray;
class Stats;

enum class ControlMode : std::uint8_t { PLAYER_INPUT, AUTO_ROLE };
ENUM_NAMES(ControlMode, PLAYER_INPUT, AUTO_ROLE)
enum class AutoRole : std::uint8_t { WARRIOR, ARCHER, MAGE };
ENUM_NAMES(AutoRole, WARRIOR, ARCHER, MAGE)
enum class BodySizePreset : std::uint8_t { SMALL, MEDIUM, LARGE, CUSTOM };
ENUM_NAMES(BodySizePreset, SMALL, MEDIUM, LARGE, CUSTOM)
enum class ForwardDirection : std::uint8_t { RIGHT, LEFT };
ENUM_NAMES(ForwardDirection, RIGHT, LEFT)
enum class WalkSwayMode : std::uint8_t { SMALL, MEDIUM, LARGE, DISABLED };
ENUM_NAMES(WalkSwayMode, SMALL, MEDIUM, LARGE, DISABLED)

// Moves a fighter, whose child "Basic_move_node" it is: walking, blocking, knockback, dashes and leaps. Directions are
// signs, +1 to the right.
class BasicMoveNode : public Node {
public:
	double 获取朝向符号() const;
	void 设置朝向符号(double 方向);
	bool 是否正在移动() const;
	bool 是否正在走路摇晃() const;

	// --- Speed
	void 设置移动速度倍率来源(Id 来源标识, double 倍率);
	void 移除移动速度倍率来源(Id 来源标识);
	double 获取移动速度倍率() const;
	void 设置移动速度覆盖(Id 来源标识, bool 是否启用, double 速度 = 0);
	double 获取有效移动速度() const;
	void 设置自动移动方向覆盖(Id 来源标识, bool 是否启用, double 方向 = 0, bool 保持朝向 = false);
	void 设置走路摇晃速度倍率来源(Id 来源标识, double 倍率);
	void 移除走路摇晃速度倍率来源(Id 来源标识);
	double 获取走路摇晃速度倍率() const;

	// --- Standing still
	void 设置事件锁定(bool 是否锁定);
	bool 是否事件锁定() const;
	void 设置控制锁定来源(Id 来源标识, bool 是否锁定);
	bool 是否控制锁定() const;
	void 设置死亡锁定(bool 是否锁定);
	void 重置复活移动状态();
	void 准备从右侧重新进场();

	// --- Knockback: by speed, or over an exact distance
	void 施加击退(double 方向, double 击退值, double 弹起倍率 = 1);
	void 施加定距击退(double 方向, double 击退距离, double 弹起倍率 = 1);
	bool 是否正在受击击退() const;
	void 限制受击水平位移();
	void 接收受击碰撞传力(double 方向, double 击退值, double 弹起倍率 = 1, MovingBody* 来源角色 = nullptr);
	double 获取碰撞传力权重() const;
	void 通知受击攻击冷却暂停(double 持续时间 = -1);

	// --- Dashes of skills, each under the id of who wants it; the calls come at the end of the frame
	bool 开始特殊位移(Id 来源标识, Vec2 目标位置, double 持续时间, std::function<void()> 完成回调 = {},
	                  std::function<void()> 取消回调 = {}, bool 保持当前朝向 = false, Node2D* 碰撞完成目标 = nullptr);
	bool 取消特殊位移(Id 来源标识 = {});
	bool 更新特殊位移目标(Id 来源标识, Vec2 目标位置, Node2D* 碰撞完成目标 = nullptr);
	bool 是否特殊位移中(Id 来源标识 = {}) const;

	// --- Leaps of enemies
	void 开始跳击(double 方向, double 水平速度, double 弹起速度);
	void 反弹跳击(double 方向, double 水平速度, double 弹起速度);
	bool 是否正在跳击() const;
	void 结束跳击并停在(std::optional<Vec2> 目标位置 = {});

	// --- Enemies pass through each other unless both may collide
	bool 敌人碰撞是否双向许可(MovingBody& 目标身体) const;
	void 刷新敌人互撞过滤();

	MovingBody* 获取身体() const;

	Ref<Node2D> 图形节点;
	Ref<Ray> 敌人检测射线;
	Ref<Area> 远程攻击范围节点;
	Ref<Stats> 属性节点;
	ControlMode 控制模式 = ControlMode::PLAYER_INPUT;
	AutoRole 自动职业类型 = AutoRole::WARRIOR;
	ForwardDirection 自动前进方向 = ForwardDirection::RIGHT;
	double 移动速度 = 300;
	BodySizePreset 体型预设 = BodySizePreset::SMALL;
	WalkSwayMode 走路摇晃模式 = WalkSwayMode::SMALL;

	FIELDS(BasicMoveNode, Node, 图形节点, 敌人检测射线, 远程攻击范围节点, 属性节点, 控制模式, 自动职业类型,
	       自动前进方向, 移动速度, 体型预设, 走路摇晃模式)
};
