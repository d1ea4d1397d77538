/*
 * Loads the items under one resource folder to check that each non-relic can be shown and that a
 * weapon's text agrees with its scene, then swaps helmets on a warrior to see his own cap hide and
 * return.
 */
#include "code/武器/武器.h"
#include "code/物品/equip_node.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "tests/kit.h"

// A weapon's damage is written in two places: in its text for the player, and in the scene that the hero holds.
TEST(Worn, every_piece_is_seen_and_weapons_deal_what_their_text_says) {
	TestTree tree;
	int 数量 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/装备/item")) {
		auto 装备 = tree.resources().load<EquipmentResource>(路径);
		if (!装备 || 装备.as<RelicResource>()) continue;
		SCOPED_TRACE(路径.str());
		数量++;
		auto 外观 = 装备->创建对应节点();
		ASSERT_TRUE(外观);
		auto 主武器 = 装备.as<MainWeaponResource>();
		if (!主武器 || 主武器->获取武器类别标识() == Id("法杖")) continue; // nobody can use a staff
		auto 武器节点 = dynamic_cast<武器*>(外观.get());
		ASSERT_TRUE(武器节点);
		// The text has to start with 伤害 and a number. The prefix is skipped by its size in bytes,
		// and stod stops at the first character that isn't part of the number.
		EXPECT_EQ(std::stod(装备->text.substr(std::string("伤害").size())), 武器节点->基础伤害);
	}
	EXPECT_GT(数量, 0);
}

TEST(Worn, a_helmet_takes_the_place_of_what_the_hero_came_in) {
	TestTree tree;
	Node& 战士 = tree.add_scene("objects/角色/warrior_1");
	auto& 装备 = *战士.child<EquipNode>("Equip_node");
	auto& 便帽 = *战士.find<CanvasNode>("graphics/头盔节点/便帽");
	auto 戴上 = [&](Id 路径) { ASSERT_TRUE(装备.设置装备资源("头盔", tree.resources().load<物品定义>(路径))); };
	EXPECT_TRUE(便帽.visible());
	for (auto 头盔 : {"铁头盔", "皮革头盔"}) {
		戴上(Id("objects/装备/item/头盔/" + std::string(头盔) + "_equip_item"));
		tree.step(0.1);
		EXPECT_FALSE(便帽.visible());
		// The cap and one helmet: the second helmet has replaced the first instead of joining it.
		EXPECT_EQ(便帽.parent()->children().size(), 2u);
	}
	戴上({});
	tree.step(0.1);
	EXPECT_TRUE(便帽.visible());
	EXPECT_EQ(便帽.parent()->children().size(), 1u);
}
