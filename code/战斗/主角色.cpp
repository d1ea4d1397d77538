#include "code/战斗/主角色.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/team_coordinator.h"
#include "code/战斗/受击抗打断.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/行动限制.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/物品/装备组件.h"
#include "engine/physics/ray.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(主角色, field_range("失去目标最长持续时间", 0.1, 10), field_range("死亡停留时间", 0, 10),
              field_range("死亡淡出时间", 0, 10))

namespace {
constexpr Id 失去目标锁定来源 = "character_lost_target";
constexpr double 失去目标时间上限 = 10;
constexpr double 复活后排站位距离 = 50; // px from the ranger to the revived warrior, who stands behind her
}

主角色* 主角色::查找(const Tree& 树, Id 标识) {
	for (主角色& 角色 : 全队(树))
		if (角色.存档角色标识 == 标识) return &角色;
	return nullptr;
}

void 主角色::enter() {
	战斗者::enter();
	if (!in_group(分组::主角色)) join_group(分组::主角色);
	if (!攻击范围) 攻击范围 = child<Area>("远程攻击范围");
}

void 主角色::ready() {
	战斗者::ready();
	if (属性节点) {
		属性节点->设置致死保留(true);
		属性节点->死亡.connect(*this, &主角色::标记死亡);
		属性节点->等待休息站复活状态变化.connect(*this, &主角色::休息站复活状态变化);
	}
	if (auto 装备 = 获取装备组件()) 装备->装备已刷新.connect(*this, &主角色::重新查找武器);
	if (移动节点) {
		// Every hero has the role WARRIOR, even the ranger. Her ray is much longer than the warrior's, so she stops
		// farther away from enemies.
		移动节点->控制模式 = ControlMode::AUTO_ROLE;
		移动节点->自动职业类型 = AutoRole::WARRIOR;
	}
	重新查找武器();
	更新待机动画状态();
}

void 主角色::exit() { 清空失去目标来源(); }

装备组件* 主角色::获取装备组件() const { return child<装备组件>("Equip_node"); }

// Call after another weapon was equipped, since each weapon has its own component.
void 主角色::重新查找武器() {
	武器控制节点 = nullptr;
	查找武器();
	if (武器控制节点) 武器控制节点->设置自动攻击启用(false);
}

void 主角色::停止武器() {
	if (武器控制节点 && !武器控制节点->正在死亡抛飞()) 武器控制节点->停止攻击并重置();
}

// --- States

int 主角色::get_next_state(int state) { return 属性节点 ? int(下一状态(State(state))) : StateMachine::KEEP_CURRENT; }

主角色::State 主角色::下一状态(State 状态) {
	switch (获取行动限制(行动枚举::攻击).原因) {
	case 限制原因枚举::死亡:
	case 限制原因枚举::等待复活: return State::死亡;
	case 限制原因枚举::受控:
	case 限制原因枚举::受伤: return State::受伤;
	case 限制原因枚举::事件: return State::打开箱子;
	case 限制原因枚举::失去目标: return State::失去目标;
	default: return 状态 != State::死亡 && 前方有敌人() ? State::普通攻击 : State::前进;
	}
}

行动限制 主角色::获取牵制() const {
	if (_事件停留手动结束 || _打开箱子剩余时间 > 0) return {限制原因枚举::事件, {}};
	if (!_失去目标来源.empty()) return {限制原因枚举::失去目标, _失去目标来源.front().来源};
	return {};
}

void 主角色::transition_state(int from, int to) {
	if (State(from) == State::打开箱子 && from != to) 锁定事件(false);
	switch (State(to)) {
	case State::前进:
	case State::普通攻击: return 更新待机动画状态();
	case State::失去目标: return 进入失去目标();
	case State::打开箱子:
		停止武器();
		锁定事件(true);
		return 播放待机动画();
	case State::受伤: return 待机打断并进入受伤(true);
	case State::死亡: return 开始死亡流程();
	}
}

