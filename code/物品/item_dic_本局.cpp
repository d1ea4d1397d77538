/*
 * Keeps the run's purchases, shop locks, drop counts and starting heroes in one record, _本局, which
 * is reset, saved and loaded as a whole. Shop limits and drop chances are computed from its counts
 * on each call. Loading first reads a snapshot into a separate record, so a refused snapshot
 * leaves the run as it was.
 */
#include "code/商店/shop_price_catalog_data.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/物品/item_dic.h"
#include "code/玩家数据/player_data.h"

// What the catalogue remembers about the present run.

namespace {
constexpr Id 锁头商品标识 = "growth_shop_lock"; // goods of the permanent shop; each level gives one lock
constexpr Id 掉落衰减物品 = "远古宝石";
constexpr double 每次掉落后的概率倍率 = 0.1;

int 查次数(const std::map<Id, int>& 次数表, Id 物品标识) {
	auto 找到 = 次数表.find(物品标识);
	return 找到 == 次数表.end() ? 0 : 找到->second;
}
}

void ItemDic::重置本局() {
	_本局 = {};
	_调试锁头上限.reset();
}

std::vector<Id> ItemDic::获取本局出战角色() const {
	// The first call that finds heroes stores them, and later calls return that list even if the
	// team has changed. While the team is empty, nothing is stored and the next call looks again.
	if (_本局.出战角色.empty())
		for (auto& 角色 : 全队(*tree())) _本局.出战角色.push_back(角色.获取存档角色标识());
	return _本局.出战角色;
}

// --- Purchases

int ItemDic::获取本局商店购买次数(Id 物品标识) const { return 查次数(_本局.商店购买次数, 物品标识); }

void ItemDic::记录商店购买成功(Id 物品标识) {
	if (!物品标识.empty()) _本局.商店购买次数[物品标识]++;
}

bool ItemDic::商店物品是否启用(Id 物品标识) const { return _价格目录->商店是否启用(物品标识); }

bool ItemDic::允许商店再次生成(Id 物品标识) const {
	int 上限 = _价格目录->获取单局购买上限(物品标识);
	// A negative limit means no limit. With a limit of 2, the item may appear after 0 or 1
	// purchases, but not after 2.
	return !物品标识.empty() && (上限 < 0 || 获取本局商店购买次数(物品标识) < 上限);
}

double ItemDic::获取商店购买权重倍率(Id 物品标识) const {
	return _价格目录->获取购买后权重倍率(物品标识, 获取本局商店购买次数(物品标识));
}

// --- Locks

int ItemDic::获取锁头上限等级() const {
	if (_调试锁头上限) return *_调试锁头上限;
	auto 玩家 = singleton<PlayerData>(*this);
	return 玩家 ? int(玩家->获取商品等级(锁头商品标识)) : 0;
}

int ItemDic::获取本局可用锁头数() const {
	// Locks in use and locks used up both count against the limit: with level 3, one used up and
	// one product locked, 1 is left. The result stays at 0 if a loaded run holds more locks than
	// the level gives.
	return std::max(获取锁头上限等级() - _本局.已消耗锁头数 - int(_本局.锁定商品列表.size()), 0);
}

bool ItemDic::尝试锁定本局商品(锁定商品 商品) {
	// A slot can hold only one lock, and an item can be locked only once.
	bool 已锁定 = std::ranges::any_of(_本局.锁定商品列表, [&](auto& 原有) {
		return 原有.slot_index == 商品.slot_index || 原有.item_id == 商品.item_id;
	});
	if (商品.item_id.empty() || 商品.slot_index < 0 || 已锁定 || 获取本局可用锁头数() <= 0) return false;
	// Keeps the values in the range that loading a checkpoint accepts.
	商品.价格 = std::max(商品.价格, 0);
	商品.折前价格 = std::max(商品.折前价格, 0);
	商品.折扣倍率 = std::clamp(商品.折扣倍率, 0.0, 1.0);
	_本局.锁定商品列表.push_back(商品);
	return true;
}

bool ItemDic::解锁本局商品(int 槽位) {
	// Removing the entry also gives the lock back, because the number of free locks is computed
	// from the size of this list.
	return std::erase_if(_本局.锁定商品列表, [=](auto& 商品) { return 商品.slot_index == 槽位; }) > 0;
}

void ItemDic::消耗本局锁头(int 槽位) {
	// Counts a lock as used up only if the slot had one. The entry leaves the list as the count
	// rises, so the number of free locks stays the same: 3 − 0 − 1 = 2 before, 3 − 1 − 0 = 2
	// after.
	if (解锁本局商品(槽位)) _本局.已消耗锁头数++;
}

void ItemDic::调试设置本局锁头数(int 数量) {
	_本局.锁定商品列表.clear();
	_本局.已消耗锁头数 = 0;
	// Replaces the level from the permanent shop until 重置本局. It isn't part of the save.
	_调试锁头上限 = std::clamp(数量, 0, 99);
}

// --- Drops

double ItemDic::应用掉落概率衰减(double 概率, Id 物品标识) const {
	// Each recorded drop divides the chance by 10: 0.5 becomes 0.05 after one drop and 0.005 after
	// two. Without drops the factor is 1.
	return std::clamp(概率, 0.0, 1.0) * std::pow(每次掉落后的概率倍率, 查次数(_本局.掉落衰减次数, 物品标识));
}

