#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class AnimationPlayer;
class Button;
class 快捷栏;
class 物品详情面板;
class 背包让位;

// Opens and closes the backpack, and shows what an item is, for whoever has one to show: cells and cards. An item's
// source is the control that shows it; asked for it again, the details close. All of this runs on in a pause.
class 背包面板节点 : public Control {
public:
	static constexpr Id 组名 = "item_detail_hosts_ui";
	static 背包面板节点* 查找(const Tree& 树); // null where there is none

	Signal<> 物品详情开始关闭; // also when none were to be seen

	背包面板节点();

	// --- Details of an item or a core
	void 更新物品详情面板(const Res<Resource>& 物品, Control* 来源 = nullptr); // shows or, for the same source, closes
	void 显示外部物品详情(const Res<Resource>& 物品, Control* 来源 = nullptr, bool 使用默认自动关闭 = false,
	                      bool 显示简短描述 = false);
	void 关闭物品详情面板() { 收起详情(); }
	void 关闭指定来源物品详情(const Control& 来源);
	bool 是当前物品详情来源(const Control& 来源) const;
	std::string 获取物品详细属性文本(const Res<Resource>& 物品) const;

	// --- The backpack
	void 请求切换背包();
	void 请求打开背包();
	bool 陪同中() const { return _陪同中; } // it is open because of a page that takes items
	void 请求关闭背包();
	// Where an item that was picked up flies to: its cell while that is to be seen, else the button.
	Control* 获取场景物品飞行目标(Control* 格子 = nullptr);

	Ref<Control> 主面板;
	Ref<Button> 背包主格子, 关闭按钮; // open it, close it
	Ref<快捷栏> 快捷栏面板;
	Ref<物品详情面板> 详情面板;
	Ref<AnimationPlayer> 背包动画, 详情动画;
	// What may cover the button's place. It then sits on the upper right corner of that.
	std::vector<Ref<Control>> 占位面板;
	// Places for the button in the rows of panels that take its own. It takes their size, too, and a panel that opens
	// with one closes the backpack, which would cover it.
	std::vector<Ref<Control>> 按钮座;
	// Pages that take items. While one is open, so is the backpack, and the player does not close it.
	std::vector<Ref<Control>> 存取页面;
	std::vector<Ref<CanvasNode>> 让位界面; // while one of them is open, all of this is away
	Ref<CanvasNode> 遮挡界面;              // while it is open, there are only details, and no backpack
	double 物品详情自动关闭延迟 = 8;       // seconds; at 0 they stay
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
	背包让位* 技能面板(int 第几个) const; // null: there is none to be seen

	void 让位();
	void 陪同();
	void 安放();
	Control* 当前按钮座() const; // null: none is to be seen
	Vec2 按钮偏移() const;
	double 技能面板上移() const;

	Routine 收起详情();
	Task<> 播放关闭();
	Task<> 播放显示(Res<Resource> 物品, bool 自动关闭, bool 显示简短描述);
	void 设置来源(Control* 来源);

	Routine _开合;
	RoutineToken _详情步骤, _快捷栏归位;
	Ref<Control> _来源; // of what the details tell
	Vec2 _按钮偏移, _按钮大小;
	Ref<Control> _按钮座;
	bool _已让位 = false, _被遮挡 = false, _陪同中 = false;
	Tween _淡变;
};
