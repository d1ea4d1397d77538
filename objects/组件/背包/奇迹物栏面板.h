#pragma once
#include "code/奇迹系统/奇迹栏.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/选中格子.h"

class PackedScene;
class 奇迹物提示;
class 奇迹物格子;

// The miracle items at work, in a row above the battle; free slots take no room. It shows whose turn it was, for the
// party or against it, and which neighbour has helped. From here items are carried as out of the backpack, which owns
// them.
class 奇迹物栏面板 : public Row, public 拖拽来源, public 弹窗让位 {
public:
	奇迹物栏面板() { _draws_over = true; }
	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override { return {}; } // only to other places of the backpack
	bool 交出(物品格子&, const 投放物&, const 投放结果&) override { return false; }
	int 获取格号(const 物品格子& 格子) const override;

	void 设置弹出遮挡来源(bool 是否遮挡) override;

	Res<PackedScene> 格子场景; // 奇迹物格子
	Res<Picture> 助力箭头;     // points to the right
	double 显示时长 = 0.3, 隐藏时长 = 0.22;
	double 显示起始缩放 = 0.92, 显示Q弹缩放 = 1.06;
	// Where several items act for the party within this time, the whole bar shakes; a fuller one less.
	double 多格触发统计窗口 = 0.65; // seconds of the player's time
	int 触发格子数量阈值 = 2;
	double 影响面板延迟 = 0.22;
	double 基础摇晃角度 = 3.5, 基础摇晃时长 = 0.42; // degrees; of a bar with one item
	double 满栏幅度倍率 = 0.55, 满栏时长倍率 = 0.65;
	int 摇晃次数 = 4;
	double 同批次触发间隔 = 0.08; // between two items that one and the same thing has set off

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
	bool 相连(std::size_t 左格) const; // this slot and the next
	void 按下(奇迹物格子& 格子);
	void 提起(奇迹物格子& 格子);

	// --- Those that have acted
	struct 待播触发 {
		std::int64_t 批次;
		int 槽位, 次序;
		int 助力目标; // the slot that it has only helped; −1: it has acted itself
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
	Ref<奇迹物格子> _拿不走; // a finger rests on it in a fight; he is told as soon as he pulls
	bool _显示中 = false;
	Tween _隐藏;

	std::vector<待播触发> _队列;
	std::int64_t _当前批次 = 0;
	double _距下次 = 0;
	// What is left of an arrow's way from a slot to the next; below 0 the other way.
	std::array<double, 奇迹栏::槽位数 - 1> _助力{};

	RoutineToken _传播;
	std::set<int> _多格触发; // slots that have acted since then
	std::int64_t _窗口开始毫秒 = 0;
	Tween _摇晃;
};
