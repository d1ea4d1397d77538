#pragma once
#include "engine/core/resource.h"
#include "engine/data/field_set.h"

class Node;
class Tree;

// A branch of nodes as data/ describes it, ready to be built any number of times. Every entry of data/ whose class is a
// node class is such a scene: its fields, its groups (组), and its children by their names (子). A field can refer to
// another node of the same scene by a path that starts at the field's own node.
class PackedScene : public Resource {
public:
	// Builds the branch outside of any tree, with all its fields set. Returns null if the scene could not be read.
	std::unique_ptr<Node> make() const;
	// Builds the branch if its topmost node is a T, else returns null.
	template <class T> std::unique_ptr<T> make() const {
		auto made = make();
		auto wanted = dynamic_cast<T*>(made.get());
		if (wanted) made.release();
		return std::unique_ptr<T>(wanted);
	}
	// The class of the topmost node; null for a scene that could not be read.
	const ClassInfo* node_class() const { return _parts.empty() ? nullptr : _parts.front().info; }
	int node_count() const { return int(_parts.size()); }

	bool read(const Value& definition, FieldReader& reader) override;
	FIELDS(PackedScene, Resource)

private:
	class Finder;
	// One node of the scene. In `_parts`, parents come before their children.
	struct Part {
		const ClassInfo* info;
		Id name, scene_path;
		std::vector<Id> groups;
		FieldSet fields;
		int parent, child_count = 0;
	};
	std::vector<Part> _parts;
	// Fields that refer to nodes are read again whenever the scene is built. If such a field also refers to resources,
	// these are found only once, when the scene is read, and stored here. The key is the value that names the resource.
	std::map<const Value*, Res<Resource>> _resources;

	bool read_part(const Value& definition, Id name, int parent, FieldReader& reader);
	std::unique_ptr<Node> build(Finder& finder) const;
};

// Builds the scene at a path of data/. If there is no such scene, or its topmost node is of another class, logs an
// error and returns null.
std::unique_ptr<Node> make_scene(Tree& tree, Id path, const ClassInfo& expected);
template <class T = Node> std::unique_ptr<T> make_scene(Tree& tree, Id path) {
	return std::unique_ptr<T>(static_cast<T*>(make_scene(tree, path, T::static_class()).release()));
}
