#include "code/audio/sound_manager.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/game.h"
#include "code/核心/global_data.h"
#include "code/武器/武器组件.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "code/状态系统/status_controller.h"
#include "engine/system/clock.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tests/partners.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// A hit is the hot path of a fight. Skills, equipment, cores and miracle items can all react to it, and none of that
// may cost much more than handing on the attack data.
namespace {
constexpr int 条目数 = 40;

// --- Things that take part in a hit

class 裁决者 : public 战斗者 {
public:
	bool 有承伤裁决() const override { return true; }
};

class 技能 : public Node, public 安静技能 {};

// Reacts to every hit as the effects of relics do, but changes nothing.
class 测速特效 : public EquipmentEffectResource {
	void 受击前处理(装备效果上下文& 上下文, EquipNode&) override { 记下(*上下文.攻击数据); }
	void 受击后处理(装备效果上下文& 上下文, EquipNode&) override { 记下(*上下文.攻击数据); }
	void 造成任意伤害后处理(装备效果上下文& 上下文, EquipNode&) override { 记下(*上下文.攻击数据); }
	void 造成有效命中后处理(装备效果上下文& 上下文, EquipNode& 装备组件) override {
		记下(*上下文.攻击数据);
		报告装备实际触发(装备组件, "命中", 上下文.标识);
	}
	void 记下(const Record& 攻击数据) { 伤害 += 攻击数据.get(攻击键::基础伤害); }
	double 伤害 = 0;
	FIELDS(测速特效, EquipmentEffectResource)
};
DEFINE_FIELDS(测速特效)

void 穿满(Node& 角色) {
	auto& 装备 = 角色.make_child<EquipNode>("Equip_node");
	装备.设置第三圣遗物槽位启用(true);
	const std::array<Res<物品定义>, 7> 一身{make_resource<MainWeaponResource>(), make_resource<OffhandWeaponResource>(),
	                                        make_resource<HelmetResource>(),     make_resource<ArmorResource>(),
	                                        make_resource<RelicResource>(),      make_resource<RelicResource>(),
	                                        make_resource<RelicResource>()};
	for (std::size_t i = 0; i < 一身.size(); i++) {
		一身[i].edit().title = std::to_string(i); // different titles, since the same relic can't be worn twice
		一身[i].edit().特效资源列表 = {make_resource<测速特效>()};
		装备.设置装备资源(EquipNode::槽位名列表[i], 一身[i]);
	}
}

// Adds damage to every hit and reports that. Neighbouring items can change the amount.
class 测速奇迹效果 : public MiracleEffectResource {
	double 修改造成伤害(const Record&, Node&, double 伤害, MiracleController& 控制器) override {
		伤害 += 获取编排数值(控制器, {.参数标识 = "伤害加成", .极性 = 数值极性::正面}, 1);
		控制器.通知奇迹触发(*this);
		return 伤害;
	}
	FIELDS(测速奇迹效果, MiracleEffectResource)
};
DEFINE_FIELDS(测速奇迹效果)

void 摆满奇迹栏(MiracleController& 系统) {
	std::vector<Res<MiracleItemResource>> 物品(奇迹栏::槽位数);
	for (auto& 一件 : 物品) {
		auto 效果 = make_resource<测速奇迹效果>();
		效果.edit().loaded();
		一件 = make_resource<MiracleItemResource>();
		一件.edit().奇迹效果列表 = {效果};
	}
	系统.设置已装备奇迹物槽位(物品);
}

// Adds damage to every hit and shows that on the skill's board.
class 测速被动 : public 被动运行时 {
	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) + 1);
	}
	void on_direct_hit(战斗者&, const Record& 攻击数据, const HitResult&) override {
		报告视觉触发("命中", 攻击视觉键(攻击数据));
	}
};
class 测速被动定义 : public PassiveSkillEffectData {
	std::unique_ptr<被动运行时> 创建运行时() const override { return std::make_unique<测速被动>(); }
	FIELDS(测速被动定义, PassiveSkillEffectData)
};
DEFINE_FIELDS(测速被动定义)

// Teaches the hero all passives of the game and 测速被动. Returns how many passives he has learnt.
int 学会全部被动(SkillCaster& 技能, Resources& 资源) {
	auto 新的 = make_resource<SkillData>();
	新的.edit().标识 = "测速被动";
	新的.edit().被动效果列表 = {make_resource<测速被动定义>()};
	std::vector<Res<SkillData>> 列表{新的};
	for (Id 路径 : 资源.paths_in("objects/技能"))
		if (auto 一个 = 资源.load<SkillData>(路径); 一个 && !一个->被动效果列表.empty()) 列表.push_back(一个);
	技能.设置技能列表(列表);
	return int(列表.size());
}

