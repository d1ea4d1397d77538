#include "code/战斗/战斗者.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/行动限制.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/武器/武器组件.h"
#include "engine/physics/ray.h"
#include "engine/time/animation_player.h"

DEFINE_FIELDS(战斗者, field_range("攻击频率", 0.1, 10), field_range("连击数", 1, 99), field_range("连击冷却", 0, 10),
              field_range("连招前攻击间隔倍率", 0.05, 1))

// Finds the components. This can't wait for ready(), since some components use these references when they enter the
// tree.
void 战斗者::enter() {
	if (种类.empty()) 种类 = scene_path();
	auto 补上 = [&]<class T>(Ref<T>& 组件, Id 名称) {
		if (!组件) 组件 = child<T>(名称);
	};
	补上(图形节点, "graphics");
	补上(受击框, "HurtBox");
	补上(移动节点, "Basic_move_node");
	补上(属性节点, "Stats");
	补上(敌人检测射线, "敌人检测线");
	for (Node* 子 : children())
		if (!动画播放器) 动画播放器 = dynamic_cast<AnimationPlayer*>(子);
}

void 战斗者::ready() {
	if (动画播放器) 动画播放器->finished.connect(*this, &战斗者::受伤动画结束);
	查找武器();
}

void 战斗者::查找武器() {
	if (武器控制节点.alive()) return;
	武器控制节点 = 图形节点 ? 图形节点->first<武器组件>() : nullptr;
	if (!武器控制节点) 武器控制节点 = first<武器组件>();
}

// --- May he act?

行动限制 战斗者::获取牵制() const { return {}; }

行动限制 战斗者::获取行动限制(行动枚举 行动) const {
	using enum 限制原因枚举;
	if (属性节点 && 属性节点->是否等待休息站复活()) return {等待复活, {}};
	if (_已死亡 || (属性节点 && !属性节点->是否存活())) return {死亡, {}};
	if (!_控制状态来源.empty()) return {受控, _控制状态来源.front()};
	// Being hurt only prevents attacks; the fighter can still walk and cast.
	if (行动 == 行动枚举::攻击 && _待进入受伤状态) return {受伤, {}};
	if (auto 牵制 = 获取牵制()) return 牵制;
	if (行动 == 行动枚举::攻击 && _is_holder_animation_blocking_attack()) return {受伤, {}};
	if (行动 == 行动枚举::移动 && 移动节点) return 移动节点->获取移动限制();
	return {};
}

// --- Being hit

void 战斗者::记录最近受击数据(const Record& 攻击数据) {
	if (!攻击数据.empty()) _最近受击攻击数据 = 攻击数据;
}

void 战斗者::记录敏捷接敌攻击者(const Record& 攻击数据) {
	节奏.敏捷接敌目标设定(攻击数据.get(攻击键::攻击者属性).get(), true);
}

// --- Control

void 战斗者::设置控制状态来源(Id 来源标识, bool 是否启用) {
	if (来源标识.empty()) return;
	bool 原先受控 = !_控制状态来源.empty();
	std::erase(_控制状态来源, 来源标识);
	if (是否启用) _控制状态来源.push_back(来源标识);
	if (移动节点) 移动节点->设置控制锁定来源(来源标识, 是否启用);
	auto 技能 = 属性节点 ? 属性节点->获取伙伴().技能.get() : first<技能释放者>();
	if (技能) 技能->设置施法锁定来源(来源标识, 是否启用);
	if (_已死亡 || 原先受控 == !_控制状态来源.empty()) return;
	原先受控 ? _退出控制状态表现() : _进入控制状态表现();
}

void 战斗者::_进入控制状态表现() {
	if (武器控制节点) 武器控制节点->停止攻击并重置();
	播放受伤动画();
}

void 战斗者::重置眩晕后攻击连击() {
	if (!_已死亡) 节奏.重新开始连击冷却();
}

// --- Animations

void 战斗者::播放受伤动画() {
	if (!_已死亡 && 动画播放器) 动画播放器->play(受伤动画);
}

// A stunned fighter keeps the last pose, since 更新待机动画状态 does nothing for him.
void 战斗者::受伤动画结束(Id 动画名) {
	if (动画名 == 受伤动画) 更新待机动画状态();
}

void 战斗者::更新待机动画状态() {
	AnimationPlayer* 动画 = 动画播放器.get();
	if (!动画 || _已死亡 || 是否处于控制状态()) return;
	Id 当前 = 动画->current();
	if (当前 == 死亡动画 || (当前 == 受伤动画 && 动画->playing())) return;
	Id 想要 = _should_play_idle_animation() ? 待机动画 : 静止动画;
	// 静止动画 is a pose that stays when the animation has ended; don't play it again.
	if (当前 == 想要 && (动画->playing() || 想要 == 静止动画)) return;
	if (!动画->play(想要) && 想要 == 静止动画) 动画->stop();
}

bool 战斗者::_should_play_idle_animation() const {
	return !移动节点 || (!移动节点->是否正在移动() && !移动节点->是否特殊位移中());
}

bool 战斗者::_is_holder_animation_blocking_attack() const {
	if (!动画播放器 || !动画播放器->playing()) return false;
	Id 当前 = 动画播放器->current();
	return 当前 == 受伤动画 || 当前 == 死亡动画;
}

// --- Finding the Stats and the attacker

static Stats* 自身或上级属性(const Node& 节点) {
	if (auto 属性 = 节点.child<Stats>("Stats")) return 属性;
	return 节点.parent() ? 节点.parent()->child<Stats>("Stats") : nullptr;
}

Stats* 查找属性(Node* 对象) {
	if (!对象) return nullptr;
	if (auto 受击框 = object_cast<HurtBox>(对象)) {
		if (受击框->属性节点) return 受击框->属性节点.get();
		if (auto 属性 = 受击框->承伤角色 ? 受击框->承伤角色->child<Stats>("Stats") : nullptr) return 属性;
	}
	if (auto 角色 = object_cast<战斗者>(对象); 角色 && 角色->属性节点) return 角色->属性节点.get();
	if (auto 属性 = object_cast<Stats>(对象)) return 属性;
	return 自身或上级属性(*对象);
}

Node* 查找攻击者(const Record& 攻击数据) {
	if (Node* 角色 = 攻击数据.get(攻击键::攻击者).get()) return 角色;
	Stats* 属性 = 攻击数据.get(攻击键::攻击者属性).get();
	return 属性 ? 属性->parent() : nullptr;
}
