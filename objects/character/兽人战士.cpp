#include "objects/character/兽人战士.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人招式.h"
#include "code/武器/基础近战武器节点.h"
#include "engine/draw/sprite.h"

DEFINE_FIELDS(兽人战士, field_range("精英冲撞触发距离", 0, 400), field_range("精英冲撞伤害", 0, 9999),
              field_range("精英冲撞击退值", 0, 9999), field_range("精英冲撞水平速度", 0, 2000),
              field_range("精英冲撞最大弹起高度", 0, 64), field_range("精英冲撞命中宽度", 0, 64),
              field_range("精英冲撞普攻触发进度", 0, 1), field_range("精英冲撞普攻击退身位数", 1, 6),
              field_range("精英冲撞反弹水平速度", 0, 2000), field_range("精英冲撞反弹高度", 0, 64))

namespace {
constexpr double 弹起身高比例 = 0.25, 最小弹起高度 = 4, 最小击退距离 = 48;

// The size of a fighter's picture in his own coordinates, at least `最小`.
Vec2 体型(const 战斗者& 谁) {
	constexpr Vec2 没有图片{18, 32}, 最小{18, 16};
	auto 身体 = 谁.图形节点 ? 谁.图形节点->first<SpriteBase>() : nullptr;
	if (!身体) return 没有图片;
	Vec2 大小 = 身体->shown_size() * 身体->scale() * 谁.图形节点->scale();
	return {std::max(std::abs(大小.x), 最小.x), std::max(std::abs(大小.y), 最小.y)};
}
}

void 兽人战士::fixed(double delta) {
	switch (_冲撞.状态) {
	case 精英冲撞状态::待机: break;
	case 精英冲撞状态::冲撞中: return 推进冲撞();
	case 精英冲撞状态::反弹中: return 推进反弹();
	}
	if (!尝试精英冲撞()) 敌人::fixed(delta);
}

// --- Choosing a target

bool 兽人战士::尝试精英冲撞() {
	if (!是否精英 || _已使用精英冲撞 || !可以跃起()) return false;
	战斗者* 英雄 = 查找精英冲撞目标();
	if (!英雄 || !英雄->受击框) return false;
	开始精英冲撞(*英雄);
	return true;
}

战斗者* 兽人战士::查找精英冲撞目标() const {
	return 敌人招式::路上最近英雄(*this, [this](const 战斗者& 英雄) {
		double 距离 = std::abs(英雄.world_position().x - world_position().x);
		return 距离 <= 精英冲撞触发距离 && !隔着敌人(*this, 英雄);
	});
}

// --- The charge

void 兽人战士::开始精英冲撞(战斗者& 英雄) {
	_已使用精英冲撞 = true;
	double X = world_position().x, 目标X = 英雄.world_position().x;
	_冲撞 = {.状态 = 精英冲撞状态::冲撞中,
	         .英雄 = 英雄,
	         .方向 = 朝向点(英雄.world_position()),
	         .起点X = X,
	         .目标X = 目标X,
	         .上一步X = X};
	if (武器控制节点) 武器控制节点->停止攻击并重置();
	移动节点->设置朝向符号(_冲撞.方向);
	移动节点->开始跳击(_冲撞.方向, 精英冲撞水平速度, 弹起速度(精英冲撞最大弹起高度));
}

void 兽人战士::清理精英冲撞状态() { _冲撞 = {}; }

void 兽人战士::推进冲撞() {
	if (_已死亡 || 是否处于控制状态() || !移动节点) return 清理精英冲撞状态();
	移动节点->设置朝向符号(_冲撞.方向);
	沿途挥砍();
	if (挥砍已命中()) {
		击退挥砍目标();
		return 开始反弹();
	}
	if (已撞上()) {
		Record 攻击数据 = 敌人招式::攻击数据(
		    *this, {.伤害 = 精英冲撞伤害, .击退值 = 精英冲撞击退值, .方向 = _冲撞.方向, .强制击退 = true});
		_冲撞.英雄->受击框->受到武器伤害(攻击数据);
		// Reflected damage may have ended the charge already.
		if (_冲撞.状态 == 精英冲撞状态::冲撞中) 开始反弹();
		return;
	}
	_冲撞.上一步X = world_position().x;
	if (!移动节点->是否正在跳击()) 清理精英冲撞状态();
}

