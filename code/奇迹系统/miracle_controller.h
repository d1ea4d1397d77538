#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/奇迹系统/miracle_effect_resource.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/奇迹全队加成.h"
#include "code/奇迹系统/奇迹遭遇.h"
#include "engine/tree/node.h"

class EncounterEventResource;
class Node2D;
class 复活执行者;
struct 击败条目;

// Runs the effects of the miracle items; the singleton "MiracleSystem". The backpack owns the items and tells this
// class which ones lie in the bar. Other systems use this class through its interfaces.
//
// All effects are called one after the other, in a batch. During a batch the bar doesn't change. Notifications (通知…)
// wait until the batch is over, with a copy of their arguments. Calls that return a value run immediately, also inside
// another batch.
class MiracleController : public Node,
                          public 奇迹栏,
                          public 奇迹结算,
                          public 奇迹遭遇,
                          public 奇迹全队加成,
                          public 本局存档参与者 {
public:
	MiracleController() { set_pause_mode(PauseMode::AlwaysRuns); }

	// --- For effects: where the run stands
	bool 是否处于敌人遭遇() const { return _当前遭遇 != 0; }
	bool 是否处于非敌人事件() const;                       // at a station, for example; false between two events
	int 获取当前敌人遭遇序号() const { return _遭遇序号; } // increased at the start of each fight of the run

	// --- For effects: what they do
	double 解析奇迹物数值(const MiracleEffectResource& 效果, const 编排参数& 参数, double 基础值);
	// Call this when an effect has really done something. Neighbours that have strengthened the effect are reported
	// with it.
	void 通知奇迹触发(const MiracleEffectResource& 效果);
	void 通知奇迹负面触发(const MiracleEffectResource& 效果);
	void 延后通知奇迹负面触发(const MiracleEffectResource& 效果); // reports at the end of the frame
	// Gives armour for 持续时间 seconds, which also pass in a pause. Replaces what is left of earlier armour from the
	// same 来源标识.
	void 施加临时来源护甲(Node2D& 角色, Id 来源标识, double 护甲值, double 持续时间);
	void 停止临时来源护甲(Id 来源标识); // removes that armour from all heroes
	int 获取已装备数量() const;
	// The number of items in the bar; always includes the effect's own item
	int 连同此件数量(const MiracleEffectResource& 效果) const;
	// The item in the bar that has this effect; null if there is none.
	Res<MiracleItemResource> 获取效果所属奇迹物(const MiracleEffectResource& 效果) const { return 效果._物品; }
	bool 消耗奇迹物品(const MiracleEffectResource& 效果);

	// --- For shop and forge
	赊购结果 尝试赊购(int 价格, Id 商店);
	void 撤销赊购(const 赊购收据& 收据);
	void 通知物品已售出(const 物品定义& 物品) { 通知物品离手(物品, &MiracleEffectResource::物品被售出); }
	int 获取商店欠款() const;

	// --- The bar
	void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) override;
	std::span<const Res<MiracleItemResource>> 获取已装备奇迹物槽位() const override { return _槽位; }
	std::vector<Res<物品定义>> 获取已装备奇迹物列表() const override;
	void 通知物品已丢弃(const 物品定义& 物品) override { 通知物品离手(物品, &MiracleEffectResource::物品被丢弃); }
	std::optional<int> 获取物品动态售出价格(const 物品定义& 物品, int 基础价格) const override;
	std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource& 物品) const override;
	std::vector<std::string> 获取当前积累提示(const MiracleItemResource& 物品) const override;
	std::vector<奇迹现况> 获取现况(const MiracleItemResource& 物品) const override;

	// --- Hits, skills, gold and drops
	double 修改暴击率加成(const Record& 攻击数据, Node& 承伤角色, double 当前暴击率加成) override;
	double 修改破甲率加成(const Record& 攻击数据, Node& 承伤角色, double 当前破甲率加成) override;
	double 修改造成伤害(const Record& 攻击数据, Node& 承伤角色, double 当前伤害) override;
	double 修改承受伤害(Node& 承伤角色, double 当前伤害, const HitResult& 结果) override;
	void 通知攻击被招架(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) override;
	void 通知攻击造成暴击(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) override;
	bool 尝试拦截复活面板(Stats& 属性) override;
	消耗支付结果 尝试赊命支付(Node& 角色, Stats& 属性, double 需要精力) override;
	void 撤销赊命(Node& 角色, Id 奇迹效果标识) override;
	void 通知主动技能已释放(Node& 角色, double 实际精力消耗) override;
	金币结算 结算金币收入(std::int64_t 数量, Id 来源) override;
	double 获取经济物掉落概率总加成() override;
	void 通知经济物实际掉落() override;
	double 获取全体暴击率加成() override;
	double 获取全体破甲率加成() override;

	// --- The run
	void 取消当前遭遇() override {
		_当前遭遇 = 0;
		_说明已变 = true;
	}
	void 重置本局() override;
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	void enter() override;
	void frame(double delta) override;
	void fixed(double delta) override;
	FIELDS(MiracleController, Node)

