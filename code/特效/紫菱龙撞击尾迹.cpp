/*
 * Leaves a trail of drifting grains in one of two ways: in batches behind a moving target, or all
 * at once along a straight line. Both ways set _方向 and _比例 first, because 放一颗() reads them for
 * each grain. While following, frame() counts _剩余 down and makes batches from the time saved in
 * _累计. Once _剩余 is 0 no grains are added, but those already there finish their fade.
 */
#include "code/特效/敌人特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 跟随高光比例 = 0.24, 直线高光比例 = 0.25;
constexpr double 最短飘移 = 4, 横向飘移 = 4;
constexpr double 直线离场余量 = 0.08, 跟随离场余量 = 0.12;

Vec2 单位方向(Vec2 方向) { return 方向 == Vec2{} ? Vec2{1, 0} : 方向.normalized(); }

class 紫菱龙撞击尾迹 : public 方块特效, public 撞击尾迹特效 {
	Color 尾迹颜色{0.72f, 0.86f, 1, 0.6f}, 高光颜色{1, 1, 1, 0.9f};
	int 粒子数量 = 46, 每次生成颗粒数 = 5;
	double 纵向散布 = 16, 反向拖尾 = 20, 最小颗粒 = 2, 最大颗粒 = 5;
	double 跟随生成间隔 = 0.025, 身后偏移 = 24, 垂直偏移 = -10;
	double 持续时间 = 0.34, 尾端消失间隔 = 0.012;

	void setup_dragon_charge_follow_trail(const 跟随& 新的) override {
		if (!新的.目标) return free_later();
		置于人物之下();
		_目标 = 新的.目标;
		_方向 = 单位方向(新的.方向);
		_比例 = std::max(新的.视觉比例, 0.01);
		_剩余 = std::max(新的.持续时间.value_or(持续时间), 0.01);
		// A full interval is credited at the start, so the first frame can add a batch besides the
		// one made below.
		_累计 = 跟随生成间隔;
		_随机.seed(object_id());
		// With the defaults this is room for int(0.34 / 0.025 + 3) = 16 batches, or 80 grains.
		方块列表.reserve(std::size_t(每次生成颗粒数) * std::size_t(_剩余 / 跟随生成间隔 + 3));
		生成一批();
		定时离场(_剩余 + 持续时间 + 尾端消失间隔 * 每次生成颗粒数 + 跟随离场余量);
	}
	void stop_following() override { _剩余 = 0; }

	void setup_dragon_charge_trail(const 直线& 新的) override {
		const Vec2 起点 = 新的.起点.value_or(world_position()), 终点 = 新的.终点.value_or(world_position());
		_方向 = 单位方向(新的.方向.value_or(终点 - 起点));
		_比例 = 1;
		_随机.seed(object_id());
		// The effect must move before the grains are made, since 放一颗() converts world places with
		// its current transform.
		set_world_position(起点);
		方块列表.reserve(std::size_t(粒子数量));
		for (int i = 0; i < 粒子数量; i++) {
			const double 处 = _随机.real();
			// The delay grows along the line, so the trail fades from its start: by default up to
			// 0.012 * 46 = 0.552 s.
			放一颗(lerp(起点, 终点, 处), 尾端消失间隔 * 处 * 粒子数量, 直线高光比例);
		}
		对齐像素();
		定时离场(持续时间 + 尾端消失间隔 * std::max(粒子数量, 1) + 直线离场余量);
	}

	void frame(double delta) override {
		// This also keeps the straight trail idle, as it leaves _剩余 at 0.
		if (_剩余 <= 0) return;
		if (!_目标.alive()) return stop_following();
		_剩余 = std::max(_剩余 - delta, 0.0);
		// A long frame makes up for missed batches: 0.06 s with nothing saved gives two and keeps
		// 0.01 s.
		for (_累计 += delta; _累计 >= 跟随生成间隔 && _剩余 > 0; _累计 -= 跟随生成间隔) 生成一批();
	}

	void 生成一批() {
		const Vec2 身后 = _目标->drawn_position() + (Vec2{0, 垂直偏移} - _方向 * 身后偏移) * _比例;
		for (int i = 0; i < 每次生成颗粒数; i++) 放一颗(身后, 尾端消失间隔 * i, 跟随高光比例);
		对齐像素();
	}

	// Adds a grain near a place in the world. After 延迟 seconds it drifts away and fades.
	void 放一颗(Vec2 世界位置, double 延迟, double 高光比例) {
		const Vec2 横向{-_方向.y, _方向.x};
		const Vec2 散布 = 横向 * _随机.real(-纵向散布, 纵向散布) - _方向 * _随机.real(0, 反向拖尾);
		const Vec2 飘移 = 横向 * _随机.real(-横向飘移, 横向飘移) - _方向 * _随机.real(最短飘移, 反向拖尾);
		const Vec2 起点 = to_local(世界位置 + 散布 * _比例);
		const double 边长 = std::max(_随机.real(最小颗粒, 最大颗粒), 1.0);
		// Periods count from the effect's start, so a grain added later needs the current age.
		const 时段 飘散{年龄() + 延迟, 持续时间};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 飘移,
		                    .大小 = {边长, 边长},
		                    .颜色 = _随机.chance(高光比例) ? 高光颜色 : 尾迹颜色,
		                    .移动 = 飘散,
		                    .淡出 = 飘散});
	}

	Random _随机{1};
	Ref<Node2D> _目标;
	Vec2 _方向;
	double _比例 = 1, _剩余 = 0, _累计 = 0;

	FIELDS(紫菱龙撞击尾迹, 方块特效, 尾迹颜色, 高光颜色, 粒子数量, 纵向散布, 反向拖尾, 最小颗粒, 最大颗粒, 跟随生成间隔,
	       每次生成颗粒数, 身后偏移, 垂直偏移, 持续时间, 尾端消失间隔)
};

DEFINE_FIELDS(紫菱龙撞击尾迹, field_range("粒子数量", 0, 160), field_range("纵向散布", 0, 48),
              field_range("反向拖尾", 0, 48), field_range("跟随生成间隔", 0.005, 0.2),
              field_range("每次生成颗粒数", 1, 32), field_range("身后偏移", 0, 120), field_range("垂直偏移", -80, 80),
              field_range("持续时间", 0.05, 2), field_range("尾端消失间隔", 0, 0.2))
}
