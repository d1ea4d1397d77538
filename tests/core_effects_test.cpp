#include "code/技能系统/核心/core_controller.h"
#include "code/武器/投射物池.h"
#include "code/特效/vfx_spawner.h"
#include "tests/partners.h"
#include "tests/skills.h"

// Tries each skill core of the game, and each branch of a core, in a small fight. The core must do what its card says,
// in the same way at every game speed.
namespace {
struct 变化 {
	const char* 什么 = nullptr;
	double 多少 = 0; // the expected gain; 0 if any gain is enough
};
struct 行 {
	const char *核心, *分支; // "" as 分支: the core without a branch
	变化 做到[5];            // expected gains over the same fight without a core
	double 敌人血量 = 1000;  // health of each enemy at the start, which is half of its maximum
	double 敌人伤害 = 12;
};
constexpr 行 战士核心[] = {
    {"猎杀核心", "", {{"伤害", 40}, {"击飞"}, {"免伤"}}},
    {"猎杀核心", "blood_rage", {{"伤害", 50}, {"击杀", 1}, {"生命", 40}, {"免伤"}}, 45},
    {"猎杀核心", "relentless", {{"伤害", 120}, {"击杀", 3}, {"免伤"}}, 35},
    {"破阵核心", "", {{"晕眩", 2}}},
    {"破阵核心", "double_stun", {{"晕眩", 0.75 + 2.5}, {"击飞"}}},
    {"破阵核心", "suppression", {{"伤害", 8 * 10}, {"晕眩", 6.27}}},
    {"风暴核心", "", {{"伤害", 4 * 3 * 13}}},
    {"风暴核心", "collapse", {{"伤害", 4 * 3 * 13 + 3 * 28}, {"晕眩", 3 * 1}, {"击飞"}}},
    {"风暴核心", "long_storm", {{"伤害", 6 * 3 * 13}}},
    {"不屈核心", "", {{"免伤", 15 * 3}, {"伤害", 5}, {"生命", 0.35 * (70 - 17.5 - 15 * 3)}}, 1000, 3},
    {"不屈核心", "last_stand", {{"免伤", 100 - 25}, {"伤害", 5 + 15}}},
    {"不屈核心", "second_wind", {{"免伤", 15 * 3}, {"伤害", 5}, {"生命", 20 + 0.7 * (70 - 17.5 - 15 * 3)}}, 1000, 3},
};
constexpr 行 游侠核心[] = {
    {"箭幕核心", "", {{"伤害", 3 * 14}}},
    {"箭幕核心", "suppressing_fire", {{"伤害", 3 * 14}, {"晕眩", 3 * 0.6}}},
    {"箭幕核心", "heavy_barrage", {{"伤害", 3 * 32}}},
    {"鹰眼核心", "", {{"伤害", 36}}},
    {"鹰眼核心", "chain_arrow", {{"伤害", 36 + 18}}},
    {"鹰眼核心", "heavy_arrow", {{"伤害", 50}}},
};

// What happened in a fight. The keys are the words used in the tables above. A higher value is always better.
using 见闻 = std::map<std::string, double>;

// The tested hero is the warrior or the ranger. When the ranger is tested, she stands beside the warrior. Three enemies
// stand in front of the hero, and a sturdy one behind them. The hero hits only the sturdy enemy, who strikes back. A
// normal attack comes every 45 steps and deals 10 damage. Every 90 steps the hero also casts one of two skills in turn,
// which deal 5 damage each.
class 核心小战 : 效果战场 {
public:
	核心小战(const 行& 这行, bool 是游侠) : _是游侠(是游侠), _敌人伤害(这行.敌人伤害) {
		特效.free_now();
		tree.root().make_child<VfxSpawner>("VfxSpawner");
		tree.root().make_child<投射物池>("投射物池");
		tree.add_scene("SoundManager");
		_进程 = tree.root().add(std::make_unique<交战进程>());
		// The hero looks up the run (`_进程`) when he enters the tree, so he has to enter again.
		tree.root().add(英雄.detach());
		_我 = _是游侠 ? &放上游侠() : &英雄;
		准备(*_我);
		for (double x : {80, 140, 200}) {
			_敌人.push_back(&放(x, 这行.敌人血量 * 2));
			_敌人.back()->属性节点->设置血量(这行.敌人血量);
		}
		_敌人.push_back(&放(260, 1e6));
		_敌人.back()->join_group("靶");
		for (auto& 谁 : _敌人) 谁->属性节点->无敌帧时间 = 0; // no enemy is invincible after a hit, so every hit counts
	}