private:
	using 效果 = Res<MiracleEffectResource>;
	using 全部槽位 = std::array<Res<MiracleItemResource>, 槽位数>;
	using 离手通知 = void (MiracleEffectResource::*)(const 物品定义&, MiracleController&);
	struct 临时护甲 {
		Ref<Stats> 属性;
		Id 来源;
		double 剩余时间;
	};

	// --- Batches
	struct 结算批次 {
		explicit 结算批次(MiracleController& 系统)
		    : 系统(系统), 外层(std::exchange(系统._当前批次, ++系统._批次序号)) {}
		~结算批次() {
			系统._当前批次 = 外层;
			if (!外层 && !系统._排队通知.empty()) 系统.处理排队通知();
		}
		结算批次(const 结算批次&) = delete;
		MiracleController& 系统;
		std::int64_t 外层;
	};
	enum class 范围 { 栏内, 全部已知 };
	template <class 调用> void 逐个(调用 对每个, 范围 谁 = 范围::栏内) {
		auto 数量 = [&] { return 谁 == 范围::栏内 ? _栏内数 : _效果列表.size(); };
		if (数量() == 0) return;
		结算批次 本批(*this);
		for (std::size_t i = 0; i < 数量(); i++) {
			效果 这个 = _效果列表[i]; // keeps the effect alive, even if its own call removes it from the list
			auto 之前的来源 = std::exchange(这个->_修正来源, 0);
			对每个(这个.edit());
			这个->_修正来源 = 之前的来源;
		}
	}
	// Passes a value through all effects: each one gets the result of the effect before it. Results below 0 become 0.
	template <class 调用> double 依次修改(double 数值, 调用 修改, 范围 谁 = 范围::栏内) {
		数值 = std::max(数值, 0.0);
		逐个([&](MiracleEffectResource& 效果) { 数值 = std::max(修改(效果, 数值), 0.0); }, 谁);
		return 数值;
	}
	template <class 调用> double 合计(调用 获取, 范围 谁 = 范围::栏内) {
		double 总数 = 0;
		逐个([&](MiracleEffectResource& 效果) { 总数 += std::max(获取(效果), 0.0); }, 谁);
		return 总数;
	}
	bool 正在结算() const { return _当前批次 != 0; }
	void 稍后(std::function<void()> 通知) { _排队通知.push_back(std::move(通知)); }
	void 处理排队通知();

	// --- Effects
	static bool 在栏内(const MiracleEffectResource& 效果) { return 效果._槽位 >= 0; }
	效果 已知效果(Id 标识) const; // null if this run hasn't had the effect yet
	效果 认识(const 效果& 定义);  // returns the run's copy of the effect, and makes it if there is none yet
	void 更换(全部槽位 新槽位);
	// Calls 对每个 with the run's copies of an item's effects. The const_cast is needed because effects may change
	// their caches when they compute a value.
	template <class 调用> void 逐个已知(const MiracleItemResource& 物品, 调用 对每个, bool 连同未知的 = false) const {
		for (auto& 定义 : 物品.奇迹效果列表) {
			auto 效果 = 已知效果(定义->获取稳定标识());
			if (!效果 && 连同未知的) 效果 = copy_of(定义, CopyDepth::Deep, true);
			if (!效果) continue;
			// The effect's next report must not show the neighbours that this call records, so _修正来源 is restored
			// afterwards.
			const auto 之前的来源 = 效果->_修正来源;
			对每个(效果.edit(), const_cast<MiracleController&>(*this));
			效果->_修正来源 = 之前的来源;
		}
	}

	// --- Numbers
	double 应用相邻修正(const MiracleEffectResource& 目标, const 编排参数& 参数, double 数值);

	// --- Reports
	奇迹触发上下文 上下文(const MiracleEffectResource& 效果);
	void 报告(const Signal<const 奇迹触发上下文&>& 信号, 奇迹触发上下文 上下文, std::uint8_t 修正来源);

	void 开始遭遇(ObjectId 事件);
	void 完成事件(ObjectId 事件);
	void 击败敌人(const 击败条目& 条目);
	void 通知物品离手(const 物品定义& 物品, 离手通知 通知);
	复活执行者* 查找复活执行者() const;
	void 执行复活(Stats& 属性, const MiracleEffectResource& 效果);
	void 推进临时护甲(double delta);
	Ref<Stats> 取出临时护甲(std::size_t 第几个); // removes the entry; empty if the hero is gone

	全部槽位 _槽位;
	std::vector<效果> _效果列表; // effects of this run: first those in the bar, sorted by slot; then the others, by id
	std::size_t _栏内数 = 0;
	ObjectId _当前遭遇 = 0; // id of the fight's event; 0: there is no fight
	int _遭遇序号 = 0;
	std::int64_t _批次序号 = 0, _当前批次 = 0; // _当前批次 is 0 between batches
	std::vector<std::function<void()>> _排队通知;
	bool _正在处理通知 = false;
	bool _说明已变 = false;
	std::vector<临时护甲> _临时护甲;
	std::vector<Ref<Stats>> _待复活;
};
