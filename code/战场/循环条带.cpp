#include "code/战场/循环条带.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"

Camera* 查找战斗相机(const Node& 节点) {
	for (auto 上级 = 节点.parent(); 上级; 上级 = 上级->parent())
		for (Node* 旁边 : 上级->children())
			if (auto 相机 = dynamic_cast<Camera*>(旁边)) return 相机;
	return nullptr;
}

double 可见世界宽度(const Camera& 相机) {
	return 相机.tree() ? 相机.tree()->view_size().x / std::max(std::abs(相机.zoom.x), 0.001) : 0;
}

double 精灵宽度(const Sprite& 精灵) { return 精灵.shown_size().x * std::abs(精灵.scale().x); }

条带视野::条带视野(const Camera& 相机, const CanvasNode& 节点, double 缓冲距离) {
	const Vec2 中心 = 相机.world_position();
	const double 半宽 = 可见世界宽度(相机) / 2 + 缓冲距离;
	// A parallax layer moves as if the camera's position were multiplied by `scroll`.
	auto 视差 = dynamic_cast<const Parallax*>(&节点);
	const Vec2 所见 = 视差 ? 中心 * 视差->scroll : 中心;
	左 = 节点.to_local({所见.x - 半宽, 所见.y}).x;
	右 = 节点.to_local({所见.x + 半宽, 所见.y}).x;
}

循环条带::循环条带(std::vector<Node2D*> 放好的块, double 块宽) : _块宽(块宽) {
	std::ranges::sort(放好的块, {}, [](Node2D* 节点) { return 节点->position().x; });
	for (Node2D* 节点 : 放好的块) _块.push_back({*节点, 节点->position()});
	if (!_块.empty()) _总宽 = _一份宽度 = _块.back().原位.x - _块.front().原位.x + 块宽;
	记录两端();
}

CanvasNode* 循环条带::父节点() const {
	for (auto& 一块 : _块)
		if (auto 节点 = 一块.节点.alive()) return dynamic_cast<CanvasNode*>(节点->parent());
	return nullptr;
}

void 循环条带::铺开(int 最少份数, Key<bool> 标记) {
	const int 每边 = 最少份数 / 2;
	const std::vector<块> 放好的 = _块;
	for (int 第 = 1; 第 <= 每边; 第++)
		for (auto& 原块 : 放好的)
			for (int 方向 : {-1, 1}) {
				std::unique_ptr<Node2D> 副本(static_cast<Node2D*>(原块.节点->copy().release()));
				const Vec2 位置 = 原块.原位 + Vec2{方向 * 第 * _一份宽度, 0};
				副本->set_name(Id(原块.节点->name().str() + (方向 < 0 ? "_循环左" : "_循环右") + std::to_string(第)));
				副本->set_position(位置);
				副本->store().set(标记, true);
				// Added beside its original in the tree, so that whatever is drawn over the original is drawn over the
				// copy too.
				_块.push_back({原块.节点->parent()->add(std::move(副本), 原块.节点->index()), 位置, true});
			}
	std::ranges::sort(_块, {}, [](const 块& 一块) { return 一块.原位.x; });
	_总宽 = _一份宽度 * (2 * 每边 + 1);
	记录两端();
}

void 循环条带::收回() {
	for (auto& 一块 : _块) {
		auto 节点 = 一块.节点.alive();
		if (!节点) continue;
		if (一块.是副本)
			节点->free_now();
		else
			节点->set_position(一块.原位);
	}
	_块.clear();
}

// Moves the tile as near to the middle of the view as possible. Its distance from its original place must be a multiple
// of `_总宽`. True if the tile has moved.
bool 循环条带::移近(const 块& 一块, double 中心) const {
	auto 节点 = 一块.节点.alive();
	if (!节点) return false;
	const double x = 一块.原位.x + std::floor((中心 - 一块.原位.x) / _总宽 + 0.5) * _总宽;
	if (x == 节点->position().x) return false;
	节点->set_position({x, 一块.原位.y});
	return true;
}

void 循环条带::记录两端() {
	_左端 = std::numeric_limits<double>::infinity();
	_右端 = -_左端;
	每一块([&](Node2D& 节点) {
		_左端 = std::min(_左端, 节点.position().x - _块宽 / 2);
		_右端 = std::max(_右端, 节点.position().x + _块宽 / 2);
	});
}
