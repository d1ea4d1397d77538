#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/武器/arrow_projectile.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

// Arrows for which bodies are solid: they get stuck, bounce off and tumble.

static constexpr double 度 = std::numbers::pi / 180;

void ArrowProjectile::更新碰撞飞行(double delta) {
	Vec2 来速 = _飞行.速度, 箭尖 = 箭尖偏移();
	auto [起点, 终点] = 推进(delta, _飞行.飞行重力);
	auto 接触 = 获取箭尖接触(起点 + 箭尖, 终点 + 箭尖);
	auto 地面 = 检测箭身地面(起点, 终点, rotation(), _飞行.速度.angle());
	if (地面 && (!接触 || 地面->比例 < 接触->比例)) {
		set_world_position(地面->根位置);
		return 落地到位置(地面->位置, 地面->接触本地点);
	}
	if (!接触) {
		set_world_position(终点);
		更新速度朝向();
		if (飞行结束()) 开始坠落(false);
		return;
	}
	_飞行.速度 = 来速 + Vec2{0, _飞行.飞行重力 * delta * 接触->比例};
	set_world_position(接触->位置 - 箭尖 + 接触->法线 * 命中表面间隙);
	处理身体接触(*接触);
	if (接触->允许伤害) 结算命中伤害(接触->受击区域);
}

void ArrowProjectile::处理身体接触(const 箭尖接触& 接触) {
	if (!接触.击退宽容 && 是否头顶平擦(接触)) {
		_飞行.忽略身体余碰撞 = true;
		开始命中反弹(接触.法线);
		_飞行.速度.y = std::max(_飞行.速度.y, 命中坠落最小下落速度);
		return;
	}
	// If the y of a surface's normal is at most this, the surface faces up and no arrow sticks in it.
	constexpr double 朝上 = -0.5;
	double 正对 = -_飞行.速度.normalized().dot(接触.法线), 边界 = std::cos(插身最大偏角 * 度);
	double 概率 = 正面插身概率 * std::clamp((正对 - 边界) / std::max(1 - 边界, 0.001), 0.0, 1.0);
	bool 能插 = 启用身体插箭 && !接触.击退宽容 && 接触.允许伤害 && 接触.法线.y > 朝上;
	if (能插 && tree()->random().chance(概率))
		插入身体(接触);
	else
		开始命中反弹(接触.法线);
}

bool ArrowProjectile::是否头顶平擦(const 箭尖接触& 接触) const {
	Rect 范围 = 接触.形状节点->bounds();
	double 高处 = 范围.position.y + 范围.size.y * 头顶区域比例;
	return 接触.形状节点->to_local(接触.位置).y <= 高处 && std::abs(朝向().y) <= std::sin(头顶平行角度 * 度);
}

// --- Arrows that stick in a body

void ArrowProjectile::插入身体(const 箭尖接触& 接触) {
	Vec2 箭尖 = 接触.位置 + 朝向() * 箭尖插身深度;
	Transform 到局部 = 接触.形状节点->world_transform().inverse();
	_飞行.插身形状 = 接触.形状节点;
	_飞行.插身局部箭尖 = 到局部 * 箭尖;
	_飞行.插身局部方向 = 到局部.basis(朝向());
	_飞行.插身剩余 = 插身停留时间;
	_飞行.速度 = {};
	_飞行.状态 = 运行状态::插身;
	set_world_position(箭尖 - 箭尖偏移());
}

void ArrowProjectile::检查插身命中结果(const HitResult& 结果) {
	if (!有效命中(结果) && _飞行.状态 == 运行状态::插身) _飞行.插身剩余 = 0;
}

void ArrowProjectile::更新插身(double delta) {
	_飞行.插身剩余 -= delta;
	if (_飞行.插身剩余 > 0 && 插身处仍在()) {
		const Transform& 身体 = _飞行.插身形状->world_transform();
		set_rotation(身体.basis(_飞行.插身局部方向).angle());
		set_world_position(身体 * _飞行.插身局部箭尖 - 箭尖偏移());
		return;
	}
	_飞行.插身形状 = {};
	_飞行.忽略身体余碰撞 = true;
	_飞行.速度 = {0, 命中坠落最小下落速度};
	开始命中反弹(-朝向());
	_飞行.速度.y = std::max(_飞行.速度.y, 命中坠落最小下落速度);
}

// False once the body is dead or gone: then the arrow falls.
bool ArrowProjectile::插身处仍在() const {
	Shape* 形状 = _飞行.插身形状.alive();
	auto 区域 = 形状 ? dynamic_cast<HurtBox*>(形状->parent()) : nullptr;
	return 仍存活(区域) && 区域->in_tree() && !区域->parent()->freeing();
}

// --- Arrows that bounce off and tumble

