#include "objects/组件/背包/动作栏.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "objects/组件/背包/物品格子.h"

DEFINE_FIELDS(动作栏, field_range("弹出时间", 0.01, 0.3), field_range("收回时间", 0.01, 0.3),
              field_range("屏幕边距", 0, 32))

namespace {
constexpr Vec2 格子偏移{10, 4}; // distance of the bar: x from the cell's middle, y from the cell's edge
constexpr double 弹出峰值 = 1.05, 起始缩放 = 0.08;
constexpr double 回弹时间 = 0.08; // seconds
constexpr int 并排至多 = 3;
}

void 动作栏::ready() {
	set_anchor(Anchor::TopLeft);
	became_hidden.connect(*this, [this] { 收回(true); });
	收回(true);
}

// --- Buttons

void 动作栏::添加动作(Id 按钮名, std::function<bool()> 可用, std::function<void()> 执行, std::function<bool()> 合适) {
	auto 按钮 = dynamic_cast<Button*>(first(按钮名));
	if (!按钮) return;
	按钮->pressed.connect(*this, [this, 执行 = std::move(执行)] {
		if (当前格子()) 执行();
	});
	_动作.push_back({按钮, std::move(可用), std::move(合适)});
}

void 动作栏::添加角色动作(std::initializer_list<Id> 按钮名, const std::string& 文字, std::function<bool(主角色&)> 可用,
                          std::function<void(主角色&)> 执行, std::function<bool(主角色&)> 合适) {
	for (std::size_t 位 = 0; Id 名 : 按钮名) {
		auto 对他可用 = [=, this] {
			auto 谁 = 位 < _英雄.size() ? _英雄[位].alive() : nullptr;
			if (!谁 || !可用(*谁)) return false;
			auto& 按钮 = dynamic_cast<Button&>(*first(名));
			const std::string 新的 = 文字 + 名称(*谁);
			if (新的 != 按钮.text()) 按钮.meaning_changed();
			按钮.set_text(新的);
			return true;
		};
		auto 对他执行 = [=, this] {
			if (auto 谁 = _英雄[位].alive()) 执行(*谁);
		};
		添加动作(名, 对他可用, 对他执行, [=, this] { return !合适 || 合适(*_英雄[位]); });
		位++;
	}
}

const std::string& 动作栏::名称(主角色& 角色) const {
	static const std::string 无名 = "角色";
	for (auto& 定义 : 角色定义列表)
		if (定义->稳定ID == 角色.获取存档角色标识() && !定义->显示名称.empty()) return 定义->显示名称;
	return 无名;
}

void 动作栏::刷新() {
	_英雄.clear();
	for (auto& 英雄 : 在场英雄(*tree())) _英雄.emplace_back(英雄);
	bool 已有首选 = false;
	for (auto& 动作 : _动作) {
		bool 可用 = 动作.可用();
		if (可用 != 动作.按钮->visible()) meaning_changed(); // the buttons move: ignore a tap meant for the old places
		动作.按钮->set_visible(可用);
		if (!可用 || (动作.按钮->look() && 动作.按钮->look() != 首选外观)) continue;
		const bool 首选 = !已有首选 && (!动作.合适 || 动作.合适());
		动作.按钮->set_look(首选 ? 首选外观 : nullptr);
		已有首选 |= 首选;
	}
	// The rows stand side by side while there are at most 并排至多 buttons.
	const auto 可见 = [](Node* 按钮) { return dynamic_cast<Control&>(*按钮).visible(); };
	std::ptrdiff_t 数量 = 0;
	for (Node* 行 : child("行")->children()) {
		const auto 此行 = std::ranges::count_if(行->children(), 可见);
		dynamic_cast<Control&>(*行).set_visible(此行 > 0);
		数量 += 此行;
	}
	child<Grid>("行")->set_columns(数量 > 并排至多 ? 1 : 2);
	放置();
}

// --- Opening and closing

void 动作栏::弹出(物品格子& 格子, const Node& 格子主人) {
	收回(true);
	_格子 = 格子;
	_格子主人 = 格子主人;
	刷新();
	set_scale(Vec2{1, 1} * 起始缩放);
	tint.a = 0;
	set_visible(true);
	_动画 = tween(*this, {.scaled = false})
	            .to("scale", Vec2{1, 1} * 弹出峰值, 弹出时间)
	            .ease(Ease::BackOut)
	            .to("tint.a", 1, 弹出时间)
	            .ease(Ease::SineOut)
	            .then()
	            .to("scale", Vec2{1, 1}, 回弹时间)
	            .ease(Ease::SineOut);
}

void 动作栏::放置() {
	if (!当前格子()) return;
	const Rect 格 = 当前格子()->screen_rect();
	const Vec2 大小 = least_size(), 最远 = tree()->view_size() - 大小 - Vec2{屏幕边距, 屏幕边距};
	const double 上方 = 格.position.y - 格子偏移.y - 大小.y, 下方 = 格.end().y + 格子偏移.y;
	const bool 在上方 = 首选上方 ? 上方 >= 屏幕边距 : 下方 > 最远.y;
	auto 移入 = [this](double 处, double 最远处) { return std::round(std::max(std::min(处, 最远处), 屏幕边距)); };
	set_pivot({0, 在上方 ? 1.0 : 0.0}); // the bar grows out of the cell
	set_position(ancestor<CanvasNode>()->from_screen(
	    {移入(格.center().x + 格子偏移.x, 最远.x), 移入(在上方 ? 上方 : 下方, 最远.y)}));
}

void 动作栏::收回(bool 立即) {
	const bool 已收回 = !std::exchange(_格子, nullptr);
	if (!立即 && 已收回) return;
	_动画.stop();
	if (立即) {
		set_visible(false);
		return;
	}
	_动画 = tween(*this, {.scaled = false})
	            .ease(Ease::QuadIn)
	            .to("scale", Vec2{1, 1} * 起始缩放, 收回时间)
	            .to("tint.a", 0, 收回时间)
	            .then()
	            .call([this] { set_visible(false); });
}

void 动作栏::input(InputEvent& event) {
	if (event.kind != InputEvent::Kind::Press || !event.main_button() || !当前格子()) return;
	auto 按中 = tree()->layout().pointer().controls_at(event.position);
	auto 属于 = [&](const Node* 谁) { return 谁 && !按中.empty() && (谁 == 按中[0] || 谁->is_ancestor_of(*按中[0])); };
	const bool 同主格子 = 属于(_格子主人.alive()) && dynamic_cast<物品格子*>(按中[0]);
	if (!属于(this) && !同主格子) 收回();
}
