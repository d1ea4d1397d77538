#include "code/战斗/在场.h"
#include "code/掉落/world_item_base.h"
#include "code/核心/复活执行者.h"
#include "code/武器/武器组件.h"
#include "code/状态系统/status_controller.h"
#include "tests/miracles.h"
#include "tests/rows.h"
#include "tests/skills.h"

// Each miracle item of the game in a small fight: it brings exactly what its card promises, alone and beside 金铸件,
// at every game speed.
namespace {
// What the party has gained in a fight. The keys are words from the cards.
using 见闻 = std::map<std::string, double>;

struct 试执行者 : Node, 复活执行者 {
	试执行者() { join_group(组名); }
	void 执行复活(Stats& 属性) override { 属性.设置血量(属性.最大血量); }
};

// All items get the same fight, step by step. A hero with 1000 health strikes five times, is parried, picks up small
// change, sees an enemy killed, tries to cast without enough energy, casts with enough, is struck three times, and
// nearly dies at the end. Afterwards he throws away the first item of the bar.
class 小战 : 奇迹战场 {
public:
	explicit 小战(const std::vector<std::string>& 栏) {
		tree.root().make_child<试执行者>("执行者");
		_英雄.移动节点->移动速度 = 0;
		_属性.最大血量 = _属性.血量 = 1000;
		_属性.防御 = 10;
		_属性.暴击率 = _属性.破甲率 = 0;
		_属性.致命一击被保留.connect(_英雄, [this](Stats& 属性) { 奇迹.尝试拦截复活面板(属性); });
		_属性.血量恢复.connect(_英雄, [this](double 多少, double, double) { _见闻["回复"] += 多少; });
		_技能.优先使用武器技能动画 = false;
		_技能.添加技能(tree.define<SkillData>({{"标识", "s"},
		                                       {"冷却时间", 0.1},
		                                       {"精力消耗表", L{3}},
		                                       {"目标规则", D{{"目标类型", "最近敌人"}, {"范围", 500}}},
		                                       {"效果列表", L{D{{"类", "DamageEffectData"}, {"基础伤害", 10}}}}}));
		_技能.拥有者攻击有效命中.connect(_英雄, [this](auto&, const Record& 攻击, const HitResult& 结果) {
			if (!攻击.get(攻击键::普通攻击编号)) _见闻["技能"] += 结果.基础物理伤害;
		});
		经济.set_coin(100);
		for (Id 杂物 : {Id("破损骨片"), Id("怪物牙齿"), Id("发亮鳞片")}) 包.尝试添加物品(目录.获取物品(杂物));
		装上(栏);
	}

	见闻 打完(double 速度, int 秒数) {
		auto& 钟 = tree.root().make_child<每步>("钟");
		const int 终场 = 秒数 * 60;
		钟.做 = [&, this] { 一步(钟.步, 终场); };
		tree.set_speed(速度);
		while (钟.步 < 终场 + 40) tree.frame(1.0 / 60);
		_见闻["金币"] = double(经济.coin());
		for (auto& 行 : _日志.lines())
			if (行.level != LogLevel::Info) ADD_FAILURE() << 行.text;
		return _见闻;
	}

private:
	void TestBody() override {}

	敌人& 放(double x, double 招架 = 0) {
		return 放上敌人<敌人>(x, [=](敌人& 新的) {
			auto& 属性 = *新的.child<Stats>("Stats");
			属性.最大血量 = 属性.血量 = 100000;
			属性.防御 = 10;
			属性.招架防御阈值 = {0};
			属性.招架概率表 = {招架};
			属性.招架概率上限 = 招架;
			新的.make_child<StatusController>("StatusController");
		});
	}

