#include "code/audio/sound_manager.h"
#include "code/shop_item/补给/daily_refresh_ticket_shop_item.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_dic.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "code/玩家数据/player_data.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/升级卡牌容器.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/技能交换面板.h"
#include "objects/组件/战斗/技能交换面板项.h"
#include "objects/组件/战斗/获取技能界面.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包主面板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/背包/选中格子.h"
#include "tests/panels.h"

// The choice of a skill at a new level, as a player taps his way through it in a running battle.

namespace {
// Seconds from a new level until the choice opens, and from there until it accepts taps.
constexpr double 到打开 = 2.1, 到可按 = 0.8;

class Draft : public Panels {
protected:
	获取技能界面* 选 = nullptr;

	void SetUp() override {
		Panels::SetUp();
		选 = 界面->child<获取技能界面>("获取技能界面");
	}
	static SkillCaster& 技能(主角色& 英雄) { return *英雄.child<SkillCaster>("SkillCaster"); }
	Res<SkillData> 查(const std::string& 名称) { return tree.resources().load<SkillData>(Id("objects/技能/" + 名称)); }
	// From now on this hero is offered only these skills.
	void 只给(主角色& 英雄, std::initializer_list<const char*> 名称) {
		auto 池 = make_resource<SkillPoolData>();
		for (auto 一个 : 名称) 池.edit().条目列表.push_back({查(一个)});
		英雄.child<SkillDraftController>("SkillDraftController")->技能池 = 池;
	}
	static void 升级(主角色& 英雄) { 英雄.child<LevelNode>("Level_node")->调试强制升级一级(); }
	void 打开(主角色& 英雄) {
		升级(英雄);
		tree.step(到打开 + 到可按);
	}

	// Returns the texts on the cards, without the descriptions.
	std::string 卡面() {
		std::string 全部;
		for (Node* 节点 : 选->技能卡牌主容器->children()) {
			auto 卡 = dynamic_cast<升级卡牌容器*>(节点);
			if (!卡 || !卡->visible_in_tree()) continue;
			全部 += 卡->title->text() + " " + 卡->技能等级标签->text() + " " + 卡->type_label->text() + "\n";
		}
		return 全部;
	}
	// Sorts the lines, since their order is random.
	static std::string 排好(std::string 文本) {
		std::set<std::string> 行;
		std::istringstream 读(文本);
		for (std::string 一行; std::getline(读, 一行);) 行.insert(一行);
		文本.clear();
		for (auto& 一行 : 行) 文本 += 一行 + "\n";
		return 文本;
	}
	template <class T> Control* 写着(std::string_view 文字) {
		return dynamic_cast<Control*>(选->first([&](Node& 节点) {
			auto 这个 = dynamic_cast<T*>(&节点);
			return 这个 && 这个->visible_in_tree() && 这个->text() == 文字;
		}));
	}
	// Taps the button with this text or, if there is none, the card.
	void 点字(std::string_view 文字) {
		Control* 目标 = 写着<Button>(文字);
		if (!目标) 目标 = 写着<Label>(文字);
		ASSERT_TRUE(目标) << 文字 << " is not among\n" << 卡面();
		tree.tap(目标->screen_rect().center());
		tree.step(0.7);
	}
	bool 在打() { return !选->visible() && !tree.paused(); }
};
}

TEST_F(Draft, its_buttons_stay_on_a_screen_that_becomes_lower) {
	tree.set_view_size({360, 960});
	打开(战士());
	tree.set_view_size({360, 780});
	EXPECT_LT(选->获得按钮->screen_rect().end().y, 780);
}