void 主角色::tick_physics(int state, double delta) {
	State 状态 = State(state);
	失去目标计时(delta);
	节奏.冷却计时(delta);
	if (状态 != State::失去目标) 节奏.tick_agility_engagement(delta);
	Stats* 对手 = 近处对手();
	bool 起手完成 = !对手 || 节奏.update_agility_opening_wait_for_target(0, 对手);
	switch (状态) {
	case State::前进: return 更新待机动画状态();
	case State::普通攻击:
		更新待机动画状态();
		if (起手完成 && 可以出手()) 节奏.尝试出手();
		return;
	case State::失去目标: return 播放待机动画();
	case State::打开箱子:
		if (!_事件停留手动结束) _打开箱子剩余时间 = std::max(_打开箱子剩余时间 - delta, 0.0);
		return 播放待机动画();
	case State::受伤:
		if (std::exchange(_待进入受伤状态, false)) 播放受伤动画();
		return;
	case State::死亡: return;
	}
}

void 主角色::播放待机动画() {
	if (动画播放器 && !(动画播放器->current() == 待机动画 && 动画播放器->playing())) 动画播放器->play(待机动画);
}

// --- Enemies in front of him

bool 主角色::可以出手() {
	return 武器控制节点 && !节奏.是否处于敏捷起手等待() && 节奏.获取攻击冷却剩余时间() == 0 && 前方有敌人() &&
	       !武器控制节点->是否正在攻击();
}

bool 主角色::是有效目标(Collider* 对象) const { return 对象 && 对象 != this && 对象->parent() != this && 仍存活(对象); }

bool 主角色::前方有敌人() {
	if (敌人检测射线) return 敌人检测射线->refresh(), 是有效目标(敌人检测射线->met());
	auto 有效 = [&](auto& 对象) { return 是有效目标(对象.get()); };
	return 攻击范围 && (std::ranges::any_of(攻击范围->bodies(), 有效) || std::ranges::any_of(攻击范围->areas(), 有效));
}

Stats* 主角色::近处对手() {
	auto 活着的 = [](Node* 对象) {
		Stats* 属性 = 查找属性(对象);
		return 属性 && 属性->是否存活() ? 属性 : nullptr;
	};
	if (敌人检测射线) {
		敌人检测射线->refresh();
		if (auto 属性 = 活着的(敌人检测射线->met())) return 属性;
	}
	if (!攻击范围) return nullptr;
	for (auto& 区域 : 攻击范围->areas())
		if (auto 属性 = 活着的(区域.get())) return 属性;
	for (auto& 身体 : 攻击范围->bodies())
		if (auto 属性 = 活着的(身体.get())) return 属性;
	return nullptr;
}

// --- Being hit

void 主角色::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	记录最近受击数据(攻击数据);
	记录敏捷接敌攻击者(攻击数据);
	if (!攻击数据.empty()) 受到命中(攻击数据);
	if (_已死亡) return;
	if (结果.是否死亡) return 标记死亡();
	if (结果.最终伤害 <= 0 && !攻击数据.get(攻击键::强制击退反馈)) return;
	double 击退值 = 攻击数据.get(攻击键::击退值);
	if (移动节点 && 击退值 > 0) 移动节点->施加击退(攻击数据.get(攻击键::击退方向, 1), 击退值);
	if (攻击数据.get(攻击键::不打断英雄)) return;
	auto 核心 = child<受击抗打断>("CoreController");
	if (!核心 || !核心->尝试消费受击抗打断()) 待机打断并进入受伤();
}

void 主角色::待机打断并进入受伤(bool 立即播放动画) {
	if (动画播放器 && 动画播放器->current() == 受伤动画) 动画播放器->stop();
	_待进入受伤状态 = !立即播放动画;
	停止武器();
	结束事件停留状态();
	if (立即播放动画) 播放受伤动画();
}

// --- His target is out of sight

