#pragma once
#include "code/战斗/来源表.h"
#include "engine/tree/canvas_node.h"

class Area;
class MovingBody;
class Ray;
class Stats;
struct 移动部件组;
struct 行动限制;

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

// Moves a fighter and is his child "Basic_move_node". The components in the folder 移动 do the work: walking, blocking,
// knockback, dashes and leaps. This class is their common interface and has their settings. Only the sign of a
// direction counts: +1 is to the right.
class BasicMoveNode : public Node {
public:
	BasicMoveNode();
	~BasicMoveNode() override;

	// The direction in which an automatic fighter walks. He may look the other way meanwhile.
	double 获取前进符号() const { return 自动前进方向 == ForwardDirection::LEFT ? -1 : 1; }
	double 获取朝向符号() const;
	void 设置朝向符号(double 方向);
	bool 是否正在移动() const;
	bool 是否正在走路摇晃() const;

	// --- Speed
	void 设置移动速度倍率来源(Id 来源标识, double 倍率);
	void 移除移动速度倍率来源(Id 来源标识);
	double 获取移动速度倍率() const;
	// One override at a time: a new one replaces that of another source, which doesn't come back.
	void 设置移动速度覆盖(Id 来源标识, bool 是否启用, double 速度 = 0);
	double 获取有效移动速度() const;
	// The direction in which an automatic fighter walks, −1 to 1. Here its size counts, too: 0.5 is half his speed.
	// Has no effect while an enemy blocks his way or is within his range. There is one override at a time, and the id
	// is not compared: whoever switches it off ends that of anybody else.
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
	// Why the fighter can't walk now: a lock, a dash, a leap or knockback.
	行动限制 获取移动限制() const;
	void 重置复活移动状态();
	void 准备从右侧重新进场();

	// --- Knockback: by speed, or over an exact distance
	void 施加击退(double 方向, double 击退值, double 弹起倍率 = 1);
	void 施加定距击退(double 方向, double 击退距离, double 弹起倍率 = 1);
	// Pulls the fighter over an exact distance. Unlike knockback, this doesn't push other fighters in his way.
	void 施加牵引(double 方向, double 距离, double 弹起倍率 = 1);
	bool 是否正在受击击退() const;
	void 限制受击水平位移();
	// Call when a fighter who is being knocked back runs into this one. False if this one wasn't pushed.
	bool 接收受击碰撞传力(double 方向, double 击退值, double 弹起倍率 = 1, MovingBody* 来源角色 = nullptr);
	double 获取碰撞传力权重() const;
	void 通知受击攻击冷却暂停(double 持续时间 = -1);

	// --- Dashes of skills, each under the id of its skill. The callbacks run at the end of the frame. The caster may
	// have been freed by then, so they must capture him as a Ref.
	bool 开始特殊位移(Id 来源标识, Vec2 目标位置, double 持续时间, std::function<void()> 完成回调 = {},
	                  std::function<void()> 取消回调 = {}, bool 保持当前朝向 = false, Node2D* 碰撞完成目标 = nullptr);
	bool 取消特殊位移(Id 来源标识 = {});
	bool 更新特殊位移目标(Id 来源标识, Vec2 目标位置, Node2D* 碰撞完成目标 = nullptr);
	bool 是否特殊位移中(Id 来源标识 = {}) const; // true for a dash of any skill, whatever the id

	// --- Leaps of enemies. With `倒退` the graphics don't turn into the direction of the leap.
	void 开始跳击(double 方向, double 水平速度, double 弹起速度, bool 倒退 = false);
	void 反弹跳击(double 方向, double 水平速度, double 弹起速度);
	bool 是否正在跳击() const;
	void 结束跳击并停在(std::optional<Vec2> 目标位置 = {});

	// --- Two enemies pass through each other unless the mask of each contains the layer of the other
	bool 敌人碰撞是否双向许可(MovingBody& 目标身体) const;
	void 刷新敌人互撞过滤();

	MovingBody* 获取身体() const { return _身体.get(); }
	bool 史莱姆单位 = false; // true: the fighter makes the sounds of a slime

	void enter() override;
	void ready() override;
	void fixed(double delta) override;
	void exit() override;

	// Nodes that are left empty are found by their usual names among the fighter's children.
	Ref<Node2D> 图形节点;
	Ref<Ray> 敌人检测射线;
	Ref<Area> 远程攻击范围节点;
	Ref<Stats> 属性节点;

	// --- Settings, in px, px/s, px/s² and seconds
	ControlMode 控制模式 = ControlMode::PLAYER_INPUT;
	AutoRole 自动职业类型 = AutoRole::WARRIOR;
	ForwardDirection 自动前进方向 = ForwardDirection::RIGHT;
	Id 左移输入动作 = "move_left", 右移输入动作 = "move_right", 跳跃输入动作 = "jump";
	bool 允许跳跃 = true;

