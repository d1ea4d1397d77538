#pragma once
#include "engine/physics/body.h"

// A region that detects bodies and other areas inside it, or can be detected by other areas, or both. The search runs
// at the beginning of each fixed step. Each thing that comes in causes one entering signal, and later exactly one
// leaving signal. The cause does not matter: things can also come in or leave because a shape changes, or because a
// node enters or leaves the tree.
class Area : public Collider {
public:
	Signal<Body&> body_entered, body_left;
	Signal<Area&> area_entered, area_left;

	// Whether the area detects others. When this is switched on again, everything inside is signalled as entering
	// again.
	bool watches() const { return _watches; }
	void set_watches(bool on);
	void set_watches_later(bool on);
	bool can_be_seen() const { return _can_be_seen; }
	void set_can_be_seen(bool on);
	void set_can_be_seen_later(bool on);

	// The bodies and areas that were inside at the beginning of this fixed step. Some may have been freed since.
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
	// Finds out what is inside now. Returns whether there are signals to emit.
	bool look_around(bool something_changed);
	void take_over(std::span<Collider* const> found);
	void tell_news();
	void tell(Collider& other, bool entered);
	// Marks everything inside as having left. The lists returned by bodies() and areas() are updated only in the next
	// step, since a caller may still be reading them.
	void end_lists();
	// Removes a collider that leaves the tree. Returns whether a leaving signal for it must still be emitted.
	bool forget(Collider& other);

	std::vector<Seen> _seen;      // sorted by Collider::_number
	std::vector<Collider*> _left; // have left, but the leaving signal has not been emitted yet
	std::vector<Ref<Body>> _bodies;
	std::vector<Ref<Area>> _areas;
	bool _watches = true, _can_be_seen = true;
	bool _must_look = true; // set for a new area, and for one that has missed changes in a pause
};
