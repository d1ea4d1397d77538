/*
 * Finds a field, or one number inside a point or colour, by name and then reads and writes it
 * through the stored field and byte offset. A part has no access of its own: get() and set() go
 * through a copy of the whole value.
 */
#include "engine/time/property.h"

namespace {
struct Part {
	const FieldType* whole;
	std::string_view name;
	const FieldType* type;
	int place;
};

// Types are compared by address. Parts of Vec2 are doubles, those of Color are floats.
const Part* find_part(const FieldType& whole, std::string_view name) {
	static const auto& real = field_type<double>();
	static const auto& channel = field_type<float>();
	static const Part parts[] = {
	    {&field_type<Vec2>(), "x", &real, offsetof(Vec2, x)},
	    {&field_type<Vec2>(), "y", &real, offsetof(Vec2, y)},
	    {&field_type<Color>(), "r", &channel, offsetof(Color, r)},
	    {&field_type<Color>(), "g", &channel, offsetof(Color, g)},
	    {&field_type<Color>(), "b", &channel, offsetof(Color, b)},
	    {&field_type<Color>(), "a", &channel, offsetof(Color, a)},
	};
	for (auto& part : parts)
		if (part.whole == &whole && part.name == name) return &part;
	return nullptr;
}
}

// The full name is tried first, then split at its first dot: "position.y" becomes field "position"
// and part "y". An unknown field or part gives an empty result.
std::optional<Property> Property::find(const ClassInfo& owner, Id name) {
	Property property;
	if (auto field = owner.field(name)) {
		property._field = field;
		property._type = field->type;
		return property;
	}
	auto dot = name.text().find('.');
	if (dot == std::string_view::npos) return {};
	auto field = owner.field(Id(name.text().substr(0, dot)));
	auto part = field ? find_part(*field->type, name.text().substr(dot + 1)) : nullptr;
	if (!part) return {};
	property._field = field;
	property._type = part->type;
	property._part = part->place;
	return property;
}

void Property::get(const Object& owner, void* to) const {
	if (_part < 0) return _field->get(&owner, to);
	Mixable whole;
	_field->get(&owner, &whole);
	std::memcpy(to, whole.bytes + _part, _type->size);
}

void Property::set(Object& owner, const void* from) const {
	if (_part < 0)
		_field->set(&owner, from);
	else {
		// Reads the whole value first so that the other parts keep theirs.
		Mixable whole;
		_field->get(&owner, &whole);
		std::memcpy(whole.bytes + _part, from, _type->size);
		_field->set(&owner, &whole);
	}
	// Passes the name of the field, even if just a part was written.
	owner.field_changed(_field->name);
}

// "position" overlaps "position.y", but "position.x" does not. The owners are not compared here.
bool Property::overlaps(const Property& other) const {
	return _field->name == other._field->name && (_part < 0 || other._part < 0 || _part == other._part);
}
