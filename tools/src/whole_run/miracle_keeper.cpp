/*
 * Counts the signals of the miracle controller by item from the moment the node enters the tree,
 * and can fill the bar with a seeded choice of items. The counters stay in one map, which
 * `miracles` turns into the report.
 */
#include "tools/src/whole_run/miracle_keeper.h"
#include "code/事件系统/难度限制.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(MiracleKeeper)

void MiracleKeeper::enter() {
	auto bar = singleton<MiracleController>(*this);
	bar->奇迹触发.connect(*this, &MiracleKeeper::count, &Count::acts);
	bar->奇迹负面触发.connect(*this, &MiracleKeeper::count, &Count::harms);
	bar->已装备奇迹物变化.connect(*this, [this, bar] {
		// The lookup alone creates an entry with zeros, which puts items that never act into the
		// report.
		for (auto& item : bar->获取已装备奇迹物列表()) _counts[item->title];
	});
}

void MiracleKeeper::equip(int count, std::int64_t seed) {
	auto& catalogue = *singleton<ItemDic>(*this);
	auto& difficulty = *singleton<难度限制>(*this);
	auto items = catalogue.获取全部物品();
	std::erase_if(items, [&](auto& item) {
		return !item->是否为奇迹物 || difficulty.是否难度排除物品(catalogue.获取物品标识(*item));
	});
	// The same seed and the same list of items give the same choice.
	Random random{std::uint64_t(seed)};
	random.shuffle(items);
	// Miracle slots come after the ordinary ones in the bag, so slot 0 has the index `普通格数`.
	for (int slot = 0; slot < std::min(count, 背包::奇迹格数); slot++)
		背包::查找(*tree())->放入格子(背包::普通格数 + slot, items[std::size_t(slot)]);
}

bool MiracleKeeper::in_bar(const Node& node, std::string_view item) {
	return std::ranges::any_of(singleton<MiracleController>(node)->获取已装备奇迹物列表(),
	                           [=](auto& one) { return one->title == item; });
}

// `how` is the counter that belongs to the signal, but a report with a target slot counts as help
// whichever signal brought it.
void MiracleKeeper::count(const 奇迹触发上下文& report, int Count::*how) {
	auto& item = _counts[report.奇迹标识.str()];
	(report.修正目标槽位 ? item.helps : item.*how)++;
}

Value::Dict MiracleKeeper::miracles() const {
	Value::Dict result;
	for (auto& [item, count] : _counts)
		result.set(item, Value::Dict{{"for", count.acts}, {"against", count.harms}, {"helps", count.helps}});
	return result;
}
