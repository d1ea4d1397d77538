#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_floater.h"
#include "code/物品/relic_resource.h"
#include "code/物品/装备特效.h"
#include "code/玩家数据/character_definition_data.h"
#include "tests/fighters.h"

namespace {
struct 记录本 : Node, 玩家提醒 {
	std::string 内容;
	std::string 取() { return std::exchange(内容, {}); }
};

// Records every call.
class 记事特效 : public EquipmentEffectResource {
public:
	void 装备时生效(EquipNode& 装备) override { 记下(装备, "+"); }
	void 卸下时失效(EquipNode& 装备) override { 记下(装备, "-"); }
	void 接续计数(const EquipmentEffectResource& 之前的) override { 次数 = static_cast<const 记事特效&>(之前的).次数; }
	double 修正最终属性(Id 属性名, double 当前值, EquipNode&) override {
		return 属性名 == "最大血量" ? 当前值 * 血量倍率 : 当前值;
	}
	void 受击前处理(装备效果上下文& 上下文, EquipNode& 装备) override {
		记下(装备, "受击前");
		上下文.攻击数据->set(攻击键::基础伤害, 上下文.攻击数据->get(攻击键::基础伤害) + 加伤);
		if (换装) 装备.设置装备资源("头盔", nullptr);
	}
	void 受击后处理(装备效果上下文& 上下文, EquipNode& 装备) override {
		记下(装备, "受击后" + std::to_string(int(上下文.结算结果->最终伤害)));
		if (反弹 > 0) 装备.对攻击者造成真实伤害(*上下文.攻击数据, 反弹);
	}
	void 造成任意伤害后处理(装备效果上下文&, EquipNode& 装备) override { 记下(装备, "任意"); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备) override {
		记下(装备, "命中" + std::to_string(++次数));
		显示图标 ? 报告圣遗物实际触发(装备, "命中") : 报告装备实际触发(装备, "命中", 上下文.标识);
	}
	void 击杀后处理(装备效果上下文&, EquipNode& 装备) override { 记下(装备, "击杀"); }
	void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode&) override {
		if (改法力) 消耗.法力 = *改法力;
		if (改生命) 消耗.生命 = *改生命;
	}
	double 修改经验收益倍率(double 当前倍率, EquipNode&) override { return 当前倍率 - 0.75; }

	std::string 名称;
	double 血量倍率 = 1, 加伤 = 0, 反弹 = 0;
	bool 换装 = false, 显示图标 = false;
	std::optional<double> 改法力, 改生命;
	FIELDS(记事特效, EquipmentEffectResource, 名称, 血量倍率, 加伤, 反弹, 换装, 显示图标, 改法力, 改生命)

private:
	void 记下(EquipNode& 装备, const std::string& 事) const {
		if (auto 本子 = singleton<记录本>(装备); 本子 && !名称.empty()) 本子->内容 += 名称 + 事 + " ";
	}
	int 次数 = 0;
};
DEFINE_FIELDS(记事特效)

class 装备测试 : public 战场 {
protected:
	记录本& 本子 = tree.root().make_child<记录本>("记录本");
	主角色& 战士 = 放上英雄("warrior_1", 0);
	EquipNode& 装备 = *战士.child<EquipNode>("Equip_node");
	Stats& 属性 = *战士.属性节点;

	装备测试() {
		本子.消息提醒.connect(本子, [this](const std::string& 文本) { 本子.内容 += 文本; });
	}
	// A new item, registered under its name so that saves can find it; equal items share this path.
	template <class T> Res<T> 物品(Id 名称, Value::Dict 字段 = {}) {
		字段.set("类", T::static_class().name);
		auto 新的 = tree.define<T>(std::move(字段));
		新的.edit().set_path(名称);
		tree.resources().add(名称, 新的);
		return 新的;
	}
	static Value 特效(Value::Dict 字段) {
		字段.set("类", "记事特效");
		return Value::List{std::move(字段)};
	}
	static Value 修正(const char* 属性名, const char* 模式, double 数值) {
		return Value::Dict{{"属性名", 属性名}, {"修正模式", 模式}, {"数值", 数值}};
	}
	std::string 穿上(Id 槽位, const Res<物品定义>& 物品) {
		return 装备.设置装备资源(槽位, 物品).reason.str() + 本子.取();
	}
	HitResult 被打(战斗者& 谁, Node& 攻击者, double 伤害, std::int64_t 编号 = 0) {
		return 打(谁, 伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击者, 攻击者);
			攻击.set(攻击键::普通攻击编号, 编号);
		});
	}
};
}

