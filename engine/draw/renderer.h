#pragma once
#include "engine/core/object.h"
#include "engine/draw/batches.h"

class CanvasNode;
class Tree;

// One picture of a frame: the window's, or that of a view.
struct Pass {
	const Texture* target = nullptr; // null for the window
	Vec2 size;                       // design pixels
	double scale = 1;                // pixels for each of them
	Color background{0, 0, 0, 0};
	std::uint32_t first_batch = 0, batch_count = 0;
};

// A node that was drawn, where and how.
struct Drawn {
	Ref<CanvasNode> node;
	Rect area; // design pixels of the screen
	int layer = 0, z = 0;
};

// Draws a tree. What is common to all renderers happens here: finding what can be seen, in which order, and gathering
// it in batches.
class Renderer {
public:
	Renderer();
	virtual ~Renderer();
	virtual void draw(Tree& tree);
	// Shows the frame that was drawn.
	virtual void present() {}

	// Of the last frame, the window's picture only, lowest first.
	std::span<const Drawn> drawn() const { return _drawn; }
	std::span<const Pass> passes() const { return _passes; }
	const Batches& batches() const { return _batches; }
	// Window pixels for each design pixel.
	virtual double window_scale() const { return 1; }

protected:
	// Before the tree is looked at; the renderer may change the view's size.
	virtual void begin(Tree& tree) {}
	virtual void paint(Tree& tree) {}

	Batches _batches;
	std::vector<Pass> _passes;

private:
	friend class TreeWalk;
	std::vector<Drawn> _drawn;
	std::unique_ptr<class TreeWalk> _walk;
};

// Goes through everything, keeps counts and rectangles, and draws nothing.
class NullRenderer : public Renderer {};
