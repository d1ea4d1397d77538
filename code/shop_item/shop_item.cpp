#include "code/shop_item/shop_item.h"
#include "code/shop_item/saint_blessing_data.h"
#include "code/shop_item/trade_cart_data.h"
#include "code/shop_item/可售技能.h"
#include "code/物品/item_resource.h"
#include "code/物品/物品目录.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/draw/picture.h"
#include "engine/system/text.h"

DEFINE_FIELDS(可售技能)
DEFINE_FIELDS(ShopItemLevelData, field_range("等级", 1, 99), field_range("渡鸦铜币价格", 0, 2147483647),
              field_range("奇迹晶石价格", 0, 2147483647), field_range("开局物品数量", 1, 99))
DEFINE_FIELDS(ShopItem, field_range("渡鸦铜币价格", 0, 2147483647), field_range("奇迹晶石价格", 0, 2147483647))
DEFINE_FIELDS(RelicExpansionPackShopItem)

std::string ShopItemLevelData::获取配置错误() const {
	if (开局物品 && 开局随机奇迹物品质) return "开局物品与开局随机奇迹物品质只能配置其一";
	if (!开局物品 && !开局随机奇迹物品质) return "没有绑定开局物品或随机奇迹物品质";
	if (开局物品 && 开局物品数量 <= 0) return "开局物品数量必须大于0";
	return {};
}

bool ShopItem::是否分级商品() const {
	return (商品类型 == 商品种类::开局物品 || 商品类型 == 商品种类::商店锁头) && !等级配置列表.empty();
}

int ShopItem::获取最高等级() const { return 是否分级商品() ? int(等级配置列表.size()) : 1; }

const ShopItemLevelData* ShopItem::获取待购买等级配置(std::int64_t 已购等级) const {
	if (!是否分级商品()) return nullptr;
	return &等级配置列表[std::size_t(std::clamp<std::int64_t>(已购等级, 0, 获取最高等级() - 1))];
}

Res<Picture> ShopItem::获取显示图标(std::int64_t 已购等级) const {
	auto 配置 = 获取待购买等级配置(已购等级);
	return 配置 && 配置->图标 ? 配置->图标 : 图标;
}

std::string ShopItem::获取显示描述(std::int64_t 已购等级) const {
	auto 配置 = 获取待购买等级配置(已购等级);
	return first_text({配置 ? 配置->描述文字 : "", 描述文字, 目标技能 ? 目标技能->获取面向玩家描述(1) : ""});
}

std::int64_t ShopItem::获取渡鸦铜币价格(std::int64_t 已购等级) const {
	auto 配置 = 获取待购买等级配置(已购等级);
	return 配置 ? 配置->渡鸦铜币价格 : 渡鸦铜币价格;
}

std::int64_t ShopItem::获取奇迹晶石价格(std::int64_t 已购等级) const {
	auto 配置 = 获取待购买等级配置(已购等级);
	return 配置 ? 配置->奇迹晶石价格 : 奇迹晶石价格;
}

const ShopItemLevelData* ShopItem::获取开局物品配置(std::int64_t 已购等级) const {
	if (商品类型 != 商品种类::开局物品 || 已购等级 < 1) return nullptr;
	return 获取待购买等级配置(已购等级 - 1);
}

Id ShopItem::获取目标技能标识() const { return 目标技能 ? 目标技能->获取skill_id() : Id(); }
Id ShopItem::获取目标角色标识() const { return 目标角色 ? 目标角色->稳定ID : Id(); }

std::string ShopItem::获取配置错误() const {
	if (商品标识.empty()) return "商品标识不能为空";
	if (trimmed(标题).empty()) return "商品标题不能为空";
	if (渡鸦铜币价格 < 0 || 奇迹晶石价格 < 0) return "商品价格不能为负数";
	return 获取种类配置错误();
}

std::string ShopItem::获取种类配置错误() const {
	switch (商品类型) {
	case 商品种类::技能解锁:
		if (!目标技能) return "技能商品没有绑定目标技能";
		if (!目标技能->是否主动技能()) return "当前技能商品只能绑定主动技能";
		return 目标技能->获取skill_id().empty() ? "目标技能缺少稳定标识" : "";
	case 商品种类::开局物品: return 等级配置列表.empty() ? "开局物品商品没有等级配置" : 获取等级配置错误();
	case 商品种类::伙伴解锁:
		if (!目标角色) return "伙伴商品没有绑定目标角色";
		return 目标角色->稳定ID.empty() ? "目标角色缺少稳定ID" : "";
	case 商品种类::资源设施: {
		if (!资源设施配置) return "资源设施商品没有绑定配置";
		auto 错误 = 资源设施配置->获取配置错误();
		return 错误.empty() ? "" : "资源设施配置：" + 错误;
	}
	case 商品种类::战斗辅助: return 战斗辅助配置 ? 战斗辅助配置->获取配置错误() : "战斗辅助商品没有绑定配置";
	case 商品种类::商店锁头: return 等级配置列表.empty() ? "商店锁头商品没有等级配置" : 获取等级配置错误();
	case 商品种类::圣遗物拓展包: return {};
	}
	return "商品类型无效";
}

std::string ShopItem::获取等级配置错误() const {
	int 应为等级 = 0;
	for (auto& 配置 : 等级配置列表) {
		if (配置.等级 != ++应为等级) return "等级配置必须从1开始连续排列";
		std::string 错误;
		if (配置.渡鸦铜币价格 < 0 || 配置.奇迹晶石价格 < 0)
			错误 = "商品价格不能为负数";
		else if (商品类型 == 商品种类::开局物品)
			错误 = 配置.获取配置错误();
		if (!错误.empty()) return "等级" + std::to_string(应为等级) + "：" + 错误;
	}
	return {};
}

std::string RelicExpansionPackShopItem::获取包内圣遗物概览文本(const 物品目录& 目录) const {
	static constexpr const char* 品质[] = {"白", "绿", "蓝", "紫", "金", "红"};
	std::string 概览;
	for (Id 标识 : 包内圣遗物标识列表)
		if (auto 物品 = 目录.获取物品(标识))
			概览 += (概览.empty() ? "" : "、") + 标识.str() + "（" + 品质[std::size_t(物品->稀有度等级)] + "）";
	return 概览;
}