// --- What a hero can wear

TEST_F(装备测试, a_hero_wears_what_fits_the_slot_and_himself) {
	auto 剑 = 物品<MainWeaponResource>("剑");
	auto 弓 = 物品<MainWeaponResource>("弓", {{"武器大类", "远程"}});
	auto 法杖 = 物品<MainWeaponResource>("法杖", {{"武器大类", "远程"}, {"远程武器类别", "法杖"}});
	auto 箭袋 = 物品<OffhandWeaponResource>("箭袋", {{"需要主武器大类", "远程"}});
	auto 盾 = 物品<OffhandWeaponResource>("盾", {{"需要主武器大类", "近战"}});
	auto 帽 = 物品<HelmetResource>("帽");
	auto 她的 = 物品<RelicResource>("她的", {{"专属职业标识", "ranger_1"}});
	struct {
		const char *标识, *槽位;
		Res<物品定义> 物品;
		std::string 原因和提示;
	} 表[] = {
	    {"warrior_1", "主武器", 剑, ""},
	    {"warrior_1", "主武器", 弓, "main_weapon_category_not_allowed该角色只能装备近战武器"},
	    {"warrior_1", "副武器", 箭袋, "offhand_category_not_allowed该副手装备与角色武器类型不符"},
	    {"warrior_1", "副武器", 盾, ""},
	    {"warrior_1", "头盔", 剑, "invalid_equipment_type"},
	    {"warrior_1", "鞋", 帽, "invalid_slot"},
	    {"warrior_1", "圣遗物", 她的, "role_locked_relic"},
	    {"ranger_1", "主武器", 剑, "main_weapon_category_not_allowed该角色只能装备弓"},
	    {"ranger_1", "主武器", 法杖, "main_weapon_subcategory_not_allowed该角色只能装备弓"},
	    {"ranger_1", "主武器", 弓, ""},
	    {"ranger_1", "副武器", 箭袋, ""},
	    {"ranger_1", "圣遗物", 她的, ""},
	    {"ranger_1", "圣遗物", nullptr, ""},
	};
	auto& 游侠 = 放上英雄("ranger_1", 100);
	for (auto& 行 : 表) {
		auto& 身上 = *(行.标识 == 战士.获取存档角色标识().str() ? 战士 : 游侠).child<EquipNode>("Equip_node");
		Id 槽位{std::string(行.槽位)};
		auto 之前 = 身上.获取装备资源(槽位);
		auto 结果 = 身上.设置装备资源(槽位, 行.物品);
		EXPECT_EQ(结果.reason.str() + 本子.取(), 行.原因和提示) << 行.标识 << " " << 行.槽位;
		EXPECT_EQ(bool(结果), 行.原因和提示.empty());
		if (!结果) EXPECT_EQ(身上.获取装备资源(槽位), 之前);
	}
	装备.主武器允许大类.clear();
	EXPECT_EQ(穿上("主武器", 法杖) + 穿上("副武器", 箭袋), "");
}