TEST_F(Draft, a_hero_learns_takes_a_skill_further_and_lets_it_evolve) {
	只给(战士(), {"战士/裂地斩", "战士/狂战术"});
	升级(战士());
	tree.step(到打开);
	EXPECT_TRUE(tree.paused());
	tree.step(到可按);
	EXPECT_EQ(排好(卡面()), "狂战术 Level I 被动\n裂地斩 Level I 主动\n");
	点字("狂战术");
	点字("裂地斩"); // the player can still choose another card
	点字("获得");
	EXPECT_TRUE(在打());
	EXPECT_EQ(技能(战士()).获取技能等级("warrior_lie_di_zhan"), 1);
	EXPECT_EQ(技能(战士()).skill_instances().size(), 1);

	打开(战士());
	EXPECT_EQ(排好(卡面()), "狂战术 Level I 被动\n裂地斩 Level II 升级\n");
	点字("裂地斩");
	点字("获得");

	打开(战士());
	点字("裂地斩");
	点字("进阶");
	EXPECT_EQ(卡面(), "回震 Level Max 进阶\n镇地 Level Max 进阶\n");
	EXPECT_FALSE(选->刷新->visible_in_tree() || 选->获得按钮->visible_in_tree());
	点字("镇地");
	点字("进阶");
	EXPECT_TRUE(在打());
	EXPECT_EQ(技能(战士()).获取技能实例(0)->data->技能名称, "裂地斩·镇地");
	EXPECT_EQ(取提醒(), std::vector<std::string>{});
}

TEST_F(Draft, a_new_skill_takes_the_place_of_another_when_there_is_no_room) {
	技能(战士()).添加技能(查("战士/裂地斩"), 3);
	技能(战士()).添加技能(查("战士/狂战术"), 3);
	技能(战士()).添加技能(查("战士/铁壁反击"), 3);
	只给(战士(), {"战士/旋风斩"});
	打开(战士());
	点字("旋风斩");
	点字("获得");
	EXPECT_EQ(卡面(), "");
	EXPECT_TRUE(选->替换按钮->disabled());
	const Vec2 再想想 = 选->取消按钮->screen_rect().center();
	tree.hasty = true;
	tree.tap(再想想);
	tree.step(0.2);
	tree.tap(再想想); // the refresh button has just appeared in this place, and must ignore the tap
	tree.hasty = false;
	tree.step(到可按);
	EXPECT_EQ(选->刷新->剩余次数(), 1);
	EXPECT_EQ(卡面(), "旋风斩 Level I 主动\n");
	EXPECT_TRUE(选->刷新->visible_in_tree() && !选->获得按钮->visible_in_tree());

	点字("旋风斩");
	点字("获得");
	点字("旋风斩"); // the player chooses the new skill; next he must choose the old skill that it replaces
	EXPECT_TRUE(选->替换按钮->disabled());
	点字("裂地斩");
	点字("铁壁反击");
	tree.tap(选->替换按钮->screen_rect().center());
	EXPECT_TRUE(选->visible() && 选->交换面板->visible_in_tree());
	EXPECT_EQ(卡面(), "") << "what was chosen leaves, and no card comes back";
	tree.step(0.7);
	EXPECT_TRUE(在打());
	EXPECT_EQ(技能(战士()).获取技能实例(0)->data->技能名称, "裂地斩");
	EXPECT_EQ(技能(战士()).获取技能实例(2)->data->技能名称, "旋风斩");
	EXPECT_EQ(技能(战士()).获取技能实例(2)->技能等级, 1);
}

TEST_F(Draft, two_heroes_choose_in_one_pause) {
	auto& 游侠 = 加入游侠();
	获取<ItemDic>().设置本局出战角色({"warrior_1", "ranger_1"});
	只给(战士(), {"战士/裂地斩"});
	只给(游侠, {"游侠/狙击箭"});
	升级(战士());
	升级(游侠);
	tree.step(到打开 + 到可按);
	const Vec2 位置 = 选->中心点->screen_rect().position;
	EXPECT_EQ(选->提醒标签->text(), "为战士获取一项技能");
	点字("裂地斩");
	点字("获得");
	EXPECT_TRUE(tree.paused());
	EXPECT_EQ(选->提醒标签->text(), "为游侠获取一项技能");
	EXPECT_EQ(选->中心点->screen_rect().position, 位置);
	EXPECT_EQ(选->刷新->剩余次数(), 1);
	tree.step(0.2);
	点字("狙击箭");
	点字("获得");
	EXPECT_TRUE(在打());
	EXPECT_TRUE(技能(战士()).是否拥有技能("warrior_lie_di_zhan"));
	EXPECT_TRUE(技能(游侠).获取技能实例(0));
}

// --- Other offers

