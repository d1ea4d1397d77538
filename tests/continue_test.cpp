#include "code/战斗/hurt_box.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/掉落/coin_pool.h"
#include "code/掉落/敌人掉落.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "code/状态系统/status_controller.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/text.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/复活面板.h"
#include "tests/battle.h"

// A continued run is as it was at its last checkpoint, however the player has left the game. Its rewards are paid only
// once.

namespace {
class 继续本局 : public 战斗开局 {
protected:
	// Begins a run and stops its first event, so that nothing happens by itself.
	BattleSaveBridge& 出发() {
		auto& 桥 = 开始新局();
		事件系统->调试停止当前事件();
		return 桥;
	}
	void 离开并继续() {
		ASSERT_TRUE(存档->准备继续本局());
		ASSERT_TRUE(进入战场());
		事件系统->调试停止当前事件();
	}
	主角色& 战士() { return *世界()->child<主角色>("战士1"); }
	Stats& 属性() { return *战士().属性节点; }
	Record 他的攻击() {
		Record 攻击;
		攻击.set(攻击键::攻击者, 战士());
		return 攻击;
	}
	Res<EncounterEventResource> 造战斗(const char* 敌人, bool 通关 = false) {
		return tree.define<EncounterEventResource>(
		    {{"是否通关事件", 通关},
		     {"敌人生成列表", Value::List{Value::Dict{{"敌人场景", "objects/character/" + std::string(敌人)}}}}});
	}
	// Starts this fight and returns its only enemy as soon as it has appeared.
	敌人& 开打(Res<EncounterEventResource> 战斗) {
		EXPECT_TRUE(事件系统->调试启动事件(战斗));
		auto& 在场 = 事件系统->状态.当前事件敌人;
		for (int i = 0; i < 300 && 在场.empty(); i++) tree.step(Tree::fixed_step);
		return dynamic_cast<敌人&>(*在场.at(0));
	}
	void 打死(敌人& 谁) {
		auto 攻击 = 他的攻击();
		攻击.set(攻击键::基础伤害, 9999);
		for (auto 键 : {攻击键::是否真实伤害, 攻击键::忽略闪避, 攻击键::忽略无敌}) 攻击.set(键, true);
		谁.受击框->受到武器伤害(攻击);
		EXPECT_EQ(谁.属性节点->血量, 0);
	}
	void 倒下并复活() {
		属性().设置血量(0);
		tree.step(1);
		auto& 面板 = *tree.current_scene()->first<复活面板>();
		ASSERT_TRUE(面板.visible());
		面板.免费复活按钮->press();
	}
};
}

TEST_F(继续本局, brings_back_what_was_drunk_won_and_shown) {
	auto& 桥 = 出发();
	auto& 技能 = *战士().child<SkillCaster>("SkillCaster");
	for (auto 名称 : {"狂战术", "进阶/嗜血术_壮血"})
		技能.尝试获得技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(名称))));
	// Raises the hero's maximum health far above that of a new run.
	战士().child<EquipNode>("Equip_node")->增加消耗品成长("最大血量", 500);
	auto& 史莱姆 = 世界()->add(tree.resources().load<PackedScene>("objects/character/史莱姆")->make<敌人>());
	史莱姆.set_position({3000, 390});
	for (int i = 0; i < 20; i++) 取<Game>().敌人死亡(史莱姆, 他的攻击());
	EXPECT_TRUE(取<ItemDic>().获取物品("铁皮药剂").as<ConsumableResource>()->使用到角色(战士()));
	属性().设置血量(属性().最大血量 * 0.2);
	tree.step(0.1);

	auto 现状 = [&] {
		auto& 状态 = *战士().child<StatusController>("StatusController");
		return real_text(属性().血量) + "/" + real_text(属性().最大血量) + (状态.拥有状态("berserker") ? " 狂战" : "") +
		       (战士().first<IronSkinPotionRunner>() ? " 铁皮" : "");
	};
	const auto 之前 = 现状();
	EXPECT_GT(属性().获取最大血量加成(), 0);
	EXPECT_TRUE(之前.ends_with(" 狂战 铁皮"));
	ASSERT_TRUE(桥.保存当前进度());
	离开并继续();
	EXPECT_EQ(现状(), 之前);
}

