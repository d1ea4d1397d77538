#pragma once
#include "engine/core/math.h"

class Tree;

// Draws a tree. The null renderer goes through everything, keeps counts and rectangles, and draws nothing.
class Renderer {
public:
	virtual ~Renderer() = default;
	virtual void draw(Tree& tree) = 0;
};

class NullRenderer : public Renderer {
public:
	void draw(Tree& tree) override;
};
