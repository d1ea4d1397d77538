#pragma once
#include "code/事件系统/station_event_resource.h"

class ChestRewardProfileData;
class PackedScene;
class 物品定义;
class 物品目录;

// A chest at the roadside. 宝箱奖励配置 draws its items. If that is null, the chest contains the items listed here; if
// none are listed either, the chest panel chooses them.
class TreasureChestEventResource : public PlacedEventResource {
public:
	TreasureChestEventResource();
	bool 是否有效() const override { return bool(宝箱场景); }
	bool 是否使用自定义宝箱物品() const { return !宝箱自定义物品标识列表.empty() || !宝箱自定义物品列表.empty(); }
	// Items given by their ids come first. Ids without an item in the catalogue are left out.
	std::vector<Res<物品定义>> 获取宝箱自定义物品输入列表(const 物品目录* 目录) const;

	Res<PackedScene> 宝箱场景;
	Id 宝箱打开动画名 = "open";
	Id 宝箱打开音效标识;
	bool 宝箱音效未配置时自动回退 = true; // without a sound id, play the sound for this kind of chest
	// The chest opens at this place in the view. 0 is the view's left edge, 1 its right edge.
	double 宝箱打开触发屏幕比例 = 0.67;
	double 宝箱打开后停留时间 = 3;
	double 宝箱结束后释放延迟 = 15; // seconds; 0: the chest stays
	Res<ChestRewardProfileData> 宝箱奖励配置;
	bool 宝箱奖励三选一 = false;
	std::vector<Id> 宝箱自定义物品标识列表;
	std::vector<Res<物品定义>> 宝箱自定义物品列表;

	FIELDS(TreasureChestEventResource, PlacedEventResource, 宝箱场景, 宝箱打开动画名, 宝箱打开音效标识,
	       宝箱音效未配置时自动回退, 宝箱打开触发屏幕比例, 宝箱打开后停留时间, 宝箱结束后释放延迟, 宝箱奖励配置,
	       宝箱奖励三选一, 宝箱自定义物品标识列表, 宝箱自定义物品列表)
};
