#pragma once
#include "engine/physics/body.h"

// A region that notices which bodies and areas are in it, or is noticed itself, or both. What it sees is renewed at the
// begin of each fixed step, and every entering is told once and followed by one leaving: also when somebody's shape is
// switched, grows or is moved by an animation, and when somebody or the area itself leaves the tree.
class Area : public Collider {
public:
	Signal<Body&> body_entered, body_left;
	Signal<Area&> area_entered, area_left;

	// Does it look for others? Switched on again, it tells anew who is inside.
	bool watches() const { return _watches; }
	void set_watches(bool on);
	void set_watches_later(bool on);
	bool can_be_seen() const { return _can_be_seen; }
	void set_can_be_seen(bool on);
	void set_can_be_seen_later(bool on);

	// Who was inside at the begin of this step. Some of them may be gone since.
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
	// Answers whether there is something to tell.
	bool look_around(bool something_changed);
	void take_over(std::span<Collider* const> found);
	void tell_news();
	void tell(Collider& other, bool entered);
	// All that it saw has left. What bodies() and areas() show is renewed in the next step: somebody may be reading it.
	void end_lists();
	// Answers whether the other one's leaving is still to be told.
	bool forget(Collider& other);

	std::vector<Seen> _seen;      // in the order of their numbers
	std::vector<Collider*> _left; // still to be told
	std::vector<Ref<Body>> _bodies;
	std::vector<Ref<Area>> _areas;
	bool _watches = true, _can_be_seen = true;
	bool _must_look = true; // it is new, or missed changes in a pause
};
