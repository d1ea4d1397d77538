#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/命中判断.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/投射物池.h"
#include "code/物品/relic_resource.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/status_instance.h"
#include "tests/rows.h"
#include "tests/skills.h"

// Tests all equipment with effects, and each relic with all its levels and reforges. What the card promises must happen
// more often than without the item. A minus in the tables means that it must happen less often. The game's speed must
// make no difference.
namespace {
// What happened in a fight. The keys are words from the cards.
using 见闻 = std::map<std::string, double>;
struct 一场 {
	见闻 总共;
	std::string 经过; // every change of health with its step
};
using 一身 = std::map<Id, Res<物品定义>>; // by the slot in which it is worn

// All pieces get the same fight. The hero is badly hurt, strikes a row of enemies all the time, kills a weak one now
// and then, casts, and is struck: at first by many enemies at the same time, later twice by a single slow enemy. Random
// draws are spread evenly: a chance of one in ten comes true every tenth time.
class 装备战 : public 战场 {
public:
	explicit 装备战(Id 标识) : _我(放上英雄(标识, 0)) {
		tree.root().make_child<投射物池>("投射物池");
		_我.移动节点->移动速度 = 0;
		_我.移动节点->受击控制锁定时间 = _属性.受击后攻击冷却暂停时间 = 0.5;
		_属性.最大血量 = 10000;
		_属性.最大精力 = _属性.精力 = 10000;
		_属性.防御 = 13;
		_属性.暴击率 = _属性.破甲率 = 0;
		_属性.闪避值 = 5;
		_属性.招架概率表.clear();
		_装备.记录当前属性为基础属性();
		auto& 释放器 = *_我.child<SkillCaster>("SkillCaster");
		释放器.优先使用武器技能动画 = false;
		释放器.添加技能(tree.define<SkillData>({{"标识", "s"},
		                                        {"冷却时间", 10},
		                                        {"精力消耗表", L{3}},
		                                        {"目标规则", D{{"目标类型", "前方区域"}, {"范围", 400}}},
		                                        {"效果列表", L{D{{"类", "DamageEffectData"}, {"基础伤害", 300}}}}}));
		for (double x : {20, 70, 110, 140, 560}) _一排.push_back(&放(x, 1000000));
		_一排[1]->永久货币敌人类型 = 永久货币敌人类型枚举::后期Boss;
		_原位.emplace_back(&_我, _我.position());
		for (auto 谁 : _一排) _原位.emplace_back(谁, 谁->position());
		if (auto 猎手 = RangerCombatController::查找(_我)) 猎手->施加猎物标记(*_一排[2]);
		听();
	}

	一场 打完(const 一身& 穿戴, double 速度) {
		for (auto& [槽位, 装备] : 穿戴) EXPECT_TRUE(_装备.设置装备资源(槽位, 装备));
		auto& 钟 = tree.root().make_child<每步>("钟");
		钟.做 = [&] { 一步(_步 = 钟.步); };
		tree.set_speed(速度);
		while (钟.步 < 总步数) tree.frame(4.0 / 每秒);
		for (auto 谁 : _一排) _总共["伤害"] += 失血(*谁);
		_总共["免伤"] = -_总共["失血"] / _挨中;
		_总共["精力"] = _属性.精力;
		_总共["上限"] = _属性.最大血量;
		for (auto& 行 : _日志.lines())
			if (行.level != LogLevel::Info) ADD_FAILURE() << 行.text;
		return {_总共, _经过.str()};
	}

private:
	static constexpr int 每秒 = 60, 总步数 = 9 * 每秒, 混战步数 = 72;
	void TestBody() override {}

	敌人& 放(double x, double 血量) {
		return 放上敌人<敌人>(x, [=](敌人& 新的) {
			auto& 属性 = *新的.child<Stats>("Stats");
			属性.最大血量 = 属性.血量 = 血量;
			属性.防御 = 5;
			属性.破甲率 = 属性.无敌帧时间 = 0;
			属性.招架概率表.clear();
			新的.make_child<StatusController>("StatusController");
		});
	}

