#pragma once
#include "code/物品/物品堆.h"
#include "engine/ui/boxes.h"
#include "objects/组件/通用/动效.h"

class Label;
class PictureBox;

// Shows an item and its quantity in a frame with the colour of its rarity. Signals report touches; whoever listens
// decides what they do. A finger that moves before the long press is complete scrolls the list around the cell.
class 物品格子 : public Panel {
public:
	Signal<物品格子&> slot_press_started, slot_press_released;
	Signal<物品格子&> slot_long_press_started; // the listener may now start to drag the item
	Signal<物品格子&> slot_clicked;            // a short tap without movement; sent after slot_press_released

	物品格子();
	void 设置物品堆叠(物品堆 内容);
	const 物品堆& 获取内容() const { return _内容; }
	void 设置选中(bool 选中); // a bright frame while the item's details are shown
	void set_slot_alpha(double 不透明度);
	void cancel_press_state();
	// Call this exactly once for each slot_clicked: true for the second of two taps within `间隔` seconds.
	bool 成双点击(double 间隔);
	// Call this when a piece that a hero wears has acted: the cell swings, and wider if the piece acts again soon.
	void 播放装备触发动画();

	Ref<PictureBox> 图标, 选中框; // if empty: the children 图 and 选中
	Ref<Label> 数量标签;          // if empty: the child 数
	Res<FrameLook> 空格外观;
	Res<Picture> 空格图标;                // picture in an empty cell; shows what belongs there
	std::vector<Res<FrameLook>> 品质外观; // one frame for each rarity, from white to red

	double 长按时长 = 1;
	double 装备Q弹峰值 = 1.1, 装备Q弹时间 = 0.08;
	double 装备基础摇晃角度 = 4, 装备连续触发角度增量 = 2, 装备最大摇晃角度 = 12; // degrees
	double 装备连续触发统计窗口 = 0.65;                                           // seconds
	double 装备单次摆动时间 = 0.06;
	int 装备摇晃次数 = 4;
	double 装备收回时间 = 0.12;

	void ready() override;
	double reach() const override;
	bool keeps_drags() const override { return _已长按; }
	void pointer(InputEvent& event) override;
	void pointer_lost() override { cancel_press_state(); }
	FIELDS(物品格子, Panel, 图标, 选中框, 数量标签, 空格外观, 空格图标, 品质外观, 长按时长, 装备Q弹峰值, 装备Q弹时间,
	       装备基础摇晃角度, 装备连续触发角度增量, 装备最大摇晃角度, 装备连续触发统计窗口, 装备单次摆动时间,
	       装备摇晃次数, 装备收回时间)

protected:
	void 播放触发动画(std::optional<Color> 闪烁颜色);
	void 摇晃(const 动效::触发动作& 动作); // also resets `_连续触发次数`

private:
	void 刷新();
	void 停止摇晃();
	void 按下图标();
	void 放开图标();
	void 长按();

	物品堆 _内容;
	Tween _长按计时, _摇晃;
	bool _按住 = false, _已长按 = false, _已滚动 = false;
	std::optional<std::int64_t> _上次点击毫秒;
	std::int64_t _上次触发毫秒 = 0;
	int _连续触发次数 = 0;
};
