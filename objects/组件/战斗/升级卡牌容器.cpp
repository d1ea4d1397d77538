#include "objects/组件/战斗/升级卡牌容器.h"
#include "code/核心/数值文本.h"
#include "engine/ui/boxes.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(升级卡牌外观)
DEFINE_FIELDS(升级卡牌容器)

void 升级卡牌容器::ready() {
	卡牌::ready();
	_默认图标 = icon->picture();
	刷新内容();
}

void 升级卡牌容器::set_offer_data(std::optional<SkillOfferData> offer) {
	_选项 = std::move(offer);
	刷新内容();
	item_changed(_选项.has_value());
}

// --- Content

void 升级卡牌容器::刷新内容() {
	title->set_text(_选项 ? _选项->显示标题 : 空标题);
	text->set_text(描述文本());
	auto 图标 = _选项 ? _选项->显示图标 : nullptr;
	if (!图标 && 无技能图标时使用默认图标) 图标 = _默认图标;
	icon->set_picture(图标);
	技能等级标签->set_text(等级文本());
	字牌->set_visible(_选项.has_value());
	if (!_选项) return;
	const Id 类型 = 类型文本();
	type_label->set_text(类型.str());
	auto 找到 = 各类外观.find(类型);
	if (找到 == 各类外观.end()) return;
	auto& 外观 = 找到->second;
	卡面().set_look(外观.卡面);
	字牌->set_look(外观.字牌);
	图标框->set_picture(外观.图标框);
	技能等级标签->set_color(外观.颜色);
}

Id 升级卡牌容器::类型文本() const {
	switch (_选项->选项类型) {
	case OfferType::技能升级: return "升级";
	case OfferType::技能进阶:
	case OfferType::技能分支: return "进阶";
	case OfferType::新技能: break;
	}
	return enum_names(SkillType())[std::size_t(_选项->技能数据->技能类型)].name;
}

std::string 升级卡牌容器::等级文本() const {
	if (!_选项) return {};
	if (_选项->选项类型 == OfferType::技能进阶 || _选项->选项类型 == OfferType::技能分支) return "Level Max";
	return "Level " + 罗马数字(_选项->目标等级);
}

std::string 升级卡牌容器::描述文本() const {
	if (!_选项) return 空描述;
	std::string 文本 = _选项->显示描述;
	const double 精力 = _选项->技能数据->获取精力消耗(_选项->目标等级);
	if (显示精力消耗 && _选项->选项类型 != OfferType::技能升级 && 精力 > 0)
		文本 += (文本.empty() ? "精力 " : "\n精力 ") + 数值文本(精力);
	return 文本.empty() ? 空描述 : 文本;
}
