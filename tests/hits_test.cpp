#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/核心/game.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/状态系统/状态管理器.h"
#include "tests/kit.h"
#include "tests/partners.h"
#include "外部资源/伤害跳字.h"
#include "外部资源/跳字.h"

namespace {
using 记录 = std::vector<std::string>;

// The stand-ins below record the order in which a hit calls them.
class 测试角色 : public 战斗者 {
public:
	void 记录最近受击数据(const Record&) override { 记下("记录"); }
	void 记录敏捷接敌攻击者(const Record&) override { 记下("接敌"); }
	void 处理受击反馈(const Record&, const HitResult&) override { 记下("反馈"); }
	bool 有承伤裁决() const override { return 接受.has_value(); }
	double 裁决最终承伤(const Record&, const HitResult&, double) override { return *接受; }
	void 处理造成角色击杀(Node&, const Record&, const HitResult&) override { 记下("击杀"); }
	void 记下(const char* 事) {
		if (本) 本->push_back(name().str() + 事);
	}
	记录* 本 = nullptr;
	std::optional<double> 接受;
};

class 测试技能 : public Node, public 安静技能 {
public:
	void 处理造成伤害前(Node&, Record& 攻击数据) override {
		记下("修改");
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) + 增加伤害);
	}
	void 通知造成有效命中(Node&, const Record&, const HitResult&) override { 记下("命中"); }
	void 通知完全免伤拦截(const Record&, const HitResult&) override { 记下("拦截"); }
	void 记下(const char* 事) { static_cast<测试角色*>(parent())->记下(事); }
	double 增加伤害 = 0;
};

class 测试装备 : public Node, public 安静装备 {
public:
	void 处理拥有者受击前(Record&) override { 记下("装备受击前"); }
	void 处理拥有者受击后(Record&, const HitResult&) override {
		记下("装备受击后");
		if (反弹) 反弹();
	}
	void 处理拥有者造成任意伤害(Node&, Record&, const HitResult&) override { 记下("装备伤害"); }
	void 处理拥有者造成有效命中(Node&, Record&, const HitResult&) override { 记下("装备命中"); }
	void 处理拥有者击杀(Node&, Record&, const HitResult&) override { 记下("装备击杀"); }
	void 记下(const char* 事) { static_cast<测试角色*>(parent())->记下(事); }
	std::function<void()> 反弹;
};

class 测试奇迹 : public Node, public 安静奇迹 {
public:
	double 修改暴击率加成(const Record&, Node&, double) override { return 暴击; }
	double 修改破甲率加成(const Record&, Node&, double) override { return 破甲; }
	double 修改造成伤害(const Record&, Node&, double 伤害) override { return 伤害 + 1; }
	double 修改承受伤害(Node&, double 伤害, const HitResult&) override { return 伤害 / 2; }
	void 通知攻击被招架(const Record&, Node&, const HitResult&) override { 本->push_back("奇迹招架"); }
	void 通知攻击造成暴击(const Record&, Node&, const HitResult&) override { 本->push_back("奇迹暴击"); }
	记录* 本 = nullptr;
	double 暴击 = -5, 破甲 = 1.4;
};

class 测试跳字 : public Node2D, public 跳字显示 {
public:
	void create_hit_effect(int 数值, Vec2 位置, bool 暴击, bool 破甲) override {
		写((暴击 ? "暴击" : "") + std::to_string(数值) + (破甲 ? "破甲" : ""), 位置);
	}
	void create_miss_effect(Vec2 位置) override { 写("闪避", 位置); }
	void create_招架_effect(int 数值, Vec2 位置) override { 写("招架" + std::to_string(数值), 位置); }
	void create_铁皮_effect(int 数值, Vec2 位置) override { 写("铁皮" + std::to_string(数值), 位置); }
	void create_heal_effect(int 数值, Vec2 位置) override { 写("恢复" + std::to_string(数值), 位置); }
	void create_exp_effect(int, Vec2) override {}
	void create_level_up_effect(Vec2, std::string_view) override {}
	void 写(std::string 什么, Vec2 位置) { 文字.push_back(std::move(什么)), 最后位置 = 位置; }
	记录 文字;
	Vec2 最后位置;
	FIELDS(测试跳字, Node2D)
};
DEFINE_FIELDS(测试跳字)

class 晕眩 : public Node, public 状态管理器 {
public:
	添加状态结果 添加状态(Res<Resource>, double, Object*, 状态上下文, std::optional<double>) override { return {}; }
	bool 拥有状态(Id 标识) const override { return 标识 == Id("stunned"); }
};

