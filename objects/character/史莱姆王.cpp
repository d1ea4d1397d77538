#include "objects/character/史莱姆王.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人招式.h"
#include "engine/draw/particles.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(史莱姆王, field_range("跳击冷却", 0.1, 120), field_range("跳击伤害倍率", 1, 10),
              field_range("跳击击退值", 0, 3000), field_range("跳击最高点", 16, 500),
              field_range("跳击额外命中半径", 1, 128), field_range("跳击最大水平速度", 40, 2000),
              field_range("分裂生命比例", 0.05, 0.95), field_range("分裂动作时间", 0.2, 3),
              field_range("周期召唤冷却", 0.1, 120), field_range("周期召唤普通史莱姆概率", 0, 1),
              field_range("召唤出生前方偏移", 0, 128), field_range("召唤出生上方偏移", 0, 128),
              field_range("召唤抛出水平速度", 0, 1200), field_range("召唤抛出速度间隔", 0, 400),
              field_range("召唤抛出上抛速度", -1200, 0), field_range("召唤上抛速度间隔", 0, 400),
              field_range("召唤最小向上比例", 0, 1), field_range("强化周期召唤冷却", 0.1, 120),
              field_range("强化周期召唤普通史莱姆概率", 0, 1))

namespace {
constexpr double 主角色失去目标持续时间 = 10;
constexpr double 迷你额外水平速度 = 70, 每只出生间隔 = 3;
constexpr Vec2 分裂压扁{1.28, 0.72};

void 播放(const Ref<Particles>& 特效) {
	if (特效) 特效->restart();
}
}

void 史莱姆王::ready() {
	史莱姆::ready();
	播放音效("SFX_BOSS_SLIMEKING_INTRO", 500);
	_跳击失去目标来源标识 = Id("slime_king_jump_" + std::to_string(object_id()));
	_召唤随机.seed(tree()->random().bits());
	_跳击冷却剩余时间 = 跳击冷却;
	if (图形节点) _图形基础缩放 = 图形节点->scale();
	if (!属性节点) return;
	属性节点->血量变化.connect(*this, &史莱姆王::检查分裂);
	检查分裂(属性节点->血量, 属性节点->最大血量);
}

void 史莱姆王::exit() {
	_穿过对手.立即结束();
	放开主角色();
}

// --- States

int 史莱姆王::选择状态(int state) {
	if (state == 跳击状态) return _跳击状态完成 ? 前进 : state;
	if (state == 分裂状态) return _分裂状态完成 ? 前进 : state;
	if (state == 前进 || state == 受伤) {
		if (_分裂待触发) return 分裂状态;
		if (_跳击冷却剩余时间 <= 0 && 移动节点 && 敌人招式::最近受击框(*this)) return 跳击状态;
	}
	return 史莱姆::选择状态(state);
}

void 史莱姆王::transition_state(int from, int to) {
	if (from == 跳击状态) 取消跳击();
	if (from == 分裂状态) 取消分裂(to != 死亡);
	史莱姆::transition_state(from, to);
	if (to == 跳击状态) 开始王者跳击();
	if (to == 分裂状态) 开始分裂();
}

void 史莱姆王::tick_physics(int state, double delta) {
	_穿过对手.更新();
	史莱姆::tick_physics(state, delta);
	if (!属性节点 || !属性节点->是否存活()) return;
	_跳击冷却剩余时间 = std::max(_跳击冷却剩余时间 - delta, 0.0);
	if (_周期召唤已启用) _周期召唤冷却剩余时间 = std::max(_周期召唤冷却剩余时间 - delta, 0.0);
	if (state == 跳击状态) return 推进跳击();
	if (state == 分裂状态) return 推进分裂(delta);
	if (state == 前进 && _周期召唤已启用 && _周期召唤冷却剩余时间 == 0) {
		_周期召唤冷却剩余时间 = 当前召唤冷却();
		周期召唤();
	}
}

// During a leap or split this is only called when he is stunned or dies, since hits don't interrupt him then.
void 史莱姆王::中断动作() {
	if (当前状态() == 跳击状态) 取消跳击();
	if (当前状态() == 分裂状态) 取消分裂(true);
	史莱姆::中断动作();
}

void 史莱姆王::_on_stats_dead() {
	中断动作();
	_周期召唤已启用 = false;
	史莱姆::_on_stats_dead();
}

// --- The leap

