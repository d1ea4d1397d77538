#pragma once
#include "code/奇迹系统/奇迹栏.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/奇迹系统/编排参数.h"
#include "engine/core/resource.h"

class MiracleController;
class MiracleSequenceModifierEffectResource;

// The part of an effect's state that checkpoints save: a struct defined by the effect, with its fields and their valid
// ranges. Saved values outside these ranges are ignored.
struct 奇迹效果状态 {
	void* 值 = nullptr;
	const FieldType* 类型 = nullptr;

	奇迹效果状态() = default;
	template <class T> 奇迹效果状态(T& 状态) : 值(&状态), 类型(&field_type<T>()) {}
};

// The party wants to buy something that costs more gold than it has. `商店` identifies this visit to a shop.
struct 赊购请求 {
	int 价格 = 0;
	Id 商店;
};
// What a purchase on credit has changed, so that the purchase can be undone.
struct 赊购收据 {
	Id 奇迹效果标识; // the effect that gave the credit; empty: none
	Id 商店;
	std::int64_t 实际支付金币 = 0;
	Value 旧状态;
};
struct 赊购结果 : 操作结果 {
	赊购收据 receipt;
};

// What a miracle item does. The definition is shared and never changes. When an item with this effect first comes into
// the bar, the controller copies the definition, once for each stable id. The copy lives until the run ends, even after
// the item has left the bar. So an effect can keep its state in plain fields. 属于 tells whether an item has this
// effect.
//
// A kind of effect is one .cpp without a header in 效果/:
//
//     namespace {
//     struct 古代铜币状态 {
//         int 涨价 = 0;
//         STRUCT_FIELDS(古代铜币状态, 涨价)
//     };
//     DEFINE_FIELDS(古代铜币状态, field_range("涨价", 0, 1'000'000))
//
//     // Can be sold for more after each fight.
//     class AncientCoinMiracleEffect : public MiracleEffectResource {
//         int 每次事件涨价 = 2;
//         古代铜币状态 状态;
//         static constexpr 编排参数 涨价参数{.参数标识 = "每次事件涨价", .极性 = 数值极性::正面,
//                                            .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
//
//         奇迹效果状态 本局状态() override { return 状态; }
//         std::vector<编排数值> 全部编排数值() const override { return {{涨价参数, 每次事件涨价}}; }
//         …
//         FIELDS(AncientCoinMiracleEffect, MiracleEffectResource, 每次事件涨价)
//     };
//     DEFINE_FIELDS(AncientCoinMiracleEffect, field_range("每次事件涨价", 1, 99))
//     }
//
// Effects are called in the order of their slots. Hooks that return a value run immediately; all others wait until the
// present batch is over. A hook must not wait for anything.
class MiracleEffectResource : public Resource {
public:
	// Items whose effects have the same id share one effect in a run. Without an id, the path is used. An effect
	// without both gets a new id that doesn't match any save.
	Id 效果标识;
	Id 获取稳定标识() const { return 效果标识.empty() ? path() : 效果标识; }
	bool 属于(const 物品定义& 物品) const; // whether 物品 has this effect
	void loaded() override;

	virtual 奇迹效果状态 本局状态() { return {}; }

	// --- In the bar
	virtual void 激活时(MiracleController& 控制器) {}
	virtual void 停用时(MiracleController& 控制器) {}             // the item has left the bar, or the run is over
	virtual void 编排数值变化时(MiracleController& 控制器) {}     // the item stays in the bar, but the bar has changed
	virtual void 推进(MiracleController& 控制器, double delta) {} // called in every fixed step, but not in a pause

	// --- The run
	virtual void 敌人遭遇开始(MiracleController& 控制器) {}
	virtual void 敌人遭遇结束(MiracleController& 控制器) {}
	virtual void 事件完成时(MiracleController& 控制器) {} // any event, fights included
	virtual void 敌人被击败(Node& 敌人, const Record& 攻击数据, MiracleController& 控制器) {}
	virtual void 主动技能已释放(Node& 施放者, double 实际精力消耗, MiracleController& 控制器) {}