	void 听() {
		_属性.治疗结算完成.connect(_我, [this](const 治疗结果& 结果) { _总共["生命"] += 结果.实际恢复量; });
		_属性.血量变化.connect(_我, [this, 之前 = _属性.血量](double 现在, double) mutable {
			_总共["保血"] -= std::max(std::exchange(之前, 现在) - 现在, 0.0);
			_经过 << _步 << " 血量 " << 现在 << '\n';
		});
		_我.child<SkillCaster>("SkillCaster")
		    ->拥有者攻击有效命中.connect(_我, [this](auto&, const Record& 攻击, const HitResult& 结果) {
			    const bool 是普攻 = 是否普通攻击(攻击);
			    _总共[!是普攻 ? "技能" : 结果.是否暴击 ? "暴伤" : "普攻"] += 结果.最终伤害;
			    _总共["暴击"] += 是普攻 && 结果.是否暴击;
			    _经过 << _步 << " 伤害 " << 结果.最终伤害 << '\n';
		    });
		_装备.装备视觉触发.connect(_我, [this](Id 槽位, const EquipmentResource&, Id) {
			if (槽位 == "圣遗物") _总共["触发"]++;
		});
	}

	void 一步(int 步) {
		if (步 % 150 == 1) 换一场(步 % 300 == 1);
		while (tree.random().scripted() < 200) tree.random().script({std::fmod(++_抽数 * 0.6180339887, 1)});
		if (步 % 6) return;
		补血();
		if (步 % 30 == 0) 归位(), 砍(), 杀死一个(), 付账();
		if (步 % 60 == 0) 施放(), 施放();
		if (步 == 90) 被打晕();
		if (步 < 混战步数)
			for (int i = 0; i < 6; i++) 挨打();
		if (步 == 84) _属性.恢复血量(2000);
		for (int 时刻 : {192, 288, 414, 522}) // in steps; the pauses between them are 1.6, 2.1 and 1.8 s long
			if (步 == 时刻) 挨打();
		看();
	}
	// Prepares the next fight. Its first random draw is low if `抽到小` is set, otherwise high.
	void 换一场(bool 抽到小) {
		while (tree.random().scripted()) tree.random().real();
		tree.random().script({抽到小 ? 0.2 : 0.8});
		auto& 状态 = 事件系统.状态;
		if (状态.当前事件) 事件系统.事件完成(*状态.当前事件);
		状态.当前事件 = make_resource<EncounterEventResource>();
		状态.当前事件运行序号++;
		事件系统.事件开始(*状态.当前事件);
	}
	void 补血() {
		if (_属性.血量 < 2000 || _属性.血量 > 4000) _属性.设置血量(2800);
	}

	void 归位() {
		for (auto& [谁, 位置] : _原位) 谁->set_position(位置);
	}

	// --- What the hero does
	void 砍() {
		const int 序号 = ++_挥击 % 3 + 1;
		for (auto 谁 : std::span(_一排).first(4)) {
			打中(*谁, 100, [&](Record& 攻击) {
				攻击.set(攻击键::本轮连击序号, 序号);
				攻击.set(攻击键::是否连击末击, 序号 == 3);
				攻击.set(攻击键::强制暴击, _挥击 % 4 == 0);
			});
			auto& 状态 = *谁->child<StatusController>("StatusController");
			if (auto 晕眩 = 状态.获取状态实例("stunned")) _总共["晕眩"] += 晕眩->总持续时间;
			状态.移除状态("stunned");
		}
	}
	void 打中(战斗者& 谁, double 多少, const std::function<void(Record&)>& 补充 = {}) {
		打(谁, 多少, [&](Record& 攻击) {
			攻击.set(攻击键::是否真实伤害, false);
			攻击.set(攻击键::攻击者, _我);
			攻击.set(攻击键::攻击者属性, _属性);
			攻击.set(攻击键::攻击类型, _我.获取存档角色标识() == "warrior_1" ? Id("近战") : Id("远程"));
			攻击.set(攻击键::来源系统, 攻击来源::普攻);
			攻击.set(攻击键::普通攻击编号, _挥击);
			if (补充) 补充(攻击);
		});
	}
	void 杀死一个() { 打中(放(300, 1), 100); }
	void 付账() {
		for (int i = 0; i < 10; i++) {
			补血();
			_装备.尝试支付主动技能消耗(3, 0);
		}
	}
	void 施放() {
		auto& 释放器 = *_我.child<SkillCaster>("SkillCaster");
		放(60, 1);
		补血();
		释放器.设置技能冷却(0, 0);
		释放器.cast_skill(0);
	}

