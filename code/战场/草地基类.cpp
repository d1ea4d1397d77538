#include "code/战场/草地基类.h"
#include "code/战斗/战斗层.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/physics/moving_body.h"

DEFINE_FIELDS(草地基类, field_range("最大偏转", 0.1, 2), field_range("弹簧刚度", 1, 80),
              field_range("弹簧阻尼", 0.1, 20), field_range("接触冲击力", 0.1, 20), field_range("速度取样上限", 0, 500))

namespace {
constexpr Id 形变参数 = "contact_bend";
constexpr double 静止 = 0.001;
}

void 草地基类::ready() {
	set_layer(0);
	set_mask(layers::HeroBodies | layers::EnemyBodies);
	set_can_be_seen(false);
	if (!草体精灵) 草体精灵 = first<Sprite>();
	_草地材质 = make_resource<Material>(草地着色器);
	写入形变();
	body_entered.connect(*this, &草地基类::角色进入);
	set_fixed_enabled(false);
}

void 草地基类::设置草体形变启用(bool 启用) {
	启用草体形变 = 启用;
	if (启用)
		写入形变();
	else
		重置草体();
}

void 草地基类::设置对象池状态(bool 启用) {
	if (!启用) 重置草体();
	set_visible(启用);
	set_watches(启用);
}

void 草地基类::重置草体() {
	_偏转 = _偏转速度 = 0;
	set_fixed_enabled(false);
	写入形变();
}

double 草地基类::移动方向(const Body* 身体) const {
	auto 角色 = dynamic_cast<const MovingBody*>(身体);
	if (!角色 || !(角色->layer() & mask())) return 0;
	const double 速度 = std::clamp(角色->velocity.x, -速度取样上限, 速度取样上限);
	return approximately_equal(速度, 0) ? 0 : 速度 > 0 ? 1 : -1;
}

void 草地基类::角色进入(Body& 身体) {
	if (!dynamic_cast<MovingBody*>(&身体)) return;
	double 方向 = 移动方向(&身体);
	if (方向 == 0) 方向 = 身体.world_position().x < world_position().x ? 1 : -1;
	_偏转速度 += 方向 * 接触冲击力;
	set_fixed_enabled(true);
}

void 草地基类::fixed(double delta) {
	double 目标 = 0;
	for (auto& 身体 : bodies()) 目标 += 移动方向(身体.alive());
	目标 = std::clamp(目标, -最大偏转, 最大偏转);
	_偏转速度 += ((目标 - _偏转) * 弹簧刚度 - _偏转速度 * 弹簧阻尼) * delta;
	_偏转 = std::clamp(_偏转 + _偏转速度 * delta, -最大偏转, 最大偏转);
	if (std::abs(_偏转) < 静止 && std::abs(_偏转速度) < 静止) {
		_偏转 = _偏转速度 = 0;
		if (bodies().empty()) set_fixed_enabled(false);
	}
	写入形变();
}

void 草地基类::写入形变() {
	if (!_草地材质 || !草体精灵) return;
	const double 形变 = 启用草体形变 ? _偏转 / std::max(最大偏转, 静止) : 0;
	_草地材质.edit().set(形变参数, 形变);
	草体精灵->material = 形变 == 0 && 静止材质 ? 静止材质 : _草地材质;
}
