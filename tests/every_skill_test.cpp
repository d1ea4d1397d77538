#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_dic.h"
#include "code/掉落/item_drop_entry.h"
#include "code/核心/global_data.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/投射物池.h"
#include "code/状态系统/status_data.h"
#include "tests/partners.h"
#include "tests/rows.h"
#include "tests/skills.h"

// Each skill of the game in a small fight: what the card promises happens more often than in the same fight without the
// skill. An evolved skill is compared with the highest level of the skill from which it comes.
namespace {
// What happened in a fight. The keys are words from the cards. A higher value is always better.
using 见闻 = std::map<std::string, double>;

// All skills get the same fight: the hero has a third of his health left and some armour, is struck for a while, casts
// again and again, strikes an enemy with harmful statuses all the time and kills a weak one now and then.
class 小战 : 战场 {
public:
	explicit 小战(bool 是游侠) {
		tree.add_scene("SkillDic");
		tree.root().make_child<投射物池>("投射物池");
		tree.root().add(std::make_unique<交战进程>());
		_英雄.push_back(&放上英雄("warrior_1", 0));
		auto 剑 = std::make_unique<::武器>();
		剑->基础伤害 = 10;
		_英雄[0]->child("graphics")->add(std::move(剑));
		if (是游侠) 放上游侠();
		_我 = _英雄.back();
		_技能 = _我->child<SkillCaster>("SkillCaster");
		for (主角色* 谁 : _英雄) 准备(*谁);
		for (double x : {60, 105, 150, 195}) _一排.push_back(&放(x, 10000));
		for (Node2D* 谁 : _英雄) _原位.emplace_back(谁, 谁->position());
		for (Node2D* 谁 : _一排) _原位.emplace_back(谁, 谁->position());
		生病(*_一排.back());
		_技能->拥有者攻击有效命中.connect(
		    *_我, [this](auto&, auto&, const HitResult& 结果) { _见闻["伤害"] += 结果.最终伤害; });
		_我->属性节点->血量恢复.connect(*_我, [this](double 多少, double, double) { _见闻["生命"] += 多少; });
	}

	void 学会(const Res<SkillData>& 技能, int 等级) {
		auto [来源, 选项] = singleton<SkillDic>(tree.root())->获取技能进阶来源(*技能);
		auto 先学 = 来源 ? 来源 : 技能;
		ASSERT_TRUE(_技能->尝试获得技能(先学));
		if (等级 > 1) ASSERT_TRUE(_技能->尝试升级技能(先学->获取skill_id()));
		if (来源) ASSERT_TRUE(_技能->尝试应用技能进阶(来源->获取skill_id(), 选项));
	}
	// Teaches the hero another skill, which he casts all the time. Some of the tested skills react to such casts.
	void 另带(Id 路径, int 等级 = 1) { _技能->添加技能(tree.resources().load<SkillData>(路径), 等级); }

	见闻 打完(double 秒数) {
		for (int 拍 = 0; 拍 < 秒数 * 10; 拍++) {
			if (拍 == 4) 放(40, 1);
			if (拍 % 40 == 4) 归位();
			if (拍 % 40 == 5) 施放();
			if (拍 > 5 && 拍 < 30 && 拍 % 2) 挨打();
			if (拍 % 5 == 0) 砍(*_一排.back());
			if (拍 % 10 == 9) 杀死一个();
			tree.frame(0.1);
			看();
		}
		_见闻["精力"] = _我->属性节点->精力;
		_见闻["金币"] = double(_金币.coin());
		_见闻["上限"] = _我->属性节点->最大血量;
		for (auto& 行 : _日志.lines())
			if (行.level != LogLevel::Info) ADD_FAILURE() << 行.text;
		return _见闻;
	}

	// Plays the fight and lists every hit and the hero's health with their steps. Whatever the test itself does happens
	// in the same steps at each speed.
	std::string 逐步打完(double 速度, int 步数) {
		auto& 钟 = tree.root().make_child<每步>("钟");
		钟.做 = [&, this] {
			if (钟.步 % 150 == 1) 施放();
			if (钟.步 % 35 == 0) 挨打();
			if (钟.步 % 59 == 0) 杀死一个();
		};
		std::ostringstream 经过;
		auto 记下 = [&](const char* 什么, double 多少) { 经过 << 钟.步 << ' ' << 什么 << ' ' << 多少 << '\n'; };
		_技能->拥有者攻击有效命中.connect(钟,
		                                  [=](auto&, auto&, const HitResult& 结果) { 记下("伤害", 结果.最终伤害); });
		_我->属性节点->血量变化.connect(钟, [=](double 血量, double) { 记下("血量", 血量); });
		tree.set_speed(速度);
		while (钟.步 < 步数) tree.frame(1.0 / 60);
		钟.free_now();
		return 经过.str();
	}

private:
	void TestBody() override {}

