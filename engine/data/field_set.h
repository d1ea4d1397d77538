#pragma once
#include "engine/core/fields.h"

// Values for some fields of a class: decoded once from data, then set on any number of objects quickly. Scenes hold one
// for each of their nodes.
class FieldSet {
public:
	FieldSet() = default;
	FieldSet(FieldSet&&) noexcept = default;
	FieldSet& operator=(FieldSet&&) noexcept;
	~FieldSet();

	// Takes the fields of a dictionary and passes over its keywords (类, 基于, 子, 组). What is wrong is told to the
	// reader and left out.
	bool read(const ClassInfo& info, const Value& fields, FieldReader& reader);
	// All values but those that name nodes. The object must be of the class that the values were read for.
	void apply(Object& to) const;
	// Those that name nodes; the reader finds them, now that the whole scene stands.
	void apply_nodes(Object& to, FieldReader& reader) const;
	bool names_nodes() const { return !_nodes.empty(); }

private:
	struct Ready {
		const Field* field;
		std::size_t offset; // of its value in the store
	};
	struct Late {
		const Field* field;
		Value value;
	};
	std::vector<Ready> _ready;
	std::vector<Late> _nodes;
	// The values side by side, each aligned for any type.
	std::unique_ptr<std::byte[]> _store;

	void clear();
	void* value(const Ready& ready) const { return _store.get() + ready.offset; }
};