class 跳字 : public Node2D, public 跳字显示 {
public:
	void create_hit_effect(int, Vec2, bool, bool) override {}
	void create_miss_effect(Vec2) override {}
	void create_招架_effect(int, Vec2) override {}
	void create_铁皮_effect(int, Vec2) override {}
	void create_heal_effect(int, Vec2) override {}
	void create_exp_effect(int, Vec2) override {}
	void create_level_up_effect(Vec2, std::string_view) override {}
};

// A full core strengthens each of the hero's hits and stuns his victims. The enemy here can't be stunned, since the
// cost of a status is measured elsewhere.
void 装上核心(Node& 勇士, bool 已充满) {
	Tree& tree = *勇士.tree();
	auto& 战斗 = tree.root().make_child<交战进程>("进程");
	auto& 核心 = 勇士.make_child<CoreController>("CoreController");
	核心.调试配置核心(tree.resources().load<CoreData>("objects/技能/核心/破阵核心"), 2, 已充满 ? 100 : 0,
	                  "suppression");
	战斗.事件开始(EncounterEventResource());
	if (核心.核心效果状态.为空() == 已充满) throw std::logic_error("the core does not act as it should");
}

// Fills the miracle bar with items of the game: four that act on every hit and report that, and one that helps its
// neighbour.
void 摆上真奇迹(Tree& tree) {
	tree.root().make_child<GlobalData>("GlobalData").set_coin(100);
	auto& 目录 = tree.root().add(tree.resources().load<PackedScene>("ItemDic")->make<ItemDic>());
	auto& 战斗 = tree.root().make_child<交战进程>("进程");
	auto& 系统 = tree.root().make_child<MiracleController>("MiracleSystem");
	auto& 包 = tree.root().make_child<背包>("背包");
	包.尝试添加物品(目录.获取物品("怪物牙齿"), 5);
	int 格号 = 背包::普通格数;
	for (const char* 名称 : {"扑克牌", "胆小菇", "互文魔磁", "铁皇冠", "金铸件"})
		包.放入格子(格号++, 目录.获取物品(Id(std::string_view(名称))));
	系统.设置已装备奇迹物槽位(包.获取已装备奇迹物槽位());
	战斗.事件开始(EncounterEventResource());
}

// Equipment of the game whose effects act on every hit. For comparison, the hero also wears it without its effects.
constexpr const char* 命中装备[] = {"主武器/嗜血战斧", "头盔/嗜血战盔",   "护甲/嗜血战甲",
                                    "圣遗物/旧纽扣",   "圣遗物/吸血小鬼", "圣遗物/斩马剑"};
// Equipment whose effects don't act on hits.
constexpr const char* 候命装备[] = {"主武器/神圣大剑", "头盔/神圣战盔",   "护甲/神圣铠甲",
                                    "圣遗物/饥饿圣杯", "圣遗物/双面圣像", "圣遗物/回锋符文"};
void 穿上(Node& 勇士, std::span<const char* const> 名称列表, bool 有特效 = true) {
	auto& 装备 = 勇士.make_child<EquipNode>("Equip_node");
	装备.自动挂载装备节点 = false;
	装备.设置第三圣遗物槽位启用(true);
	auto 圣遗物槽 = 装备.获取圣遗物槽位名列表().begin();
	for (std::string 名称 : 名称列表) {
		auto 一件 = 勇士.tree()->resources().load<EquipmentResource>(Id("objects/装备/item/" + 名称 + "_equip_item"));
		const Id 槽位 = 一件->获取装备槽位名();
		if (!有特效) (一件 = copy_of(一件)).edit().特效资源列表.clear();
		if (!装备.设置装备资源(槽位 == "圣遗物" ? *圣遗物槽++ : 槽位, 一件))
			throw std::logic_error("he cannot wear " + 名称);
	}
}

// --- Benchmarks

enum 参与者 {
	无人 = 0,
	攻击者技能 = 1,
	攻击者装备 = 2,
	承伤者装备 = 4,
	裁决 = 8,
	奇迹系统 = 16,
	全部 = 31,
	释放器 = 32,
	全部被动 = 64,
	每个被动 = 128, // no passive takes part; the record is copied 复制次数 times for each passive of the game
	核心 = 256,
	生效的核心 = 512,
	满的奇迹栏 = 1024,
	真奇迹 = 2048,
	命中的装备 = 4096,
	平常的装备 = 8192
};

