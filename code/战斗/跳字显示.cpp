/*
 * Finds the node that shows numbers for a fighter's world, creating it from a scene if needed, and
 * remembers it for later calls. The singleton fills in when no such node can be had yet.
 */
#include "code/战斗/跳字显示.h"
#include "engine/data/resources.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
constexpr Id 层名 = "伤害跳字容器";
constexpr Id 层场景 = "外部资源/伤害跳字";

Node* 所在世界(Node& 角色) {
	if (角色.parent()) return 角色.parent();
	Node* 场景 = 角色.tree() ? 角色.tree()->current_scene() : nullptr;
	Node* 中心 = 场景 ? 场景->find("中心点/物理中心点") : nullptr;
	return 中心 ? 中心 : 场景;
}

Node* 新建层(Node& 世界) {
	if (!世界.tree()->resources().exists(层场景)) return nullptr;
	auto 层 = make_scene<Node2D>(*世界.tree(), 层场景);
	if (!层) return nullptr;
	层->set_name(层名);
	return &世界.add(std::move(层));
}
}

跳字显示* 跳字层::寻找(Node& 角色) {
	Node* 世界 = 所在世界(角色);
	if (!世界 || !世界->tree()) return nullptr;
	// The cache holds only while the layer is still a child of this fighter's world, so a change
	// of world triggers a new search.
	if (auto 层 = _层.alive(); 层 && 层->parent() == 世界) return _显示.get();

	Node* 层 = 世界->child<Node2D>(层名);
	if (!层 && 世界->is_ready())
		层 = 新建层(*世界);
	else if (!层)
		世界->defer([世界] {
			// Several calls may have queued this before the world was ready; the check for the
			// child keeps them from adding a second layer.
			if (世界->in_tree() && 世界->is_ready() && !世界->child(层名)) 新建层(*世界);
		});
	if (!层) 层 = dynamic_cast<Node*>(singleton<跳字显示>(角色));
	_层 = dynamic_cast<Node2D*>(层);
	_显示 = dynamic_cast<跳字显示*>(层);
	return _显示.get();
}

Vec2 跳字层::换算(Vec2 世界坐标) const { return _层 ? _层->to_local(世界坐标) : 世界坐标; }
