#include "code/战场/精灵镜像表.h"
#include "code/战场/精灵镜像.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/tree/ordered_nodes.h"

namespace {
// Whose place, tint and depth a node inherits.
const CanvasNode* 承载者(const CanvasNode& 节点) {
	return 节点.free_standing() ? nullptr : 节点.ancestor<CanvasNode>();
}

void 照抄动画(const AnimatedSprite& 来源, AnimatedSprite& 镜像) {
	写入(镜像.frames, 来源.frames);
	写入(镜像.animation, 来源.animation);
	镜像.frame_index = 来源.frame_index;
	镜像.progress = 来源.progress;
	镜像.flip_x = 来源.flip_x, 镜像.flip_y = 来源.flip_y;
	镜像.centred = 来源.centred;
	镜像.offset = 来源.offset;
}
}

Transform 绘制变换(const CanvasNode& 节点) {
	Transform 变换;
	const Camera* 镜头 = 节点.in_tree() ? Camera::of(*节点.tree()) : nullptr;
	for (auto 层 = &节点; 层; 层 = 承载者(*层)) {
		变换 = 层->drawn_transform() * 变换;
		auto 视差 = dynamic_cast<const Parallax*>(层);
		if (视差 && 镜头) 变换.origin += (镜头->drawn_position() + 镜头->shake) * (Vec2{1, 1} - 视差->scroll);
	}
	return 变换;
}

void 精灵镜像表::注册(Node& 分支, Node& 镜像根) {
	auto 精灵 = dynamic_cast<SpriteBase*>(&分支);
	if (精灵 && std::ranges::find(_镜像, 精灵, &镜像::来源) == _镜像.end()) {
		std::unique_ptr<SpriteBase> 新精灵;
		if (dynamic_cast<AnimatedSprite*>(精灵))
			新精灵 = std::make_unique<AnimatedSprite>();
		else
			新精灵 = std::make_unique<Sprite>();
		新精灵->set_name(Id("动作镜像_" + 精灵->name().str()));
		_镜像.push_back({*精灵, 镜像根.add(std::move(新精灵))});
	}
	for (Node* 子节点 : 分支.children()) 注册(*子节点, 镜像根);
}

void 精灵镜像表::清空() {
	for (auto& 项 : _镜像)
		if (项.精灵) 项.精灵->free_later();
	_镜像.clear();
}

void 精灵镜像表::同步(const Node& 来源根, const Transform& 视图变换, const Shader* 屏幕着色器) {
	std::erase_if(_镜像, [&](const 镜像& 项) {
		auto 来源 = 项.来源.alive();
		if (来源 && 项.精灵.alive() && (来源 == &来源根 || 来源根.is_ancestor_of(*来源))) return false;
		if (项.精灵) 项.精灵->free_later();
		return true;
	});
	for (auto& 项 : _镜像) 同步(项, 视图变换, 屏幕着色器);
	排序();
}

void 精灵镜像表::同步(镜像& 项, const Transform& 视图变换, const Shader* 屏幕着色器) {
	SpriteBase &来源 = *项.来源, &精灵 = *项.精灵;
	项.绘制层 = 0;
	Color 调制;
	bool 相对 = true;
	for (const CanvasNode* 节点 = &来源; 节点; 节点 = 承载者(*节点)) {
		调制 = 调制 * 节点->tint;
		if (相对) 项.绘制层 += 节点->z;
		相对 = 相对 && 节点->z_relative;
	}
	精灵.set_visible(来源.visible_in_tree());
	精灵.set_local_transform(视图变换 * 绘制变换(来源));
	精灵.tint = 调制;
	精灵.self_tint = 来源.self_tint;
	const bool 属于屏幕 = 来源.material && 屏幕着色器 && 来源.material->shader == 屏幕着色器;
	写入(精灵.material, 属于屏幕 ? Res<Material>() : 来源.material);
	if (auto 动画 = dynamic_cast<const AnimatedSprite*>(&来源))
		照抄动画(*动画, static_cast<AnimatedSprite&>(精灵));
	else
		照抄画面(static_cast<const Sprite&>(来源), static_cast<Sprite&>(精灵));
}

// As the sources are drawn: by depth, then by their place in the tree. Hardly anything changes from frame to frame.
void 精灵镜像表::排序() {
	auto 先于 = [](const 镜像& 甲, const 镜像& 乙) {
		return 甲.绘制层 != 乙.绘制层 ? 甲.绘制层 < 乙.绘制层 : OrderedNodes::before(*甲.来源, *乙.来源);
	};
	for (std::size_t i = 1; i < _镜像.size(); i++)
		for (std::size_t k = i; k > 0 && 先于(_镜像[k], _镜像[k - 1]); k--) std::swap(_镜像[k], _镜像[k - 1]);
	for (int i = 0; i < int(_镜像.size()); i++)
		if (auto 精灵 = _镜像[std::size_t(i)].精灵.get(); 精灵->index() != i) 精灵->move_to(i);
}