template <class T = 战斗者> T& 战斗者与组件(Node& 世界, Id 名称, Id 组) {
	auto 角色 = std::make_unique<T>();
	角色->set_name(名称);
	角色->join_group(组);
	角色->template make_child<Node2D>("graphics");
	auto& 属性 = 角色->template make_child<Stats>("Stats");
	属性.最大血量 = 属性.血量 = 1e9;
	属性.防御 = 10;
	角色->template make_child<BasicMoveNode>("Basic_move_node");
	角色->template make_child<HurtBox>("HurtBox").template make_child<Shape>("形状");
	for (int i = 0; i < 10; i++) 角色->template make_child<Node2D>("组件");
	return 世界.add(std::move(角色));
}

Record 攻击数据(Node& 攻击者) {
	Record 数据;
	数据.set(攻击键::攻击者, 攻击者);
	数据.set(攻击键::攻击者属性, 攻击者.child<Stats>("Stats"));
	数据.set(攻击键::基础伤害, 10);
	数据.set(攻击键::攻击类型, "近战");
	for (auto 键 : {攻击键::忽略无敌, 攻击键::忽略闪避, 攻击键::忽略招架, 攻击键::强制暴击}) 数据.set(键, true);
	while (数据.size() < 条目数) 数据.set(Key<int>(Id("其他" + std::to_string(数据.size()))), 1);
	return 数据;
}

void 打(benchmark::State& state, int 谁参与, int 复制次数 = 0) {
	TreeSetup setup;
	setup.resources = game_data();
	// The same sound only plays again after a short time. Here time stands still, so only the first hit is heard.
	setup.clock = std::make_unique<Clock>();
	setup.clock->replace(0);
	Tree tree(std::move(setup));
	tree.root().make_child<Game>("Game");
	tree.root().make_child<SoundManager>("SoundManager");
	if (谁参与 & (奇迹系统 | 满的奇迹栏)) {
		auto& 系统 = tree.root().make_child<MiracleController>("MiracleSystem");
		if (谁参与 & 满的奇迹栏) 摆满奇迹栏(系统);
	}
	auto& 世界 = tree.root().make_child<Node2D>("世界");
	世界.make_child<跳字>("伤害跳字容器");
	战斗者& 勇士 =
	    谁参与 & 真奇迹 ? 战斗者与组件<主角色>(世界, "勇士", "主角色") : 战斗者与组件(世界, "勇士", "主角色");
	战斗者& 怪物 = 谁参与 & 裁决 ? 战斗者与组件<裁决者>(世界, "怪物", "敌人") : 战斗者与组件(世界, "怪物", "敌人");
	if (谁参与 & 攻击者技能) 勇士.make_child<技能>("SkillCaster");
	if (谁参与 & 释放器) {
		auto& 技能 = 勇士.make_child<SkillCaster>("SkillCaster");
		int 被动数 = 学会全部被动(技能, tree.resources());
		if (!(谁参与 & 全部被动)) 技能.设置技能列表({});
		if (谁参与 & 每个被动) 复制次数 *= 被动数;
	}
	if (谁参与 & 攻击者装备) 穿满(勇士);
	if (谁参与 & 承伤者装备) 穿满(怪物);
	if (谁参与 & (核心 | 生效的核心)) 装上核心(勇士, 谁参与 & 生效的核心);
	Record 数据 = 攻击数据(勇士);
	if (谁参与 & (命中的装备 | 平常的装备)) {
		穿上(勇士, 命中装备, 谁参与 & 命中的装备);
		勇士.属性节点->血量 /= 2; // so that there is something to heal
		数据.set(攻击键::普通攻击编号, 1);
	}
	if (谁参与 & 真奇迹) {
		摆上真奇迹(tree);
		数据.set(攻击键::来源系统, 攻击来源::普攻);
	}
	怪物.受击框->受到武器伤害(数据); // the first hit looks up all parts of both fighters

	auto before = allocations();
	for (auto _ : state) {
		auto 结果 = 怪物.受击框->受到武器伤害(数据);
		benchmark::DoNotOptimize(结果);
		for (int i = 0; i < 复制次数; i++) {
			Record 副本 = 数据;
			benchmark::DoNotOptimize(副本);
		}
	}
	state.counters["allocations"] = double(allocations() - before);
}

void hit_past_everybody(benchmark::State& state) { 打(state, 全部); }
void hit_past_nobody_and_ten_copies(benchmark::State& state) { 打(state, 无人, 10); }
void hit_past_the_attackers_skills(benchmark::State& state) { 打(state, 攻击者技能); }
void hit_past_the_attackers_equipment(benchmark::State& state) { 打(state, 攻击者装备); }
void hit_past_six_pieces_of_the_game(benchmark::State& state) { 打(state, 释放器 | 命中的装备); }
void hit_past_six_plain_pieces_and_150_copies(benchmark::State& state) { 打(state, 释放器 | 平常的装备, 150); }
void hit_past_the_equipment_of_who_is_hit(benchmark::State& state) { 打(state, 承伤者装备); }
void hit_past_a_verdict(benchmark::State& state) { 打(state, 裁决); }
void hit_past_no_miracles(benchmark::State& state) { 打(state, 奇迹系统); }
void hit_past_no_miracles_and_a_hundred_copies(benchmark::State& state) { 打(state, 奇迹系统, 100); }
void hit_past_five_miracles(benchmark::State& state) { 打(state, 满的奇迹栏); }
void hit_past_five_items_of_the_game(benchmark::State& state) { 打(state, 真奇迹); }

