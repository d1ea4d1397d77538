#pragma once
#include "engine/tree/canvas_node.h"

class InputEvent;

// One width for each side. Data may also give [left, top, right, bottom], or one number for all four.
struct Sides {
	double left = 0, top = 0, right = 0, bottom = 0;

	constexpr Sides() = default;
	constexpr Sides(double all) : Sides(all, all, all, all) {}
	constexpr Sides(double l, double t, double r, double b) : left(l), top(t), right(r), bottom(b) {}
	constexpr Vec2 start() const { return {left, top}; }
	constexpr Vec2 sum() const { return {left + right, top + bottom}; }
	Rect inside(const Rect& of) const {
		Vec2 size = of.size - sum();
		return {of.position + start(), {std::max(size.x, 0.0), std::max(size.y, 0.0)}};
	}
	STRUCT_FIELDS(Sides, left, top, right, bottom)
};

// The greater width and the greater height of two sizes.
constexpr Vec2 larger(Vec2 a, Vec2 b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

// The point or edge of its parent to which a control is fixed. Names with Wide or Tall: the control is stretched along
// an edge or across the middle. Auto: the upper left corner, but in a panel or margin box the whole room inside the
// margins.
enum class Anchor : std::uint8_t {
	Auto,
	TopLeft,
	Top,
	TopRight,
	Left,
	Center,
	Right,
	BottomLeft,
	Bottom,
	BottomRight,
	TopWide,
	MiddleWide,
	BottomWide,
	LeftTall,
	CenterTall,
	RightTall,
	Full,
	Custom
};
ENUM_NAMES(Anchor, Auto, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, TopWide,
           MiddleWide, BottomWide, LeftTall, CenterTall, RightTall, Full, Custom)

// Where a control is placed in the room that a container gives it. Auto: in the middle if the control has a size of its
// own, else it fills the room.
enum class Fit : std::uint8_t { Auto, Fill, Begin, Middle, End };
ENUM_NAMES(Fit, Auto, Fill, Begin, Middle, End)

// Which pointer events a control gets. Stop: all, and the controls beneath it get none. Pass: all, and those that it
// does not handle are passed to the next control beneath. Ignore: none; only its children get events.
enum class PointerMode : std::uint8_t { Stop, Pass, Ignore };
ENUM_NAMES(PointerMode, Stop, Pass, Ignore)

// Base class of everything in an interface: a rectangle that is placed inside the rectangle of its parent control.
// Without a parent control, the control is placed in the whole view if it is below a layer, or at a single point if it
// is below a node of the world. Changed rectangles are updated once a frame, or earlier when they are read.
class Control : public CanvasNode {
public:
	Signal<> resized;
	Signal<InputEvent&> pointed; // emitted for each pointer event of this control, before pointer() is called
	Signal<> mouse_entered, mouse_left;

	// --- Place, in the parent's coordinates and without rotation and scale
	Rect rect() const;
	Vec2 position() const { return rect().position; }
	Vec2 size() const { return rect().size; }
	void set_position(Vec2 position);
	void set_size(Vec2 size); // the anchor does not change
	void set_rect(const Rect& rect);
	// The box around the control on the screen, in design pixels.
	Rect screen_rect() const;

	// Position and size relative to the anchor. If the anchor is a point, the control's own point of the same name lies
	// there: a control at the right edge grows to the left. If the anchor stretches the control, the size is added to
	// the stretched length: [8, 8, -16, -16] keeps 8 free at all sides.
	const Rect& place() const { return _place; }
	void set_place(const Rect& place);
	Anchor anchor() const { return _anchor; }
	void set_anchor(Anchor anchor);
	// The anchor as shares of the parent's size, from 0 to 1 for each side.
	const Sides& anchors() const { return _anchors; }
	void set_anchors(const Sides& shares);

	// The control is never smaller than this, whatever size was set.
	Vec2 minimum() const { return _minimum; }
	void set_minimum(Vec2 size);
	// The smallest possible size: minimum(), or more if the content needs it.
	Vec2 least_size() const;

	// --- Size and place in a container
	// The control's share of the free room in its container; 0: it does not grow.
	Vec2 grow() const { return _grow; }
	void set_grow(Vec2 shares);
	Fit fit_x() const { return _fit_x; }
	Fit fit_y() const { return _fit_y; }
	void set_fit_x(Fit fit);
	void set_fit_y(Fit fit);
	// The least room that the control needs in a container.
	Vec2 wanted_size() const;

	// --- Look
	double rotation() const { return _rotation; }
	void set_rotation(double radians);
	Vec2 scale() const { return _scale; }
	void set_scale(Vec2 scale);
	// The centre of rotation and scale, as shares of the control's size.
	Vec2 pivot() const { return _pivot; }
	void set_pivot(Vec2 shares);
	// Moves the control away from its place without changing the layout. For controls that slide in and out.
	Vec2 shift() const { return _shift; }
	void set_shift(Vec2 shift);
	bool clips = false; // children are not drawn beyond the control's edges

	// --- Pointer
	PointerMode pointer_mode = PointerMode::Ignore;
	// The control also reacts to presses up to this far beside its edges, unless another control is nearer.
	virtual double reach() const { return 0; }
	// Whether a drag that begins here is for the control itself, such as a slider, and must not scroll the list around
	// it.
	virtual bool keeps_drags() const { return false; }
	virtual void pointer(InputEvent& event) {}
	// Called when a gesture on this control was interrupted, for example by a pause or a change of the tree. No release
	// event follows.
	virtual void pointer_lost() {}

	// --- Hasty fingers: a player may still be tapping at something that was there before. So a control accepts a press
	// only after the control itself and everything around it have been visible for `press_after` seconds of the
	// player's time. Buttons use `usual_wait`. A panel that opens by itself sets a longer time, which then also applies
	// to everything in the panel.
	static constexpr double usual_wait = 0.25;
	double press_after = 0;
	// Call this when a press now has another effect than before. The control then ignores presses for a moment, as if
	// it had just appeared.
	void meaning_changed();
	bool takes_presses() const;
	bool is_new_since(double player_time) const;

	// --- Keys and typed text, which only the control with the focus gets
	virtual void key(InputEvent& event) {}
	virtual void focus_changed(bool has_it) {}
	virtual bool writes() const { return false; } // whether the control takes typed text
	bool has_focus() const;
	void take_focus();
	void give_up_focus();

	Transform local_transform() const override;
	void set_local_transform(const Transform& transform) override;
	std::optional<Rect> drawn_area() const override;
	std::optional<Rect> children_clip() const override;

	FIELDS(Control, CanvasNode, clips, pointer_mode, press_after)

protected:
	// --- For subclasses
	// Returns the smallest size that the content needs. Call needs_changed() whenever this size has changed.
	virtual Vec2 content_size() const { return {}; }
	// Returns `size`, but with a width of 0 if the control's width was set or is stretched, and the same for the
	// height. A content_size() that returns this result never makes such a control larger.
	Vec2 unless_given(Vec2 size) const {
		bool given_x = _anchors.left < _anchors.right || _place.size.x > 0;
		bool given_y = _anchors.top < _anchors.bottom || _place.size.y > 0;
		return {given_x ? 0 : size.x, given_y ? 0 : size.y};
	}
	// Places the children. Containers override this and call put() for each child control.
	virtual void arrange();
	// Called when the control's size has changed, before its children are placed.
	virtual void size_changed() {}
	// Whether the control is a container: its size depends on its children, or it places them in its own way and not by
	// their anchors.
	virtual bool arranges() const { return false; }

	void needs_changed();
	// Call this when the children must be placed again. It is done once, before the next drawing.
	void arrange_later();
	static void put(Control& child, const Rect& rect);
	// Places a child inside `room`, according to the child's `fit_x` and `fit_y`.
	static void put_fitted(Control& child, const Rect& room);
	// Places a child inside `room`, according to its anchors.
	static void put_anchored(Control& child, const Rect& room) { put(child, child.anchored(room)); }
	// The smallest size of the parent in which this child fits, if it is placed by its anchors.
	static Vec2 room_for(const Control& child);
	template <class Call> void each_shown(Call call) const {
		for (Node* node : children())
			if (auto control = object_cast<Control>(node); control && control->visible()) call(*control);
	}
	// The current size, without updating the layout first. Use this while controls are being placed.
	Vec2 given_size() const { return _rect.size; }

	void engine_enter() override;
	void engine_exit() override;
	void children_changed() override;
	void visible_changed() override;
	void set_local_position(Vec2 position) override;

private:
	friend class Layout;
	friend class Pointer;
	Control* above() const; // its parent control, or null
	void place_changed();
	// The room in which a control without a parent control is placed.
	Vec2 room_on_screen() const;
	Vec2 room() const;
	// Places the children, and also the controls below plain nodes.
	void renew();
	Rect anchored(const Rect& room) const;
	Vec2 shown_origin(Vec2 position) const;

	Rect _place;
	Rect _rect;
	Sides _anchors;
	Vec2 _minimum, _grow, _pivot{0.5, 0.5}, _scale{1, 1}, _shift;
	double _rotation = 0;
	mutable Vec2 _least;
	Anchor _anchor = Anchor::Auto;
	Fit _fit_x = Fit::Auto, _fit_y = Fit::Auto;
	mutable bool _least_stale = true;
	bool _stale = true;               // the control's children must be placed again
	bool _queued = false;             // the control is in the layout's queue
	bool _tells_size = false;         // the `resized` signal must still be emitted
	const Tree* _listed_in = nullptr; // the tree whose Pointer has this control in its list
};
