#include "code/物品/快捷引用.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/背包.h"

bool 快捷引用::可引用(const 物品定义& 物品) {
	auto 道具 = dynamic_cast<const ItemResource*>(&物品);
	return 道具 && (dynamic_cast<const ConsumableResource*>(道具) || 道具->可以直接使用());
}

int 快捷引用::获取格子序号(const 物品定义& 物品) const {
	auto 找到 = std::ranges::find(_引用, &物品, &Res<物品定义>::get);
	return 找到 == _引用.end() ? -1 : int(找到 - _引用.begin());
}

bool 快捷引用::是否已满() const {
	return std::ranges::all_of(_引用, [](auto& 物品) { return bool(物品); });
}

bool 快捷引用::占用空格(const Res<物品定义>& 物品) {
	auto 空格 = std::ranges::find(_引用, Res<物品定义>());
	if (空格 == _引用.end()) return false;
	*空格 = 物品;
	return true;
}

bool 快捷引用::尝试接收背包引用(const Res<物品定义>& 物品) {
	if (!物品 || !可引用(*物品) || _包.获取物品总数量(*物品) == 0) return false;
	if (是否已引用物品(*物品)) return true;
	if (!占用空格(物品)) return false;
	_包.物品变化();
	return true;
}

bool 快捷引用::尝试替换背包引用(int 格号, const Res<物品定义>& 物品) {
	if (!物品 || !可引用(*物品) || 格号 < 0 || 格号 >= 格数) return false;
	_引用[std::size_t(格号)] = 物品;
	整理();
	_包.物品变化();
	return true;
}

bool 快捷引用::尝试移出背包引用(const 物品定义& 物品) {
	int 格号 = 获取格子序号(物品);
	if (格号 < 0) return false;
	_引用[std::size_t(格号)] = nullptr;
	整理();
	_包.物品变化();
	return true;
}

void 快捷引用::整理() {
	引用表 留下;
	auto 末尾 = 留下.begin();
	for (auto& 物品 : _引用)
		if (物品 && _包.获取物品总数量(*物品) > 0 && std::ranges::find(留下, 物品) == 留下.end()) *末尾++ = 物品;
	_引用 = std::move(留下);
}

void 快捷引用::补充() {
	bool 有变化 = false;
	for (auto& 空格 : _引用) {
		if (空格) continue;
		for (auto& 堆 : _包.普通格子())
			if (堆.物品.as<ConsumableResource>() && !是否已引用物品(*堆.物品) &&
			    (!空格 || 堆.物品->稀有度等级 > 空格->稀有度等级))
				空格 = 堆.物品;
		有变化 |= bool(空格);
	}
	if (有变化) _包.物品变化();
}

void 快捷引用::自动放入(const Res<物品定义>& 物品) {
	if (物品.as<ConsumableResource>() && !是否已引用物品(*物品)) 占用空格(物品);
}

// --- Saves

Value 快捷引用::导出() const {
	Value::List 列表;
	for (auto& 物品 : _引用) 列表.push_back(_包.导出物品({物品, 物品 ? _包.获取物品总数量(*物品) : 0}));
	return 列表;
}

操作结果 快捷引用::读出(const Value& 背包段, 引用表& 到) const {
	auto& 段 = 背包段["quickbar_slots"];
	auto 列表 = 段.as_list();
	if (!列表) return 失败("quickbar_slots_not_array");
	if (列表->size() != 格数) return 失败("quickbar_slot_count_mismatch");
	for (std::size_t i = 0; i < 格数; i++) {
		auto 条目 = (*列表)[i].as_dict();
		if (!条目 || 条目->empty()) continue;
		到[i] = _包.查找存档物品((*列表)[i]);
		if (!到[i]) return 失败("missing_item_resource");
		if (!可引用(*到[i])) return 失败("unusable_item_in_quickbar");
		if (读取整数((*列表)[i], "quantity", 1).value_or(0) <= 0) return 失败("invalid_item_quantity");
	}
	return {};
}

操作结果 快捷引用::验证(const Value& 背包段) const {
	if (背包段["quickbar_slots"].is_null()) return {};
	引用表 不用;
	return 读出(背包段, 不用);
}

void 快捷引用::导入(const Value& 背包段) {
	if (引用表 新的; 读出(背包段, 新的)) _引用 = std::move(新的);
}
