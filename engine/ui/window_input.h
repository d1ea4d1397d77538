#pragma once
#include "engine/ui/input_event.h"

class GlRenderer;
class Tree;
union SDL_Event;

// Turns events of the game's window into events of the tree: touches, mouse, wheel, keys, typed text.
class WindowInput {
public:
	WindowInput(Tree& tree, GlRenderer& window);
	// Call this before each frame. Passes on all events since the last call.
	void poll();
	void take(const SDL_Event& event);

private:
	struct Pointer {
		std::int64_t system_id;
		int finger;
		Vec2 place, velocity; // window pixels
		std::uint32_t time;   // milliseconds
	};
	void point(InputEvent::Kind kind, std::int64_t system_id, Vec2 place, std::uint32_t time, int button = 0,
	           bool lost = false);
	Pointer& pointer(std::int64_t system_id, Vec2 place, std::uint32_t time);
	void change_window(int change); // `change` is one of SDL_WINDOWEVENT_…
	void hide();
	void press_key(const struct SDL_KeyboardEvent& key);
	void type(std::string text);
	void follow_focus();
	std::unique_ptr<InputEvent> make(InputEvent::Kind kind) const;

	Tree& _tree;
	GlRenderer& _window;
	std::vector<Pointer> _pointers;
	std::uint32_t _buttons = 0;
	bool _writing = false;
};
