#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/命中判断.h"
#include "code/核心/global_data.h"
#include "code/核心/数值文本.h"
#include "engine/tree/tree.h"

namespace {
struct 赊账簿状态 {
	int 欠款 = 0;
	double 结算还债比例 = 0;    // 收入还债比例 at the time of the purchase
	double 还债余数 = 0;        // fraction of a gold piece that is added to the next repayment
	std::vector<Id> 已赊购商店; // ids of the shop visits in which credit was given
	int 累计欠款 = 0;           // the sum of all debts so far
	std::string 累计来源实例;   // id of the book that 累计欠款 belongs to
	STRUCT_FIELDS(赊账簿状态, 欠款, 结算还债比例, 还债余数, 已赊购商店, 累计欠款, 累计来源实例)
};
DEFINE_FIELDS(赊账簿状态, field_range("欠款", 0, 1'000'000), field_range("结算还债比例", 0, 1),
              field_range("还债余数", 0, 1), field_range("累计欠款", 0, 1'000'000))

// In each shop, the party can buy one thing for more gold than it has. A share of all later income pays off the debt,
// even after the book has left the bar. The sum of all debts so far raises the party's chance to break armour, until
// the book is sold or thrown away.
class MerchantCreditMiracleEffect : public MiracleEffectResource {
	double 欠款倍率 = 1.25, 收入还债比例 = 0.5, 每金币欠款破甲率加成 = 0.003, 破甲反馈冷却秒数 = 1;
	赊账簿状态 状态;
	double _下次破甲反馈 = 0; // game time from which the item may be reported again

	static constexpr 编排参数 欠款倍率参数 = 倍率参数("欠款倍率", 数值极性::负面, 1, 10);
	static constexpr 编排参数 收入还债比例参数{
	    .参数标识 = "收入还债比例", .极性 = 数值极性::负面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	static constexpr 编排参数 破甲率加成参数{
	    .参数标识 = "每金币欠款破甲率加成", .极性 = 数值极性::正面, .类别 = 数值类别::概率, .最小值 = 0, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override {
		return {{欠款倍率参数, 欠款倍率}, {收入还债比例参数, 收入还债比例}, {破甲率加成参数, 每金币欠款破甲率加成}};
	}

	奇迹效果状态 本局状态() override { return 状态; }

	// --- The debt
	赊购结果 尝试赊购(const 赊购请求& 请求, MiracleController& 控制器) override {
		auto 经济 = singleton<GlobalData>(控制器);
		if (!经济 || 经济->是否金币足够(请求.价格)) return 失败<赊购结果>(Id());
		if (状态.欠款 > 0) return 失败<赊购结果>("debt", "旅商欠款尚未还清");
		if (std::ranges::find(状态.已赊购商店, 请求.商店) != 状态.已赊购商店.end())
			return 失败<赊购结果>("shop_credit_used", "本次商店的赊购机会已经使用");

		赊购结果 结果;
		结果.receipt = {
		    .商店 = 请求.商店, .实际支付金币 = 经济->coin(), .旧状态 = field_type<赊账簿状态>().write(&状态)};
		const double 差额 = double(请求.价格 - 经济->coin());
		经济->尝试花费金币(经济->coin());
		状态.欠款 = int(std::ceil(差额 * 获取编排数值(控制器, 欠款倍率参数, 欠款倍率)));
		状态.结算还债比例 = 获取编排数值(控制器, 收入还债比例参数, 收入还债比例);
		状态.已赊购商店.push_back(请求.商店);
		状态.累计欠款 += 状态.欠款;
		状态.累计来源实例 = 控制器.获取效果所属奇迹物(*this)->持有实例标识;
		控制器.通知奇迹触发(*this);
		结果.reason = "credit";
		结果.message = "赊购成功，欠款" + std::to_string(状态.欠款) + "金币";
		return 结果;
	}

	// Gives back the gold without counting it as income.
	void 撤销赊购(const 赊购收据& 收据, MiracleController& 控制器) override {
		fields_detail::ValueOnly 读者;
		field_type<赊账簿状态>().read(&状态, 收据.旧状态, 读者);
		if (auto 经济 = singleton<GlobalData>(控制器)) 经济->set_coin(经济->coin() + 收据.实际支付金币);
	}

	bool 需要持续结算金币收入() const override { return true; }
	void 结算金币收入(金币结算& 结算, MiracleController& 控制器) override {
		if (状态.欠款 <= 0 || 结算.原始金币 <= 0) return;
		const double 应还 = double(结算.原始金币) * 状态.结算还债比例 + 状态.还债余数;
		const int 偿还 = int(std::min(std::floor(应还), double(状态.欠款)));
		状态.欠款 -= 偿还;
		状态.还债余数 = 状态.欠款 > 0 ? 应还 - std::floor(应还) : 0;
		结算.偿还债务 += 偿还;
		结算.到账金币 -= 偿还;
		if (状态.欠款 == 0) 控制器.通知奇迹触发(*this);
	}
	int 获取商店欠款() const override { return 状态.欠款; }

	// --- Breaking armour
	bool 需要持续生效破甲加成() const override { return true; }
	double 获取全体破甲率加成(MiracleController& 控制器) override {
		if (状态.累计欠款 == 0) return 0;
		return std::min(状态.累计欠款 * 获取编排数值(控制器, 破甲率加成参数, 每金币欠款破甲率加成), 1.0);
	}
	double 修改破甲率加成(const Record& 攻击数据, Node& 目标, double 当前加成, MiracleController& 控制器) override {
		const double 加成 = 是否英雄命中敌人(攻击数据, 目标) ? 获取全体破甲率加成(控制器) : 0;
		if (加成 <= 0) return 当前加成;
		if (const double 现在 = 控制器.tree()->game_time(); 现在 >= _下次破甲反馈) {
			_下次破甲反馈 = 现在 + 破甲反馈冷却秒数;
			控制器.通知奇迹触发(*this);
		}
		return std::min(当前加成 + 加成, 1.0);
	}

	void 物品被售出(const 物品定义& 物品, MiracleController&) override {
		auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品);
		// 累计欠款 belongs to one copy of the book. Selling any other copy doesn't reset it.
		if (!奇迹物 || 奇迹物->持有实例标识 != 状态.累计来源实例) return;
		状态.累计欠款 = 0;
		状态.累计来源实例.clear();
	}
	void 物品被丢弃(const 物品定义& 物品, MiracleController& 控制器) override { 物品被售出(物品, 控制器); }

	std::vector<奇迹现况> 获取现况(const MiracleItemResource&, MiracleController& 控制器) override {
		std::vector<奇迹现况> 全部{{"当前赊账：" + std::to_string(状态.欠款) + " 金币"}};
		if (const double 加成 = 获取全体破甲率加成(控制器); 加成 > 0)
			全部.push_back({"累计破甲加成：+" + 一位小数(加成 * 100) + "%", true});
		return 全部;
	}

	FIELDS(MerchantCreditMiracleEffect, MiracleEffectResource, 欠款倍率, 收入还债比例, 每金币欠款破甲率加成,
	       破甲反馈冷却秒数)
};
DEFINE_FIELDS(MerchantCreditMiracleEffect, field_range("欠款倍率", 1, 5), field_range("收入还债比例", 0, 1),
              field_range("每金币欠款破甲率加成", 0, 1), field_range("破甲反馈冷却秒数", 0, 5))
}
