#pragma once
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

class View;

// Chooses the part of the world that is shown: the camera's position is the middle of the picture. The window and each
// view have one current camera. The first camera that enters the tree becomes current automatically.
class Camera : public Node2D, public WorldView {
public:
	Vec2 zoom{1, 1};
	// An additional shift of the picture, in world pixels. visible_area() ignores it.
	Vec2 shake;
	// How strongly the world is aligned to whole window pixels, from 0 to 1. Use 1 while the camera stands still, for a
	// sharp picture. Use 0 while the camera moves fast, or nodes that follow it would tremble.
	double on_pixels = 1;
	// Only nodes with at least one of these visibility bits are drawn.
	std::uint32_t sees = 0xfffff;

	bool current() const;
	void set_current(bool on);
	// The part of the world that the picture shows, without `shake`.
	Rect visible_area() const;
	// From world coordinates to design pixels of the picture.
	Transform to_view(Vec2 view_size, bool shaken = true) const;
	Transform world_to_screen() const override;
	// The window's current camera. Null if there is none; world coordinates are then design pixels of the screen.
	static Camera* of(const Tree& tree);

	void engine_enter() override;
	void engine_exit() override;
	FIELDS(Camera, Node2D, zoom, shake, on_pixels, sees)

private:
	// Where the window or view of this camera stores its current camera; null outside of a tree.
	Ref<WorldView>* place() const;
	Vec2 picture_size() const;
	bool _wants_current = false;
};

// A layer of scenery, which consists of this node's children. When the camera moves, the layer moves on the screen
// `scroll` times as far as the world does. With 0 it stands still, with 1 it moves with the world, and with a greater
// value it looks nearer. With `repeat_size`, the layer is drawn repeatedly, so that it covers the view wherever the
// camera is.
class Parallax : public Node2D {
public:
	Parallax() { _is_parallax = true; }
	Vec2 scroll{1, 1};
	Vec2 repeat_size;     // 0: not repeated in this direction
	int repeat_count = 3; // at most this many copies in each direction, around the middle of the view

	FIELDS(Parallax, Node2D, scroll, repeat_size, repeat_count)
};
