#pragma once
#include "code/物品/equipment_effect_resource.h"
#include "engine/core/resource.h"

class EquipmentResource;

// The effects of all equipment that one hero wears. Each piece has its own copies of its effects. They are kept until
// another piece takes the slot, even while the slot is empty. So a relic that comes back from the forge keeps its
// counters.
//
// Every hit goes through the list of all effects, so the list is rebuilt only when the equipment has changed. If a hook
// changes the equipment during such a loop, the loop skips removed effects and ignores new ones.
class 装备特效 {
public:
	static constexpr std::size_t 槽位数 = 7;
	using 各槽位 = std::array<Res<EquipmentResource>, 槽位数>; // null: an empty or disabled slot

	explicit 装备特效(EquipNode& 装备组件) : _装备组件(装备组件) {}
	// Calls 卸下时失效 of the removed effects, then 装备时生效 of the new ones.
	void 更新(const 各槽位& 装备);
	static int 槽位号(const EquipmentEffectResource& 特效) { return 特效._槽位; } // −1: the effect isn't worn any more

	template <class 调用> void 逐个(调用 对每个) {
		走动 中(*this);
		for (auto& 特效 : std::span(_列表))
			if (特效->_槽位 >= 0) 对每个(特效.edit());
	}

private:
	using 列表 = std::vector<Res<EquipmentEffectResource>>;
	struct 一份 {
		Res<EquipmentResource> 来源;
		int 等级 = 1;
		Id 重铸标识;
		列表 特效;

		void 跟上(const Res<EquipmentResource>& 装备);
	};
	// While one of these objects exists, a loop over the effects is running. 更新 then keeps the old lists.
	struct 走动 {
		explicit 走动(装备特效& 特效) : 特效(特效) { 特效._走动数++; }
		~走动() {
			if (--特效._走动数 == 0 && !特效._旧列表.empty()) 特效._旧列表.clear();
		}
		走动(const 走动&) = delete;
		装备特效& 特效;
	};

	EquipNode& _装备组件;
	std::array<一份, 槽位数> _各份;
	列表 _列表; // in the order of the slots
	std::vector<列表> _旧列表;
	int _走动数 = 0;
};
