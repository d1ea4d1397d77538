#include "engine/tree/packed_scene.h"
#include "engine/data/format.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(PackedScene)

namespace key = data_format::key;

// Finds the nodes that fields refer to. While the scene is being read, `_data` is the reader of the data file. It
// reports errors with their place in the authored files, and finds the resources for `_resources`.
class PackedScene::Finder : public FieldReader {
public:
	explicit Finder(const PackedScene& scene) : _scene(scene) {}
	Finder(PackedScene& scene, FieldReader& data) : _scene(scene), _to_learn(&scene), _data(&data) {}

	// Sets the node whose fields are read next. Paths in these fields start at this node.
	void stand_at(Node& node, int part) {
		_node = &node;
		_part = part;
	}
	void node(const Value& path, void* target, const FieldType& type) override {
		std::string name = "\"" + *path.as_text() + "\"";
		Node* found = _node->find(*path.as_text());
		if (!found)
			error("there is no node " + name + " in this scene");
		else if (!type.take(target, found))
			error(name + " is a " + found->class_info().name.str() + ", which does not fit here");
	}
	Resource* resource(const Value& value, const ClassInfo& expected) override {
		if (_to_learn)
			if (auto found = _data->resource(value, expected)) _to_learn->_resources[&value] = Res<Resource>(found);
		auto known = _scene._resources.find(&value);
		return known == _scene._resources.end() ? nullptr : const_cast<Resource*>(known->second.get());
	}
	void error(std::string text) override {
		if (!_data) return log_error("[PackedScene] %s: %s", _scene.path().c_str(), text.c_str());
		way(_part, true);
		for (auto& step : _way) step.key.empty() ? _data->enter(step.index) : _data->enter(step.key);
		_data->error(std::move(text));
		for (std::size_t i = 0; i < _way.size(); i++) _data->leave();
		way(_part, false);
	}

private:
	const PackedScene& _scene;
	PackedScene* _to_learn = nullptr;
	FieldReader* _data = nullptr;
	Node* _node = nullptr;
	int _part = 0;

	// Tells `_data` that reading enters a node's definition (`down`) or leaves it again, so that errors are reported
	// with the right place.
	void way(int part, bool down) {
		auto& it = _scene._parts[std::size_t(part)];
		if (it.parent < 0) return;
		if (down) {
			way(it.parent, true);
			_data->enter(key::children);
			_data->enter(it.name.text());
		} else {
			_data->leave();
			_data->leave();
			way(it.parent, false);
		}
	}
};

bool PackedScene::read(const Value& definition, FieldReader& reader) {
	_parts.clear();
	_resources.clear();
	bool good = read_part(definition, Id(name()), -1, reader);
	Finder finder(*this, reader);
	return build(finder) && good;
}

bool PackedScene::read_part(const Value& definition, Id name, int parent, FieldReader& reader) {
	auto class_name = definition[key::type].as_text();
	auto info = class_name ? ClassInfo::find(Id(*class_name)) : nullptr;
	if (!info || !info->is(Node::static_class()) || !info->create) {
		reader.error("\"" + (class_name ? *class_name : "") + "\" is no class of nodes that can be made");
		return false;
	}
	auto place = int(_parts.size());
	auto& part = _parts.emplace_back(Part{info, name, {}, {}, {}, parent});
	if (parent >= 0) _parts[std::size_t(parent)].child_count++;
	if (parent < 0)
		part.scene_path = path();
	else if (auto base = definition[key::base].as_text())
		part.scene_path = Id(*base);
	bool good = part.fields.read(*info, definition, reader);

	reader.enter(key::groups);
	if (auto& groups = definition[key::groups]; !groups.is_null())
		good &= field_type<std::vector<Id>>().read(&part.groups, groups, reader);
	reader.leave();

	reader.enter(key::children);
	auto& children = definition[key::children];
	if (auto dict = children.as_dict()) {
		for (auto& [child, fields] : *dict) {
			reader.enter(child);
			good &= read_part(fields, Id(child), place, reader);
			reader.leave();
		}
	} else if (!children.is_null())
		good = fields_detail::wrong_kind(children, reader, "children by their names");
	reader.leave();
	return good;
}

std::unique_ptr<Node> PackedScene::make() const {
	Finder finder(*this);
	return build(finder);
}

std::unique_ptr<Node> PackedScene::build(Finder& finder) const {
	std::vector<Node*> nodes;
	nodes.reserve(_parts.size());
	bool some_name_nodes = false;
	for (auto& part : _parts) {
		auto node = static_cast<Node*>(part.info->create());
		nodes.push_back(node);
		node->_name = part.name;
		node->_scene_path = part.scene_path;
		node->_groups = part.groups;
		node->_children.reserve(std::size_t(part.child_count));
		if (part.parent >= 0) nodes[std::size_t(part.parent)]->attach_last(*node);
		part.fields.apply(*node);
		some_name_nodes |= part.fields.names_nodes();
	}
	for (std::size_t i = 0; some_name_nodes && i < nodes.size(); i++) {
		if (!_parts[i].fields.names_nodes()) continue;
		finder.stand_at(*nodes[i], int(i));
		_parts[i].fields.apply_nodes(*nodes[i], finder);
	}
	return std::unique_ptr<Node>(nodes.empty() ? nullptr : nodes.front());
}

std::unique_ptr<Node> make_scene(Tree& tree, Id path, const ClassInfo& expected) {
	auto scene = tree.resources().load<PackedScene>(path);
	if (scene && scene->node_class() && scene->node_class()->is(expected)) return scene->make();
	log_error("[PackedScene] there is no scene \"%s\" of a %s", path.c_str(), expected.name.c_str());
	return nullptr;
}
