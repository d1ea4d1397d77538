/*
 * Turns the tree into one pass for the window and one for each view that is due. A pass walks down
 * the tree, handing transform, tint, clip and material from node to node, and collects what is
 * visible in `_found`; draw_found() then calls the nodes in the order of the keys in `_order`.
 * Views met on the way are only queued in `_views` and get their passes later. The members that
 * describe the current pass are overwritten by the next one, so passes run one after another and
 * are not nested.
 */
#include "engine/draw/tree_walk.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/view.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"

// At scale 2, a place of 1.3 becomes round(2.6) / 2 = 1.5.
static Vec2 on_pixel(Vec2 place, double scale) {
	return {std::round(place.x * scale) / scale, std::round(place.y * scale) / scale};
}

Vec2 TreeWalk::settled(Vec2 place, double scale) const {
	return lerp(place, on_pixel(place, scale), _camera ? _camera->on_pixels : 1);
}

void TreeWalk::draw(Tree& tree) {
	static std::uint64_t frames = 0;
	_canvas._frame = ++frames;
	_canvas._time = double(tree.clock().microseconds()) / 1e6;
	_objects = 0;
	_views.clear();
	_scale = _renderer.window_scale();
	const Camera* camera = Camera::of(tree);
	Pass window;
	window.size = tree.view_size();
	window.scale = _scale;
	window.background = Color::hex(0x120f24);
	draw_pass(tree, tree.root(), nullptr, camera, camera ? camera->sees : ~0u, window);

	// `_views` grows in this loop: drawing one view may find more views inside it. The passes are painted in reverse
	// order, so that each view is finished before another picture shows it.
	for (std::size_t i = 0; i < _views.size(); i++) {
		// Refers to the view itself and not to the vector's element, so it stays valid when
		// `_views` grows.
		View& view = *_views[i];
		if (view.refresh == Refresh::Never) continue;
		// Switched before drawing: this pass still takes place, and later frames skip the view.
		if (view.refresh == Refresh::Once) view.refresh = Refresh::Never;
		view.fit(_scale);
		Pass pass;
		pass.target = view.texture().get();
		pass.size = view.size();
		// Taken from the real texture, whose width was rounded: 33 design pixels at resolution 1.5
		// give 50 pixels, hence a scale of 50 / 33.
		pass.scale = view.texture()->width() / view.size().x;
		pass.background = view.transparent ? Color{0, 0, 0, 0} : view.background;
		const Camera* through = view.camera() || view.own_world ? view.camera() : camera;
		draw_pass(tree, view.own_world ? static_cast<Node&>(view) : tree.root(), &view, through, view.sees, pass);
	}
	std::ranges::reverse(_renderer._passes);
}

void TreeWalk::draw_pass(Tree& tree, Node& top, View* view, const Camera* camera, std::uint32_t sees, Pass pass) {
	_view = {{}, pass.size};
	_sees = sees;
	_camera = camera;
	_only_world = view && !view->own_world;
	_found.clear();
	_order.clear();

	Above above;
	if (camera) above.base = camera->to_view(pass.size);
	// Settles the whole world at once, so the distances between nodes stay as they are.
	above.base.origin = settled(above.base.origin, pass.scale);
	above.transform = _world = above.base;
	above.clip = _view;
	visit_children(top, above);

	pass.first_batch = _renderer._batches.begin_picture(_view);
	_canvas._window_scale = pass.scale;
	draw_found(!view);
	// Works because draw_found() adds its batches between the two readings.
	pass.batch_count = std::uint32_t(_renderer._batches.batches().size()) - pass.first_batch;
	_renderer._passes.push_back(pass);
}

void TreeWalk::visit_children(Node& node, const Above& above) {
	for (Node* child : node.children()) visit(*child, above);
}

void TreeWalk::visit(Node& node, const Above& above) {
	switch (node._kind) {
	// A plain node passes `above` on unchanged, so canvas nodes below it still inherit from the
	// canvas node above it.
	case Node::Kind::Plain: return visit_children(node, above);
	case Node::Kind::Layer: return visit_layer(static_cast<Layer&>(node), above);
	case Node::Kind::Canvas: break;
	}
	auto& canvas = static_cast<CanvasNode&>(node);
	if (canvas._is_parallax)
		visit_parallax(static_cast<Parallax&>(canvas), above);
	else
		visit_canvas(canvas, above);
}

void TreeWalk::visit_layer(Layer& layer, const Above& above) {
	if (!layer.visible()) return;
	if (auto view = dynamic_cast<View*>(&layer)) {
		// A view is drawn into its own texture, once per frame, even if several pictures show it.
		if (std::ranges::find(_views, view) == _views.end()) _views.push_back(view);
		// The nodes inside are reached only by a pass that starts at the view itself, which needs
		// `own_world`.
		return;
	}
	bool in_world = layer.layer == Layer::World;
	if (_only_world && !in_world) return;
	// Starts afresh: tint, material and z of the nodes above do not reach into a layer.
	Above below;
	below.base = in_world ? _world : layer.to_screen();
	below.transform = below.base;
	below.clip = _view;
	below.layer = layer.layer;
	visit_children(layer, below);
}

