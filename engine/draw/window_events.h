#pragma once
#include "engine/core/math.h"

class GlRenderer;
class InputEvent;
class Tree;
union SDL_Event;

// Hands a tree what happens to its window: mouse, touch, keys, typed text, focus, and the wish to close it. Called
// before each frame.
class WindowEvents {
public:
	void hand_over(Tree& tree, const GlRenderer& screen);

private:
	// The mouse, or one finger.
	struct Pointer {
		std::int64_t finger = 0;  // as the system calls it
		int index = 0;
		bool touch = false, down = false;
		Vec2 place, velocity;	  // window pixels
		std::uint32_t time = 0;	  // of the last event, in ms
	};
	std::unique_ptr<InputEvent> pointer_event(Pointer& pointer, Vec2 place, std::uint32_t time,
	                                          const GlRenderer& screen);
	std::unique_ptr<InputEvent> translate(const SDL_Event& event, const GlRenderer& screen);
	Pointer& finger(std::int64_t id);
	void follow_writing(Tree& tree);
	static void paste(Tree& tree);

	Pointer _mouse;
	std::vector<Pointer> _fingers;
	std::uint32_t _buttons = 0;
	bool _writing = true;  // as the system begins
};
