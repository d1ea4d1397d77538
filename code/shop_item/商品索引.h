#pragma once
#include "code/shop_item/shop_item.h"

// The goods that the permanent shop sells, to be found by their id, skill or hero. Goods with a mistake in their data,
// or with the id of earlier goods, are logged and left out.
class 商品索引 {
public:
	void 建立(const std::vector<Res<ShopItem>>& 目录);

	const std::vector<Res<ShopItem>>& 全部() const { return _全部; } // in the order of the catalogue
	// Each returns null if there are no such goods.
	Res<ShopItem> 获取商品(Id 商品标识) const { return 查找(_按标识, 商品标识); }
	Res<ShopItem> 获取技能商品(Id 技能标识) const { return 查找(_按技能, 技能标识); }
	Res<ShopItem> 获取角色商品(Id 角色标识) const { return 查找(_按角色, 角色标识); }

private:
	using 索引 = std::unordered_map<Id, Res<ShopItem>>;
	static Res<ShopItem> 查找(const 索引& 索引, Id 标识);
	bool 登记(const Res<ShopItem>& 商品);

	std::vector<Res<ShopItem>> _全部;
	索引 _按标识, _按技能, _按角色;
};
