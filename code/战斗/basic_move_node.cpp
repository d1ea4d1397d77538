#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/移动/移动部件组.h"
#include "code/战斗/行动限制.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include "engine/ui/keys.h"
#include "engine/ui/layout.h"

DEFINE_FIELDS(BasicMoveNode, field_range("移动速度", 0, 1200), field_range("加速度", 0, 6000),
              field_range("减速度", 0, 6000), field_range("跳跃速度", -2000, 0),
              field_range("前方阻挡释放距离", 0, 128), field_range("前方阻挡最小安全间距", 0, 128),
              field_range("小型前方阻挡额外间距", 0, 128), field_range("中型前方阻挡额外间距", 0, 128),
              field_range("大型前方阻挡额外间距", 0, 128), field_range("前方阻挡释放缓冲时间", 0, 0.5),
              field_range("前方阻挡受击缓冲时间", 0, 0.5), field_range("前方阻挡静止保持时间", 0, 0.5),
              field_range("前方阻挡走路摇晃保持时间", 0, 0.5), field_range("走路摇晃角度", 0, 30),
              field_range("小型摇晃单程时间", 0.01, 1), field_range("中型摇晃单程时间", 0.01, 1),
              field_range("大型摇晃单程时间", 0.01, 1), field_range("史莱姆移动音效间隔", 0.05, 1),
              field_range("走路判定最小速度", 0, 200), field_range("射手攻击范围倍率", 0.5, 3),
              field_range("法师攻击范围倍率", 0.5, 3), field_range("远程挤位额外走位距离", 0, 128),
              field_range("远程挤位判定水平距离", 0, 256), field_range("远程挤位判定同排高度", 0, 256),
              field_range("远程挤位额外走位超时", 0.1, 2), field_range("落地弹跳最小高度", 0, 1000),
              field_range("落地弹跳高度比例", 0, 1), field_range("落地弹跳最大高度", 0, 1000),
              field_range("落地压扁时间", 0.01, 0.3), field_range("落地拉伸时间", 0.01, 0.4),
              field_range("落地恢复时间", 0.01, 0.4), field_range("受击弹起速度", -2000, 0),
              field_range("受击控制锁定时间", 0.01, 1), field_range("受击减速", 0, 6000),
              field_range("受击碰撞传力比例", 0, 1), field_range("受击碰撞自损比例", 0, 1),
              field_range("受击碰撞弹起继承比例", 0, 3), field_range("最小传递击退值", 0, 9999),
              field_range("同源传力冷却", 0.01, 1), field_range("小型碰撞权重", 0.1, 5),
              field_range("中型碰撞权重", 0.1, 5), field_range("大型碰撞权重", 0.1, 5))

BasicMoveNode::BasicMoveNode() : _部件(std::make_unique<移动部件组>(*this)) {}
BasicMoveNode::~BasicMoveNode() = default;

// --- Start and end

void BasicMoveNode::enter() {
	_身体 = dynamic_cast<MovingBody*>(parent());
	if (_身体) _部件->互撞过滤.请求刷新();
}

void BasicMoveNode::ready() {
	if (!_身体) {
		log_warning("[Basic_move_node] %s 必须作为角色身体的子节点使用。", path().c_str());
		return set_fixed_enabled(false);
	}
	史莱姆单位 = _部件->音效.是史莱姆();
	找到同伴();
	套用体型();
	_部件->朝向.记住基础值();
	_部件->检测.准备();
	// The fighter's ready() runs after this function and may change 自动职业类型. So everything that depends on
	// 自动职业类型 is deferred.
	defer([this] {
		找到同伴();
		_部件->检测.开关范围();
	});
	_部件->检测.缩放范围();
	_部件->朝向.跟随(获取前进符号());
	_部件->朝向.应用();
	_部件->落地.重新起算();
}

void BasicMoveNode::exit() {
	if (_身体) _部件->互撞过滤.移除全部();
}

void BasicMoveNode::找到同伴() {
	auto 找 = [&]<class T>(Ref<T>& 节点, Id 名称) {
		if (!节点 && _身体) 节点 = _身体->child<T>(名称);
	};
	找(图形节点, "graphics");
	找(敌人检测射线, "敌人检测线");
	找(远程攻击范围节点, "远程攻击范围");
	找(属性节点, "Stats");
}