	void 一步(int 步, int 终场) {
		auto 每二十步 = [=](int 从, int 次数) { return 步 >= 从 && 步 < 从 + 次数 * 20 && (步 - 从) % 20 == 0; };
		if (步 == 1) {
			_见闻["赊购"] = bool(奇迹.尝试赊购(140, "店"));
			开战();
		}
		if (每二十步(10, 5)) {
			auto 结果 = 普攻(_木桩);
			_见闻["普攻"] += 结果.基础物理伤害;
			_见闻["破甲"] += 结果.是否触发破甲;
		}
		if (步 == 110) 普攻(_盾兵);
		if (每二十步(120, 4)) 经济.增加金币(2);
		if (步 == 200) {
			_属性.设置精力(2);
			Record 攻击;
			攻击.set(攻击键::攻击者, _英雄);
			game.提交敌人被击败(_盾兵, 攻击);
		}
		if (步 == 210) {
			_见闻["精力"] = _属性.精力;
			_属性.设置精力(2);
			_技能.cast_skill(0);
			_见闻["失血"] = _属性.最大血量 - _属性.血量;
		}
		if (每二十步(230, 4)) {
			_属性.设置精力(10);
			_技能.cast_skill(0);
			_见闻["返还"] += _属性.精力 - 7;
		}
		if (每二十步(310, 3)) _见闻["受伤"] += 挨打(100);
		if (步 == 380) {
			_见闻["精力上限"] = _属性.最大精力;
			_见闻["防御"] = _属性.获取有效防御();
			_见闻["暴击率"] = 奇迹.获取全体暴击率加成();
			_见闻["破甲率"] = 奇迹.获取全体破甲率加成() * 100;
			_见闻["掉落率"] = 奇迹.获取经济物掉落概率总加成() * 100;
			_属性.设置血量(340);
		}
		_见闻["护甲"] = std::max(_见闻["护甲"], _属性.护甲值);
		// Adds up the health in all steps. Two fights with the same health at the end still differ in this sum if the
		// health changed at another time.
		_见闻["历程"] += _属性.血量 + _木桩.属性节点->血量;
		_见闻["晕眩"] += _盾兵.child<StatusController>("StatusController")->拥有状态("stunned") / 60.0;
		if (步 == 终场 - 10) {
			_见闻["帮手"] = tree.group_size(分组::我方召唤单位);
			挨打(100000);
		}
		if (步 == 终场) 结束();
		if (auto 药水 = 步 % 30 ? nullptr : tree.root().first<WorldItemBase>()) _药水.insert(药水->object_id());
		_见闻["药水"] = double(_药水.size());
		if (auto& 第一件 = 包.格子(背包::普通格数).物品; 第一件 && 步 == 终场 + 30) {
			_见闻["卖价"] = 目录.获取物品售出价格(*第一件) - *第一件->售出价格;
			奇迹.通知物品已丢弃(*第一件);
		}
	}
	HitResult 普攻(敌人& 谁) {
		return 打(谁, 10, [this](Record& 攻击) {
			攻击.set(攻击键::是否真实伤害, false);
			攻击.set(攻击键::攻击者, _英雄);
			攻击.set(攻击键::攻击者属性, _英雄.属性节点);
			攻击.set(攻击键::攻击类型, "近战");
			攻击.set(攻击键::普通攻击编号, ++_编号);
		});
	}
	double 挨打(double 伤害) {
		return 打(_英雄, 伤害,
		          [](Record& 攻击) {
			          攻击.set(攻击键::是否真实伤害, false);
			          攻击.set(攻击键::忽略闪避, true);
			          攻击.set(攻击键::忽略招架, true);
		          })
		    .最终伤害;
	}

