/*
 * Runs the sparks through the base class and adds the light on top. 开始狂暴() detaches the light from
 * its parent's movement and starts its pulse; from then on frame() sets its x and leaves its
 * height alone. Both child nodes are optional.
 */
#include "code/特效/持续特效.h"
#include "code/特效/敌人特效.h"
#include "engine/draw/particles.h"

namespace {
// A raging dragon: sparks, and a pulsing light. The light follows the dragon sideways, but not upwards when he rears
// up.
class 紫菱龙精英半血特效 : public 持续特效, public 狂暴特效 {
	double 脉冲单程时间 = 0.46, 持续光环最低透明度 = 0.12, 持续光环最高透明度 = 0.28, 持续光环脉冲缩放 = 1.08;
	double 停止淡出时间 = 0.24;

	void ready() override {
		持续特效::ready();
		_光环 = child<Node2D>("持续光环");
		_狂暴粒子 = child<Particles>("狂暴粒子");
		if (_光环) _光环->set_visible(false);
	}

	void 开始狂暴() override {
		// 开始() is tested first, so that it runs even without a light.
		if (!开始() || !_光环) return;
		// The place is read before detaching and restored afterwards, so the light does not jump.
		const Transform 原处 = _光环->world_transform();
		_从特效到光环 = 原处.origin.x - world_position().x;
		_光环->set_free_standing(true);
		_光环->set_world_transform(原处);
		_光环->set_visible(true);
		脉冲();
	}
	void 脉冲() {
		const Vec2 原大小 = _光环->scale();
		// If the two limits are set the wrong way round, the alpha stays at the smaller one and
		// only the size pulses.
		const double 最低 = std::min(持续光环最低透明度, 持续光环最高透明度);
		_光环->tint.a = float(最低);
		_脉冲 = tween(*this);
		_脉冲.ease(Ease::SineInOut)
		    .to(*_光环, "tint.a", 持续光环最高透明度, 脉冲单程时间)
		    .to(*_光环, "scale", 原大小 * 持续光环脉冲缩放, 脉冲单程时间)
		    .then()
		    .to(*_光环, "tint.a", 最低, 脉冲单程时间)
		    .to(*_光环, "scale", 原大小, 脉冲单程时间)
		    .loop();
	}
	void 停止狂暴() override {
		_脉冲.stop();
		结束(停止淡出时间);
	}
	bool 是否正在持续发射() const override { return 进行中() && _狂暴粒子 && _狂暴粒子->emitting(); }

	void frame(double delta) override {
		if (_光环 && _光环->free_standing())
			_光环->set_world_position({drawn_position().x + _从特效到光环, _光环->world_position().y});
	}

	Ref<Node2D> _光环;
	Ref<Particles> _狂暴粒子;
	double _从特效到光环 = 0;
	Tween _脉冲;

	FIELDS(紫菱龙精英半血特效, 持续特效, 脉冲单程时间, 持续光环最低透明度, 持续光环最高透明度, 持续光环脉冲缩放,
	       停止淡出时间)
};

DEFINE_FIELDS(紫菱龙精英半血特效, field_range("脉冲单程时间", 0.05, 2), field_range("持续光环最低透明度", 0, 1),
              field_range("持续光环最高透明度", 0, 1), field_range("持续光环脉冲缩放", 1, 2),
              field_range("停止淡出时间", 0.05, 2))
}
