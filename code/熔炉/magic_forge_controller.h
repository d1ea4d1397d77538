#pragma once
#include "code/事件系统/当前事件.h"
#include "code/战斗/分组.h"
#include "code/物品/物品定义.h"
#include "code/站点/候选结算.h"
#include "code/站点/站点控制器.h"
#include "engine/physics/area.h"

class EquipmentResource;
class MagicForgeStageProfileData;
class RelicResource;
class 主角色;

enum class 熔炉操作 : std::uint8_t { 锻造, 特殊锻造, 合成, 系列合成, 圣遗物升级, 圣遗物重铸, 圣遗物合并 };

// What lies in the forge. It stays there until a choice is made.
struct 熔炉投入 {
	Res<EquipmentResource> 装备;
	Res<物品定义> 材料; // a special one, or a second relic like the first
	int 锻砂 = 0;
	Id 分类; // what is to be made of nothing but sand: "头盔", "护甲" or "近战武器"
};

// What the forge has made, and the player has not chosen from yet.
struct 待选结算 {
	struct 候选 {
		Res<物品定义> 物品; // of a relic: a copy as it would be
		int 费用 = 0;       // in sand
	};
	熔炉操作 操作 = 熔炉操作::锻造;
	熔炉投入 投入;
	std::vector<候选> 候选列表;
	int 放弃费用 = 0; // in sand, of what lies there
};

// Who holds what lies in the forge: its panel. Each does all or nothing.
class 熔炉结算者 {
public:
	virtual ~熔炉结算者() = default;
	virtual 操作结果 交付候选(const 待选结算& 待选,
	                          const 待选结算::候选& 选中) = 0; // takes the inputs, gives the thing
	virtual 操作结果 支付放弃(const 待选结算& 待选) = 0;
	virtual 操作结果 交付熔炼(int 锻砂) = 0;
};

struct 熔炼结果 : 操作结果 {
	int 锻砂 = 0;
};

// The magic forge without its screen: what can be made of what, what it costs, and what comes of it. It moves no items
// itself. Refusals have a message that the player has not seen yet.
class MagicForgeController : public Area, public 站点控制器, public 候选结算 {
public:
	static constexpr int 最多熔炼数 = 4;

	// Before it enters the world.
	void 配置阶段(Res<MagicForgeStageProfileData> 阶段配置, const 事件运行上下文& 上下文);
	void 设置结算者(熔炉结算者& 新的);

	// --- What would come of it
	int 获取有效栏内锻砂上限(const 熔炉投入& 投入) const;
	int 获取锻造最低费用(const 熔炉投入& 投入) const;                // 0: there is nothing better
	std::optional<int> 获取特殊锻造费用(const 熔炉投入& 投入) const; // nothing: the two don't go together
	bool 是系列合成材料(const 物品定义& 物品) const;
	bool 是特殊锻造材料(const 物品定义& 物品) const;
	std::optional<int> 获取系列合成费用(const 物品定义& 材料) const;
	struct 合成配方 {
		稀有度 品质;
		int 费用;
	};
	std::optional<合成配方> 获取合成配方(int 锻砂) const; // the best for so much
	锻砂价值范围 获取熔炼预估(std::span<const Res<物品定义>> 物品列表) const;
	static bool 可熔炼(const 物品定义& 物品);

	// --- Doing it. After these, but for the last, there is something to choose (获取待选候选).
	操作结果 尝试锻造(const 熔炉投入& 投入); // or upgrades, reforges or merges relics
	操作结果 尝试合成(const 熔炉投入& 投入);
	熔炼结果 尝试熔炼(std::span<const Res<物品定义>> 物品列表);

	// --- The choice
	std::vector<Res<物品定义>> 获取待选候选() const override;
	操作结果 尝试确认候选(const Res<物品定义>& 候选) override;
	操作结果 尝试放弃候选() override;
	操作结果 尝试刷新候选() override;
	bool 候选可刷新() const override;
	bool 候选用简述() const override;
	void 清除待选结算(); // it could not be shown: nothing is paid
	const std::optional<待选结算>& 获取待选结算() const { return _待选; }

	void 结束站点() override;

	Id 主角色组名 = 分组::主角色;

	void ready() override;
	void exit() override;
	FIELDS(MagicForgeController, Area, 主角色组名)

private:
	std::optional<待选结算> _待选;
};
