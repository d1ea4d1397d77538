/*
 * Empties SDL's event queue and turns it into input events for the tree. hand_over() first brings
 * text input in line with the focused control, then sends each event through translate(). Mouse
 * and touch events pass through pointer_event(), which compares them with the pointer's last place
 * and time and then stores the new ones, so it must see each event once and in order. The pointers
 * and pressed buttons last from one call to the next.
 */
#include "engine/draw/window_events.h"
#include "engine/draw/gl_renderer.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/input_event.h"
#include "engine/ui/keys.h"
#include "engine/ui/layout.h"
#include <SDL2/SDL.h>

using Kind = InputEvent::Kind;

// Left, right, middle, and whatever else a mouse has.
static int button_index(int button) {
	// SDL counts left 1, middle 2, right 3; here left is 0, right 1 and middle 2. Further buttons
	// move down by one, so 4 becomes 3.
	if (button == SDL_BUTTON_RIGHT) return 1;
	return button == SDL_BUTTON_MIDDLE ? 2 : button - 1;
}

void WindowEvents::hand_over(Tree& tree, const GlRenderer& screen) {
	follow_writing(tree);
	SDL_Event event;
	while (SDL_PollEvent(&event)) {
		bool focus = event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
		if (event.type == SDL_QUIT) tree.request_quit();
		else if (focus || event.type == SDL_APP_DIDENTERFOREGROUND) tree.focus_regained();
		else if (auto input = translate(event, screen)) tree.push_input(std::move(input));
		// Nobody tells of keys that are let go in another window.
		if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) tree.layout().keys().let_go();
		// The key event has already been pushed, so the tree gets the key first and the pasted
		// text after it. KMOD_GUI is the Command key on a Mac.
		bool command = event.type == SDL_KEYDOWN && event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI);
		if (_writing && command && event.key.keysym.sym == SDLK_v) paste(tree);
	}
}

// A phone shows its keyboard only while there is something to write in.
void WindowEvents::follow_writing(Tree& tree) {
	Control* control = tree.layout().focus();
	bool writing = control && control->writes();
	// SDL is called only when the state changes.
	if (writing == _writing) return;
	_writing = writing;
	writing ? SDL_StartTextInput() : SDL_StopTextInput();
}

void WindowEvents::paste(Tree& tree) {
	auto input = std::make_unique<InputEvent>();
	input->kind = Kind::Text;
	char* copied = SDL_GetClipboardText();
	input->text = copied;
	// SDL leaves the string to the caller, so it is freed once `text` has been set from it.
	SDL_free(copied);
	tree.push_input(std::move(input));
}

// Finds the pointer of a finger that is down, or gives it one. Indices are used again: if fingers
// 0 and 1 are down and 0 is lifted, the next touch gets 0. The reference holds only until a later
// call enlarges the vector.
WindowEvents::Pointer& WindowEvents::finger(std::int64_t id) {
	auto known =
	    std::ranges::find_if(_fingers, [&](const Pointer& pointer) { return pointer.down && pointer.finger == id; });
	if (known != _fingers.end()) return *known;
	// The lowest index that is free.
	auto free = std::ranges::find(_fingers, false, &Pointer::down);
	if (free == _fingers.end()) free = _fingers.insert(free, Pointer{});
	*free = {.finger = id, .index = int(free - _fingers.begin()), .touch = true};
	return *free;
}