	// Plays the fight. The returned text lists each hit and each change of the hero's health with its step.
	std::pair<见闻, std::string> 打完(const 行* 核心, double 速度 = 1) {
		auto& 钟 = tree.root().make_child<每步>("钟");
		std::ostringstream 经过;
		auto 记下 = [&](const char* 什么, double 多少) {
			_见闻[什么] += 多少;
			经过 << 钟.步 << ' ' << 什么 << ' ' << 多少 << '\n';
		};
		auto& 技能 = *_我->child<SkillCaster>("SkillCaster");
		技能.拥有者攻击有效命中.connect(钟, [=](auto&, auto&, const HitResult& 结果) {
			记下("伤害", 结果.最终伤害);
			if (结果.是否本次致死) 记下("击杀", 1);
		});
		_我->属性节点->血量恢复.connect(钟, [=](double 多少, double, double) { 记下("生命", 多少); });
		钟.做 = [&, this] {
			if (钟.步 == 1) _进程->事件开始(EncounterEventResource());
			if (钟.步 == 20 && 核心) 装上(*核心);
			if (钟.步 % 45 == 0) 普攻();
			if (钟.步 % 90 == 30) 技能.cast_skill(钟.步 / 90 % 2, true);
			if (钟.步 % 25 == 0) 记下("免伤", -挨打());
			看();
		};
		tree.set_speed(速度);
		while (钟.步 < 步数) tree.frame(1.0 / 60);
		钟.free_now();
		for (auto& 行 : _日志.lines())
			if (行.level != LogLevel::Info) ADD_FAILURE() << 行.text;
		return {_见闻, 经过.str()};
	}

private:
	static constexpr int 步数 = 420;
	void TestBody() override {}

	主角色& 放上游侠() {
		auto& 游侠 = tree.add_scene<主角色>("objects/角色/ranger_1");
		游侠.set_position({0, -0.05});
		游侠.set_scale({3, 3});
		英雄.set_position({-100, -0.05});
		return 游侠;
	}
	void 准备(主角色& 谁) {
		谁.移动节点->移动速度 = 0;
		谁.武器控制节点->设置自动攻击启用(false);
		谁.first<::武器>()->基础伤害 = 10;
		auto& 属性 = *谁.属性节点;
		属性.最大血量 = 1000;
		属性.血量 = 500;
		属性.暴击率 = 属性.破甲率 = 属性.闪避值 = 属性.防御 = 0;
		auto& 技能 = *谁.child<SkillCaster>("SkillCaster");
		技能.优先使用武器技能动画 = false;
		for (auto 名称 : {"甲", "乙"})
			技能.添加技能(tree.define<SkillData>({{"标识", 名称},
			                                      {"冷却时间", 0},
			                                      {"精力消耗表", L{0}},
			                                      {"目标规则", D{{"目标组", "靶"}, {"范围", 2000}}},
			                                      {"效果列表", L{伤害(5)}}}));
	}
	void 装上(const 行& 这个) {
		auto 数据 = tree.resources().load<CoreData>(Id("objects/技能/核心/" + std::string(这个.核心)));
		Id 分支(std::string_view(这个.分支));
		ASSERT_TRUE(_我->child<CoreController>("CoreController")->调试配置核心(数据, 分支.empty() ? 1 : 2, 100, 分支));
	}
	void 普攻() {
		打(*_敌人.back(), 10, [this](Record& 攻击) {
			攻击.set(攻击键::攻击者, *_我);
			攻击.set(攻击键::攻击者属性, _我->属性节点);
			攻击.set(攻击键::攻击类型, _是游侠 ? Id("远程") : Id("近战"));
			攻击.set(攻击键::来源系统, 攻击来源::普攻);
		});
	}
	double 挨打() {
		Record 攻击;
		攻击.set(攻击键::攻击者, *_敌人.back());
		攻击.set(攻击键::攻击者属性, _敌人.back()->属性节点);
		攻击.set(攻击键::基础伤害, _敌人伤害);
		double 之前 = _我->属性节点->血量;
		_我->受击框->受到武器伤害(攻击);
		return 之前 - _我->属性节点->血量;
	}
	void 看() {
		for (auto& 谁 : _敌人) {
			if (!谁) continue;
			_见闻["晕眩"] += 谁->child<StatusController>("StatusController")->拥有状态("stunned") * Tree::fixed_step;
			_见闻["击飞"] += 谁->移动节点->是否正在受击击退();
		}
	}

	LogCapture _日志;
	bool _是游侠;
	double _敌人伤害;
	Ref<交战进程> _进程;
	主角色* _我;
	std::vector<Ref<敌人>> _敌人; // the last one is the sturdy enemy
	见闻 _见闻;
};

void 对照(std::span<const 行> 表, bool 是游侠) {
	for (auto& 行 : 表) {
		SCOPED_TRACE(std::string(行.核心) + " " + 行.分支);
		auto 没有 = 核心小战(行, 是游侠).打完(nullptr).first;
		auto [有, 经过] = 核心小战(行, 是游侠).打完(&行);
		for (auto [什么, 多少] : 行.做到) {
			if (!什么) break;
			double 更多 = 有[什么] - 没有[什么];
			if (多少)
				EXPECT_NEAR(更多, 多少, 0.05) << 什么;
			else
				EXPECT_GT(更多, 0) << 什么;
		}
		EXPECT_EQ(核心小战(行, 是游侠).打完(&行, 1.5).second, 经过);
	}
}
}

TEST(CoreEffects, of_the_warrior_do_what_their_cards_say_at_every_game_speed) { 对照(战士核心, false); }
TEST(CoreEffects, of_the_ranger_do_what_their_cards_say_at_every_game_speed) { 对照(游侠核心, true); }

TEST(CoreEffects, are_tried_with_all_their_branches) {
	TestTree tree;
	std::size_t 数量 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/技能/核心"))
		if (auto 核心 = tree.resources().load<CoreData>(路径); 核心->运行时效果) 数量 += 1 + 核心->进阶选项.size();
	EXPECT_EQ(数量, std::size(战士核心) + std::size(游侠核心));
}
