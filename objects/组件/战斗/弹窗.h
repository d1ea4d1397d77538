#pragma once
#include "code/站点/事件界面宿主.h"
#include "code/站点/站点控制器.h"
#include "engine/system/log.h"
#include "engine/time/signal.h"

class 升级请求队列;

// The panels that open over a battle. Each is a child of the HUD (主视口窗) with one of these names; a line in
// data/objects/组件/主视口窗.yaml adds it. A panel starts hidden, and hides itself after it has closed: the HUD checks
// its visibility in every frame. While a panel is visible, other parts of the HUD make room for it, and the first four
// panels also keep the game paused.
namespace 弹窗名 {
inline constexpr Id 宝箱开启界面 = "宝箱开启界面", 获取技能界面 = "获取技能界面", 核心选择界面 = "核心选择界面",
                    设置界面 = "设置界面";
inline constexpr Id 整顿状态界面 = "整顿状态界面", 商店购买界面 = "商店购买界面", 魔法治炼界面 = "魔法治炼界面",
                    通用事件界面 = "通用事件界面", 复活界面 = "复活界面";
}

// --- Interfaces by which the HUD opens panels. Each is implemented by the panel itself or by a node below it
// The HUD itself shows the first four panels, and plays the clip "open" of their child 宝箱开启界面动画
// (核心选择界面动画 …), if there is one. The others show themselves.

enum class 宝箱模式 : std::uint8_t { 全部领取, 物品三选一, 事件奖励三选一 };

class 宝箱弹窗 {
public:
	virtual ~宝箱弹窗() = default;
	virtual void 打开(const 事件界面宿主::奖励列表& 奖励, 宝箱模式 模式, const 宝箱结算上下文& 上下文) = 0;
};

// For rest stations, shops, forges, core altars and choice events.
class 站点弹窗 {
public:
	virtual ~站点弹窗() = default;
	virtual void 打开(Node2D& 角色, 站点控制器& 控制器) = 0;
	virtual void 关闭() {} // called when a choice event is over
};

class 魔法治炼弹窗 : public 站点弹窗 {
public:
	// sent when the forge's main page has opened, and when the player leaves it
	Signal<> 治炼主控已打开, 离开治炼主控面板;
	// True while the forge works and its results are about to be shown.
	virtual bool 产出将至() const { return false; }
};

// Converts `控制器` to the kind of station that the panel shows. A station of another kind is ended at once, and the
// result is null.
template <class 种类> 种类* 认出站点(站点控制器& 控制器) {
	auto 站点 = dynamic_cast<种类*>(&控制器);
	if (!站点) {
		log_warning("[主视口窗] 站点与界面不符，站点已结束。");
		控制器.结束站点();
	}
	return 站点;
}

// For the choice of a skill at a new level.
class 升级弹窗 {
public:
	Signal<> 升级选择已应用; // sent while the panel is still open

	virtual ~升级弹窗() = default;
	virtual void 设置升级请求角色(Node2D& 角色) = 0;
	virtual void 设置弹出位置偏移(Vec2 偏移) = 0; // moves the panel's content beside the hero's skills
	virtual void 打开() = 0;

	// Set before 打开. After a choice the panel asks this queue for the next request before it closes.
	Ref<升级请求队列> 请求队列;
};

// --- Parts that make room. 技能面板让位 and 弹窗让位 are told when a panel opens and when no panel is open any more

class 技能面板让位 {
public:
	virtual ~技能面板让位() = default;
	virtual void 设置左移隐藏来源(Id 来源, bool 是否隐藏) = 0;
};

// The skill boards move up, or away, while the backpack is open.
class 背包让位 {
public:
	// Height of the second hero's board above the first one's, in pixels. While the second board is shown, everything
	// above the boards moves up by this height.
	static constexpr double 面板间距 = 84;

	virtual ~背包让位() = default;
	virtual void 设置背包展开状态(bool 背包已展开) = 0;
	virtual double 获取收回时长() const = 0; // seconds until the boards are back in their place
};

class 弹窗让位 {
public:
	virtual ~弹窗让位() = default;
	virtual void 设置弹出遮挡来源(bool 是否遮挡) = 0;
};
