#include "code/战斗/team_coordinator.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "engine/physics/ray.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(TeamCoordinator, field_range("队形间距", 60, 300), field_range("间距容差", 4, 60),
              field_range("队形回归提速触发距离", 60, 400), field_range("队形回归退出距离", 40, 300),
              field_range("队形回归速度倍率", 1, 2), field_range("贴靠持续时间秒", 0.3, 3),
              field_range("战斗跟随间距", 16, 120), field_range("后撤距离", 20, 300))

namespace {
constexpr Id 跟随来源 = "team_follow";
constexpr double 重绑间隔 = 1;

// The living enemy whom the hero's ray meets now, or null.
Node2D* 眼前的敌人(const 主角色& 角色) {
	Ray* 射线 = 角色.敌人检测射线.get();
	if (!射线) return nullptr;
	射线->refresh();
	return 仍存活(射线->met()) ? 射线->met() : nullptr;
}

// Whether a living enemy is as near as the hero's ray is long. The ray misses enemies who leap or are thrown up, and
// those whose hurt box is off for a moment.
bool 射线够得着敌人(const 主角色& 角色) {
	Ray* 射线 = 角色.敌人检测射线.get();
	if (!射线) return false;
	constexpr double 任何高度 = 1e6;
	const double 长度 = std::abs(射线->target.x * 射线->world_transform().scale().x);
	const Rect 前方{角色.world_position() - Vec2{0, 任何高度}, {长度, 2 * 任何高度}};
	return 在场敌人(*角色.tree()).矩形内(前方).第一个();
}
}

void TeamCoordinator::enter() { 绑定队伍(); }

void TeamCoordinator::exit() { 清理后排绑定(); }

void TeamCoordinator::frame(double delta) {
	_贴靠剩余时间 = std::max(_贴靠剩余时间 - delta, 0.0);
	if (!前排角色.alive() || !后排角色.alive()) {
		清理后排绑定();
		_重绑冷却 -= delta;
		if (_重绑冷却 > 0) return;
		_重绑冷却 = 重绑间隔;
		return 绑定队伍();
	}
	if (bool 现在存活 = 仍存活(后排角色.get()); 现在存活 != _后排存活) {
		清理后排绑定();
		_后排存活 = 现在存活;
	}
	if (!_后排存活) return;
	指定目标提供者();
	更新跟随();
	同步后排移动速度();
}

// --- The party

void TeamCoordinator::绑定队伍() {
	主角色 *游侠 = nullptr, *战士 = nullptr;
	for (主角色& 角色 : 在场英雄(*tree())) {
		if (角色.存档角色标识 == 游侠角色标识) 游侠 = &角色;
		if (角色.存档角色标识 == 战士角色标识) 战士 = &角色;
	}
	if (后排角色) 后排角色->受到命中.disconnect(*this, &TeamCoordinator::后排受到命中);
	bool 到齐 = 游侠 && 战士;
	前排角色 = 到齐 ? 战士 : nullptr;
	后排角色 = 到齐 ? 游侠 : nullptr;
	if (!到齐) return;
	_后排存活 = true;
	游侠->受到命中.connect(*this, &TeamCoordinator::后排受到命中);
	if (auto 进程 = singleton<事件进程>(*this)) 进程->事件完成.connect(*this, &TeamCoordinator::事件完成);
}

BasicMoveNode* TeamCoordinator::后排移动() const { return 后排角色 ? 后排角色->移动节点.get() : nullptr; }

void TeamCoordinator::清理后排绑定() {
	放开();
	if (auto 移动 = 后排移动()) 移动->设置移动速度覆盖(跟随来源, false);
	if (_指挥的武器) _指挥的武器->设置优先目标提供者({});
	_指挥的武器 = nullptr;
	_后排存活 = _队形回归提速 = _提速倍率已生效 = false;
	_后撤目标X.reset();
}

double TeamCoordinator::获取队形间距(Tree& 树) {
	auto 队伍 = 树.root().first<TeamCoordinator>();
	return 队伍 ? 队伍->队形间距 : 通常队形间距;
}

