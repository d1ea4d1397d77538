/*
 * Keeps the texture and the picture of a view in step with its size. A new size, entering the tree
 * and a resized screen all lead to follow_given_size(), which calls fit() if the size has changed;
 * TreeWalk calls fit() again before drawing, with the window's scale.
 */
#include "engine/draw/view.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/tree/tree.h"
#include "engine/ui/layout.h"

DEFINE_FIELDS(View, field_property<&View::given_size, &View::set_size>("size"), field_range("resolution", 0, 8))
DEFINE_FIELDS(ViewForShader)

Camera* View::camera() const { return dynamic_cast<Camera*>(_camera.alive()); }

Transform View::to_screen() const { return camera() ? camera()->to_view(_size) : Transform{}; }

void View::set_size(Vec2 size) {
	_given_size = size;
	follow_given_size();
}

void View::engine_enter() {
	tree()->view_resized.connect(*this, &View::follow_given_size);
	follow_given_size();
}

void View::follow_given_size() {
	Vec2 size = _given_size == Vec2{} && in_tree() ? tree()->view_size() : _given_size;
	size = {std::max(size.x, 1.0), std::max(size.y, 1.0)};
	if (size == _size) return;
	_size = size;
	// The inverse of `pixel` is the scale of the last fit, which is kept until the next drawing.
	fit(1 / _picture->pixel);
	if (in_tree()) tree()->layout().room_changed(*this);
}

void View::fit(double window_scale) {
	double scale = resolution > 0 ? resolution : window_scale;
	int width = std::max(int(std::round(_size.x * scale)), 1), height = std::max(int(std::round(_size.y * scale)), 1);
	Texture& texture = _texture.edit();
	// Most calls end here, as long as the rounded size stays the same.
	if (texture._target && texture._width == width && texture._height == height) return;
	texture._target = true;
	texture._width = width, texture._height = height;
	Picture& picture = _picture.edit();
	picture.region.size = picture.whole = texture.size();
	picture.pixel = 1 / scale;
}

void ViewForShader::engine_enter() {
	auto node = dynamic_cast<CanvasNode*>(parent());
	// Looked at only on entering the tree: a material or view assigned later has no effect until
	// then.
	if (!node || !node->material || !view) return;
	node->material = copy_of(node->material);
	node->material.edit().set(uniform, view->texture());
}
