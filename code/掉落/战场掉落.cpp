#include "code/掉落/战场掉落.h"
#include "code/战斗/在场.h"
#include "code/掉落/world_item_base.h"
#include "code/掉落/掉落货币.h"
#include "code/掉落/敌人掉落.h"
#include "code/物品/背包.h"
#include "engine/data/resources.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(战场掉落)

namespace {
// Where a thing from a loaded checkpoint drops, in px from the party's leader: at the same distance as before, but
// never out of sight.
constexpr double 落点高度 = 30;
std::int64_t 落点距离(double 距离) { return round_to_int(std::clamp(距离, -150.0, 250.0)); }
}

struct 战场掉落::一件 {
	Res<物品定义> 物品; // null if this is a coin
	Res<PackedScene> 货币场景;
	int 价值 = 1;
	double 距离 = 0; // px to the right of the party's leader
};

Value 战场掉落::导出本局存档() const {
	Value::List 全部;
	Node2D* 英雄 = 领队(*tree());
	auto 背包 = 背包::查找(*tree());
	parent()->each([&](Node& 节点) {
		if (节点.freeing()) return;
		Value::Dict 条目;
		if (auto 货币 = object_cast<掉落货币>(&节点); 货币 && 货币->待拾取())
			条目 = {{"coin_scene", 货币->scene_path()}, {"value", 货币->拾取价值}};
		else if (auto 物品 = object_cast<WorldItemBase>(&节点); 物品 && 背包)
			条目 = 背包->导出物品(物品->获取物品资源());
		if (条目.empty()) return;
		const double x = static_cast<Node2D&>(节点).world_position().x;
		条目.set("distance", 落点距离(英雄 ? x - 英雄->world_position().x : 0));
		全部.push_back(std::move(条目));
	});
	return Value::Dict{{"things", std::move(全部)}};
}

操作结果 战场掉落::读出(const Value& 快照, std::vector<一件>& 到) const {
	auto& 全部 = 快照["things"];
	if (全部.is_null()) return {}; // older saves don't have this section
	if (!全部.as_list()) return 失败("invalid_dropped_things");
	auto& 资源 = tree()->resources();
	auto 背包 = 背包::查找(*tree());
	for (auto& 条目 : *全部.as_list()) {
		auto& 新的 = 到.emplace_back();
		新的.距离 = double(落点距离(条目.get("distance", 0.0)));
		const Id 场景(条目.get("coin_scene", ""));
		auto 价值 = 读取整数(条目, "value", 1);
		if (!价值 || *价值 < 1 || !std::in_range<int>(*价值)) return 失败("invalid_coin_value");
		新的.价值 = int(*价值);
		if (!场景.empty())
			新的.货币场景 = 资源.exists(场景) ? 资源.load<PackedScene>(场景) : nullptr;
		else if (背包)
			新的.物品 = 背包->查找存档物品(条目);
		if (!新的.货币场景 && !新的.物品) return 失败("missing_dropped_thing");
	}
	return {};
}

操作结果 战场掉落::验证本局存档(const Value& 快照) const {
	std::vector<一件> 不用;
	return 读出(快照, 不用);
}

操作结果 战场掉落::导入本局存档(const Value& 快照) {
	std::vector<一件> 全部;
	if (auto 结果 = 读出(快照, 全部); !结果) return 结果;
	Node2D* 英雄 = 领队(*tree());
	if (!英雄 || !英雄->parent()) return {};
	for (auto& 一件 : 全部) {
		const Vec2 位置 = 英雄->world_position() + Vec2{一件.距离, -落点高度};
		if (一件.物品)
			敌人掉落::抛出(一件.物品, *英雄->parent(), 位置, {});
		else
			敌人掉落::抛出货币(一件.货币场景, 一件.价值, *英雄->parent(), 位置);
	}
	return {};
}
