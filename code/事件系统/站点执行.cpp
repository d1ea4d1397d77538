#include "code/事件系统/站点执行.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/station_event_resource.h"
#include "code/事件系统/事件提示.h"
#include "code/事件系统/遭遇执行.h"
#include "code/战斗/主角色.h"
#include "code/站点/事件界面宿主.h"
#include "code/站点/站点控制器.h"
#include "code/站点/站点根节点.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"

struct 站点种类 {
	EventType 类型;
	const char *名称, *控制器;
	bool (事件界面宿主::*播放界面)(Node2D&, 站点控制器&);
	const char* 没有界面;
	// True: the party may walk past the station without using it, which ends the event. False: the event ends only when
	// the player has finished it. The station's panel can then open several times, and also in a pause.
	bool 可路过;
};

namespace {
constexpr 站点种类 站点种类表[] = {
    {EventType::REST_STATION, "休息站事件", "RestStationController", &事件界面宿主::播放整顿状态界面,
     "找不到整顿状态界面，休息站事件自动完成。", true},
    {EventType::SHOP, "商店事件", "ShopController", &事件界面宿主::播放商店购买界面,
     "找不到商店购买界面，商店事件自动完成。", true},
    {EventType::MAGIC_FORGE, "魔法熔炉事件", "MagicForgeController", &事件界面宿主::播放魔法治炼界面,
     "找不到魔法治炼界面，魔法熔炉事件自动完成。", true},
    {EventType::CORE_ALTAR, "核心祭坛事件", "CoreAltarController", &事件界面宿主::播放核心选择界面,
     "找不到核心选择界面，核心祭坛事件已安全结束。", false},
    {EventType::GENERAL_CHOICE, "通用事件", "GeneralEventController", &事件界面宿主::播放通用事件界面,
     "找不到通用事件界面，事件已安全结束。", false},
};
}

Task<bool> 站点执行::执行(Res<StationEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌) {
	const auto 种类 = std::ranges::find(站点种类表, 事件资源->事件类型, &站点种类::类型);
	if (种类 == std::end(站点种类表)) co_return true;
	const std::string 提示文本 = 事件资源->获取提示文本();

	auto 新根 = 领队 ? 事件资源->创建站点(*领队, _系统.状态.上下文.value_or(事件运行上下文())) : nullptr;
	if (新根) {
		新根->主角色组名 = _系统.主角色组名;
		新根->主角后方释放距离 = 事件资源->后方释放距离;
		新根->用完才离场 = !种类->可路过;
	}
	auto 根 = static_cast<站点根节点*>(放到队伍前方(std::move(新根), *事件资源, {1, 1}));
	if (!根) {
		log_warning("[EventSystem] %s %s 生成失败，已跳过。", 种类->名称, 提示文本.c_str());
		co_return true;
	}
	Ref<站点控制器> 控制器 = 根->获取控制器();
	if (!控制器) {
		log_warning("[EventSystem] %s %s 找不到 %s，已跳过。", 种类->名称, 提示文本.c_str(), 种类->控制器);
		if (!种类->可路过) 根->free_later();
		co_return true;
	}

	auto 打开 = [this, 种类, 控制器](Node2D& 角色) {
		if (控制器) 打开界面(*种类, 角色, *控制器);
	};
	if (种类->可路过)
		控制器->请求打开界面.connect_once(_系统, 打开);
	else
		控制器->请求打开界面.connect(_系统, 打开);
	bool 已完成 = co_await 等待完成(*种类, 控制器, 场景令牌);
	if (!已完成 && 控制器) 控制器->结束站点();
	if (auto 英雄 = dynamic_cast<主角色*>(领队.alive())) 英雄->结束事件停留状态();
	co_return 已完成;
}

void 站点执行::打开界面(const 站点种类& 种类, Node2D& 角色, 站点控制器& 控制器) const {
	auto 宿主 = _系统.查找界面<事件界面宿主>();
	if (宿主 && (宿主->*种类.播放界面)(角色, 控制器)) return _系统.提示->立即隐藏(); // the banner would cover the panel
	log_warning("[EventSystem] %s", 种类.没有界面);
	控制器.结束站点();
}

Task<bool> 站点执行::等待完成(const 站点种类& 种类, Ref<站点控制器> 控制器, std::uint64_t 场景令牌) {
	auto 已完成 = std::make_shared<bool>(false);
	控制器->站点完成.connect(_系统, [已完成] { *已完成 = true; });
	while (_系统.获取存活领队()) {
		if (*已完成) co_return true;
		if (!控制器) co_return 种类.可路过;
		// Don't use Event_system::等待 here. It would start a new routine in every round of this loop, and the player
		// may take a long time.
		const bool 继续 =
		    种类.可路过 ? co_await wait_seconds(0.05, {.pause = PauseRule::Stops}) : co_await next_frame();
		if (!继续 || !_系统.场景令牌有效(场景令牌)) co_return false;
	}
	co_return false;
}

// --- For choice events

Task<bool> 站点执行::执行伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表) {
	const auto 场景令牌 = _系统.状态.场景令牌;
	for (auto& 条目 : 敌人条目列表) {
		if (!条目 || !条目->敌人场景) continue;
		if (!co_await _系统.等待(条目->生成延迟, 场景令牌)) co_return false;
		if (auto 敌人 = _系统.遭遇->生成敌人(*条目)) _系统.遭遇->加入当前事件(*敌人);
	}
	co_return co_await _系统.遭遇->等待当前事件清场(场景令牌);
}

// --- Placing nodes

Node2D* 站点执行::放到队伍前方(std::unique_ptr<Node2D> 节点, const PlacedEventResource& 事件资源, Vec2 默认缩放) {
	Node2D* 领队 = _系统.获取领队();
	Node* 父节点 = 领队 ? _系统.遭遇->获取生成父节点(*领队) : nullptr;
	if (!节点 || !父节点) return nullptr;

	const Vec2 起点 = 领队->world_position();
	Vec2 位置 = 起点 + Vec2{_系统.事件前方最小出生距离, 0} + 事件资源.位置偏移;
	if (auto 可见 = _系统.遭遇->获取镜头可见区域())
		位置.x = std::max(位置.x, 可见->end().x - 事件资源.屏幕右边距 + 事件资源.位置偏移.x);
	节点->set_scale(事件资源.缩放 == Vec2() ? 默认缩放 : 事件资源.缩放);
	if (!事件资源.生成后节点名.empty()) 节点->set_name(事件资源.生成后节点名);
	auto& 放好的 = _系统.遭遇->放入世界(std::move(节点), *父节点, 位置);
	_系统.状态.当前事件场景节点 = 放好的;
	// Drawn behind the heroes, who walk past in front of it.
	Node* 第一个角色 = _系统.tree()->first_in_group(_系统.主角色组名);
	if (第一个角色->parent() == 父节点) 放好的.move_to(第一个角色->index());
	// indexed by 事件类型
	constexpr const char* 名称[] = {"敌人", "宝箱", "休息站", "商店", "核心祭坛", "魔法熔炉", "通用事件"};
	_系统.调试日志("生成%s: %s, 位置: (%g, %g)", 名称[std::size_t(事件资源.事件类型)], 放好的.name().c_str(), 位置.x,
	               位置.y);
	return &放好的;
}
