#include "code/shop_item/商品索引.h"
#include "engine/system/log.h"

void 商品索引::建立(const std::vector<Res<ShopItem>>& 目录) {
	*this = {};
	for (auto& 商品 : 目录)
		if (!商品)
			log_warning("[PlayerData] 商品目录中存在空商品。");
		else if (登记(商品))
			_全部.push_back(商品);
}

bool 商品索引::登记(const Res<ShopItem>& 商品) {
	Id 标识 = 商品->商品标识, 技能 = 商品->获取目标技能标识(), 角色 = 商品->获取目标角色标识();
	if (auto 错误 = 商品->获取配置错误(); !错误.empty())
		return log_error("[PlayerData] 商品配置无效：%s（%s）", 标识.c_str(), 错误.c_str()), false;
	if (_按标识.contains(标识)) return log_error("[PlayerData] 商品标识重复：%s", 标识.c_str()), false;
	if (商品->商品类型 == 商品种类::技能解锁 && !_按技能.emplace(技能, 商品).second)
		return log_error("[PlayerData] 同一技能被多个商品解锁：%s", 技能.c_str()), false;
	if (商品->商品类型 == 商品种类::伙伴解锁 && !_按角色.emplace(角色, 商品).second)
		return log_error("[PlayerData] 同一角色被多个商品解锁：%s", 角色.c_str()), false;
	_按标识.emplace(标识, 商品);
	return true;
}

Res<ShopItem> 商品索引::查找(const 索引& 索引, Id 标识) {
	auto 找到 = 索引.find(标识);
	return 找到 == 索引.end() ? nullptr : 找到->second;
}