// --- Whom to shoot

// Called in each frame, since the ranger may have changed her weapon.
void TeamCoordinator::指定目标提供者() {
	if (_指挥的武器 == 后排角色->武器控制节点) return;
	_指挥的武器 = 后排角色->武器控制节点;
	if (_指挥的武器) _指挥的武器->设置优先目标提供者(this);
}

Node2D* TeamCoordinator::获取优先攻击目标() { return 前排角色 ? 眼前的敌人(*前排角色) : nullptr; }

// --- Where to go

void TeamCoordinator::后排受到命中(const Record& 攻击数据) {
	if (!_后排存活 || 攻击数据.get(攻击键::攻击类型) != "近战" || !仍存活(前排角色.get())) return;
	_后撤目标X = 后排角色->world_position().x - 后撤距离;
}

void TeamCoordinator::事件完成() {
	if (后排角色 && _后排存活 && 仍存活(前排角色.get())) _贴靠剩余时间 = 贴靠持续时间秒;
}

void TeamCoordinator::牵引(double 方向) {
	if (auto 移动 = 后排移动()) 移动->设置自动移动方向覆盖(跟随来源, true, 方向, true);
}

void TeamCoordinator::放开() {
	if (auto 移动 = 后排移动()) 移动->设置自动移动方向覆盖(跟随来源, false);
}

void TeamCoordinator::更新跟随() {
	_提速倍率已生效 = false;
	double 前排X = 前排角色->world_position().x, 后排X = 后排角色->world_position().x;
	if (!仍存活(前排角色.get())) {
		_队形回归提速 = false;
		_后撤目标X.reset();
		return 放开();
	}
	if (前排角色->移动节点 && 前排角色->移动节点->是否事件锁定()) {
		_后撤目标X.reset();
		return 牵引(0);
	}
	if (_后撤目标X) {
		if (后排X > *_后撤目标X) return 牵引(-1);
		_后撤目标X.reset();
		return 放开();
	}
	if (_贴靠剩余时间 > 0) return 贴靠(前排X - 后排X);
	auto 进程 = singleton<事件进程>(*this);
	if (进程 && 进程->是否处于敌人已参战的事件()) {
		if (眼前的敌人(*后排角色)) return 放开();
		if (!射线够得着敌人(*后排角色)) return 牵引(1);
		// After a cast at somebody behind her she still looks there, and would never see the others.
		if (auto 移动 = 后排移动()) 移动->设置朝向符号(1);
		return 牵引(0);
	}
	if (眼前的敌人(*前排角色)) return 放开();
	保持队形(前排X - 队形间距 - 后排X);
}

void TeamCoordinator::贴靠(double 距前排) {
	if (距前排 > 战斗跟随间距 + 间距容差) return 牵引(1);
	_贴靠剩余时间 = 0;
	放开();
}

void TeamCoordinator::保持队形(double 落后) {
	_队形回归提速 = 落后 > (_队形回归提速 ? 队形回归退出距离 : 队形回归提速触发距离);
	if (std::abs(落后) > 间距容差) {
		_提速倍率已生效 = _队形回归提速;
		return 牵引(落后 > 0 ? 1 : -1);
	}
	bool 前排在走 = 前排角色->移动节点 && 前排角色->移动节点->是否正在移动();
	前排在走 ? 放开() : 牵引(0);
}

// The ranger walks as fast as the warrior, also in fights. She is only faster while she catches up.
void TeamCoordinator::同步后排移动速度() {
	auto 移动 = 后排移动();
	if (!移动) return;
	bool 同行 = 仍存活(前排角色.get()) && 前排角色->移动节点;
	double 速度 = 同行 ? 前排角色->移动节点->获取有效移动速度() : 0;
	移动->设置移动速度覆盖(跟随来源, 同行, 速度 * (_提速倍率已生效 ? 队形回归速度倍率 : 1));
}
