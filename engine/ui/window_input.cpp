#include "engine/ui/window_input.h"
#include "engine/draw/gl_renderer.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/keys.h"
#include "engine/ui/layout.h"
#include <SDL.h>

namespace {
constexpr std::int64_t mouse = -1;
constexpr double velocity_memory = 30; // milliseconds

int button_of(std::uint8_t system_button) {
	return system_button == SDL_BUTTON_RIGHT    ? 1
	       : system_button == SDL_BUTTON_MIDDLE ? 2
	       : system_button == SDL_BUTTON_LEFT   ? 0
	                                            : system_button;
}
}

WindowInput::WindowInput(Tree& tree, GlRenderer& window) : _tree(tree), _window(window) {
	// Stop SDL from reporting each touch as a mouse event too.
	SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
	SDL_StopTextInput();
}

void WindowInput::poll() {
	follow_focus();
	for (SDL_Event event; SDL_PollEvent(&event);) take(event);
}

// Starts text input when a text field has the focus, and ends it when none has. Phones show and hide their keyboard
// with this.
void WindowInput::follow_focus() {
	Control* control = _tree.layout().focus();
	bool writes = control && control->writes();
	if (writes == _writing) return;
	_writing = writes;
	if (!writes) return SDL_StopTextInput();
	Rect box = control->screen_rect();
	Vec2 start = _window.to_window(box.position), end = _window.to_window(box.end());
	SDL_Rect place{int(start.x), int(start.y), int(end.x - start.x), int(end.y - start.y)};
	SDL_SetTextInputRect(&place);
	SDL_StartTextInput();
}

void WindowInput::take(const SDL_Event& event) {
	using Kind = InputEvent::Kind;
	auto touch = [&](Kind kind) {
		int width = 1, height = 1;
		SDL_GetWindowSize(_window.window(), &width, &height);
		auto& finger = event.tfinger;
		point(kind, finger.fingerId, {double(finger.x) * width, double(finger.y) * height}, finger.timestamp);
	};
	switch (event.type) {
	case SDL_QUIT: return _tree.request_quit();
	case SDL_APP_WILLENTERBACKGROUND: return hide();
	case SDL_APP_DIDENTERFOREGROUND: _tree.set_hidden(false); return _tree.focus_regained();
	case SDL_FINGERDOWN: return touch(Kind::Press);
	case SDL_FINGERMOTION: return touch(Kind::Move);
	case SDL_FINGERUP: return touch(Kind::Release);
	case SDL_MOUSEMOTION:
		if (event.motion.which == SDL_TOUCH_MOUSEID) return;
		return point(Kind::Move, mouse, {double(event.motion.x), double(event.motion.y)}, event.motion.timestamp);
	case SDL_MOUSEBUTTONDOWN:
	case SDL_MOUSEBUTTONUP: {
		auto& button = event.button;
		if (button.which == SDL_TOUCH_MOUSEID) return;
		bool down = event.type == SDL_MOUSEBUTTONDOWN;
		std::uint32_t bit = 1u << button_of(button.button);
		_buttons = down ? _buttons | bit : _buttons & ~bit;
		return point(down ? Kind::Press : Kind::Release, mouse, {double(button.x), double(button.y)}, button.timestamp,
		             button_of(button.button));
	}
	case SDL_MOUSEWHEEL: {
		int x = 0, y = 0;
		SDL_GetMouseState(&x, &y);
		auto turned = make(Kind::Wheel);
		turned->window_position = {double(x), double(y)};
		turned->position = _window.from_window(turned->window_position);
		double direction = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
		turned->wheel = Vec2{double(event.wheel.preciseX), double(event.wheel.preciseY)} * direction;
		return _tree.push_input(std::move(turned));
	}
	case SDL_KEYDOWN:
	case SDL_KEYUP: return press_key(event.key);
	case SDL_TEXTINPUT: return type(event.text.text);
	case SDL_WINDOWEVENT: return change_window(event.window.event);
	default: return;
	}
}