// A hero and an enemy who stand in one world.
class 受击测试 : public testing::Test {
protected:
	struct 一方 {
		测试角色& 角色;
		Stats& stats;
		HurtBox& 受击框;
		一方(Node& 世界, Id 名称, Id 组, std::uint32_t 层, Vec2 位置)
		    : 角色(*new 测试角色), stats(*new Stats), 受击框(*new HurtBox) {
			角色.set_name(名称);
			角色.join_group(组);
			角色.set_position(位置);
			stats.set_name("Stats");
			stats.是否启用破甲 = false;
			受击框.set_name("HurtBox");
			受击框.set_layer(层);
			受击框.make_child<Shape>("形状");
			角色.add(std::unique_ptr<Node>(&stats));
			角色.add(std::unique_ptr<Node>(&受击框));
			世界.add(std::unique_ptr<Node>(&角色));
		}
	};

	// A complete attack that nobody can dodge or parry, unless a test allows it.
	Record 攻击(const 一方& 谁, double 伤害) {
		Record 数据;
		数据.set(攻击键::攻击者, 谁.角色);
		数据.set(攻击键::攻击者属性, 谁.stats);
		数据.set(攻击键::基础伤害, 伤害);
		数据.set(攻击键::忽略闪避, true);
		数据.set(攻击键::忽略招架, true);
		return 数据;
	}
	HitResult 打(一方& 目标, Record 数据) { return 目标.受击框.受到武器伤害(数据); }
	void 装上一切() {
		for (auto* 谁 : {&勇士, &怪物}) {
			谁->角色.本 = &本;
			谁->角色.make_child<测试技能>("SkillCaster");
			谁->角色.make_child<测试装备>("Equip_node");
		}
	}
	记录 取走() { return std::exchange(本, {}); }

	TestTree tree;
	Node2D& 世界 = tree.root().make_child<Node2D>("世界");
	测试跳字& 跳字 = 世界.make_child<测试跳字>("伤害跳字容器");
	一方 勇士{世界, "勇士", "主角色", layers::HeroHurtBoxes, {0, 0}};
	一方 怪物{世界, "怪物", "敌人", layers::EnemyHurtBoxes, {40, 0}};
	记录 本;
};
}

// --- The damage of a hit

TEST_F(受击测试, damage_by_defence_and_options) {
	struct {
		const char* 名称;
		double 基础, 防御;
		结算选项 选项;
		double 承受倍率, 最终;
		bool 被抵消;
	} 例子[] = {
	    {"half", 10, 20, {}, 1, 5, false},
	    {"least", 1, 20, {}, 1, 1, true},
	    {"nothing", 0, 20, {}, 1, 0, true},
	    {"little", 0.4, 0, {.忽略防御 = true}, 1, 1, false},
	    {"half away", 2.5, 20, {.忽略防御 = true}, 1, 3, false},
	    {"weakened", 2.4, 0, {}, 0.1, 1, false},
	    {"refused", 9, 0, {}, 0, 0, false},
	    {"not refused", 9, 0, {.忽略伤害承受倍率 = true}, 0, 9, false},
	    {"capped", 100, 50, {}, 1, 30, false},
	    {"true", 10, 20, {.是否真实伤害 = true, .强制暴击 = true}, 1, 10, false},
	    {"forced", 10, 0, {.强制暴击 = true}, 1, 20, false},
	    {"never", 10, 0, {.强制暴击 = true, .禁止暴击 = true}, 1, 10, false},
	    {"fixed", 10, 20, {.强制暴击 = true, .固定最终伤害 = 7}, 1, 7, false},
	};
	for (auto& 例 : 例子) {
		SCOPED_TRACE(例.名称);
		怪物.stats.设置血量(100);
		怪物.stats.设置防御(例.防御);
		怪物.stats.设置伤害承受倍率来源("试", 例.承受倍率);
		例.选项.忽略无敌 = 例.选项.忽略闪避 = 例.选项.忽略招架 = true;
		auto 结果 = 怪物.stats.结算受击(例.基础, nullptr, 2, 例.选项);
		EXPECT_EQ(结果.最终伤害, 例.最终);
		EXPECT_EQ(结果.剩余血量, 100 - 例.最终);
		EXPECT_EQ(结果.是否被防御抵消, 例.被抵消);
	}
}

