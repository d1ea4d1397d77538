#include "code/特效/上升十字.h"
#include "code/特效/持续特效.h"
#include "code/特效/敌人特效.h"
#include "engine/time/timer.h"

namespace {
constexpr double 寿命余量 = 1, 快速淡出时间 = 0.12;

// A light that flashes when holy ground appears. Sizes are multiples of the size in the scene; 放大时间 is a share of
// the flash's time.
struct 瞬发光 {
	std::string_view 路径;
	float 不透明度;
	Vec2 起始大小, 最终大小;
	double 放大时间;
};
constexpr 瞬发光 瞬发光列表[] = {
    {"圣域贴图层/瞬发核心闪光", 0.95f, {0.8, 0.8}, {4.2, 4.2}, 0.72},
    {"圣域贴图层/瞬发内光轮", 0.8f, {0.4, 0.08}, {1.467, 0.24}, 1},
    {"圣域贴图层/瞬发外光轮", 0.58f, {0.333, 0.06}, {2.067, 0.333}, 1},
};
constexpr float 脉冲不透明度 = 0.7f;
constexpr double 脉冲起始比例 = 0.72, 脉冲最终比例 = 1.35;

// Holy ground around a fighter: a flash, then a shimmer with rising crosses, and a ring of light at every heal.
class 骑士守卫圣域特效 : public 持续特效, public 圣域特效 {
	double 加号生成间隔 = 0.28, 加号持续时间 = 1.15;
	Vec2 加号生成范围{22, 20};
	double 加号上浮最小距离 = 28, 加号上浮最大距离 = 48;
	double 瞬发动画时间 = 0.46, 治疗脉冲时间 = 0.34, 结束淡出时间 = 0.5;

	void ready() override {
		持续特效::ready();
		for (auto& 光 : 瞬发光列表)
			if (auto 图 = find<Node2D>(光.路径)) 图->set_visible(false);
		_脉冲光 = find<Node2D>("圣域贴图层/治疗脉冲光");
		if (_脉冲光) {
			_脉冲光大小 = _脉冲光->scale();
			_脉冲光->set_visible(false);
		}
		_加号计时器 = child<Timer>("加号生成计时器");
		_寿命计时器 = child<Timer>("生命周期计时器");
		if (_加号计时器) _加号计时器->timeout.connect(*this, &骑士守卫圣域特效::生成加号);
		if (_寿命计时器) _寿命计时器->timeout.connect(*this, [this] { 结束圣域(false); });
	}

	void 开始圣域(double 持续时间) override {
		if (!开始()) return;
		播放瞬发光();
		方块列表.reserve(std::size_t(加号持续时间 / 加号生成间隔 + 2));
		生成加号();
		if (_加号计时器) _加号计时器->start(加号生成间隔);
		if (_寿命计时器 && 持续时间 > 0) _寿命计时器->start(持续时间 + 寿命余量);
	}

	void 播放瞬发光() {
		_瞬发 = tween(*this);
		_瞬发.ease(Ease::QuadOut);
		for (auto& 光 : 瞬发光列表) {
			auto 图 = find<Node2D>(光.路径);
			if (!图) continue;
			const Vec2 原大小 = 图->scale();
			图->set_visible(true);
			图->tint.a = 光.不透明度;
			图->set_scale(原大小 * 光.起始大小);
			_瞬发.to(*图, "scale", 原大小 * 光.最终大小, 瞬发动画时间 * 光.放大时间).to(*图, "tint.a", 0, 瞬发动画时间);
		}
	}

	void 生成加号() {
		if (!进行中()) return;
		std::erase_if(方块列表, [this](const 方块& 加号) { return 已消失(加号); });
		const 时段 过程{年龄(), 加号持续时间, Ease::SineOut};
		const 上升十字 加号{
		    .生成范围 = 加号生成范围,
		    .上浮最小距离 = 加号上浮最小距离,
		    .上浮最大距离 = 加号上浮最大距离,
		    .横向飘移 = 7,
		    .最小比例 = 0.68,
		    .最大比例 = 1.05,
		    .增长 = 1.24,
		    .过程 = 过程,
		    .淡出 = 过程,
		};
		方块列表.push_back(加号.创建(_随机));
	}
	bool 已消失(const 方块& 加号) const { return 加号.淡出.进度(年龄()) >= 1; }

	void 播放治疗脉冲() override {
		if (!进行中() || !_脉冲光) return;
		_脉冲.stop();
		_脉冲光->set_visible(true);
		_脉冲光->tint.a = 脉冲不透明度;
		_脉冲光->set_scale(_脉冲光大小 * 脉冲起始比例);
		_脉冲 = tween(*this);
		_脉冲.ease(Ease::QuadOut)
		    .to(*_脉冲光, "scale", _脉冲光大小 * 脉冲最终比例, 治疗脉冲时间)
		    .to(*_脉冲光, "tint.a", 0, 治疗脉冲时间);
	}

	void 结束圣域(bool 快速结束) override {
		if (!结束(快速结束 ? 快速淡出时间 : 结束淡出时间)) return;
		if (_加号计时器) _加号计时器->stop();
		if (_寿命计时器) _寿命计时器->stop();
		_瞬发.stop();
		if (快速结束) _脉冲.stop();
	}

	bool 是否正在圣域() const override { return 进行中(); }
	int 获取活动加号数量() const override {
		return int(std::ranges::count_if(方块列表, [this](const 方块& 加号) { return !已消失(加号); }));
	}

	Random _随机{object_id()};
	Ref<Node2D> _脉冲光;
	Vec2 _脉冲光大小;
	Ref<Timer> _加号计时器, _寿命计时器;
	Tween _瞬发, _脉冲;

	FIELDS(骑士守卫圣域特效, 持续特效, 加号生成间隔, 加号持续时间, 加号生成范围, 加号上浮最小距离, 加号上浮最大距离,
	       瞬发动画时间, 治疗脉冲时间, 结束淡出时间)
};

DEFINE_FIELDS(骑士守卫圣域特效, field_range("加号生成间隔", 0.08, 2), field_range("加号持续时间", 0.1, 3),
              field_range("瞬发动画时间", 0.05, 2), field_range("治疗脉冲时间", 0.05, 2),
              field_range("结束淡出时间", 0.05, 2))
}
