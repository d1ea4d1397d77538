#pragma once
#include "engine/core/resource.h"
#include "engine/data/data_file.h"

enum class LoadState : std::uint8_t { Unknown, Loading, Done, Failed };

// All definitions of the game by their paths below data/. Each is loaded once, together with everything it refers to,
// and then kept, so two definitions are the same if they are the same object. An entry whose class is a node class
// becomes a PackedScene.
class Resources {
public:
	explicit Resources(std::shared_ptr<const DataFile> data = nullptr);
	~Resources();
	Resources(const Resources&) = delete;
	Resources& operator=(const Resources&) = delete;

	// Null if there is no such entry or it is not a T.
	Res<Resource> load(Id path);
	template <class T> Res<T> load(Id path) { return load(path).template as<T>(); }
	// Adds a definition made by code. If the data contain a definition with the same path, the new one is used instead.
	void add(Id path, Res<Resource> resource);

	bool exists(Id path) const;
	bool in_memory(Id path) const { return state(path) == LoadState::Done; }
	// The paths of all entries below a folder, sorted; an empty folder means all entries.
	std::vector<Id> paths_in(std::string_view folder) const;

	// Loads a definition in the background: the tree calls work() for a short time in every frame. Returns false if
	// there is no such entry.
	bool request(Id path);
	LoadState state(Id path) const;
	// How much of a requested definition has been loaded, from 0 to 1.
	double fraction(Id path) const;
	void work(double seconds);

	// Makes the object for a definition without reading its fields. Reports an error to the reader and returns null if
	// that fails.
	static Resource* make(const Value& definition, const ClassInfo& expected, FieldReader& reader);

	// Loads all entries and returns all errors, each with its file and line.
	std::vector<std::string> check();

private:
	struct Item;
	class Reader;
	std::shared_ptr<const DataFile> _data;
	std::unordered_map<Id, std::unique_ptr<Item>> _items;
	std::deque<Item*> _requested;
	// A stack of the entries that are being loaded: each one is needed by the one before it.
	std::vector<Item*> _open;
	std::vector<std::string>* _problems = nullptr;

	Item* find(Id path) const;
	// Returns the item for a path; the first call makes it. step() reads the fields later.
	Item* item(Id path);
	void step();
	void finish();
	void tell(const std::string& problem);
};
