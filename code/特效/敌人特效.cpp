/*
 * Finds a parent for effects in the world, and builds an effect from a scene, checks its root and
 * places it.
 */
#include "code/特效/敌人特效.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

Node* 特效世界(const Node& 来源) {
	Node* 场景 = 来源.tree() ? 来源.tree()->current_scene() : nullptr;
	if (!场景) return 来源.parent();
	Node* 中心 = 场景->find("中心点/物理中心点");
	return 中心 ? 中心 : 场景;
}

Node2D* 敌人特效::制作(const Res<PackedScene>& 场景, Node* 父节点, Vec2 位置, std::optional<Vec2> 世界比例,
                       bool (*合适)(Node2D&)) {
	auto 新的 = 场景 && 父节点 ? 场景->make<Node2D>() : nullptr;
	// Checked before the node joins the parent, so an unsuitable scene leaves the tree unchanged.
	if (!新的 || !合适(*新的)) return nullptr;
	if (!世界比例) {
		新的->set_position(位置);
		return &父节点->add(std::move(新的));
	}
	// Place the effect before it enters the tree, so that its enter() finds the right place.
	auto 承载 = dynamic_cast<CanvasNode*>(父节点);
	if (!承载) 承载 = 父节点->ancestor<CanvasNode>();
	const Transform 在世界{{世界比例->x, 0}, {0, 世界比例->y}, 位置};
	// The inverse cancels the parent's transform: under a parent scaled by 2, a world scale of 1
	// becomes a local 0.5.
	新的->set_local_transform(承载 ? 承载->world_transform().inverse() * 在世界 : 在世界);
	return &父节点->add(std::move(新的));
}
