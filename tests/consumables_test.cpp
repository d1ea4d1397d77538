#include "code/战斗/level_node.h"
#include "code/核心/game.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/system/text.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
struct 试进程 : Node, 安静进程 {
	Res<EncounterEventResource> 事件;
	Res<EncounterEventResource> 获取当前事件资源() const override { return 事件; }
	void 开始(EventType 类型) {
		事件 = make_resource<EncounterEventResource>();
		事件.edit().事件类型 = 类型;
		事件开始(*事件);
	}
	void 完成() { 事件完成(*事件); }
};

class Consumables : public 战场 {
protected:
	Game& game = tree.root().make_child<Game>("Game");
	试进程& 进程 = tree.root().make_child<试进程>("Event_system");
	主角色& 英雄 = 放上英雄("warrior_1", 0);
	Stats& 属性 = *英雄.属性节点;
	std::string 提醒;

	Consumables() {
		game.消息提醒.connect(game, [this](const std::string& 文本) { 提醒 = 文本; });
		属性.最大血量 = 100, 属性.最大精力 = 10;
	}
	Res<ConsumableResource> 药(Id 名称) {
		return tree.resources().load<ConsumableResource>(Id("objects/道具/item/" + 名称.str() + "_item"));
	}
	Res<ConsumableResource> 药水(Value::Dict 字段) { return tree.define<ConsumableResource>(std::move(字段)); }
	// Sets the hero's health and energy and lets him use the potion. Returns both values afterwards, or the reason why
	// he couldn't use it.
	std::string 喝(const Res<ConsumableResource>& 药, double 血量, double 精力) {
		属性.设置血量(血量), 属性.设置精力(精力);
		auto 结果 = 药->使用到角色(英雄);
		return 结果 ? real_text(属性.血量) + " " + real_text(属性.精力) : 结果.reason.str();
	}
	// A status that changes how much potions restore.
	void 药效倍率(double 生命, double 精力) {
		auto 效果 = Value::Dict{
		    {"类", "StatusConsumableRecoveryEffectData"}, {"生命药剂恢复倍率", 生命}, {"精力药剂恢复倍率", 精力}};
		属性.添加状态(tree.define<StatusData>({{"状态标识", "药效"}, {"效果列表", Value::List{效果}}}));
	}
};
}

TEST_F(Consumables, restore_what_is_missing) {
	EXPECT_EQ(喝(药("小血瓶"), 50, 4), "80 4");
	EXPECT_EQ(喝(药("小血瓶"), 90, 4), "100 4");
	EXPECT_EQ(喝(药("大蓝瓶"), 50, 9), "50 10");
	EXPECT_EQ(喝(药("活力药剂"), 50, 1), "75 3.5");
	EXPECT_EQ(喝(药("活力药剂"), 100, 9.5), "100 10");
	提醒 = "";
	EXPECT_EQ(喝(药("小血瓶"), 100, 4), "full");
	EXPECT_EQ(提醒, "状态已经是满的");

	Value::Dict 状态{{"状态标识", "微醺"}};
	auto 酒 = 药水({{"恢复血量值", 5}, {"允许满状态使用", true}, {"成功使用后施加状态列表", Value::List{状态}}});
	EXPECT_EQ(喝(酒, 100, 4), "100 4");
	EXPECT_FALSE(属性.获取状态管理器()->拥有状态("微醺")) << "it has restored nothing";
	EXPECT_EQ(喝(酒, 50, 4), "55 4");
	EXPECT_TRUE(属性.获取状态管理器()->拥有状态("微醺"));
}

TEST_F(Consumables, restore_less_to_whom_a_status_says_so) {
	药效倍率(1.2, 0.5);
	EXPECT_EQ(喝(药("小血瓶"), 50, 4), "86 4");
	EXPECT_EQ(喝(药("小蓝瓶"), 50, 4), "50 5.5");
	EXPECT_EQ(喝(药("活力药剂"), 50, 4), "62.5 5.25") << "the smaller of both counts for all of it";
	药效倍率(0, 1);
	EXPECT_EQ(喝(药("小血瓶"), 50, 4), "full");
}

