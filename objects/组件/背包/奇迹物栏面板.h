#pragma once
#include "code/奇迹系统/奇迹栏.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/选中格子.h"

class PackedScene;
class 奇迹物提示;
class 奇迹物格子;

// Shows the active miracle items in a row above the battle; free slots take no room. An item is animated when it helps
// or harms the party, and when it strengthens its neighbour. The backpack owns the items, but the player can also drag
// them from here.
class 奇迹物栏面板 : public Row, public 拖拽来源, public 弹窗让位 {
public:
	奇迹物栏面板() { _draws_over = true; }
	投放物 获取投放物(物品格子& 格子) override;
	// No drop targets: items can only be moved to other cells of the backpack.
	std::span<const Id> 投放次序() const override { return {}; }
	bool 交出(物品格子&, const 投放物&, const 投放结果&) override { return false; }
	int 获取格号(const 物品格子& 格子) const override;

	void 设置弹出遮挡来源(bool 是否遮挡) override;

	Res<PackedScene> 格子场景; // scene of a 奇迹物格子
	Res<Picture> 助力箭头;     // points to the right
	double 显示时长 = 0.3, 隐藏时长 = 0.22;
	double 显示起始缩放 = 0.92, 显示Q弹缩放 = 1.06;
	// When at least 触发格子数量阈值 items act for the party within 多格触发统计窗口, the whole bar shakes. A bar with
	// more items shakes less.
	double 多格触发统计窗口 = 0.65; // seconds, independent of the game's speed
	int 触发格子数量阈值 = 2;
	double 影响面板延迟 = 0.22;
	double 基础摇晃角度 = 3.5, 基础摇晃时长 = 0.42; // degrees and seconds, for a bar with one item
	double 满栏幅度倍率 = 0.55, 满栏时长倍率 = 0.65;
	int 摇晃次数 = 4;
	double 同批次触发间隔 = 0.08; // seconds between the animations of items that react to the same cause

	void ready() override;
	void frame(double delta) override;
	void input(InputEvent& event) override;
	void draw(Canvas& canvas) override;
	void draw_over(Canvas& canvas) override;
	FIELDS(奇迹物栏面板, Row, 格子场景, 助力箭头, 显示时长, 隐藏时长, 显示起始缩放, 显示Q弹缩放, 多格触发统计窗口,
	       触发格子数量阈值, 影响面板延迟, 基础摇晃角度, 基础摇晃时长, 满栏幅度倍率, 满栏时长倍率, 摇晃次数,
	       同批次触发间隔)

private:
	// --- Items
	void 同步奇迹显示();
	void 播放显示动画();
	void 播放隐藏动画();
	bool 相连(std::size_t 左格) const; // whether this slot and the next one are both visible
	void 按下(奇迹物格子& 格子);
	void 提起(奇迹物格子& 格子);

	// --- Items that have acted
	struct 待播触发 {
		std::int64_t 批次;
		int 槽位, 次序;
		int 助力目标; // the slot of the neighbour that the item strengthens; −1: none
		bool 负面;
		double 已等待 = 0;
	};
	void 排队(const 奇迹触发上下文& 上下文, bool 负面);
	void 播放(const 待播触发& 触发);
	Task<> 传到面板(int 槽位);
	void 播放面板摇晃();
	void 清空触发();

	std::vector<Ref<奇迹物格子>> _格子; // one for each slot
	Ref<奇迹物提示> _提示;
	// The cell on which a finger rests during a fight. If the finger then drags, the player is told that items can't be
	// removed now.
	Ref<奇迹物格子> _拿不走;
	bool _显示中 = false;
	Tween _隐藏;

	std::vector<待播触发> _队列;
	std::int64_t _当前批次 = 0;
	double _距下次 = 0;
	// For each pair of neighbouring slots: how much of the arrow's way is left. An arrow to the right counts from 1 to
	// 0, an arrow to the left from −1 to 0.
	std::array<double, 奇迹栏::槽位数 - 1> _助力{};

	RoutineToken _传播;
	std::set<int> _多格触发; // slots that have acted since `_窗口开始毫秒`
	std::int64_t _窗口开始毫秒 = 0;
	Tween _摇晃;
};
