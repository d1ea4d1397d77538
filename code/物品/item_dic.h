#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/商店/shop_pool_entry_data.h"
#include "code/物品/物品目录.h"
#include "engine/tree/node.h"

class ShopPriceCatalogData;
struct 抽取池;

// An item on sale that the player has locked. Each shop offers it in the same slot at the same price, until it is
// bought or unlocked.
struct 锁定商品 {
	Id item_id;
	int slot_index = 0;
	int 价格 = 0, 折前价格 = 0;
	double 折扣倍率 = 1;
	bool operator==(const 锁定商品&) const = default;
};

// The item catalogue: all items of the game by id, their prices, and how likely each one is to be found. It also keeps
// what a run remembers about items. Only `获取物品` accepts aliases; all other functions need the id itself.
class ItemDic : public Node, public 物品目录, public 本局存档参与者 {
public:
	// --- Items and their ids
	std::vector<Res<物品定义>> 获取全部物品() const override { return _全部物品; }
	Res<物品定义> 获取物品(Id 标识或别名) const override;
	// Also works for a copy of an item. Empty if the item isn't in the catalogue.
	Id 获取物品标识(const 物品定义& 物品) const override;
	std::span<const Res<物品定义>> 获取全部经济物品() const override { return _经济物品; }

	// --- Prices in gold
	int 获取物品购买价格(const 物品定义& 物品) const;
	int 获取物品售出价格(const 物品定义& 物品) const; // miracle items may change this price
	Id 获取商店物品分类(Id 物品标识) const;

	// --- What can be found in a run
	bool 是否未投放(Id 物品标识) const override;
	bool 是否图鉴收录(Id 物品标识) const;
	bool 是拓展包物品(Id 物品标识) const override;
	bool 拓展包物品是否已解锁(Id 物品标识) const override;
	void 记录本局获得(const 物品定义& 物品) override;
	bool 是游侠装备包物品(Id 物品标识) const;
	std::vector<ShopPoolEntryData> 获取当前游侠装备条目() const;
	// The weight of an item when equipment is drawn; 0: never drawn. If 阶段 or 队伍 is empty, the present one is used.
	double 获取角色装备投放权重(Id 物品标识, Id 阶段 = {}, const std::vector<Id>& 队伍 = {}) const;
	double 获取锻造候选权重(Id 物品标识, const std::vector<Id>& 队伍 = {}) const;

	// --- Random items, all different; fewer than 数量 if there aren't enough
	std::vector<Res<物品定义>> 获取随机商店物品列表(int 数量) const;
	// −1: a new seed for each call
	std::vector<Res<物品定义>> 获取随机宝箱物品列表(int 数量, std::int64_t 随机种子 = -1) const;
	std::vector<Res<物品定义>> 获取随机经济物品列表(int 数量) const;

	// --- What was bought in this run
	bool 商店物品是否启用(Id 物品标识) const;
	bool 允许商店再次生成(Id 物品标识) const;
	double 获取商店购买权重倍率(Id 物品标识) const;
	int 获取本局商店购买次数(Id 物品标识) const;
	void 记录商店购买成功(Id 物品标识);

	// --- Locks. A lock keeps an item on sale for the player, and is used up when the player buys the item
	int 获取锁头上限等级() const;
	int 获取本局可用锁头数() const;
	const std::vector<锁定商品>& 获取本局锁定商品条目() const { return _本局.锁定商品列表; }
	bool 尝试锁定本局商品(锁定商品 商品);
	bool 解锁本局商品(int 槽位);
	void 消耗本局锁头(int 槽位);
	void 调试设置本局锁头数(int 数量);

	// --- Some items become rarer each time they drop
	double 应用掉落概率衰减(double 概率, Id 物品标识) const override;
	void 记录掉落衰减(Id 物品标识) override;

	// --- The run
	// The heroes who started the run, dead or alive.
	void 设置本局出战角色(std::vector<Id> 角色标识) { _本局.出战角色 = std::move(角色标识); }
	std::vector<Id> 获取本局出战角色() const;
	void 重置本局() override;
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	std::vector<Id> 经济物品标识列表, 商店物品标识列表, 宝箱物品标识列表;
	std::vector<Res<ItemPackData>> 游侠四阶段装备包;

	void ready() override;
	FIELDS(ItemDic, Node, 经济物品标识列表, 商店物品标识列表, 宝箱物品标识列表, 游侠四阶段装备包)

private:
	struct 本局记录 {
		std::vector<Id> 出战角色; // empty before the heroes have started
		std::map<Id, int> 商店购买次数, 掉落衰减次数;
		std::vector<锁定商品> 锁定商品列表;
		int 已消耗锁头数 = 0;
	};

	int 获取物品价格(const 物品定义& 物品) const;
	bool 可投放(Id 物品标识) const;
	const ItemPackData* 游侠装备包(Id 阶段 = {}) const; // null if the stage has none
	抽取池 收集抽取池(std::vector<Id> 标识列表, const std::function<double(Id)>& 倍率) const;
	操作结果 读出(const Value& 快照, 本局记录& 到) const;

	std::vector<Res<物品定义>> _全部物品, _经济物品;
	std::unordered_map<Id, Res<物品定义>> _按标识; // by id and by alias
	std::unordered_map<Id, Id> _标识反查;          // ids by path and by title
	Res<ShopPriceCatalogData> _价格目录;           // never null
	mutable 本局记录 _本局;
	std::optional<int> _调试锁头上限;
};
