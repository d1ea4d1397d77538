/*
 * Drives a bar of items with recording effects through the controller 奇迹 and compares what they
 * heard with an expected text. A test fills the bar, empties the record, causes something and
 * reads the record again. The effects share one 奇迹日志 node in the tree, so its text also fixes the
 * order of calls across effects. Questions such as damage or income are checked by their numbers,
 * and checkpoints by exporting the state before and after. Part of the controller's work waits for
 * a step of the tree, so several checks hold only after tree.step.
 */
#include "code/核心/复活执行者.h"
#include "engine/system/text.h"
#include "tests/miracles.h"

using D = Value::Dict;
using L = Value::List;

namespace {
// Records all calls of the effects below. With `插手` a test can do something in the middle of a call.
struct 奇迹日志 : Node {
	std::string 经过;
	// Runs for each entry, including those that the hook itself causes, so a hook that triggers
	// further calls needs a condition that ends it.
	std::function<void(const MiracleEffectResource&, MiracleController&)> 插手;
	bool 肯救人 = true;
};

struct 试奇迹状态 {
	int 次数 = 0;
	std::vector<Id> 名单;
	STRUCT_FIELDS(试奇迹状态, 次数, 名单)
};
DEFINE_FIELDS(试奇迹状态, field_range("次数", 0, 99))

// An effect that adds its number to each value that it can change, and records each call.
class 试奇迹效果 : public MiracleEffectResource {
public:
	double 基础值 = 1;
	数值极性 极性 = 数值极性::正面;
	数值类别 类别 = 数值类别::数值;
	强度算法 算法 = 强度算法::增大更强;
	double 中性值 = 0, 最大值 = 1000;
	取整方式 取整 = 取整方式::不取整;
	bool 持续 = false;
	试奇迹状态 状态;

	// Built anew from the fields at each call, so a definition that sets 算法 or 取整 shapes the
	// number without further code. Neighbours can change the result, which is why the bonuses
	// below use 数值 and not 基础值.
	std::vector<编排数值> 全部编排数值() const override {
		return {{编排参数{.参数标识 = "力量",
		                  .极性 = 极性,
		                  .类别 = 类别,
		                  .最大值 = 最大值,
		                  .算法 = 算法,
		                  .中性值 = 中性值,
		                  .取整 = 取整},
		         基础值}};
	}
	double 数值(MiracleController& 控制器) const { return 获取编排数值(控制器, 全部编排数值()[0].参数, 基础值); }
	奇迹效果状态 本局状态() override { return 状态; }
	void 激活时(MiracleController& 控制器) override {
		// 名单 grows with each activation. An activation that ran after a checkpoint was restored
		// would leave one entry too many, and the comparison of exported states would fail.
		状态.名单.push_back("来");
		记(控制器, "来");
	}
	void 停用时(MiracleController& 控制器) override { 记(控制器, "去"); }
	void 编排数值变化时(MiracleController& 控制器) override { 记(控制器, "变"); }
	void 敌人遭遇开始(MiracleController& 控制器) override { 记(控制器, "战"); }
	void 敌人遭遇结束(MiracleController& 控制器) override { 记(控制器, "胜"); }
	void 事件完成时(MiracleController& 控制器) override { 记(控制器, "完"); }
	void 敌人被击败(Node& 敌人, const Record& 攻击数据, MiracleController& 控制器) override {
		记(控制器, "杀" + 敌人.name().str());
		控制器.通知奇迹触发(*this);
	}
	void 攻击造成暴击(const Record& 攻击, Node&, const HitResult&, MiracleController& 控制器) override {
		记(控制器, "暴" + real_text(攻击.get(攻击键::基础伤害)));
	}
	void 主动技能已释放(Node&, double 精力, MiracleController& 控制器) override {
		状态.次数 += int(精力);
		记(控制器, "技" + real_text(精力));
	}
	void 物品被售出(const 物品定义& 物品, MiracleController& 控制器) override {
		记(控制器, 属于(物品) ? "卖了" : "卖");
	}
	double 修改暴击率加成(const Record&, Node&, double 加成, MiracleController& 控制器) override {
		return 加成 + 数值(控制器);
	}
	double 修改破甲率加成(const Record&, Node&, double 加成, MiracleController& 控制器) override {
		return 加成 + 数值(控制器);
	}
	double 修改造成伤害(const Record&, Node&, double 伤害, MiracleController& 控制器) override {
		// Doubling before adding makes the result depend on the order of effects: 10 passes the
		// numbers 1 and 3 as 21 and 45, but in reverse order as 23 and 47.
		const double 答 = 伤害 * 2 + 数值(控制器);
		控制器.通知奇迹触发(*this);
		return 答;
	}
	double 获取全体破甲率加成(MiracleController& 控制器) override { return 数值(控制器); }
	double 获取经济物掉落概率加成(MiracleController& 控制器) override { return 数值(控制器); }
	void 结算金币收入(金币结算& 结算, MiracleController& 控制器) override { 结算.到账金币 += int(数值(控制器)); }
	int 获取商店欠款() const override { return 状态.次数; }
	赊购结果 尝试赊购(const 赊购请求& 请求, MiracleController&) override {
		// A price equal to 基础值 is still accepted. The refusal carries 效果标识, so a test can tell
		// whose refusal reached the caller.
		return 请求.价格 > 基础值 ? 失败<赊购结果>("poor", 效果标识.str()) : 赊购结果();
	}
	void 撤销赊购(const 赊购收据&, MiracleController& 控制器) override { 记(控制器, "退"); }
	bool 尝试拦截复活面板(Stats&, MiracleController& 控制器) override { return singleton<奇迹日志>(控制器)->肯救人; }
	std::optional<int> 获取动态售出价格(int 基础价格, MiracleController&) override { return 基础价格 + 状态.次数; }
	bool 需要持续结算金币收入() const override { return 持续; }
	bool 需要持续生效破甲加成() const override { return 持续; }

