#include "code/战场/前景层.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(前景层, field_range("前置点缀回收缓冲距离", 0, 2048), field_range("前置点缀覆盖倍数", 1, 10))

namespace {
constexpr Key<bool> 副本标记{"fg_gen"};
}

void 前景层::enter() {
	tree()->view_resized.connect(*this, [this] { defer([this] { 初始化前置点缀轮换(); }); });
}

void 前景层::ready() {
	if (!草地前置节点) 草地前置节点 = child<Node2D>("草地前置节点");
	defer([this] { 初始化前置点缀轮换(); });
}

void 前景层::初始化前置点缀轮换() {
	_前置点缀槽位.收回();
	if (!目标相机) 目标相机 = 查找战斗相机(*this);
	if (!启用前置点缀随机轮换 || !草地前置节点) return;
	std::vector<Node2D*> 放好的;
	for (Node* 节点 : 草地前置节点->children())
		if (auto 精灵 = dynamic_cast<Sprite*>(节点); 精灵 && 节点->name().text().starts_with(前置点缀节点前缀))
			放好的.push_back(精灵);
	if (放好的.empty()) return;
	if (_点缀纹理池.empty())
		for (Node2D* 节点 : 放好的)
			if (auto& 纹理 = static_cast<Sprite*>(节点)->picture;
			    纹理 && std::ranges::find(_点缀纹理池, 纹理) == _点缀纹理池.end())
				_点缀纹理池.push_back(纹理);
	const double 块宽 = 精灵宽度(static_cast<Sprite&>(*放好的.front()));
	if (块宽 <= 0) return;
	_前置点缀槽位 = 循环条带(放好的, 块宽);
	_前置点缀槽位.铺开(最少份数(), 副本标记);
	_前置点缀槽位.每一块([this](Node2D& 槽位) { 换上新纹理(槽位); });
}

int 前景层::最少份数() const {
	if (!目标相机) return 1;
	const double 需要 = 可见世界宽度(*目标相机) * std::max(前置点缀覆盖倍数, 1.0) + 2 * 前置点缀回收缓冲距离;
	return int(std::ceil(需要 / _前置点缀槽位.一份宽度()));
}

void 前景层::frame(double delta) {
	auto 相机 = 目标相机.alive();
	auto 父节点 = 草地前置节点.alive();
	if (!启用前置点缀随机轮换 || !相机 || !父节点) return;
	_前置点缀槽位.环绕({*相机, *父节点, 前置点缀回收缓冲距离}, [this](Node2D& 槽位) { 换上新纹理(槽位); });
}

void 前景层::换上新纹理(Node2D& 槽位) {
	auto& 精灵 = static_cast<Sprite&>(槽位);
	if (!_点缀纹理池.empty()) 精灵.picture = 获取下一张随机点缀纹理(精灵.picture);
}

// Returns the next picture. All pictures come once in random order, then all of them again in another order, and so on.
// The picture `当前` is returned only if there is no other picture.
Res<Picture> 前景层::获取下一张随机点缀纹理(const Res<Picture>& 当前) {
	auto& 袋 = _待用纹理轮换袋;
	if (_点缀纹理池.size() == 1) return _点缀纹理池.front();
	if (袋.empty()) {
		袋 = _点缀纹理池;
		_随机数生成器.shuffle(袋);
	}
	if (袋.back() == 当前) std::ranges::rotate(袋, 袋.end() - 1);
	if (袋.back() == 当前) return *std::ranges::find_if(_点缀纹理池, [&](auto& 纹理) { return 纹理 != 当前; });
	auto 结果 = std::move(袋.back());
	袋.pop_back();
	return 结果;
}
