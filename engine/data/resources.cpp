#include "engine/data/resources.h"
#include "engine/system/log.h"

struct Resources::Item {
	LoadState state = LoadState::Unknown;
	Res<Resource> resource;
	int entry = -1;
	Value definition;
	// The entries that this one refers to, and how many of them step() has already checked.
	std::vector<Item*> uses;
	std::size_t next_use = 0;
	// Resources that are defined inside this entry, innermost first.
	std::vector<Ref<Resource>> inner;
	bool is_requested = false;
	double fraction = 0;
};

// Reads the fields of one entry and of all resources defined inside it.
class Resources::Reader : public FieldReader {
public:
	Reader(Resources& resources, Item& item) : _resources(resources), _item(item) {}

	Resource* resource(const Value& value, const ClassInfo& expected) override {
		auto path = value.as_text();
		if (!path) return inner(value, expected);
		Item* found = _resources.item(Id(*path));
		if (!found || !found->resource) return error("there is no \"" + *path + "\""), nullptr;
		auto resource = const_cast<Resource*>(found->resource.get());
		if (!resource->class_info().is(expected)) {
			error("\"" + *path + "\" is a " + resource->class_info().name.str() + ", not a " + expected.name.str());
			return nullptr;
		}
		_item.uses.push_back(found);
		return resource;
	}
	// Does nothing: PackedScene finds nodes itself after building them.
	void node(const Value&, void*, const FieldType&) override {}

	void error(std::string text) override {
		std::vector<std::string> way;
		for (auto& step : _way) way.push_back(step.text());
		_resources.tell(_resources._data->place(_item.entry, way) + ": " + text);
	}

private:
	Resources& _resources;
	Item& _item;

	Resource* inner(const Value& definition, const ClassInfo& expected) {
		Resource* made = make(definition, expected, *this);
		if (!made) return nullptr;
		made->read(definition, *this);
		_item.inner.push_back(made);
		return made;
	}
};

Resources::Resources(std::shared_ptr<const DataFile> data) : _data(std::move(data)) {}

Resources::~Resources() {
	std::vector<Ref<Resource>> all;
	for (auto& [path, item] : _items) all.push_back(const_cast<Resource*>(item->resource.get()));
	_items.clear();
	// Definitions that refer to each other in a circle are never freed. This list keeps them reachable, so that leak
	// checkers do not report them.
	static auto& circles = *new std::vector<Res<Resource>>;
	for (auto& resource : all)
		if (resource) circles.emplace_back(resource.get());
}

void Resources::tell(const std::string& problem) {
	if (_problems)
		_problems->push_back(problem);
	else
		log_error("%s", problem.c_str());
}

Resources::Item* Resources::find(Id path) const {
	auto found = _items.find(path);
	return found == _items.end() ? nullptr : found->second.get();
}

Resources::Item* Resources::item(Id path) {
	if (auto found = find(path)) return found;
	auto entry = _data ? _data->find(path.text()) : std::nullopt;
	if (!entry) return nullptr;
	auto& item = *(_items[path] = std::make_unique<Item>());
	item.entry = *entry;
	Reader reader(*this, item);
	auto definition = _data->value(*entry);
	if (!definition)
		reader.error("this entry is damaged");
	else if (auto resource = make(*definition, Resource::static_class(), reader)) {
		resource->set_path(path);
		item.resource = Res<Resource>(resource);
		item.definition = std::move(*definition);
	}
	if (!item.resource) item.state = LoadState::Failed;
	return &item;
}

Resource* Resources::make(const Value& definition, const ClassInfo& expected, FieldReader& reader) {
	auto name = definition[data_format::key::type].as_text();
	auto info = name ? ClassInfo::find(Id(*name)) : &expected;
	if (info && info->is(*ClassInfo::find("Node"))) info = ClassInfo::find("PackedScene");
	if (!info)
		reader.error("there is no class \"" + (name ? *name : "") + "\"");
	else if (!info->is(expected))
		reader.error("a " + info->name.str() + " is no " + expected.name.str());
	else if (!info->create)
		reader.error(info->name.str() + " is only a base; name a class (类) that builds on it");
	else
		return static_cast<Resource*>(info->create());
	return nullptr;
}

