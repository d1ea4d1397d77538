#pragma once
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

class View;

// Looks at the world: its place is in the middle of the picture. Each view has one current camera, and so has the
// window; the first one in a tree becomes it by itself.
class Camera : public Node2D, public WorldView {
public:
	Vec2 zoom{1, 1};
	// Shakes the picture; what counts as visible stays where it is.
	Vec2 shake;
	// At 1 the world lies on whole pixels of the window, as it should while the camera stands. One that moves goes down
	// to 0: then all lies exactly where it is, and neither trembles against the rest nor against who keeps up with the
	// camera.
	double on_pixels = 1;
	// Nodes with one of these visibility bits.
	std::uint32_t sees = 0xfffff;

	bool current() const;
	void set_current(bool on);
	// The part of the world in the picture.
	Rect visible_area() const;
	// From the world to the picture.
	Transform to_view(Vec2 view_size, bool shaken = true) const;
	Transform world_to_screen() const override;
	// The one that shows the world in the window; null where the world lies there as it is.
	static Camera* of(const Tree& tree);

	void engine_enter() override;
	void engine_exit() override;
	FIELDS(Camera, Node2D, zoom, shake, on_pixels, sees)

private:
	// Where the current camera of its picture is noted; null outside of a tree.
	Ref<WorldView>* place() const;
	Vec2 picture_size() const;
	bool _wants_current = false;
};

// Everything below it moves by a share of the camera's way: 0 stands still on the screen, 1 goes with the world,
// above 1 is nearer than the world. It may repeat, and then covers the view wherever the camera is.
class Parallax : public Node2D {
public:
	Parallax() { _is_parallax = true; }
	Vec2 scroll{1, 1};
	Vec2 repeat_size;     // 0: not repeated in this direction
	int repeat_count = 3; // at most this many, around the middle of the view

	FIELDS(Parallax, Node2D, scroll, repeat_size, repeat_count)
};