TEST_F(装备测试, no_relic_is_worn_twice_and_the_third_counts_only_while_its_slot_does) {
	auto 牙 = 物品<RelicResource>("牙", {{"特效资源列表", 特效({{"名称", "牙"}})}}), 铃 = 物品<RelicResource>("铃");
	EXPECT_EQ(穿上("圣遗物3", 牙), "");
	EXPECT_EQ(穿上("圣遗物", 牙), "牙+ ");
	EXPECT_EQ(穿上("圣遗物", 牙), "牙- 牙+ ") << "the same one again, as a new copy";
	EXPECT_EQ(穿上("圣遗物2", 牙), "duplicate_relic");
	装备.设置第三圣遗物槽位启用(true);
	EXPECT_EQ(本子.取(), "牙+ ");
	EXPECT_EQ(穿上("圣遗物", 牙), "duplicate_relic");
	EXPECT_EQ(装备.获取已装备资源列表().size(), 2u);
	装备.设置第三圣遗物槽位启用(true);
	装备.设置第三圣遗物槽位启用(false);
	EXPECT_EQ(本子.取(), "牙- ");
	EXPECT_NE(装备.获取装备资源("圣遗物"), 牙) << "he has a copy of his own";
}

// --- Stats

TEST_F(装备测试, stats_are_his_own_then_pieces_effects_and_growth) {
	auto& 本局 = tree.root().make_child<GlobalData>("GlobalData");
	const std::pair<Id, double> 基础[]{{Id("最大血量"), 100}};
	装备.设置等级基础属性(基础, true);
	int 刷新 = 0;
	装备.装备已刷新.connect(本子, [&] { 刷新++; });
	auto 血量 = [&](Id 槽位, const Res<物品定义>& 新的) {
		穿上(槽位, 新的);
		return 属性.最大血量;
	};
	auto 剑 = 物品<MainWeaponResource>("剑", {{"数值修正列表", Value::List{修正("最大血量", "加法", 20)}}});
	auto 盔 = 物品<HelmetResource>(
	    "盔", {{"数值修正列表", Value::List{修正("最大血量", "倍率", 0.5), 修正("没有这个", "加法", 1)}}});
	auto 甲 = 物品<ArmorResource>("甲", {{"特效资源列表", 特效({{"血量倍率", 2}})}});
	EXPECT_EQ(血量("头盔", 盔), 150);
	EXPECT_EQ(血量("主武器", 剑), 180) << "in the order of the slots";
	EXPECT_EQ(血量("护甲", 甲), 360);
	装备.增加消耗品成长("最大血量", 10);
	装备.增加套装成长属性("一套", "最大血量", 5);
	装备.增加套装成长属性("两套", "最大血量", 5);
	EXPECT_EQ(属性.最大血量, 380) << "no effect doubles what he has gained";
	装备.移除套装成长属性来源("一套");
	EXPECT_EQ(属性.最大血量, 375);
	EXPECT_EQ(属性.血量, 100) << "more room does not heal";
	刷新 = 0;
	装备.增加消耗品成长("移动速度", 10);
	装备.增加消耗品成长("最大血量", 0);
	EXPECT_EQ(刷新, 0);

	本局.增加全员最大生命诅咒扣减(1000);
	EXPECT_EQ(血量("护甲", nullptr), 1);
	EXPECT_EQ(属性.血量, 1);
	auto& 下一局 = 放上英雄("warrior_1", 0);
	本局.重置本局();
	下一局.child<EquipNode>("Equip_node")->重置本局();
	EXPECT_EQ(下一局.属性节点->血量, 140) << "a curse ends with its run";
}

TEST_F(装备测试, a_new_level_brings_the_energy_that_it_adds) {
	auto 升级 = [&](double 最大精力) {
		const std::pair<Id, double> 基础[]{{Id("最大精力"), 最大精力}};
		装备.设置等级基础属性(基础, false);
		return 属性.精力;
	};
	升级(10);
	属性.设置精力(3);
	EXPECT_EQ(升级(12), 5);
	EXPECT_EQ(升级(4), 4);
}

// --- Fights