TEST_F(受击测试, draws_come_in_a_fixed_order) {
	怪物.stats.闪避值 = 30, 怪物.stats.防御 = 20;
	勇士.stats.暴击率 = 50, 勇士.stats.是否启用破甲 = true;
	LogCapture 日志;
	struct {
		std::initializer_list<Random::Draw> 抽取;
		bool 闪避, 招架, 暴击, 破甲;
		double 最终;
	} 例子[] = {{{0.29}, true, false, false, false, 0},
	            {{0.3, 0.119}, false, true, false, false, 0},
	            {{0.3, 0.12, 0.5, 0.1}, false, false, false, false, 6},
	            {{0.3, 0.12, 0.5, 0.09}, false, false, false, true, 10},
	            {{0.3, 0.12, 0.49, 0.1}, false, false, true, false, 18}};
	for (auto& 例 : 例子) {
		tree.random().script(例.抽取);
		auto 结果 = 怪物.stats.结算受击(12, &勇士.stats, 3, {.忽略无敌 = true});
		EXPECT_EQ(std::tuple(结果.是否闪避, 结果.是否招架, 结果.是否暴击, 结果.是否触发破甲, 结果.最终伤害),
		          std::tuple(例.闪避, 例.招架, 例.暴击, 例.破甲, 例.最终));
		EXPECT_EQ(tree.random().scripted(), 0);
	}
	EXPECT_TRUE(日志.has(LogLevel::Info, "已闪避") && 日志.has(LogLevel::Info, "已招架"));

	怪物.角色.make_child<晕眩>("StatusController");
	tree.random().script({0.9, 0.9, 0.9}); // a stunned enemy can't dodge, so none of these random draws is for a dodge
	EXPECT_FALSE(怪物.stats.结算受击(1, &勇士.stats, 2, {.忽略无敌 = true}).是否闪避);
	EXPECT_EQ(tree.random().scripted(), 0);
}

TEST_F(受击测试, immunity_verdict_and_invincibility_stop_a_hit) {
	打(怪物, 攻击(勇士, 10));
	EXPECT_TRUE(打(怪物, 攻击(勇士, 10)).是否无敌);
	EXPECT_EQ(怪物.stats.血量, 90);
	Record 箭 = 攻击(勇士, 10);
	箭.set(攻击键::远程投掷物伤害, true);
	EXPECT_EQ(打(怪物, 箭).最终伤害, 10);

	double 拦截 = 0;
	怪物.stats.完全免伤拦截.connect(怪物.stats,
	                                [&](auto& 来源, double 伤害, auto&) { 拦截 = 伤害 * double(来源.size()); });
	怪物.stats.设置完全免伤来源("盾");
	怪物.stats.设置完全免伤来源("墙");
	// The enemy is also still invincible after the last hit, but immunity is checked first.
	auto 结果 = 打(怪物, 攻击(勇士, 10));
	EXPECT_TRUE(结果.是否被完全拦截);
	EXPECT_EQ(结果.拦截前最终伤害, 10);
	EXPECT_EQ(结果.完全免伤来源, (std::vector<Id>{"盾", "墙"}));
	EXPECT_EQ(拦截, 20);
	怪物.stats.设置完全免伤来源("盾", false);
	怪物.stats.移除完全免伤来源("墙");

	怪物.stats.清除无敌帧();
	怪物.角色.接受 = -1;
	结果 = 打(怪物, 攻击(勇士, 10));
	EXPECT_TRUE(结果.是否被承伤裁决拦截);
	EXPECT_FALSE(怪物.stats.是否处于无敌帧());
	EXPECT_EQ(怪物.stats.血量, 80);
	EXPECT_EQ(跳字.文字, (记录{"10", "10", "0", "0"}));
}

TEST_F(受击测试, a_hero_hears_of_his_last_hit_before_he_falls) {
	勇士.stats.设置血量(10);
	勇士.stats.设置致死保留(true);
	勇士.stats.致命一击被保留.connect(勇士.stats, [](Stats& 谁) { 谁.设置等待休息站复活(true); });
	auto 结果 = 打(勇士, 攻击(怪物, 50));
	EXPECT_EQ(结果.剩余血量, 1);
	EXPECT_TRUE(结果.是否死亡 && 结果.是否本次致死);
	EXPECT_FALSE(勇士.stats.是否处于无敌帧());
	结果 = 打(勇士, 攻击(怪物, 50));
	EXPECT_TRUE(结果.是否死亡 && !结果.是否本次致死);
	EXPECT_EQ(结果.最终伤害, 0);
}

