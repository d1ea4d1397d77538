#include "objects/组件/背包/物品格子.h"
#include "code/audio/sound_manager.h"
#include "code/物品/equipment_resource.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "engine/ui/scroll_box.h"

DEFINE_FIELDS(物品格子, field_range("长按时长", 0.1, 2), field_range("装备Q弹峰值", 1, 1.4),
              field_range("装备Q弹时间", 0.01, 0.5), field_range("装备基础摇晃角度", 0, 30),
              field_range("装备连续触发角度增量", 0, 15), field_range("装备最大摇晃角度", 0, 45),
              field_range("装备连续触发统计窗口", 0.05, 2), field_range("装备单次摆动时间", 0.01, 0.3),
              field_range("装备摇晃次数", 1, 10), field_range("装备收回时间", 0.01, 0.5))

namespace {
constexpr double 按下缩放 = 0.88, 按下时间 = 0.06, 待提起缩放 = 1.1, 放开时间 = 0.14;
}

物品格子::物品格子() {
	set_pivot({0.5, 0.5});
	press_after = usual_wait;
}

void 物品格子::ready() {
	if (!图标) 图标 = child<PictureBox>("图");
	if (!选中框) 选中框 = child<PictureBox>("选中");
	if (!数量标签) 数量标签 = child<Label>("数");
	became_hidden.connect(*this, &物品格子::停止摇晃);
	became_hidden.connect(*this, &物品格子::cancel_press_state);
	刷新();
}

// --- Content

void 物品格子::设置物品堆叠(物品堆 内容) {
	if (内容 == _内容) return;
	if (内容.物品 != _内容.物品) {
		停止摇晃();
		meaning_changed();
	}
	_内容 = std::move(内容);
	刷新();
}

void 物品格子::刷新() {
	auto 物品 = _内容.物品.get();
	auto 品质 = 物品 ? std::size_t(物品->稀有度等级) : 品质外观.size();
	set_look(品质 < 品质外观.size() ? 品质外观[品质] : 空格外观);
	if (图标) 图标->set_picture(物品 ? 物品->mini_icon : 空格图标);
	if (!数量标签) return;
	数量标签->set_visible(_内容.数量 > 1);
	数量标签->set_text(std::to_string(_内容.数量));
}

void 物品格子::设置选中(bool 选中) {
	if (选中框) 选中框->set_visible(选中);
}

void 物品格子::set_slot_alpha(double 不透明度) { tint.a = float(std::clamp(不透明度, 0.0, 1.0)); }

// --- Touches

void 物品格子::pointer(InputEvent& event) {
	if (!event.main_button()) return;
	if (event.kind == InputEvent::Kind::Press) {
		cancel_press_state();
		_按住 = true;
		按下图标();
		_长按计时 = tween(*this, {.scaled = false}).wait(长按时长).then().call([this] { 长按(); });
		slot_press_started(*this);
	}
	if (!_按住) return;
	if (event.handled() && !_已长按) {
		_已滚动 = true;
		_长按计时.stop();
		放开图标();
	}
	if (event.kind != InputEvent::Kind::Release) return;
	bool 点击 = !_已长按 && !_已滚动;
	cancel_press_state();
	slot_press_released(*this);
	if (!点击) return;
	if (_内容) 播放按钮音效(*this);
	slot_clicked(*this);
}

// The icon shrinks under the finger. If the item can be dragged, the icon then grows until the long press is complete.
void 物品格子::按下图标() {
	if (!图标 || !_内容) return;
	auto 按压 = tween(*图标, {.scaled = false}).to("scale", Vec2{1, 1} * 按下缩放, 按下时间).ease(Ease::SineOut);
	if (!slot_long_press_started.has_listeners()) return;
	const double 其余 = std::max(长按时长 - 按下时间, 0.0);
	按压.then().to("scale", Vec2{1, 1} * 待提起缩放, 其余).ease(Ease::QuadIn);
}

void 物品格子::放开图标() {
	if (图标) tween(*图标, {.scaled = false}).to("scale", Vec2{1, 1}, 放开时间).ease(Ease::BackOut);
}

void 物品格子::长按() {
	auto 列表 = ancestor<ScrollBox>();
	// the finger has stopped a gliding list, so the press isn't meant for the item
	if (列表 && 列表->dragging()) return;
	_已长按 = true;
	放开图标();
	slot_long_press_started(*this);
}

void 物品格子::cancel_press_state() {
	if (_按住) 放开图标();
	_按住 = _已长按 = _已滚动 = false;
	_长按计时.stop();
}

bool 物品格子::成双点击(double 间隔) {
	auto 现在 = tree()->clock().milliseconds();
	auto 上次 = std::exchange(_上次点击毫秒, 现在);
	if (!上次 || 现在 - *上次 > std::lround(间隔 * 1000)) return false;
	_上次点击毫秒.reset();
	return true;
}

double 物品格子::reach() const { return Button::reach_of(*this); }

// --- Animation when the item acts

void 物品格子::停止摇晃() {
	动效::停止触发(*this, _摇晃);
	_连续触发次数 = 0;
}

void 物品格子::播放装备触发动画() {
	if (_内容.物品.as<EquipmentResource>()) 播放触发动画({});
}

void 物品格子::播放触发动画(std::optional<Color> 闪烁颜色) {
	if (!visible_in_tree()) return;
	auto 现在 = tree()->clock().milliseconds();
	bool 连续 = 现在 - _上次触发毫秒 <= std::lround(装备连续触发统计窗口 * 1000);
	_上次触发毫秒 = 现在;
	const int 之前次数 = 连续 ? _连续触发次数 : 0;
	const double 角度 = 装备基础摇晃角度 + 之前次数 * 装备连续触发角度增量;
	摇晃({.缩放 = 装备Q弹峰值,
	      .缩放时间 = 装备Q弹时间,
	      .角度 = std::min(角度, 装备最大摇晃角度),
	      .次数 = 装备摇晃次数,
	      .单次摆动时间 = 装备单次摆动时间,
	      .收回时间 = 装备收回时间,
	      .闪烁颜色 = 闪烁颜色});
	_连续触发次数 = 之前次数 + 1;
}

void 物品格子::摇晃(const 动效::触发动作& 动作) {
	_连续触发次数 = 0;
	_摇晃 = 动效::触发(*this, 动作);
}
