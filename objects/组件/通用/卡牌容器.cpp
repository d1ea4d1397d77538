/*
 * Shows an item or a core on a card and turns touches into requests for its details. A press
 * chooses the card and starts a timer; the timer, or a later release, asks the backpack panel to
 * show the details with this card as their source. Closing names the same source. Separate timers
 * handle the long press and the delayed closing, and both ignore the time scale.
 */
#include "objects/组件/通用/卡牌容器.h"
#include "code/技能系统/core_data.h"
#include "code/物品/gold_resource.h"
#include "code/物品/relic_resource.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(卡牌外观)
DEFINE_FIELDS(卡牌容器, field_property<&卡牌容器::get_item_resource, &卡牌容器::set_item_resource>("item"),
              field_range("长按详情时长", 0.2, 2), field_range("长按松手关闭延迟", 0, 10),
              field_range("点击详情显示时长", 0, 10))

卡牌容器::卡牌容器() { set_pause_mode(PauseMode::AlwaysRuns); }

void 卡牌容器::ready() {
	卡牌::ready();
	became_hidden.connect(*this, [this] {
		取消按压();
		关闭详情();
	});
	刷新();
}

void 卡牌容器::set_reward_data(const Res<Resource>& 物品, int 数量) {
	// New content ends what belonged to the old: the press, the open details and the first tap. A
	// mere change of quantity keeps them.
	if (物品 != _物品) {
		取消按压();
		关闭详情();
		_等待第二次点击 = false;
	}
	_物品 = 物品;
	_数量 = std::max(数量, 1);
	if (is_ready()) 刷新();
	item_changed(bool(_物品));
}

void 卡牌容器::设置卡面简述模式(bool 启用) {
	if (std::exchange(_简述, 启用) != 启用 && is_ready()) 刷新();
}

void 卡牌容器::标价(int 锻砂) {
	锻砂栏->set_visible(锻砂 > 0);
	锻砂标签->set_text(std::to_string(锻砂));
}

// --- Content

void 卡牌容器::刷新() {
	title->set_color({});
	if (auto 核心 = _物品.as<CoreData>()) {
		auto 一级 = 核心->获取等级配置(1);
		写上(核心->显示名称, first_text({核心->简要概括, 核心->描述, 一级 ? 一级->描述 : ""}), 核心->图标);
		换上(核心外观);
	} else if (auto 物品 = _物品.as<物品定义>()) {
		写上(物品标题(*物品), 物品描述(*物品), 物品->mini_icon);
		title->set_color(标题颜色(物品->稀有度等级));
		if (auto 品质 = std::size_t(物品->稀有度等级); 品质 < 品质外观.size()) 换上(品质外观[品质]);
	} else
		写上("", "", nullptr);
}

void 卡牌容器::写上(const std::string& 标题, const std::string& 描述, const Res<Picture>& 图标) {
	title->set_text(标题);
	if (text) text->set_text(描述);
	icon->set_picture(图标);
}

void 卡牌容器::换上(const 卡牌外观& 外观) {
	卡面().set_look(外观.卡面);
	if (图标框) 图标框->set_picture(外观.图标框);
	if (图标底) 图标底->set_picture(外观.图标底);
}

std::string 卡牌容器::物品标题(const 物品定义& 物品) const {
	if (_数量 == 1) return 物品.title;
	auto 金币 = dynamic_cast<const GoldResource*>(&物品);
	// Gold shows its total: 3 times 50 coins become "金币 ×150". Other items show the quantity after
	// their title.
	return 金币 ? "金币 ×" + std::to_string(金币->获取金币数量() * _数量) : 物品.title + " ×" + std::to_string(_数量);
}

std::string 卡牌容器::物品描述(const 物品定义& 物品) const {
	auto 圣遗物 = dynamic_cast<const RelicResource*>(&物品);
	if (!显示详细文本()) return 圣遗物 ? first_text({圣遗物->获取重铸文本(), 圣遗物->获取当前等级简述()}) : 物品.text;
	auto 宿主 = 背包面板节点::查找(*tree());
	return first_text({宿主 ? 宿主->获取物品详细属性文本(_物品) : 物品.详细属性文本, 物品.text});
}

Color 卡牌容器::标题颜色(稀有度 品质) const {
	const Color 颜色[] = {白色标题颜色, 绿色标题颜色, 蓝色标题颜色, 紫色标题颜色, 金色标题颜色, 红色标题颜色};
	return 颜色[std::size_t(品质)];
}

// --- Touches

void 卡牌容器::pointer(InputEvent& event) {
	if (!event.main_button()) return;
	if (event.kind == InputEvent::Kind::Press) {
		按下();
		卡牌::pointer(event);
	} else if (event.handled()) // a list around the card has begun to scroll
		取消按压();
	else if (event.kind == InputEvent::Kind::Release)
		松开();
}

void 卡牌容器::按下() {
	// Taps on two different cards must not count as a second tap, so a press here resets the
	// sibling cards.
	for (Node* 兄弟 : parent()->children())
		if (auto 另一张 = dynamic_cast<卡牌容器*>(兄弟); 另一张 && 另一张 != this) 另一张->重置二次点击状态();
	取消按压();
	_按住 = true;
	if (_物品)
		_长按计时 = tween(*this, {.scaled = false}).wait(长按详情时长).then().call([this] {
			if (!允许显示物品详情) return;
			_已长按 = true;
			显示详情();
		});
}

void 卡牌容器::松开() {
	// A release after a long press isn't a tap, and neither is one after the press was cancelled.
	// This must be read before 取消按压 clears both flags.
	const bool 点击 = _按住 && !_已长按;
	取消按压();
	if (!点击 || !_物品 || !允许显示物品详情) return;
	auto 宿主 = 背包面板节点::查找(*tree());
	if (宿主 && 宿主->是当前物品详情来源(*this))
		关闭详情();
	else if (_等待第二次点击) {
		显示详情();
		稍后关闭详情(点击详情显示时长);
	}
	// Stays set after the second tap: the first tap prepares, the second shows the details, a
	// third closes them if they are still open, and the next shows them again.
	_等待第二次点击 = true;
}

void 卡牌容器::取消按压() {
	// Details opened by a long press stay for a moment after the finger lifts. The flag is tested
	// before it is cleared below.
	if (_已长按) 稍后关闭详情(长按松手关闭延迟);
	_按住 = _已长按 = false;
	_长按计时.stop();
}

// --- Details

void 卡牌容器::显示详情() {
	// Otherwise a closing timer from an earlier tap would close the details just shown.
	_关闭计时.stop();
	if (auto 宿主 = 背包面板节点::查找(*tree())) 宿主->显示外部物品详情(_物品, this, false, 显示详细文本());
}

void 卡牌容器::稍后关闭详情(double 延迟) {
	_关闭计时.stop();
	_关闭计时 = tween(*this, {.scaled = false}).wait(延迟).then().call([this] { 关闭详情(); });
}

void 卡牌容器::关闭详情() {
	_关闭计时.stop();
	// The card may get its content before it is in the tree, where no backpack panel can be looked
	// up.
	auto 宿主 = in_tree() ? 背包面板节点::查找(*tree()) : nullptr;
	if (宿主) 宿主->关闭指定来源物品详情(*this);
}