void hit_past_every_passive(benchmark::State& state) { 打(state, 释放器 | 全部被动); }
void hit_past_no_passive_and_ten_copies_for_each(benchmark::State& state) { 打(state, 释放器 | 每个被动, 10); }
void hit_past_a_core_at_work(benchmark::State& state) { 打(state, 释放器 | 生效的核心); }
void hit_past_a_charging_core_and_ten_copies(benchmark::State& state) { 打(state, 释放器 | 核心, 10); }

void two_hundred_copies_of_its_data(benchmark::State& state) {
	战斗者 勇士;
	Record 数据 = 攻击数据(勇士);
	for (auto _ : state)
		for (int i = 0; i < 200; i++) {
			Record 副本 = 数据;
			benchmark::DoNotOptimize(副本);
		}
}

void quiet_frame_with_five_miracles(benchmark::State& state) {
	Tree tree({});
	摆满奇迹栏(tree.root().make_child<MiracleController>("MiracleSystem"));
	tree.frame(Tree::fixed_step);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

void quiet_step_in_six_pieces(benchmark::State& state) {
	TreeSetup setup;
	setup.resources = game_data();
	Tree tree(std::move(setup));
	auto& 勇士 = 战斗者与组件<主角色>(tree.root(), "勇士", "主角色");
	勇士.make_child<SkillCaster>("SkillCaster");
	勇士.make_child<StatusController>("StatusController");
	穿上(勇士, 候命装备);
	tree.frame(Tree::fixed_step);
	auto before = allocations();
	for (auto _ : state) tree.frame(Tree::fixed_step);
	state.counters["allocations"] = double(allocations() - before);
}

BENCHMARK(two_hundred_copies_of_its_data);
BENCHMARK(hit_past_everybody);
const Comparison whole("hit_past_everybody", "two_hundred_copies_of_its_data", 1);
BENCHMARK(quiet_step_in_six_pieces);
BENCHMARK(quiet_frame_with_five_miracles);
const Comparison quiet("quiet_frame_with_five_miracles", "two_hundred_copies_of_its_data", 1);

BENCHMARK(hit_past_nobody_and_ten_copies);
BENCHMARK(hit_past_the_attackers_skills);
BENCHMARK(hit_past_the_attackers_equipment);
BENCHMARK(hit_past_six_pieces_of_the_game);
BENCHMARK(hit_past_six_plain_pieces_and_150_copies);
BENCHMARK(hit_past_the_equipment_of_who_is_hit);
BENCHMARK(hit_past_a_verdict);
BENCHMARK(hit_past_no_miracles);
BENCHMARK(hit_past_no_miracles_and_a_hundred_copies);
BENCHMARK(hit_past_five_miracles);
BENCHMARK(hit_past_five_items_of_the_game);
BENCHMARK(hit_past_every_passive);
BENCHMARK(hit_past_no_passive_and_ten_copies_for_each);
BENCHMARK(hit_past_a_core_at_work);
BENCHMARK(hit_past_a_charging_core_and_ten_copies);
const Comparison hooks[] = {
    {"hit_past_the_attackers_skills", "hit_past_nobody_and_ten_copies", 1},
    {"hit_past_the_attackers_equipment", "hit_past_nobody_and_ten_copies", 1},
    {"hit_past_six_pieces_of_the_game", "hit_past_six_plain_pieces_and_150_copies", 1},
    {"hit_past_the_equipment_of_who_is_hit", "hit_past_nobody_and_ten_copies", 1},
    {"hit_past_a_verdict", "hit_past_nobody_and_ten_copies", 1},
    {"hit_past_no_miracles", "hit_past_nobody_and_ten_copies", 1},
    {"hit_past_five_miracles", "hit_past_no_miracles_and_a_hundred_copies", 1},
    {"hit_past_five_items_of_the_game", "hit_past_no_miracles_and_a_hundred_copies", 1},
    {"hit_past_every_passive", "hit_past_no_passive_and_ten_copies_for_each", 1},
    {"hit_past_a_core_at_work", "hit_past_a_charging_core_and_ten_copies", 1},
};
}
