/*
 * Keeps the place and visibility of canvas nodes consistent. A change of a local transform goes
 * through moved(), which marks the cached world transforms of the branch as stale;
 * world_transform() computes them again on demand. Visibility is not cached: shown() walks up the
 * tree, and tell_shown() emits the signals after a change. Interpolated Node2D nodes also remember
 * their place from before the current fixed step, and drawn_transform() mixes it with the new one.
 */
#include "engine/tree/canvas_node.h"
#include "engine/draw/material.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CanvasNode, field_property<&CanvasNode::visible, &CanvasNode::set_visible>("visible"),
              field_property<&CanvasNode::free_standing, &CanvasNode::set_free_standing>("free_standing"),
              field_range("z", -4096, 4096))
DEFINE_FIELDS(Node2D, field_property<&Node2D::position, &Node2D::set_position>("position"),
              field_property<&Node2D::rotation, &Node2D::set_rotation>("rotation"),
              field_property<&Node2D::scale, &Node2D::set_scale>("scale"),
              field_property<&Node2D::skew, &Node2D::set_skew>("skew"),
              field_property<&Node2D::interpolated, &Node2D::set_interpolated>("interpolated"))
DEFINE_FIELDS(Layer, field_property<&Layer::visible, &Layer::set_visible>("visible"))

// --- World transforms. When a node's transform is up to date, so are those of all its ancestors. So marking a branch
// as moved can stop at nodes that are marked already.

Vec2 CanvasNode::drawn_position() const {
	// Climbs through the drawn transforms instead of using the cached world transform, since
	// interpolated nodes are drawn elsewhere than they stand.
	Vec2 place;
	for (const CanvasNode* node = this; node; node = node->carrier()) place = node->drawn_transform() * place;
	return place;
}

CanvasNode* CanvasNode::carrier() const {
	if (_free_standing) return nullptr;
	for (Node* node = _parent; node && node->_kind != Kind::Layer; node = node->_parent)
		if (node->_kind == Kind::Canvas) return static_cast<CanvasNode*>(node);
	return nullptr;
}

const Transform& CanvasNode::world_transform() const {
	if (_world_stale) {
		// Asking the carrier brings its cache up to date first, so no node becomes fresh below a
		// stale one.
		auto above = carrier();
		_world = above ? above->world_transform() * local_transform() : local_transform();
		_world_stale = false;
	}
	return _world;
}

void CanvasNode::set_world_transform(const Transform& transform) {
	auto above = carrier();
	// The world transform is the carrier's times the local one, so the inverse takes the carrier's
	// part out. Below a carrier that is only shifted by (100, 0), the world origin (130, 20)
	// becomes (30, 20).
	set_local_transform(above ? above->world_transform().inverse() * transform : transform);
}

void CanvasNode::set_world_position(Vec2 position) {
	auto above = carrier();
	set_local_position(above ? above->world_transform().inverse() * position : position);
}

void CanvasNode::set_local_position(Vec2 position) {
	Transform moved = local_transform();
	moved.origin = position;
	set_local_transform(moved);
}

void CanvasNode::mark_moved() {
	// Set this before world_moved(), because an override may call world_transform(), which must
	// see the node as stale.
	_world_stale = true;
	if (_tells_moves) world_moved();
	for (Node* child : _children) child->mark_branch_moved();
}

// Passes through plain nodes to the canvas nodes below them, the counterpart of carrier(). Layers
// and free-standing nodes end the walk, as no transform below them depends on the nodes above.
void Node::mark_branch_moved() {
	if (_kind == Kind::Layer) return;
	if (_kind == Kind::Canvas) {
		auto canvas = static_cast<CanvasNode*>(this);
		if (!canvas->_free_standing) canvas->moved();
		return;
	}
	for (Node* child : _children) child->mark_branch_moved();
}

void CanvasNode::set_free_standing(bool on) {
	if (on == _free_standing) return;
	_free_standing = on;
	moved();
}

// --- Layers and screen coordinates

const Layer* CanvasNode::layer() const {
	for (Node* node = _parent; node; node = node->_parent)
		if (node->_kind == Kind::Layer) return static_cast<Layer*>(node);
	return nullptr;
}

Transform CanvasNode::world_to_screen() const {
	auto on = layer();
	// A layer numbered World still ends carrier(), but its nodes are seen through the camera.
	if (on && on->layer != Layer::World) return on->to_screen();
	auto camera = tree() ? tree()->camera.get() : nullptr;
	return camera ? camera->world_to_screen() : Transform();
}

