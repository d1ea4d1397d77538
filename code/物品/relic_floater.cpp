#include "code/物品/relic_floater.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/system/clock.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(RelicFloater, field_range("上浮距离", 0, 200), field_range("弹出时间", 0.05, 2),
              field_range("停留时间", 0.05, 3), field_range("淡出时间", 0.05, 3), field_range("同时触发间隔", 0, 1),
              field_range("并排左移距离", 0, 200), field_range("同类触发去重时间", 0, 2),
              field_range("初始缩放", 0.1, 4), field_range("弹性缩放", 1, 4), field_range("最大同时显示数量", 1, 12))

void RelicFloater::ready() {
	set_position({});
	if (图标节点) 图标节点->set_visible(false);
}

bool RelicFloater::刚显示过(const Picture& 图标, Id 触发类型) {
	auto 现在 = tree()->clock().milliseconds();
	auto [项, 首次] = _上次显示毫秒.try_emplace({&图标, 触发类型}, 现在);
	if (!首次 && 现在 - 项->second < std::lround(同类触发去重时间 * 1000)) return true;
	项->second = 现在;
	return false;
}

void RelicFloater::接收圣遗物触发(const Res<Picture>& 图标, Id 触发类型) {
	if (!图标 || !图标节点 || 刚显示过(*图标, 触发类型)) return;
	std::erase_if(_显示中, [](auto& 每个) { return !每个.alive(); });
	if (int(_显示中.size()) >= 最大同时显示数量) {
		_显示中.front()->free_later();
		_显示中.erase(_显示中.begin());
	}
	auto 位次 = double(_显示中.size());
	auto& 新的 = static_cast<Sprite&>(add(图标节点->copy()));
	新的.set_visible(true);
	新的.picture = 图标;
	新的.set_position(图标位置(位次));
	_显示中.emplace_back(新的);
	播放(新的, 同时触发间隔 * 位次);
}

// Returns the place of the n-th icon. The icons form a row that grows to the left. For a hero at the left edge of the
// picture, the row grows to the right instead. It is then also lower, so that it doesn't cover the icons of a hero
// further ahead.
Vec2 RelicFloater::图标位置(double 位次) const {
	const Vec2 首位 = _触发位置 + 前上方偏移;
	auto 相机 = Camera::of(*tree());
	const double 边缘 = 相机 ? 相机->visible_area().position.x + 并排左移距离 / 2 : 首位.x - 并排左移距离;
	if (首位.x - 并排左移距离 >= 边缘) return 首位 - Vec2{并排左移距离 * 位次, 0};
	return {std::max(首位.x, 边缘) + 并排左移距离 * 位次, 首位.y + 并排左移距离};
}

void RelicFloater::播放(Sprite& 图标, double 延迟) {
	constexpr double 回弹时间 = 0.08;
	const Vec2 大小 = 图标节点->scale();
	图标.set_scale(大小 * 初始缩放);
	图标.tint.a = 0;
	tween(图标)
	    .wait(延迟)
	    .then()
	    .to("tint.a", 1, 弹出时间)
	    .to("scale", 大小 * 弹性缩放, 弹出时间)
	    .ease(Ease::BackOut)
	    .then()
	    .to("scale", 大小, 回弹时间)
	    .to("position.y", 图标.position().y - 上浮距离, 停留时间 + 淡出时间)
	    .ease(Ease::SineOut)
	    .to("tint.a", 0, 淡出时间)
	    .delay(停留时间)
	    .then()
	    .call([&图标] { 图标.free_later(); });
}
