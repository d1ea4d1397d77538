#include "engine/physics/area.h"
#include "engine/physics/physics.h"

DEFINE_FIELDS(Area, field_property<&Area::watches, &Area::set_watches>("watches"),
              field_property<&Area::can_be_seen, &Area::set_can_be_seen>("can_be_seen"),
              field_operation<&Area::set_watches>("set_watches"),
              field_operation<&Area::set_can_be_seen>("set_can_be_seen"))

void Area::set_watches(bool on) {
	if (on == _watches) return;
	_watches = on;
	end_lists();
}

void Area::set_watches_later(bool on) {
	defer([this, on] { set_watches(on); });
}

void Area::set_can_be_seen(bool on) {
	if (on == _can_be_seen) return;
	_can_be_seen = on;
	changed();
}

void Area::set_can_be_seen_later(bool on) {
	defer([this, on] { set_can_be_seen(on); });
}

std::span<const Ref<Body>> Area::bodies() const {
	return _physics && _watches ? _bodies : std::span<const Ref<Body>>();
}
std::span<const Ref<Area>> Area::areas() const { return _physics && _watches ? _areas : std::span<const Ref<Area>>(); }

bool Area::sees(const Collider& other) const { return std::ranges::find(_seen, &other, &Seen::who) != _seen.end(); }

void Area::engine_enter() {
	Collider::engine_enter();
	_bodies.clear();
	_areas.clear();
	_must_look = true;
}

void Area::engine_exit() {
	// Emit the leaving signals while the area still belongs to the physics. If a listener frees a collider, the physics
	// then removes it from this area's lists.
	end_lists();
	tell_news();
	Collider::engine_exit();
}

void Area::end_lists() {
	for (auto& seen : _seen)
		if (seen.told) _left.push_back(seen.who);
	_seen.clear();
	_must_look = true;
}

bool Area::look_around(bool something_changed) {
	bool sees_nothing = !_watches && _seen.empty() && _left.empty();
	if (sees_nothing || (!something_changed && !_must_look)) return false;
	// An area that is stopped by a pause does not search. `_must_look` makes it search as soon as it runs again.
	_must_look = !runs();
	if (_must_look) return false;
	auto& found = _physics->_found;
	found.clear();
	if (_watches && _has_shape)
		for (auto kind : {&_physics->_bodies, &_physics->_areas}) _physics->find(*kind, _box, _mask, found);
	std::erase_if(found, [this](Collider* other) { return other == this || !overlaps(*other); });
	if (!std::ranges::equal(found, _seen, {}, {}, &Seen::who)) take_over(found);
	return !_left.empty() || std::ranges::any_of(_seen, [](auto& seen) { return !seen.told; });
}

void Area::take_over(std::span<Collider* const> found) {
	auto& before = _physics->_seen_before;
	before.assign(_seen.begin(), _seen.end());
	_seen.clear();
	_bodies.clear();
	_areas.clear();
	auto old = before.begin();
	auto leave_up_to = [&](std::uint64_t number) {
		for (; old != before.end() && old->who->_number < number; ++old)
			if (old->told) _left.push_back(old->who);
	};
	for (Collider* who : found) {
		leave_up_to(who->_number);
		bool known = old != before.end() && old->who == who;
		_seen.push_back({who, known && old++->told});
		if (who->is_area())
			_areas.push_back(static_cast<Area&>(*who));
		else
			_bodies.push_back(static_cast<Body&>(*who));
	}
	leave_up_to(std::numeric_limits<std::uint64_t>::max());
}

// Read each entry only after the signal for the previous one: a listener may change both lists or free this area.
void Area::tell_news() {
	Ref<Area> self = this;
	while (self && !_left.empty()) {
		Collider* who = _left.front();
		_left.erase(_left.begin());
		tell(*who, false);
	}
	while (self) {
		auto news = std::ranges::find(_seen, false, &Seen::told);
		if (news == _seen.end()) return;
		news->told = true;
		tell(*news->who, true);
	}
}

void Area::tell(Collider& other, bool entered) {
	RunningCode mine(*this), theirs(other);
	if (other.is_area())
		(entered ? area_entered : area_left)(static_cast<Area&>(other));
	else
		(entered ? body_entered : body_left)(static_cast<Body&>(other));
}

bool Area::forget(Collider& other) {
	// If `other` has left and come back before these changes were signalled, it is in both `_left` and `_seen`.
	bool owes_leaving = std::erase(_left, &other) > 0;
	auto seen = std::ranges::find(_seen, &other, &Seen::who);
	if (seen == _seen.end()) return owes_leaving;
	owes_leaving |= seen->told;
	_seen.erase(seen);
	return owes_leaving;
}