void BasicMoveNode::套用体型() {
	struct 体型参数 {
		double 移动速度, 加速度, 减速度, 跳跃速度;
		double 弹跳最小高度, 弹跳高度比例, 弹跳最大高度;
		Vec2 压扁缩放, 拉伸缩放;
		double 压扁时间, 拉伸时间, 恢复时间;
	};
	static constexpr 体型参数 全部[] = {
	    {300, 3000, 3200, -400, 50, 0.22, 140, {1.18, 0.82}, {0.92, 1.08}, 0.08, 0.1, 0.14}, // SMALL
	    {240, 2200, 2500, -320, 70, 0.14, 90, {1.12, 0.88}, {0.96, 1.04}, 0.09, 0.1, 0.13},  // MEDIUM
	    {180, 1600, 1900, -240, 90, 0.08, 50, {1.08, 0.92}, {0.98, 1.02}, 0.1, 0.12, 0.12},  // LARGE
	};
	if (体型预设 == BodySizePreset::CUSTOM) return;
	auto& 参数 = 全部[std::size_t(体型预设)];
	移动速度 = 参数.移动速度;
	加速度 = 参数.加速度;
	减速度 = 参数.减速度;
	跳跃速度 = 参数.跳跃速度;
	落地弹跳最小高度 = 参数.弹跳最小高度;
	落地弹跳高度比例 = 参数.弹跳高度比例;
	落地弹跳最大高度 = 参数.弹跳最大高度;
	落地压扁缩放 = 参数.压扁缩放;
	落地拉伸缩放 = 参数.拉伸缩放;
	落地压扁时间 = 参数.压扁时间;
	落地拉伸时间 = 参数.拉伸时间;
	落地恢复时间 = 参数.恢复时间;
}

// --- One step

void BasicMoveNode::fixed(double delta) {
	if (!_身体) return;
	MovingBody& 身体 = *_身体;
	auto& 部件 = *_部件;
	部件.音效.史莱姆移动(delta);
	部件.互撞过滤.检查层();
	部件.击退.冷却传力(delta);
	部件.前方阻挡.倒计时(delta);
	部件.远程停步.推进(delta);
	部件.检测.缩放范围();
	bool 要跳跃 = 刚按下跳跃();
	if (部件.特殊位移.进行中()) {
		部件.特殊位移.推进(delta);
		return 部件.走路摇晃.更新();
	}

	auto 击退速度 = 部件.击退.推进(delta);
	bool 之前在地上 = 身体.on_floor();
	double 之前Y = 身体.world_position().y;
	if (!之前在地上) 身体.velocity.y += Physics::gravity * delta;
	if (要跳跃 && 允许跳跃 && 之前在地上 && !部件.被锁定()) 身体.velocity.y = 跳跃速度;

	if (击退速度) {
		身体.velocity.x = *击退速度;
	} else if (部件.跳击.进行中()) {
		部件.跳击.转向();
		身体.velocity.x = 部件.跳击.水平速度();
	} else if (部件.击退.等待落地() || 部件.被锁定()) {
		身体.velocity.x = move_toward(身体.velocity.x, 0, 受击减速 * delta);
	} else {
		自由移动(delta);
	}

	身体.slide();
	if (击退速度) 部件.击退.传力(*击退速度);
	部件.击退.限制水平位移();
	部件.击退.更新落地锁定();
	部件.落地.更新(之前在地上, 之前Y);
	部件.跳击.更新(delta);
	部件.走路摇晃.更新();
}

void BasicMoveNode::自由移动(double delta) {
	double 方向 = 决定移动方向(), 目标速度 = 方向 * 获取有效移动速度();
	if (!_自动移动方向覆盖 || !_自动移动方向覆盖->保持朝向) _部件->朝向.跟随(方向);
	_部件->朝向.应用();

	double& 速度 = _身体->velocity.x;
	bool& 惯性 = _部件->击退.惯性;
	if (approximately_equal(方向, 0)) {
		bool 立即停下 = _部件->前方阻挡.保持静止() && _身体->on_floor();
		速度 = 立即停下 ? 0 : move_toward(速度, 0, 减速度 * delta);
		return;
	}
	惯性 = 惯性 && std::abs(速度) > std::abs(目标速度);
	速度 = move_toward(速度, 目标速度, (惯性 ? 受击减速 : 加速度) * delta);
}

double BasicMoveNode::决定移动方向() {
	if (控制模式 == ControlMode::PLAYER_INPUT) return tree()->layout().keys().axis(左移输入动作, 右移输入动作);
	if (自动职业类型 == AutoRole::WARRIOR) {
		if (_部件->前方阻挡.应停下()) return 0;
		if (_部件->前方阻挡.保持静止() && std::abs(_身体->velocity.x) <= 走路判定最小速度) return 0;
	} else if (auto 停下 = _部件->远程停步.应停下()) {
		return *停下 ? 0 : 获取前进符号();
	}
	return _自动移动方向覆盖 ? _自动移动方向覆盖->方向 : 获取前进符号();
}

