#include "code/战场/草节点.h"
#include "code/战场/循环条带.h"
#include "code/战场/草地基类.h"
#include "engine/draw/camera.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(草节点, field_range("总体密度", 0, 1), field_range("最小间隔", 10, 50), field_range("最大间隔", 10, 50),
              field_range("生成Y偏移", -512, 512), field_range("草体缩放", 1, 5), field_range("循环缓冲距离", 0, 2048))

void 草节点::ready() {
	if (随机种子) _随机数生成器.seed(std::uint64_t(随机种子));
	for (Node* 节点 : children())
		if (auto 草体 = dynamic_cast<草地基类*>(节点)) {
			切换草体(*草体, false);
			_空闲草体.push_back(*草体);
		}
	defer([this] { 初始化覆盖(); });
}

void 草节点::初始化覆盖() {
	if (!目标相机) 目标相机 = 查找战斗相机(*this);
	if (!目标相机) return;
	const double 半宽 = 可见世界宽度(*目标相机) / 2 + 循环缓冲距离, x = 目标相机->world_position().x;
	_上次生成X = _生成游标X = x - 半宽;
	生成前方草体(x + 半宽 + 循环缓冲距离);
	_已初始化 = true;
}

void 草节点::frame(double delta) {
	auto 相机 = 目标相机.alive();
	if (!_已初始化 || !相机) return;
	const double 半宽 = 可见世界宽度(*相机) / 2 + 循环缓冲距离, x = 相机->world_position().x;
	回收视野外草体(x - 半宽);
	// No grass grows behind the view. So if the camera has jumped, the ground in between stays without grass.
	_生成游标X = std::max(_生成游标X, x - 半宽);
	生成前方草体(x + 半宽);
}

void 草节点::生成前方草体(double 右限) {
	const double 最短 = std::max(最小间隔, 10.0), 最长 = std::clamp(最大间隔, 最短, 50.0);
	while (_生成游标X <= 右限) {
		_生成游标X += _随机数生成器.real(最短, 最长);
		if (总体密度 <= 0) continue;
		const bool 必须 = _生成游标X - _上次生成X >= 最长;
		if (!必须 && _随机数生成器.real() > 总体密度) continue;
		auto 草体 = 取得草体();
		if (!草体) continue;
		草体->set_world_position({_生成游标X, world_position().y + 生成Y偏移});
		草体->set_scale({草体缩放, 草体缩放});
		切换草体(*草体, true);
		_活动草体.push_back(*草体);
		_上次生成X = _生成游标X;
	}
}

void 草节点::回收视野外草体(double 左限) {
	auto 在视野内 = [左限](const Ref<草地基类>& 草体) { return 草体 && 草体->world_position().x >= 左限; };
	if (_活动草体.empty() || 在视野内(_活动草体.front())) return;
	auto 留下 = std::ranges::find_if(_活动草体, 在视野内);
	for (auto 草体 = _活动草体.begin(); 草体 != 留下; ++草体)
		if (*草体) {
			切换草体(**草体, false);
			_空闲草体.push_back(*草体);
		}
	_活动草体.erase(_活动草体.begin(), 留下);
}

草地基类* 草节点::取得草体() {
	if (!_空闲草体.empty()) {
		auto 草体 = _空闲草体.back();
		_空闲草体.pop_back();
		return 草体.alive();
	}
	if (草体场景池.empty()) return nullptr;
	auto& 场景 = _随机数生成器.one_of(草体场景池);
	auto 草体 = 场景 ? 场景->make<草地基类>() : nullptr;
	return 草体 ? &add(std::move(草体)) : nullptr;
}

void 草节点::切换草体(草地基类& 草体, bool 启用) const {
	草体.重置草体();
	草体.设置草体形变启用(启用草体形变);
	草体.设置对象池状态(启用);
}