void 主角色::设置失去目标状态来源(Id 来源标识, bool 是否启用, double 持续时间) {
	if (来源标识.empty() || _已死亡) return;
	bool 原先失去 = 是否处于失去目标状态();
	std::erase_if(_失去目标来源, [&](auto& 一个) { return 一个.来源 == 来源标识; });
	double 最长 = std::clamp(失去目标最长持续时间, 0.1, 失去目标时间上限);
	if (是否启用) _失去目标来源.push_back({来源标识, std::clamp(持续时间, 0.01, 最长)});
	if (原先失去 == 是否处于失去目标状态()) return;
	原先失去 ? 锁定失去目标(false) : 进入失去目标();
}

void 主角色::进入失去目标() {
	节奏.打断连招();
	停止武器();
	锁定失去目标(true);
	播放待机动画();
}

void 主角色::锁定失去目标(bool 是否锁定) {
	if (移动节点) 移动节点->设置控制锁定来源(失去目标锁定来源, 是否锁定);
	if (auto 技能 = first<技能释放者>()) 技能->设置施法锁定来源(失去目标锁定来源, 是否锁定);
}

void 主角色::失去目标计时(double delta) {
	if (_失去目标来源.empty()) return;
	for (auto& 一个 : _失去目标来源) 一个.剩余时间 -= delta;
	std::erase_if(_失去目标来源, [](auto& 一个) { return 一个.剩余时间 <= 0; });
	if (_失去目标来源.empty()) 锁定失去目标(false);
}

void 主角色::清空失去目标来源() {
	if (_失去目标来源.empty()) return;
	_失去目标来源.clear();
	锁定失去目标(false);
}

// --- Standing still for an event

void 主角色::开始事件停留状态(double 持续时间, bool 手动结束) {
	if (_已死亡) return;
	_事件停留手动结束 = 手动结束;
	_打开箱子剩余时间 = std::max(持续时间, 0.0);
	停止武器();
	bool 停留 = 手动结束 || _打开箱子剩余时间 > 0;
	锁定事件(停留);
	if (停留) 播放待机动画();
}

void 主角色::结束事件停留状态() {
	_打开箱子剩余时间 = 0;
	_事件停留手动结束 = false;
	锁定事件(false);
}

void 主角色::锁定事件(bool 是否锁定) {
	if (!是否锁定 && !_已锁定事件) return; // hits call this even if no event has locked the hero
	_已锁定事件 = 是否锁定;
	if (auto 技能 = first<技能释放者>()) 技能->设置事件暂停(是否锁定);
	if (移动节点) 移动节点->设置事件锁定(是否锁定);
}

// --- Death

void 主角色::标记死亡() {
	_已死亡 = true;
	_待进入受伤状态 = false;
	清空失去目标来源();
}

void 主角色::开始死亡流程() {
	if (std::exchange(_死亡流程已启动, true)) return;
	_死亡流程令牌.move_on();
	节奏.清空普通攻击连击积累();
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->play_主角色死亡音效(world_position());
	标记死亡();
	if (受击框) 受击框->立即关闭受击框();
	if (武器控制节点) {
		if (!_等待休息站复活) 武器控制节点->尝试开始死亡抛飞(_最近受击攻击数据);
		停止武器();
		if (!武器控制节点->正在死亡抛飞()) 武器控制节点->设置自动攻击启用(false);
	}
	if (移动节点) 移动节点->设置死亡锁定(true);
	start(倒下(), _死亡流程令牌);
}

// If the hero is revived meanwhile, this coroutine is cancelled.
Task<> 主角色::倒下() {
	if (动画播放器 && 动画播放器->play(死亡动画)) (void)co_await wait_until_over(*动画播放器);
	if (死亡停留时间 > 0 && !co_await wait_seconds(死亡停留时间)) co_return;
	if (死亡淡出时间 > 0) {
		_死亡淡出补间 = tween(*this).to("tint.a", 0, 死亡淡出时间);
		(void)co_await wait_for(_死亡淡出补间);
	}
	if (!_等待休息站复活) free_later();
}