TEST_F(装备测试, every_moment_of_a_hit_reaches_the_effects_in_the_order_of_the_slots) {
	auto& 怪物 = 放上敌人(40);
	怪物.属性节点->最大血量 = 怪物.属性节点->血量 = 30;
	穿上("护甲", 物品<ArmorResource>("甲", {{"特效资源列表", 特效({{"名称", "甲"}, {"反弹", 4}})}}));
	穿上("主武器", 物品<MainWeaponResource>("剑", {{"特效资源列表", 特效({{"名称", "剑"}, {"加伤", 5}})}}));
	EXPECT_EQ(被打(战士, 怪物, 10).最终伤害, 15);
	EXPECT_EQ(本子.取(), "剑受击前 甲受击前 剑受击后15 甲受击后15 剑任意 甲任意 剑命中1 甲命中1 ")
	    << "what is thrown back is a hit of his own";
	EXPECT_EQ(怪物.属性节点->血量, 26);
	被打(怪物, 战士, 26);
	EXPECT_EQ(本子.取(), "剑任意 甲任意 剑命中2 甲命中2 剑击杀 甲击杀 ");
	EXPECT_EQ(装备.对攻击者造成真实伤害({}, 5).最终伤害, 0);
	Record 死者的攻击;
	死者的攻击.set(攻击键::攻击者, 怪物);
	装备.对攻击者造成真实伤害(死者的攻击, 5);
	EXPECT_EQ(怪物.获取最近受击攻击数据().get(攻击键::基础伤害), 26) << "nobody sees a corpse being hit";
	EXPECT_EQ(装备.获取经验收益倍率(), 0) << "never below";
}

TEST_F(装备测试, a_hook_may_change_what_he_wears) {
	auto& 怪物 = 放上敌人(40);
	穿上("头盔", 物品<HelmetResource>("盔", {{"特效资源列表", 特效({{"名称", "盔"}})}}));
	穿上("护甲", 物品<ArmorResource>("甲", {{"特效资源列表", 特效({{"名称", "甲"}})}}));
	穿上("主武器", 物品<MainWeaponResource>("剑", {{"特效资源列表", 特效({{"名称", "剑"}, {"换装", true}})}}));
	被打(战士, 怪物, 1);
	EXPECT_EQ(本子.取(), "剑受击前 盔- 甲受击前 剑受击后1 甲受击后1 ");
}

TEST_F(装备测试, two_wearers_of_one_piece_count_apart_and_a_relic_goes_on_counting_after_the_forge) {
	auto& 怪物 = 放上敌人(40);
	怪物.属性节点->最大血量 = 怪物.属性节点->血量 = 1000;
	auto& 游侠 = 放上英雄("ranger_1", 100);
	auto 牙 = 物品<RelicResource>(
	    "牙", {{"特效资源列表", 特效({{"名称", "牙"}})},
	           {"等级配置列表", Value::List{Value::Dict{{"等级", 2}, {"参数覆盖", Value::Dict{{"名称", "尖牙"}}}}}}});
	穿上("圣遗物", 牙);
	游侠.child<EquipNode>("Equip_node")->设置装备资源("圣遗物", 牙);
	被打(怪物, 战士, 1), 被打(怪物, 战士, 1), 本子.取();
	被打(怪物, 游侠, 1);
	EXPECT_EQ(本子.取(), "牙任意 牙命中1 ");

	auto 他的 = 装备.获取装备资源("圣遗物").as<RelicResource>();
	EXPECT_EQ(穿上("圣遗物", nullptr), "牙- ");
	他的.edit().设置当前等级(2);
	EXPECT_EQ(穿上("圣遗物", 他的), "尖牙+ ");
	被打(怪物, 战士, 1);
	EXPECT_EQ(本子.取(), "尖牙任意 尖牙命中3 ");
	EXPECT_EQ(牙->获取当前等级(), 1);
}

