#include "objects/组件/背包/选中格子.h"
#include "code/audio/sound_manager.h"
#include "code/物品/背包.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/通用/scroll_container_滑动块.h"

DEFINE_FIELDS(选中格子)

namespace {
constexpr Id 组名 = "选中格子";
constexpr int 最上层 = 100;
constexpr double 原处不透明度 = 0.5;
constexpr double 提起缩放 = 1.15, 提起时间 = 0.15; // the dragged item is enlarged, so that the finger doesn't hide it

// Removes a dropped item from its source. If the source refuses, the target gives the item back.
bool 结清(拖拽来源& 来源, 物品格子& 格子, 投放目标& 目标, const 投放物& 物, const 投放结果& 结果) {
	if (来源.交出(格子, 物, 结果)) return true;
	目标.撤销接收(物, 结果);
	return false;
}
}

void 拖拽来源::自行放下(物品格子& 格子, const 投放物& 物) {
	Tree& 树 = *格子.tree();
	const int 从 = 获取格号(格子), 到 = 查找格号(树, 物.位置);
	if (从 >= 0 && 到 >= 0) 背包::查找(树)->尝试交换背包格子(从, 到);
}

int 拖拽来源::查找格号(Tree& 树, Vec2 屏幕位置) {
	for (Control* 控件 : 树.layout().pointer().controls_at(屏幕位置)) {
		auto 格子 = dynamic_cast<物品格子*>(控件);
		auto 来源 = 格子 ? 格子->ancestor<拖拽来源>() : nullptr;
		if (int 格号 = 来源 ? 来源->获取格号(*格子) : -1; 格号 >= 0) return 格号;
	}
	return -1;
}

选中格子::选中格子() {
	z = 最上层;
	set_visible(false);
}

选中格子* 选中格子::查找(const Tree& 树) { return dynamic_cast<选中格子*>(树.first_in_group(组名)); }

void 选中格子::enter() { join_group(组名); }

void 选中格子::ready() {
	became_hidden.connect(*this, &选中格子::放弃拖拽); // this node is hidden together with the whole backpack
}

// --- Following the finger

void 选中格子::input(InputEvent& event) {
	if (!event.pointer() || !event.main_button()) return;
	const int 哪根 = event.touch ? event.finger : -1;
	const bool 携带 = 正在拖拽() && 哪根 == _携带手指;
	if (event.kind == InputEvent::Kind::Press) {
		if (携带) 收起(); // the finger that carries the item presses again: its release wasn't reported
		_手指[哪根] = {event.position, event.position};
	}
	auto 按着 = _手指.find(哪根);
	if (按着 == _手指.end()) return;
	按着->second.位置 = event.position;
	if (携带 && event.kind == InputEvent::Kind::Move) 移动();
	if (event.kind != InputEvent::Kind::Release) return;
	if (携带) event.handled() ? 收起() : 放下();
	_手指.erase(哪根);
}

void 选中格子::移动() {
	Vec2 指针 = _手指[_携带手指].位置;
	Vec2 到 = position() + from_screen(指针);
	set_position({std::round(到.x), std::round(到.y)});
	if (_列表) _列表->更新物品拖拽底部自动滚动(指针);
}

// --- From the lift to the drop

void 选中格子::开始拖拽(拖拽来源& 来源, 物品格子& 格子) {
	if (正在拖拽()) 放下();
	const Rect 范围 = 格子.screen_rect().grown(格子.reach());
	auto 按着 = std::ranges::find_if(_手指, [&](auto& 项) { return 范围.contains(项.second.起点); });
	auto 物 = 来源.获取投放物(格子);
	if (按着 == _手指.end() || !物.内容) return;
	if (auto 主节点 = 背包面板节点::查找(*tree())) 主节点->关闭物品详情面板();
	_携带手指 = 按着->first;
	_来源 = 来源;
	_格子 = 格子;
	_物品 = 物.内容.物品;

	auto& 预览 = static_cast<物品格子&>(add(格子.copy()));
	预览.设置物品堆叠(_物品);
	预览.设置选中(false);
	预览.pointer_mode = PointerMode::Ignore;
	预览.set_anchor(Anchor::Center);
	预览.set_place({{}, 格子.size()});
	tween(*this, {.scaled = false})
	    .to(预览, "scale", Vec2{1, 1} * 提起缩放, 提起时间)
	    .from(Vec2{1, 1})
	    .ease(Ease::BackOut);
	_预览 = 预览;
	格子.set_slot_alpha(原处不透明度);
	set_visible(true);

	_列表 = nullptr;
	for (Node* 上级 = 格子.parent(); 上级 && !_列表; 上级 = 上级->parent()) {
		auto 列表 = dynamic_cast<scroll_container_滑动块*>(上级);
		if (列表 && 列表->是否启用物品拖拽底部自动滚动()) _列表 = 列表;
	}
	if (_列表) _列表->开始物品拖拽底部自动滚动(按着->second.位置);
	移动();
}

void 选中格子::放弃拖拽() {
	if (正在拖拽()) 收起();
}

void 选中格子::收起() {
	if (_列表) _列表->结束物品拖拽底部自动滚动();
	if (_格子) {
		_格子->set_slot_alpha(1);
		_格子->cancel_press_state();
	}
	if (_预览) _预览->free_later();
	_物品 = nullptr;
	set_visible(false);
}

void 选中格子::放下() {
	const auto 物品 = _物品;
	收起();
	if (!_来源 || !_格子) return;
	auto 物 = _来源->获取投放物(*_格子);
	// The cell may hold another item by now, since the dragged one may have been sorted away or used up.
	if (物.内容.物品 != 物品) return;
	播放按钮音效(*this);
	物.位置 = _手指[_携带手指].位置;
	for (Id 组 : _来源->投放次序()) {
		auto 目标 = 投放目标::查找(*tree(), 组, 物);
		auto 结果 = 目标 ? 目标->尝试接收(物) : 失败<投放结果>("not_accepted");
		if (!结果) continue;
		bool 成交 = 结清(*_来源, *_格子, *目标, 物, 结果);
		auto 主节点 = 背包面板节点::查找(*tree());
		if (成交 && 结果.展示换回 && 主节点) 主节点->显示外部物品详情(结果.换回.物品, nullptr, true);
		return;
	}
	_来源->自行放下(*_格子, 物);
}

bool 选中格子::快速投放(拖拽来源& 来源, 物品格子& 格子, Id 投放组) {
	auto 物 = 来源.获取投放物(格子);
	if (!物.内容) return false;
	物.内容.数量 = 1;
	auto 目标 = 投放目标::查找(*格子.tree(), 投放组, 物, false);
	auto 结果 = 目标 ? 目标->尝试快速接收(物) : 失败<投放结果>("not_accepted");
	return 结果 && 结清(来源, 格子, *目标, 物, 结果);
}