	FIELDS(试奇迹效果, MiracleEffectResource, 基础值, 极性, 类别, 算法, 中性值, 最大值, 取整, 持续)

private:
	void 记(MiracleController& 控制器, const std::string& 什么) {
		auto& 日志 = *singleton<奇迹日志>(控制器);
		日志.经过 += 效果标识.str() + 什么 + " ";
		if (日志.插手) 日志.插手(*this, 控制器);
	}
};
DEFINE_FIELDS(试奇迹效果)

class Miracles : public 奇迹战场 {
protected:
	奇迹日志& 日志 = tree.root().make_child<奇迹日志>("日志");

	std::string 取经过() { return std::exchange(日志.经过, {}); }
	// An item with a single effect. Both have this name.
	Res<MiracleItemResource> 物品(const char* 名称, D 效果 = {}) {
		// Defaults only fill gaps. A caller can thus give 类 for a modifier, or let two items carry
		// the same 效果标识.
		if (!效果.has("类")) 效果.set("类", "试奇迹效果");
		if (!效果.has("效果标识")) 效果.set("效果标识", 名称);
		return tree.define<MiracleItemResource>({{"title", 名称}, {"奇迹效果列表", L{效果}}});
	}
	void 放进栏(std::vector<Res<MiracleItemResource>> 物品) { 奇迹.设置已装备奇迹物槽位(物品); }
	敌人& 木桩() { return 放上敌人(100); }
};
}

// --- The bar

