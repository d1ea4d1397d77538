#include "tools/src/whole_run/automatic_player.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "objects/组件/战斗/事件选项.h"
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

DEFINE_FIELDS(AutomaticPlayer)

namespace {
bool press(const Ref<Button>& button) {
	bool can = button && button->visible_in_tree() && !button->disabled();
	if (can) button->press();
	return can;
}

// Of whoever has it.
int level(const Tree& tree, const SkillData& skill) {
	int highest = 0;
	for (主角色& hero : 全队(tree))
		if (auto caster = hero.child<SkillCaster>("SkillCaster"))
			highest = std::max(highest, caster->获取技能等级(skill.获取skill_id()));
	return highest;
}
}

void AutomaticPlayer::tap(const Control& control) {
	for (auto kind : {InputEvent::Kind::Press, InputEvent::Kind::Release}) {
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		event->touch = true;
		event->position = event->window_position = control.screen_rect().center();
		control.tree()->push_input(std::move(event));
	}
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
	if (std::exchange(_backpack_changed, false)) dress();
}

// He taps what he wants until it comes to something: buttons that are still to appear don't answer.
void AutomaticPlayer::learn() {
	if (_draft->获得按钮->visible_in_tree()) return tap(*_draft->获得按钮);
	if (!_draft->替换按钮->visible_in_tree()) return tap(*_draft->技能卡牌主容器->first<升级卡牌容器>());
	if (!_draft->替换按钮->disabled()) return tap(*_draft->替换按钮);
	auto& owned = _draft->交换面板->已有技能面板;
	tap(**std::ranges::min_element(owned, {}, [this](auto& one) { return level(*tree(), *one->get_item_resource()); }));
}

void AutomaticPlayer::take_core() {
	if (!press(_altar->选择核心按钮)) tap(*_altar->第一核心卡牌);
}

void AutomaticPlayer::choose() {
	if (_choice->继续按钮->visible_in_tree() && _choice->继续按钮->text() == "重试领取") make_room();
	if (press(_choice->继续按钮) || press(_choice->确认按钮)) return;
	std::vector<Ref<Button>> able;
	for (auto& option : _choice->选项按钮)
		if (option->visible() && !option->按钮->disabled()) able.push_back(option->按钮);
	if (!able.empty()) press(tree()->random().one_of(able));
}

void AutomaticPlayer::loot() {
	make_room();
	for (auto& button : {_chest->一键获取按钮, _chest->获得按钮})
		if (button->visible_in_tree()) return tap(*button);
	卡牌容器* rarest = nullptr;
	_chest->each([&](Node& node) {
		auto rarity = [](const 卡牌容器& card) { return card.get_item_resource().as<物品定义>()->稀有度等级; };
		auto card = dynamic_cast<卡牌容器*>(&node);
		if (!card || !card->visible_in_tree() || !card->get_item_resource()) return;
		if (!rarest || rarity(*card) > rarity(*rarest)) rarest = card;
	});
	if (rarest) tap(*rarest);
}

// One place is always free; the plainest thing is thrown away for it.
void AutomaticPlayer::make_room() {
	auto places = _backpack->普通格子();
	if (std::ranges::any_of(places, [](auto& stack) { return !stack; })) return;
	auto plainest = std::ranges::min_element(places, {}, [](auto& stack) { return stack.物品->稀有度等级; });
	_backpack->放入格子(int(plainest - places.begin()), {});
}

void AutomaticPlayer::dress() {
	for (主角色* hero : 全队(*tree()).列表())
		if (auto equipment = hero->child<EquipNode>("Equip_node"))
			for (int place = 0; place < 背包::普通格数; place++) put_on(*equipment, place);
}

Id AutomaticPlayer::slot_for(const EquipNode& equipment, const EquipmentResource& piece) {
	auto rarity = [&](Id slot) {
		auto worn = equipment.获取装备资源(slot);
		return worn ? int(worn->稀有度等级) : -1;
	};
	Id slot = piece.获取装备槽位名();
	if (slot == EquipNode::槽位名列表[4])
		slot = *std::ranges::min_element(equipment.获取圣遗物槽位名列表(), {}, rarity);
	return rarity(slot) < int(piece.稀有度等级) ? slot : Id();
}

void AutomaticPlayer::put_on(EquipNode& equipment, int place) {
	auto piece = _backpack->格子(place).物品.as<EquipmentResource>();
	if (!piece || (piece.as<RelicResource>() && 背包::是否战斗锁定(equipment))) return;
	const Id slot = slot_for(equipment, *piece);
	if (slot.empty()) return;
	auto worn = equipment.获取装备资源(slot);
	if (equipment.设置装备资源(slot, piece)) _backpack->放入格子(place, {worn});
}