double 兽人战士::冲撞进度() const {
	double 全程 = std::abs(_冲撞.目标X - _冲撞.起点X);
	return 全程 <= 0.001 ? 1 : std::min(std::abs(world_position().x - _冲撞.起点X) / 全程, 1.0);
}

// Starts the swing once the share 精英冲撞普攻触发进度 of the charge is done. If the weapon isn't ready yet, the next
// step tries again.
void 兽人战士::沿途挥砍() {
	if (_冲撞.已挥砍 || !武器控制节点 || 冲撞进度() < 精英冲撞普攻触发进度) return;
	if (!武器控制节点->手动开始攻击()) return;
	_冲撞.已挥砍 = true;
	节奏.register_successful_attack();
	if (auto 近战 = dynamic_cast<const 基础近战武器节点*>(武器控制节点.get()))
		_冲撞.挥砍编号 = 近战->_build_attack_data().get(攻击键::普通攻击编号);
}

// Whether the swing has hit the hero. The weapon doesn't report this, but the hero remembers the last attack on him.
bool 兽人战士::挥砍已命中() const {
	if (_冲撞.挥砍编号 <= 0 || !仍存活(_冲撞.英雄.get())) return false;
	const Record& 受击 = _冲撞.英雄->获取最近受击攻击数据();
	return 受击.get(攻击键::攻击者) == this && 受击.get(攻击键::普通攻击编号) == _冲撞.挥砍编号;
}

// Whether his body has hit the hero. During the swing only the blade can hit.
bool 兽人战士::已撞上() const {
	if (_冲撞.已挥砍 && 武器控制节点 && 武器控制节点->是否正在攻击()) return false;
	if (!仍存活(_冲撞.英雄.get()) || !_冲撞.英雄->受击框) return false;
	auto [左, 右] = std::minmax({_冲撞.上一步X, world_position().x});
	double 英雄X = _冲撞.英雄->world_position().x;
	return 英雄X >= 左 - 精英冲撞命中宽度 && 英雄X <= 右 + 精英冲撞命中宽度;
}

void 兽人战士::击退挥砍目标() {
	if (!_冲撞.英雄->移动节点) return;
	double 距离 = 体型(*_冲撞.英雄).x * 精英冲撞普攻击退身位数;
	_冲撞.英雄->移动节点->施加定距击退(_冲撞.方向, std::max(距离, 最小击退距离));
}

// --- The bounce back; he keeps facing the hero

void 兽人战士::开始反弹() {
	_冲撞.状态 = 精英冲撞状态::反弹中;
	if (移动节点 && 移动节点->是否正在跳击())
		移动节点->开始跳击(-_冲撞.方向, 精英冲撞反弹水平速度, 弹起速度(精英冲撞反弹高度), true);
}

void 兽人战士::推进反弹() {
	if (_已死亡 || !移动节点) return 清理精英冲撞状态();
	移动节点->设置朝向符号(_冲撞.方向);
	if (!移动节点->是否正在跳击()) 清理精英冲撞状态();
}

double 兽人战士::弹起速度(double 最大高度) const {
	double 高度 = std::min(体型(*this).y * 弹起身高比例, 最大高度);
	return 敌人招式::弹起速度(std::max(高度, 最小弹起高度));
}

// --- Interruptions

void 兽人战士::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	if (_冲撞.状态 == 精英冲撞状态::冲撞中) 清理精英冲撞状态();
	敌人::处理受击反馈(攻击数据, 结果);
}

void 兽人战士::开始死亡流程(const Record& 攻击数据) {
	清理精英冲撞状态();
	敌人::开始死亡流程(攻击数据);
}
