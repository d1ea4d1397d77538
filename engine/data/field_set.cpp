#include "engine/data/field_set.h"
#include "engine/data/format.h"

namespace {
bool is_keyword(std::string_view name) {
	namespace key = data_format::key;
	return name == key::type || name == key::base || name == key::children || name == key::groups;
}

// Whether a value of this type can refer to a node. `way` lists the types that are being checked already. It prevents
// an endless recursion, since a struct can contain lists of itself.
bool can_name_nodes(const FieldType& type, std::vector<const FieldType*>& way) {
	if (type.kind == FieldType::Kind::Node) return true;
	if (std::ranges::find(way, &type) != way.end()) return false;
	way.push_back(&type);
	if (type.element) return can_name_nodes(*type.element, way);
	return type.kind == FieldType::Kind::Struct && std::ranges::any_of(type.class_info().fields(), [&](auto& field) {
		       return can_name_nodes(*field.type, way);
	       });
}

std::size_t rounded_up(std::size_t size) {
	constexpr std::size_t alignment = alignof(std::max_align_t);
	return (size + alignment - 1) / alignment * alignment;
}
}

FieldSet& FieldSet::operator=(FieldSet&& other) noexcept {
	clear();
	_ready = std::move(other._ready);
	_nodes = std::move(other._nodes);
	_store = std::move(other._store);
	return *this;
}

FieldSet::~FieldSet() { clear(); }

void FieldSet::clear() {
	for (auto& ready : _ready) ready.field->type->destroy(value(ready));
	_ready.clear();
	_nodes.clear();
}

bool FieldSet::read(const ClassInfo& info, const Value& fields, FieldReader& reader) {
	clear();
	auto dict = fields.as_dict();
	if (!dict) return fields_detail::wrong_kind(fields, reader, ("the fields of " + info.name.str()).c_str());
	// Allocate the memory for all fields now, so that no value has to move later.
	std::size_t size = 0;
	for (auto& [key, value] : *dict)
		if (auto field = info.field(Id(key))) size += rounded_up(field->type->size);
	_store = std::make_unique<std::byte[]>(size);

	// If data give only some fields of a struct, the others get the class's defaults, which are taken from this object.
	std::unique_ptr<Object> fresh(info.create ? info.create() : nullptr);
	bool good = true;
	std::size_t offset = 0;
	for (auto& [key, entry] : *dict) {
		if (is_keyword(key)) continue;
		reader.enter(key);
		std::vector<const FieldType*> way;
		auto field = info.field(Id(key));
		if (!field) {
			reader.error(info.name.str() + " has no field \"" + key + "\"");
			good = false;
		} else {
			Ready ready{field, offset};
			field->type->construct(value(ready));
			if (fresh && field->type->kind == FieldType::Kind::Struct) field->get(fresh.get(), value(ready));
			if (!field->read_value(value(ready), entry, reader)) {
				field->type->destroy(value(ready));
				good = false;
			} else if (can_name_nodes(*field->type, way)) {
				field->type->destroy(value(ready));
				_nodes.push_back({field, entry});
			} else {
				_ready.push_back(ready);
				offset += rounded_up(field->type->size);
			}
		}
		reader.leave();
	}
	return good;
}

void FieldSet::apply(Object& to) const {
	for (auto& ready : _ready) {
		ready.field->set(&to, value(ready));
		to.field_changed(ready.field->name);
	}
}

void FieldSet::apply_nodes(Object& to, FieldReader& reader) const {
	for (auto& late : _nodes) {
		reader.enter(late.field->name.text());
		if (late.field->read(&to, late.value, reader)) to.field_changed(late.field->name);
		reader.leave();
	}
}