void WindowInput::change_window(int change) {
	switch (change) {
	case SDL_WINDOWEVENT_MINIMIZED:
	case SDL_WINDOWEVENT_HIDDEN: return hide();
	case SDL_WINDOWEVENT_SHOWN:
	case SDL_WINDOWEVENT_RESTORED:
	case SDL_WINDOWEVENT_MAXIMIZED: return _tree.set_hidden(false);
	case SDL_WINDOWEVENT_FOCUS_GAINED: return _tree.focus_regained();
	case SDL_WINDOWEVENT_FOCUS_LOST: return _tree.layout().keys().let_go();
	default: return;
	}
}

// The system may not report what is lifted while the game is hidden, so all gestures end here.
void WindowInput::hide() {
	const bool mouse_held = std::exchange(_buttons, 0);
	for (auto& known : std::vector(_pointers)) // a copy, since point() removes fingers from the list
		if (known.system_id != mouse || mouse_held)
			point(InputEvent::Kind::Release, known.system_id, known.place, known.time, 0, true);
	_tree.set_hidden(true);
}

std::unique_ptr<InputEvent> WindowInput::make(InputEvent::Kind kind) const {
	auto event = std::make_unique<InputEvent>();
	event->kind = kind;
	event->buttons = _buttons;
	return event;
}

// --- Touch and mouse

// Returns the record of a finger or of the mouse, and creates it if necessary. Fingers are numbered from 0; a new
// finger gets the lowest free number.
WindowInput::Pointer& WindowInput::pointer(std::int64_t system_id, Vec2 place, std::uint32_t time) {
	auto found = std::ranges::find(_pointers, system_id, &Pointer::system_id);
	if (found != _pointers.end()) return *found;
	int finger = 0;
	while (system_id != mouse &&
	       std::ranges::any_of(_pointers, [&](auto& it) { return it.system_id != mouse && it.finger == finger; }))
		finger++;
	return _pointers.emplace_back(Pointer{system_id, finger, place, {}, time});
}

void WindowInput::point(InputEvent::Kind kind, std::int64_t system_id, Vec2 place, std::uint32_t time, int button,
                        bool lost) {
	Pointer& known = pointer(system_id, place, time);
	auto event = make(kind);
	event->touch = system_id != mouse;
	if (event->touch) event->buttons = kind != InputEvent::Kind::Release;
	event->finger = known.finger;
	event->button = button;
	if (lost) event->handle(); // so that nothing comes of the gesture
	event->window_position = place;
	event->window_motion = place - known.place;
	if (kind == InputEvent::Kind::Move) {
		double passed = std::max(double(time - known.time), 1.0);
		known.velocity =
		    lerp(known.velocity, event->window_motion * (1000 / passed), 1 - std::exp(-passed / velocity_memory));
	}
	event->window_velocity = known.velocity;
	Vec2 origin = _window.from_window({});
	event->position = _window.from_window(place);
	event->motion = _window.from_window(event->window_motion) - origin;
	event->velocity = _window.from_window(event->window_velocity) - origin;
	known.place = place;
	known.time = time;
	if (event->touch && kind == InputEvent::Kind::Release)
		std::erase_if(_pointers, [&](auto& it) { return it.system_id == system_id; });
	_tree.push_input(std::move(event));
}

// --- Keys

void WindowInput::press_key(const SDL_KeyboardEvent& key) {
	auto event = make(key.type == SDL_KEYDOWN ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp);
	event->key = Id(std::string_view(SDL_GetKeyName(key.keysym.sym)));
	event->repeat = key.repeat;
	_tree.push_input(std::move(event));
	if (!_writing || key.type != SDL_KEYDOWN || !(key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) || key.keysym.sym != SDLK_v)
		return;
	char* copied = SDL_GetClipboardText();
	type(copied);
	SDL_free(copied);
}

void WindowInput::type(std::string text) {
	auto event = make(InputEvent::Kind::Text);
	event->text = std::move(text);
	_tree.push_input(std::move(event));
}