void 史莱姆王::开始王者跳击() {
	HurtBox* 目标 = 敌人招式::最近受击框(*this);
	_跳击已命中 = false;
	_跳击状态完成 = !目标 || !移动节点;
	if (_跳击状态完成) return;
	_跳击目标受击框 = 目标;
	_跳击上一帧位置 = world_position();
	_跳击冷却剩余时间 = 跳击冷却;

	// He leaps at the feet of his target: if he aimed higher, he would fly past.
	auto 目标身体 = dynamic_cast<const Node2D*>(目标->parent());
	Vec2 起点 = world_position(), 落点{受击点(*目标).x, (目标身体 ? 目标身体 : 目标)->world_position().y};
	auto 跃起 = 敌人招式::跃向(起点, 落点, 跳击最高点, 跳击最大水平速度);

	_穿过对手.开始(目标);
	按住主角色();
	播放音效("SFX_BOSS_SLIMEKING_JUMP_START", 150);
	移动节点->开始跳击(跃起.方向, 跃起.水平速度, 跃起.弹起速度);
	if (移动节点->是否正在跳击()) return 播放(起跳特效);
	// An event holds him, so the leap hasn't begun.
	恢复跳击实体碰撞();
	放开主角色();
	_跳击状态完成 = true;
}

void 史莱姆王::推进跳击() {
	if (_跳击状态完成) return;
	if (!移动节点) return 放开主角色(), void(_跳击状态完成 = true);
	Stats* 目标属性 = 查找属性(_跳击目标受击框.get());
	if (!目标属性 || !目标属性->是否存活()) 放开主角色();
	Vec2 位置 = world_position();
	if (velocity.y >= 0) 尝试跳击命中(_跳击上一帧位置, 位置);
	_跳击上一帧位置 = 位置;
	// Reflected damage may have ended the leap in the air.
	if (_跳击状态完成 || !移动节点 || 移动节点->是否正在跳击()) return;
	尝试跳击命中(位置, 位置);
	播放音效("SFX_BOSS_SLIMEKING_JUMP_LAND", 200);
	播放(落地特效);
	放开主角色();
	_跳击状态完成 = true;
}

void 史莱姆王::尝试跳击命中(Vec2 起点, Vec2 终点) {
	HurtBox* 目标 = _跳击目标受击框.get();
	Stats* 目标属性 = 查找属性(目标);
	if (_跳击已命中 || !目标属性 || !目标属性->是否存活()) return;
	Vec2 目标位置 = 受击点(*目标);
	if (!经过(起点, 终点, 目标位置, 跳击额外命中半径 + _get_hurt_box_hit_radius(目标))) return;
	_跳击已命中 = true;
	Record 攻击数据 = 构建撞击攻击数据(朝向点(目标位置));
	攻击数据.set(攻击键::基础伤害, 撞击基础伤害 * 跳击伤害倍率);
	攻击数据.set(攻击键::击退值, 跳击击退值);
	目标->受到武器伤害(攻击数据);
}

void 史莱姆王::取消跳击() {
	恢复跳击实体碰撞();
	放开主角色();
	if (移动节点) 移动节点->结束跳击并停在();
	_跳击目标受击框 = nullptr;
	_跳击已命中 = false;
	_跳击状态完成 = true;
}

void 史莱姆王::按住主角色() {
	放开主角色();
	for (主角色& 英雄 : 在场英雄(*tree())) {
		英雄.设置失去目标状态来源(_跳击失去目标来源标识, true, 主角色失去目标持续时间);
		_跳击失去目标角色引用.push_back(英雄);
	}
}

void 史莱姆王::放开主角色() {
	for (auto& 英雄 : std::exchange(_跳击失去目标角色引用, {}))
		if (英雄) 英雄->设置失去目标状态来源(_跳击失去目标来源标识, false);
}

// A corpse gets its own mask from 史莱姆::禁用身体碰撞, so the mask from before the leap isn't restored.
void 史莱姆王::禁用身体碰撞(bool 穿过地面) {
	_穿过对手.立即结束(false);
	史莱姆::禁用身体碰撞(穿过地面);
}

// --- The slam that all slimes have. During it the king passes through his target

void 史莱姆王::_start_slam_state() {
	史莱姆::_start_slam_state();
	_穿过对手.开始(_撞击目标.受击区域.get());
}

void 史莱姆王::_reset_slam_state() {
	恢复跳击实体碰撞();
	史莱姆::_reset_slam_state();
}

// A target that is scaled up has a larger radius. Only the king considers this: other slimes ignore their target's
// scale.
double 史莱姆王::_get_hurt_box_hit_radius(const HurtBox* 受击区域) const {
	return 史莱姆::_get_hurt_box_hit_radius(受击区域) * (受击区域 ? std::max(最大缩放(*受击区域), 1.0) : 1);
}

