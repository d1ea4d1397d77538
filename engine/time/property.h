#pragma once
#include "engine/core/fields.h"
#include "engine/time/links.h"

// A field of a class, or one part of it: "position", "position.y", "tint.a". Created from the name once, it reads and
// writes the field without another search. For tweens and animations.
class Property {
public:
	// Memory for a value of any type that can be animated.
	struct alignas(double) Mixable {
		std::byte bytes[4 * sizeof(double)];
	};

	static std::optional<Property> find(const ClassInfo& owner, Id name);

	// The type of the field, or of its part.
	const FieldType& type() const { return *_type; }
	bool can_mix() const { return _type->mix; }
	void get(const Object& owner, void* to) const;
	// Sets the value and calls the owner's field_changed().
	void set(Object& owner, const void* from) const;
	// Whether writing one property would change the value of the other.
	bool overlaps(const Property& other) const;

private:
	const Field* _field = nullptr;
	const FieldType* _type = nullptr;
	int _part = -1; // bytes from the start of the field's value to the part; −1: the whole field
};

// A field that a tween is moving. The timeline has a list of these.
struct MovingField : Linked<MovingField> {
	Ref<Object> target;
	std::optional<Property> property;
	std::uint64_t made = 0; // number of the tween; later tweens have higher numbers

	bool same_field(const MovingField& other) const {
		return target == other.target && property->overlaps(*other.property);
	}
};
