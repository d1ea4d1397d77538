#include "code/战斗/在场.h"
#include "code/战斗/移动/移动部件组.h"
#include "engine/physics/ray.h"

static constexpr double 射程间隔 = 20; // px between enemies who shoot

// True if the mask still has its default value.
static bool 未设置(std::uint32_t 遮罩) { return 遮罩 <= layers::World; }

void 检测部件::准备() {
	auto 射线 = 节点().敌人检测射线.get();
	if (射线) {
		射线->enabled = 射线->meets_bodies = 射线->meets_areas = true;
		if (未设置(射线->mask)) 射线->mask = 身体().mask();
	}
	auto 范围 = 节点().远程攻击范围节点.get();
	if (!范围) return;
	_范围基础缩放 = 范围->scale();
	// The ray of a hero with the role ARCHER or MAGE is as long as the radius of his range.
	bool 远程 = 节点().控制模式 == ControlMode::AUTO_ROLE && 节点().自动职业类型 != AutoRole::WARRIOR;
	if (!远程 || 身体().in_group(分组::敌人) || 范围->shapes().empty()) return;
	if (auto 形状 = 范围->shapes()[0]; 形状->kind() == ShapeKind::Circle)
		_全部.朝向.设置射线长度(std::max(形状->radius(), 1.0));
}

bool 检测部件::近战敌人() const {
	return 节点().控制模式 == ControlMode::AUTO_ROLE && 节点().自动职业类型 == AutoRole::WARRIOR &&
	       !节点().近战敌人保留远程范围 && 身体().in_group(分组::敌人);
}

void 检测部件::开关范围() {
	auto 范围 = 节点().远程攻击范围节点.get();
	if (!范围) return;
	bool 开启 = !近战敌人();
	范围->set_watches(开启);
	范围->set_can_be_seen(开启);
	if (开启) {
		if (未设置(范围->mask())) 范围->set_mask(身体().mask());
		if (身体().in_group(分组::敌人) && 节点().自动职业类型 != AutoRole::WARRIOR) 错开射程();
		return;
	}
	范围->set_layer(0);
	范围->set_mask(0);
	for (Shape* 形状 : 范围->shapes()) 形状->set_enabled(false);
}

// Enemies who shoot stop at the edge of their range. With equal ranges they would stand on the same spot and look like
// one, so an enemy who comes later gets a shorter range.
void 检测部件::错开射程() {
	Area& 范围 = *节点().远程攻击范围节点;
	if (范围.shapes().empty()) return;
	std::vector<double> 同伴射程;
	for (MovingBody& 同伴 : 在场敌人<MovingBody>(*节点().tree()).除了(&身体()))
		if (auto 移动 = 同伴.child<BasicMoveNode>("Basic_move_node"))
			同伴射程.push_back(移动部件组::属于(*移动).检测._射程);
	std::ranges::sort(同伴射程, std::greater());
	const double 原来 = 范围.shapes()[0]->radius() * std::abs(范围.world_transform().scale().x);
	_射程 = 原来;
	for (double 别人 : 同伴射程)
		if (std::abs(别人 - _射程) < 射程间隔) _射程 = 别人 - 射程间隔;
	if (_射程 < 原来 / 2) _射程 = 原来; // too many enemies: this one keeps its full range
	if (_射程 == 原来) return;
	_范围基础缩放 *= _射程 / 原来;
	范围.set_scale(_范围基础缩放 * _范围倍率);
}

void 检测部件::缩放范围() {
	double 倍率 = 1;
	if (节点().控制模式 == ControlMode::AUTO_ROLE) {
		if (节点().自动职业类型 == AutoRole::ARCHER) 倍率 = 节点().射手攻击范围倍率;
		if (节点().自动职业类型 == AutoRole::MAGE) 倍率 = 节点().法师攻击范围倍率;
	}
	if (倍率 == _范围倍率) return;
	_范围倍率 = 倍率;
	if (auto 范围 = 节点().远程攻击范围节点.get()) 范围->set_scale(_范围基础缩放 * 倍率);
}

Collider* 检测部件::看前方() {
	auto 射线 = 节点().敌人检测射线.get();
	if (!射线) return nullptr;
	射线->refresh();
	auto 目标 = 射线->met();
	return 目标 && 有效(*目标) ? 目标 : nullptr;
}

bool 检测部件::射程内有目标() {
	auto 有效目标 = [&](auto& 目标) { return 目标 && 有效(*目标); };
	if (auto 范围 = 节点().远程攻击范围节点.get())
		if (std::ranges::any_of(范围->bodies(), 有效目标) || std::ranges::any_of(范围->areas(), 有效目标)) return true;
	return 看前方();
}

bool 检测部件::有效(Node& 目标) const {
	auto 目标身体 = object_cast<MovingBody>(&目标);
	if (!目标身体) 目标身体 = object_cast<MovingBody>(目标.parent());
	if (目标身体 == &身体() || (目标身体 && !_全部.互撞过滤.双向许可(*目标身体))) return false;
	return 仍存活(&目标);
}
