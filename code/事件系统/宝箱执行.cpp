#include "code/事件系统/宝箱执行.h"
#include "code/audio/sound_manager.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/treasure_chest_event_resource.h"
#include "code/事件系统/事件提示.h"
#include "code/事件系统/站点执行.h"
#include "code/事件系统/遭遇执行.h"
#include "code/战斗/主角色.h"
#include "code/物品/物品目录.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/事件界面宿主.h"
#include "code/站点/宝箱奖励控制器.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/tree/packed_scene.h"

namespace {
constexpr double 淡出时间 = 0.5;

// Frees the controller when the routine that has made it ends, in whatever way.
struct 临时控制器 : Ref<宝箱奖励控制器> {
	using Ref::Ref;
	临时控制器(const 临时控制器&) = delete;
	~临时控制器() {
		if (auto 控制器 = alive()) 控制器->free_later();
	}
};

// Lets the chest stay for 延迟 seconds of real time, which also run in a pause. Then the chest fades.
void 稍后释放(Node2D& 宝箱, double 延迟) {
	if (延迟 <= 0) return;
	tween(宝箱, real_time).wait(延迟).then().to("tint.a", 0, 淡出时间).then().call([&宝箱] { 宝箱.free_later(); });
}
}

// --- Chests at the roadside

Task<bool> 宝箱执行::执行(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌) {
	Ref<Node2D> 宝箱 = _系统.站点->放到队伍前方(事件资源->宝箱场景->make<Node2D>(), *事件资源, _系统.敌人默认缩放);
	if (!宝箱) {
		log_warning("[EventSystem] 宝箱事件 %s 生成失败，已跳过。", 事件资源->获取提示文本().c_str());
		co_return true;
	}
	bool 已完成 = co_await 等待到达(事件资源, 宝箱, 场景令牌) && co_await 打开宝箱(事件资源, 宝箱, 场景令牌) &&
	              co_await (事件资源->宝箱奖励配置 ? 发放配置奖励(事件资源, 领队, 场景令牌)
	                                               : 发放普通奖励(事件资源, 领队, 场景令牌));
	if (宝箱.alive()) {
		if (auto 播放器 = 宝箱->first<AnimationPlayer>(); 已完成 && 播放器) 播放器->play("empty");
		稍后释放(*宝箱, 事件资源->宝箱结束后释放延迟);
	}
	co_return 已完成;
}

// Waits until the chest is far enough inside the view, which moves on with the party.
Task<bool> 宝箱执行::等待到达(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 宝箱, std::uint64_t 场景令牌) {
	while (宝箱.alive() && _系统.获取存活领队()) {
		auto 可见 = _系统.遭遇->获取镜头可见区域();
		if (!可见 || 宝箱->world_position().x <= 可见->position.x + 可见->size.x * 事件资源->宝箱打开触发屏幕比例)
			co_return true;
		if (!co_await _系统.等待(0.05, 场景令牌)) co_return false;
	}
	co_return false;
}

Task<bool> 宝箱执行::打开宝箱(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 宝箱, std::uint64_t 场景令牌) {
	播放打开音效(*事件资源, *宝箱);
	const Id 动画名 = 事件资源->宝箱打开动画名;
	Ref<AnimationPlayer> 播放器 = 宝箱->first<AnimationPlayer>();
	// Some chests offer a function "事件系统播放打开", which opens them. For all others, the animation is played here.
	const Value 参数[] = {动画名};
	if (!call_operation(*宝箱, "事件系统播放打开", 参数) && 播放器) 播放器->play(动画名);
	if (播放器 && 播放器->playing() && 播放器->current() == 动画名 && !co_await wait_until_over(*播放器))
		co_return false;
	co_return 宝箱.alive() && _系统.场景令牌有效(场景令牌);
}

void 宝箱执行::播放打开音效(const TreasureChestEventResource& 事件资源, const Node2D& 宝箱) const {
	Id 音效 = 事件资源.宝箱打开音效标识;
	if (音效.empty()) {
		if (!事件资源.宝箱音效未配置时自动回退) return;
		std::string 名称 = 事件资源.宝箱奖励配置 ? 事件资源.宝箱奖励配置->宝箱标识.str() : "";
		if (名称.empty()) 名称 = 宝箱.name().str();
		for (char& 字符 : 名称) 字符 = char(std::tolower(static_cast<unsigned char>(字符)));
		auto 含有 = [&](const char* 词) { return 名称.find(词) != std::string::npos; };
		音效 = "SFX_UI_CHEST_GOLD_OPEN";
		if (含有("wood") || 含有("木"))
			音效 = "SFX_UI_CHEST_WOOD_OPEN";
		else if (含有("silver") || 含有("银"))
			音效 = "SFX_UI_CHEST_SILVER_OPEN";
	}
	播放音效(_系统, 音效, 宝箱.world_position(), 0, 0, 180);
}

