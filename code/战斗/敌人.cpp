#include "code/战斗/敌人.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人难度.h"
#include "code/战斗/行动限制.h"
#include "code/掉落/敌人掉落.h"
#include "code/核心/game.h"
#include "code/武器/武器组件.h"
#include "engine/core/mixed_in_fields.h"
#include "engine/physics/ray.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(敌人, mixed_in_fields<敌人, 敌人掉落字段>(), field_range("武器伤害倍率覆盖", 0, 20),
              field_range("血量倍率覆盖", 0, 20))

void 敌人::ready() {
	战斗角色::ready();
	if (武器控制节点 && 启用攻击频率) 武器控制节点->设置自动攻击启用(false);
	应用难度倍率();
}

void 敌人::应用难度倍率() {
	if (!属性节点) return;
	double 标准 = 敌人难度::解析难度倍率(难度标准覆盖, 敌人难度::获取当前难度配置(*this).get());
	double 血量倍率 = 标准 * std::max(血量倍率覆盖, 0.0), 伤害倍率 = 标准 * std::max(武器伤害倍率覆盖, 0.0);
	if (血量倍率 != 1) 属性节点->缩放血量上限(血量倍率);
	if (伤害倍率 != 1) 属性节点->设置最终伤害倍率来源("enemy_difficulty_weapon_damage", 伤害倍率);
}

// --- Attacks

void 敌人::fixed(double delta) {
	if (!启用攻击频率) return;
	auto 限制 = 获取行动限制(行动枚举::攻击);
	if (限制 && 限制.原因 != 限制原因枚举::受伤) return; // being hurt doesn't stop the cool-down
	攻击频率 = std::max(攻击频率, 0.1);
	节奏.冷却计时(delta);
	节奏.tick_agility_engagement(delta);
	Collider* 前方 = 查看前方();
	if (!有攻击目标(前方)) return;
	// The wait before the first swing is only for opponents whom the ray meets, not for distant ones.
	Stats* 近处对手 = 查找属性(前方);
	if (近处对手 && !节奏.update_agility_opening_wait_for_target(0, 近处对手)) return;
	if (!限制 && 节奏.获取攻击冷却剩余时间() == 0) 节奏.尝试出手();
}

Collider* 敌人::查看前方() {
	if (!敌人检测射线) return nullptr;
	敌人检测射线->refresh();
	return 敌人检测射线->met();
}

bool 敌人::有攻击目标(const Collider* 前方) {
	return 武器控制节点 && 武器控制节点->自行索敌() ? 武器控制节点->是否有可攻击目标() : 前方 != nullptr;
}

bool 敌人::是否即将攻击(double 提前时间) {
	if (!启用攻击频率 || 获取行动限制(行动枚举::攻击) || 节奏.是否处于敏捷起手等待()) return false;
	double 剩余 = 节奏.获取攻击冷却剩余时间();
	if (剩余 > std::max(提前时间, 0.0)) return false;
	if (剩余 > 0 && 属性节点 && 属性节点->是否暂停攻击冷却计时()) return false;
	return 有攻击目标(查看前方());
}

bool 敌人::重置攻击连击(bool 重新开始连击冷却) {
	bool 有积累 = 节奏.获取当前连击次数() > 0 || 节奏.是否处于连击冷却();
	重新开始连击冷却 ? 节奏.重新开始连击冷却() : 节奏.立即开始下一轮普通攻击连击();
	return 有积累;
}

void 敌人::重置眩晕后攻击连击() {
	if (启用攻击频率) 战斗角色::重置眩晕后攻击连击();
}

Record 敌人::获取当前普通攻击连击快照() const { return 启用武器连招 ? 战斗角色::获取当前普通攻击连击快照() : Record(); }

bool 敌人::可以跃起() const { return 移动节点 && !获取行动限制(行动枚举::攻击) && !获取行动限制(行动枚举::移动); }

void 敌人::播放音效(Id 音效标识, int 最小间隔毫秒, double 音高范围, std::optional<Vec2> 位置) const {
	::播放音效(*this, 音效标识, 位置.value_or(world_position()), 0, 音高范围, 最小间隔毫秒);
}

// --- Death

void 敌人::开始死亡流程(const Record& 攻击数据) {
	// Listeners of the death may hit the body again, which calls this function a second time.
	if (std::exchange(_死亡已宣告, true)) return;
	播放死亡音效();
	节奏.清空普通攻击连击积累();
	Game* 游戏 = singleton<Game>(*this);
	if (游戏 && !in_group(分组::我方召唤单位)) 游戏->敌人死亡(*this, 攻击数据);
	if (受击移动类型 == 受击移动类型枚举::飞行) z++;
	战斗角色::开始死亡流程(攻击数据);
	if (!游戏 || !游戏->提交敌人死亡收益结算(*this, 攻击数据)) 结算排队死亡收益(攻击数据);
}

void 敌人::禁用身体碰撞(bool 穿过地面) {
	set_layer(0);
	set_mask(穿过地面 ? 0 : 死亡后碰撞遮罩);
}

// The corpse of a flying enemy doesn't fall immediately. Its knockback is only stored here, and acts when the fall
// begins.
void 敌人::注册致死后续击退(const Record& 击退数据) {
	if (受击移动类型 == 受击移动类型枚举::陆行) return 战斗角色::注册致死后续击退(击退数据);
	if (击退数据.empty()) return;
	_最近受击攻击数据 = 合并击退(击退数据);
	_最近受击攻击数据.erase(攻击键::死亡沿用技能击退);
}

void 敌人::结算排队死亡收益(const Record& 攻击数据) {
	if (!in_tree()) return; // the player has left the battle meanwhile
	if (!std::exchange(_死亡收益已结算, true)) 敌人掉落(*this, 攻击数据).结算();
}

// The corpse stays until its queued reward has been paid out.
bool 敌人::可以离场() const { return _死亡收益已结算 || !singleton<Game>(*this); }
