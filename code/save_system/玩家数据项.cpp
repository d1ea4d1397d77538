#include "code/save_system/玩家数据项.h"
#include "engine/system/text.h"

void 补上已解锁商品(std::map<Id, std::int64_t>& 商品等级, const Value& 标识列表) {
	std::vector<std::string> 已解锁商品;
	读入(已解锁商品, 标识列表);
	for (auto& 标识 : 已解锁商品) {
		auto& 等级 = 商品等级[Id(trimmed(标识))];
		等级 = std::max<std::int64_t>(等级, 1);
	}
}

Value 写出已解锁商品(const std::map<Id, std::int64_t>& 商品等级) {
	Value::List 标识列表;
	for (auto& [标识, 等级] : 商品等级) 标识列表.push_back(标识);
	return 标识列表;
}

std::optional<std::int64_t> 整数形式(const Value& 值) {
	return 值.kind() == Value::Kind::Real ? Value(std::trunc(*值.as_real())).as_int() : 值.as_int();
}

void 读入(std::int64_t& 到, const Value& 值) { 到 = 整数形式(值).value_or(0); }
void 读入(bool& 到, const Value& 值) { 到 = 值.as_bool() && *值.as_bool(); }
void 读入(std::string& 到, const Value& 值) { 到 = 值.as_text() ? *值.as_text() : ""; }
void 读入(每日任务数据& 到, const Value& 值) { 到 = 每日任务数据::清理(值); }
void 读入(std::vector<std::string>& 到, const Value& 值) {
	if (auto 列表 = 值.as_list())
		for (auto& 元素 : *列表)
			if (auto 文本 = 元素.as_text()) 到.push_back(*文本);
}
void 读入(std::map<Id, std::int64_t>& 到, const Value& 值) {
	if (auto 字典 = 值.as_dict())
		for (auto& [键, 等级] : *字典) 到[Id(trimmed(键))] = 整数形式(等级).value_or(0);
}

Value 写出(const 每日任务数据& 从) { return 从.导出(); }
Value 写出(const std::vector<std::string>& 从) { return Value::List(从.begin(), 从.end()); }
Value 写出(const std::map<Id, std::int64_t>& 从) {
	Value::Dict 字典;
	for (auto& [键, 等级] : 从) 字典.set(键.text(), 等级);
	return 字典;
}
