/*
 * Follows a dashing fighter, leaving afterimages at even intervals and carrying a spark emitter
 * along. 开始暗影突击 takes his silhouette and leaves the first image; frame() adds the others until
 * time runs out or he is gone. Then the sparks stop, and the effect stays until images and sparks
 * have had time to fade.
 */
#include "code/战斗/战斗者.h"
#include "code/特效/剪影.h"
#include "code/特效/敌人特效.h"
#include "engine/draw/particles.h"

namespace {
constexpr double 离场余量 = 0.08;
constexpr Vec2 粒子离脚{0, -12}; // in the fighter's coordinates

class 暗影刺客突击特效 : public 剪影, public 暗影突击特效 {
	int 残影数量 = 7;
	double 残影持续时间 = 0.22, 残影结束缩放 = 1.06;
	Color 残影颜色{0.1f, 0.025f, 0.16f, 0.62f};

	void ready() override {
		_粒子 = child<Particles>("像素粒子");
		if (_粒子) _粒子->set_emitting(false);
	}

	void 开始暗影突击(战斗者& 来源角色, double 跟随时间, double 方向) override {
		置于人物之下();
		_来源 = 来源角色;
		// Keeps _间隔 above zero. With an interval of 0 and no silhouette, the loop in frame() would
		// never end.
		_剩余 = std::max(跟随时间, 0.01);
		// The first image is left at once, so 7 images have 6 gaps: a dash of 0.3 s leaves one
		// every 0.05 s.
		_间隔 = _剩余 / std::max(残影数量 - 1, 1);
		_方向 = 方向 < 0 ? -1 : 1;
		残影列表.reserve(std::size_t(残影数量));
		_有残影 = 摄下(来源角色);
		跟上();
		留下残影();
		if (_粒子) _粒子->restart();
	}

	void 结束暗影突击() override {
		if (std::exchange(_已结束, true)) return;
		if (_粒子) _粒子->set_emitting(false);
		定时离场(std::max(残影持续时间, _粒子 ? _粒子->life : 0) + 离场余量);
	}

	void frame(double delta) override {
		if (_已结束 || _来源.empty()) return;
		if (!_来源.alive()) return 结束暗影突击();
		跟上();
		// After a long frame several images may be due; they all get the fighter's present place.
		for (_累计 += delta; _累计 >= _间隔 && int(残影列表.size()) < 残影数量; _累计 -= _间隔) 留下残影();
		if ((_剩余 -= delta) <= 0) 结束暗影突击();
	}

	// Moves the sparks to the fighter. They are drawn for a dash to the right, and flipped when he dashes to the left.
	void 跟上() {
		if (!_粒子) return;
		const Vec2 比例 = _来源->world_transform().scale();
		_粒子->set_world_transform(
		    Transform::from(_来源->drawn_position() + 粒子离脚 * 比例, 0, 比例 * Vec2{_方向, 1}));
	}
	void 留下残影() {
		if (!_有残影) return;
		残影列表.push_back({.位置 = to_local(_来源->drawn_position()),
		                    .颜色 = 残影颜色,
		                    .消散 = {年龄(), 残影持续时间},
		                    .最终比例 = 残影结束缩放});
	}

	Ref<战斗者> _来源;
	Ref<Particles> _粒子;
	double _剩余 = 0, _间隔 = 0, _累计 = 0, _方向 = 1;
	bool _有残影 = false, _已结束 = false;

	FIELDS(暗影刺客突击特效, 剪影, 残影数量, 残影持续时间, 残影结束缩放, 残影颜色)
};

DEFINE_FIELDS(暗影刺客突击特效, field_range("残影数量", 1, 16), field_range("残影持续时间", 0.05, 1),
              field_range("残影结束缩放", 1, 1.5))
}