	// --- What happens to the hero
	void 挨打() {
		const bool 是箭 = ++_挨打 % 6 == 1;
		auto& 对手 = *_一排[0];
		const double 之前 = 失血(对手);
		auto 结果 = 打(_我, 120, [&](Record& 攻击) {
			攻击.set(攻击键::是否真实伤害, false);
			攻击.set(攻击键::攻击者, 对手);
			攻击.set(攻击键::攻击者属性, 对手.属性节点);
			攻击.set(攻击键::攻击类型, 是箭 ? Id("远程") : Id("近战"));
			攻击.set(攻击键::远程投掷物伤害, 是箭);
			攻击.set(攻击键::忽略闪避, _步 > 混战步数);
			攻击.set(攻击键::击退值, 是箭 ? 200 : 0);
			攻击.set(攻击键::击退方向, -1);
		});
		if (!结果.是否闪避) _挨中++, _总共["失血"] += 结果.最终伤害;
		_总共["保血"] += 结果.最终伤害; // undoes this loss in 保血, which counts only health lost in other ways
		_总共["反伤"] += 失血(对手) - 之前;
		if (是箭) _总共["出手"] -= _属性.是否暂停攻击冷却计时();
	}
	void 被打晕() {
		_我.节奏.清空普通攻击连击积累();
		_我.节奏.register_successful_attack();
		_属性.添加状态(tree.define<StatusData>({{"状态标识", "stunned"}}), 0.1);
		_总共["连击"] = _我.节奏.获取当前连击次数();
	}

	void 看() {
		_总共["护甲"] += _属性.护甲值;
		_总共["防御"] += _属性.获取有效防御();
		_总共["闪避"] += _属性.闪避值;
		_总共["敏捷"] += _属性.敏捷;
		_总共["暴击率"] += _属性.暴击率;
		_总共["破甲率"] += _属性.破甲率;
		_总共["精力上限"] += _属性.最大精力;
		_总共["攻速"] -= _属性.获取攻击间隔倍率();
		_总共["经验"] += _装备.获取经验收益倍率();
		_总共["冷却"] -= _我.child<SkillCaster>("SkillCaster")->获取技能实例(0)->cooldown_left;
		_总共["站稳"] -= std::abs(_我.velocity.x);
		for (auto 谁 : _一排) {
			auto& 状态 = *谁->child<StatusController>("StatusController");
			_总共["灼烧"] += 状态.拥有状态("burning");
			_总共["破甲"] += 状态.拥有状态("armor_break_vulnerable");
			_总共["削防"] -= 谁->属性节点->获取防御倍率();
		}
	}