	void 放上游侠() {
		auto& 游侠 = tree.add_scene<主角色>("objects/角色/ranger_1");
		// The ranger stands so near that her arrow lands well before the next blow: an enemy who was just hit is
		// invincible for a moment.
		游侠.set_position({80, -0.05});
		游侠.set_scale({3, 3});
		游侠.first<基础远程武器节点>()->设置自动攻击启用(false);
		_英雄.push_back(&游侠);
	}
	static void 准备(主角色& 谁) {
		谁.移动节点->移动速度 = 0;
		auto& 属性 = *谁.属性节点;
		属性.最大血量 = 1000;
		属性.血量 = 340;
		属性.最大精力 = 1000;
		属性.精力 = 500;
		属性.闪避值 = 30;
		属性.暴击率 = 0;
		属性.设置最大护甲值来源("x", 150);
		属性.设置护甲值来源("x", 150);
	}
	// Puts all fighters back in their places. They can't walk back themselves after a skill has moved them.
	void 归位() {
		for (auto& [谁, 位置] : _原位) 谁->set_position(位置);
	}
	敌人& 放(double x, double 血量) {
		return 放上敌人<敌人>(x, [=](敌人& 新的) {
			auto& 属性 = *新的.child<Stats>("Stats");
			属性.最大血量 = 属性.血量 = 血量;
			新的.make_child<StatusController>("StatusController");
		});
	}
	void 生病(敌人& 谁) {
		for (auto 状态 : {"stunned", "burning"})
			谁.属性节点->添加状态(tree.define<StatusData>({{"状态标识", 状态}}), 99);
	}

	void 施放() {
		for (int 槽 : _技能->获取可占用技能槽索引列表()) {
			_技能->设置技能冷却(槽, 0);
			_技能->cast_skill(槽, true);
		}
	}
	void 挨打() {
		Record 攻击;
		攻击.set(攻击键::攻击者, *_一排.front());
		攻击.set(攻击键::攻击者属性, _一排.front()->属性节点);
		攻击.set(攻击键::基础伤害, 12);
		_见闻["免伤"] -= _我->受击框->受到武器伤害(攻击).最终伤害;
	}
	void 砍(敌人& 谁) {
		for (主角色* 英雄 : _英雄)
			打(谁, 10, [&](Record& 攻击) {
				攻击.set(攻击键::攻击者, *英雄);
				攻击.set(攻击键::攻击者属性, 英雄->属性节点);
				攻击.set(攻击键::攻击类型, 英雄 == _英雄[0] ? Id("近战") : Id("远程"));
				攻击.set(攻击键::来源系统, 攻击来源::普攻);
				攻击.set(攻击键::普通攻击编号, ++_普攻编号);
			});
	}
	void 杀死一个() {
		auto& 弱者 = 放(600, 1);
		生病(弱者);
		_我->节奏.重新接敌(*弱者.属性节点);
		砍(弱者);
	}

	void 看() {
		auto& 属性 = *_我->属性节点;
		_见闻["护甲"] += 属性.护甲值;
		_见闻["得甲"] += 属性.获取护甲获取倍率();
		_见闻["防御"] += 属性.获取防御倍率();
		_见闻["闪避"] += 属性.获取闪避值加成();
		_见闻["敏捷"] += 属性.获取敏捷倍率();
		_见闻["移速"] += _我->移动节点->获取移动速度倍率();
		_见闻["攻速"] -= 属性.获取攻击间隔倍率();
		_见闻["暴击"] += 属性.获取暴击率倍率();
		_见闻["武器"] += 属性.获取武器伤害加成();
		_见闻["增伤"] += 属性.获取造成伤害倍率();
		_见闻["连击"] += _我->节奏.获取有效连击数();
		_见闻["掉落"] += _技能->获取物品掉落概率倍率(*_一排[0], _掉落, {});
		for (auto& 实例 : _技能->skill_instances()) _见闻["冷却"] -= 实例->cooldown_left;
		for (敌人* 谁 : _一排) {
			auto& 状态 = *谁->child<StatusController>("StatusController");
			_见闻["晕眩"] += 谁 != _一排.back() && 状态.拥有状态("stunned");
			_见闻["破甲"] += 状态.拥有状态("armor_break_vulnerable");
			_见闻["拉近"] -= std::abs(谁->position().x);
		}
	}