TEST_F(Miracles, effects_hear_when_they_come_stay_and_go) {
	int 变化 = 0;
	奇迹.已装备奇迹物变化.connect(奇迹, [&] { 变化++; });
	auto 甲 = 物品("甲"), 乙 = 物品("乙"), 又甲 = 物品("又甲", {{"效果标识", "甲"}});
	放进栏({甲, nullptr, 乙, 甲});
	EXPECT_EQ(取经过(), "甲来 乙来 ");
	EXPECT_EQ(奇迹.获取已装备数量(), 2) << "an item lies in one slot";
	放进栏({甲, nullptr, 乙});
	EXPECT_EQ(取经过(), "");
	EXPECT_EQ(变化, 1);

	// 又甲 and 甲 are different items whose effects share a name, so three items yield two effects.
	// Both effects were there before and hear 变 in the order of their new slots.
	放进栏({乙, 又甲, 甲});
	EXPECT_EQ(取经过(), "乙变 甲变 ") << "equal effects act once";
	开战();
	取经过();
	放进栏({甲});
	EXPECT_EQ(取经过(), "乙去 甲变 ");
	// 乙 joins while the fight is on, so its activation is followed at once by the start of the
	// encounter, which it would otherwise miss.
	放进栏({甲, 乙});
	EXPECT_EQ(取经过(), "甲变 乙来 乙战 ");

	奇迹.重置本局();
	EXPECT_EQ(取经过(), "甲去 乙去 ");
	EXPECT_FALSE(奇迹.是否处于敌人遭遇() || 奇迹.获取已装备数量());
	tree.step(0.1);
	EXPECT_EQ(取经过(), "");
}

TEST_F(Miracles, follow_the_backpack) {
	装上({"金铸件", "", "铁质件"});
	EXPECT_EQ(栏内("铁质件"), 奇迹.获取已装备奇迹物槽位()[2].get());
	奇迹.重置本局(); // happens in a new scene whose backpack already contains items
	tree.step(0.1);
	EXPECT_TRUE(栏内("金铸件"));
	包.free_now();
	EXPECT_EQ(奇迹.获取已装备数量(), 0);
}

// --- The run

TEST_F(Miracles, hear_of_events_and_kills) {
	放进栏({物品("甲"), 物品("乙")});
	取经过();
	开战();
	进程.事件开始(*进程.当前);
	EXPECT_EQ(取经过(), "甲战 乙战 ") << "the same fight begins once";
	EXPECT_EQ(奇迹.获取当前敌人遭遇序号(), 1);

	std::vector<奇迹触发上下文> 报告们;
	奇迹.奇迹触发.connect(奇迹, [&](const 奇迹触发上下文& 上下文) { 报告们.push_back(上下文); });
	auto &一 = 木桩(), &二 = 木桩();
	一.set_name("一"), 二.set_name("二");
	game.提交敌人被击败(一, {});
	击败(二);
	EXPECT_EQ(取经过(), "甲杀一 乙杀一 甲杀二 乙杀二 ");
	ASSERT_EQ(报告们.size(), 4u);
	EXPECT_EQ(报告们[1].奇迹标识, Id("乙"));
	EXPECT_EQ(报告们[1].槽位序号, 2);
	EXPECT_EQ(报告们[1].批次内序号, 1);
	// The two reports of one kill share a batch, and the next kill gets a higher number, so a
	// listener can group what belongs together.
	EXPECT_EQ(报告们[0].结算批次ID, 报告们[1].结算批次ID);
	EXPECT_LT(报告们[1].结算批次ID, 报告们[2].结算批次ID);

	进程.事件完成(*make_resource<EncounterEventResource>());
	EXPECT_EQ(取经过(), "甲完 乙完 ") << "it was another event";
	日志.插手 = [](auto&, MiracleController& 控制器) { EXPECT_TRUE(控制器.是否处于敌人遭遇()); };
	结束();
	EXPECT_EQ(取经过(), "甲完 乙完 甲胜 乙胜 ");
	日志.插手 = nullptr;
	EXPECT_FALSE(奇迹.是否处于敌人遭遇());
}

