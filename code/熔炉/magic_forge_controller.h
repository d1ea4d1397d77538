#pragma once
#include "code/事件系统/当前事件.h"
#include "code/熔炉/熔炉产出.h"
#include "code/站点/候选结算.h"
#include "code/站点/停留站点.h"

class EquipmentResource;
class MagicForgeSeriesRecipeData;
class MagicForgeStageProfileData;
class RelicResource;

enum class 熔炉操作 : std::uint8_t { 锻造, 特殊锻造, 合成, 系列合成, 圣遗物升级, 圣遗物重铸, 圣遗物合并 };

// What the player has put into the forge. It stays there until the player has chosen a candidate.
struct 熔炉投入 {
	Res<EquipmentResource> 装备; // to be forged
	Res<物品定义> 材料;          // a special material, or a second relic of the same kind as 装备
	int 锻砂 = 0;
	合成分类 分类 = 合成分类::头盔; // the kind of equipment to make; only used by 合成
};

// An operation that waits for the player to choose one of its candidates.
struct 待选结算 {
	struct 候选 {
		Res<物品定义> 物品; // exactly what the player would get; for a relic, a changed copy
		int 费用 = 0;       // in magic sand
	};
	熔炉操作 操作 = 熔炉操作::锻造;
	熔炉投入 投入;
	std::vector<候选> 候选列表;
	int 放弃费用 = 0; // in magic sand; never more than the sand in the forge
};

// Implemented by the forge's panel, where the items and the sand lie. Each operation either succeeds completely or
// changes nothing.
class 熔炉结算者 {
public:
	virtual ~熔炉结算者() = default;
	// Gives the player the chosen item, and removes the sand that it costs, the equipment and the material.
	virtual 操作结果 交付候选(const 待选结算& 待选, const 待选结算::候选& 选中) = 0;
	virtual 操作结果 支付放弃(const 待选结算& 待选) = 0; // removes only the sand that giving up costs
	virtual 操作结果 交付熔炼(int 锻砂) = 0;             // gives the player the sand, and removes the smelted items
};

struct 熔炼结果 : 操作结果 {
	int 锻砂 = 0;
};

// The logic of the magic forge, without its screen: what can be made, what it costs, and the drawing of candidates.
// 熔炉结算者 moves the items. If something is refused, the caller must show the message of the result.
class MagicForgeController : public 停留站点, public 候选结算 {
public:
	static constexpr int 最多熔炼数 = 4;

	MagicForgeController();
	// All draws follow from the event's seed.
	void 配置阶段(Res<MagicForgeStageProfileData> 阶段配置, const 事件运行上下文& 上下文);
	void 设置结算者(熔炉结算者& 新的) { _结算者 = 新的; }

	// --- What can be made, and at what price. Prices are in magic sand; an empty price means that it can't be done.
	bool 可锻造(const 熔炉投入& 投入) const; // whether 尝试锻造 would offer any candidate
	bool 可合成(const 熔炉投入& 投入) const;
	int 获取有效栏内锻砂上限(const 熔炉投入& 投入) const;
	std::optional<int> 获取锻造最低费用(const EquipmentResource& 装备) const;
	std::optional<int> 获取特殊锻造费用(const 熔炉投入& 投入) const;
	std::optional<int> 获取系列合成费用(const 物品定义& 材料) const;
	bool 是特殊锻造材料(const 物品定义& 物品) const;
	struct 合成配方 {
		稀有度 品质;
		int 费用;
	};
	static std::optional<合成配方> 获取合成配方(int 锻砂); // the best recipe for this much sand
	static int 合并等级(const RelicResource& 圣遗物, const RelicResource& 另一件);
	static bool 可熔炼(const 物品定义& 物品) { return 物品.是否为奇迹物 || 物品.允许魔法熔炼; }
	static 锻砂价值范围 获取熔炼预估(std::span<const Res<物品定义>> 物品列表);

	// --- Operations, with their sounds. After 尝试锻造 and 尝试合成, the player must choose from 获取待选候选.
	操作结果 尝试锻造(const 熔炉投入& 投入); // for a relic: upgrades, reforges or merges it
	操作结果 尝试合成(const 熔炉投入& 投入);
	熔炼结果 尝试熔炼(std::vector<Res<物品定义>> 物品列表); // miracle items treat the smelted items as sold

	// --- Choosing a candidate
	const std::optional<待选结算>& 获取待选结算() const { return _待选; }
	std::vector<Res<物品定义>> 获取待选候选() const override;
	int 获取候选费用(const Res<物品定义>& 候选) const override;
	int 获取放弃费用() const override { return _待选 ? _待选->放弃费用 : 0; }
	操作结果 尝试确认候选(const Res<物品定义>& 候选) override;
	操作结果 尝试放弃候选() override;
	操作结果 尝试刷新候选() override; // doesn't change the price of giving up
	bool 候选可刷新() const override;
	bool 候选用简述() const override;
	void 清除待选结算(); // call if the candidates can't be shown; nothing is paid

	FIELDS(MagicForgeController, 停留站点)

private:
	using 候选表 = std::vector<待选结算::候选>;
	const 待选结算::候选* 查找候选(const Res<物品定义>& 物品) const; // null if the item isn't a candidate (any more)

	操作结果 特殊锻造(const 熔炉投入& 投入);
	操作结果 锻造圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物);
	操作结果 升级圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物);
	操作结果 重铸圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物);
	操作结果 合并圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物, const RelicResource& 另一件);
	操作结果 开始选择(熔炉操作 操作, const 熔炉投入& 投入);
	操作结果 开始选择(熔炉操作 操作, const 熔炉投入& 投入, 候选表 候选列表, int 放弃费用);
	bool 未结清() const { return _待选 || _结算中; }
	操作结果 结算(const std::function<操作结果(熔炉结算者&)>& 交付);
	void 播放音效(Id 音效标识) const;

	// --- The candidates
	抽取池 获取产出(熔炉操作 操作, const 熔炉投入& 投入) const;
	候选表 抽取候选(熔炉操作 操作, const 熔炉投入& 投入);
	候选表 抽取锻造候选(const 熔炉投入& 投入);
	抽取池 获取锻造产出(const EquipmentResource& 装备, int 品质, const 候选表& 除外 = {}) const;
	bool 还有别的候选() const; // whether a refresh could bring an item that isn't a candidate now
	const MagicForgeSeriesRecipeData* 获取系列配方(const 物品定义& 材料) const;
	Id 获取标识(const 物品定义& 物品) const;

	Res<MagicForgeStageProfileData> _阶段配置; // never null
	Ref<熔炉结算者> _结算者;
	std::optional<待选结算> _待选;
	bool _结算中 = false;
	Random _随机;
};
