#pragma once
#include "engine/core/fields.h"
#include "engine/time/links.h"

// A field of an object, or one part of it: "position", "position.y", "tint.a". It is found once by its name and then
// read and written without a search. What moves values by name (tweens, animations) stands on this.
class Property {
public:
	// Room for any value that can be mixed.
	struct alignas(double) Mixable {
		std::byte bytes[4 * sizeof(double)];
	};

	static std::optional<Property> find(const ClassInfo& owner, Id name);

	// The type of the value, which for a part is that of the part.
	const FieldType& type() const { return *_type; }
	bool can_mix() const { return _type->mix; }
	void get(const Object& owner, void* to) const;
	// Also tells the owner that its field has changed.
	void set(Object& owner, const void* from) const;
	// Would writing one change the other?
	bool overlaps(const Property& other) const;

private:
	const Field* _field = nullptr;
	const FieldType* _type = nullptr;
	int _part = -1; // where it begins in the field's value
};

// A field that a tween moves now; the timeline knows them all.
struct MovingField : Linked<MovingField> {
	Ref<Object> target;
	std::optional<Property> property;
	std::uint64_t made = 0; // grows from tween to tween

	bool same_field(const MovingField& other) const {
		return target == other.target && property->overlaps(*other.property);
	}
};