	LogCapture _日志;
	// This node must be the first, since the nodes below look it up.
	Event_system& 事件系统 = tree.root().make_child<Event_system>("Event_system");
	Game& _game = tree.root().make_child<Game>("Game");
	主角色& _我;
	Stats& _属性 = *_我.属性节点;
	EquipNode& _装备 = *_我.child<EquipNode>("Equip_node");
	std::vector<敌人*> _一排; // these enemies survive everything
	std::vector<std::pair<Node2D*, Vec2>> _原位;
	int _步 = 0, _挥击 = 0, _挨打 = 0, _挨中 = 0;
	double _抽数 = 0;
	见闻 _总共;
	std::ostringstream _经过;
};

见闻 打(Id 英雄, const 一身& 穿戴) {
	auto 平时 = 装备战(英雄).打完(穿戴, 1);
	if (std::ranges::any_of(穿戴, [](auto& 一件) { return !一件.second->特效资源列表.empty(); }))
		EXPECT_EQ(装备战(英雄).打完(穿戴, 1.5).经过, 平时.经过);
	return 平时.总共;
}

void 对照(见闻 之前, 见闻 之后, std::string_view 变化) {
	std::istringstream 词列{std::string(变化)};
	for (std::string 词; 词列 >> 词;) {
		if (词[0] == '-')
			EXPECT_LT(之后[词.substr(1)], 之前[词.substr(1)]) << 词;
		else
			EXPECT_GT(之后[词], 之前[词]) << 词;
	}
}

// --- Weapons and armour, compared with the same piece without its effects; sets, compared with an incomplete set
struct 装备行 {
	const char *名称, *变化;
	const char *成套头盔 = nullptr, *成套变化 = nullptr;
};
constexpr 装备行 武器表[] = {
    {"主武器/卫兵长枪", "伤害"},   {"主武器/疾风之剑", "攻速"},        {"主武器/紫荆长剑", "反伤"},
    {"主武器/紫荆战斧", "破甲"},   {"主武器/浴火法剑", "伤害 灼烧"},   {"主武器/神圣大剑", "伤害"},
    {"主武器/嗜血战斧", "生命"},   {"主武器/灵魂噬斧", "精力"},        {"远程武器/轻羽弓", "攻速"},
    {"远程武器/穿甲长弓", "伤害"}, {"远程武器/猎魂长弓", "伤害 精力"}, {"副武器/精制箭袋", "普攻"},
};
constexpr 装备行 防具表[] = {
    {"头盔/紫荆头盔", "反伤"},
    {"头盔/荆棘木盔", "反伤"},
    {"头盔/神圣战盔", "生命"},
    {"头盔/嗜血战盔", "生命"},
    {"护甲/游猎皮衣", "", "猎人皮帽", "暴伤"},
    {"护甲/皮革护甲", "", "皮革头盔", "上限"},
    {"护甲/锁子护甲", "", "锁子头盔", "防御"},
    {"护甲/铁护甲", "", "铁头盔", "上限"},
    {"护甲/紫荆护甲", "反伤", "紫荆头盔", "生命"},
    {"护甲/荆棘木甲", "反伤", "荆棘木盔", "反伤"},
    {"护甲/神圣铠甲", "生命", "神圣战盔", "免伤 反伤"},
    {"护甲/嗜血战甲", "生命", "嗜血战盔", "生命"},
    {"护甲/玄铁护甲", "", "玄铁头盔", "破甲率 暴击率"},
    {"护甲/破损皮甲", "", "破损皮帽", "暴击率"},
    {"护甲/破损风衣", "", "破损风兜", "敏捷"},
    {"护甲/轻银护甲", "", "轻银护盔", "敏捷"},
    {"护甲/北国士兵甲", "", "北国士兵盔", "护甲"},
    {"护甲/维京战甲", "", "维京战盔", "暴伤"},
    {"护甲/重装战甲", "", "重装战盔", "防御"},
    {"护甲/卫兵护甲", "", "卫兵头盔", "免伤"},
    {"护甲/风铃钢甲", "", "风铃钢盔", "精力"},
};

void 对照装备(std::span<const 装备行> 表) {
	TestTree tree;
	auto 取 = [&](const std::string& 名称) {
		return tree.resources().load<EquipmentResource>(Id("objects/装备/item/" + 名称 + "_equip_item"));
	};
	for (auto& 行 : 表) {
		SCOPED_TRACE(行.名称);
		auto 装备 = 取(行.名称);
		const std::string_view 类别 = 行.名称;
		const bool 是游侠 = 类别.starts_with("远程") || 类别.starts_with("副武器");
		const Id 英雄 = 是游侠 ? Id("ranger_1") : Id("warrior_1");
		auto 穿着打 = [&](const Res<EquipmentResource>& 一件, const Res<EquipmentResource>& 头盔 = {}) {
			一身 穿戴;
			穿戴["主武器"] = 取(是游侠 ? "远程武器/训练短弓" : "主武器/铁剑");
			if (头盔) 穿戴["头盔"] = 头盔;
			穿戴[一件->获取装备槽位名()] = 一件;
			return 打(英雄, 穿戴);
		};
		if (*行.变化) {
			auto 平常 = copy_of(装备, CopyDepth::Shallow);
			平常.edit().特效资源列表.clear();
			对照(穿着打(平常), 穿着打(装备), 行.变化);
		}
		if (!行.成套头盔) continue;
		auto 头盔 = 取("头盔/" + std::string(行.成套头盔)), 别的 = copy_of(头盔, CopyDepth::Shallow);
		别的.edit().title = "别的";
		对照(穿着打(装备, 别的), 穿着打(装备, 头盔), 行.成套变化);
	}
}

// --- Relics: the first level, the second compared with the first, and each reforge compared with the second
struct 圣遗物行 {
	const char *名称, *一级, *二级, *重铸[3];
};
constexpr 圣遗物行 圣遗物表[] = {
    {"锈蚀荆棘", "防御 反伤 -闪避", "反伤", {"反伤 闪避", "反伤"}},
    {"破洞的沙漏", "经验 敏捷 -普攻", "普攻", {"普攻 -经验", "经验 -普攻"}},
    {"学徒徽记", "技能 -冷却", "技能 冷却", {"技能 -冷却", "技能 冷却"}},
    {"守护披风", "免伤 站稳", "免伤", {"免伤", "-免伤 出手"}},
    {"盲眼鸟骨", "闪避 -防御", "防御", {"闪避 -防御", "防御"}},
    {"回声骨铃", "精力上限 技能 -冷却", "技能", {"技能 -冷却", "触发"}},
    {"旧纽扣", "普攻", "暴伤", {"普攻", "普攻"}},
    {"破碎的黄金护章", "精力上限 精力", "精力", {"精力", "触发 -精力"}},
    {"沸血指环", "上限 精力 -保血", "保血", {"保血", "保血"}},
    {"饥饿圣杯", "上限 护甲 伤害 -生命", "生命 伤害", {"护甲 -生命", "伤害"}},
    {"压平的铜片", "免伤", "免伤", {"免伤", "免伤"}},
    {"斯巴达之魂", "防御 生命 -保血", "生命", {"保血", "生命"}},
    {"斩马剑", "破甲率 削防", "削防", {"削防", "削防"}},
    {"回响之石", "暴击率 精力上限 伤害", "普攻", {"普攻", "普攻"}},
    {"断链徽章", "普攻 -连击", "普攻", {"普攻", "连击 -普攻"}},
    {"权力钻戒", "暴击", "暴击", {"暴击", "-暴击"}},
    {"奇迹项链", "精力", "精力", {"精力", "精力"}},
    {"吸血鬼之牙", "上限", "上限", {"生命", "上限"}},
    {"双面圣像", "普攻 免伤", "普攻 免伤", {"免伤 -普攻", "普攻 -免伤", "普攻"}},
    {"风暴之锤", "晕眩 -敏捷", "晕眩", {"晕眩", "晕眩"}},
    {"吸血小鬼", "生命 -普攻", "生命", {"生命 -普攻", "生命 普攻"}},
    {"狮家护章", "防御 普攻", "普攻", {"普攻", "防御 -普攻"}},
    {"回锋符文", "伤害", "触发", {"触发", "伤害"}},
    {"荆棘护手", "防御 反伤", "反伤", {"伤害", "反伤"}},
    {"寄生魔种", "生命", "生命", {"精力 -生命", "生命"}},
    {"杀戮法环", "精力上限 暴击率 冷却", "冷却", {"冷却", "精力 -冷却"}},
    {"勇者残剑", "伤害", "伤害", {"伤害", "伤害"}},
};

void 对照圣遗物(std::span<const 圣遗物行> 表) {
	TestTree tree;
	一身 穿戴;
	穿戴["主武器"] = tree.resources().load<物品定义>("objects/装备/item/主武器/铁剑_equip_item");
	const 见闻 没有 = 打("warrior_1", 穿戴);
	for (auto& 行 : 表) {
		auto 定义 = tree.resources().load<RelicResource>(
		    Id("objects/装备/item/圣遗物/" + std::string(行.名称) + "_equip_item"));
		auto 戴着打 = [&](int 等级, Id 重铸 = {}) {
			auto 圣遗物 = 定义->创建独立实例();
			EXPECT_TRUE(圣遗物.edit().设置当前等级(等级) && 圣遗物.edit().设置当前重铸标识(重铸));
			穿戴["圣遗物"] = 圣遗物;
			return 打("warrior_1", 穿戴);
		};
		SCOPED_TRACE(行.名称);
		const 见闻 一级 = 戴着打(1), 二级 = 戴着打(2);
		对照(没有, 一级, 行.一级);
		SCOPED_TRACE("on the second level");
		对照(一级, 二级, 行.二级);
		for (std::size_t i = 0; i < 定义->重铸选项列表.size(); i++) {
			SCOPED_TRACE(定义->重铸选项列表[i].重铸名称);
			ASSERT_TRUE(行.重铸[i]);
			对照(二级, 戴着打(2, 定义->重铸选项列表[i].重铸标识), 行.重铸[i]);
		}
	}
}
}

