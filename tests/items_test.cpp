/*
 * Tests the rules of items, encounters and difficulty data on objects built in code, then on the
 * game's own data. The tests up to the last need no tree: each sets a few fields and compares what
 * the getters derive from them, mostly at the limits, such as blank text, null entries or a weight
 * of 0. Random choices follow a script, so each draw is known. The last test loads the definitions
 * from the program's data file and holds every one it finds to the same rules.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/event_planning/ordered_random_event_slot_data.h"
#include "code/shop_item/商品索引.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/greeting_text_group_data.h"
#include "code/物品/equipment_effect_resource.h"
#include "code/物品/item_dic_登记表.h"
#include "code/物品/item_resource.h"
#include "code/物品/main_weapon_resource.h"
#include "code/玩家数据/character_definition_data.h"
#include "code/玩家数据/character_progression_data.h"
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/system/json.h"
#include "engine/system/random.h"
#include "engine/tree/packed_scene.h"
#include <gtest/gtest.h>

TEST(Items, sand_never_decreases_and_equipment_yields_some_by_rarity) {
	ItemResource 道具;
	HelmetResource 头盔;
	道具.稀有度等级 = 头盔.稀有度等级 = 稀有度::金色;
	// At equal rarity a plain item yields nothing while a helmet has a default range.
	EXPECT_EQ(道具.获取魔法锻砂价值范围(), (锻砂价值范围{0, 0, 0}));
	EXPECT_EQ(头盔.获取魔法锻砂价值范围(), (锻砂价值范围{5, 10, 16}));
	道具.基础魔法锻砂价值 = 5;
	道具.中位数魔法锻砂价值 = 2;
	// Each value is raised to at least the one before it: base 5 and median 2 become 5, 5, 5.
	EXPECT_EQ(道具.获取魔法锻砂价值范围(), (锻砂价值范围{5, 5, 5}));
	头盔.潜在魔法锻砂价值 = 1;
	// A single value set by hand switches off the defaults of the rarity, so the helmet gets 0, 0,
	// 1 instead of 5, 10, 16.
	EXPECT_EQ(头盔.获取魔法锻砂价值范围(), (锻砂价值范围{0, 0, 1}));
	道具.允许堆叠 = false;
	EXPECT_EQ(道具.获取最大堆叠数量(), 1);
}

TEST(Items, a_weapon_names_its_kind_and_its_family) {
	MainWeaponResource 武器;
	武器.近战武器类别 = 近战武器类别枚举::长枪;
	武器.远程武器类别 = 远程武器类别枚举::法杖;
	EXPECT_EQ(武器.获取武器类别标识(), Id("长枪"));
	// A spear is forged as a one-handed sword. The staff set above has no effect until the weapon
	// counts as ranged.
	EXPECT_EQ(武器.获取锻造家族标识(), Id("单手剑"));
	武器.武器大类 = 武器大类枚举::远程;
	EXPECT_EQ(武器.获取武器大类标识(), Id("远程"));
	EXPECT_EQ(武器.获取锻造家族标识(), Id("法杖"));
}

TEST(Items, modifiers_add_multiply_and_replace) {
	EXPECT_DOUBLE_EQ((EquipmentStatModifier{"防御", 修正模式枚举::加法, -3}.应用到值(10)), 7);
	// A multiplier is a change relative to 1: 100 * (1 - 0.2) = 80.
	EXPECT_DOUBLE_EQ((EquipmentStatModifier{"防御", 修正模式枚举::倍率, -0.2}.应用到值(100)), 80);
	EXPECT_DOUBLE_EQ((EquipmentStatModifier{"防御", 修正模式枚举::覆盖, 0}.应用到值(100)), 0);
}

namespace {
// Level data finds fields by name, so the field must be listed in FIELDS to be changed.
class 测试特效 : public EquipmentEffectResource {
public:
	double 反弹伤害 = 3;
	FIELDS(测试特效, EquipmentEffectResource, 反弹伤害)
};
DEFINE_FIELDS(测试特效, field_range("反弹伤害", 0, 10))
}

TEST(Items, a_relic_level_changes_only_what_an_effect_has) {
	测试特效 效果;
	// An unknown name and a text for a number are both skipped. The result is false because
	// nothing was applied.
	EXPECT_FALSE(效果.应用等级数据(0, {{Id("没有这个"), 5}, {Id("反弹伤害"), "五"}}));
	EXPECT_EQ(效果.当前等级, 1);
	EXPECT_TRUE(效果.应用等级数据(2, {{Id("反弹伤害"), 5}}));
	EXPECT_EQ(效果.当前等级, 2);
	EXPECT_EQ(效果.反弹伤害, 5);
}

namespace {
// An entry without a scene has nothing to spawn, which the validity checks below rely on.
Res<EncounterSpawnEntry> 敌人(double 延迟 = 0, bool 有场景 = true) {
	auto 条目 = make_resource<EncounterSpawnEntry>();
	条目.edit().生成延迟 = 延迟;
	if (有场景) 条目.edit().敌人场景 = make_resource<PackedScene>();
	return 条目;
}
}

TEST(Encounters, the_first_enemy_comes_early_and_the_second_late) {
	EncounterEventResource 遭遇;
	auto 延迟 = [&](int 索引, double 自身) { return 遭遇.获取指定索引最终生成延迟(索引, *敌人(自身)); };
	// The first entry comes 1 s before its own delay but not before 0, so 0.5 gives 0 and 3 gives
	// 2. The second comes 1 s after its own.
	EXPECT_EQ(延迟(0, 0.5), 0);
	EXPECT_EQ(延迟(0, 3), 2);
	EXPECT_EQ(延迟(1, 0), 1);
	EXPECT_EQ(延迟(2, 0), 0);
	// The interval is a lower limit for later enemies and isn't added to their delay: the second
	// comes at 2.5, not 3.5. The first ignores it.
	遭遇.后续敌人最小间隔 = 2.5;
	EXPECT_EQ(延迟(0, 3), 2);
	EXPECT_EQ(延迟(1, 0), 2.5);
	EXPECT_EQ(延迟(2, 0), 2.5);

	遭遇.事件标识 = "  ";
	EXPECT_EQ(遭遇.获取提示文本(), "遭遇事件");
	// Null entries and entries without a scene don't count, but one usable entry is enough.
	遭遇.敌人生成列表 = {nullptr, 敌人(0, false)};
	EXPECT_FALSE(遭遇.是否有效());
	遭遇.敌人生成列表.push_back(敌人());
	EXPECT_TRUE(遭遇.是否有效());
}

TEST(Encounters, the_codex_groups_entries_without_their_random_ending) {
	EncounterSpawnEntry 条目;
	条目.备注名称 = "备注";
	EXPECT_EQ(条目.获取图鉴归类标识(), "备注");
	// The name in the path wins over the note.
	条目.set_path("objects/event/敌人生成条目/goblin_archer_3fa9c1");
	EXPECT_EQ(条目.获取有效图鉴标识(), "goblin_archer_3fa9c1");
	EXPECT_EQ(条目.获取图鉴归类标识(), "goblin_archer");
	// These endings stay: one has five characters, one has seven, and the last has no name in
	// front of it. The stable identifier also wins over the path.
	for (auto 标识 : {"slime_12345", "boss_abcdefg", "3fa9c1"}) {
		条目.图鉴稳定标识 = 标识;
		EXPECT_EQ(条目.获取图鉴归类标识(), 标识);
	}
}

TEST(Encounters, the_codex_shows_the_first_frame_of_an_enemy_without_clear_edges) {
	Image 两帧(16, 8);
	两帧.fill(2, 1, 3, 4, {255, 0, 0, 255});
	两帧.fill(0, 0, 2, 1, {0, 0, 0, 5}); // too faint to be seen
	两帧.fill(8, 0, 8, 8, {0, 255, 0, 255});
	// Answers every reference to a resource with the same picture, so the text "图" in the scene
	// needn't name anything.
	struct : fields_detail::ValueOnly {
		Res<Picture> 图;
		Resource* resource(const Value&, const ClassInfo&) override { return &图.edit(); }
	} 读取;
	读取.图 = make_resource<Picture>(make_resource<Texture>(两帧));
	auto 场景 = make_resource<PackedScene>();
	// The shadow sprite has no picture and must be passed over. The body shows frame 1, but the
	// codex must still cut from frame 0.
	场景.edit().read(*parse_json(R"({"类": "Node2D", "子": {"影": {"类": "Sprite"}, "graphics": {"类": "Node2D", "子":
		{"身": {"类": "Sprite", "picture": "图", "columns": 2, "frame_index": 1}}}}})"),
	                 读取);
	EncounterSpawnEntry 条目;
	EXPECT_FALSE(条目.获取图鉴纹理());
	条目.敌人场景 = 场景;
	ASSERT_TRUE(条目.获取图鉴纹理());
	EXPECT_EQ(条目.获取图鉴纹理()->region, (Rect{{2, 1}, {3, 4}}));
}

TEST(Encounters, heroes_greet_now_and_then) {
	auto 文本组 = make_resource<GreetingTextGroupData>();
	文本组.edit().寒暄文本列表 = {" ", "让一让。 ", ""};
	EncounterEventResource 遭遇;
	Random 随机(1);
	EXPECT_EQ(遭遇.尝试获取寒暄文本(随机), "");
	遭遇.寒暄文本组 = 文本组;
	// 0.6 misses the default chance and 0.4 meets it. The 0 then picks the first usable text:
	// blank ones are dropped before the draw, and the spaces around the text are trimmed.
	随机.script({0.6, 0.4, std::int64_t(0)});
	EXPECT_EQ(遭遇.尝试获取寒暄文本(随机), "");
	EXPECT_EQ(遭遇.尝试获取寒暄文本(随机), "让一让。");
	文本组.edit().寒暄文本列表.clear();
	遭遇.寒暄出现概率 = 1;
	EXPECT_EQ(遭遇.尝试获取寒暄文本(随机), "");
}

TEST(Difficulty, counts_only_valid_stages_and_events) {
	auto 遭遇 = make_resource<EncounterEventResource>(), 空遭遇 = make_resource<EncounterEventResource>();
	遭遇.edit().敌人生成列表 = {敌人()};
	EventStageProfileData 无效, 有效;
	无效.阶段标识 = "early";
	无效.保底事件序列 = {空遭遇};
	有效.阶段标识 = "late";
	// The encounter without enemies and the null are dropped, which leaves the slot and the real
	// encounter.
	有效.保底事件序列 = {空遭遇, make_resource<OrderedRandomEventSlotData>(), nullptr, 遭遇};
	EventDifficultyProfileData 难度;
	难度.阶段配置列表 = {无效};
	EXPECT_FALSE(难度.是否有效());
	难度.阶段配置列表.push_back(有效);
	EXPECT_TRUE(难度.是否有效());
	ASSERT_EQ(难度.获取有效阶段配置().size(), 1u);
	EXPECT_EQ(难度.获取有效阶段配置()[0]->获取有效保底事件().size(), 2u);
}

TEST(Difficulty, pool_events_know_their_places) {
	EventInsertionPointData 插入点;
	// An empty list of categories allows all of them. Once it is filled, ANY still passes.
	EXPECT_TRUE(插入点.是否允许分类(EventCategory::RISK));
	插入点.允许事件分类 = {EventCategory::COMBAT};
	EXPECT_TRUE(插入点.是否允许分类(EventCategory::COMBAT) && 插入点.是否允许分类(EventCategory::ANY));
	EXPECT_FALSE(插入点.是否允许分类(EventCategory::RISK));

	RandomEventPoolEntryData 条目;
	EXPECT_TRUE(条目.获取事件唯一标识().empty());
	EXPECT_TRUE(条目.是否允许插入点("a"));
	条目.允许的插入点标识 = {"b"};
	EXPECT_FALSE(条目.是否允许插入点("a"));
	auto 遭遇 = make_resource<EncounterEventResource>();
	遭遇.edit().敌人生成列表 = {敌人()};
	条目.事件资源 = 遭遇;
	EXPECT_TRUE(条目.是否有效());
	// A weight of 0 makes the entry invalid although its event is valid.
	条目.基础权重 = 0;
	EXPECT_FALSE(条目.是否有效());
	遭遇.edit().set_path("objects/event/事件资源/x");
	EXPECT_EQ(条目.获取事件唯一标识(), Id("objects/event/事件资源/x"));
}

// Rules for the data that can't be checked when a field is read.
TEST(GameData, heroes_goods_and_items_keep_their_own_rules) {
	Resources resources(DataFile::of_program());
	ASSERT_TRUE(add_pictures(resources));
	// Checks each definition in the folder that loads as a T and returns their number, so that the
	// caller notices when there was nothing to check.
	auto 每个 = [&]<class T>(std::string_view folder, auto 检查) {
		int 数量 = 0;
		for (auto path : resources.paths_in(folder))
			if (auto 数据 = resources.load<T>(path)) {
				SCOPED_TRACE(path.str());
				检查(*数据);
				数量++;
			}
		return 数量;
	};
	EXPECT_EQ(每个.operator()<CharacterProgressionData>("objects/角色",
	                                                    [](auto& 表) {
		                                                    EXPECT_EQ(表.验证配置(), std::vector<std::string>());
		                                                    // Without these values, heroes of this level couldn't walk
		                                                    // and had no defence.
		                                                    for (auto& 行 : 表.等级列表)
			                                                    EXPECT_TRUE(行.移动速度 > 0 && 行.最大防御 > 0)
			                                                        << 行.等级;
	                                                    }),
	          2);
	std::vector<Res<ShopItem>> 商品目录;
	for (Id path : resources.paths_in("objects/永久商店")) 商品目录.push_back(resources.load<ShopItem>(path));
	商品索引 索引;
	索引.建立(商品目录);
	// A good that the index left out would make it smaller than the catalogue.
	EXPECT_EQ(索引.全部().size(), 商品目录.size());
	EXPECT_GT(
	    每个.operator()<物品定义>("objects",
	                              [](auto& 物品) {
		                              EXPECT_TRUE(std::ranges::count(物品登记表(), 物品.path(), &物品登记::定义路径))
		                                  << "it has no line in code/物品/item_dic_登记表.cpp";
		                              EXPECT_FALSE(物品.title.empty() || 物品.text.empty());
		                              EXPECT_TRUE(物品.mini_icon);
		                              // Selling must not bring in more than the standard price. A
		                              // missing selling price and a negative standard price both
		                              // count as 0.
		                              EXPECT_LE(物品.售出价格.value_or(0), std::max(物品.标准价格, 0));
	                              }),
	    0);
}