TEST_F(Miracles, what_happens_in_a_batch_is_told_after_it_as_it_was) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	auto& 敌人 = 木桩();
	auto 甲 = 物品("甲"), 乙 = 物品("乙");
	放进栏({甲, 乙});
	取经过();
	日志.插手 = [&](const MiracleEffectResource& 效果, MiracleController& 控制器) {
		// Lets the hook act on one entry only, because the calls below log more entries for 甲 and
		// would otherwise start it again.
		if (效果.效果标识 != Id("甲") || !日志.经过.ends_with("甲技1 ")) return;
		Record 攻击;
		攻击.set(攻击键::基础伤害, 5);
		HitResult 结果;
		结果.是否暴击 = true;
		控制器.通知攻击造成暴击(攻击, 敌人, 结果);
		// Changes the record after the notification. The log still shows 暴5, so the waiting
		// notification keeps its own copy.
		攻击.set(攻击键::基础伤害, 6);
		// The bar is emptied in the middle of the batch, yet 获取已装备数量 below still gives 2. The
		// change waits behind the critical hit, and the sale reaches both effects afterwards, the
		// sold item's own effect last.
		控制器.设置已装备奇迹物槽位({});
		控制器.通知物品已售出(*甲);
		EXPECT_EQ(控制器.修改暴击率加成(攻击, 敌人, 0), 2) << "a question is answered at once";
		EXPECT_EQ(控制器.获取已装备数量(), 2);
	};
	奇迹.通知主动技能已释放(英雄, 1);
	EXPECT_EQ(取经过(), "甲技1 乙技1 甲暴5 乙暴5 甲去 乙去 乙卖 甲卖了 ");
}

TEST_F(Miracles, descriptions_are_told_once_a_frame_and_late_reports_at_its_end) {
	auto 甲 = 物品("甲");
	放进栏({nullptr, 甲});
	tree.step(0.1);
	int 说明 = 0;
	奇迹.说明变化.connect(奇迹, [&] { 说明++; });
	std::vector<int> 槽位;
	奇迹.奇迹负面触发.connect(奇迹, [&](const 奇迹触发上下文& 上下文) { 槽位.push_back(上下文.槽位序号); });
	日志.插手 = [](const MiracleEffectResource& 效果, MiracleController& 控制器) {
		控制器.延后通知奇迹负面触发(效果);
		控制器.通知奇迹触发(效果);
		控制器.通知奇迹触发(效果);
	};
	奇迹.通知主动技能已释放(奇迹, 1);
	// Moving 甲 would log 变 and, with the hook, report from the new slot as well.
	日志.插手 = nullptr;
	放进栏({甲});
	EXPECT_TRUE(槽位.empty());
	tree.frame(Tree::fixed_step);
	EXPECT_EQ(槽位, std::vector{2}) << "where it was then";
	tree.step(0.1);
	EXPECT_EQ(说明, 1);
	tree.step(0.1);
	EXPECT_EQ(说明, 1);
}

// --- Values that effects change

TEST_F(Miracles, each_question_passes_the_effects_in_order) {
	auto& 敌人 = 木桩();
	EXPECT_EQ(奇迹.修改造成伤害({}, 敌人, -3), 0);
	EXPECT_EQ(奇迹.结算金币收入(-3, "售出").到账金币, 0);
	EXPECT_FALSE(奇迹.尝试赊购(5, "店"));

	auto 甲 = 物品("甲", {{"基础值", 1}}), 乙 = 物品("乙", {{"基础值", 3}, {"持续", true}}),
	     丙 = 物品("丙", {{"基础值", -50}});
	放进栏({甲, 乙});
	EXPECT_EQ(奇迹.修改造成伤害({}, 敌人, 10), (10 * 2 + 1) * 2 + 3);
	// Damage is raised to 0 between effects: 丙 makes 10 * 2 - 50 = -30, which goes on as 0, so 甲
	// gives 1 and 乙 gives 5.
	放进栏({丙, 甲, 乙});
	EXPECT_EQ(奇迹.修改造成伤害({}, 敌人, 10), (0 * 2 + 1) * 2 + 3);
	EXPECT_EQ(奇迹.获取经济物掉落概率总加成(), 4);
	EXPECT_EQ(奇迹.修改破甲率加成({}, 敌人, 0), 4);
	// Income isn't raised in between: 10 - 50 + 1 + 3 = -36 pays 0, where the rule for damage
	// would pay 4.
	EXPECT_EQ(经济.增加金币(10).到账金币, 0);

	// 乙 is no longer in the bar. As a `持续` effect, it still changes income and the chance to break armour, but
	// nothing else.
	放进栏({甲});
	EXPECT_EQ(奇迹.修改破甲率加成({}, 敌人, 0), 4);
	EXPECT_EQ(奇迹.获取全体破甲率加成(), 4);
	EXPECT_EQ(奇迹.结算金币收入(10, "售出").到账金币, 14);
	EXPECT_EQ(奇迹.获取经济物掉落概率总加成(), 1);
}

