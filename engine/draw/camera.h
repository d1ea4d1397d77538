#pragma once
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

class View;

// Looks at the world; its place is in the middle of the picture. The window and each view have one current camera. The
// first one that enters the tree becomes current by itself.
class Camera : public Node2D, public WorldView {
public:
	Vec2 zoom{1, 1};
	// Moves the picture, in world pixels. visible_area() ignores it.
	Vec2 shake;
	// How far the world's place is rounded to whole pixels of the window, from 0 to 1. Use 1 while the camera stands,
	// for a sharp picture. Use 0 while it moves fast, or layers and nodes that follow the camera would tremble.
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
	// The window's current camera. Null without one: then world coordinates are design pixels of the screen.
	static Camera* of(const Tree& tree);

	void engine_enter() override;
	void engine_exit() override;
	FIELDS(Camera, Node2D, zoom, shake, on_pixels, sees)

private:
	// The place where the window or view notes its current camera; null outside of a tree.
	Ref<WorldView>* place() const;
	Vec2 picture_size() const;
	bool _wants_current = false;
};

// When the camera moves, what is below this node moves on the screen by `scroll` times as much as the world: 0 stands
// still, 1 goes with the world, above 1 looks nearer. With `repeat_size` it is drawn again and again, so that it covers
// the view wherever the camera is.
class Parallax : public Node2D {
public:
	Parallax() { _is_parallax = true; }
	Vec2 scroll{1, 1};
	Vec2 repeat_size;     // 0: not repeated in this direction
	int repeat_count = 3; // at most this many in each direction, around the middle of the view

	FIELDS(Parallax, Node2D, scroll, repeat_size, repeat_count)
};
