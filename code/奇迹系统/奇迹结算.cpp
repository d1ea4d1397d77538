/*
 * Runs the effects of miracle items in three ways. Value hooks chain a number from effect to
 * effect or add up what the effects return; payment, credit and revival hooks look for one effect
 * that agrees; notifications simply call the effects. A notification that arrives while effects
 * are being settled waits in 稍后 and then calls its own method again. Calls with 范围::全部已知 also
 * reach effects outside the bar, which some hooks then filter.
 */
#include "code/奇迹系统/奇迹结算.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/stats.h"
#include "code/核心/复活执行者.h"
#include "engine/tree/tree.h"

// The hooks through which the rest of the game lets miracle items change values, and tells them what has happened.

// --- Hits

double MiracleController::修改暴击率加成(const Record& 攻击数据, Node& 承伤角色, double 当前暴击率加成) {
	return 依次修改(当前暴击率加成,
	                [&](auto& 效果, double 加成) { return 效果.修改暴击率加成(攻击数据, 承伤角色, 加成, *this); });
}

double MiracleController::修改破甲率加成(const Record& 攻击数据, Node& 承伤角色, double 当前破甲率加成) {
	auto 修改 = [&](auto& 效果, double 加成) {
		// An effect outside the bar must hand the value on unchanged, because the next effect
		// continues from what is returned here.
		if (!在栏内(效果) && !效果.需要持续生效破甲加成()) return 加成;
		return 效果.修改破甲率加成(攻击数据, 承伤角色, 加成, *this);
	};
	return 依次修改(当前破甲率加成, 修改, 范围::全部已知);
}

double MiracleController::修改造成伤害(const Record& 攻击数据, Node& 承伤角色, double 当前伤害) {
	return 依次修改(当前伤害,
	                [&](auto& 效果, double 伤害) { return 效果.修改造成伤害(攻击数据, 承伤角色, 伤害, *this); });
}

double MiracleController::修改承受伤害(Node& 承伤角色, double 当前伤害, const HitResult& 结果) {
	return 依次修改(当前伤害, [&](auto& 效果, double 伤害) { return 效果.修改承受伤害(承伤角色, 伤害, 结果, *this); });
}

void MiracleController::通知攻击被招架(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) {
	if (正在结算())
		return 稍后([this, 攻击数据, 角色 = Ref(承伤角色), 结果] {
			if (角色) 通知攻击被招架(攻击数据, *角色, 结果);
		});
	逐个([&](auto& 效果) { 效果.攻击被招架(攻击数据, 承伤角色, 结果, *this); });
}

void MiracleController::通知攻击造成暴击(const Record& 攻击数据, Node& 承伤角色, const HitResult& 结果) {
	if (正在结算())
		return 稍后([this, 攻击数据, 角色 = Ref(承伤角色), 结果] {
			if (角色) 通知攻击造成暴击(攻击数据, *角色, 结果);
		});
	逐个([&](auto& 效果) { 效果.攻击造成暴击(攻击数据, 承伤角色, 结果, *this); });
}

double MiracleController::获取全体暴击率加成() {
	return 合计([&](auto& 效果) { return 效果.获取全体暴击率加成(*this); });
}

double MiracleController::获取全体破甲率加成() {
	auto 获取 = [&](auto& 效果) {
		// Uses the same condition as 修改破甲率加成, so that both count the same effects.
		return 在栏内(效果) || 效果.需要持续生效破甲加成() ? 效果.获取全体破甲率加成(*this) : 0;
	};
	return 合计(获取, 范围::全部已知);
}

// --- Reviving heroes

复活执行者* MiracleController::查找复活执行者() const {
	复活执行者* 找到 = nullptr;
	tree()->each_in_group(复活执行者::组名, [&](Node& 节点) {
		// The visit goes on after a match, so this test keeps the first one found.
		if (!找到) 找到 = dynamic_cast<复活执行者*>(&节点);
	});
	return 找到;
}

bool MiracleController::尝试拦截复活面板(Stats& 属性) {
	// This hero is already waiting to be revived and can't die again until then.
	if (std::ranges::find(_待复活, Ref(属性)) != _待复活.end()) return true;
	// Checked before the effects are asked, so that none is used up when nobody could carry out
	// the revival.
	if (!查找复活执行者()) return false;
	Ref<MiracleEffectResource> 救他的;
	逐个([&](auto& 效果) {
		// The first effect that agrees wins. _已救人 keeps it from saving a second hero before the
		// deferred call has consumed its item.
		if (救他的 || 效果._已救人 || !效果.尝试拦截复活面板(属性, *this)) return;
		效果._已救人 = true;
		救他的 = 效果;
	});
	if (!救他的) return false;
	_待复活.push_back(属性);
	// The hero stays in _待复活 until the revival is done, so another death in the meantime doesn't
	// use up a second item.
	defer([this, 救他的, 谁 = Ref(属性)] {
		if (谁 && 救他的) 执行复活(*谁, *救他的);
		std::erase(_待复活, 谁);
	});
	return true;
}

void MiracleController::执行复活(Stats& 属性, const MiracleEffectResource& 效果) {
	if (auto 执行者 = 查找复活执行者()) 执行者->执行复活(属性);
	消耗奇迹物品(效果);
	通知奇迹触发(效果);
}

// --- Skills