Vec2 CanvasNode::to_screen(Vec2 point) const { return world_to_screen() * to_world(point); }
Vec2 CanvasNode::from_screen(Vec2 screen) const { return to_local(world_to_screen().inverse() * screen); }

// --- Visibility

bool CanvasNode::visible_in_tree() const { return shown(); }

bool Node::shown() const {
	for (const Node* node = this; node; node = node->_parent)
		if (!node->_visible) return false;
	return true;
}

void CanvasNode::set_visible(bool on) {
	if (on == _visible) return;
	_visible = on;
	visible_changed();
	tell_shown(on);
}

void Layer::set_visible(bool on) {
	if (on == _visible) return;
	_visible = on;
	tell_shown(on);
}

void Node::count_as_just_shown() { _shown_since = _tree->player_time(); }

// Emits became_visible or became_hidden for this node and all nodes below it whose visibility has just changed.
void Node::tell_shown(bool on) {
	if (!_tree || (_parent && !_parent->shown())) return;
	if (on) count_as_just_shown();
	// Listeners may free, hide or show nodes, so collect handles first and check each one again
	// before its signal. Children that are hidden themselves are skipped with their branches,
	// since nothing changes for them.
	std::vector<Ref<CanvasNode>> listened_to;
	auto collect = [&](auto& collect, Node& node) -> void {
		if (node._kind == Kind::Canvas) {
			auto& canvas = static_cast<CanvasNode&>(node);
			if ((on ? canvas.became_visible : canvas.became_hidden).has_listeners()) listened_to.push_back(canvas);
		}
		for (Node* child : node._children)
			if (child->_visible) collect(collect, *child);
	};
	collect(collect, *this);
	for (auto& node : listened_to)
		if (node && node->visible_in_tree() == on) (on ? node->became_visible : node->became_hidden)();
}

// --- Node2D

Transform Node2D::local_transform() const {
	// A fast path for nodes without rotation: fighters move all the time, but are rarely rotated.
	if (_rotation == 0 && _skew == 0) return {{_scale.x, 0}, {0, _scale.y}, _position};
	return Transform::from(_position, _rotation, _scale, _skew);
}

void Node2D::set_local_transform(const Transform& transform) {
	change([&] {
		// Mirroring in x is the same as mirroring in y plus half a turn. Use the form with the smaller rotation.
		double rotation = transform.rotation();
		// With a negative determinant, a rotation of 3.0 becomes 3.0 + π − 2π, about −0.14, and a
		// scale of {1, −1} becomes {−1, 1}.
		bool faces_left = transform.determinant() < 0 && std::abs(rotation) > std::numbers::pi / 2;
		_position = transform.origin;
		_rotation = faces_left ? std::remainder(rotation + std::numbers::pi, 2 * std::numbers::pi) : rotation;
		_scale = faces_left ? -transform.scale() : transform.scale();
		_skew = transform.skew();
	});
}

void Node2D::remember_place() {
	std::uint64_t step = tree() ? tree()->fixed_number() : 0;
	// Further changes in the same step keep the place from before the first one, so the drawn
	// motion covers the whole step.
	if (step == _moved_in_step) return;
	_moved_in_step = step;
	_old_position = _position;
	_old_rotation = _rotation;
}

void Node2D::set_interpolated(bool on) {
	_is_interpolated = on;
	reset_interpolation();
}

void Node2D::reset_interpolation() {
	// Later changes in this same step are drawn as a motion from this place, so reset after the
	// final placement.
	_moved_in_step = tree() ? tree()->fixed_number() : 0;
	_old_position = _position;
	_old_rotation = _rotation;
}

bool Node2D::moving() const {
	return _is_interpolated && tree() && tree()->fixed_number() == _moved_in_step && _old_position != _position;
}

Transform Node2D::drawn_transform() const {
	if (!_is_interpolated || !tree() || tree()->fixed_number() != _moved_in_step) return local_transform();
	double k = tree()->between_steps();
	// Takes the shorter way round: from 3.0 to −3.0 the difference of −6 becomes about 0.28, so
	// the node turns across π instead of almost a full circle back.
	double turn = std::remainder(_rotation - _old_rotation, 2 * std::numbers::pi);
	return Transform::from(lerp(_old_position, _position, k), _old_rotation + turn * k, _scale, _skew);
}
