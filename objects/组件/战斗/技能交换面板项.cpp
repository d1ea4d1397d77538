#include "objects/组件/战斗/技能交换面板项.h"
#include "code/audio/sound_manager.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(技能交换面板项, field_range("空面板透明度", 0, 1))

void 技能交换面板项::ready() {
	_平常外观 = look();
	刷新();
}

void 技能交换面板项::set_item_resource(Res<SkillData> item) {
	_技能 = std::move(item);
	刷新();
	item_changed(bool(_技能));
}

void 技能交换面板项::set_selected(bool 选中) {
	_选中 = 选中;
	刷新();
}

void 技能交换面板项::set_interactable(bool 可选) {
	_可选 = 可选;
	刷新();
}

void 技能交换面板项::pointer(InputEvent& event) {
	if (event.kind != InputEvent::Kind::Press || !event.main_button()) return;
	event.handle();
	播放按钮音效(*this);
	card_selected();
}

void 技能交换面板项::刷新() {
	icon->set_picture(_技能 ? _技能->图标 : nullptr);
	label->set_text(_技能 ? _技能->获取显示名称() : 空标题);
	set_look(_选中 ? 选中外观 : _平常外观);
	选中路->set_visible(_选中);
	tint = _选中 ? 选中调制 : Color();
	if (!_技能) tint.a = float(空面板透明度);
	pointer_mode = _可选 && _技能 ? PointerMode::Stop : PointerMode::Ignore;
}