消耗支付结果 MiracleController::尝试赊命支付(Node& 角色, Stats& 属性, double 需要精力) {
	// The base class supplies the refusal that is returned if no effect pays.
	auto 结果 = 奇迹结算::尝试赊命支付(角色, 属性, 需要精力);
	逐个([&](auto& 效果) {
		if (结果) return;
		auto 支付 = 效果.尝试赊命支付(角色, 属性, 需要精力, *this);
		if (!支付) return;
		结果 = 支付;
		// 撤销赊命 needs this id to find the effect that paid.
		结果.赊命奇迹 = 效果.获取稳定标识();
	});
	return 结果;
}

void MiracleController::撤销赊命(Node& 角色, Id 奇迹效果标识) {
	if (auto 效果 = 已知效果(奇迹效果标识)) 效果.edit().撤销赊命(角色, *this);
}

void MiracleController::通知主动技能已释放(Node& 角色, double 实际精力消耗) {
	if (正在结算())
		return 稍后([this, 谁 = Ref(角色), 实际精力消耗] {
			if (谁) 通知主动技能已释放(*谁, 实际精力消耗);
		});
	逐个([&](auto& 效果) { 效果.主动技能已释放(角色, 实际精力消耗, *this); });
}

// --- Gold and goods

金币结算 MiracleController::结算金币收入(std::int64_t 数量, Id 来源) {
	数量 = std::max<std::int64_t>(数量, 0);
	金币结算 结算{数量, 数量, 0, 来源};
	auto 每个 = [&](auto& 效果) {
		if (在栏内(效果) || 效果.需要持续结算金币收入()) 效果.结算金币收入(结算, *this);
	};
	逐个(每个, 范围::全部已知);
	// Effects may push an amount below zero: if 5 gold was reduced to -3, the caller gets 0.
	结算.到账金币 = std::max<std::int64_t>(结算.到账金币, 0);
	结算.偿还债务 = std::max<std::int64_t>(结算.偿还债务, 0);
	_说明已变 = true;
	return 结算;
}

double MiracleController::获取经济物掉落概率总加成() {
	return 合计([&](auto& 效果) { return 效果.获取经济物掉落概率加成(*this); });
}

void MiracleController::通知经济物实际掉落() {
	if (正在结算()) return 稍后([this] { 通知经济物实际掉落(); });
	逐个([&](auto& 效果) { 效果.经济物实际掉落(*this); });
}

void MiracleController::通知物品离手(const 物品定义& 物品, 离手通知 通知) {
	if (正在结算())
		return 稍后([this, 留住 = Res<物品定义>(const_cast<物品定义*>(&物品)), 通知] { 通知物品离手(*留住, 通知); });
	_说明已变 = true;
	逐个([&](auto& 效果) { (效果.*通知)(物品, *this); }, 范围::全部已知);
}

赊购结果 MiracleController::尝试赊购(int 价格, Id 商店) {
	const 赊购请求 请求{std::max(价格, 0), 商店};
	auto 结果 = 失败<赊购结果>(Id());
	逐个([&](auto& 效果) {
		// Only an acceptance ends the search. After a refusal with a reason, later effects are
		// still asked, and a later reason replaces the earlier one. A refusal without a reason
		// leaves the result as it was.
		if (结果) return;
		auto 回答 = 效果.尝试赊购(请求, *this);
		if (回答) 回答.receipt.奇迹效果标识 = 效果.获取稳定标识();
		if (回答 || !回答.reason.empty()) 结果 = std::move(回答);
	});
	_说明已变 = true;
	return 结果;
}

void MiracleController::撤销赊购(const 赊购收据& 收据) {
	if (auto 效果 = 已知效果(收据.奇迹效果标识)) 效果.edit().撤销赊购(收据, *this);
	_说明已变 = true;
}

int MiracleController::获取商店欠款() const {
	int 欠款 = 0;
	// A negative debt counts as 0, so it can't hide another one: 30 and -10 give 30.
	for (auto& 效果 : _效果列表) 欠款 += std::max(效果->获取商店欠款(), 0);
	return 欠款;
}

// --- Descriptions

std::optional<int> MiracleController::获取物品动态售出价格(const 物品定义& 物品, int 基础价格) const {
	std::optional<int> 价格;
	if (auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品))
		逐个已知(*奇迹物, [&](auto& 效果, auto& 控制器) {
			// The first effect that names a price decides; an empty result means that none did.
			if (!价格) 价格 = 效果.获取动态售出价格(基础价格, 控制器);
		});
	return 价格;
}

std::vector<std::string> MiracleController::获取当前积累提示(const MiracleItemResource& 物品) const {
	std::vector<std::string> 提示;
	auto 询问 = [&](auto& 效果, auto& 控制器) {
		if (auto 文本 = 效果.获取此件积累提示(物品, 控制器); !文本.empty()) 提示.push_back(std::move(文本));
	};
	// Asks also the effects of items that the party never had, because shops show the selling price of such items.
	逐个已知(物品, 询问, true);
	return 提示;
}

std::vector<奇迹现况> MiracleController::获取现况(const MiracleItemResource& 物品) const {
	std::vector<奇迹现况> 全部;
	逐个已知(物品, [&](auto& 效果, auto& 控制器) {
		for (auto& 一行 : 效果.获取现况(物品, 控制器)) 全部.push_back(std::move(一行));
	});
	return 全部;
}
