#pragma once
#include "engine/core/object.h"
#include "engine/draw/batches.h"

class CanvasNode;
class Tree;

// One picture of a frame: the window's or that of a view.
struct Pass {
	const Texture* target = nullptr; // null for the window
	Vec2 size;                       // design pixels
	double scale = 1;                // pixels of the target for each design pixel
	Color background{0, 0, 0, 0};
	std::uint32_t first_batch = 0, batch_count = 0;
};

// A record of a node that was drawn, with its place on the screen.
struct Drawn {
	Ref<CanvasNode> node;
	Rect area; // design pixels of the screen
	int layer = 0, z = 0;
};

// Draws a tree. This base finds out which nodes can be seen and in which order, and gathers their shapes in batches.
// Subclasses paint the batches.
class Renderer {
public:
	Renderer();
	virtual ~Renderer();
	virtual void draw(Tree& tree);
	// Shows the frame that was drawn.
	virtual void present() {}

	// The nodes drawn in the last frame, from the lowest to the topmost. Nodes drawn into views are not included.
	std::span<const Drawn> drawn() const { return _drawn; }
	std::span<const Pass> passes() const { return _passes; }
	const Batches& batches() const { return _batches; }
	// Window pixels for each design pixel.
	virtual double window_scale() const { return 1; }

protected:
	// Called at the start of draw(). A subclass may change the size of the tree's view here.
	virtual void begin(Tree& tree) {}
	virtual void paint(Tree& tree) {}

	Batches _batches;
	std::vector<Pass> _passes;

private:
	friend class TreeWalk;
	std::vector<Drawn> _drawn;
	std::unique_ptr<class TreeWalk> _walk;
};

// Collects the shapes of a frame like any other renderer, but paints nothing.
class NullRenderer : public Renderer {};