void 主角色::休息站复活状态变化(bool 是否等待) {
	if (是否等待)
		进入等待休息站复活状态();
	else if (_等待休息站复活)
		复活表现();
}

void 主角色::进入等待休息站复活状态() {
	if (std::exchange(_等待休息站复活, true)) return;
	if (属性节点 && !属性节点->是否等待休息站复活()) 属性节点->设置等待休息站复活(true);
	_倒地前碰撞层 = layer();
	_倒地前碰撞遮罩 = mask();
	set_layer(0);
	set_mask(mask() & layers::World);
	if (血条节点) 血条节点->set_visible(false);
	开始死亡流程();
}

bool 主角色::尝试休息站复活(bool 恢复血量到满, bool 恢复精力到满) {
	if (!_等待休息站复活 || !属性节点) return false;
	属性节点->设置血量(恢复血量到满 ? 属性节点->最大血量 : std::max(属性节点->血量, 1.0));
	if (恢复精力到满) 属性节点->设置精力(属性节点->最大精力);
	属性节点->设置等待休息站复活(false);
	return true;
}

void 主角色::复活表现() {
	_等待休息站复活 = _已死亡 = _死亡流程已启动 = false;
	_死亡流程令牌.move_on();
	归队();
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->play_主角色复活音效(world_position());
	_死亡淡出补间.stop();
	set_layer(_倒地前碰撞层);
	set_mask(_倒地前碰撞遮罩);
	if (受击框) 受击框->重新开启受击框();
	if (移动节点) {
		移动节点->重置复活移动状态();
		移动节点->设置死亡锁定(false);
	}
	重新查找武器();
	起身();
	tint.a = 1;
	if (血条节点) 血条节点->set_visible(true);
}

void 主角色::倒在路上() {
	if (!动画播放器) return;
	动画播放器->set_pause_mode(PauseMode::AlwaysRuns);
	动画播放器->play(死亡动画);
}

void 主角色::起身() {
	if (!动画播放器) return;
	动画播放器->set_pause_mode(PauseMode::Inherit);
	动画播放器->play_posed(静止动画);
	动画播放器->play_posed(待机动画);
}

void 主角色::应用复活落位() {
	if (存档角色标识 == 角色标识::战士) 归队();
}

// Moves the hero behind his companion, who may be far away by now. y doesn't change, since the ground is equally high
// everywhere.
void 主角色::归队() {
	auto 同伴 = 在场英雄(*tree()).除了(this).第一个();
	if (!同伴) return;
	double 前进方向 = 移动节点 ? 移动节点->获取前进符号() : 1;
	double 间距 = 存档角色标识 == 角色标识::战士 ? 复活后排站位距离 : TeamCoordinator::获取队形间距(*tree());
	set_world_position({同伴->world_position().x - 前进方向 * 间距, world_position().y});
	reset_interpolation();
}

// --- Costs of skills, and checkpoints

消耗支付结果 主角色::询问主动技能消耗(double 精力消耗, double 生命消耗) const {
	if (auto 装备 = 获取装备组件()) return 装备->询问主动技能消耗(精力消耗, 生命消耗);
	return 属性节点 ? 消耗支付结果::核对(*属性节点, 精力消耗, 生命消耗) : 失败<消耗支付结果>("no_stats");
}

消耗支付结果 主角色::尝试支付主动技能消耗(double 精力消耗, double 生命消耗) {
	if (auto 装备 = 获取装备组件()) return 装备->尝试支付主动技能消耗(精力消耗, 生命消耗);
	auto 结果 = 询问主动技能消耗(精力消耗, 生命消耗);
	if (属性节点) 结果.支付(*this, *属性节点);
	return 结果;
}

void 主角色::准备从事件检查点恢复() {
	velocity = {};
	_最近受击攻击数据.clear();
	_待进入受伤状态 = false;
	节奏.重置();
	_控制状态来源.clear();
	清空失去目标来源();
	结束事件停留状态();
	停止武器();
	播放待机动画();
}
