#include "code/save_system/长期档案.h"
#include "code/特效/敌人特效.h"
#include "engine/draw/sprite.h"
#include "tests/skills.h"

namespace {
// Holy and burning equipment. The hero doesn't fight by himself; the test makes all hits.
class 神圣装备 : public 效果战场 {
protected:
	神圣装备() {
		装备.自动挂载装备节点 = false;
		tree.add_scene("SoundManager");
		装备.装备视觉触发.connect(英雄, [this](Id, const EquipmentResource&, Id 类型) { 触发[类型]++; });
	}
	void 穿上(Id 槽位, const std::string& 名称) {
		const Id 路径("objects/装备/item/" + 名称 + "_equip_item");
		ASSERT_TRUE(装备.设置装备资源(槽位, tree.resources().load<物品定义>(路径)));
		属性.暴击率 = 0;
	}
	void 挥中(敌人& 谁, int 第几次, double 朝向 = 1, double 伤害 = 1) {
		打(谁, 伤害, [&](Record& 攻击) {
			攻击.set(攻击键::攻击类型, "近战");
			攻击.set(攻击键::普通攻击编号, 第几次);
			攻击.set(攻击键::击退值, 20);
			攻击.set(攻击键::击退方向, 朝向);
			攻击.set(攻击键::攻击者, 英雄);
			攻击.set(攻击键::攻击者属性, 属性);
		});
	}
	void 走(int 步数) { tree.step(步数 * Tree::fixed_step); }
	static bool 在燃烧(敌人& 谁) { return 谁.child<StatusController>("StatusController")->拥有状态("burning"); }

	EquipNode& 装备 = *英雄.child<EquipNode>("Equip_node");
	std::map<Id, int> 触发;
};

// Replaces the player's saved profile. `模式` says whether a run is being restored.
struct 试档案 : Node, 长期档案 {
	const 长期玩家数据& 获取长期玩家数据() const override { return 玩家; }
	操作结果 保存长期玩家数据(const 长期玩家数据改动&) override { return {}; }
	Id 获取本次进入模式() const override { return 模式; }
	std::string 获取当前对局标识() const override { return {}; }
	长期玩家数据 玩家;
	Id 模式 = 进入模式::恢复;
};
}

// --- The greatsword

TEST_F(神圣装备, every_third_swing_calls_a_sword_down_that_throws_everybody_from_where_it_lands) {
	穿上("主武器", "主武器/神圣大剑");
	auto& 钟 = tree.root().make_child<每步>("钟");
	int 听见 = 0;
	for (double 速度 : {1.0, 1.5, 0.5}) {
		SCOPED_TRACE(速度);
		auto &近 = 放(40), &远 = 放(140), &太远 = 放(180);
		英雄.set_position({0, 英雄.position().y});
		int 落地 = 0;
		钟.步 = 0;
		钟.做 = [&] {
			if (钟.步 > 3) {
				if (!落地 && 失血(近) > 3) 落地 = 钟.步;
				return;
			}
			EXPECT_FALSE(tree.root().first("巨剑Pivot"));
			挥中(近, 钟.步), 挥中(远, 钟.步);
			挥中(近, 钟.步 + 100, 1, 0); // a swing that hurts nobody doesn't count
		};
		tree.set_speed(速度);
		tree.step(0.5 / 速度);
		tree.set_speed(1);
		EXPECT_EQ(落地, 15) << "it falls for as many steps at every speed";
		EXPECT_EQ(失血(近), 3 + 37);
		EXPECT_EQ(失血(远), 3 + 37);
		EXPECT_EQ(失血(太远), 0);
		EXPECT_LT(近.world_position().x, 20);
		EXPECT_GT(远.world_position().x, 160);
		auto& 波 = dynamic_cast<Sprite&>(*tree.root().first("地面光外"));
		EXPECT_NEAR(波.to_world(波.shown_size() / 2).x - 波.world_position().x, 76, 4) << "it is seen where it hurts";
		EXPECT_EQ(tree.heard("SFX_WEAPON_HOLY_SLAM"), ++听见);
		tree.step(1);
		EXPECT_FALSE(tree.root().first("巨剑Pivot")) << "the picture goes, and its own blows call no other";
		for (auto 谁 : {&近, &远, &太远}) 谁->free_now();
	}
}

TEST_F(神圣装备, a_sword_in_the_air_lands_without_its_caller_and_hurts_nobody_then) {
	穿上("主武器", "主武器/神圣大剑");
	auto &近 = 放(80), &另一个 = 放(90);
	// The sword is called for one enemy and always hits him. It doesn't find other enemies on this layer.
	近.受击框->set_layer(1 << 9);
	另一个.受击框->set_layer(1 << 9);
	for (int 次 = 1; 次 <= 3; 次++) 挥中(近, 次);
	走(1);
	装备.设置装备资源("主武器", {}); // too late to stop the sword
	tree.step(0.3);
	EXPECT_EQ(失血(近), 3 + 37);
	EXPECT_EQ(失血(另一个), 0);
	穿上("主武器", "主武器/神圣大剑");
	for (int 次 = 4; 次 <= 6; 次++) 挥中(近, 次);
	走(1);
	英雄.free_now();
	tree.step(1);
	EXPECT_EQ(失血(近), 6 + 37);
}

// --- The burning sword

