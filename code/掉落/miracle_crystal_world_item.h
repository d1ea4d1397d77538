#pragma once
#include "code/掉落/world_item_base.h"
#include "code/掉落/永久货币掉落.h"

// A miracle crystal that a boss has dropped. It is counted for the run and doesn't go into the backpack.
class MiracleCrystalWorldItem : public WorldItemBase, public 永久货币掉落 {
public:
	// The group of all crystals in the world. It is used after a boss fight to collect those that still lie on the
	// ground.
	static constexpr Id 分组 = "永久货币场景物品";
	void 强制吸取() override;

	FIELDS(MiracleCrystalWorldItem, WorldItemBase)

protected:
	void _try_collect() override;
};
