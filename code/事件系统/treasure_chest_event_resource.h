#pragma once
#include "code/事件系统/station_event_resource.h"

class ChestRewardProfileData;
class PackedScene;
class 物品定义;
class 物品目录;

// A chest at the roadside. It holds what its profile draws, or else the items given here, or else whatever the chest
// panel finds.
class TreasureChestEventResource : public PlacedEventResource {
public:
	TreasureChestEventResource();
	bool 是否有效() const override { return bool(宝箱场景); }
	bool 是否使用自定义宝箱物品() const { return !宝箱自定义物品标识列表.empty() || !宝箱自定义物品列表.empty(); }
	// Those named by their ids come first; what the catalogue does not know is left out.
	std::vector<Res<物品定义>> 获取宝箱自定义物品输入列表(const 物品目录* 目录) const;

	Res<PackedScene> 宝箱场景;
	Id 宝箱打开动画名 = "open";
	Id 宝箱打开音效标识;
	bool 宝箱音效未配置时自动回退 = true; // to the sound that suits the chest
	double 宝箱打开触发屏幕比例 = 0.67;   // it opens where the view has carried it this far, from the left edge
	double 宝箱打开后停留时间 = 3;
	double 宝箱结束后释放延迟 = 15; // 0: it stays
	Res<ChestRewardProfileData> 宝箱奖励配置;
	bool 宝箱奖励三选一 = false;
	std::vector<Id> 宝箱自定义物品标识列表;
	std::vector<Res<物品定义>> 宝箱自定义物品列表;

	FIELDS(TreasureChestEventResource, PlacedEventResource, 宝箱场景, 宝箱打开动画名, 宝箱打开音效标识,
	       宝箱音效未配置时自动回退, 宝箱打开触发屏幕比例, 宝箱打开后停留时间, 宝箱结束后释放延迟, 宝箱奖励配置,
	       宝箱奖励三选一, 宝箱自定义物品标识列表, 宝箱自定义物品列表)
};
