#include "code/战场/循环场景.h"
#include "code/掉落/base_item_physics_node.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/physics/body.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(循环场景, field_range("单节点最少循环块数", 3, 25), field_range("回收缓冲距离", 0, 2048),
              field_range("额外视口覆盖倍数", 0, 3))

namespace {
constexpr Key<bool> 副本标记{"_battle_loop_generated"};
constexpr int 尺寸变化延迟帧数 = 3, 无视口重试次数 = 4;

bool 视口可用(const Tree& tree) { return tree.view_size().x >= 1 && tree.view_size().y >= 1; }

// Returns the width of a ground tile, which is that of its first shape. Its other shapes may reach beyond the tile.
double 地面宽度(const StaticBody& 地面) {
	for (Node* 节点 : 地面.children())
		if (auto 形 = dynamic_cast<Shape*>(节点); 形 && 形->enabled() && 形->kind() != ShapeKind::Polygon)
			return 形->bounds().size.x * std::abs(形->scale().x) * std::abs(地面.scale().x);
	return 0;
}
}

void 循环场景::enter() { tree()->view_resized.connect(*this, &循环场景::请求刷新背景循环, 尺寸变化延迟帧数); }

void 循环场景::exit() { tree()->view_resized.disconnect(*this, &循环场景::请求刷新背景循环, 尺寸变化延迟帧数); }

void 循环场景::ready() {
	if (!目标相机) 目标相机 = 查找战斗相机(*this);
	if (!背景层) 背景层 = child<Node2D>("背景层");
	if (!前景层) 前景层 = child<Node2D>("前景层");
	if (!地面节点) 地面节点 = child<StaticBody>("地面");
	请求刷新背景循环(0);
}

void 循环场景::frame(double delta) { 环绕(); }

void 循环场景::请求刷新背景循环(int 延迟帧数) {
	_重建请求.move_on();
	start(稍后重建(延迟帧数), _重建请求);
}

Task<> 循环场景::稍后重建(int 延迟帧数) {
	for (; 延迟帧数 > 0; 延迟帧数--)
		if (!co_await next_frame()) co_return;
	for (int 重试 = 0; !视口可用(*tree()); 重试++)
		if (重试 == 无视口重试次数 || !co_await next_frame()) co_return;
	重建();
}

void 循环场景::重建() {
	for (auto& 条带 : _循环图层列表) 条带.收回();
	_循环图层列表.clear();
	_地面循环数据.收回();
	for (Id 前缀 : 背景循环前缀) 登记条带(背景层.alive(), 前缀, true, "背景");
	for (Id 名称 : 背景整幅节点名) 登记条带(背景层.alive(), 名称, false, "背景整幅");
	Node2D* 前景 = 前景层.alive();
	if (前景 && !前景循环节点路径.empty()) 前景 = 前景->find<Node2D>(前景循环节点路径);
	for (Id 前缀 : 前景循环前缀) 登记条带(前景, 前缀, true, "前景");
	登记地面();
	环绕();
}

void 循环场景::登记条带(Node2D* 父节点, Id 名称, bool 是前缀, const char* 标签) {
	std::vector<Node2D*> 块;
	for (Node* 节点 : 父节点 ? 父节点->children() : std::span<Node* const>())
		if (是前缀 ? 节点->name().text().starts_with(名称.text()) : 节点->name() == 名称)
			if (auto 精灵 = dynamic_cast<Sprite*>(节点)) 块.push_back(精灵);
	if (块.empty()) return;
	const double 块宽 = 精灵宽度(
	    static_cast<Sprite&>(**std::ranges::min_element(块, {}, [](Node2D* 节点) { return 节点->position().x; })));
	if (块宽 <= 0) return 记录(std::string(标签) + ":" + 名称.str() + " 宽度解析失败，已跳过。");
	auto& 条带 = _循环图层列表.emplace_back(块, 块宽);
	条带.铺开(最少份数(条带.一份宽度(), int(块.size())), 副本标记);
}

void 循环场景::登记地面() {
	_地面循环数据 = {};
	auto 地面 = 地面节点.alive();
	if (!地面) return;
	地面->store().set(循环地面标记, true);
	const double 块宽 = 地面宽度(*地面);
	if (块宽 <= 0) return 记录("地面宽度解析失败，已跳过地面循环。");
	_地面循环数据 = 循环条带({地面}, 块宽);
	_地面循环数据.铺开(最少份数(块宽, 1), 副本标记);
	// The first shape covers the tile itself. All other shapes reach beyond the tile and are needed only once. So they
	// are disabled in the copies.
	_地面循环数据.每一块([&](Node2D& 一段) {
		if (&一段 == 地面) return;
		auto 形状 = static_cast<StaticBody&>(一段).shapes();
		for (Shape* 形 : 形状.subspan(std::min<std::size_t>(1, 形状.size()))) 形->set_enabled(false);
	});
}

int 循环场景::最少份数(double 一份宽度, int 块数) const {
	const double 世界宽 = 目标相机 ? 可见世界宽度(*目标相机) : 0;
	const double 覆盖 = 世界宽 > 0 ? 世界宽 * std::max(额外视口覆盖倍数, 1.0) + 2 * 回收缓冲距离 : 0;
	const int 最少块数 = std::max(3, 单节点最少循环块数) | 1; // rounded up to an odd number
	return std::max((最少块数 + 块数 - 1) / 块数, int(std::ceil(覆盖 / 一份宽度)));
}

void 循环场景::环绕() {
	auto 相机 = 目标相机.alive();
	if (!相机) return;
	auto 跟上 = [&](循环条带& 条带) {
		if (auto 父节点 = 条带.父节点()) 条带.环绕({*相机, *父节点, 回收缓冲距离});
	};
	for (auto& 条带 : _循环图层列表) 跟上(条带);
	跟上(_地面循环数据);
}

void 循环场景::记录(const std::string& 内容) const {
	if (输出调试日志) log_info("[循环场景] %s", 内容.c_str());
}