TEST_F(Miracles, the_first_who_gives_credit_can_take_it_back) {
	// At a price of 5, 甲 refuses and 乙 agrees. 丙 would agree too, but 乙 stands before it.
	放进栏({物品("甲", {{"基础值", 1}}), 物品("乙", {{"基础值", 9}}), 物品("丙", {{"基础值", 99}})});
	取经过();
	auto 赊 = 奇迹.尝试赊购(5, "店");
	EXPECT_TRUE(赊);
	EXPECT_EQ(赊.receipt.奇迹效果标识, Id("乙"));
	放进栏({});
	取经过();
	// 乙 has left the bar by now. The receipt alone must be enough to find it, and an empty receipt
	// must do nothing.
	奇迹.撤销赊购(赊.receipt);
	EXPECT_EQ(取经过(), "乙退 ");
	奇迹.撤销赊购({});
	EXPECT_EQ(取经过(), "");

	放进栏({物品("甲"), 物品("乙")});
	EXPECT_EQ(奇迹.尝试赊购(500, "店").message, "乙") << "the last refusal is shown";
}

// --- Numbers of an item that its neighbours change

TEST_F(Miracles, neighbours_change_numbers) {
	auto 修正 = [&](D 改动) {
		改动.set("类", "MiracleSequenceModifierEffectResource");
		return 改动;
	};
	// Adds a step towards stronger, not a plain 1: 2 becomes 3, -2 becomes -3, and with 减小更强 2
	// becomes 1. It reaches only numbers whose 类别 is 次数.
	const D 加一{{"修正运算", "数值加成"}, {"数值加成", 1}, {"作用数值类别", "次数"}};
	// Without settings of its own, the neighbour doubles the strength in the sense of 算法: 1.5
	// around 中性值 1 becomes 1 + 0.5 * 2 = 2, 3 with 减小更强 becomes 3 / 2 = 1.5, and 600 becomes 1200,
	// cut to 最大值 1000. Rounding comes after that, so 1 * 1.9 rounded down stays 1 and counts as
	// unchanged.
	struct 情形 {
		D 参数, 修正;
		double 结果;
		std::string 显示; // base value and effective value; empty if the number is unchanged
	} 各情形[] = {
	    {{{"基础值", 1.5}, {"类别", "倍率"}, {"算法", "远离中性值"}, {"中性值", 1}}, {}, 2, "×1.5→×2"},
	    {{{"基础值", 3}, {"类别", "秒数"}, {"算法", "减小更强"}}, {}, 1.5, "3秒→1.5秒"},
	    {{{"基础值", 0.125}, {"类别", "比例"}}, {}, 0.25, "12.5%→25%"},
	    {{{"基础值", 600}}, {}, 1000, "600→1000"},
	    {{{"基础值", 1}, {"取整", "向下"}}, {{"强度倍率", 1.9}}, 1, ""},
	    {{{"基础值", 1}, {"取整", "四舍五入"}}, {{"强度倍率", 1.5}}, 2, "1→2"},
	    {{{"基础值", 2}, {"类别", "次数"}, {"算法", "远离中性值"}}, 加一, 3, "2次→3次"},
	    {{{"基础值", -2}, {"类别", "次数"}, {"算法", "远离中性值"}}, 加一, -3, "-2次→-3次"},
	    {{{"基础值", 2}, {"类别", "次数"}, {"算法", "减小更强"}}, 加一, 1, "2次→1次"},
	    {{{"基础值", 2}}, 加一, 2, ""},
	    // A change must name the kind of numbers that it changes.
	    {{{"基础值", 2}}, {{"修正运算", "数值加成"}, {"数值加成", 1}}, 2, ""},
	    {{{"基础值", 2}, {"极性", "负面"}}, {}, 2, ""},
	    {{{"基础值", 2}, {"极性", "混合"}}, {}, 2, ""},
	    {{{"基础值", 2}, {"极性", "负面"}}, {{"作用极性", "负面"}}, 4, "2→4"},
	    {{{"基础值", 2}, {"极性", "混合"}}, {{"作用极性", "全部"}}, 4, "2→4"},
	};
	for (int 第几 = 0; auto& 情形 : 各情形) {
		SCOPED_TRACE(第几++);
		奇迹.重置本局();
		auto 甲 = 物品("甲", 情形.参数);
		放进栏({甲});
		EXPECT_EQ(奇迹.获取经济物掉落概率总加成(), std::max(*情形.参数["基础值"].as_real(), 0.0));
		EXPECT_TRUE(奇迹.获取奇迹物编排参数变化(*甲).empty());
		放进栏({甲, 物品("铸件", 修正(情形.修正))});
		// The new number must be shown even before the effect is used again.
		auto 变化 = 奇迹.获取奇迹物编排参数变化(*甲);
		EXPECT_EQ(变化.empty() ? "" : 变化[0].基础显示 + "→" + 变化[0].有效显示, 情形.显示);
		EXPECT_EQ(奇迹.获取经济物掉落概率总加成(), std::max(情形.结果, 0.0));
	}
}

