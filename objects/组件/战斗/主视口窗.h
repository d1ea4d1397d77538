#pragma once
#include "code/站点/事件界面宿主.h"
#include "engine/tree/canvas_node.h"
#include "objects/组件/通用/自行弹出.h"

class Button;
enum class 宝箱模式 : std::uint8_t;

// The HUD over a battle: bars, buttons, and the panels that events open (弹窗.h). While a panel that pauses the game is
// visible, the HUD holds the pause in that panel's name; the player's own pause is held in the HUD's name. Other tasks
// belong to child components: 升级请求队列, 事件阶段标签 and 首次提示.
class 主视口窗 : public Layer, public 事件界面宿主, public 弹出场所 {
public:
	主视口窗();

	// --- For events
	bool 播放宝箱开启界面(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) override;
	bool 播放事件奖励三选一(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) override;
	bool 播放物品三选一(const 奖励列表& 候选, const 宝箱结算上下文& 上下文) override;
	void 结束宝箱事件暂停() override;
	void 结束通用事件宝箱暂停() override;
	bool 播放整顿状态界面(Node2D& 角色, 站点控制器& 控制器) override;
	bool 播放商店购买界面(Node2D& 角色, 站点控制器& 控制器) override;
	bool 播放魔法治炼界面(Node2D& 角色, 站点控制器& 控制器) override;
	bool 播放核心选择界面(Node2D& 角色, 站点控制器& 控制器) override;
	bool 播放通用事件界面(Node2D& 角色, 站点控制器& 控制器) override;
	void 关闭通用事件界面() override;

	// --- For its own panels and components
	// The next two functions are only for panels that pause the game.
	void 暂停并显示(Id 弹窗);
	bool 是否打开(Id 弹窗) const; // whether the panel is visible or still pauses the game
	bool 被占用(const Node& 面板) const override;

	void 切换暂停状态(); // pressed by the player

	Ref<Button> 点击按钮;     // calls 切换暂停状态
	Ref<Button> 继续游戏按钮; // in the settings panel; also ends the pause from which the player opened the settings
	// icons of 点击按钮: 继续按钮 while the game runs, 恢复按钮 while the player has paused it
	Ref<CanvasNode> 继续按钮, 恢复按钮;
	Ref<CanvasNode> 暂停提示; // visible while the player has paused the game
	Ref<CanvasNode> 暂停遮罩; // visible in the player's pause and behind the settings
	// Hidden while a panel pauses the game: these nodes would shine through its veil and disturb its text.
	std::vector<Ref<CanvasNode>> 遮罩下隐去;
	Ref<CanvasNode> 伤害跳字; // hidden together with 遮罩下隐去; a node of the battle's world
	Ref<Node> 寒暄;        // the heroes' small talk: goes on in a pause, but stops under a panel that pauses the game
	Ref<Layer> 后排视野镜; // hidden while any panel lies over the battle

	void ready() override;
	void frame(double delta) override;
	FIELDS(主视口窗, Layer, 点击按钮, 继续游戏按钮, 继续按钮, 恢复按钮, 暂停提示, 暂停遮罩, 遮罩下隐去, 伤害跳字, 寒暄,
	       后排视野镜)

private:
	template <class 种类> 种类* 查找(Id 弹窗) const;
	bool 是否可见(Id 弹窗) const;
	bool 打开宝箱(const 奖励列表& 奖励, 宝箱模式 模式, const 宝箱结算上下文& 上下文);
	bool 打开站点(Id 弹窗, Node2D& 角色, 站点控制器& 控制器);

	void 核对暂停(Id 弹窗);
	bool 是否普通暂停() const;
	void 显示暂停状态();
	void 让出位置();
	void 隐去底下(double delta);

	bool _遮挡 = false; // whether a panel lies over the battle
};