TEST_F(装备测试, a_piece_lights_up_once_for_each_event) {
	auto& 怪物 = 放上敌人(40);
	怪物.属性节点->最大血量 = 怪物.属性节点->血量 = 1000;
	装备.装备视觉触发.connect(
	    本子, [&](Id 槽位, const EquipmentResource&, Id 类型) { 本子.内容 += 槽位.str() + 类型.str() + " "; });
	穿上("圣遗物", 物品<RelicResource>("徽", {{"特效资源列表", 特效({})}}));
	穿上("头盔", 物品<HelmetResource>("帽", {{"数值修正列表", Value::List{修正("闪避值", "加法", 100)}}}));
	穿上("护甲", 物品<ArmorResource>("甲"));
	被打(怪物, 战士, 1, 7), 被打(怪物, 战士, 1, 7);
	EXPECT_EQ(本子.取(), "圣遗物命中 ");
	被打(怪物, 战士, 1, 8);
	EXPECT_EQ(本子.取(), "圣遗物命中 ");
	被打(战士, 怪物, 1, 1), 被打(战士, 怪物, 0, 2);
	EXPECT_EQ(本子.取(), "头盔承伤属性生效 护甲承伤属性生效 ");
	打(战士, 5, [](Record& 攻击) { 攻击.set(攻击键::是否真实伤害, false); });
	EXPECT_EQ(本子.取(), "头盔闪避生效 ") << "only what helps to dodge";
}

TEST_F(装备测试, a_relic_that_acts_shows_its_icon_beside_the_hero) {
	auto& 怪物 = 放上敌人(40);
	穿上("圣遗物", 物品<RelicResource>("无图", {{"特效资源列表", 特效({{"显示图标", true}})}}));
	被打(怪物, 战士, 1);
	EXPECT_FALSE(tree.root().first<RelicFloater>());
	穿上("圣遗物2",
	     物品<RelicResource>("有图", {{"mini_icon", "图片/物品/木剑"}, {"特效资源列表", 特效({{"显示图标", true}})}}));
	被打(怪物, 战士, 1);
	auto 浮标 = tree.root().first<RelicFloater>();
	ASSERT_TRUE(浮标);
	EXPECT_EQ(浮标->children().size(), 2u) << "one icon and its model";
	auto& 图标 = static_cast<Node2D&>(*浮标->children().back());
	EXPECT_EQ(图标.world_position(), 战士.world_position() + 浮标->前上方偏移);
}

TEST_F(装备测试, effects_have_a_say_in_what_a_skill_costs) {
	属性.最大精力 = 属性.精力 = 10;
	属性.设置血量(50);
	auto 支付 = [&](double 精力, double 生命 = 0) {
		auto 结果 = 装备.尝试支付主动技能消耗(精力, 生命);
		return 结果.reason.str() + std::to_string(int(结果.实际精力消耗)) + "/" + std::to_string(int(结果.需要精力)) +
		       " " + std::to_string(int(结果.实际生命消耗)) + "/" + std::to_string(int(结果.需要生命));
	};
	EXPECT_EQ(支付(10), "10/10 0/0");
	EXPECT_EQ(支付(1), "not_enough_energy0/1 0/0");
	EXPECT_EQ(支付(0, 50), "not_enough_health0/0 0/50");
	EXPECT_EQ(支付(0, 20), "0/0 20/20");
	穿上("头盔", 物品<HelmetResource>("盔", {{"特效资源列表", 特效({{"改法力", 0}, {"改生命", 9}})}}));
	EXPECT_EQ(支付(5), "0/0 9/9") << "the older name counts where only that was changed";
	EXPECT_EQ(属性.血量, 21);
}

// --- Graphics