void TreeWalk::visit_canvas(CanvasNode& node, const Above& above) {
	if (!node.visible()) return;
	Above below;
	below.base = above.base;
	below.transform = (node.free_standing() ? above.base : above.transform) * node.drawn_transform();
	below.carried = above.carried || node._is_interpolated;
	// Only the topmost interpolated node is put on whole pixels, and only at rest, since in motion
	// it would advance in jerks. What it carries keeps its exact distance to it.
	if (node._is_interpolated && !above.carried && !static_cast<Node2D&>(node).moving())
		below.transform.origin = above.base.origin + on_pixel(below.transform.origin - above.base.origin, _scale);
	below.tint = above.tint * node.tint;
	below.material = node.material ? node.material.get() : node.inherit_material ? above.material : nullptr;
	below.layer = above.layer;
	// The limits also keep z within the 16 bits that the sort key has for it.
	below.z = std::clamp(node.z_relative ? above.z + node.z : node.z, -4096, 4096);
	below.clip = above.clip;

	auto area = node.drawn_area();
	double margin = below.material && below.material->shader ? below.material->shader->margin * 2 : 0;
	bool seen = !area || below.transform.bounds(area->grown(margin)).intersects(above.clip);
	auto add = [&](bool over) {
		// Layer, z and place in `_found`, from the highest bits to the lowest. Adding 32768 makes
		// negative values sort before positive ones: z -1 becomes 32767 and z 0 becomes 32768.
		// Nodes with equal layer and z keep the order of the walk, because their places differ.
		auto key = std::uint64_t(below.layer + 32768) << 48 | std::uint64_t(below.z + 32768) << 32 | _found.size();
		_order.push_back(key);
		_found.push_back({&node, below.transform, below.tint * node.self_tint, above.clip, below.material, over});
	};
	seen = seen && (node.visibility_bits & _sees) && below.tint.a > 0;
	if (seen) add(false);
	// Children are visited even if the node itself is not seen, since they may lie elsewhere or
	// show other visibility bits.
	if (!node.children().empty()) {
		if (auto clip = node.children_clip()) below.clip = above.clip.intersection(below.transform.bounds(*clip));
		if (!below.clip.empty()) visit_children(node, below);
	}
	// Added after the children, so with equal layer and z it is drawn on top of them.
	if (seen && node._draws_over) add(true);
}

void TreeWalk::visit_parallax(Parallax& parallax, const Above& above) {
	if (!parallax.visible()) return;
	// Undo a part of the camera's motion, so that the layer moves only `scroll` times as far as the world.
	Vec2 way = _camera ? _camera->drawn_position() + _camera->shake : Vec2{};
	Above shifted = above;
	// With a scroll of 0.25 and the camera at 100, the shift is 75: the world moves by -100, the
	// layer by only -25.
	Vec2 shift = above.transform.basis(way * (Vec2{1, 1} - parallax.scroll));
	shifted.transform.origin += settled(shift, _scale);
	Vec2 step = parallax.repeat_size;
	if (step.x <= 0 && step.y <= 0) return visit_canvas(parallax, shifted);

	Transform own = shifted.transform * parallax.drawn_transform();
	// The visible area in the parallax node's own coordinates, where the copies lie at multiples
	// of `step`.
	Rect seen = own.inverse().bounds(_view);
	auto range = [&](double size, double from, double until) {
		if (size <= 0) return std::pair{0, 0};
		// With size 100 and a view from -30 to 250, the copies -1 to 2 are needed. If
		// `repeat_count` is 2, the surplus of 2 is cut evenly from both ends and copies 0 and 1
		// remain.
		int first = int(std::floor(from / size)), last = int(std::ceil(until / size)) - 1;
		if (int surplus = last - first + 1 - parallax.repeat_count; surplus > 0) {
			first += surplus / 2;
			last = first + std::max(parallax.repeat_count, 1) - 1;
		}
		return std::pair{first, last};
	};
	auto [left, right] = range(step.x, seen.position.x, seen.end().x);
	auto [top, bottom] = range(step.y, seen.position.y, seen.end().y);
	for (int y = top; y <= bottom; y++)
		for (int x = left; x <= right; x++) {
			Above copy = shifted;
			copy.transform.origin += own.basis(Vec2{double(x), double(y)} * step);
			visit_canvas(parallax, copy);
		}
}

void TreeWalk::draw_found(bool keep) {
	if (!std::ranges::is_sorted(_order)) std::ranges::sort(_order);
	Batches& batches = _renderer._batches;
	for (std::uint64_t key : _order) {
		// The cast keeps the low 32 bits of the key, which are the index.
		const Found& found = _found[std::uint32_t(key)];
		_canvas._transform = found.transform;
		_canvas._tint = found.tint;
		_canvas._clip = found.clip;
		_canvas._material = found.material;
		batches.forget_touched();
		if (found.over)
			found.node->draw_over(_canvas);
		else
			found.node->draw(_canvas);
		// Tells whether this one call has drawn anything; forget_touched() must come before each
		// call for that. Nodes that drew nothing are not counted.
		auto touched = batches.touched();
		if (!touched) continue;
		_objects++;
		if (keep)
			_renderer._drawn.push_back({*found.node, *touched, int(key >> 48) - 32768, int(key >> 32 & 65535) - 32768});
	}
}