// --- The split

void 史莱姆王::检查分裂(double 血量, double 最大血量) {
	if (_分裂待触发 || _分裂已触发 || 血量 <= 0 || 最大血量 <= 0) return;
	_分裂待触发 = 血量 / 最大血量 <= 分裂生命比例;
}

void 史莱姆王::开始分裂() {
	_分裂待触发 = _分裂已生成 = _分裂状态完成 = false;
	_分裂已触发 = true;
	_分裂经过时间 = 0;
	播放音效("SFX_BOSS_SLIMEKING_SPLIT", 300);
	if (移动节点) 移动节点->设置事件锁定(true);
	if (!图形节点) return;
	double 一半 = 分裂动作时间 / 2;
	_分裂补间.stop();
	_分裂补间 = tween(*this);
	_分裂补间.to(*图形节点, "scale", 图形缩放(分裂压扁), 一半).ease(Ease::BackOut);
	_分裂补间.then().to(*图形节点, "scale", 图形缩放(), 一半).ease(Ease::BackOut);
}

void 史莱姆王::推进分裂(double delta) {
	if (_分裂状态完成) return;
	_分裂经过时间 += delta;
	if (_分裂经过时间 >= 分裂动作时间 / 2 && !std::exchange(_分裂已生成, true)) {
		播放(召唤特效);
		for (int 序号 = 0; 序号 < 5; 序号++) 抛出史莱姆(序号 >= 3, 序号);
	}
	_分裂状态完成 = _分裂经过时间 >= 分裂动作时间; // once this is true, he leaves the state, and that calls 取消分裂
}

void 史莱姆王::取消分裂(bool 允许重试) {
	_分裂补间.stop();
	if (图形节点) 图形节点->set_scale(图形缩放());
	if (移动节点) 移动节点->设置事件锁定(false);
	_分裂状态完成 = true;
	if (!属性节点 || !属性节点->是否存活()) return;
	if (_分裂已生成)
		启用周期召唤();
	else if (允许重试)
		_分裂待触发 = true;
}

Vec2 史莱姆王::图形缩放(Vec2 倍率) const {
	return Vec2{std::copysign(_图形基础缩放.x, 图形节点->scale().x), _图形基础缩放.y} * 倍率;
}

void 史莱姆王::启用周期召唤() {
	if (!std::exchange(_周期召唤已启用, true)) _周期召唤冷却剩余时间 = 当前召唤冷却();
}

double 史莱姆王::当前召唤冷却() const { return 强化 ? 强化周期召唤冷却 : 周期召唤冷却; }

void 史莱姆王::周期召唤() {
	播放音效("SFX_BOSS_SLIMEKING_SUMMON", 300);
	播放(召唤特效);
	if (_召唤随机.chance(强化 ? 强化周期召唤普通史莱姆概率 : 周期召唤普通史莱姆概率)) return 抛出史莱姆(false, 1);
	抛出史莱姆(true, 1);
	抛出史莱姆(true, 2);
}

void 史莱姆王::抛出史莱姆(bool 迷你, int 序号) {
	double 水平 = 召唤抛出水平速度 + 序号 * 召唤抛出速度间隔 + (迷你 ? 迷你额外水平速度 : 0);
	double 上抛 = 召唤抛出上抛速度 - 序号 * 召唤上抛速度间隔;
	double 角度 = _召唤随机.real(-std::numbers::pi, 0);
	double 向上 = std::max(std::abs(std::sin(角度)), 召唤最小向上比例);
	Vec2 速度{std::cos(角度) * std::max(水平, 0.0), -向上 * std::abs(上抛)};
	double 方向 = 速度.x < 0 ? -1 : 1;

	Vec2 位置 = world_position() + Vec2{方向 * (召唤出生前方偏移 + 序号 * 每只出生间隔), -召唤出生上方偏移};
	Node2D* 召唤物 = 敌人招式::召唤(*this, 迷你 ? 迷你史莱姆场景 : 普通史莱姆场景, 位置,
	                                {.缩放 = 迷你 ? 迷你史莱姆召唤缩放 : 普通史莱姆召唤缩放});
	if (auto 同类 = dynamic_cast<史莱姆*>(召唤物))
		同类->抛出(方向, std::abs(速度.x), 速度.y);
	else if (auto 移动 = 召唤物 ? 召唤物->child<BasicMoveNode>("Basic_move_node") : nullptr)
		移动->开始跳击(方向, std::abs(速度.x), 速度.y);
}