TEST_F(Miracles, castings_reach_one_slot_and_strengthen_each_other) {
	auto 甲 = 物品("甲");
	auto 铸件 = [&](Id 名称) { return 目录.获取物品(名称).as<MiracleItemResource>(); };
	auto 铁 = 铸件("铁质件"), 金 = 铸件("金铸件"), 银 = 铸件("泌银铸件");
	auto 红 = tree.define<MiracleItemResource>({{"title", "红"}, {"稀有度等级", "红色"}});
	struct 情形 {
		std::vector<Res<MiracleItemResource>> 栏;
		double 力量;
		std::string 相助;
	} 各情形[] = {
	    {{甲, 金}, 2, "金铸件 "},
	    {{金, 甲}, 1, ""},
	    {{甲, nullptr, 金}, 1, ""},
	    {{铁, 甲, 金}, 3, "铁质件 金铸件 "},
	    {{甲, 金, 银}, 4, "金铸件 泌银铸件 "}, // 泌银铸件 counts the golden items, here 金铸件, and strengthens 金铸件
	    {{甲, 银}, 1, ""},                     // no effect, because there is no golden or red item to count
	    {{甲, 银, 红, nullptr, 金}, 3, "泌银铸件 "},
	};
	for (int 第几 = 0; auto& 情形 : 各情形) {
		SCOPED_TRACE(第几++);
		放进栏(情形.栏);
		报告.clear();
		// With a damage of 0 the answer is 0 * 2 + 力量, the number itself. Asking also makes 甲 and
		// its helpers report, so 报告 is cleared before.
		EXPECT_DOUBLE_EQ(奇迹.修改造成伤害({}, 奇迹, 0), 情形.力量);
		std::string 相助;
		for (auto& 物品 : 情形.栏)
			if (物品 && 报告[物品->title].相助) 相助 += 物品->title + " ";
		EXPECT_EQ(相助, 情形.相助);
		EXPECT_EQ(报告["甲"], (次数{.触发 = 1}));
	}
	// Two items strengthen each other. Each counts only once, so there is no endless loop.
	放进栏({物品("向右", {{"类", "MiracleSequenceModifierEffectResource"}, {"作用方向", "右侧"}}), 金});
	ASSERT_EQ(奇迹.获取奇迹物编排参数变化(*金).size(), 1u);
	EXPECT_EQ(奇迹.获取奇迹物编排参数变化(*金)[0].有效显示, "×8");
}

// --- Armour