// These are several tests, so that they run in parallel.
TEST(EveryEquipment, in_his_hands_does_what_its_card_names) { 对照装备(武器表); }
TEST(EveryEquipment, that_protects_him_does_what_its_card_names) { 对照装备(防具表); }
TEST(EveryEquipment, as_a_plain_relic_does_what_its_card_names) { 对照圣遗物(std::span(圣遗物表).first(9)); }
TEST(EveryEquipment, as_a_better_relic_does_what_its_card_names) { 对照圣遗物(std::span(圣遗物表).subspan(9, 9)); }
TEST(EveryEquipment, as_the_best_relics_does_what_its_card_names) { 对照圣遗物(std::span(圣遗物表).subspan(18)); }

TEST(EveryEquipment, is_tried) {
	TestTree tree;
	std::set<std::string> 有特效, 试过;
	for (Id 路径 : tree.resources().paths_in("objects/装备/item")) {
		auto 装备 = tree.resources().load<EquipmentResource>(路径);
		if (装备 && !装备->特效资源列表.empty()) 有特效.insert(装备->title);
	}
	for (auto 表 : {std::span<const 装备行>(武器表), std::span<const 装备行>(防具表)})
		for (auto& 行 : 表) 试过.insert(std::string(行.名称).substr(std::string_view(行.名称).find('/') + 1));
	for (auto& 行 : 圣遗物表) 试过.insert(行.名称);
	expect_rows(有特效, 试过);
}