Task<bool> 宝箱执行::发放配置奖励(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌) {
	auto 结果 = co_await 打开界面({.来源 = "tiered_chest",
	                               .上下文 = _系统.状态.上下文,
	                               .奖励配置 = 事件资源->宝箱奖励配置,
	                               .只选一项 = 事件资源->宝箱奖励三选一,
	                               .停留角色 = dynamic_cast<主角色*>(领队.alive())},
	                              场景令牌);
	// The event also counts as completed if there was no panel to open, or no reward to give.
	if (结果 == 宝箱开启结果::已完成 || 结果 < 宝箱开启结果::中断) co_return true;
	if (auto 宿主 = _系统.查找界面<事件界面宿主>()) 宿主->结束宝箱事件暂停();
	co_return false;
}

// Opens the chest panel. After the panel has closed, the hero still stands at the chest for 宝箱打开后停留时间: this
// time doesn't run while the panel pauses the game.
Task<bool> 宝箱执行::发放普通奖励(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌) {
	Ref<事件界面宿主> 宿主 = _系统.查找界面<事件界面宿主>();
	if (宿主) {
		auto 物品列表 = 事件资源->获取宝箱自定义物品输入列表(singleton<物品目录>(_系统));
		宿主->播放宝箱开启界面(作为奖励(物品列表), {.事件 = _系统.状态.上下文});
	}
	const double 停留时间 = 事件资源->宝箱打开后停留时间;
	if (auto 英雄 = dynamic_cast<主角色*>(领队.alive())) 英雄->开始打开箱子状态(停留时间);
	bool 已完成 = co_await _系统.等待(停留时间, 场景令牌) && _系统.获取存活领队();
	if (宿主) 宿主->结束宝箱事件暂停();
	co_return 已完成;
}

// --- The chest panel

Task<宝箱开启结果> 宝箱执行::打开界面(宝箱开启请求 请求, std::uint64_t 场景令牌) {
	auto 新控制器 = 请求.奖励配置 ? 请求.奖励配置->创建控制器() : nullptr;
	临时控制器 控制器(新控制器 ? &_系统.add(std::move(新控制器)) : nullptr);
	auto 奖励列表 = 作为奖励(请求.物品列表);
	if (控制器) {
		控制器->配置宝箱(请求.奖励配置, 请求.上下文, 请求.只选一项);
		奖励列表 = 控制器->获取奖励列表();
	}
	if (请求.奖励配置 && 奖励列表.empty()) {
		log_warning("[EventSystem] 宝箱奖励配置没有生成有效奖励：%s", _系统.状态.当前事件->获取提示文本().c_str());
		co_return 宝箱开启结果::没有奖励;
	}

	auto 已关闭 = std::make_shared<bool>(false);
	const 宝箱结算上下文 结算{请求.来源, 请求.上下文, 控制器, [已关闭] { *已关闭 = true; }};
	const auto 播放 = 请求.只选一项 ? &事件界面宿主::播放事件奖励三选一 : &事件界面宿主::播放宝箱开启界面;
	Ref<事件界面宿主> 宿主 = _系统.查找界面<事件界面宿主>();
	if (!宿主 || !(*宿主.*播放)(奖励列表, 结算)) {
		log_warning("[EventSystem] 配置宝箱找不到主视口窗宝箱界面，事件已取消。");
		co_return 宝箱开启结果::没有界面;
	}
	请求.提示.empty() ? _系统.提示->立即隐藏() : _系统.提示->显示(请求.提示); // the event's banner would hide the chest
	if (auto 英雄 = 请求.停留角色.alive()) 英雄->开始事件停留状态(0, true);
	bool 继续 = true;
	while (!*已关闭 && 继续) 继续 = co_await _系统.等待一帧(场景令牌) && 宿主;
	if (auto 英雄 = 请求.停留角色.alive()) 英雄->结束事件停留状态();
	if (!继续) co_return 宝箱开启结果::中断;
	co_return 控制器 && !控制器->是否全部处理() ? 宝箱开启结果::奖励未处理 : 宝箱开启结果::已完成;
}

Task<bool> 宝箱执行::打开通用事件宝箱(宝箱开启请求 请求, bool 关闭后保持角色事件停留) {
	请求.来源 = "general_event";
	auto 结果 = co_await 打开界面(std::move(请求), _系统.状态.场景令牌);
	if (结果 < 宝箱开启结果::奖励未处理) co_return false;
	if (auto 英雄 = dynamic_cast<主角色*>(_系统.获取领队()); 英雄 && !关闭后保持角色事件停留) 英雄->结束事件停留状态();
	if (auto 宿主 = _系统.查找界面<事件界面宿主>()) 宿主->结束通用事件宝箱暂停();
	co_return true;
}
