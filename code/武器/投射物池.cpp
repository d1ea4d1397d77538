/*
 * Keeps used projectiles by scene path and hands them out again, the last returned first. 归还
 * resets a projectile before it leaves the tree, and 获取投射物实例 wakes it or makes a new one.
 */
#include "code/武器/投射物池.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(投射物池::统计)
DEFINE_FIELDS(投射物池)

std::unique_ptr<Node> 投射物池::获取投射物实例(const Res<PackedScene>& 场景) {
	if (!场景) return nullptr;
	auto 找到 = _空闲.find(场景->path());
	if (找到 == _空闲.end() || 找到->second.empty()) return 场景->make();
	auto 投射物 = std::move(找到->second.back());
	找到->second.pop_back();
	// The cast can't fail, since 归还 stores only reusable projectiles.
	dynamic_cast<可复用投射物&>(*投射物).从对象池取出();
	return 投射物;
}

void 投射物池::归还(Node& 投射物) {
	// A stored projectile has no parent, so returning it twice does nothing.
	if (!投射物.parent() || 投射物.freeing()) return;
	auto 可复用 = dynamic_cast<可复用投射物*>(&投射物);
	if (!可复用 || 投射物.scene_path().empty()) return 投射物.free_later();
	可复用->重置对象池状态();
	auto& 空闲 = _空闲[投射物.scene_path()];
	if (int(空闲.size()) >= 对象池上限) return 投射物.free_later();
	if (auto 取下 = 投射物.detach()) 空闲.push_back(std::move(取下));
}

std::unique_ptr<Node> 投射物池::取出(const Node& 发射者, const Res<PackedScene>& 场景) {
	auto 池 = singleton<投射物池>(发射者);
	return 池 ? 池->获取投射物实例(场景) : 场景->make();
}

void 投射物池::收回(Node& 投射物) {
	auto 池 = singleton<投射物池>(投射物);
	池 ? 池->归还(投射物) : 投射物.free_later();
}

投射物池::统计 投射物池::获取对象池统计() const {
	// Emptied lists stay in the map and still count as buckets.
	统计 答 = {.场景桶数 = int(_空闲.size()), .池上限 = 对象池上限};
	for (auto& [路径, 空闲] : _空闲) 答.空闲箭矢 += int(空闲.size());
	return 答;
}
