#include "code/奇迹系统/miracle_controller.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/核心/game.h"
#include "code/物品/背包.h"
#include "engine/time/timeline.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(MiracleController)

namespace {
constexpr double 最短护甲时间 = 0.1;
}

void MiracleController::enter() {
	if (auto 进程 = singleton<事件进程>(*this)) {
		进程->事件开始.connect(*this, [this](const EncounterEventResource& 事件) {
			if (事件.事件类型 == EventType::ENEMY) 开始遭遇(事件.object_id());
		});
		进程->事件完成.connect(*this, [this](const EncounterEventResource& 事件) { 完成事件(事件.object_id()); });
	}
	if (auto game = singleton<Game>(*this))
		game->敌人被击败批次.connect(*this, [this](std::span<const 击败条目> 批次) {
			for (auto& 条目 : 批次) 击败敌人(条目);
		});
}

// Emits 说明变化 at most once in a frame, however much has changed.
void MiracleController::frame(double) {
	if (std::exchange(_说明已变, false)) 说明变化();
}

void MiracleController::fixed(double delta) {
	if (!tree()->paused()) 逐个([&](auto& 效果) { 效果.推进(*this, delta); });
	推进临时护甲(delta);
}

void MiracleController::处理排队通知() {
	if (std::exchange(_正在处理通知, true)) return;
	while (!_排队通知.empty())
		for (auto& 通知 : std::exchange(_排队通知, {})) 通知();
	_正在处理通知 = false;
}

// --- The bar

MiracleController::效果 MiracleController::已知效果(Id 标识) const {
	auto 找到 = std::ranges::find(_效果列表, 标识, [](auto& 效果) { return 效果->获取稳定标识(); });
	return 找到 == _效果列表.end() ? nullptr : *找到;
}

MiracleController::效果 MiracleController::认识(const 效果& 定义) {
	auto 已有 = 已知效果(定义->获取稳定标识());
	return 已有 ? 已有 : _效果列表.emplace_back(copy_of(定义, CopyDepth::Deep, true));
}

void MiracleController::设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) {
	if (正在结算()) return 稍后([this, 副本 = std::vector(槽位.begin(), 槽位.end())] { 设置已装备奇迹物槽位(副本); });
	全部槽位 新槽位;
	auto 同类已在 = [&](const MiracleItemResource& 物品) {
		return std::ranges::any_of(新槽位, [&](auto& 其他) {
			return 其他 && (其他 == &物品 || (!物品.path().empty() && 其他->path() == 物品.path()));
		});
	};
	for (std::size_t i = 0; i < std::min(槽位.size(), 新槽位.size()); i++)
		if (槽位[i] && !同类已在(*槽位[i])) 新槽位[i] = 槽位[i];
	if (新槽位 == _槽位) return;
	更换(std::move(新槽位));
	_说明已变 = true;
	已装备奇迹物变化();
}