TEST_F(Miracles, armour_lasts_for_its_time) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	auto& 属性 = *英雄.属性节点;
	属性.设置护甲获取倍率来源("试", 2);
	奇迹.施加临时来源护甲(英雄, "铃", 10, 1);
	奇迹.施加临时来源护甲(英雄, "旗", 3, 5);
	tree.step(0.8);
	EXPECT_EQ(属性.护甲值, 26);
	EXPECT_EQ(属性.最大护甲值, 26);
	// The same source replaces its armour: 5 * 2 = 10 takes the place of 20, and with the 6 of 旗
	// makes 16. Its second starts again.
	奇迹.施加临时来源护甲(英雄, "铃", 5, 1);
	tree.step(0.5);
	tree.pause();
	tree.step(0.6);
	EXPECT_EQ(属性.护甲值, 16) << "nothing happens in a pause";
	tree.pause(false);
	// The time of 铃 runs on in the pause, 0.5 + 0.6 s, but its end takes effect with the first
	// step afterwards, which leaves the 6 of 旗.
	tree.step(Tree::fixed_step);
	EXPECT_EQ(属性.护甲值, 6);
	奇迹.停止临时来源护甲("旗");
	EXPECT_EQ(属性.最大护甲值, 0);
}

TEST_F(Miracles, a_hit_that_armour_swallows_does_not_hurt_a_hero) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	奇迹.施加临时来源护甲(英雄, "铃", 10, 1);
	auto 结果 = 打(英雄, 4);
	EXPECT_EQ(结果.最终伤害, 0);
	EXPECT_EQ(英雄.属性节点->护甲值, 6);
	EXPECT_EQ(打(英雄, 10).最终伤害, 4);
}

// --- Revives

TEST_F(Miracles, an_item_revives_a_hero_once_in_a_run) {
	struct 试执行者 : Node, 复活执行者 {
		int 次数 = 0;
		void 执行复活(Stats& 属性) override {
			次数++;
			属性.设置血量(属性.最大血量);
		}
	};
	auto& 英雄 = *放上英雄("warrior_1", 0).属性节点;
	auto 图腾 = 物品("图腾");
	包.放入格子(背包::普通格数, 图腾);
	tree.step(0.1);
	EXPECT_FALSE(奇迹.尝试拦截复活面板(英雄)) << "nobody could get him up";

	auto& 执行者 = tree.root().make_child<试执行者>("执行者");
	执行者.join_group(复活执行者::组名);
	日志.肯救人 = false;
	EXPECT_FALSE(奇迹.尝试拦截复活面板(英雄));
	日志.肯救人 = true;
	EXPECT_TRUE(奇迹.尝试拦截复活面板(英雄));
	EXPECT_TRUE(奇迹.尝试拦截复活面板(英雄)) << "a burn in the same step";
	// The interception just promises the revive. It happens in the next step, once for both calls,
	// and uses up the item.
	EXPECT_EQ(执行者.次数, 0);
	tree.step(0.1);
	EXPECT_EQ(执行者.次数, 1);
	EXPECT_EQ(英雄.血量, 英雄.最大血量);
	EXPECT_FALSE(栏内("图腾"));
	EXPECT_EQ(报告["图腾"], (次数{.触发 = 1}));

	包.放入格子(背包::普通格数, 图腾);
	tree.step(0.1);
	EXPECT_TRUE(栏内("图腾"));
	EXPECT_FALSE(奇迹.尝试拦截复活面板(英雄));
	// The checkpoint must carry that the revive was spent. Otherwise loading would give a second
	// one, since 图腾 lies in the bar again.
	const Value 存档 = 奇迹.导出本局存档();
	奇迹.重置本局();
	tree.step(0.1);
	EXPECT_TRUE(奇迹.导入本局存档(存档));
	EXPECT_FALSE(奇迹.尝试拦截复活面板(英雄));
}

// --- Checkpoints

namespace {
class MiracleCheckpoint : public Miracles {
protected:
	// The first child, so that it is found before the real catalogue.
	试目录& 全部物品 = tree.root().make_child<试目录>("全部物品", 0);

