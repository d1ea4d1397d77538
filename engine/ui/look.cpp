#include "engine/ui/look.h"
#include "engine/data/resources.h"
#include "engine/draw/canvas.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(TextLook)
DEFINE_FIELDS(FrameLook)
DEFINE_FIELDS(ButtonLook)
DEFINE_FIELDS(BarLook)
DEFINE_FIELDS(SliderLook)
DEFINE_FIELDS(FieldLook)

void FrameLook::draw(Canvas& canvas, const Rect& to) const {
	if (picture) canvas.nine_part(*picture, to, tint);
	if (color.a > 0) canvas.rectangle(to, color, radius);
	if (border > 0 && border_color.a > 0) canvas.border(to, border, border_color, radius);
}

Res<Resource> theme_entry(const Control& control, Id path) {
	return control.in_tree() ? control.tree()->resources().load(path) : nullptr;
}