bool BasicMoveNode::刚按下跳跃() {
	if (控制模式 != ControlMode::PLAYER_INPUT) return false;
	bool 之前按着 = std::exchange(_跳跃键按着, tree()->layout().keys().held(跳跃输入动作));
	return _跳跃键按着 && !之前按着;
}

bool BasicMoveNode::是否正在移动() const {
	if (!_身体 || _部件->被锁定() || _部件->击退.进行中() || !_身体->on_floor()) return false;
	return std::abs(_身体->velocity.x) >= 走路判定最小速度;
}

// --- Facing

double BasicMoveNode::获取朝向符号() const { return _部件->朝向.符号(); }

void BasicMoveNode::设置朝向符号(double 方向) {
	if (approximately_equal(方向, 0)) return;
	_部件->朝向.跟随(方向);
	_部件->朝向.应用();
}

// --- Speed

void BasicMoveNode::设置移动速度倍率来源(Id 来源标识, double 倍率) { _移动速度倍率来源.设置(来源标识, 倍率); }
void BasicMoveNode::移除移动速度倍率来源(Id 来源标识) { _移动速度倍率来源.移除(来源标识); }
double BasicMoveNode::获取移动速度倍率() const { return _移动速度倍率来源.合计(); }

void BasicMoveNode::设置移动速度覆盖(Id 来源标识, bool 是否启用, double 速度) {
	if (来源标识.empty()) return;
	if (是否启用) {
		_移动速度覆盖来源 = 来源标识;
		_移动速度覆盖值 = std::max(速度, 0.0);
	} else if (来源标识 == _移动速度覆盖来源) {
		_移动速度覆盖来源 = {};
	}
}

double BasicMoveNode::获取有效移动速度() const {
	return _移动速度覆盖来源.empty() ? 移动速度 * 获取移动速度倍率() : _移动速度覆盖值;
}

void BasicMoveNode::设置自动移动方向覆盖(Id 来源标识, bool 是否启用, double 方向, bool 保持朝向) {
	if (来源标识.empty()) return;
	_自动移动方向覆盖.reset();
	if (是否启用) _自动移动方向覆盖 = {std::clamp(方向, -1.0, 1.0), 保持朝向};
}

void BasicMoveNode::设置走路摇晃速度倍率来源(Id 来源标识, double 倍率) {
	auto& 来源 = _部件->走路摇晃.速度倍率来源;
	auto 之前 = 来源.获取(来源标识);
	if (之前 && approximately_equal(*之前, std::max(倍率, 0.05))) return;
	if (来源.设置(来源标识, 倍率)) _部件->走路摇晃.重新开始();
}

void BasicMoveNode::移除走路摇晃速度倍率来源(Id 来源标识) {
	if (_部件->走路摇晃.速度倍率来源.移除(来源标识)) _部件->走路摇晃.重新开始();
}

double BasicMoveNode::获取走路摇晃速度倍率() const { return _部件->走路摇晃.速度倍率来源.合计(); }
bool BasicMoveNode::是否正在走路摇晃() const { return _部件->走路摇晃.进行中(); }

// --- Standing still

void BasicMoveNode::设置事件锁定(bool 是否锁定) {
	_部件->事件锁定 = 是否锁定;
	if (!是否锁定 || !_身体) return;
	取消特殊位移();
	_部件->跳击.结束();
	_身体->velocity.x = 0;
	_部件->走路摇晃.停止();
}

bool BasicMoveNode::是否事件锁定() const { return _部件->事件锁定; }

void BasicMoveNode::设置控制锁定来源(Id 来源标识, bool 是否锁定) {
	if (!是否锁定) {
		_部件->控制锁定来源.移除(来源标识);
		return;
	}
	if (!_部件->控制锁定来源.设置(来源标识, 1) || !_身体) return;
	取消特殊位移();
	_部件->跳击.结束();
	if (!是否正在受击击退()) _身体->velocity.x = 0; // a knockback keeps its speed
	_部件->走路摇晃.停止();
}

bool BasicMoveNode::是否控制锁定() const { return !_部件->控制锁定来源.为空(); }

void BasicMoveNode::设置死亡锁定(bool 是否锁定) {
	_部件->死亡锁定 = 是否锁定;
	if (!是否锁定 || !_身体) return;
	取消特殊位移();
	_部件->跳击.结束();
	_部件->走路摇晃.停止();
}

行动限制 BasicMoveNode::获取移动限制() const {
	using enum 限制原因枚举;
	auto& 部件 = *_部件;
	if (部件.死亡锁定) return {死亡, {}};
	if (!部件.控制锁定来源.为空()) return {受控, 部件.控制锁定来源.全部().front().标识};
	if (部件.事件锁定) return {事件, {}};
	if (部件.特殊位移.进行中()) return {位移, 部件.特殊位移.来源()};
	if (部件.击退.进行中()) return {击退, {}};
	if (部件.跳击.进行中()) return {位移, {}};
	return {};
}