	Res<MiracleItemResource> 收录(const char* 名称) {
		auto 新的 = 物品(名称);
		全部物品.物品.push_back(新的);
		return 新的;
	}
	void 放进背包的栏(std::vector<Res<MiracleItemResource>> 物品) {
		for (int i = 0; i < 背包::奇迹格数; i++)
			包.放入格子(背包::普通格数 + i, std::size_t(i) < 物品.size() ? 物品[std::size_t(i)] : nullptr);
		tree.step(Tree::fixed_step);
	}
};
}

TEST_F(MiracleCheckpoint, keeps_what_items_have_counted_wherever_they_are_now) {
	auto 甲 = 收录("甲"), 乙 = 收录("乙");
	放进背包的栏({甲, 乙});
	开战();
	奇迹.通知主动技能已释放(奇迹, 3);
	放进背包的栏({甲}); // 乙 is sold
	// 甲 now has 3 + 4 = 7, and 乙 keeps its 3 from before the sale. 乙 must still count for debt and
	// price after the checkpoint is loaded.
	奇迹.通知主动技能已释放(奇迹, 4);
	const Value 之前 = 奇迹.导出本局存档();
	取经过();

	存档后继续();
	EXPECT_EQ(取经过(), "甲去 甲来 ");
	EXPECT_EQ(奇迹.导出本局存档(), 之前);
	EXPECT_EQ(奇迹.获取商店欠款(), 7 + 3);
	EXPECT_EQ(奇迹.获取物品动态售出价格(*乙, 10), 13);
	EXPECT_FALSE(奇迹.是否处于敌人遭遇());
	EXPECT_EQ(奇迹.获取当前敌人遭遇序号(), 1);
	奇迹.通知物品已售出(*乙);
	EXPECT_EQ(取经过(), "甲卖 乙卖了 ");
}

TEST_F(MiracleCheckpoint, is_refused_as_a_whole_and_its_states_one_by_one) {
	放进背包的栏({收录("甲")});
	奇迹.通知主动技能已释放(奇迹, 3);
	const Value 之前 = 奇迹.导出本局存档();
	struct 坏 {
		D 快照;
		Id 原因;
	} 各坏段[] = {
	    {{{"encounter_serial", -1}}, "invalid_miracle_encounter_serial"},
	    {{{"encounter_serial", "1"}}, "invalid_miracle_encounter_serial"},
	    {{{"encounter_serial", 1LL << 40}}, "invalid_miracle_encounter_serial"},
	    {{{"encounter_serial", 7}, {"effect_states", L()}}, "invalid_miracle_effect_states"},
	};
	for (auto& 坏段 : 各坏段) {
		EXPECT_EQ(奇迹.验证本局存档(坏段.快照).reason, 坏段.原因);
		EXPECT_EQ(奇迹.导入本局存档(坏段.快照).reason, 坏段.原因);
		// Checked after both calls: even the valid serial 7 beside the broken effect_states must
		// not be taken over.
		EXPECT_EQ(奇迹.导出本局存档(), 之前);
	}

	const D 好的{{"次数", 5}, {"名单", L{"别人"}}};
	// A wrong type, a number out of range or an unknown key spoils the state of its effect alone.
	// The load still succeeds, 甲 keeps what it had, and the state for an unknown effect is passed
	// over.
	for (const Value& 坏状态 : std::vector<Value>{5, "文本", L{1}, D{{"次数", 100}}, D{{"次数", -1}}, D{{"次数", "1"}},
	                                              D{{"次数", 1}, {"名单", 1}}, D{{"次数", 1}, {"别的", 1}}}) {
		EXPECT_TRUE(奇迹.导入本局存档(D{{"effect_states", D{{"甲", 坏状态}, {"没有的", 好的}}}}));
		EXPECT_EQ(奇迹.导出本局存档(), 之前);
	}
	EXPECT_TRUE(奇迹.导入本局存档(D{{"effect_states", D{{"甲", 好的}}}}));
	EXPECT_EQ(奇迹.获取商店欠款(), 5);
	EXPECT_TRUE(奇迹.导入本局存档(Value())) << "a run from before there were miracles";
}