	// --- Hits
	virtual double 修改暴击率加成(const Record& 攻击数据, Node& 目标, double 当前加成, MiracleController& 控制器) {
		return 当前加成; // percent points
	}
	virtual double 修改破甲率加成(const Record& 攻击数据, Node& 目标, double 当前加成, MiracleController& 控制器) {
		return 当前加成; // 0 to 1
	}
	virtual double 修改造成伤害(const Record& 攻击数据, Node& 目标, double 当前伤害, MiracleController& 控制器) {
		return 当前伤害;
	}
	// 当前伤害 is the damage that is left after the hero's armour.
	virtual double 修改承受伤害(Node& 承伤角色, double 当前伤害, const HitResult& 结果, MiracleController& 控制器) {
		return 当前伤害;
	}
	virtual void 攻击造成暴击(const Record& 攻击数据, Node& 目标, const HitResult& 结果, MiracleController& 控制器) {}
	virtual void 攻击被招架(const Record& 攻击数据, Node& 目标, const HitResult& 结果, MiracleController& 控制器) {}
	// Bonuses that are shown among a hero's stats.
	virtual double 获取全体暴击率加成(MiracleController& 控制器) { return 0; }
	virtual double 获取全体破甲率加成(MiracleController& 控制器) { return 0; }

	// --- Reviving heroes
	// Called when a hero is about to die. True: the controller revives the hero, uses up the item and reports it. An
	// effect can do this only once in a run.
	virtual bool 尝试拦截复活面板(Stats& 属性, MiracleController& 控制器) { return false; }
	virtual 消耗支付结果 尝试赊命支付(Node& 角色, Stats& 属性, double 需要精力, MiracleController& 控制器) {
		return 失败<消耗支付结果>(Id()); // no reason given: this effect never pays for skills
	}
	// Called when a skill was cancelled after this effect had paid for it. If the effect counts how often it has paid,
	// it must lower the count by one.
	virtual void 撤销赊命(Node& 角色, MiracleController& 控制器) {}

	// --- Gold and goods
	virtual void 结算金币收入(金币结算& 结算, MiracleController& 控制器) {}
	virtual double 获取经济物掉落概率加成(MiracleController& 控制器) { return 0; }
	virtual void 经济物实际掉落(MiracleController& 控制器) {}
	virtual 赊购结果 尝试赊购(const 赊购请求& 请求, MiracleController& 控制器) { return 失败<赊购结果>(Id()); }
	virtual void 撤销赊购(const 赊购收据& 收据, MiracleController& 控制器) {}
	virtual int 获取商店欠款() const { return 0; }
	// Called for every item that is sold or thrown away, also on effects that are no longer in the bar.
	virtual void 物品被售出(const 物品定义& 物品, MiracleController& 控制器) {}
	virtual void 物品被丢弃(const 物品定义& 物品, MiracleController& 控制器) {}
	virtual std::optional<int> 获取动态售出价格(int 基础价格, MiracleController& 控制器) { return {}; }

	// Whether the effect still works after its item has left the bar. 需要持续结算金币收入: whether it still changes
	// income. 需要持续生效破甲加成: whether it still raises the chance to break armour.
	virtual bool 需要持续结算金币收入() const { return false; }
	virtual bool 需要持续生效破甲加成() const { return false; }

	// --- Descriptions
	virtual std::vector<编排数值> 全部编排数值() const { return {}; } // the numbers that neighbours may change
	virtual std::string 获取当前积累提示(MiracleController& 控制器) { return {}; }
	// Like 获取当前积累提示, for effects with a separate count for each copy of the item.
	virtual std::string 获取此件积累提示(const MiracleItemResource& 物品, MiracleController& 控制器) {
		return 获取当前积累提示(控制器);
	}
	virtual std::vector<奇迹现况> 获取现况(const MiracleItemResource& 物品, MiracleController& 控制器) { return {}; }

	virtual const MiracleSequenceModifierEffectResource* 作为编排修正() const { return nullptr; }

	FIELDS(MiracleEffectResource, Resource, 效果标识)

protected:
	// Returns 基础值 after all changes by neighbours in the bar. Don't keep the result, because the bar may change.
	double 获取编排数值(MiracleController& 控制器, const 编排参数& 参数, double 基础值) const;

private:
	friend class MiracleController;
	static constexpr int 栏外 = std::numeric_limits<int>::max();

	// Set by the controller on the run's copy.
	Res<MiracleItemResource> _物品; // the item in the bar that has this effect; null: none
	Id _名称;                       // title of the item that had this effect most recently
	int _槽位 = -1, _次序 = 栏外;
	bool _已救人 = false;
	// A bit for each slot that has changed a number of this effect during the present call
	mutable std::uint8_t _修正来源 = 0;
	mutable bool _解析中 = false;
};
