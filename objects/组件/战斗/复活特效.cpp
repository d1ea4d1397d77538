/*
 * Starts the burst once and frees the node 0.15 seconds after 持续时间, so after 4.15 seconds by
 * default.
 */
#include "objects/组件/战斗/复活特效.h"
#include "engine/draw/particles.h"
#include "engine/time/tween.h"

DEFINE_FIELDS(复活特效, field_range("持续时间", 0.5, 12))

void 复活特效::开始播放() {
	if (std::exchange(_已开始, true)) return;
	if (爆发粒子) 爆发粒子->restart();
	tween(*this).wait(持续时间 + 0.15).then().call([this] { free_later(); });
}
