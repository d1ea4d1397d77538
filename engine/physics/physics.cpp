#include "engine/physics/physics.h"
#include "engine/physics/barriers.h"
#include "engine/physics/broad_phase.h"
#include "engine/physics/ray.h"
#include "engine/system/counters.h"
#include "engine/tree/tree.h"

Physics::Physics(Tree& tree) : _tree(tree), _barriers(std::make_unique<Barriers>()) {
	_bodies.places = std::make_unique<BroadPhase>();
	_areas.places = std::make_unique<BroadPhase>();
}
Physics::~Physics() = default;

void Physics::step() {
	look_around();
	for (std::size_t i = 0; i < _with_news.size(); i++)
		if (Area* area = _with_news[i].get()) area->tell_news();
}

void Physics::look_around() {
	_with_news.clear();
	renew(_bodies);
	renew(_areas);
	bool changed = std::exchange(_changed, false);
	int pairs = std::exchange(_contacts, 0);
	for (Area* area : _all_areas) {
		if (area->look_around(changed)) _with_news.push_back(*area);
		pairs += int(area->_seen.size());
	}
	for (Ray* ray : _rays)
		if (ray->enabled && ray->runs()) ray->refresh();
	_tree.counters().moving_bodies = std::exchange(_moving, 0);
	_tree.counters().colliding_pairs = pairs;
}

// --- Colliders

void Physics::add(Collider& collider) {
	collider._number = ++_last_number;
	if (collider.is_area()) _all_areas.push_back(static_cast<Area*>(&collider));
}

void Physics::remove(Collider& collider) {
	auto& kind = kind_of(collider);
	kind.places->remove(collider._proxy);
	if (std::exchange(collider._stale, false)) std::erase(kind.stale, &collider);
	if (collider.is_area()) std::erase(_all_areas, static_cast<Area*>(&collider));
	// Search again after each signal, since a listener may change the list of areas.
	while (true) {
		auto area = std::ranges::find_if(_all_areas, [&](Area* area) { return area->forget(collider); });
		if (area == _all_areas.end()) return;
		(*area)->tell(collider, false);
	}
}

void Physics::note_change(Collider& collider) {
	kind_of(collider).stale.push_back(&collider);
	_changed = true;
}

void Physics::renew(Kind& kind) {
	for (Collider* collider : kind.stale) {
		collider->renew();
		collider->_stale = false;
		kind.layers |= collider->_layer;
		if (collider->_has_shape && collider->can_be_found())
			kind.places->place(*collider, collider->_proxy, collider->_layer, collider->_box);
		else
			kind.places->remove(collider->_proxy);
	}
	kind.stale.clear();
}

void Physics::find(Kind& kind, const Rect& box, std::uint32_t mask, std::vector<Collider*>& found) {
	renew(kind);
	if (!(kind.layers & mask)) return;
	auto begin = std::ptrdiff_t(found.size());
	kind.places->each_in(box, mask, [&](Collider& other) { found.push_back(&other); });
	std::ranges::sort(found.begin() + begin, found.end(), {}, &Collider::_number);
}

// --- Queries

std::optional<RayHit> Physics::ray(Vec2 from, Vec2 to, const Question& question, Meets meets) {
	_found.clear();
	Rect box = Rect{from, {}}.merged({to, {}}).grown(1e-6);
	if (meets != Meets::Areas) find(_bodies, box, question.mask, _found);
	if (meets != Meets::Bodies) find(_areas, box, question.mask, _found);
	std::optional<RayHit> first;
	for (Collider* other : _found) {
		if (question.passes_over(*other)) continue;
		other->each_hull([&](const Hull& hull) {
			auto touch = ray_against(hull, other->_origin - from, to - from);
			if (!touch || (first && touch->fraction >= first->fraction)) return;
			first = RayHit{*other, from + (to - from) * touch->fraction, touch->normal, touch->fraction};
		});
	}
	return first;
}

template <class T>
std::vector<Ref<T>> Physics::inside(Kind& kind, const Outline& outline, const Transform& place,
                                    const Question& question) {
	Hull hull(outline, {place.x, place.y, {}});
	if (hull.count == 0) return {};
	_found.clear();
	find(kind, {hull.bounds.position + place.origin, hull.bounds.size}, question.mask, _found);
	std::vector<Ref<T>> results;
	for (Collider* other : _found) {
		if (int(results.size()) >= question.most) break;
		if (question.passes_over(*other)) continue;
		bool met = false;
		other->each_hull(
		    [&](const Hull& theirs) { met = met || overlap(hull, theirs, other->_origin - place.origin); });
		if (met) results.push_back(static_cast<T&>(*other));
	}
	return results;
}

std::vector<Ref<Body>> Physics::bodies_in(const Outline& outline, const Transform& place, const Question& question) {
	return inside<Body>(_bodies, outline, place, question);
}

std::vector<Ref<Area>> Physics::areas_in(const Outline& outline, const Transform& place, const Question& question) {
	return inside<Area>(_areas, outline, place, question);
}
