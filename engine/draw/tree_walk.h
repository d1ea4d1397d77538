#pragma once
#include "engine/draw/canvas.h"
#include "engine/draw/renderer.h"

class Camera;
class Layer;
class Node;
class Parallax;
class View;

// Draws a tree: for each picture of a frame (the window's and those of views), finds the visible nodes, sorts them and
// calls their draw().
class TreeWalk {
public:
	explicit TreeWalk(Renderer& renderer) : _renderer(renderer), _canvas(renderer._batches) {}
	void draw(Tree& tree);
	int drawn_objects() const { return _objects; }

private:
	// What nodes inherit from those above them.
	struct Above {
		// Both lead to the view: `transform` from the coordinates of the node above, `base` from those of the layer or
		// the world that contains the node.
		Transform transform, base;
		Color tint;
		Rect clip;
		const Material* material = nullptr;
		int layer = 0, z = 0;
		bool carried = false; // below an interpolated node (see Node2D::interpolated)
	};
	struct Found {
		CanvasNode* node;
		Transform transform;
		Color tint;
		Rect clip;
		const Material* material;
		bool over; // whether to call the node's draw_over() instead of its draw()
	};

	void draw_pass(Tree& tree, Node& top, View* view, const Camera* camera, std::uint32_t sees, Pass pass);
	void visit(Node& node, const Above& above);
	void visit_children(Node& node, const Above& above);
	void visit_layer(Layer& layer, const Above& above);
	void visit_canvas(CanvasNode& node, const Above& above);
	void visit_parallax(Parallax& parallax, const Above& above);
	void draw_found(bool keep);
	// Moves a place towards the nearest whole pixel: all the way if the camera's `on_pixels` is 1, not at all if it is
	// 0.
	Vec2 settled(Vec2 place, double scale) const;

	Renderer& _renderer;
	Canvas _canvas;
	Rect _view; // the view of the current picture, in design pixels
	std::uint32_t _sees = 0;
	const Camera* _camera = nullptr;
	Transform _world; // from the world to the picture
	double _scale = 1;
	bool _only_world = false;
	int _objects = 0;
	std::vector<View*> _views;
	std::vector<Found> _found;
	std::vector<std::uint64_t> _order; // layer, z and place in _found
};