TEST_F(装备测试, the_weapon_is_in_his_hand_and_stays_in_its_swing_when_something_else_changes) {
	auto& 英雄 = tree.add_scene<主角色>("objects/角色/warrior_1");
	auto& 身上 = *英雄.child<EquipNode>("Equip_node");
	Node* 木剑 = 身上.获取槽位实例节点("主武器");
	ASSERT_TRUE(木剑);
	const Value 外观 = Value::Dict{{"类", "Node2D"}};
	身上.设置装备资源("副武器", 物品<OffhandWeaponResource>("盾", {{"对应节点", 外观}}));
	tree.frame(0);
	auto 图形 = 英雄.child("graphics")->children();
	EXPECT_EQ(图形[图形.size() - 2], 木剑);
	EXPECT_EQ(图形.back(), 身上.获取槽位实例节点("副武器")->parent()) << "the shield over the weapon";

	身上.设置装备资源("头盔", 物品<HelmetResource>("帽", {{"对应节点", 外观}}));
	EXPECT_EQ(身上.获取槽位实例节点("主武器"), 木剑);
	auto 便帽 = 英雄.find<CanvasNode>("graphics/头盔节点/便帽");
	EXPECT_EQ(身上.获取槽位实例节点("头盔")->parent(), 便帽->parent());
	EXPECT_FALSE(便帽->visible());
	身上.设置装备资源("主武器", 物品<MainWeaponResource>("铁剑", {{"对应节点", "objects/weapon/铁剑"}}));
	EXPECT_EQ(英雄.武器控制节点.get(), 身上.获取槽位实例节点("主武器")->first<武器组件>());
	身上.设置装备资源("主武器", nullptr);
	身上.设置装备资源("头盔", nullptr);
	EXPECT_FALSE(身上.获取槽位实例节点("头盔"));
	EXPECT_TRUE(便帽->visible());
	EXPECT_FALSE(英雄.first<武器组件>());
}

TEST(Equipment, heroes_set_out_with_the_weapon_of_their_definition) {
	TestTree tree;
	for (Id 标识 : {Id("warrior_1"), Id("ranger_1")}) {
		auto 定义 = tree.resources().load<CharacterDefinitionData>(Id("objects/角色/定义/" + 标识.str()));
		auto& 身上 = *tree.add_scene(定义->角色场景->path()).child<EquipNode>("Equip_node");
		EXPECT_EQ(身上.获取装备资源("主武器"), 定义->初始主武器);
		EXPECT_TRUE(身上.主武器是否允许(*定义->初始主武器));
	}
}

// --- Saves

TEST_F(装备测试, a_checkpoint_brings_everything_back) {
	Value 等级 = Value::List{Value::Dict{{"重铸标识", "利刃"}}};
	auto 牙 = 物品<RelicResource>("牙", {{"重铸选项列表", 等级}, {"特效资源列表", 特效({{"名称", "牙"}})}});
	穿上("主武器", 物品<MainWeaponResource>("剑", {{"数值修正列表", Value::List{修正("最大血量", "加法", 20)}}}));
	装备.设置第三圣遗物槽位启用(true);
	穿上("圣遗物3", 牙);
	auto 他的 = 装备.获取装备资源("圣遗物3").as<RelicResource>();
	他的.edit().设置当前等级(2);
	EXPECT_TRUE(他的.edit().设置当前重铸标识("利刃"));
	装备.增加消耗品成长("最大精力", 3);
	装备.增加套装成长属性("一套", "最大血量", 5);
	const Value 快照 = 装备.导出本局存档();
	const double 血量 = 属性.最大血量, 精力 = 属性.最大精力;

	auto& 后来 = 放上英雄("warrior_1", 0);
	auto& 身上 = *后来.child<EquipNode>("Equip_node");
	身上.设置装备资源("头盔", 物品<HelmetResource>("帽", {{"特效资源列表", 特效({{"名称", "帽"}})}}));
	本子.取();
	ASSERT_TRUE(身上.导入本局存档(快照));
	EXPECT_EQ(本子.取(), "帽- 牙+ ");
	EXPECT_EQ(身上.导出本局存档(), 快照);
	EXPECT_EQ(后来.属性节点->最大血量, 血量);
	EXPECT_EQ(后来.属性节点->最大精力, 精力);
	auto 新的 = 身上.获取装备资源("圣遗物3").as<RelicResource>();
	EXPECT_NE(新的, 他的);
	EXPECT_EQ(新的->获取当前重铸标识(), Id("利刃"));

	EXPECT_TRUE(身上.导入本局存档({})) << "older than equipment";
	EXPECT_EQ(身上.导出本局存档(), 快照);
}