std::unique_ptr<InputEvent> WindowEvents::pointer_event(Pointer& pointer, Vec2 place, std::uint32_t time,
                                                        const GlRenderer& screen) {
	auto event = std::make_unique<InputEvent>();
	// Time 0 marks a pointer without events, which has no motion yet. That is why at least 1 is
	// stored below.
	bool first = pointer.time == 0;
	Vec2 motion = first ? Vec2{} : place - pointer.place;
	// The unsigned difference stays right when the millisecond counter wraps around. The new speed
	// weighs seconds / 0.03: after 15 ms half, from 30 ms on fully. Events of the same millisecond
	// leave the velocity alone.
	double seconds = (time - pointer.time) / 1000.0;
	// Evened out over a few events, since each alone says little. After a rest it begins anew.
	if (first || seconds > 0.1) pointer.velocity = {};
	else if (seconds > 0) pointer.velocity = lerp(pointer.velocity, motion / seconds, std::min(seconds / 0.03, 1.0));
	pointer.place = place;
	pointer.time = std::max(time, 1u);

	// Motion and velocity are differences, so the shift that from_window() gives to places has to
	// be taken off again.
	Vec2 origin = screen.from_window({});
	event->touch = pointer.touch;
	event->finger = pointer.index;
	event->position = screen.from_window(place);
	event->motion = screen.from_window(motion) - origin;
	event->velocity = screen.from_window(pointer.velocity) - origin;
	event->window_position = place;
	event->window_motion = motion;
	event->window_velocity = pointer.velocity;
	// A finger that is down counts as button 0, the left one.
	event->buttons = pointer.touch ? pointer.down : _buttons;
	return event;
}

std::unique_ptr<InputEvent> WindowEvents::translate(const SDL_Event& event, const GlRenderer& screen) {
	switch (event.type) {
	case SDL_MOUSEMOTION: {
		// A touch comes as one; the mouse that some systems make of it is left out.
		if (event.motion.which == SDL_TOUCH_MOUSEID) return nullptr;
		return pointer_event(_mouse, {double(event.motion.x), double(event.motion.y)}, event.motion.timestamp, screen);
	}
	case SDL_MOUSEBUTTONDOWN:
	case SDL_MOUSEBUTTONUP: {
		if (event.button.which == SDL_TOUCH_MOUSEID) return nullptr;
		bool down = event.type == SDL_MOUSEBUTTONDOWN;
		int button = button_index(event.button.button);
		// Changed before the event is made, so a press already contains its own button and a
		// release no longer does. With left held, pressing right gives 3; letting go of left then
		// gives 2.
		_buttons = down ? _buttons | 1u << button : _buttons & ~(1u << button);
		auto input =
		    pointer_event(_mouse, {double(event.button.x), double(event.button.y)}, event.button.timestamp, screen);
		input->kind = down ? Kind::Press : Kind::Release;
		input->button = button;
		return input;
	}
	case SDL_MOUSEWHEEL: {
		// Uses the last known place of the mouse, so the motion is zero.
		auto input = pointer_event(_mouse, _mouse.place, event.wheel.timestamp, screen);
		input->kind = Kind::Wheel;
		input->wheel = Vec2{event.wheel.preciseX, event.wheel.preciseY} *
		               (event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1);
		return input;
	}
	case SDL_FINGERDOWN:
	case SDL_FINGERMOTION:
	case SDL_FINGERUP: {
		int width = 0, height = 0;
		SDL_GetWindowSize(screen.window(), &width, &height);
		Pointer& pointer = finger(event.tfinger.fingerId);
		// Must come before pointer_event(), which reads it for the buttons. On release it also
		// frees the index for the next touch.
		pointer.down = event.type != SDL_FINGERUP;
		// SDL gives touches as fractions of the window: 0.5 in a window 800 wide is 400.
		Vec2 place{double(event.tfinger.x) * width, double(event.tfinger.y) * height};
		auto input = pointer_event(pointer, place, event.tfinger.timestamp, screen);
		input->kind = event.type == SDL_FINGERDOWN ? Kind::Press : pointer.down ? Kind::Move : Kind::Release;
		return input;
	}
	case SDL_KEYDOWN:
	case SDL_KEYUP: {
		auto input = std::make_unique<InputEvent>();
		input->kind = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp;
		// The name comes from the key's symbol, so it follows the keyboard layout and not the
		// key's position.
		input->key = Id(std::string_view(SDL_GetKeyName(event.key.keysym.sym)));
		input->repeat = event.key.repeat;
		return input;
	}
	case SDL_TEXTINPUT: {
		auto input = std::make_unique<InputEvent>();
		input->kind = Kind::Text;
		input->text = event.text.text;
		return input;
	}
	default: return nullptr;
	}
}
