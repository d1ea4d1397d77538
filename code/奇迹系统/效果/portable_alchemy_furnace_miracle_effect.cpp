#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/战斗计时.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/掉落/敌人掉落.h"
#include "code/物品/item_resource.h"
#include "engine/system/random.h"

namespace {
// After every 触发间隔秒数 of fighting, makes a consumable and throws it on the road ahead.
class PortableAlchemyFurnaceMiracleEffect : public MiracleEffectResource {
	double 触发间隔秒数 = 60;
	double 掉落前方距离 = 100, 掉落弹出上抛速度 = 420, 掉落弹出水平散布 = 30; // px, px/s
	std::vector<Res<ItemResource>> 候选消耗品列表;
	std::vector<double> 候选权重列表;
	战斗计时 状态;

	static constexpr 编排参数 触发间隔参数{.参数标识 = "触发间隔秒数",
	                                       .极性 = 数值极性::正面,
	                                       .类别 = 数值类别::间隔,
	                                       .最小值 = 0.05,
	                                       .最大值 = 3600,
	                                       .算法 = 强度算法::减小更强};
	std::vector<编排数值> 全部编排数值() const override { return {{触发间隔参数, 触发间隔秒数}}; }

	奇迹效果状态 本局状态() override { return 状态; }

	double 间隔(MiracleController& 控制器) const { return 获取编排数值(控制器, 触发间隔参数, 触发间隔秒数); }
	void 敌人遭遇开始(MiracleController& 控制器) override { 状态.更改间隔(间隔(控制器)); }
	void 编排数值变化时(MiracleController& 控制器) override { 敌人遭遇开始(控制器); }
	void 推进(MiracleController& 控制器, double delta) override {
		// Time counts only while there are enemies. An event can go on after its last enemy is dead, because a reward
		// waits for room in the backpack.
		if (!控制器.是否处于敌人遭遇() || !在场敌人<Node2D>(*控制器.tree()).第一个() || !状态.推进(delta)) return;
		// Compute the interval before 炼出一件 reports the new item. This records the neighbours that shorten the
		// interval, so that the report can show them.
		状态.更改间隔(间隔(控制器));
		炼出一件(控制器);
	}

	void 炼出一件(MiracleController& 控制器) {
		Tree& 树 = *控制器.tree();
		auto 抽中 = 树.random().pick(获取权重(控制器));
		auto 前排 = 在场英雄(树).最近([](const 主角色& 英雄) { return -英雄.world_position().x; });
		if (!抽中 || !前排) return;
		const Vec2 速度{树.random().real(-掉落弹出水平散布, 掉落弹出水平散布), -掉落弹出上抛速度};
		const Vec2 位置 = 前排->world_position() + Vec2{掉落前方距离, 0};
		if (敌人掉落::抛出(候选消耗品列表[*抽中], *前排->parent(), 位置, 速度)) 控制器.通知奇迹触发(*this);
	}

	std::vector<double> 获取权重(MiracleController& 控制器) const {
		std::vector<double> 权重(候选消耗品列表.size());
		for (std::size_t i = 0; i < std::min(权重.size(), 候选权重列表.size()); i++)
			权重[i] = 获取编排数值(控制器,
			                       {.参数标识 = Id("候选权重_" + std::to_string(i)),
			                        .类别 = 数值类别::权重,
			                        .最小值 = 0,
			                        .最大值 = 1'000'000},
			                       候选权重列表[i]);
		return 权重;
	}

	FIELDS(PortableAlchemyFurnaceMiracleEffect, MiracleEffectResource, 触发间隔秒数, 掉落前方距离, 掉落弹出上抛速度,
	       掉落弹出水平散布, 候选消耗品列表, 候选权重列表)
};
DEFINE_FIELDS(PortableAlchemyFurnaceMiracleEffect, field_range("触发间隔秒数", 1, 3600),
              field_range("掉落前方距离", 0, 4096), field_range("掉落弹出上抛速度", 0, 600),
              field_range("掉落弹出水平散布", 0, 300))
}