void MiracleController::更换(全部槽位 新槽位) {
	结算批次 本批(*this);
	struct 一个 {
		效果 谁;
		int 槽位;
	};
	std::vector<一个> 新的;
	auto 会在栏内 = [&](const 效果& 谁) { return std::ranges::find(新的, 谁, &一个::谁) != 新的.end(); };
	for (int i = 0; i < 槽位数; i++)
		if (auto& 物品 = 新槽位[std::size_t(i)])
			for (auto& 定义 : 物品->奇迹效果列表)
				if (auto 谁 = 认识(定义); !会在栏内(谁)) 新的.push_back({谁, i});

	// First tell the effects that are about to leave the bar. The bar changes only afterwards, so these effects can
	// still find their item in it.
	const std::vector<效果> 之前(_效果列表.begin(), _效果列表.begin() + std::ptrdiff_t(_栏内数));
	for (auto& 谁 : 之前)
		if (!会在栏内(谁)) 谁.edit().停用时(*this);

	_槽位 = std::move(新槽位);
	for (auto& 谁 : 之前) {
		谁.edit()._物品 = nullptr;
		谁.edit()._槽位 = -1;
		谁.edit()._次序 = MiracleEffectResource::栏外;
	}
	for (int 次序 = 0; auto& [谁, 槽位] : 新的) {
		auto& 效果 = 谁.edit();
		效果._物品 = _槽位[std::size_t(槽位)];
		效果._名称 = Id(效果._物品->title);
		效果._槽位 = 槽位;
		效果._次序 = 次序++;
	}
	std::ranges::sort(_效果列表, {}, [](auto& 效果) { return std::pair(效果->_次序, 效果->获取稳定标识()); });
	_栏内数 = 新的.size();

	逐个([&](auto& 效果) {
		if (std::ranges::any_of(之前, [&](auto& 谁) { return 谁 == &效果; })) return 效果.编排数值变化时(*this);
		效果.激活时(*this);
		if (是否处于敌人遭遇()) 效果.敌人遭遇开始(*this);
	});
	for (auto& 效果 : _效果列表) 效果->_修正来源 = 0;
}

int MiracleController::获取已装备数量() const {
	return int(std::ranges::count_if(_槽位, [](auto& 物品) { return bool(物品); }));
}

int MiracleController::连同此件数量(const MiracleEffectResource& 效果) const {
	return std::min(获取已装备数量() + !在栏内(效果), 槽位数);
}

std::vector<Res<物品定义>> MiracleController::获取已装备奇迹物列表() const {
	std::vector<Res<物品定义>> 列表;
	for (auto& 物品 : _槽位)
		if (物品) 列表.push_back(物品);
	return 列表;
}

bool MiracleController::消耗奇迹物品(const MiracleEffectResource& 效果) {
	auto 包 = 效果._物品 ? 背包::查找(*tree()) : nullptr;
	return 包 && 包->消耗已装备奇迹物(*效果._物品);
}

// --- The run

void MiracleController::重置本局() {
	逐个([&](auto& 效果) { 效果.停用时(*this); });
	_效果列表.clear();
	_栏内数 = 0;
	_排队通知.clear();
	_待复活.clear();
	_当前遭遇 = 0;
	_遭遇序号 = 0;
	_说明已变 = true;
	if (std::exchange(_槽位, {}) != 全部槽位()) 已装备奇迹物变化();
	// The backpack may have reported its miracle items before this reset, so ask it again.
	defer([this] {
		if (auto 包 = 背包::查找(*tree())) 设置已装备奇迹物槽位(包->获取已装备奇迹物槽位());
	});
}

bool MiracleController::是否处于非敌人事件() const {
	auto 进程 = singleton<事件进程>(*this);
	auto 事件 = 进程 ? 进程->获取当前事件资源() : nullptr;
	return 事件 && 事件->事件类型 != EventType::ENEMY;
}

void MiracleController::开始遭遇(ObjectId 事件) {
	if (正在结算()) return 稍后([=, this] { 开始遭遇(事件); });
	if (std::exchange(_当前遭遇, 事件) == 事件) return;
	_遭遇序号++;
	_说明已变 = true;
	逐个([&](auto& 效果) { 效果.敌人遭遇开始(*this); });
}

void MiracleController::完成事件(ObjectId 事件) {
	if (正在结算()) return 稍后([=, this] { 完成事件(事件); });
	_说明已变 = true;
	逐个([&](auto& 效果) { 效果.事件完成时(*this); });
	if (事件 != _当前遭遇) return;
	逐个([&](auto& 效果) { 效果.敌人遭遇结束(*this); });
	if (事件 == _当前遭遇) _当前遭遇 = 0;
}

void MiracleController::击败敌人(const 击败条目& 条目) {
	if (正在结算()) return 稍后([=, this] { 击败敌人(条目); });
	if (Node* 敌人 = 条目.敌人.get()) 逐个([&](auto& 效果) { 效果.敌人被击败(*敌人, 条目.攻击数据, *this); });
}

