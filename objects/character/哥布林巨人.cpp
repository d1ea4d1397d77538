/*
 * Decides in each physics step whether the giant leaps, bounces, re-enters the battle or acts like
 * an ordinary 敌人. While a leap or bounce is under way, 推进跳击 replaces the base class's step and
 * asks 移动节点 whether the flight still lasts. _跳击状态 leads from 待机 to 跳击中, perhaps to 反弹中, and back
 * through 结束跳击. The outbreak of his rage, a stun, death and leaving the tree all cut the leap
 * short by that same method.
 */
#include "objects/character/哥布林巨人.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人招式.h"
#include "code/武器/武器.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/来源状态.h"
#include "engine/core/mixed_in_fields.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(哥布林巨人, mixed_in_fields<哥布林巨人, 血怒字段>(), field_range("夹位重新进场等待时间", 0.1, 30),
              field_range("跳击冷却", 0.1, 120), field_range("跳击伤害倍率", 1, 10), field_range("跳击击退值", 0, 3000),
              field_range("跳击最高点", 4, 128), field_range("跳击最大水平速度", 40, 2000),
              field_range("跳击额外命中半径", 0, 64), field_range("跳击反弹水平速度", 0, 1000),
              field_range("跳击反弹高度", 0, 64), field_range("血怒攻击间隔倍率", 0.05, 2),
              field_range("血怒连击数", 1, 99), field_range("血怒击杀回血比例", 0, 1))

static constexpr Id 攻击间隔来源 = "goblin_giant_blood_rage_attack_interval";
static constexpr double 无形状命中半径 = 8; // px, for a hurt box without an enabled shape

哥布林巨人::哥布林巨人() {
	血怒每秒自损 = 5;
	血怒特效偏移 = {0, -24};
}

void 哥布林巨人::ready() {
	敌人::ready();
	_跳击冷却剩余时间 = 跳击冷却;
	_血怒.爆发.connect(*this, &哥布林巨人::血怒爆发);
	_血怒.准备();
}

void 哥布林巨人::fixed(double delta) {
	// Stays ahead of the returns below, because the collision with the last target may have to
	// wait for the two to separate even after the leap is over.
	_穿过对手.更新();
	if (_已死亡 || 夹位重新进场(delta)) return;
	// The cooldown stands still during his rage.
	if (!_血怒.进行中()) _跳击冷却剩余时间 = std::max(_跳击冷却剩余时间 - delta, 0.0);
	if (_跳击状态 != 跳击状态枚举::待机) return 推进跳击();
	if (!_血怒.进行中() && _跳击冷却剩余时间 <= 0 && 尝试跳击()) return;
	敌人::fixed(delta);
}

void 哥布林巨人::exit() { 放下一切(); }

void 哥布林巨人::开始死亡流程(const Record& 攻击数据) {
	放下一切();
	敌人::开始死亡流程(攻击数据);
}

// May run twice, at death and again at exit. 结束跳击 does nothing the second time.
void 哥布林巨人::放下一切() {
	结束跳击();
	_穿过对手.立即结束();
	_血怒.结束();
	if (属性节点) 属性节点->移除攻击间隔倍率来源(攻击间隔来源);
}

// --- If he is caught between the two heroes, he enters the battle again from the right

bool 哥布林巨人::夹位重新进场(double delta) {
	const bool 夹住 = 启用夹位自动重新进场 && _跳击状态 == 跳击状态枚举::待机 && 被夹住();
	// Only an unbroken wait counts: a single step in which he isn't caught sets the time back to
	// 0. If the request below is refused, the time is kept, so he asks again in the next step.
	_夹位时间 = 夹住 ? _夹位时间 + delta : 0;
	if (!夹住 || _夹位时间 < 夹位重新进场等待时间) return false;
	auto 事件 = singleton<Event_system>(*this);
	if (!事件 || !事件->请求敌人从屏幕右侧重新进场(*this)) return false;
	_夹位时间 = 0;
	_跳击冷却剩余时间 = 跳击冷却;
	return true;
}

bool 哥布林巨人::被夹住() const {
	const double x = world_position().x;
	bool 左边有人 = false, 右边有人 = false;
	for (const 主角色& 英雄 : 在场英雄(*tree())) {
		// Both comparisons are strict, so a hero exactly at his x stands on neither side.
		左边有人 |= 英雄.world_position().x < x;
		右边有人 |= 英雄.world_position().x > x;
	}
	return 左边有人 && 右边有人;
}

// --- The leap

bool 哥布林巨人::尝试跳击() {
	HurtBox* 目标 = 可以跃起() ? 敌人招式::最近受击框(*this) : nullptr;
	if (!目标) return false;
	if (武器控制节点) 武器控制节点->停止攻击并重置();
	重置攻击连击();
	// Spent before the movement starts, so a leap that fails at once also costs the full cooldown.
	_跳击冷却剩余时间 = 跳击冷却;
	_跳击目标受击框 = 目标;
	_跳击上一帧位置 = world_position();
	_跳击已结算 = false;
	_跳击状态 = 跳击状态枚举::跳击中;
	_穿过对手.开始(目标);
	const auto 跃起 = 敌人招式::跃向(world_position(), 受击点(*目标), 跳击最高点, 跳击最大水平速度);
	_跳击方向 = 跃起.方向;
	移动节点->开始跳击(跃起.方向, 跃起.水平速度, 跃起.弹起速度);
	// _跳击状态 was set before this call on purpose: in 待机, 结束跳击 would return early and leave _穿过对手
	// switched on.
	if (!移动节点->是否正在跳击()) 结束跳击();
	return true;
}