	LogCapture _日志;
	GlobalData& _金币 = tree.root().make_child<GlobalData>("GlobalData");
	Game& _game = tree.root().make_child<Game>("Game");
	std::vector<主角色*> _英雄; // the warrior, and also the ranger if her skills are tested
	主角色* _我;
	SkillCaster* _技能;
	std::vector<std::pair<Node2D*, Vec2>> _原位;
	std::vector<敌人*> _一排; // these enemies survive everything; the last one is stunned and burns
	std::int64_t _普攻编号 = 0;
	ItemDropEntry _掉落;
	见闻 _见闻;
};

struct 行 {
	std::string_view 名称, 变化;
	double 秒数 = 10;
};
constexpr 行 战士主动[] = {
    {"裂地斩", "伤害"},
    {"进阶/裂地斩_回震", "伤害"},
    {"进阶/裂地斩_镇地", "伤害 晕眩"},
    {"铁壁反击", "免伤 伤害"},
    {"进阶/铁壁反击_磐石", "伤害 护甲"},
    {"进阶/铁壁反击_清算", "伤害"},
    {"断首突进", "伤害"},
    {"进阶/断首突进_连斩", "伤害"},
    {"进阶/断首突进_穿阵", "伤害"},
    {"旋风斩", "伤害"},
    {"进阶/旋风斩_不息", "伤害"},
    {"进阶/旋风斩_剑气", "伤害"},
    // 12 s are enough for a second cast, which is needed because the first one kills its target.
    {"破甲重击", "伤害 破甲", 12},
    {"进阶/破甲重击_连爆", "伤害"},
    {"进阶/破甲重击_余震", "伤害"},
    {"战吼", "增伤 攻速 护甲"},
    {"进阶/战吼_守护", "护甲"},
    {"进阶/战吼_狂怒", "增伤 攻速 连击"},
    {"恢复术", "生命"},
    {"进阶/恢复术_细流", "生命"},
    {"进阶/恢复术_结痂", "护甲"},
    {"战术闪身", "免伤 伤害"},
    {"进阶/战术闪身_残影", "伤害"},
    {"进阶/战术闪身_借势", "伤害 护甲"},
    {"飓风横扫", "伤害 拉近"},
    {"进阶/飓风横扫_回卷", "伤害 晕眩"},
    {"进阶/飓风横扫_聚风", "伤害"},
    {"绝地反击", "连击 暴击 武器"},
    {"进阶/绝地反击_泰山", "免伤"},
    {"进阶/绝地反击_爆发", "伤害 生命"},
};
constexpr 行 战士被动[] = {
    {"狂战术", "攻速 生命"},   {"进阶/狂战术_死斗", "攻速 伤害"},   {"进阶/狂战术_乱舞", "连击"},
    {"生命源泉", "生命", 36},  {"进阶/生命源泉_活泉", "生命", 36},  {"进阶/生命源泉_灵泉", "精力", 36},
    {"御法者", "精力"},        {"进阶/御法者_共鸣", "精力"},        {"进阶/御法者_回流", "精力"},
    {"窃贼之手", "金币"},      {"进阶/窃贼之手_寻宝", "掉落"},      {"进阶/窃贼之手_点金", "金币"},
    {"敏捷身手", "敏捷 闪避"}, {"进阶/敏捷身手_先机", "敏捷 伤害"}, {"进阶/敏捷身手_游身", "闪避"},
    {"乘隙而击", "伤害"},      {"进阶/乘隙而击_连乘", "伤害"},      {"进阶/乘隙而击_收割", "生命"},
    {"坚甲训练", "防御 得甲"}, {"进阶/坚甲训练_震甲", "伤害"},      {"进阶/坚甲训练_补甲", "防御 护甲"},
    {"嗜血术", "生命"},        {"进阶/嗜血术_饮能", "精力"},        {"进阶/嗜血术_壮血", "上限"},
    {"生存意志", "闪避"},      {"进阶/生存意志_反扑", "闪避 伤害"}, {"进阶/生存意志_护身", "闪避 护甲"},
};
constexpr 行 游侠主动[] = {
    {"狙击箭", "伤害"},   {"进阶/狙击箭_破绽", "伤害 破甲"},   {"进阶/狙击箭_压制", "伤害 晕眩"},
    {"迅捷连射", "伤害"}, {"进阶/迅捷连射_追猎", "伤害"},      {"进阶/迅捷连射_散射", "伤害"},
    {"贯穿箭", "伤害"},   {"进阶/贯穿箭_破阵", "伤害"},        {"进阶/贯穿箭_钉射", "伤害 晕眩"},
    {"掩护射击", "伤害"}, {"进阶/掩护射击_封锁", "伤害 晕眩"}, {"进阶/掩护射击_反攻", "伤害 攻速"},
};
constexpr 行 游侠被动[] = {
    {"稳弦", "伤害"},     {"进阶/稳弦_专注", "伤害"},     {"进阶/稳弦_镇定", "伤害"},
    {"趁势追击", "伤害"}, {"进阶/趁势追击_猛攻", "伤害"}, {"进阶/趁势追击_余势", "伤害"},
    {"协同射击", "伤害"}, {"进阶/协同射击_齐射", "伤害"}, {"进阶/协同射击_默契", "伤害"},
    {"节用", "精力"},     {"进阶/节用_储备", "精力", 14}, {"进阶/节用_回转", "冷却"},
};

void 对照(std::span<const 行> 表, bool 是游侠) {
	TestTree tree;
	auto& 目录 = tree.add_scene<SkillDic>("SkillDic");
	std::map<std::string, 见闻> 各场; // fights without the tested skill; each of these serves for many skills
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.名称);
		auto 路径 = (是游侠 ? "objects/技能/游侠/" : "objects/技能/战士/") + std::string(行.名称);
		auto 技能 = tree.resources().load<SkillData>(Id(路径));
		ASSERT_TRUE(技能);
		auto 打一场 = [&](const Res<SkillData>& 学会, int 等级) {
			auto [场, 是新的] =
			    各场.try_emplace((学会 ? 学会->技能名称 : "") + std::to_string(等级) + std::to_string(行.秒数));
			if (!是新的) return 场->second;
			小战 战斗(是游侠);
			if (学会) 战斗.学会(学会, 等级);
			if (技能->是否被动类()) 战斗.另带(是游侠 ? Id("objects/技能/游侠/狙击箭") : Id("objects/技能/战士/裂地斩"));
			return 场->second = 战斗.打完(行.秒数);
		};
		auto 来源 = 目录.获取技能进阶来源(*技能).source_skill;
		auto 之前 = 打一场(来源, 2), 之后 = 打一场(技能, 来源 ? 3 : 1);
		std::istringstream 词列{std::string(行.变化)};
		for (std::string 词; 词列 >> 词;) EXPECT_GT(之后[词], 之前[词]) << 词;
	}
}
}