	// When the fighter enters the game, this preset replaces his speeds and landing values. CUSTOM keeps the values
	// from the data.
	BodySizePreset 体型预设 = BodySizePreset::SMALL;
	double 移动速度 = 300, 加速度 = 3000, 减速度 = 3200, 跳跃速度 = -400;
	double 落地弹跳最小高度 = 50, 落地弹跳高度比例 = 0.22, 落地弹跳最大高度 = 140;
	Vec2 落地压扁缩放{1.18, 0.82}, 落地拉伸缩放{0.92, 1.08};
	double 落地压扁时间 = 0.08, 落地拉伸时间 = 0.1, 落地恢复时间 = 0.14;

	WalkSwayMode 走路摇晃模式 = WalkSwayMode::SMALL;
	double 走路摇晃角度 = 7; // degrees
	double 小型摇晃单程时间 = 0.12, 中型摇晃单程时间 = 0.18, 大型摇晃单程时间 = 0.26;
	double 史莱姆移动音效间隔 = 0.24;
	double 走路判定最小速度 = 18;

	double 前方阻挡释放距离 = 10, 前方阻挡最小安全间距 = 14;
	double 小型前方阻挡额外间距 = 4, 中型前方阻挡额外间距 = 10, 大型前方阻挡额外间距 = 18;
	double 前方阻挡释放缓冲时间 = 0.12, 前方阻挡受击缓冲时间 = 0.18;
	double 前方阻挡静止保持时间 = 0.1, 前方阻挡走路摇晃保持时间 = 0.16;

	double 射手攻击范围倍率 = 1, 法师攻击范围倍率 = 1.45;
	double 远程挤位额外走位距离 = 20, 远程挤位判定水平距离 = 40, 远程挤位判定同排高度 = 40;
	double 远程挤位额外走位超时 = 0.6;
	bool 近战敌人保留远程范围 = false;

	double 受击弹起速度 = -120, 受击控制锁定时间 = 0.14, 受击减速 = 2200;
	bool 启用受击碰撞传力 = true;
	double 受击碰撞传力比例 = 0.72, 受击碰撞自损比例 = 0.35, 受击碰撞弹起继承比例 = 0.8;
	double 最小传递击退值 = 24, 同源传力冷却 = 0.08;
	double 小型碰撞权重 = 0.8, 中型碰撞权重 = 1, 大型碰撞权重 = 1.3;

	FIELDS(BasicMoveNode, Node, 图形节点, 敌人检测射线, 远程攻击范围节点, 属性节点, 控制模式, 自动职业类型,
	       自动前进方向, 左移输入动作, 右移输入动作, 跳跃输入动作, 允许跳跃, 体型预设, 移动速度, 加速度, 减速度,
	       跳跃速度, 落地弹跳最小高度, 落地弹跳高度比例, 落地弹跳最大高度, 落地压扁缩放, 落地拉伸缩放, 落地压扁时间,
	       落地拉伸时间, 落地恢复时间, 走路摇晃模式, 走路摇晃角度, 小型摇晃单程时间, 中型摇晃单程时间, 大型摇晃单程时间,
	       史莱姆移动音效间隔, 走路判定最小速度, 前方阻挡释放距离, 前方阻挡最小安全间距, 小型前方阻挡额外间距,
	       中型前方阻挡额外间距, 大型前方阻挡额外间距, 前方阻挡释放缓冲时间, 前方阻挡受击缓冲时间, 前方阻挡静止保持时间,
	       前方阻挡走路摇晃保持时间, 射手攻击范围倍率, 法师攻击范围倍率, 远程挤位额外走位距离, 远程挤位判定水平距离,
	       远程挤位判定同排高度, 远程挤位额外走位超时, 近战敌人保留远程范围, 受击弹起速度, 受击控制锁定时间, 受击减速,
	       启用受击碰撞传力, 受击碰撞传力比例, 受击碰撞自损比例, 受击碰撞弹起继承比例, 最小传递击退值, 同源传力冷却,
	       小型碰撞权重, 中型碰撞权重, 大型碰撞权重)

private:
	friend struct 移动部件组;
	void 找到同伴();
	void 套用体型();
	double 决定移动方向();
	void 自由移动(double delta);
	bool 刚按下跳跃();

	Ref<MovingBody> _身体;
	std::unique_ptr<移动部件组> _部件;

	来源表 _移动速度倍率来源{来源表::合成::相乘, 0.05};
	Id _移动速度覆盖来源;
	double _移动速度覆盖值 = 0;
	struct 方向覆盖 {
		double 方向;
		bool 保持朝向;
	};
	std::optional<方向覆盖> _自动移动方向覆盖;
	bool _跳跃键按着 = false;
};