void ArrowProjectile::开始命中反弹(Vec2 法线) {
	Vec2 来速 = _飞行.速度, 切向 = 来速 - 法线 * 来速.dot(法线);
	Random& 随机 = tree()->random();
	bool 直接掉落 = 随机.chance(命中直接掉落概率);
	Vec2 速度;
	if (直接掉落) {
		速度 = 法线 * 12 + 切向 * 0.12;
		速度.y = std::max(速度.y, 命中坠落最小下落速度 / 2);
		速度 = 速度 - 法线 * std::min(速度.dot(法线), 0.0);
	} else {
		速度 = 切向 * 命中切向保留比例 - 法线 * (命中反弹系数 * std::min(来速.dot(法线), 0.0));
		速度 *= 随机.real(0.85, 1.15);
		if (速度.length() > 最大反弹速度) 速度 = 速度.normalized() * 最大反弹速度;
	}
	// The arrow turns so that its tip goes down first.
	double 箭长 = std::max(world_transform().basis(箭尖局部偏移 - 箭尾局部偏移).length(), 1.0);
	double 角速度 = std::min(std::max(来速.length() / 箭长 * 0.9, 4.0), 最大翻转角速度 * 度);
	_飞行.翻转角速度 = 角速度 * (直接掉落 ? 0.45 : 1) * (朝向().x < 0 ? -1 : 1);
	_飞行.速度 = 速度;
	_飞行.命中后翻转 = true;
	_飞行.坠落重力 = 命中后重力;
	_飞行.状态 = 运行状态::坠落;
}

void ArrowProjectile::更新碰撞坠落(double delta) {
	double 起始朝向 = rotation();
	auto 路 = 推进(delta, _飞行.坠落重力);
	double 结束朝向 = _飞行.命中后翻转 ? 起始朝向 + _飞行.翻转角速度 * delta : _飞行.速度.angle();
	auto 地面 = 检测箭身地面(路.起点, 路.终点, 起始朝向, 结束朝向);
	auto 身体 = 检测翻转箭身接触(路, 起始朝向, 结束朝向);
	auto 停在 = [&](auto& 接触) {
		set_rotation(起始朝向 + std::remainder(结束朝向 - 起始朝向, 360 * 度) * 接触.比例);
		set_world_position(接触.根位置);
	};
	if (身体 && (!地面 || 身体->比例 < 地面->比例)) {
		停在(*身体);
		double 迎面 = _飞行.速度.dot(身体->法线);
		_飞行.速度 = (_飞行.速度 - 身体->法线 * 迎面) * 0.75 + 身体->法线 * std::max(-迎面 * 0.12, 18.0);
		_飞行.翻转角速度 *= -0.4;
	} else if (地面) {
		停在(*地面);
		落地到位置(地面->位置, 地面->接触本地点);
	} else {
		set_world_position(路.终点);
		set_rotation(结束朝向);
		_飞行.翻转角速度 *= std::exp(-翻转阻尼 * delta);
	}
}

// A tumbling arrow hurts nobody; this only keeps it from falling through bodies.
std::optional<ArrowProjectile::箭身接触> ArrowProjectile::检测翻转箭身接触(const 一段路& 路, double 起始朝向,
                                                                           double 结束朝向) {
	std::optional<箭身接触> 最先;
	if (!_飞行.命中后翻转 || _飞行.忽略身体余碰撞) return 最先;
	Vec2 缩放 = world_transform().scale();
	Transform 起始 = Transform::from({}, 起始朝向, 缩放), 结束 = Transform::from({}, 结束朝向, 缩放);
	for (Vec2 本地点 : {箭尖局部偏移, 箭尾局部偏移, Vec2{}}) {
		Vec2 起始偏移 = 起始 * 本地点, 结束偏移 = 结束 * 本地点;
		auto 接触 = 获取箭尖接触(路.起点 + 起始偏移, 路.终点 + 结束偏移);
		if (!接触) continue;
		if (是否头顶平擦(*接触)) {
			_飞行.忽略身体余碰撞 = true;
			return {};
		}
		if (最先 && 接触->比例 >= 最先->比例) continue;
		Vec2 偏移 = lerp(起始偏移, 结束偏移, 接触->比例);
		最先 = {接触->比例, 接触->法线, 接触->位置 - 偏移 + 接触->法线 * 命中表面间隙};
	}
	return 最先;
}

// --- Arrows on the ground

bool ArrowProjectile::是否能够插地(std::optional<Vec2> 接触本地点) const {
	if (接触本地点 != 箭尖局部偏移) return false;
	Vec2 箭身 = world_transform().basis(箭尖局部偏移 - 箭尾局部偏移).normalized();
	double 箭尖下落 = _飞行.速度.y + _飞行.翻转角速度 * 箭尖偏移().x;
	return 箭身.y >= std::sin(插地最小倾角 * 度) && 箭尖下落 >= 插地最小速度;
}

void ArrowProjectile::贴地转动(double 朝向, Vec2 落点) {
	set_rotation(朝向);
	const Transform& 变换 = world_transform();
	double 最低 = std::max(变换.basis(箭尖局部偏移).y, 变换.basis(箭尾局部偏移).y);
	set_world_position({变换.origin.x, 落点.y - 最低 - 箭身半厚度 * std::abs(变换.scale().y)});
}

Vec2 ArrowProjectile::箭尖偏移() const { return world_transform().basis(箭尖局部偏移); }
