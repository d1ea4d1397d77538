/*
 * Builds the lookup tables of the item catalogue once in ready(), and answers questions about ids
 * and prices from them. An item's price is found through its id, so the reverse table must know
 * its path or title.
 */
#include "code/物品/item_dic.h"
#include "code/商店/shop_price_catalog_data.h"
#include "code/奇迹系统/奇迹栏.h"
#include "code/物品/item_dic_登记表.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(ItemDic)

void ItemDic::ready() {
	auto& 资源 = tree()->resources();
	for (auto& 行 : 物品登记表()) {
		auto 物品 = 资源.load<物品定义>(行.定义路径());
		if (!物品) continue;
		_全部物品.push_back(物品);
		_按标识[行.标识] = 物品;
		for (Id 别名 : 行.别名)
			if (!别名.empty()) _按标识[别名] = 物品;
		// emplace keeps an existing entry: if two items share a path or a title, the id registered
		// first wins.
		_标识反查.emplace(物品->path(), 行.标识);
		_标识反查.emplace(trimmed(物品->title), 行.标识);
	}
	// Must come after the loop, because 获取物品 reads the table filled there.
	for (Id 标识 : 经济物品标识列表)
		if (auto 物品 = 获取物品(标识)) _经济物品.push_back(物品);
	_价格目录 = 资源.load<ShopPriceCatalogData>("objects/data/generated/shop_price_catalog");
	// An empty catalogue takes its place, so the price functions need no null check.
	if (!_价格目录) _价格目录 = make_resource<ShopPriceCatalogData>();
}

Res<物品定义> ItemDic::获取物品(Id 标识或别名) const {
	auto 找到 = _按标识.find(标识或别名);
	return 找到 == _按标识.end() ? nullptr : 找到->second;
}

Id ItemDic::获取物品标识(const 物品定义& 物品) const {
	auto 查找 = [this](Id 线索) {
		auto 找到 = 线索.empty() ? _标识反查.end() : _标识反查.find(线索);
		return 找到 == _标识反查.end() ? Id() : 找到->second;
	};
	// The title is tried only if the path is unknown, because making an Id from the title is slow.
	const Id 标识 = 查找(物品.path());
	return 标识.empty() ? 查找(Id(trimmed(物品.title))) : 标识;
}

// --- Prices

int ItemDic::获取物品价格(const 物品定义& 物品) const { return _价格目录->获取价格(获取物品标识(物品), 物品.标准价格); }

int ItemDic::获取物品购买价格(const 物品定义& 物品) const {
	return 物品.购买价格 ? *物品.购买价格 : 获取物品价格(物品);
}

int ItemDic::获取物品售出价格(const 物品定义& 物品) const {
	// The item's own sale price goes before the catalogue's. If the miracles return a price, it
	// replaces either.
	int 基础价格 = 物品.售出价格 ? *物品.售出价格 : 获取物品价格(物品);
	auto 奇迹 = singleton<奇迹栏>(*this);
	return 奇迹 ? 奇迹->获取物品动态售出价格(物品, 基础价格).value_or(基础价格) : 基础价格;
}

Id ItemDic::获取商店物品分类(Id 物品标识) const { return _价格目录->获取分类(物品标识); }
