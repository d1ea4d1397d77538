#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class 快捷栏;
class 物品详情面板;
class 背包让位;

// Opens and closes the backpack. Also shows the details of an item or a core when a cell or a card asks for them.
// `来源` is this cell or card: if it asks a second time, the details close. All of this also works in a pause.
class 背包面板节点 : public Control {
public:
	static constexpr Id 组名 = "item_detail_hosts_ui";
	static 背包面板节点* 查找(const Tree& 树); // null where there is none

	Signal<> 物品详情开始关闭; // also sent if no details were visible

	背包面板节点();

	// --- Details of an item or a core
	// shows the details, or closes them if they already belong to `来源`
	void 更新物品详情面板(const Res<Resource>& 物品, Control* 来源 = nullptr);
	void 显示外部物品详情(const Res<Resource>& 物品, Control* 来源 = nullptr, bool 使用默认自动关闭 = false,
	                      bool 显示简短描述 = false);
	void 关闭物品详情面板() { 收起详情(); }
	void 关闭指定来源物品详情(const Control& 来源);
	bool 是当前物品详情来源(const Control& 来源) const;
	std::string 获取物品详细属性文本(const Res<Resource>& 物品) const;

	// --- The backpack
	void 请求切换背包();
	void 请求打开背包();
	bool 陪同中() const { return _陪同中; } // the backpack is open because of one of the 存取页面
	void 请求关闭背包();
	// The target of an item that flies to the backpack: its cell if that is visible, else the button.
	Control* 获取场景物品飞行目标(Control* 格子 = nullptr);

	Ref<Control> 主面板;
	Ref<Button> 背包主格子, 关闭按钮; // 背包主格子 opens the backpack, 关闭按钮 closes it
	Ref<快捷栏> 快捷栏面板;
	Ref<物品详情面板> 详情面板;
	Ref<AnimationPlayer> 背包动画, 详情动画;
	// Panels that cover the normal place of 背包主格子. While such a panel is visible, 背包主格子 sits on the panel's
	// upper right corner.
	std::vector<Ref<Control>> 占位面板;
	// Other panels also cover that place, but contain a new place for 背包主格子. These new places are listed here.
	// 背包主格子 takes the position and size of the visible one. When such a panel opens, the backpack closes, since
	// the backpack would cover the panel.
	std::vector<Ref<Control>> 按钮座;
	// Pages that take items. While one is open the backpack is open, too, and the player can't close it.
	std::vector<Ref<Control>> 存取页面;
	std::vector<Ref<CanvasNode>> 让位界面; // while one of these is visible, this node is hidden
	Ref<CanvasNode> 遮挡界面;              // while it is visible, the backpack stays closed, but details can be shown
	double 物品详情自动关闭延迟 = 8;       // seconds; 0: the details stay open
	double 物品详情动画速度倍率 = 1.5;

	void enter() override;
	void ready() override;
	void frame(double delta) override;
	void input(InputEvent& event) override;
	FIELDS(背包面板节点, Control, 主面板, 背包主格子, 关闭按钮, 快捷栏面板, 详情面板, 背包动画, 详情动画, 占位面板,
	       按钮座, 存取页面, 让位界面, 遮挡界面, 物品详情自动关闭延迟, 物品详情动画速度倍率)

private:
	Task<> 切换背包();
	Task<> 关上背包();
	Task<> 送回快捷栏();
	void 通知技能面板(bool 背包已展开);
	背包让位* 技能面板(int 第几个) const; // null: there is no visible one

	void 让位();
	void 陪同();
	void 安放();
	Control* 当前按钮座() const; // null: none is visible
	Vec2 按钮偏移() const;
	double 技能面板上移() const;

	Routine 收起详情();
	Task<> 播放关闭();
	Task<> 播放显示(Res<Resource> 物品, bool 自动关闭, bool 显示简短描述);
	void 设置来源(Control* 来源);

	Routine _开合;
	RoutineToken _详情步骤, _快捷栏归位;
	Ref<Control> _来源; // the control whose item the details describe
	Vec2 _按钮偏移, _按钮大小;
	Ref<Control> _按钮座;
	bool _已让位 = false, _被遮挡 = false, _陪同中 = false;
	Tween _淡变;
};