void 哥布林巨人::推进跳击() {
	if (!移动节点) return 结束跳击();
	const bool 在跳 = 移动节点->是否正在跳击();
	if (_跳击状态 == 跳击状态枚举::反弹中) {
		if (!在跳) 结束跳击();
		return;
	}
	if (!仍存活(_跳击目标受击框.alive())) return 结束跳击();
	// The way since the last step is tested, not just the present place. At 900 px/s and 60 steps
	// a second he moves 15 px per step and could otherwise skip past a small hurt box.
	const Vec2 位置 = world_position(), 之前 = std::exchange(_跳击上一帧位置, 位置);
	const bool 可以命中 = 在跳 ? velocity.y >= 0 : on_floor(); // a leap that was stopped in the air hits nobody
	if (可以命中 && 跳击命中(在跳 ? 之前 : 位置, 位置)) return 开始反弹();
	if (!在跳) 结束跳击();
}

// Hits the hero as soon as he is near enough. Each leap has only one attempt, even if the hero dodges. Returns whether
// the giant bounces back.
bool 哥布林巨人::跳击命中(Vec2 起点, Vec2 终点) {
	HurtBox& 目标 = *_跳击目标受击框;
	const Vec2 命中点 = 受击点(目标);
	// A hurt box that measures 10 px after scaling gives 10 + 12 = 22 px with the default extra
	// radius; one without a shape gives 8 + 12 = 20 px.
	const double 形状大小 = 形状半径(目标, 矩形量法::到边) * 最大缩放(目标);
	const double 半径 = (形状大小 > 0 ? 形状大小 : 无形状命中半径) + 跳击额外命中半径;
	if (_跳击已结算 || !经过(起点, 终点, 命中点, 半径)) return false;
	_跳击已结算 = true;
	Record 攻击数据 = 敌人招式::攻击数据(
	    *this,
	    {.伤害 = 跳击伤害武器 ? 跳击伤害武器->基础伤害 * 跳击伤害倍率 : 0, .击退值 = 跳击击退值, .方向 = _跳击方向});
	攻击数据.set(攻击键::强制暴击, true);
	攻击数据.set(攻击键::攻击类型, "goblin_giant_jump_slam");
	// Without damage there is no bounce, and he finishes the leap normally.
	if (目标.受到武器伤害(攻击数据).最终伤害 <= 0) return false;
	放出特效(跳击命中特效场景, parent(), 命中点);
	return _跳击状态 == 跳击状态枚举::跳击中; // reflected damage may have ended the leap
}

// He flies backwards and keeps facing the hero.
void 哥布林巨人::开始反弹() {
	_跳击状态 = 跳击状态枚举::反弹中;
	移动节点->开始跳击(-_跳击方向, 跳击反弹水平速度, 敌人招式::弹起速度(std::max(跳击反弹高度, 1.0)), true);
	if (!移动节点->是否正在跳击()) 结束跳击();
}

void 哥布林巨人::结束跳击() {
	// The state is cleared first, so that a repeated call, or one made while the lines below run,
	// returns here.
	if (std::exchange(_跳击状态, 跳击状态枚举::待机) == 跳击状态枚举::待机) return;
	_跳击目标受击框 = nullptr;
	_穿过对手.结束();
	if (!移动节点) return;
	if (移动节点->是否正在跳击()) 移动节点->结束跳击并停在();
	移动节点->设置朝向符号(_跳击方向);
}

// --- Being hit and held

void 哥布林巨人::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	// During a leap a hit that doesn't kill is only recorded, which leaves out the base class's
	// reaction. A deadly one still takes the normal path.
	if (_跳击状态 == 跳击状态枚举::待机 || 结果.是否死亡) return 敌人::处理受击反馈(攻击数据, 结果);
	记录最近受击数据(攻击数据);
}

void 哥布林巨人::_进入控制状态表现() {
	结束跳击();
	敌人::_进入控制状态表现();
}

// --- His rage

void 哥布林巨人::血怒爆发() {
	结束跳击();
	if (武器控制节点) 武器控制节点->停止攻击并重置();
	重置攻击连击();
	连击数 = 血怒连击数;
	// Registered under its own id, so that 放下一切 can take back just this factor.
	属性节点->设置攻击间隔倍率来源(攻击间隔来源, 血怒攻击间隔倍率);
}

// In his rage, 12 damage from burning stays 12, while an ordinary hit of 12 becomes 0.
double 哥布林巨人::裁决最终承伤(const Record& 攻击数据, const HitResult& 结果, double 候选伤害) {
	const bool 伤得到 = 结果.是否触发破甲 || 攻击数据.get(攻击键::来源状态) == Id("burning");
	return 伤得到 || !_血怒.进行中() ? 候选伤害 : 0;
}

void 哥布林巨人::处理造成角色击杀(Node& 被击杀角色, const Record&, const HitResult&) {
	// He must still be alive himself, so a hero's death that comes after his own doesn't heal him.
	if (!_血怒.进行中() || !被击杀角色.in_group(分组::主角色) || !属性节点->是否存活()) return;
	属性节点->恢复血量(属性节点->最大血量 * 血怒击杀回血比例);
}
