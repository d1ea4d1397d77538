#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/view.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Camera, field_property<&Camera::current, &Camera::set_current>("current"))
DEFINE_FIELDS(Parallax, field_range("repeat_count", 1, 1000))

// The window's camera is noted with the tree's root.
static constexpr Key<Ref<Camera>> main_camera{"main_camera"};

Camera* Camera::of(const Tree& tree) { return const_cast<Tree&>(tree).root().stored(main_camera).alive(); }

View* Camera::view() const { return ancestor<View>(); }

Ref<Camera> Camera::chosen() const {
	if (auto above = view()) return above->_camera;
	return tree() ? tree()->root().stored(main_camera) : nullptr;
}

void Camera::choose(Ref<Camera> camera) const {
	if (auto above = view()) above->_camera = camera;
	else if (tree()) tree()->root().store().set(main_camera, camera);
}

bool Camera::current() const { return in_tree() ? chosen() == this : _wants_current; }

void Camera::set_current(bool on) {
	_wants_current = on;
	if (!in_tree()) return;
	if (on) choose(const_cast<Camera*>(this));
	else if (current()) choose(nullptr);
}

void Camera::enter() {
	if (_wants_current || !chosen().alive()) choose(this);
}

void Camera::exit() {
	if (current()) choose(nullptr);
}

Transform Camera::to_view(Vec2 view_size, bool shaken) const {
	Vec2 place = world_position();
	if (interpolated()) place += drawn_transform().origin - position();
	if (shaken) place += shake;
	return {{zoom.x, 0}, {0, zoom.y}, view_size * 0.5 - place * zoom};
}

Rect Camera::visible_area() const {
	auto above = view();
	Vec2 size = above ? above->size() : tree() ? tree()->view_size() : Vec2{};
	return to_view(size, false).inverse().bounds({{}, size});
}