TEST_F(Draft, other_offers_cost_refreshes_that_outlast_the_choice) {
	auto& 玩家 = 获取<PlayerData>();
	玩家.增加积累刷新次数(1);
	只给(战士(), {"战士/裂地斩", "战士/铁壁反击", "战士/旋风斩", "战士/狂战术", "战士/生存意志", "战士/坚甲训练"});
	打开(战士());
	const std::string 起初 = 卡面();
	点字("刷新（x2）");
	EXPECT_EQ(排好(起初 + 卡面()).size(), (起初 + 卡面()).size()) << "all are new";
	点字("刷新（x1）");
	EXPECT_EQ(玩家.获取积累刷新次数(), 0);

	auto& 广告 = tree.root().make_child<试广告>("广告", 0);
	点字("看广告换三次");
	EXPECT_EQ(选->刷新->剩余次数(), 0);
	广告.奖励();
	tree.step(0.3);
	点字("刷新（x3）");

	// The next video ends only after the player has chosen a skill and earned other refreshes.
	for (int i = 0; i < 2; i++) EXPECT_TRUE(玩家.尝试消耗积累刷新次数());
	点字("看广告换三次");
	tree.tap(选->技能卡牌主容器->first<升级卡牌容器>()->screen_rect().center());
	点字("获得");
	玩家.增加积累刷新次数(4);
	广告.奖励();
	EXPECT_EQ(玩家.获取积累刷新次数(), 7);
	EXPECT_TRUE(在打());
}

TEST_F(Draft, a_refresh_shows_what_else_there_is_even_if_that_is_only_one) {
	获取<PlayerData>().增加积累刷新次数(9);
	只给(战士(), {"战士/裂地斩", "战士/铁壁反击", "战士/狂战术", "战士/生存意志"});
	打开(战士());
	for (int 还剩 = 10; 还剩 > 0; 还剩--) {
		const std::string 之前 = 卡面();
		点字("刷新（x" + std::to_string(还剩) + "）");
		ASSERT_EQ(std::ranges::count(卡面(), '\n'), 3);
		ASSERT_EQ(std::ranges::count(排好(之前 + 卡面()), '\n'), 4) << "the fourth skill has come";
	}
}

TEST_F(Draft, tickets_come_before_videos_and_nothing_is_paid_for_nothing) {
	auto& 玩家 = 获取<PlayerData>();
	玩家.发放渡鸦铜币(100);
	玩家.尝试购买商店刷新券(*tree.resources().load<DailyRefreshTicketShopItem>("objects/每日补给/刷新券_铜币"));
	tree.root().make_child<试广告>("广告", 0);
	只给(战士(), {"战士/裂地斩"});
	打开(战士());
	选->刷新->重置(0);
	点字("刷新券刷新（x1）");
	EXPECT_EQ(玩家.获取商店刷新券数量(), 0);
	点字("刷新（x3）");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"暂时没有可刷新的技能候选"}) << "it would be the same one";
	EXPECT_EQ(卡面(), "裂地斩 Level I 主动\n");
	只给(战士(), {});
	战士().child<SkillDraftController>("SkillDraftController")->技能池 = nullptr;
	获取<SkillDic>().技能列表.clear();
	点字("刷新（x3）");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"暂时没有可刷新的技能候选"});
	EXPECT_EQ(选->刷新->剩余次数(), 3);
	EXPECT_EQ(玩家.获取已用刷新次数(), 0) << "a continued run would give them back again";
}

TEST_F(Draft, refreshes_that_were_paid_for_outlast_the_game_and_spent_ones_dont_come_back) {
	auto& 玩家 = 获取<PlayerData>();
	玩家.发放渡鸦铜币(100);
	玩家.尝试购买商店刷新券(*tree.resources().load<DailyRefreshTicketShopItem>("objects/每日补给/刷新券_铜币"));
	auto& 广告 = tree.root().make_child<试广告>("广告", 0);
	using 数目 = std::vector<std::int64_t>;
	// Returns the numbers of tickets and refreshes that the game would find after a restart.
	auto 存着 = [&] {
		auto& 重启 = tree.root().make_child<SaveManager>("重启");
		auto& 数据 = 重启.获取长期玩家数据();
		const 数目 结果{数据.商店刷新券数量, 数据.积累刷新次数};
		重启.free_now();
		return 结果;
	};
	只给(战士(), {"战士/裂地斩", "战士/铁壁反击", "战士/旋风斩", "战士/狂战术", "战士/生存意志", "战士/坚甲训练"});
	打开(战士());
	点字("刷新（x1）");
	{
		FullDisk 磁盘(tree);
		点字("刷新券刷新（x1）");
		EXPECT_EQ(取提醒(), std::vector<std::string>{"刷新券消耗失败"});
	}
	EXPECT_EQ(存着(), (数目{1, 0}));
	点字("刷新券刷新（x1）");
	EXPECT_EQ(存着(), (数目{0, 3}));
	{
		FullDisk 磁盘(tree);
		const std::string 之前 = 卡面();
		点字("刷新（x3）");
		EXPECT_EQ(取提醒(), std::vector<std::string>{"刷新失败，请检查存储空间"});
		EXPECT_EQ(卡面(), 之前);
	}
	for (auto 字 : {"刷新（x3）", "刷新（x2）"}) 点字(字);
	EXPECT_EQ(存着(), (数目{0, 1}));
	点字("刷新（x1）");
	点字("看广告换三次");
	广告.奖励();
	EXPECT_EQ(存着(), (数目{0, 3}));
}

