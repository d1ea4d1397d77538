#pragma once
#include "engine/core/fields.h"
#include "engine/time/links.h"

// A field of a class, or one part of it: "position", "position.y", "tint.a". It is found once by its name, then read
// and written without a search. Tweens and animations use it.
class Property {
public:
	// Memory for any value that can be animated.
	struct alignas(double) Mixable {
		std::byte bytes[4 * sizeof(double)];
	};

	static std::optional<Property> find(const ClassInfo& owner, Id name);

	// The type of the value; for a part, that of the part.
	const FieldType& type() const { return *_type; }
	bool can_mix() const { return _type->mix; }
	void get(const Object& owner, void* to) const;
	// Also calls the owner's field_changed().
	void set(Object& owner, const void* from) const;
	// Whether writing one would change the other.
	bool overlaps(const Property& other) const;

private:
	const Field* _field = nullptr;
	const FieldType* _type = nullptr;
	int _part = -1; // bytes from the start of the field's value to the part; −1: the whole field
};

// A field that a tween is moving. The timeline lists all of them.
struct MovingField : Linked<MovingField> {
	Ref<Object> target;
	std::optional<Property> property;
	std::uint64_t made = 0; // number of the tween; later ones have higher numbers

	bool same_field(const MovingField& other) const {
		return target == other.target && property->overlaps(*other.property);
	}
};
