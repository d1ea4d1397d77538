#include "objects/组件/营地/菜单页签.h"
#include "objects/组件/通用/遮罩.h"

DEFINE_FIELDS(页签框)
DEFINE_FIELDS(菜单页签, field_range("选中页签缩放", 1, 1.5), field_range("菜单按钮弹起缩放", 1.01, 1.2),
              field_range("菜单按钮弹起时间", 0.01, 0.3), field_range("菜单按钮回弹时间", 0.01, 0.5),
              field_range("页签缩回时间", 0.01, 0.5), field_range("页面水平翻页距离", 180, 720),
              field_range("页面退出时间", 0.01, 0.5), field_range("页面进入时间", 0.01, 0.6),
              field_range("页面回弹时间", 0.01, 0.3), field_range("页面回弹距离", 0, 32),
              field_range("页面翻页倾斜角度", 0, 8), field_range("页面翻页最小缩放", 0.8, 1),
              field_range("页面翻页最低透明度", 0, 1))

static void 标为选中(页签框& 页签, bool 选中) {
	页签.平常->set_visible(!选中);
	页签.选中->set_visible(选中);
}

void 菜单页签::ready() {
	for (Node* 子 : children())
		if (auto 页签 = dynamic_cast<页签框*>(子)) _页签.push_back(页签);
	for (std::size_t i = 0; i < _页签.size(); i++) {
		auto 页 = 菜单页(i);
		auto& 页签 = 框(页);
		页签.pressed.connect(*this, [this, 页] { 选择菜单页签(页); });
		// The selected tab is scaled up, but its picture (选中) must keep its size, so that the picture stays sharp.
		页签.选中->set_scale(Vec2{1, 1} / 选中页签缩放);
		标为选中(页签, 页 == _当前);
		页签.页面->set_visible(页 == _当前);
	}
	框(_当前).set_scale(Vec2{1, 1} * 选中页签缩放);
	框(_当前).move_to(-1);
	defer([this] { 菜单页签变化(_当前); }); // deferred until all listeners are connected
}

void 菜单页签::选择菜单页签(菜单页 页) {
	if (是否正在切换菜单页面()) {
		_待切换 = 页;
		return;
	}
	auto& 页签 = 框(页);
	弹起(页签);
	if (页 == _当前) return;

	auto 原页 = std::exchange(_当前, 页);
	auto& 原页签 = 框(原页);
	标为选中(原页签, false);
	tween(原页签).to("scale", Vec2{1, 1}, 页签缩回时间).ease(Ease::BackOut);
	标为选中(页签, true);
	页签.move_to(-1); // drawn last: the selected tab covers the edges of its neighbours

	if (营地幕 && 原页 == 菜单页::战斗) 营地幕->淡入();
	if (营地幕 && 页 == 菜单页::战斗) 营地幕->淡出();
	翻页(*原页签.页面, *页签.页面, 页 > 原页 ? 1 : -1);
	菜单页签变化(页);
}

void 菜单页签::弹起(页签框& 页签) const {
	Vec2 大小 = Vec2{1, 1} * 选中页签缩放;
	tween(页签)
	    .to("scale", 大小 * 菜单按钮弹起缩放, 菜单按钮弹起时间)
	    .ease(Ease::BackOut)
	    .then()
	    .to("scale", 大小, 菜单按钮回弹时间)
	    .ease(Ease::ElasticOut);
}

// The old page leaves to one side. The new one comes from the other side, goes a little too far and springs back.
void 菜单页签::翻页(Control& 旧, Control& 新, int 方向) {
	double 距离 = 页面水平翻页距离 * 方向, 倾斜 = 页面翻页倾斜角度 * 方向 * std::numbers::pi / 180;
	Vec2 小 = Vec2{1, 1} * 页面翻页最小缩放;
	旧.press_after = 新.press_after = 页面进入时间 + 页面回弹时间; // neither takes taps while they slide
	旧.meaning_changed();
	新.set_visible(true);
	新.move_to(-1);
	_翻页 = tween(*this);
	_翻页.to(旧, "shift.x", -距离, 页面退出时间).ease(Ease::CubicIn);
	_翻页.to(旧, "scale", 小, 页面退出时间).ease(Ease::CubicIn);
	_翻页.to(旧, "rotation", -倾斜, 页面退出时间).ease(Ease::CubicIn);
	_翻页.to(旧, "tint.a", 页面翻页最低透明度, 页面退出时间).ease(Ease::SineIn);
	_翻页.to(新, "shift.x", -页面回弹距离 * 方向, 页面进入时间).from(距离).ease(Ease::QuintOut);
	_翻页.to(新, "scale", Vec2{1, 1}, 页面进入时间).from(小).ease(Ease::BackOut);
	_翻页.to(新, "rotation", 0, 页面进入时间).from(倾斜).ease(Ease::QuintOut);
	_翻页.to(新, "tint.a", 1, 页面进入时间 * 0.72).from(页面翻页最低透明度).ease(Ease::SineOut);
	_翻页.then().to(新, "shift.x", 0, 页面回弹时间).ease(Ease::SineOut);
	_翻页.then().call([this, 旧页 = Ref(&旧)] { 翻页结束(*旧页); });
}

void 菜单页签::翻页结束(Control& 旧) {
	旧.set_visible(false);
	旧.set_shift({});
	旧.set_scale({1, 1});
	旧.set_rotation(0);
	旧.tint.a = 1;
	auto 下一页 = std::exchange(_待切换, {});
	if (下一页 && *下一页 != _当前) defer([this, 下一页] { 选择菜单页签(*下一页); });
}