// --- Interrupted choices

TEST_F(Draft, opens_between_two_taps_and_spends_nothing) {
	auto& 包 = *背包::查找(tree);
	包.放入格子(0, {tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"), 2});
	auto& 宿主 = *背包面板节点::查找(tree);
	技能(战士()).添加技能(查("战士/战吼"));
	只给(战士(), {"战士/裂地斩"});
	升级(战士());
	tree.step(到打开 - 0.3);
	const double 精力 = 属性().精力;
	while (!选->visible()) tree.tap({180, 400});
	// The player is tapping the heroes' skills when the choice opens above them. He goes on tapping.
	tree.hasty = true;
	for (int 次 = 0; 次 < 19; 次++) tree.tap({double(210 + 次 * 37 % 130), double(610 + 次 * 53 % 146)});
	EXPECT_EQ(选->刷新->剩余次数(), 1);
	EXPECT_EQ(属性().精力, 精力);
	EXPECT_FALSE(宿主.主面板->visible() || 宿主.visible());
	tree.step(到可按);
	点字("裂地斩");
	点字("获得");
	EXPECT_TRUE(在打());

	// While the player is dragging an item, the choice waits. It opens as soon as he has put the item down.
	tree.step(0.3);
	宿主.请求打开背包();
	升级(战士());
	tree.step(到打开 - 0.7);
	auto 格子 = [&](int 格号) { return 界面->first<背包主面板>()->获取格子控件(格号)->screen_rect().center(); };
	tree.press(格子(0));
	tree.step(0.5);
	ASSERT_TRUE(选中格子::查找(tree)->正在拖拽());
	tree.move(格子(3));
	tree.step(3);
	EXPECT_FALSE(选->visible());
	tree.release();
	tree.step(0.1);
	EXPECT_TRUE(选->visible());
	EXPECT_EQ(包.格子(3).数量, 2);
	tree.step(到可按);
	点字("裂地斩");
	点字("获得");
	tree.step(0.3);
	EXPECT_TRUE(在打() && 宿主.主面板->visible_in_tree());
}

TEST_F(Draft, no_pause_is_left_without_a_way_out) {
	auto& 游侠 = 加入游侠();
	// The ranger has nothing left to learn, so her levels open no choice.
	只给(战士(), {"战士/裂地斩"});
	只给(游侠, {"游侠/狙击箭"});
	技能(游侠).添加技能(查("游侠/狙击箭"), 3);
	升级(游侠);
	升级(战士());
	升级(游侠);
	tree.step(到打开 + 到可按);
	EXPECT_EQ(卡面(), "裂地斩 Level I 主动\n");
	点字("裂地斩");
	点字("获得");
	EXPECT_TRUE(在打());

	// If the offered branch can't be taken any more, the player returns to the cards.
	技能(战士()).调试设置技能等级(查("战士/裂地斩"), 2);
	打开(战士());
	点字("裂地斩");
	点字("进阶");
	技能(战士()).调试设置技能等级(查("战士/裂地斩"), 1);
	点字("回震");
	点字("进阶");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"技能等级已经变化，请重新选择进阶"});
	EXPECT_EQ(卡面(), "裂地斩 Level Max 进阶\n");

	// The ranger is freed before her turn, and the warrior during his choice.
	升级(游侠);
	升级(游侠);
	升级(战士());
	游侠.free_now();
	点字("刷新（x1）");
	EXPECT_EQ(卡面(), "裂地斩 Level II 升级\n");
	点字("裂地斩");
	点字("获得");
	EXPECT_EQ(卡面(), "裂地斩 Level Max 进阶\n");
	战士().free_now();
	点字("裂地斩");
	点字("进阶");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"获取技能失败：找不到主角色 SkillCaster"});
	EXPECT_TRUE(在打());
}

