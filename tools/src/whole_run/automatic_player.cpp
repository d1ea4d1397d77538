#include "tools/src/whole_run/automatic_player.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/core_data.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "objects/组件/战斗/事件选项.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/升级卡牌容器.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/战斗/技能交换面板.h"
#include "objects/组件/战斗/技能交换面板项.h"
#include "objects/组件/战斗/整顿面板.h"
#include "objects/组件/战斗/核心选择界面.h"
#include "objects/组件/战斗/获取技能界面.h"
#include "objects/组件/战斗/通用事件界面.h"
#include "objects/组件/通用/卡牌容器.h"
#include "tools/src/whole_run/automatic_caster.h"
#include "tools/src/whole_run/automatic_drinker.h"
#include "tools/src/whole_run/automatic_smith.h"
#include "tools/src/whole_run/automatic_trader.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticPlayer)

namespace {
bool press(const Ref<Button>& button) {
	bool can = button && button->visible_in_tree() && !button->disabled();
	if (can) button->press();
	return can;
}

// The visible T below this node that is worth most; null where there is none.
template <class T, class Worth> T* best(Node& below, Worth worth) {
	T* found = nullptr;
	below.each([&](Node& node) {
		auto one = dynamic_cast<T*>(&node);
		if (one && one->visible_in_tree() && (!found || worth(*one) > worth(*found))) found = one;
	});
	return found;
}
}

const Taste& AutomaticPlayer::taste() const { return *singleton<Taste>(*this); }

void AutomaticPlayer::tap(const Control& control) {
	for (auto kind : {InputEvent::Kind::Press, InputEvent::Kind::Release}) {
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		event->touch = true;
		event->position = event->window_position = control.screen_rect().center();
		control.tree()->push_input(std::move(event));
	}
}

void AutomaticPlayer::enter() {
	make_child<AutomaticTrader>("买卖");
	make_child<AutomaticSmith>("锻造");
	make_child<AutomaticDrinker>("喝药");
	make_child<AutomaticCaster>("施法");
}

void AutomaticPlayer::frame(double) {
	Node* battle = tree()->current_scene();
	if (!battle) return;
	if (!_revive) _revive = battle->first<复活面板>();
	if (!_camp) _camp = battle->first<整顿面板>();
	if (!_altar) _altar = battle->first<核心选择界面>();
	if (!_choice) _choice = battle->first<通用事件界面>();
	if (!_chest) _chest = battle->first<宝箱开启界面>();
	if (!_draft) _draft = battle->first<获取技能界面>();
	if (_draft && _draft->visible()) learn();
	if (_altar && _altar->visible()) take_core();
	if (_revive) press(_revive->免费复活按钮) || press(_revive->放弃按钮);
	if (_camp) press(_camp->休息按钮) && press(_camp->出发按钮);
	if (_choice && _choice->visible()) choose();
	if (!_backpack && (_backpack = 背包::查找(*tree())))
		_backpack->物品变化.connect(*this, [this] { _backpack_changed = true; });
	if (_chest && _chest->visible()) loot();
	if (_backpack && !背包::是否战斗锁定(*this) && std::exchange(_backpack_changed, false)) dress();
}

// Call in every frame while the panel is open. A tap on a button that has not appeared yet does nothing, so the tap is
// repeated in the next frame.
void AutomaticPlayer::learn() {
	if (_draft->获得按钮->visible_in_tree()) return tap(*_draft->获得按钮);
	auto hero = _draft->学习者();
	if (!hero) return;
	if (!_draft->替换按钮->visible_in_tree()) {
		auto worth = [&](auto& card) {
			return card.get_offer_data() ? taste().worth(*card.get_offer_data(), *hero) : -1;
		};
		auto card = best<升级卡牌容器>(*_draft->技能卡牌主容器, worth);
		if (!card || !card->get_offer_data()) return;
		// A refresh is given back when there are no other skills to offer.
		const auto left = _draft->刷新->剩余次数();
		const bool others = left > 0 && taste().refreshes(*card->get_offer_data(), *hero);
		if (!others || !press(_draft->刷新->刷新按钮) || _draft->刷新->剩余次数() == left) tap(*card);
		return;
	}
	if (!_draft->替换按钮->disabled()) return tap(*_draft->替换按钮);
	auto& owned = _draft->交换面板->已有技能面板;
	tap(**std::ranges::min_element(owned, {},
	                               [&](auto& one) { return taste().worth(*one->get_item_resource(), *hero); }));
}

void AutomaticPlayer::take_core() {
	if (press(_altar->选择核心按钮)) return;
	auto worth = [&](auto& card) {
		auto core = card.get_item_resource().template as<CoreData>();
		return core ? taste().worth(*core) : -1;
	};
	if (auto card = best<卡牌容器>(*_altar->卡牌主容器, worth)) tap(*card);
}

void AutomaticPlayer::choose() {
	if (_choice->继续按钮->visible_in_tree() && _choice->继续按钮->text() == "重试领取") make_room();
	if (press(_choice->继续按钮) || press(_choice->确认按钮)) return;
	std::vector<事件选项*> able;
	for (auto& option : _choice->选项按钮)
		if (option->visible() && !option->按钮->disabled()) able.push_back(option.get());
	if (!able.empty()) press(taste().choose(able).按钮);
}

void AutomaticPlayer::loot() {
	make_room();
	for (auto& button : {_chest->一键获取按钮, _chest->获得按钮})
		if (button->visible_in_tree()) return tap(*button);
	auto worth = [this](auto& card) {
		auto item = card.get_item_resource().template as<物品定义>();
		return item ? taste().find(*item) : -1;
	};
	if (auto card = best<卡牌容器>(*_chest, worth)) tap(*card);
}

// Keeps one place of the backpack free: if it is full, the plainest thing is thrown away.
void AutomaticPlayer::make_room() {
	auto places = _backpack->普通格子();
	if (std::ranges::any_of(places, [](auto& stack) { return !stack; })) return;
	auto plainest = std::ranges::min_element(places, {}, [](auto& stack) { return stack.物品->稀有度等级; });
	_backpack->放入格子(int(plainest - places.begin()), {});
}

void AutomaticPlayer::dress() {
	for (int place = 0; place < 背包::普通格数; place++) {
		for (主角色* hero : 全队(*tree()).列表())
			if (auto equipment = hero->child<EquipNode>("Equip_node")) put_on(*equipment, place);
		put_into_bar(place);
	}
}

void AutomaticPlayer::put_on(EquipNode& equipment, int place) {
	auto piece = _backpack->格子(place).物品.as<EquipmentResource>();
	if (!piece) return;
	const Id slot = taste().slot_for(equipment, *piece);
	if (slot.empty()) return;
	auto worn = equipment.获取装备资源(slot);
	if (equipment.设置装备资源(slot, piece)) _backpack->放入格子(place, {worn});
}

void AutomaticPlayer::put_into_bar(int place) {
	auto& item = _backpack->格子(place).物品;
	const int better = item && item->是否为奇迹物 ? taste().miracle_place_for(*item) : -1;
	if (better >= 0) _backpack->尝试交换背包格子(place, better);
}