// --- Calls during a hit

TEST_F(受击测试, everybody_has_a_say_in_his_turn) {
	装上一切();
	tree.root().make_child<测试奇迹>("MiracleSystem").本 = &本;
	struct {
		const char* 名称;
		std::function<void(Record&)> 设定;
		记录 顺序;
	} 例子[] = {
	    {"plain",
	     [](Record&) {},
	     {"勇士修改", "怪物记录", "怪物接敌", "怪物装备受击前", "怪物装备受击后", "勇士命中", "勇士装备伤害",
	      "勇士装备命中", "怪物反馈"}},
	    {"critical",
	     [](Record& 数据) { 数据.set(攻击键::强制暴击, true); },
	     {"勇士修改", "怪物记录", "怪物接敌", "怪物装备受击前", "怪物装备受击后", "勇士命中", "勇士装备伤害",
	      "勇士装备命中", "奇迹暴击", "怪物反馈"}},
	    {"parried",
	     [this](Record& 数据) {
		     怪物.stats.防御 = 20;
		     数据.erase(攻击键::忽略招架);
		     tree.random().script({0.0});
	     },
	     {"勇士修改", "怪物记录", "怪物接敌", "怪物装备受击前", "怪物装备受击后", "奇迹招架"}},
	    {"told nobody",
	     [](Record& 数据) {
		     for (auto 键 :
		          {攻击键::跳过攻击前修改, 攻击键::跳过承伤装备特效, 攻击键::跳过攻击者命中通知,
		           攻击键::跳过装备任意伤害特效, 攻击键::跳过装备命中特效, 攻击键::跳过受击反馈, 攻击键::强制暴击})
			     数据.set(键, true);
	     },
	     {"怪物记录", "怪物接敌"}},
	    {"deadly",
	     [](Record& 数据) { 数据.set(攻击键::基础伤害, 999), 数据.set(攻击键::跳过受击反馈, true); },
	     {"勇士修改", "怪物记录", "怪物接敌", "怪物装备受击前", "怪物装备受击后", "勇士命中", "勇士装备伤害",
	      "勇士装备命中", "勇士击杀", "勇士装备击杀", "怪物反馈"}},
	    {"already dead",
	     [](Record&) {},
	     {"勇士修改", "怪物记录", "怪物接敌", "怪物装备受击前", "怪物装备受击后", "勇士装备击杀", "怪物反馈"}},
	};
	LogCapture 日志;
	for (auto& 例 : 例子) {
		Record 数据 = 攻击(勇士, 10);
		数据.set(攻击键::忽略无敌, true);
		例.设定(数据);
		打(怪物, 数据);
		EXPECT_EQ(取走(), 例.顺序) << 例.名称;
	}
}

TEST_F(受击测试, hooks_change_what_they_may) {
	Record 数据 = 攻击(勇士, 10);
	auto& 奇迹 = tree.root().make_child<测试奇迹>("MiracleSystem");
	奇迹.本 = &本;
	EXPECT_EQ(怪物.受击框.受到武器伤害(数据).最终伤害, 11);
	// Bonuses are written into the attack data, limited to their allowed range.
	EXPECT_EQ(数据.get(攻击键::暴击率加成, 9), 0);
	EXPECT_EQ(数据.get(攻击键::破甲率加成), 1);
	EXPECT_EQ(数据.get(攻击键::基础伤害), 10);

	// The same attack again, now by a hero with skills. The skills change only a copy of the attack data.
	auto& 技能 = 勇士.角色.make_child<测试技能>("SkillCaster");
	技能.增加伤害 = 5;
	怪物.stats.清除无敌帧();
	EXPECT_EQ(怪物.受击框.受到武器伤害(数据).最终伤害, 16);
	EXPECT_EQ(数据.get(攻击键::基础伤害), 10);
	技能.free_now();
	怪物.stats.清除无敌帧();
	EXPECT_EQ(怪物.受击框.受到武器伤害(数据).最终伤害, 11);

	// Miracle items reduce only damage to heroes, and only the part that armour hasn't absorbed.
	勇士.stats.增加护甲值来源("甲", 5);
	EXPECT_EQ(打(勇士, 攻击(怪物, 14)).最终伤害, 5);
	EXPECT_EQ(跳字.文字.back(), "5");
}

