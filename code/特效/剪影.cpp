#include "code/特效/剪影.h"
#include "code/战场/精灵镜像.h"
#include "code/战斗/战斗者.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"

DEFINE_FIELDS(剪影)

// Copies all sprites of a branch into one canvas, and returns the box around them. Nodes with a z above 0, such as the
// lights of blades, don't belong to the figure.
static Rect 照抄(const Node& 分支, const Transform& 来源到画面, Node2D& 画布) {
	Rect 范围;
	auto 加入 = [&](const Rect& 部分) {
		if (!部分.empty()) 范围 = 范围.empty() ? 部分 : 范围.merged(部分);
	};
	for (Node* 节点 : 分支.children()) {
		auto 可见物 = dynamic_cast<const CanvasNode*>(节点);
		if (可见物 && (!可见物->visible() || 可见物->z > 0)) continue;
		if (auto 来源 = dynamic_cast<const SpriteBase*>(节点)) {
			auto& 精灵 = 画布.add(新镜像(*来源));
			照抄画面(*来源, 精灵);
			精灵.inherit_material = true;
			精灵.set_local_transform(来源到画面 * 绘制变换(*来源));
			加入(精灵.local_transform().bounds(精灵.rect()));
		}
		加入(照抄(*节点, 来源到画面, 画布));
	}
	return 范围;
}

bool 剪影::摄下(const 战斗者& 人物) {
	if (_画面) _画面->free_later();
	_画面 = nullptr;
	if (!人物.图形节点) return false;
	auto 画面 = std::make_unique<View>();
	auto& 画布 = 画面->make_child<Node2D>("画布");
	画布.material = 平涂;
	const Rect 范围 = 照抄(*人物.图形节点, {{1, 0}, {0, 1}, -绘制变换(人物).origin}, 画布);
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