	LogCapture _日志;
	主角色& _英雄 = 放上英雄("warrior_1", 0);
	Stats& _属性 = *_英雄.属性节点;
	SkillCaster& _技能 = *_英雄.child<SkillCaster>("SkillCaster");
	敌人 &_木桩 = 放(60), &_盾兵 = 放(90, 100);
	std::int64_t _编号 = 0;
	// All potions that have appeared; they can't be counted at the end, because the hero picks them up.
	std::set<ObjectId> _药水;
	见闻 _见闻;
};

struct 收获 {
	std::string 词;
	double 独自, 有金; // the gain over a fight without the item: alone, and beside 金铸件
};
struct 行 {
	std::string 栏; // the items in the bar from the left; the second fight adds 金铸件 at the end
	std::vector<收获> 各项;
	int 秒数 = 8;
};

// The hero strikes five times for 10 damage. Only his first blow hits an enemy with full health.
const std::vector<行> 伤人的 = {
    {"缺口小刀", {{"普攻", 1.5, 3}}},
    {"扑克牌", {{"普攻", 0.5 * 5, 1 * 2 * 5}}},
    {"象棋", {{"普攻", 4 * 5, 2 * 3 * 5}}},
    {"铁皇冠", {{"普攻", 2 * 5, 4 * 5}}},
    {"胆小菇", {{"普攻", 5, 10}}},
    {"旧战鼓", {{"普攻", 12.5, 25}, {"失血", 60, 60}}},
    {"破甲锤", {{"破甲", 5, 5}}},
    {"气锤棒", {{"晕眩", 3, 6}}},
    {"互文魔磁", {{"暴击率", 1.5 * 3, 3 * 3}}},
    {"旅商赊账簿", {{"赊购", 1, 1}, {"破甲率", 0.3 * 50, 0.6 * 50}}},
    {"赊命羊皮卷", {{"技能", 14, 18}, {"失血", 60, 60}}},
    {"铁质件 缺口小刀", {{"普攻", 1.5 * 1.5, 1.5 * 1.5 * 2}}},
    {"缺口小刀 泌银铸件 替身人偶", {{"普攻", (10 + 1.5 * 2) * 1.8 - 10, (10 + 1.5 * 3) * 1.8 - 10}}},
};
const std::vector<行> 护人的 = {
    {"旧营旗", {{"护甲", 8, 16}}},
    {"急救铜铃", {{"护甲", 60, 120}}},
    {"苍白石像", {{"防御", 2, 4}}},
    {"替身人偶", {{"受伤", -180, -180}}},
    {"余温烛台", {{"回复", 40, 80}}},
    {"乌鸦绷带", {{"回复", 99.9, 199.8}, {"金币", -2, -2}}},
    {"苦修士陶碗", {{"回复", 499, 999}, {"金币", 1, 2}}},
    {"血脂虫", {{"回复", 60, 60}}, 14},
    {"复活图腾", {{"回复", 999, 999}}},
    {"猎人骨哨", {{"精力", 1, 2}}},
    {"噬魔晶球", {{"返还", 0.5 * 4, 1 * 4}, {"精力上限", 0, 2}}},
};
const std::vector<行> 送东西的 = {
    {"存钱罐", {{"金币", -3 + 3 * 2, -6 + 6 * 3}}},
    {"古代铜币", {{"卖价", 3, 6}}},
    {"乌鸦零钱串", {{"金币", 1 * 3, 2 * 4}}},
    {"幸运铜片", {{"金币", 3, 6}}},
    {"生锈马刺", {{"金币", 1, 2}, {"防御", -1.5, -1.5}}},
    {"掠夺者的钩子", {{"掉落率", 12, 24}}},
    {"骷髅旗帜", {{"帮手", 1, 1}}},
    {"史莱姆王冠", {{"帮手", 3, 6}}},
    {"便携炼药炉", {{"药水", 1, 2}}, 95},
};

std::vector<std::string> 各件(const std::string& 栏) {
	std::istringstream 词列(栏);
	return {std::istream_iterator<std::string>(词列), {}};
}

void 对照(const std::vector<行>& 表) {
	std::map<int, 见闻> 各空栏;
	for (auto& 行 : 表) {
		auto& 空栏 = 各空栏[行.秒数];
		if (空栏.empty()) 空栏 = 小战({}).打完(1, 行.秒数);
		for (bool 有金 : {false, true}) {
			SCOPED_TRACE(行.栏 + (有金 ? " 金铸件" : ""));
			auto 栏 = 各件(行.栏);
			if (有金) 栏.push_back("金铸件");
			auto 之后 = 小战(栏).打完(1, 行.秒数);
			for (auto& 项 : 行.各项) EXPECT_NEAR(之后[项.词] - 空栏[项.词], 有金 ? 项.有金 : 项.独自, 0.01) << 项.词;
			EXPECT_EQ(小战(栏).打完(1.5, 行.秒数), 之后) << "at another game speed";
		}
	}
}
}

// These are three tests, so that they run in parallel.
TEST(EveryMiracle, that_hurts_enemies_does_what_its_card_says) { 对照(伤人的); }
TEST(EveryMiracle, that_protects_heroes_does_what_its_card_says) { 对照(护人的); }
TEST(EveryMiracle, that_brings_something_does_what_its_card_says) { 对照(送东西的); }

TEST(EveryMiracle, is_tried) {
	std::set<std::string> 试过{"金铸件"}, 全部;
	for (auto 表 : {&伤人的, &护人的, &送东西的})
		for (auto& 行 : *表)
			for (auto& 名称 : 各件(行.栏)) 试过.insert(名称);
	TestTree tree;
	for (auto& 物品 : tree.add_scene<ItemDic>("ItemDic").获取全部物品())
		if (物品->是否为奇迹物) 全部.insert(物品->title);
	expect_rows(全部, 试过);
}
