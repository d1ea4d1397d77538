#include "code/战场/人物绘制顺序.h"
#include "code/战斗/在场.h"
#include "engine/physics/moving_body.h"

namespace {
constexpr Key<int> 出场次序键{"出场次序"};
constexpr double 仅次于主角色 = 1;
}

bool 人物绘制顺序::人物::先于(const 人物& 另一个) const {
	if (approximately_equal(距离, 另一个.距离)) return 出场次序 < 另一个.出场次序;
	return 距离 > 另一个.距离;
}

void 人物绘制顺序::更新(Node2D& 世界) {
	查找存活主角色(世界);
	if (_主角色位置.empty()) return;
	_人物.clear();
	for (Id 组 : {分组::主角色, 分组::我方召唤单位})
		世界.tree()->each_in_group(组, [&](Node& 节点) { 按距离加入(节点, 世界); });
	世界.tree()->each_in_group(分组::敌人, [&](Node& 节点) {
		if (!节点.in_group(分组::主角色)) 按距离加入(节点, 世界);
	});
	if (_人物.size() < 2 || 已就位()) return;

	// Work backwards through the list: this way fighters who are already in place needn't be moved.
	int 位置 = int(世界.children().size());
	for (auto 人物 = _人物.rbegin(); 人物 != _人物.rend(); ++人物) 人物->节点->move_to(--位置);
	_上次顺序.clear();
	for (auto& 人物 : _人物) _上次顺序.push_back(人物.节点->object_id());
}

void 人物绘制顺序::查找存活主角色(Node2D& 世界) {
	_主角色位置.clear();
	for (MovingBody& 身体 : 在场英雄<MovingBody>(*世界.tree())) _主角色位置.push_back(身体.world_position().x);
}

void 人物绘制顺序::按距离加入(Node& 节点, const Node2D& 世界) {
	if (节点.parent() != &世界) return;
	auto 身体 = object_cast<MovingBody>(&节点);
	if (!身体) return;
	const double x = 身体->world_position().x;
	double 距离 = std::numeric_limits<double>::infinity();
	for (double 主角色 : _主角色位置) 距离 = std::min(距离, std::abs(x - 主角色));
	if (节点.in_group(分组::站在同伴前)) 距离 = std::min(距离, 仅次于主角色);

	int 次序 = 节点.stored(出场次序键);
	if (!次序) 节点.store().set(出场次序键, 次序 = ++_已出场);

	// An insertion sort, since `先于` isn't the strict order that std::sort requires.
	const 人物 新人物{&节点, 距离, 次序};
	auto 位置 = _人物.end();
	while (位置 != _人物.begin() && 新人物.先于(*std::prev(位置))) --位置;
	_人物.insert(位置, 新人物);
}

bool 人物绘制顺序::已就位() const {
	auto 标识 = [](const 人物& 人物) { return 人物.节点->object_id(); };
	auto 序号 = [](const 人物& 人物) { return 人物.节点->index(); };
	return std::ranges::equal(_人物, _上次顺序, {}, 标识) && std::ranges::is_sorted(_人物, {}, 序号);
}