// --- Reports

奇迹触发上下文 MiracleController::上下文(const MiracleEffectResource& 效果) {
	return {.奇迹标识 = 效果._名称,
	        .结算批次ID = 正在结算() ? _当前批次 : ++_批次序号,
	        .槽位序号 = 效果._槽位 + 1,
	        .批次内序号 = 在栏内(效果) ? 效果._次序 : 0};
}

void MiracleController::报告(const Signal<const 奇迹触发上下文&>& 信号, 奇迹触发上下文 上下文, std::uint8_t 修正来源) {
	_说明已变 = true;
	信号(上下文);
	上下文.修正目标槽位 = 上下文.槽位序号;
	for (std::size_t i = 0; i < _栏内数; i++) {
		auto& 修正 = *_效果列表[i];
		// Skip the item that was reported before this loop. An item can be among its own modifiers: it may have
		// strengthened a neighbour, which has then strengthened this item.
		if (修正._槽位 + 1 == 上下文.修正目标槽位) continue;
		if (!(修正来源 >> 修正._槽位 & 1)) continue;
		修正来源 &= std::uint8_t(~(1 << 修正._槽位)); // reports each modifier only once
		上下文.奇迹标识 = 修正._名称;
		上下文.槽位序号 = 修正._槽位 + 1;
		信号(上下文);
	}
}

void MiracleController::通知奇迹触发(const MiracleEffectResource& 效果) {
	报告(奇迹触发, 上下文(效果), 效果._修正来源);
}

void MiracleController::通知奇迹负面触发(const MiracleEffectResource& 效果) {
	报告(奇迹负面触发, 上下文(效果), 效果._修正来源);
}

void MiracleController::延后通知奇迹负面触发(const MiracleEffectResource& 效果) {
	defer([this, 当时 = 上下文(效果), 来源 = 效果._修正来源] { 报告(奇迹负面触发, 当时, 来源); });
}

// --- Armour for a limited time

void MiracleController::施加临时来源护甲(Node2D& 角色, Id 来源标识, double 护甲值, double 持续时间) {
	auto 属性 = 角色.child<Stats>("Stats");
	if (!属性) return;
	std::erase_if(_临时护甲, [&](auto& 护甲) { return 护甲.属性 == 属性 && 护甲.来源 == 来源标识; });
	_临时护甲.push_back({属性, 来源标识, std::max(持续时间, 最短护甲时间)});
	护甲值 = 属性->计算护甲获取量(护甲值);
	属性->设置最大护甲值来源(来源标识, 护甲值);
	属性->设置护甲值来源(来源标识, 护甲值);
}

// Reads the size of the list again after each removal, because listeners may add new armour.
void MiracleController::停止临时来源护甲(Id 来源标识) {
	for (std::size_t i = 0; i < _临时护甲.size();) {
		if (_临时护甲[i].来源 != 来源标识)
			i++;
		else if (auto 属性 = 取出临时护甲(i))
			属性->移除护甲值来源(来源标识);
	}
}

// The armour's remaining time also runs down in a pause. But expired armour is removed only after the pause: some items
// make it burst, and that hurts enemies.
void MiracleController::推进临时护甲(double delta) {
	for (auto& 护甲 : _临时护甲) 护甲.剩余时间 -= delta;
	if (tree()->paused()) return;
	for (std::size_t i = 0; i < _临时护甲.size();) {
		const Id 来源 = _临时护甲[i].来源;
		if (_临时护甲[i].剩余时间 > TimePassed::rounding)
			i++;
		else if (auto 属性 = 取出临时护甲(i))
			属性->自然到期护甲值来源(来源);
	}
}

Ref<Stats> MiracleController::取出临时护甲(std::size_t 第几个) {
	auto 属性 = _临时护甲[第几个].属性;
	_临时护甲.erase(_临时护甲.begin() + std::ptrdiff_t(第几个));
	return 属性;
}