// Does one step of loading the last entry of `_open`. The first step reads the entry's definition. Each further step
// checks one of the entries that the definition refers to, and starts loading it if necessary. The last step finishes
// the entry.
void Resources::step() {
	Item& item = *_open.back();
	if (item.state == LoadState::Unknown) {
		item.state = LoadState::Loading;
		Reader reader(*this, item);
		auto definition = std::exchange(item.definition, {});
		const_cast<Resource*>(item.resource.get())->read(definition, reader);
		return;
	}
	if (item.next_use < item.uses.size()) {
		Item& used = *item.uses[item.next_use++];
		if (used.state == LoadState::Unknown) _open.push_back(&used);
		// Measure the progress only by the direct references of the first entry: the number of indirect references is
		// not known yet.
		_open.front()->fraction = double(_open.front()->next_use - 1) / double(_open.front()->uses.size());
		return;
	}
	_open.pop_back();
	for (auto& inner : item.inner)
		if (inner) inner->loaded();
	const_cast<Resource*>(item.resource.get())->loaded();
	item.state = LoadState::Done;
	item.uses = {};
	item.inner = {};
}

void Resources::finish() {
	while (!_open.empty()) step();
}

Res<Resource> Resources::load(Id path) {
	Item* wanted = item(path);
	if (!wanted) return {};
	if (wanted->state == LoadState::Unknown || wanted->state == LoadState::Loading) {
		// First finish the entries that are being loaded in the background: the wanted entry may need them.
		finish();
		if (wanted->state == LoadState::Unknown) _open.push_back(wanted);
		finish();
	}
	return wanted->resource;
}

void Resources::add(Id path, Res<Resource> resource) {
	auto& item = _items[path];
	if (!item) item = std::make_unique<Item>();
	item->resource = std::move(resource);
	item->state = LoadState::Done;
}

bool Resources::exists(Id path) const { return find(path) || (_data && _data->find(path.text())); }

std::vector<Id> Resources::paths_in(std::string_view folder) const {
	std::string start(folder);
	if (!start.empty() && !start.ends_with('/')) start += '/';
	std::set<Id> paths;
	for (int i = 0; _data && i < _data->size(); i++)
		if (_data->path(i).starts_with(start)) paths.insert(Id(_data->path(i)));
	for (auto& [path, item] : _items)
		if (path.text().starts_with(start)) paths.insert(path);
	return {paths.begin(), paths.end()};
}

bool Resources::request(Id path) {
	Item* wanted = item(path);
	if (!wanted || wanted->state == LoadState::Failed) return false;
	if (wanted->state == LoadState::Unknown && !wanted->is_requested) {
		wanted->is_requested = true;
		_requested.push_back(wanted);
	}
	return true;
}

LoadState Resources::state(Id path) const {
	auto found = find(path);
	if (!found) return LoadState::Unknown;
	return found->state == LoadState::Unknown && found->is_requested ? LoadState::Loading : found->state;
}

double Resources::fraction(Id path) const {
	auto found = find(path);
	if (!found) return 0;
	return found->state == LoadState::Done ? 1 : found->fraction;
}

void Resources::work(double seconds) {
	using Clock = std::chrono::steady_clock;
	auto end = Clock::now() + std::chrono::duration<double>(seconds);
	do {
		if (_open.empty()) {
			if (_requested.empty()) return;
			if (_requested.front()->state == LoadState::Unknown) _open.push_back(_requested.front());
			_requested.pop_front();
		} else
			step();
	} while (Clock::now() < end);
}

std::vector<std::string> Resources::check() {
	std::vector<std::string> problems;
	_problems = &problems;
	for (Id path : paths_in("")) load(path);
	_problems = nullptr;
	return problems;
}