TEST_F(装备测试, a_damaged_checkpoint_is_refused_and_changes_nothing) {
	物品<MainWeaponResource>("弓", {{"武器大类", "远程"}});
	物品<RelicResource>("牙");
	const Value 好的 = 装备.导出本局存档();
	auto 改 = [&](std::string_view 键, Value 值) {
		Value 坏的 = 好的;
		坏的.as_dict()->set(键, std::move(值));
		return 坏的;
	};
	auto 改槽 = [&](std::size_t 槽, std::string_view 键, Value 值) {
		Value 坏的 = 好的;
		(*(*坏的.as_dict())["slots"].as_list())[槽].as_dict()->set(键, std::move(值));
		return 坏的;
	};
	Value 牙二级 = 改槽(4, "resource_path", "牙"), 牙错 = 牙二级;
	auto 条目 = [](Value& 存档) { return (*(*存档.as_dict())["slots"].as_list())[4].as_dict(); };
	条目(牙二级)->set("relic_instance", Value::Dict{{"等级", 3}});
	条目(牙错)->set("relic_instance", 5);
	struct {
		Value 存档;
		const char* 原因;
	} 表[] = {
	    {改("consumable_growth", 1), "invalid_consumable_growth"},
	    {改("consumable_growth", Value::Dict{{"移动速度", 1}}), "unknown_consumable_growth_stat"},
	    {改("set_growth", 1), "invalid_set_growth"},
	    {改("set_growth", Value::Dict{{"", Value::Dict()}}), "invalid_set_growth_source"},
	    {改("set_growth", Value::Dict{{"一套", Value::Dict{{"", 1}}}}), "unknown_set_growth_stat"},
	    {改("slots", 1), "invalid_equipment_slots"},
	    {改("slots", Value::List(6)), "equipment_slot_count_mismatch"},
	    {改("slots", Value::List(7)), "invalid_equipment_entry"},
	    {改槽(1, "slot_id", "鞋"), "unknown_equipment_slot"},
	    {改槽(1, "slot_id", "主武器"), "duplicate_equipment_slot"},
	    {改槽(0, "resource_path", "没有这个"), "missing_equipment_resource"},
	    {改槽(0, "resource_path", "弓"), "equipment_type_mismatch"},
	    {改槽(0, "resource_path", "牙"), "equipment_type_mismatch"},
	    {牙二级, "relic_instance_level_out_of_range"},
	    {牙错, "invalid_relic_instance_data"},
	};
	for (auto& 行 : 表) {
		EXPECT_EQ(装备.导入本局存档(行.存档).reason.str(), 行.原因);
		EXPECT_EQ(装备.导出本局存档(), 好的);
	}
	EXPECT_EQ(本子.取(), "") << "nobody is told why he may not wear it";
	EXPECT_TRUE(装备.导入本局存档(改槽(4, "resource_path", "牙")));
}

// --- Relics

TEST(Relics, cost_what_is_listed_or_what_their_rarity_does) {
	auto 圣遗物 = make_resource<RelicResource>();
	auto& 它 = 圣遗物.edit();
	EXPECT_EQ(它.获取下一级消耗锻砂(), 2);
	EXPECT_EQ(它.获取下一级消耗锻砂(2), 0);
	EXPECT_EQ(它.获取重铸消耗锻砂(), 3);
	它.升级消耗列表 = {3, 9};
	它.重铸消耗锻砂 = 1;
	它.等级上限 = 3;
	EXPECT_EQ(它.获取下一级消耗锻砂(), 2);
	EXPECT_EQ(它.获取下一级消耗锻砂(2), 7);
	EXPECT_EQ(它.获取重铸消耗锻砂(), 2);
	它.升级消耗列表 = {0};
	它.重铸消耗锻砂 = 0;
	std::string 费用;
	for (auto 品质 : {稀有度::白色, 稀有度::绿色, 稀有度::蓝色, 稀有度::紫色, 稀有度::金色, 稀有度::红色}) {
		它.稀有度等级 = 品质;
		费用 += std::to_string(它.获取下一级消耗锻砂()) + "/" + std::to_string(它.获取重铸消耗锻砂()) + " ";
	}
	EXPECT_EQ(费用, "2/4 3/6 5/9 9/15 12/19 15/24 ");
}

