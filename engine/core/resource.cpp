#include "engine/core/resource.h"

DEFINE_FIELDS(Resource)

std::string_view Resource::name() const {
	auto text = _path.text();
	return text.substr(text.rfind('/') + 1);
}

bool Resource::read(const Value& definition, FieldReader& reader) {
	return fields_detail::read_struct(this, definition, reader, class_info());
}

namespace {
// Replaces each resource in this field by a copy, unless it has a path. Does the same inside the copies.
void deepen(void* at, const FieldType& type) {
	using Kind = FieldType::Kind;
	if (type.kind == Kind::Resource) {
		auto resource = static_cast<const Resource*>(type.object(at));
		if (!resource || !resource->path().empty()) return;
		auto copy = copy_resource(*resource, CopyDepth::Deep);
		type.take(at, const_cast<Resource*>(copy.get()));
	} else if (type.each)
		type.each(at, [&](void* element) { deepen(element, *type.element); });
	else if (type.kind == Kind::Struct)
		for (auto& field : type.class_info().fields())
			if (!field.setter) deepen(field.at(at), *field.type);
}
}

Res<Resource> copy_resource(const Resource& original, CopyDepth depth, bool keep_path) {
	auto& info = original.class_info();
	assert(info.create);
	Res<Resource> copy(static_cast<Resource*>(info.create()));
	Resource& made = copy.edit();
	made._is_copy = true;
	copy_fields(made, original);
	if (depth == CopyDepth::Deep)
		for (auto& field : info.fields())
			if (!field.setter) deepen(field.at(&made), *field.type);
	if (keep_path) made.set_path(original.path());
	made.loaded();
	return copy;
}
