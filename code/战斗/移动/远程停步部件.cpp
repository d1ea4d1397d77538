#include "code/战斗/在场.h"
#include "code/战斗/移动/移动部件组.h"

// All in px. An enemy makes room if another one stands at most 贴身间距 behind him or at most 重叠间距 ahead of him. He
// then walks on until he is 错开余量 past the other one. He walks at least 最短走位.
static constexpr double 贴身间距 = 4, 重叠间距 = 16, 错开余量 = 8, 最短走位 = 2;

std::optional<bool> 远程停步部件::应停下() {
	if (!_全部.检测.射程内有目标()) return _剩余距离 = 0, std::nullopt;
	double x = 身体().world_position().x;
	if (!_决定位置 || std::abs(x - *_决定位置) > 节点().远程挤位判定水平距离) {
		_决定位置 = x;
		if (身体().in_group(分组::敌人)) 决定挤位();
	}
	return _剩余距离 <= 0;
}

void 远程停步部件::决定挤位() {
	Vec2 位置 = 身体().world_position();
	std::optional<double> 最小间距;
	for (MovingBody& 同伴 : 在场敌人<MovingBody>(*节点().tree()).除了(&身体())) {
		Vec2 距离 = 同伴.world_position() - 位置;
		double 间距 = 距离.x * 节点().获取前进符号();
		if (std::abs(距离.y) > 节点().远程挤位判定同排高度 || 间距 < -贴身间距 || 间距 > 重叠间距) continue;
		最小间距 = std::min(间距, 最小间距.value_or(间距));
	}
	if (!最小间距) return;
	_剩余距离 = std::min(std::max(*最小间距 + 错开余量, 最短走位), 节点().远程挤位额外走位距离);
	_起点X = 位置.x;
	_已耗时 = 0;
}

void 远程停步部件::推进(double delta) {
	if (_剩余距离 <= 0) return;
	double x = 身体().world_position().x;
	_已耗时 += delta;
	_剩余距离 = std::max(_剩余距离 - std::abs(x - std::exchange(_起点X, x)), 0.0);
	if (_已耗时 >= 节点().远程挤位额外走位超时 || _全部.击退.在锁定时间内() || _全部.被锁定() ||
	    _全部.特殊位移.进行中())
		_剩余距离 = 0;
}
