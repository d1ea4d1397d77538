/*
 * Manages the current camera and converts between world and picture. place() yields the slot that
 * holds it, in a view above the camera or else in the tree; entering, leaving and set_current()
 * write to that slot.
 */
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/view.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Camera, field_range("on_pixels", 0, 1), field_property<&Camera::current, &Camera::set_current>("current"))
DEFINE_FIELDS(Parallax, field_range("repeat_count", 1, 1000))

Camera* Camera::of(const Tree& tree) { return dynamic_cast<Camera*>(tree.camera.alive()); }

Ref<WorldView>* Camera::place() const {
	if (auto view = ancestor<View>()) return &view->_camera;
	return tree() ? &tree()->camera : nullptr;
}

Vec2 Camera::picture_size() const {
	if (auto view = ancestor<View>()) return view->size();
	return tree() ? tree()->view_size() : Vec2{};
}

bool Camera::current() const {
	auto current = place();
	return current && in_tree() ? *current == this : _wants_current;
}

void Camera::set_current(bool on) {
	// Outside of a tree, the wish waits here until engine_enter() applies it.
	_wants_current = on;
	if (!in_tree() || on == current()) return;
	*place() = on ? this : nullptr;
}

void Camera::engine_enter() {
	if (_wants_current || !place()->alive()) *place() = this;
}

void Camera::engine_exit() {
	if (current()) *place() = nullptr;
}

Transform Camera::to_view(Vec2 view_size, bool shaken) const {
	Vec2 place = drawn_position();
	if (shaken) place += shake;
	// Puts the camera in the middle: with an 800 by 600 picture, zoom 2 and position (100, 50),
	// the shift is (200, 200), and the position lands on (400, 300).
	return {{zoom.x, 0}, {0, zoom.y}, view_size * 0.5 - place * zoom};
}

Transform Camera::world_to_screen() const { return to_view(picture_size()); }

Rect Camera::visible_area() const {
	Vec2 size = picture_size();
	return to_view(size, false).inverse().bounds({{}, size});
}
