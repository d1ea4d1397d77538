#include "tools/src/whole_run/automatic_drinker.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/背包.h"
#include "engine/ui/button.h"
#include "objects/组件/背包/动作栏.h"
#include "objects/组件/背包/快捷栏.h"
#include "objects/组件/背包/物品格子.h"
#include "tools/src/whole_run/automatic_player.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticDrinker)

static constexpr int steps_between_looks = 12;

void AutomaticDrinker::fixed(double) {
	if (tree()->fixed_number() % steps_between_looks) return;
	auto battle = tree()->current_scene();
	if (!_bar && battle && (_bar = battle->first<快捷栏>())) _question = _bar->parent()->child<动作栏>("外部选择栏");
	if (!_bar || !_bar->visible_in_tree() || answer()) return;
	_who = nullptr;
	_bar->each([this](Node& node) {
		auto potion = dynamic_cast<物品格子*>(&node);
		if (_who || !potion || !potion->获取内容()) return;
		_who = thirsty(potion->获取内容());
		if (_who) AutomaticPlayer::tap(*potion);
	});
	if (!_who) put_within_reach();
}

void AutomaticDrinker::put_within_reach() {
	auto& backpack = *背包::查找(*tree());
	for (auto& stack : backpack.普通格子())
		if (thirsty(stack) && !backpack.快捷.是否已引用物品(*stack.物品))
			return void(backpack.快捷.尝试替换背包引用(0, stack.物品));
}

主角色* AutomaticDrinker::thirsty(const 物品堆& potion) const {
	auto drink = potion.物品.as<ConsumableResource>();
	for (主角色& hero : 在场英雄(*tree()))
		if (drink && singleton<Taste>(*this)->drinks(*drink, hero) && drink->可以对角色使用(hero)) return &hero;
	return nullptr;
}

bool AutomaticDrinker::answer() {
	if (!_question || !_question->当前格子()) return false;
	auto heroes = 在场英雄(*tree()).列表();
	const auto place = std::ranges::find(heroes, _who.get()) - heroes.begin();
	_who = nullptr;
	const std::string wanted = "外部使用于角色" + std::to_string(place + 1) + "按钮";
	_question->each([&](Node& node) {
		auto button = dynamic_cast<Button*>(&node);
		if (button && node.name() == Id(wanted) && button->visible_in_tree()) button->press();
	});
	_question->收回();
	return true;
}