TEST_F(Consumables, are_not_wasted_on_the_fallen) {
	属性.设置等待休息站复活(true);
	for (Id 名称 : {Id("小血瓶"), Id("活力药剂"), Id("经验果实"), Id("抗凝药剂"), Id("红泉药剂"), Id("铁皮药剂")}) {
		提醒 = "";
		EXPECT_EQ(药(名称)->使用到角色(英雄).reason, Id("no_stats")) << 名称.text();
		EXPECT_FALSE(提醒.empty());
	}
}

TEST_F(Consumables, raise_a_maximum_for_the_rest_of_the_run) {
	// The first potion that raises a maximum recalculates the hero's stats, which replaces the maxima that the test has
	// set.
	药("红泉药剂")->使用到角色(英雄);
	const double 血量 = 属性.最大血量, 精力 = 属性.最大精力;
	EXPECT_EQ(喝(药("红泉药剂"), 50, 4), "58 4");
	EXPECT_EQ(属性.最大血量, 血量 + 8);
	EXPECT_EQ(喝(药("抗凝药剂"), 50, 精力), "50 " + real_text(精力 + 1));

	double 显示上限 = 0;
	属性.精力变化.connect(属性, [&](double, double 最大) { 显示上限 = 最大; });
	喝(药水({{"类", "AnticoagulantPotionResource"}, {"使用时补充精力", 0}}), 50, 1);
	EXPECT_EQ(属性.精力, 1);
	EXPECT_EQ(显示上限, 精力 + 2);
	英雄.child("Equip_node")->free_now();
	EXPECT_EQ(喝(药("抗凝药剂"), 50, 4), "no_equip_node");
}

TEST_F(Consumables, a_fruit_gives_a_share_of_a_level) {
	auto& 等级 = *英雄.child<LevelNode>("Level_node");
	auto 成长 = copy_of(等级.成长配置);
	等级.成长配置 = 成长;
	等级.调试禁止自动升级 = true;
	auto 果实 = 药水({{"类", "ExperienceFruitResource"}});
	for (auto [所需, 得到] : {std::pair{37, 9}, {6, 2}, {2, 1}, {0, 0}}) {
		成长.edit().等级列表[0].升级所需经验 = 所需;
		等级.当前经验值 = 0;
		EXPECT_EQ(bool(果实->使用到角色(英雄)), 得到 > 0);
		EXPECT_EQ(等级.当前经验值, 得到) << 所需;
	}
	等级.当前等级 = int(成长->等级列表.size());
	EXPECT_EQ(果实->使用到角色(英雄).reason, Id("max_level"));
}

TEST_F(Consumables, iron_skin_lasts_for_one_event) {
	auto 喝下 = [&] { return 药("铁皮药剂")->使用到角色(英雄).reason; };
	auto 防御倍率 = [&] { return tree.step(0.05), 属性.获取防御倍率(); };
	EXPECT_EQ(喝下(), Id());
	EXPECT_EQ(防御倍率(), 1) << "it waits for the next event";
	EXPECT_EQ(喝下(), Id("already_active"));
	进程.开始(EventType::REST_STATION);
	EXPECT_EQ(防御倍率(), 2);
	EXPECT_TRUE(属性.获取状态管理器()->拥有状态("iron_skin_potion"));
	进程.完成();
	EXPECT_EQ(防御倍率(), 1);

	进程.开始(EventType::SHOP);
	EXPECT_EQ(喝下(), Id());
	进程.完成();
	EXPECT_EQ(防御倍率(), 1) << "bought and drunk in a shop, it is for the fight after it";
	进程.开始(EventType::ENEMY);
	进程.完成();
	EXPECT_EQ(防御倍率(), 1);

	进程.开始(EventType::ENEMY);
	EXPECT_EQ(喝下(), Id());
	EXPECT_EQ(防御倍率(), 2);
	属性.设置致死保留(false);
	属性.设置血量(0);
	EXPECT_EQ(防御倍率(), 1);
	EXPECT_FALSE(英雄.first<IronSkinPotionRunner>());
}