TEST_F(受击测试, hits_that_are_thrown_back_run_inside_the_first_one) {
	装上一切();
	int 层数 = 0;
	for (auto [谁, 对手] : {std::pair(&怪物, &勇士), std::pair(&勇士, &怪物)})
		谁->角色.child<测试装备>("Equip_node")->反弹 = [&, 谁 = 谁, 对手 = 对手] {
			if (++层数 < 4) 打(*对手, 攻击(*谁, 10 + 层数));
			谁->stats.清除无敌帧();
		};
	auto 结果 = 打(怪物, 攻击(勇士, 10));
	EXPECT_EQ(结果.最终伤害, 10);
	EXPECT_EQ(勇士.stats.血量, 100 - 11);
	// The enemy is still invincible after the hero's hit, so the hit that is thrown back at him doesn't hurt.
	EXPECT_EQ(怪物.stats.血量, 100 - 10);
}

TEST_F(受击测试, only_damage_of_heroes_to_enemies_is_reported) {
	auto& game = tree.root().make_child<Game>("Game");
	std::vector<int> 上报;
	game.我方伤害跳出.connect(game, [&](int 伤害) { 上报.push_back(伤害); });
	打(怪物, 攻击(勇士, 7));
	打(勇士, 攻击(怪物, 8));
	EXPECT_EQ(上报, std::vector{7});
}

// --- Damage and healing shown as numbers

TEST_F(受击测试, numbers_fly_in_the_world_of_who_was_hit) {
	世界.set_position({100, 0});
	怪物.受击框.伤害跳字偏移 = {0, -20};
	打(怪物, 攻击(勇士, 10));
	EXPECT_EQ(跳字.最后位置, (Vec2{40, -20}));
	// A number appears only when the heals add up to a whole point.
	for (int i = 0; i < 3; i++) 怪物.stats.恢复血量(0.4);
	EXPECT_EQ(跳字.最后位置, (Vec2{40, -32}));
	怪物.stats.恢复血量(0);

	auto& 药效 = 怪物.角色.make_child<IronSkinPotionRunner>("药效");
	怪物.stats.防御 = 20;
	怪物.stats.清除无敌帧();
	打(怪物, 攻击(勇士, 10));
	药效.free_now();
	怪物.stats.清除无敌帧();
	打(怪物, 攻击(勇士, 10));
	EXPECT_EQ(跳字.文字, (记录{"10", "恢复1", "铁皮5", "5"}));
}

TEST_F(受击测试, a_world_gets_a_layer_for_its_numbers) {
	跳字.free_now();
	auto& 全局 = tree.add_scene<伤害跳字>("外部资源/伤害跳字");
	auto 最新文字 = [](伤害跳字& 层) { return 层.播放中().empty() ? "" : 层.播放中().back()->文字(); };

	// If a world is still being built, its layer for numbers is added a little later.
	struct 新世界 : Node2D {
		std::function<void()> 建造;
		void enter() override { 建造(); }
	};
	auto 世界 = std::make_unique<新世界>();
	世界->建造 = [&, 世界 = 世界.get()] {
		一方 新怪(*世界, "新怪", "敌人", layers::EnemyHurtBoxes, {});
		打(新怪, 攻击(勇士, 3));
	};
	auto& 新的 = tree.root().add(std::move(世界));
	EXPECT_EQ(最新文字(全局), "3");
	EXPECT_FALSE(新的.child("伤害跳字容器"));
	tree.step(Tree::fixed_step);
	auto 层 = 新的.child<伤害跳字>("伤害跳字容器");
	ASSERT_TRUE(层);
	新的.child<Node>("新怪")->child<Stats>("Stats")->恢复血量(2);
	EXPECT_EQ(最新文字(*层), "+2");

	怪物.stats.清除无敌帧();
	打(怪物, 攻击(勇士, 4));
	EXPECT_EQ(最新文字(*怪物.角色.parent()->child<伤害跳字>("伤害跳字容器")), "4");
}

