#include "code/特效/剪影.h"
#include "code/战场/精灵镜像.h"
#include "code/战斗/战斗者.h"
#include "engine/draw/material.h"
#include "engine/draw/view.h"

DEFINE_FIELDS(剪影)

bool 剪影::摄下(const 战斗者& 人物) {
	if (_画面) _画面->free_later();
	_画面 = nullptr;
	if (!人物.图形节点) return false;
	auto 画面 = std::make_unique<View>();
	auto& 画布 = 画面->make_child<Node2D>("画布");
	画布.material = 平涂;
	const Rect 范围 = 照抄精灵(*人物.图形节点, {{1, 0}, {0, 1}, -绘制变换(人物).origin}, 画布);
	if (范围.empty()) return false;
	_左上 = {std::floor(范围.position.x), std::floor(范围.position.y)};
	const Vec2 右下{std::ceil(范围.end().x), std::ceil(范围.end().y)};
	画布.set_position(-_左上);
	画面->set_size(右下 - _左上);
	画面->refresh = Refresh::Once;
	_画面 = add(std::move(画面));
	return true;
}

void 剪影::留下残影(const 残影排列& 排列) {
	const int 数量 = std::max(排列.数量, 2);
	for (int i = 0; i < 数量; i++) {
		const double 前后 = double(i) / (数量 - 1);
		残影列表.push_back({.位置 = 排列.路程 * 前后,
		                    .颜色 = lerp(排列.尾端颜色, 排列.前端颜色, 前后),
		                    .消散 = {排列.尾端先消散 * 前后, 排列.消散时间},
		                    .最终比例 = 排列.最终比例});
	}
}

void 剪影::draw(Canvas& canvas) {
	方块特效::draw(canvas);
	if (!_画面) return;
	for (auto& 影 : 残影列表) {
		const double 消散 = 影.消散.进度(年龄());
		if (消散 >= 1) continue;
		const double 比例 = lerp(1.0, 影.最终比例, 消散);
		Color 颜色 = 影.颜色;
		颜色.a *= float(1 - 消散);
		canvas.picture(*_画面->picture(), {影.位置 + _左上 * 比例, _画面->size() * 比例}, 颜色);
	}
}
