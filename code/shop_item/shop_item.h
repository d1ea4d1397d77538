#pragma once
#include "code/物品/物品定义.h"

class CharacterDefinitionData;
class ItemResource;
class SaintBlessingData;
class TradeCartData;
class 可售技能;
class 物品目录;

enum class 商品种类 : std::uint8_t {
	技能解锁,     // makes an active skill appear in runs
	开局物品,     // gives items at the start of every run; has levels
	伙伴解锁,     // unlocks a hero
	资源设施,     // the trade cart
	战斗辅助,     // the saint's blessing
	商店锁头,     // each level is one lock for the shops of a run
	圣遗物拓展包, // makes more items appear in runs
};
ENUM_NAMES(商品种类, 技能解锁, 开局物品, 伙伴解锁, 资源设施, 战斗辅助, 商店锁头, 圣遗物拓展包)

// One level of goods that have levels.
struct ShopItemLevelData {
	int 等级 = 1;         // its position in the list, counted from 1
	Res<Picture> 图标;    // null: the icon of the goods
	std::string 描述文字; // empty: the text of the goods
	std::int64_t 渡鸦铜币价格 = 0, 奇迹晶石价格 = 0;
	// What the level gives: 开局物品数量 pieces of 开局物品, or one random miracle item of the rarity
	// 开局随机奇迹物品质.
	Res<ItemResource> 开局物品;
	int 开局物品数量 = 1;
	std::optional<稀有度> 开局随机奇迹物品质;

	bool 是否发放随机奇迹物() const { return !开局物品 && 开局随机奇迹物品质; }
	std::string 获取配置错误() const;

	STRUCT_FIELDS(ShopItemLevelData, 等级, 图标, 描述文字, 渡鸦铜币价格, 奇迹晶石价格, 开局物品, 开局物品数量,
	              开局随机奇迹物品质)
};

// Goods of the permanent shop. PlayerData keeps their owned level: how often the player has bought them, 0 for never.
class ShopItem : public Resource {
public:
	bool 是否分级商品() const;
	int 获取最高等级() const;

	// --- What the next purchase buys and costs. 已购等级: how often the player has bought the goods so far. When all
	// levels are bought, the highest one is shown.
	const ShopItemLevelData* 获取待购买等级配置(std::int64_t 已购等级) const;
	Res<Picture> 获取显示图标(std::int64_t 已购等级) const;
	std::string 获取显示描述(std::int64_t 已购等级) const;
	std::int64_t 获取渡鸦铜币价格(std::int64_t 已购等级) const;
	std::int64_t 获取奇迹晶石价格(std::int64_t 已购等级) const;

	// --- What the goods give. Each function returns null or an empty id if the goods give something else.
	const ShopItemLevelData* 获取开局物品配置(std::int64_t 已购等级) const;
	Id 获取目标技能标识() const;
	Id 获取目标角色标识() const;

	// Describes the first mistake in the settings; empty if there is none. Goods with a mistake are not for sale.
	std::string 获取配置错误() const;
	bool 是否配置有效() const { return 获取配置错误().empty(); }

	Id 商品标识;
	商品种类 商品类型 = 商品种类::技能解锁;
	Res<Picture> 图标;
	std::string 标题;
	std::string 描述文字;                            // empty: the text of the skill that the goods unlock
	std::int64_t 渡鸦铜币价格 = 0, 奇迹晶石价格 = 0; // prices of goods without levels
	// Each kind of goods reads only the fields that it needs.
	Res<可售技能> 目标技能;
	Res<CharacterDefinitionData> 目标角色;
	Res<TradeCartData> 资源设施配置;
	Res<SaintBlessingData> 战斗辅助配置;
	std::vector<ShopItemLevelData> 等级配置列表;

	FIELDS(ShopItem, Resource, 商品标识, 商品类型, 图标, 标题, 描述文字, 渡鸦铜币价格, 奇迹晶石价格, 目标技能, 目标角色,
	       资源设施配置, 战斗辅助配置, 等级配置列表)

private:
	std::string 获取种类配置错误() const;
	std::string 获取等级配置错误() const;
};

// A pack that makes more items appear in runs. The item catalogue decides which items these are; the list in this class
// is only shown to the player.
class RelicExpansionPackShopItem : public ShopItem {
public:
	// Such as "斩马剑（蓝）、回响之石（蓝）". Ids without an item are left out.
	std::string 获取包内圣遗物概览文本(const 物品目录& 目录) const;

	std::vector<Id> 包内圣遗物标识列表;

	FIELDS(RelicExpansionPackShopItem, ShopItem, 包内圣遗物标识列表)
};