TEST_F(继续本局, loot_that_nobody_has_yet_reaches_the_party_once) {
	auto& 桥 = 出发();
	auto& 资源 = tree.resources();
	const Vec2 位置 = 战士().world_position() + Vec2{900, -30}; // too far away for the hero to reach it in this test
	敌人掉落::抛出货币(资源.load<PackedScene>(CoinPool::默认金币场景), 3, *世界(), 位置);
	敌人掉落::抛出货币(资源.load<PackedScene>(CoinPool::默认渡鸦铜币场景), 2, *世界(), 位置);
	const Res<物品定义> 铁剑 = 取<ItemDic>().获取物品("铁剑");
	敌人掉落::抛出(铁剑, *世界(), 位置, {});
	ASSERT_TRUE(桥.保存当前进度());
	auto 得到 = [&] {
		return std::vector{取<GlobalData>().coin(), 取<Global_stats>().获取本局永久货币快照().run_raven_copper,
		                   std::int64_t(背包::查找(tree)->获取物品总数量(*铁剑))};
	};
	const std::vector<std::int64_t> 没有(3), 全部{3, 2, 1};
	for (int 次 = 0; 次 < 2; 次++) {
		离开并继续();
		EXPECT_EQ(得到(), 次 == 0 ? 没有 : 全部);
		tree.step(6);
		EXPECT_EQ(得到(), 全部);
		ASSERT_TRUE(tree.current_scene()->first<BattleSaveBridge>()->保存当前进度());
	}
}

TEST_F(继续本局, a_cast_is_not_lost_if_its_blow_had_not_fallen_at_the_checkpoint) {
	出发();
	struct {
		const char* 技能;
		double 精力, 血量; // what he has afterwards; before the cast he has 5 energy and half of his health
		bool 战吼 = false;
	} const 各种[] = {
	    {"恢复术", 1, 0.6},
	    {"进阶/恢复术_细流", 1, 0.69},
	    {"破甲重击", 5, 0.5}, // there is nobody to strike
	    {"战吼", 2, 0.5, true},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.技能);
		auto& 技能 = *战士().child<SkillCaster>("SkillCaster");
		技能.设置技能列表({});
		技能.添加技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(一种.技能))));
		属性().设置血量(属性().最大血量 * 0.5);
		属性().设置精力(5);
		ASSERT_TRUE(技能.cast_skill(0));
		事件系统->事件检查点就绪({.event_context = {.is_debug = false}});
		离开并继续();
		EXPECT_EQ(属性().精力, 一种.精力);
		EXPECT_NEAR(属性().血量 / 属性().最大血量, 一种.血量, 1e-9);
		EXPECT_EQ(战士().child<SkillCaster>("SkillCaster")->获取技能实例(0)->can_cast(), 一种.精力 == 5);
		EXPECT_EQ(战士().child<StatusController>("StatusController")->拥有状态("warcry"), 一种.战吼);
	}
}

// An enemy dies one step after the deadly hit. The fight checks every 0.15 s whether it has ended, and this check may
// fall between the hit and the death.
TEST_F(继续本局, a_fight_is_not_over_before_its_last_enemy_has_paid) {
	出发();
	auto& 等级 = *战士().child<LevelNode>("Level_node");
	等级.调试禁止自动升级 = true;
	int 完成时 = 0;
	事件系统->事件完成.connect(*事件系统, [&] { 完成时 = 等级.当前经验值; });
	for (auto 名称 : {"史莱姆", "蝙蝠"})
		for (int 步 = 0; 步 < 9; 步++) {
			属性().设置血量(属性().最大血量);
			auto& 敌 = 开打(造战斗(名称));
			for (int i = 0; i < 步; i++) tree.step(Tree::fixed_step);
			const int 之前 = 等级.当前经验值;
			敌.defer([&] { 打死(敌); }); // deferred, so that the hit comes after the enemy's own step
			tree.step(1);
			EXPECT_GT(完成时, 之前) << 名称 << 步;
		}
}

TEST_F(继续本局, a_fight_that_will_be_fought_again_has_paid_nothing_yet) {
	出发();
	开打(造战斗("史莱姆"));
	取<GlobalData>().set_coin(7); // as if enemies killed earlier had left gold
	倒下并复活();
	EXPECT_EQ(取<GlobalData>().coin(), 7);
	离开并继续();
	EXPECT_EQ(取<GlobalData>().coin(), 0);
	EXPECT_EQ(取<Global_stats>().获取免费复活剩余次数(), 0);
	EXPECT_EQ(属性().血量, 属性().最大血量);
}

TEST_F(继续本局, gives_back_the_refreshes_that_were_spent_since_its_checkpoint) {
	auto& 桥 = 出发();
	auto& 玩家 = 取<PlayerData>();
	玩家.增加积累刷新次数(5);
	ASSERT_TRUE(玩家.尝试消耗积累刷新次数());
	ASSERT_TRUE(桥.保存当前进度());
	for (int 用掉 : {2, 1, 0}) {
		开打(造战斗("史莱姆"));
		for (int i = 0; i < 用掉; i++) EXPECT_TRUE(玩家.尝试消耗积累刷新次数());
		if (用掉 == 2) 倒下并复活(); // writes the same checkpoint again
		离开并继续();
		EXPECT_EQ(玩家.获取积累刷新次数(), 4);
	}

	ASSERT_TRUE(玩家.尝试消耗积累刷新次数());
	{
		FullDisk 磁盘(tree);
		离开并继续();
	}
	EXPECT_TRUE(tree.current_scene()->first<BattleSaveBridge>()->保存当前进度());
	离开并继续();
	EXPECT_EQ(玩家.获取积累刷新次数(), 4);

	Value 旧版本 = tree.current_scene()->first<BattleSaveBridge>()->导出本局存档();
	旧版本.as_dict()->erase("refreshes_spent");
	ASSERT_TRUE(存档->写入本局检查点(旧版本));
	离开并继续();
	EXPECT_EQ(玩家.获取积累刷新次数(), 4);
}