TEST_F(Draft, nobody_learns_before_the_last_revive_is_decided_or_after_the_end) {
	只给(战士(), {"战士/裂地斩"});
	升级(战士());
	属性().设置血量(0);
	tree.step(到打开);
	EXPECT_FALSE(选->visible()) << "a tap too many could end the run";
	tree.tap(界面->find<复活面板>("复活界面")->免费复活按钮->screen_rect().center());
	tree.step(到打开);
	点字("裂地斩");
	点字("获得");
	EXPECT_TRUE(在打());

	升级(战士());
	tree.step(到打开 / 2);
	属性().设置血量(0); // this time the hero has no revive left
	EXPECT_TRUE(等到(5, [this] { return 选->visible() || 获取<Game>().是否已请求结局(); }));
	tree.step(到打开);
	EXPECT_FALSE(选->visible());
}

TEST_F(Draft, who_has_nobody_to_draw_for_him_learns_what_everybody_can) {
	战士().child<SkillDraftController>("SkillDraftController")->free_now();
	技能(战士()).添加技能(查("战士/裂地斩"));
	技能(战士()).添加技能(查("战士/铁壁反击"));
	获取<SkillDic>().技能列表 = {查("战士/裂地斩"), 查("游侠/狙击箭"), 查("战士/旋风斩")};
	打开(战士());
	点字("刷新（x1）");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"暂时没有可刷新的技能候选"});
	EXPECT_EQ(卡面(), "旋风斩 Level I 主动\n");
	点字("旋风斩");
	点字("获得");
	点字("裂地斩");
	点字("替换");
	EXPECT_TRUE(技能(战士()).是否拥有技能(查("战士/旋风斩")->获取skill_id()));

	技能(战士()).free_now();
	打开(战士());
	EXPECT_TRUE(在打());
}

// --- Cards

TEST_F(Draft, a_card_can_tell_what_a_cast_costs) {
	auto& 卡 = *选->技能卡牌主容器->first<升级卡牌容器>();
	卡.显示精力消耗 = true;
	auto 技能 = 查("战士/裂地斩");
	const std::string 描述 = 技能->获取面向玩家描述();
	for (auto& [选项, 文本] : std::initializer_list<std::pair<std::optional<SkillOfferData>, std::string>>{
	         {SkillOfferData::创建新技能(技能), 描述 + "\n精力 3"},
	         {SkillOfferData::创建技能升级(技能, 1), "伤害提高到6.5倍。"},
	         {{}, 卡.空描述}}) {
		卡.set_offer_data(选项);
		EXPECT_EQ(卡.text->text(), 文本);
	}
}

TEST_F(Draft, every_text_has_room_on_its_card) {
	auto& 卡 = *选->技能卡牌主容器->first<升级卡牌容器>();
	auto 放得下 = [&](const SkillOfferData& 选项) {
		卡.set_offer_data(选项);
		EXPECT_LE(卡.text->layout().size().y, 卡.text->size().y) << 卡.title->text() << ": " << 卡.text->text();
		EXPECT_LT(卡.title->rect().end().x, 卡.技能等级标签->rect().position.x) << 卡.title->text();
	};
	选->set_visible(true);
	for (Id 池 : {Id("objects/技能/技能池/战士"), Id("objects/技能/技能池/游侠")})
		for (auto& [技能, 权重, 新, 升] : tree.resources().load<SkillPoolData>(池)->条目列表) {
			放得下(SkillOfferData::创建新技能(技能));
			放得下(SkillOfferData::创建技能升级(技能, 1));
			放得下(SkillOfferData::创建技能进阶入口(技能, 2));
			for (auto& 分支 : 技能->获取合法进阶选项()) 放得下(SkillOfferData::创建技能分支(分支));
		}
}
