#pragma once
#include "engine/core/fields.h"

// Values for some fields of a class: decoded once from data, then set quickly on any number of objects. A scene has one
// set for each of its nodes.
class FieldSet {
public:
	FieldSet() = default;
	FieldSet(FieldSet&&) noexcept = default;
	FieldSet& operator=(FieldSet&&) noexcept;
	~FieldSet();

	// Reads the fields in a dictionary and skips its keywords (类, 基于, 子, 组). A wrong field is reported to the
	// reader and left out.
	bool read(const ClassInfo& info, const Value& fields, FieldReader& reader);
	// Sets all fields except those that refer to nodes. The object must be of the class that was passed to read().
	void apply(Object& to) const;
	// Sets the fields that refer to nodes. Call this after the whole scene has been built, so that the reader can find
	// the nodes.
	void apply_nodes(Object& to, FieldReader& reader) const;
	bool names_nodes() const { return !_nodes.empty(); }

private:
	struct Ready {
		const Field* field;
		std::size_t offset; // where the value begins in `_store`, in bytes
	};
	struct Late {
		const Field* field;
		Value value;
	};
	std::vector<Ready> _ready;
	std::vector<Late> _nodes;
	// The memory of all values, each aligned for any type.
	std::unique_ptr<std::byte[]> _store;

	void clear();
	void* value(const Ready& ready) const { return _store.get() + ready.offset; }
};
