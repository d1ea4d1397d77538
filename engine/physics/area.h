#pragma once
#include "engine/physics/body.h"

// A region that notices which bodies and areas are in it, or can be noticed by others, or both. It looks at the begin
// of each fixed step. Each entering is signalled once and followed by exactly one leaving signal. This also holds when
// a shape is switched, grows or is moved by an animation, and when one of the two leaves the tree.
class Area : public Collider {
public:
	Signal<Body&> body_entered, body_left;
	Signal<Area&> area_entered, area_left;

	// Whether it looks for others. Switched on again, it signals anew who is inside.
	bool watches() const { return _watches; }
	void set_watches(bool on);
	void set_watches_later(bool on);
	bool can_be_seen() const { return _can_be_seen; }
	void set_can_be_seen(bool on);
	void set_can_be_seen_later(bool on);

	// The bodies and areas that were inside at the begin of this step. Some of them may be gone since.
	std::span<const Ref<Body>> bodies() const;
	std::span<const Ref<Area>> areas() const;
	bool sees(const Collider& other) const;

	FIELDS(Area, Collider)

protected:
	void engine_enter() override;
	void engine_exit() override;

private:
	friend class Physics;
	struct Seen {
		Collider* who;
		bool told;
	};
	bool is_area() const final { return true; }
	bool can_be_found() const final { return _can_be_seen; }
	// Finds out who is inside now. Answers whether there are signals to emit.
	bool look_around(bool something_changed);
	void take_over(std::span<Collider* const> found);
	void tell_news();
	void tell(Collider& other, bool entered);
	// Notes everybody inside as having left. The lists behind bodies() and areas() are renewed only in the next step,
	// since somebody may be reading them.
	void end_lists();
	// Removes a collider that leaves the tree. Answers whether its leaving must still be signalled.
	bool forget(Collider& other);

	std::vector<Seen> _seen;      // sorted by Collider::_number
	std::vector<Collider*> _left; // have left, but this is not signalled yet
	std::vector<Ref<Body>> _bodies;
	std::vector<Ref<Area>> _areas;
	bool _watches = true, _can_be_seen = true;
	bool _must_look = true; // it is new, or has missed changes in a pause
};
