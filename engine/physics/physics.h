#pragma once
#include "engine/physics/area.h"

class Barriers;
class BroadPhase;
class Ray;
class Tree;

// The options of a query: which colliders it can find.
struct Question {
	std::uint32_t mask = layers::All;
	const Collider* asker = nullptr;               // the collider that asks; the query ignores it
	std::span<const Collider* const> without = {}; // more colliders that the query ignores
	int most = 32;                                 // the greatest number of results

	bool passes_over(const Collider& other) const {
		return &other == asker || std::ranges::find(without, &other) != without.end();
	}
};

struct RayHit {
	Ref<Collider> who;
	Vec2 point, normal; // in world coordinates
	double fraction = 0;
};

// The bodies, areas and rays of a tree, and queries about them. Queries always see the latest changes. Results are
// sorted by the order in which the colliders entered the tree.
class Physics {
public:
	static constexpr double gravity = 980; // px/s²

	explicit Physics(Tree& tree);
	~Physics();
	// Called at the beginning of each fixed step: updates the overlap lists of areas and the rays, then emits the
	// entering and leaving signals.
	void step();

	// Returns the first thing that a ray meets. A ray that starts inside a collider meets this collider at its start.
	enum class Meets : std::uint8_t { Bodies, Areas, Both };
	std::optional<RayHit> ray(Vec2 from, Vec2 to, const Question& question = {}, Meets meets = Meets::Bodies);
	std::vector<Ref<Body>> bodies_in(const Outline& outline, const Transform& place, const Question& question = {});
	std::vector<Ref<Area>> areas_in(const Outline& outline, const Transform& place, const Question& question = {});

private:
	friend class Area;
	friend class Barriers;
	friend class Collider;
	friend class MovingBody;
	friend class Ray;

	// Bodies and areas are stored separately, since most queries search only one of the two.
	struct Kind {
		std::unique_ptr<BroadPhase> places;
		std::vector<Collider*> stale; // moved or changed since the last renew()
		// All layers that colliders of this kind have ever been on. A query whose mask has none of them skips this
		// kind.
		std::uint32_t layers = 0;
	};
	void look_around();
	void add(Collider& collider);
	void remove(Collider& collider);
	void note_change(Collider& collider);
	Kind& kind_of(const Collider& collider) { return collider.is_area() ? _areas : _bodies; }
	void renew(Kind& kind);
	// Adds to `found` all colliders on the layers of `mask` whose boxes overlap `box`, in the order in which they
	// entered the tree.
	void find(Kind& kind, const Rect& box, std::uint32_t mask, std::vector<Collider*>& found);
	template <class T>
	std::vector<Ref<T>> inside(Kind& kind, const Outline& outline, const Transform& place, const Question& question);

	Tree& _tree;
	Kind _bodies, _areas;
	std::vector<Area*> _all_areas;
	std::vector<Ray*> _rays;
	std::uint64_t _last_number = 0;
	bool _changed = false; // whether any collider has changed since the last step
	int _moving = 0, _contacts = 0;
	// Kept between calls, so that a usual step allocates no memory.
	std::vector<Collider*> _found;
	std::vector<Area::Seen> _seen_before;
	std::vector<Ref<Area>> _with_news;
	std::unique_ptr<Barriers> _barriers;
};