TEST_F(继续本局, lets_the_hero_revive_though_its_checkpoint_has_no_statistics) {
	Value 快照 = 出发().导出本局存档();
	快照.as_dict()->erase("global_stats");
	ASSERT_TRUE(存档->写入本局检查点(快照));
	离开并继续();
	开打(造战斗("史莱姆"));
	倒下并复活();
	离开并继续();
	EXPECT_EQ(取<Global_stats>().获取免费复活剩余次数(), 0);
}

// --- Endings

namespace {
enum class 倒下时 : std::uint8_t { 在敌人之前, 在敌人之后, 稍后 };
class 最后一战 : public 继续本局, public testing::WithParamInterface<倒下时> {};
}
TEST_P(最后一战, once_won_is_not_lost_any_more) {
	出发();
	取<Global_stats>().消耗免费复活(); // now the run ends when the hero falls
	std::vector<结局状态> 结局;
	取<Game>().请求进入结局.connect(*存档, [&](结局状态 状态) { 结局.push_back(状态); });
	auto& 敌 = 开打(造战斗("史莱姆", true));
	if (GetParam() == 倒下时::在敌人之前) 属性().设置血量(0);
	打死(敌);
	if (GetParam() == 倒下时::稍后) tree.step(Tree::fixed_step);
	属性().设置血量(0);
	tree.step(3);
	ASSERT_EQ(结局, std::vector{结局状态::胜利});
	EXPECT_EQ(属性().血量, 1);
}
INSTANTIATE_TEST_SUITE_P(Orders, 最后一战, testing::Values(倒下时::在敌人之前, 倒下时::在敌人之后, 倒下时::稍后));

TEST_F(继续本局, what_is_left_for_good_is_paid_when_the_run_ends) {
	出发();
	const Vec2 位置 = 战士().world_position() + Vec2{900, -30};
	敌人掉落::抛出货币(tree.resources().load<PackedScene>(CoinPool::默认渡鸦铜币场景), 2, *世界(), 位置);
	敌人掉落::抛出(取<ItemDic>().获取物品("奇迹晶石"), *世界(), 位置, {});
	取<Game>().尝试请求进入结局(结局状态::死亡);
	EXPECT_EQ(取<PlayerData>().获取渡鸦铜币数量(), 2);
	EXPECT_EQ(取<PlayerData>().获取奇迹晶石数量(), 1);
}

// The profile can't be written when the run is won. The game is then killed, either right away or after another write
// of the profile has worked.
TEST_F(继续本局, a_victory_that_could_not_be_saved_counts_once_after_a_restart) {
	for (bool 后来写入 : {false, true}) {
		auto& 桥 = 出发();
		auto& 状态 = 事件系统->状态;
		状态.下一检查点事件索引 = 事件系统->获取本局事件总数();
		状态.当前事件索引 = 状态.下一检查点事件索引 - 1;
		取<Global_stats>().尝试记录渡鸦铜币拾取(5);
		ASSERT_TRUE(桥.保存当前进度());
		const auto 铜币 = 取<PlayerData>().获取渡鸦铜币数量();
		const auto 通关次数 = 存档->获取通关次数();
		{
			FullDisk 满(tree);
			事件系统->事件完成(*状态.本局事件序列.back());
		}
		if (后来写入) EXPECT_TRUE(存档->标记评价提醒已展示());

		TestTree 重启后;
		std::vector<std::string> 文件列表;
		tree.files().list(存档->存档目录, 文件列表);
		for (auto& 文件 : 文件列表) {
			const auto 路径 = 存档->存档目录 + "/" + 文件;
			重启后.files().write(路径, tree.files().read(路径).bytes, Flush::Later);
		}
		add_singletons(重启后.root());
		auto& 新存档 = *singleton<SaveManager>(重启后.root());
		ASSERT_TRUE(新存档.准备继续本局());
		重启后.change_scene("objects/screen/battle_screen");
		重启后.step(1);
		EXPECT_EQ(新存档.获取通关次数(), 通关次数 + 1) << 后来写入;
		EXPECT_TRUE(新存档.是否已通关事件难度(事件系统->当前难度事件配置->难度标识));
		EXPECT_EQ(singleton<PlayerData>(重启后.root())->获取渡鸦铜币数量(), 铜币 + 5);
		EXPECT_FALSE(新存档.是否存在可继续本局());
	}
}