void ItemDic::记录掉落衰减(Id 物品标识) {
	if (物品标识 == 掉落衰减物品) _本局.掉落衰减次数[物品标识]++;
}

// --- Saves

Value ItemDic::导出本局存档() const {
	auto 次数 = [](const std::map<Id, int>& 次数表) {
		Value::Dict 段;
		for (auto& [标识, 数量] : 次数表) 段.set(标识.text(), 数量);
		return 段;
	};
	// Goes through the getter, so that the heroes are saved even if nothing has asked for them
	// before.
	auto 出战角色 = 获取本局出战角色();
	Value::List 锁定;
	for (auto& 商品 : _本局.锁定商品列表)
		锁定.push_back(Value::Dict{{"item_id", 商品.item_id},
		                           {"slot_index", 商品.slot_index},
		                           {"价格", 商品.价格},
		                           {"折前价格", 商品.折前价格},
		                           {"折扣倍率", 商品.折扣倍率}});
	return Value::Dict{{"shop_purchase_counts", 次数(_本局.商店购买次数)},
	                   {"deployment_character_ids", Value::List(出战角色.begin(), 出战角色.end())},
	                   {"drop_decay_counts", 次数(_本局.掉落衰减次数)},
	                   {"locked_shop_products", std::move(锁定)},
	                   {"consumed_lockheads", _本局.已消耗锁头数}};
}

namespace {
// A count or a price; −1 if it is missing or invalid.
int 读数(const Value& 段, std::string_view 键) {
	auto 数 = 读取整数(段, 键, -1);
	// The range is checked before the conversion, so the value fits into an int.
	return 数 && *数 >= 0 && *数 <= 999'999'999 ? int(*数) : -1;
}

bool 读次数(const Value& 段, std::map<Id, int>& 到) {
	for (auto& [标识, 次数] : *段.as_dict()) {
		// An invalid count is stored before it is refused. The caller must therefore discard the
		// whole map when the result is false.
		到[Id(标识)] = 读数(段, 标识);
		if (标识.empty() || 到[Id(标识)] < 0) return false;
	}
	return true;
}
}

操作结果 ItemDic::读出(const Value& 快照, 本局记录& 到) const {
	if (快照.is_null()) return {}; // the run was saved by a version without a catalogue
	if (auto& 出战 = 快照["deployment_character_ids"]; !出战.is_null()) {
		if (!出战.as_list()) return 失败("invalid_deployment_ids");
		for (auto& 标识 : *出战.as_list()) {
			if (!标识.as_text() || 标识.as_text()->empty()) return 失败("invalid_deployment_id");
			到.出战角色.push_back(Id(*标识.as_text()));
		}
	}
	static const Value 空表 = Value::Dict(), 空列表 = Value::List();
	// A missing section counts as empty, but one of the wrong type is an error. The defaults are
	// static because the lambda returns a reference to them.
	auto 段 = [&](const char* 键, const Value& 缺省) -> const Value& { return 快照[键].is_null() ? 缺省 : 快照[键]; };

	auto& 购买 = 段("shop_purchase_counts", 空表);
	if (!购买.as_dict()) return 失败("invalid_shop_purchase_counts");
	if (!读次数(购买, 到.商店购买次数)) return 失败("invalid_shop_purchase_entry");
	auto& 衰减 = 段("drop_decay_counts", 空表);
	if (!衰减.as_dict()) return 失败("invalid_drop_decay_counts");
	if (!读次数(衰减, 到.掉落衰减次数)) return 失败("invalid_drop_decay_entry");

	auto& 锁定 = 段("locked_shop_products", 空列表);
	if (!锁定.as_list()) return 失败("invalid_locked_shop_products");
	for (auto& 条目 : *锁定.as_list()) {
		锁定商品 商品{.item_id = Id(条目.get("item_id", "")),
		              .slot_index = 读数(条目, "slot_index"),
		              .价格 = 读数(条目, "价格"),
		              .折前价格 = 读数(条目, "折前价格"),
		              .折扣倍率 = std::clamp(条目.get("折扣倍率", 1.0), 0.0, 1.0)};
		if (商品.item_id.empty() || 商品.slot_index < 0 || 商品.价格 < 0 || 商品.折前价格 < 0)
			return 失败("invalid_locked_shop_product");
		到.锁定商品列表.push_back(商品);
	}
	到.已消耗锁头数 = 读数(快照, "consumed_lockheads");
	return 到.已消耗锁头数 < 0 ? 失败("invalid_consumed_lockheads") : 操作结果();
}

操作结果 ItemDic::验证本局存档(const Value& 快照) const {
	// Uses the same reader as the import, so both accept exactly the same snapshots.
	本局记录 不用;
	return 读出(快照, 不用);
}

操作结果 ItemDic::导入本局存档(const Value& 快照) {
	本局记录 新的;
	if (auto 结果 = 读出(快照, 新的); !结果) return 结果;
	// A snapshot without heroes keeps the present ones. This must happen before _本局 is replaced.
	if (新的.出战角色.empty()) 新的.出战角色 = std::move(_本局.出战角色);
	_本局 = std::move(新的);
	return {};
}