void BasicMoveNode::重置复活移动状态() {
	if (!_身体) return;
	_部件->击退.清除();
	_部件->跳击.结束();
	_身体->velocity = {};
	_部件->落地.重新起算();
	_部件->落地.停止压扁();
	_部件->朝向.应用();
}

void BasicMoveNode::准备从右侧重新进场() {
	if (!_身体) return;
	_部件->击退.清除();
	_部件->前方阻挡.忘记();
	_部件->跳击.结束();
	_部件->事件锁定 = false;
	自动前进方向 = ForwardDirection::LEFT;
	_身体->velocity = {};
	_部件->落地.重新起算();
	设置朝向符号(获取前进符号());
	_部件->走路摇晃.停止();
}

// --- Knockback

void BasicMoveNode::施加击退(double 方向, double 击退值, double 弹起倍率) {
	if (_身体) _部件->击退.施加(方向, 击退值, 弹起倍率);
}

void BasicMoveNode::施加定距击退(double 方向, double 击退距离, double 弹起倍率) {
	if (_身体) _部件->击退.施加定距(方向, 击退距离, 弹起倍率);
}

void BasicMoveNode::施加牵引(double 方向, double 距离, double 弹起倍率) {
	if (_身体) _部件->击退.施加牵引(方向, 距离, 弹起倍率);
}

bool BasicMoveNode::是否正在受击击退() const { return _部件->击退.进行中(); }

void BasicMoveNode::限制受击水平位移() {
	if (_身体) _部件->击退.限制水平位移();
}

bool BasicMoveNode::接收受击碰撞传力(double 方向, double 击退值, double 弹起倍率, MovingBody* 来源角色) {
	return _身体 && _部件->击退.接收传力(方向, 击退值, 弹起倍率, 来源角色);
}

double BasicMoveNode::获取碰撞传力权重() const { return _部件->击退.体重(); }

void BasicMoveNode::通知受击攻击冷却暂停(double 持续时间) {
	if (!属性节点 && _身体) 属性节点 = _身体->child<Stats>("Stats");
	if (属性节点) 属性节点->触发受击攻击冷却暂停(持续时间);
}

// --- Dashes and leaps

bool BasicMoveNode::开始特殊位移(Id 来源标识, Vec2 目标位置, double 持续时间, std::function<void()> 完成回调,
                                 std::function<void()> 取消回调, bool 保持当前朝向, Node2D* 碰撞完成目标) {
	if (!_身体 || 来源标识.empty() || _部件->被锁定()) return false;
	_部件->特殊位移.开始(来源标识, 目标位置.x, 持续时间, std::move(完成回调), std::move(取消回调), 保持当前朝向,
	                     碰撞完成目标);
	return true;
}

bool BasicMoveNode::取消特殊位移(Id 来源标识) {
	auto& 位移 = _部件->特殊位移;
	if (!_身体 || !位移.进行中() || (!来源标识.empty() && 来源标识 != 位移.来源())) return false;
	位移.取消();
	return true;
}

bool BasicMoveNode::更新特殊位移目标(Id 来源标识, Vec2 目标位置, Node2D* 碰撞完成目标) {
	if (来源标识.empty() || 来源标识 != _部件->特殊位移.来源()) return false;
	_部件->特殊位移.改变目标(目标位置.x, 碰撞完成目标);
	return true;
}

bool BasicMoveNode::是否特殊位移中(Id 来源标识) const { return _部件->特殊位移.进行中(); }

void BasicMoveNode::开始跳击(double 方向, double 水平速度, double 弹起速度, bool 倒退) {
	if (_身体 && !_部件->被锁定()) _部件->跳击.开始(方向, 水平速度, 弹起速度, 倒退);
}

void BasicMoveNode::反弹跳击(double 方向, double 水平速度, double 弹起速度) {
	if (_身体) _部件->跳击.反弹(方向, 水平速度, 弹起速度);
}

bool BasicMoveNode::是否正在跳击() const { return _部件->跳击.进行中(); }

void BasicMoveNode::结束跳击并停在(std::optional<Vec2> 目标位置) {
	if (!_身体) return;
	_部件->跳击.结束();
	if (目标位置) _身体->set_world_position(*目标位置);
	_身体->velocity = {};
}

// --- Passing through each other

bool BasicMoveNode::敌人碰撞是否双向许可(MovingBody& 目标身体) const {
	return _身体 && _部件->互撞过滤.双向许可(目标身体);
}

void BasicMoveNode::刷新敌人互撞过滤() { _部件->互撞过滤.刷新(); }
