/*
 * Switches the particle emitters in the effect's branch on and off, with two flags that let each
 * change happen only once.
 */
#include "code/特效/持续特效.h"
#include "engine/draw/particles.h"

DEFINE_FIELDS(持续特效)

static void 对每个发射器(Node& 特效, void (*做)(Particles&)) {
	特效.each([做](Node& 节点) {
		if (auto 发射器 = dynamic_cast<Particles*>(&节点)) 做(*发射器);
	});
}

void 持续特效::ready() {
	置于人物之下();
	对每个发射器(*this, [](Particles& 发射器) { 发射器.set_emitting(false); });
}

bool 持续特效::开始() {
	// An effect that was stopped before it began can't start any more.
	if (_已结束 || std::exchange(_已开始, true)) return false;
	对每个发射器(*this, [](Particles& 发射器) { 发射器.restart(); });
	return true;
}

bool 持续特效::停止() {
	if (std::exchange(_已结束, true)) return false;
	对每个发射器(*this, [](Particles& 发射器) { 发射器.set_emitting(false); });
	return true;
}

bool 持续特效::结束(double 淡出时间) {
	// 停止() sets the flag, so a second call can't add another fade.
	if (!停止()) return false;
	tween(*this).to("tint.a", 0, 淡出时间).then().call([this] { free_later(); });
	return true;
}
