#include "code/战斗/分组.h"
#include "code/战斗/移动/移动部件组.h"
#include "engine/tree/tree.h"

static bool 是敌人(const Node& 身体) { return 身体.in_group(分组::敌人); }

bool 敌人互撞过滤部件::双向许可(const MovingBody& 目标) const {
	auto& 自己 = 身体();
	if (!是敌人(自己) || !是敌人(目标)) return true;
	return (自己.mask() & 目标.layer()) && (目标.mask() & 自己.layer());
}

void 敌人互撞过滤部件::请求刷新() {
	if (!std::exchange(_已排队, true)) 节点().defer([this] { 刷新(); });
}

void 敌人互撞过滤部件::检查层() {
	if (身体().layer() != _层 || 身体().mask() != _遮罩) 请求刷新();
}

void 敌人互撞过滤部件::刷新() {
	_已排队 = false;
	if (!节点().获取身体() || !节点().in_tree()) return;
	auto& 自己 = 身体();
	_层 = 自己.layer();
	_遮罩 = 自己.mask();
	if (!是敌人(自己)) return 移除全部();
	节点().tree()->each_in_group(分组::敌人, [&](Node& 敌人) {
		auto 对方 = dynamic_cast<MovingBody*>(&敌人);
		if (!对方 || 对方 == &自己) return;
		bool 忽略 = !双向许可(*对方);
		设置例外(*对方, 忽略);
		if (auto 对方过滤 = 属于(*对方)) 对方过滤->设置例外(自己, 忽略);
	});
	std::erase_if(_例外, [&](auto& 一个) {
		auto 对方 = 一个.second.get();
		if (对方 && 对方->in_tree() && 是敌人(*对方)) return false;
		if (对方) 解除(*对方);
		return true;
	});
}

void 敌人互撞过滤部件::移除全部() {
	for (auto& [_, 目标] : std::exchange(_例外, {}))
		if (auto 对方 = 目标.get()) 解除(*对方);
}

void 敌人互撞过滤部件::设置例外(MovingBody& 目标, bool 忽略) {
	bool 是自有的 = _例外.contains(目标.object_id());
	if (忽略 && !是自有的 && !身体().excepts(目标)) {
		身体().add_exception(目标);
		_例外[目标.object_id()] = 目标;
	} else if (!忽略 && 是自有的) {
		身体().remove_exception(目标);
		_例外.erase(目标.object_id());
	}
}

void 敌人互撞过滤部件::解除(MovingBody& 对方) {
	身体().remove_exception(对方);
	if (auto 对方过滤 = 属于(对方)) 对方过滤->设置例外(身体(), false);
}

敌人互撞过滤部件* 敌人互撞过滤部件::属于(const MovingBody& 对方) {
	auto 移动 = 对方.child<BasicMoveNode>("Basic_move_node");
	return 移动 && 移动->获取身体() ? &移动部件组::属于(*移动).互撞过滤 : nullptr;
}