// A relic may by mistake have a level or a reforge that none of its effects knows. The game itself doesn't report this.
TEST(EveryEquipment, as_a_relic_has_only_levels_and_reforges_that_its_effects_know) {
	TestTree tree;
	for (Id 路径 : tree.resources().paths_in("objects/装备/item/圣遗物")) {
		SCOPED_TRACE(路径.str());
		auto 圣遗物 = tree.resources().load<RelicResource>(路径);
		auto 有一个 = [](const std::vector<Res<EquipmentEffectResource>>& 特效列表, auto 改动) {
			return std::ranges::any_of(特效列表, [&](auto& 特效) {
				auto 副本 = copy_of(特效, CopyDepth::Deep);
				return 改动(副本.edit(), *特效);
			});
		};
		for (auto& 等级 : 圣遗物->等级配置列表)
			for (auto& 参数 : 等级.参数覆盖)
				EXPECT_TRUE(有一个(等级.特效覆盖列表.empty() ? 圣遗物->特效资源列表 : 等级.特效覆盖列表,
				                   [&](auto& 副本, auto& 原来的) {
					                   auto 字段 = 副本.class_info().field(参数.first);
					                   副本.应用等级数据(等级.等级, {参数});
					                   return 字段 && !字段->equal(&副本, &原来的);
				                   }))
				    << 参数.first.str();
		for (auto& 选项 : 圣遗物->重铸选项列表)
			EXPECT_TRUE(有一个(圣遗物->特效资源列表, [&](auto& 副本, auto&) { return 副本.应用重铸(选项.重铸标识); }))
			    << 选项.重铸标识.str();
	}
}