// Plays the same fight at several speeds for each active skill, always with all passive skills.
void 对照速度(std::span<const 行> 主动, std::span<const 行> 被动, bool 是游侠) {
	auto 路径 = [&](const 行& 哪个) {
		return Id((是游侠 ? "objects/技能/游侠/" : "objects/技能/战士/") + std::string(哪个.名称));
	};
	for (auto& 行 : 主动) {
		SCOPED_TRACE(行.名称);
		auto 打一场 = [&](double 速度) {
			小战 战斗(是游侠);
			战斗.另带(路径(行), 3);
			for (auto& 一个 : 被动) 战斗.另带(路径(一个), 3);
			return 战斗.逐步打完(速度, 300);
		};
		std::string 平时 = 打一场(1);
		EXPECT_EQ(打一场(1.5), 平时);
	}
}

// These are four tests, so that they run in parallel.
TEST(EverySkill, of_the_warrior_does_what_its_card_names) { 对照(战士主动, false); }
TEST(EverySkill, that_the_warrior_has_all_the_time_does_what_its_card_names) { 对照(战士被动, false); }
TEST(EverySkill, of_the_ranger_does_what_its_card_names) { 对照(游侠主动, true); }
TEST(EverySkill, that_the_ranger_has_all_the_time_does_what_its_card_names) { 对照(游侠被动, true); }

TEST(EverySkill, is_tried) {
	TestTree tree;
	auto 对照名单 = [&](const std::string& 文件夹, std::span<const 行> 主动, std::span<const 行> 被动) {
		std::set<std::string> 全部, 试过;
		for (Id 路径 : tree.resources().paths_in(文件夹))
			if (tree.resources().load<SkillData>(路径)) 全部.insert(路径.str().substr(文件夹.size() + 1));
		for (auto 表 : {主动, 被动})
			for (auto& 行 : 表) 试过.insert(std::string(行.名称));
		expect_rows(全部, 试过);
	};
	对照名单("objects/技能/战士", 战士主动, 战士被动);
	对照名单("objects/技能/游侠", 游侠主动, 游侠被动);
}

TEST(EverySkill, of_the_warrior_goes_the_same_way_at_every_game_speed) { 对照速度(战士主动, 战士被动, false); }
TEST(EverySkill, of_the_ranger_goes_the_same_way_at_every_game_speed) { 对照速度(游侠主动, 游侠被动, true); }