TEST_F(受击测试, sounds_tell_what_was_hit_and_how) {
	auto& 声音 = tree.root().make_child<SoundManager>("SoundManager");
	for (Id 标识 : 声音.获取P0音效标识()) {
		auto 音频 = make_resource<SoundEffect>();
		音频.edit().layers = {{.attack = 0, .decay = 0.01}};
		音频.edit().set_path(标识);
		声音.注册运行时音频(标识, 音频);
	}
	struct {
		Id 名称, 种类;
		std::function<void(Record&)> 设定;
		记录 音效;
	} 例子[] = {
	    {"史莱姆王", {}, [](Record&) {}, {"SFX_HIT_SLIME"}},
	    {"骑士", "objects/character/哥布林", [](Record&) {}, {"SFX_HIT_GOBLIN"}},
	    {"怪物", "objects/character/兽人战士", [](Record&) {}, {"SFX_HIT_ARMOR"}},
	    {"怪物",
	     {},
	     [](Record& 数据) { 数据.set(攻击键::强制暴击, true), 数据.set(攻击键::击退值, 9); },
	     {"SFX_HIT_FLESH", "SFX_HIT_CRIT", "SFX_COMBAT_KNOCKBACK"}},
	    {"怪物", {}, [](Record& 数据) { 数据.set(攻击键::命中音效标识, "SFX_HIT_BONE"); }, {"SFX_HIT_BONE"}},
	    {"怪物", {}, [](Record& 数据) { 数据.set(攻击键::跳过受击音效, true); }, {}},
	    {"怪物", {}, [](Record& 数据) { 数据.set(攻击键::基础伤害, 0); }, {}},
	    {"怪物", {}, [this](Record&) { 怪物.stats.开始无敌帧(); }, {"SFX_HIT_MISS"}},
	    {"怪物", {}, [this](Record&) { 怪物.stats.设置完全免伤来源("盾"); }, {"SFX_WEAPON_SHIELD"}},
	};
	for (auto& 例 : 例子) {
		怪物.角色.set_name(例.名称);
		怪物.角色.种类 = 例.种类;
		怪物.stats.清除无敌帧();
		Record 数据 = 攻击(勇士, 1);
		例.设定(数据);
		tree.clock().advance(1);
		std::size_t 之前 = tree.sounds().size();
		打(怪物, 数据);
		记录 听到;
		for (auto i = 之前; i < tree.sounds().size(); i++) 听到.emplace_back(tree.sounds()[i].sound->path().text());
		EXPECT_EQ(听到, 例.音效) << 例.名称.text();
	}
}

// --- When a fighter can be found

TEST_F(受击测试, a_hero_cannot_be_touched_while_he_is_invincible) {
	auto 找得到 = [&](一方& 谁) {
		tree.step(Tree::fixed_step);
		return 谁.受击框.can_be_seen() && 谁.受击框.layer() != 0 && 谁.受击框.shapes()[0]->enabled();
	};
	打(勇士, 攻击(怪物, 1));
	打(怪物, 攻击(勇士, 1));
	EXPECT_TRUE(勇士.受击框.can_be_seen()); // his hurt box is switched off only at the end of the step
	EXPECT_FALSE(找得到(勇士));
	EXPECT_TRUE(找得到(怪物));
	勇士.受击框.设置临时碰撞禁用(true);
	勇士.受击框.设置临时碰撞禁用(false);
	EXPECT_FALSE(找得到(勇士));
	tree.step(0.2);
	EXPECT_TRUE(找得到(勇士));

	勇士.受击框.立即关闭受击框();
	勇士.受击框.设置临时碰撞禁用(true);
	EXPECT_FALSE(找得到(勇士));
	勇士.受击框.重新开启受击框();
	EXPECT_TRUE(找得到(勇士));
	EXPECT_EQ(勇士.受击框.layer(), layers::HeroHurtBoxes);
}

TEST_F(受击测试, arrows_still_find_where_an_enemy_was_hit) {
	打(怪物, 攻击(勇士, 1));
	怪物.角色.set_position({80, 0});
	EXPECT_TRUE(怪物.受击框.是否允许游侠无敌帧接触());
	ASSERT_EQ(怪物.受击框.获取游侠击退宽容形状().size(), 1);
	EXPECT_EQ(怪物.受击框.获取游侠击退宽容形状()[0].变换.origin, (Vec2{40, 0}));
	tree.pause();
	tree.step(1);
	tree.pause(false);
	tree.step(14 * Tree::fixed_step);
	EXPECT_FALSE(怪物.受击框.获取游侠击退宽容形状().empty());
	tree.step(Tree::fixed_step);
	EXPECT_TRUE(怪物.受击框.获取游侠击退宽容形状().empty());

	打(怪物, 攻击(勇士, 1));
	怪物.受击框.设置临时碰撞禁用(true);
	EXPECT_TRUE(怪物.受击框.获取游侠击退宽容形状().empty());
	打(勇士, 攻击(怪物, 1));
	EXPECT_TRUE(勇士.受击框.获取游侠击退宽容形状().empty());
}