TEST(Relics, a_copy_has_a_level_and_a_reforge_of_its_own) {
	auto 模板 = make_resource<RelicResource>();
	模板.edit().重铸选项列表 = {{.重铸标识 = "利刃"}};
	模板.edit().详细属性文本 = "平常";
	模板.edit().等级配置列表 = {{.等级 = 1, .详细属性文本 = " \n"}, {.等级 = 2, .详细属性文本 = "更强"}};
	EXPECT_FALSE(模板.edit().设置当前等级(2));
	EXPECT_FALSE(模板.edit().设置当前重铸标识("利刃"));
	EXPECT_EQ(模板.edit().导入实例数据({}).reason, Id("relic_not_independent"));

	auto 一份 = RelicResource::确保独立实例(模板), 另一份 = RelicResource::确保独立实例(模板);
	EXPECT_EQ(RelicResource::确保独立实例(一份), 一份);
	EXPECT_EQ(一份->获取唯一标识(), 另一份->获取唯一标识());
	EXPECT_FALSE(一份.edit().设置当前重铸标识("利刃")) << "only on the highest level";
	EXPECT_EQ(一份->获取当前等级详细文本(), "平常");
	EXPECT_TRUE(一份.edit().设置当前等级(9));
	EXPECT_EQ(一份->获取当前等级(), 2);
	EXPECT_EQ(一份->获取当前等级详细文本(), "更强");
	EXPECT_FALSE(一份.edit().设置当前重铸标识("别的"));
	EXPECT_TRUE(一份.edit().设置当前重铸标识("利刃"));
	EXPECT_EQ(一份->创建独立实例()->导出实例数据(), 一份->导出实例数据()) << "as the forge shows what would come of it";
	EXPECT_EQ(另一份->获取当前等级(), 1);

	struct {
		Value 记录;
		const char* 原因;
	} 表[] = {
	    {5, "invalid_relic_instance_data"},
	    {Value::Dict{{"等级", 0}}, "invalid_relic_instance_level"},
	    {Value::Dict{{"重铸标识", 1}}, "invalid_relic_instance_reforge"},
	    {Value::Dict{{"等级", 3}}, "relic_instance_level_out_of_range"},
	    {Value::Dict{{"重铸标识", "别的"}}, "unknown_relic_reforge"},
	    {Value::Dict{{"等级", 1}, {"重铸标识", "利刃"}}, ""},
	};
	for (auto& 行 : 表) EXPECT_EQ(另一份.edit().导入实例数据(行.记录).reason.str(), 行.原因);
	EXPECT_EQ(另一份->获取当前重铸标识(), Id("利刃"));
	EXPECT_TRUE(另一份.edit().导入实例数据({}));
	EXPECT_EQ(另一份->获取当前重铸标识(), Id());
}

TEST(Relics, effects_are_set_up_for_their_level) {
	auto 自带 = make_resource<记事特效>(), 换上 = make_resource<记事特效>();
	换上.edit().名称 = "换上";
	RelicResource 圣遗物;
	圣遗物.特效资源列表 = {自带};
	圣遗物.等级配置列表 = {{.等级 = 1, .参数覆盖 = {{Id("加伤"), 2}}}, {.等级 = 3, .特效覆盖列表 = {nullptr, 换上}}};
	auto 看 = [&](int 等级) {
		auto 副本 = 圣遗物.创建等级特效副本列表(等级, "利刃").at(0).as<记事特效>();
		EXPECT_EQ(副本->当前重铸标识, Id("利刃"));
		return 副本->名称 + std::to_string(int(副本->加伤)) + " " + std::to_string(副本->当前等级);
	};
	EXPECT_EQ(看(1), "2 1");
	EXPECT_EQ(看(2), "2 2") << "level 1 stands in for a level without data";
	EXPECT_EQ(看(3), "换上0 3");
	EXPECT_EQ(自带->加伤, 0);
}
