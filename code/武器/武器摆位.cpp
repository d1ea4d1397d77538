#include "code/武器/武器摆位.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/行动限制.h"
#include "code/武器/武器.h"
#include "engine/physics/ray.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(武器摆位, field_range("挂载显示层级", -128, 128), field_range("最大拖拽距离", 0, 24),
              field_range("拖拽速度上限", 1, 400), field_range("静止判定速度", 0, 200),
              field_range("拖拽平滑速度", 1, 60), field_range("回正平滑速度", 1, 60))

void 武器摆位::ready() {
	_武器 = dynamic_cast<武器*>(parent());
	_持有者 = _武器 ? _武器->ancestor<战斗者>() : nullptr;
	if (!_持有者) {
		set_fixed_enabled(false);
		if (!_武器) log_warning("%s is not the child of a weapon", path().c_str());
		// A weapon directly below the root is only shown; it needs no holder.
		else if (_武器->parent() != &tree()->root())
			log_warning("nobody holds the weapon of %s", path().c_str());
		return;
	}
	if (!敌人检测射线) 敌人检测射线 = _持有者->敌人检测射线;
	if (!攻击者属性) 攻击者属性 = _持有者->属性节点;
	if (!移动节点) 移动节点 = _持有者->移动节点;
	if (!动画播放器) 动画播放器 = _武器->first<AnimationPlayer>(Order::BreadthFirst);

	// The weapon's own area detects nothing. Only areas below it hit.
	_武器->set_watches(false);
	_武器->set_can_be_seen(false);
	_武器->set_layer(0);
	_武器->set_mask(0);
	_武器原始缩放 = _武器->scale();
	挂到手上();
	_当前朝向 = 持有者朝向();
	翻转();
	_武器->set_position(基础位置());
}

// --- In the holder's hand

bool 武器摆位::已挂载() const { return _持有者->图形节点 && _武器->parent() == _持有者->图形节点.get(); }

void 武器摆位::挂到手上() {
	if (自动挂到持有者图形节点 && _持有者->图形节点 && !已挂载())
		_武器->reparent(*_持有者->图形节点, Keep::LocalTransform);
	_武器->z = 挂载显示层级;
	_武器->z_relative = true;
	// Moves the weapon in front of everything else that the holder wears. Deferred, since more may be added in this
	// frame.
	defer([this] {
		if (_武器 && _持有者 && 已挂载()) _武器->move_to(-1);
	});
}

double 武器摆位::持有者朝向() const {
	if (移动节点) return 移动节点->获取朝向符号() < 0 ? -1 : 1;
	const Node2D& 外形 = _持有者->图形节点 ? *_持有者->图形节点 : *_持有者;
	return 外形.scale().x < 0 ? -1 : 1;
}

void 武器摆位::翻转() {
	double 素材朝向 = 图形素材默认朝左 ? -1 : 1;
	_武器->set_scale({std::abs(_武器原始缩放.x) * 素材朝向 * (已挂载() ? 1 : _当前朝向), _武器原始缩放.y});
}

Vec2 武器摆位::基础位置() const { return 已挂载() ? 固定偏移 : Vec2{std::abs(固定偏移.x) * _当前朝向, 固定偏移.y}; }

void 武器摆位::更新朝向() {
	double 朝向 = 持有者朝向();
	if (朝向 == _当前朝向) return;
	_当前朝向 = 朝向;
	翻转();
	_武器->set_position(基础位置());
}

void 武器摆位::更新位置(double delta) {
	Vec2 目标 = 基础位置();
	if (启用惯性拖拽 && !(动画播放器 && 动画播放器->playing())) {
		double 速度 = std::abs(_持有者->velocity.x);
		bool 静止 = 速度 <= 静止判定速度;
		if (!静止) 目标.x -= 最大拖拽距离 * std::min(速度 / 拖拽速度上限, 1.0) * (已挂载() ? 1 : _当前朝向);
		目标 = lerp(_武器->position(), 目标, 1 - std::exp(-(静止 ? 回正平滑速度 : 拖拽平滑速度) * delta));
	}
	// Setting the same position again would update the weapon's shapes for nothing.
	if (目标 != _武器->position()) _武器->set_position(目标);
}

// --- Attacks

void 武器摆位::冷却计时(double delta) {
	if (攻击者属性 && 攻击者属性->是否暂停攻击冷却计时()) return;
	_自动攻击冷却剩余时间 = std::max(_自动攻击冷却剩余时间 - delta, 0.0);
}

bool 武器摆位::是否正在攻击() const { return _技能动作锁定 || (动画播放器 && 动画播放器->playing()); }

bool 武器摆位::可以开始攻击() const {
	if (!_持有者 || !动画播放器 || 是否正在攻击()) return false;
	auto 原因 = _持有者->获取行动限制(行动枚举::攻击).原因;
	// Being hurt doesn't prevent the attack here. 普攻节奏 has already checked whether the fighter is hurt, and weapons
	// that attack by their own timer ignore it.
	return 原因 == 限制原因枚举::无 || 原因 == 限制原因枚举::受伤;
}

void 武器摆位::设置自动攻击启用(bool 是否启用) {
	自动攻击启用 = 是否启用;
	if (!是否启用) _自动攻击冷却剩余时间 = 0;
}

double 武器摆位::获取武器攻击频率() const { return _武器 ? std::max(_武器->攻击频率, 0.0) : 0; }

Id 武器摆位::选择攻击动画() const {
	auto& 条目列表 = _武器->普通攻击动画配置;
	auto 权重 = [&](const NormalAttackAnimationEntry& 条目) {
		return 动画播放器->has(条目.动画名) ? std::max(条目.权重, 0.0) : 0;
	};
	double 总和 = 0;
	for (auto& 条目 : 条目列表) 总和 += 权重(条目);
	if (总和 == 0) {
		for (Id 动画名 : 动画播放器->names())
			if (动画名 != 战斗者::静止动画) return 动画名;
		return {};
	}
	double 剩余 = 条目列表.size() > 1 ? tree()->random().real() * 总和 : 0;
	Id 选中;
	for (auto& 条目 : 条目列表) {
		double 份额 = 权重(条目);
		if (份额 == 0) continue;
		选中 = 条目.动画名;
		if ((剩余 -= 份额) < 0) break;
	}
	return 选中;
}

void 武器摆位::收势() {
	if (!动画播放器) return;
	动画播放器->play_posed(战斗者::静止动画);
	动画播放器->stop(); // otherwise the next attack would wait for the end of the pose
}

std::uint32_t 武器摆位::获取攻击遮罩() const {
	return 敌人检测射线 && 敌人检测射线->mask ? 敌人检测射线->mask : _持有者->mask();
}

Record 武器摆位::武器攻击数据(Id 攻击类型, std::int64_t 普通攻击编号) const {
	Record 攻击数据;
	攻击数据.set(攻击键::基础伤害, _武器->基础伤害);
	攻击数据.set(攻击键::击退值, _武器->击退值);
	攻击数据.set(攻击键::击退方向, _当前朝向);
	攻击数据.set(攻击键::暴击伤害倍率, _武器->暴击伤害倍率);
	攻击数据.set(攻击键::攻击类型, 攻击类型);
	攻击数据.set(攻击键::普通攻击编号, 普通攻击编号);
	攻击数据.set(攻击键::攻击者, _持有者.get());
	攻击数据.set(攻击键::攻击者属性, 攻击者属性);
	_武器->补充武器攻击数据(攻击数据);
	return 攻击数据;
}
