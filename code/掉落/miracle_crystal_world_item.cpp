/*
 * Picks a crystal up by counting it in the run's statistics; if they are missing or refuse it, it
 * stays where it is.
 */
#include "code/掉落/miracle_crystal_world_item.h"
#include "code/核心/global_stats.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(MiracleCrystalWorldItem)

void MiracleCrystalWorldItem::强制吸取() {
	if (_正在拾取) return;
	_可拾取 = true;
	_try_collect();
}

void MiracleCrystalWorldItem::_try_collect() {
	if (_正在拾取 || !_可拾取) return;
	auto 统计 = singleton<Global_stats>(*this);
	if (!统计 || !统计->尝试记录奇迹晶石拾取(1)) return;
	_正在拾取 = true;
	_可拾取 = false;
	停止活动();
	_disable_world_collisions();
	提示("获得一个奇迹晶石");
	free_later();
}
