#include "code/战场/精灵镜像表.h"
#include "code/战场/精灵镜像.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/tree/ordered_nodes.h"

namespace {
Parallax* 重复的视差(const Node& 节点) {
	auto 视差 = 节点.ancestor<Parallax>();
	while (视差 && 视差->repeat_size == Vec2{}) 视差 = 视差->ancestor<Parallax>();
	return 视差;
}
}

Node2D* 精灵镜像表::镜像::顶层() const { return 视差 ? static_cast<Node2D*>(视差.get()) : 精灵.get(); }

void 精灵镜像表::注册(Node& 分支, Node& 镜像根) {
	auto 来源 = dynamic_cast<SpriteBase*>(&分支);
	if (来源 && std::ranges::find(_镜像, 来源, &镜像::来源) == _镜像.end()) {
		auto 精灵 = 新镜像(*来源);
		镜像 项{.来源 = 来源, .来源视差 = 重复的视差(分支)};
		if (项.来源视差) 项.视差 = 镜像根.make_child<Parallax>(精灵->name());
		项.精灵 = (项.视差 ? *项.视差 : 镜像根).add(std::move(精灵));
		_镜像.push_back(项);
	}
	for (Node* 子节点 : 分支.children()) 注册(*子节点, 镜像根);
}

void 精灵镜像表::清空() {
	for (auto& 项 : _镜像)
		if (auto 顶层 = 项.顶层()) 顶层->free_later();
	_镜像.clear();
}

void 精灵镜像表::同步(const Node& 来源根, const Transform& 视图变换, const Shader* 屏幕着色器) {
	std::erase_if(_镜像, [&](const 镜像& 项) {
		auto 来源 = 项.来源.alive();
		if (来源 && 项.精灵.alive() && (来源 == &来源根 || 来源根.is_ancestor_of(*来源))) return false;
		if (auto 顶层 = 项.顶层()) 顶层->free_later();
		return true;
	});
	for (auto& 项 : _镜像) {
		项.精灵->set_visible(项.来源->visible_in_tree());
		if (!项.精灵->visible()) continue;
		同步位置(项, 视图变换);
		同步画面(项, 屏幕着色器);
	}
	排序();
}

void 精灵镜像表::同步位置(const 镜像& 项, const Transform& 视图变换) {
	const Transform 变换 = 绘制变换(*项.来源);
	if (!项.视差 || !项.来源视差) return 项.精灵->set_local_transform(视图变换 * 变换);
	const Transform 视差变换 = 绘制变换(*项.来源视差);
	项.视差->set_local_transform(视图变换 * 视差变换);
	项.视差->repeat_size = 项.来源视差->repeat_size;
	项.视差->repeat_count = std::max(项.来源视差->repeat_count, 3);
	项.精灵->set_local_transform(视差变换.inverse() * 变换);
}

void 精灵镜像表::同步画面(镜像& 项, const Shader* 屏幕着色器) {
	SpriteBase &来源 = *项.来源, &精灵 = *项.精灵;
	项.绘制层 = 0;
	Color 调制;
	bool 相对 = true;
	for (const CanvasNode* 节点 = &来源; 节点; 节点 = 节点->carrier()) {
		调制 = 调制 * 节点->tint;
		if (相对) 项.绘制层 += 节点->z;
		相对 = 相对 && 节点->z_relative;
	}
	精灵.tint = 调制;
	精灵.self_tint = 来源.self_tint;
	const bool 属于屏幕 = 来源.material && 屏幕着色器 && 来源.material->shader == 屏幕着色器;
	写入(精灵.material, 属于屏幕 ? Res<Material>() : 来源.material);
	照抄画面(来源, 精灵);
}

// Sorts the copies as their sources are drawn: by depth, then by their place in the tree. An insertion sort, since
// hardly anything changes from frame to frame.
void 精灵镜像表::排序() {
	auto 先于 = [](const 镜像& 甲, const 镜像& 乙) {
		return 甲.绘制层 != 乙.绘制层 ? 甲.绘制层 < 乙.绘制层 : OrderedNodes::before(*甲.来源, *乙.来源);
	};
	for (std::size_t i = 1; i < _镜像.size(); i++)
		for (std::size_t k = i; k > 0 && 先于(_镜像[k], _镜像[k - 1]); k--) std::swap(_镜像[k], _镜像[k - 1]);
	for (int i = 0; i < int(_镜像.size()); i++)
		if (auto 顶层 = _镜像[std::size_t(i)].顶层(); 顶层->index() != i) 顶层->move_to(i);
}
