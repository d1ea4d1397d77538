#pragma once
#include "code/战斗/角色标识.h"
#include "code/武器/武器组件.h"
#include "engine/tree/node.h"

class BasicMoveNode;
class 主角色;

// Makes the two heroes of a battle move as one party by steering the ranger in the back: she keeps her distance behind
// the warrior, pushes forward in a fight, steps back when she is struck, and shoots first at the enemy whom the warrior
// faces. Positions are x coordinates in the world; the party walks to the right.
class TeamCoordinator : public Node, public 优先目标提供者 {
public:
	Node2D* 获取优先攻击目标() override;
	// The distance between the heroes outside of fights, in px; 通常队形间距 if this tree has no TeamCoordinator.
	static double 获取队形间距(Tree& 树);

	Ref<主角色> 前排角色, 后排角色; // either both are set or both are null

	Id 游侠角色标识 = 角色标识::游侠, 战士角色标识 = 角色标识::战士;
	// --- Between fights
	static constexpr double 通常队形间距 = 160;
	double 队形间距 = 通常队形间距, 间距容差 = 12;
	double 队形回归提速触发距离 = 220, 队形回归退出距离 = 180, 队形回归速度倍率 = 1.25;
	// --- After an event the ranger comes close to the warrior for a moment
	double 贴靠持续时间秒 = 1, 战斗跟随间距 = 48;
	double 后撤距离 = 100;

	void enter() override;
	void exit() override;
	void frame(double delta) override;
	FIELDS(TeamCoordinator, Node, 游侠角色标识, 战士角色标识, 队形间距, 间距容差, 队形回归提速触发距离,
	       队形回归退出距离, 队形回归速度倍率, 贴靠持续时间秒, 战斗跟随间距, 后撤距离)

private:
	void 绑定队伍();
	void 清理后排绑定();
	void 指定目标提供者();
	void 更新跟随();
	void 贴靠(double 距前排);
	void 保持队形(double 落后);
	void 同步后排移动速度();
	// 牵引 makes the ranger walk in this direction without turning; with 0 she stands still. 放开 ends that.
	void 牵引(double 方向);
	void 放开();

	void 后排受到命中(const Record& 攻击数据);
	void 事件完成();

	BasicMoveNode* 后排移动() const;
	Ref<武器组件> _指挥的武器;
	bool _后排存活 = true;
	bool _队形回归提速 = false, _提速倍率已生效 = false;
	double _重绑冷却 = 0, _贴靠剩余时间 = 0;
	std::optional<double> _后撤目标X;
};