TEST_F(神圣装备, every_third_swing_breathes_fire_over_those_before_him) {
	穿上("主武器", "主武器/浴火法剑");
	for (double 朝向 : {1, -1}) {
		SCOPED_TRACE(朝向);
		auto &身后 = 放(-40 * 朝向), &近 = 放(70 * 朝向), &脆弱 = 放(150 * 朝向, 12), &远 = 放(250 * 朝向),
		     &太远 = 放(270 * 朝向);
		for (int 次 = 1; 次 <= 3; 次++) 挥中(近, 次, 朝向);
		走(1);
		EXPECT_EQ(tree.heard("SFX_WEAPON_BATHING_FIRE"), 朝向 > 0 ? 1 : 2);
		EXPECT_EQ(失血(近), 3 + 12);
		EXPECT_EQ(失血(远), 12);
		EXPECT_TRUE(脆弱.已死亡());
		for (auto 谁 : {&身后, &太远}) EXPECT_EQ(失血(*谁), 0);
		for (auto 谁 : {&身后, &近, &脆弱, &远, &太远}) EXPECT_EQ(在燃烧(*谁), 谁 == &近 || 谁 == &远);
		走(1);
		EXPECT_GT(近.velocity.x * 朝向, 180) << "the swing that has set it off doesn't hold him back";
		EXPECT_NEAR(近.velocity.x, 远.velocity.x, 1);
		tree.step(2);
		EXPECT_EQ(失血(远), 12 + 2 * 3);
		for (auto 谁 : {&身后, &近, &脆弱, &远, &太远}) 谁->free_now();
	}
}

// --- The armour

TEST_F(神圣装备, armour_heals_whom_little_is_left_three_times_and_then_not_for_a_long_while) {
	穿上("护甲", "护甲/神圣铠甲");
	走(1);
	const double 界线 = 属性.最大血量 * 0.3, 一次 = 属性.最大血量 * 0.08;
	属性.设置血量(界线);
	EXPECT_EQ(属性.血量, 界线);
	for (int 回 = 1; 回 <= 2; 回++) {
		属性.设置血量(10);
		for (int 次 = 1; 次 <= 3; 次++) {
			EXPECT_NEAR(属性.血量, 10 + 次 * 一次, 0.01);
			EXPECT_EQ(英雄.first<圣域特效>() && 英雄.first<圣域特效>()->是否正在圣域(), 次 < 3);
			tree.step(3);
		}
		EXPECT_EQ(触发["低血圣域"], 回);
		属性.设置血量(10);
		tree.step(90 - 9 - 0.1);
		EXPECT_EQ(属性.血量, 10);
		if (回 == 1) 属性.设置血量(属性.最大血量);
		tree.step(0.2);
	}
	EXPECT_NEAR(属性.血量, 10 + 一次, 0.01) << "he still needs it when it comes back";
	装备.设置装备资源("护甲", {});
	走(1);
	const double 之后 = 属性.血量;
	tree.step(4);
	EXPECT_EQ(属性.血量, 之后);
	EXPECT_FALSE(英雄.first<圣域特效>());

	属性.设置血量(10);
	for (auto 护甲 : {"护甲/铁护甲", "护甲/神圣铠甲"}) 穿上("护甲", 护甲);
	tree.step(80);
	EXPECT_LT(属性.血量, 一次) << "on again, it still has to wait";
	tree.step(10);
	EXPECT_GT(属性.血量, 一次);
}

TEST_F(神圣装备, armour_does_nothing_for_whoever_is_down_dead_or_still_being_put_back) {
	auto& 档案 = tree.root().make_child<试档案>("档案");
	属性.设置血量(10);
	穿上("护甲", "护甲/神圣铠甲");
	tree.step(1);
	属性.设置血量(10);
	EXPECT_EQ(属性.血量, 10) << "a hero who is being put back has the health of a beginner";
	档案.模式 = 进入模式::进行中;
	走(1);
	const double 一次 = 属性.最大血量 * 0.08;
	EXPECT_NEAR(属性.血量, 10 + 一次, 0.01);

	属性.设置等待休息站复活(true);
	tree.step(3.1);
	EXPECT_NEAR(属性.血量, 10 + 一次, 0.01);
	EXPECT_FALSE(英雄.first<圣域特效>() && 英雄.first<圣域特效>()->是否正在圣域());
	tree.step(90);
	属性.设置等待休息站复活(false);
	属性.设置血量(10);
	EXPECT_NEAR(属性.血量, 10 + 一次, 0.01);
	属性.设置血量(属性.最大血量);
	tree.step(90);
	打(英雄, 1000);
	EXPECT_EQ(属性.血量, 1) << "whoever decides whether he falls comes first";
	属性.设置致死保留(false);
	打(英雄, 1000);
	tree.step(0.1);
	EXPECT_EQ(属性.血量, 0);
	EXPECT_EQ(触发["低血圣域"], 2);
}

// --- The helmet

TEST_F(神圣装备, a_helmet_heals_one_blow_in_ten_that_hurts) {
	穿上("头盔", "头盔/神圣战盔");
	const double 一次 = 属性.最大血量 * 0.04;
	const struct {
		const char* 名称;
		double 伤害, 抽到;
		bool 治疗;
	} 情形[] = {{"lucky", 30, 0.09, true}, {"not lucky", 30, 0.1, false}, {"unhurt", 0, 0.05, false}};
	for (auto& 这次 : 情形) {
		SCOPED_TRACE(这次.名称);
		属性.设置血量(属性.最大血量);
		触发.clear();
		tree.random().script({这次.抽到});
		打(英雄, 这次.伤害);
		EXPECT_NEAR(属性.血量, 属性.最大血量 - 这次.伤害 + (这次.治疗 ? 一次 : 0), 0.01);
		EXPECT_EQ(触发["受击圣辉"], 这次.治疗);
		EXPECT_EQ(bool(英雄.first<十字治疗特效>()), 这次.治疗);
		tree.step(2);
	}
}
