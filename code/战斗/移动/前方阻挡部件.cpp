#include "code/战斗/分组.h"
#include "code/战斗/移动/移动部件组.h"
#include "engine/physics/area.h"

static constexpr double 身后容差 = 4; // px; an opponent further behind doesn't stop the fighter any more
// An opponent who has been out of sight for this many seconds is forgotten. This must be longer than the time for which
// a hit disables his hurt box.
static constexpr double 最长未见 = 0.3;

bool 前方阻挡部件::应停下() {
	Node* 目标 = _全部.检测.看前方();
	if (目标)
		_未见期限 = 最长未见, _看见间距 = 间距();
	else if (应追上())
		return false;
	if (_未见期限 > 0 && 仍被挡住()) return 延长静止(), true;
	忘记();
	if (dynamic_cast<Area*>(目标)) 目标 = 目标->parent(); // the ray has met a hurt box, whose parent is the fighter
	auto 角色 = dynamic_cast<Node2D*>(目标);
	if (!角色) return false;
	记住(*角色);
	if (_阻挡者) 延长静止();
	return true;
}

void 前方阻挡部件::记住(Node2D& 角色) {
	auto 移动 = 角色.child<BasicMoveNode>("Basic_move_node");
	if (!移动 || 移动->控制模式 != ControlMode::AUTO_ROLE || 移动->自动职业类型 != 节点().自动职业类型) return;
	_阻挡者 = 角色;
	_阻挡者移动 = 移动;
	_记录位置 = 角色.world_position();
	_看见间距 = 间距();
	_释放缓冲 = 节点().前方阻挡释放缓冲时间;
}

void 前方阻挡部件::忘记() {
	_阻挡者 = nullptr;
	_阻挡者移动 = nullptr;
	_释放缓冲 = 0;
}

double 前方阻挡部件::间距() const {
	return _阻挡者 ? (_阻挡者->world_position().x - 身体().world_position().x) * 节点().获取前进符号() : 0;
}

bool 前方阻挡部件::应追上() const { return _未见期限 > 0 && 间距() > _看见间距 && 身体().in_group(分组::主角色); }

bool 前方阻挡部件::仍被挡住() {
	auto 阻挡者 = _阻挡者.get();
	if (!阻挡者 || !_全部.检测.有效(*阻挡者)) return false;
	double 已移动 = (阻挡者->world_position().x - _记录位置.x) * 节点().获取前进符号(), 现在间距 = 间距();
	double 释放间距 =
	    节点().前方阻挡释放距离 + std::max(节点().前方阻挡最小安全间距, 0.0) +
	    std::max(_全部.按体型(节点().小型前方阻挡额外间距, 节点().中型前方阻挡额外间距, 节点().大型前方阻挡额外间距),
	             0.0);
	auto 缓冲 = [&](double 时间) { return _释放缓冲 = std::max(_释放缓冲, 时间), true; };
	if (已移动 < 节点().前方阻挡释放距离 || 现在间距 < 释放间距) return 缓冲(节点().前方阻挡释放缓冲时间);
	if (_阻挡者移动 && _阻挡者移动->是否正在受击击退()) return 缓冲(节点().前方阻挡受击缓冲时间);
	return 现在间距 >= -身后容差 && _释放缓冲 > 0;
}

void 前方阻挡部件::延长静止() {
	_静止保持 = std::max({_静止保持, 节点().前方阻挡静止保持时间, _释放缓冲});
	_摇晃保持 = std::max({_摇晃保持, 节点().前方阻挡走路摇晃保持时间, _静止保持});
}

void 前方阻挡部件::倒计时(double delta) {
	for (double* 时间 : {&_未见期限, &_释放缓冲, &_静止保持, &_摇晃保持}) *时间 = std::max(*时间 - delta, 0.0);
}

bool 前方阻挡部件::是战士() const {
	return 节点().控制模式 == ControlMode::AUTO_ROLE && 节点().自动职业类型 == AutoRole::WARRIOR;
}
