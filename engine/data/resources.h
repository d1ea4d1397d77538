#pragma once
#include "engine/core/resource.h"
#include "engine/data/data_file.h"

enum class LoadState : std::uint8_t { Unknown, Loading, Done, Failed };

// All definitions of the game by their paths below data/. Each is made once, with everything it refers to, and kept; so
// it can be compared by identity. An entry whose class is a node's becomes a PackedScene.
class Resources {
public:
	explicit Resources(std::shared_ptr<const DataFile> data = nullptr);
	~Resources();
	Resources(const Resources&) = delete;
	Resources& operator=(const Resources&) = delete;

	// Null where there is no such entry or it is of another kind.
	Res<Resource> load(Id path);
	template <class T> Res<T> load(Id path) { return load(path).template as<T>(); }
	// For definitions that code has made. They take the place of the data's own.
	void add(Id path, Res<Resource> resource);

	bool exists(Id path) const;
	bool in_memory(Id path) const { return state(path) == LoadState::Done; }
	// Everything below a folder, sorted; an empty one means all there is.
	std::vector<Id> paths_in(std::string_view folder) const;

	// In the background: the tree gives it a little time in every frame. Answers false where there is no such entry.
	bool request(Id path);
	LoadState state(Id path) const;
	// How much of a requested one is there, from 0 to 1.
	double fraction(Id path) const;
	void work(double seconds);

	// Makes what a definition describes, without its fields. Null after telling the reader what is wrong.
	static Resource* make(const Value& definition, const ClassInfo& expected, FieldReader& reader);

	// Loads everything and tells each mistake with its file and line.
	std::vector<std::string> check();

private:
	struct Item;
	class Reader;
	std::shared_ptr<const DataFile> _data;
	std::unordered_map<Id, std::unique_ptr<Item>> _items;
	std::deque<Item*> _requested;
	// What is being loaded, each for the sake of the one before it.
	std::vector<Item*> _open;
	std::vector<std::string>* _problems = nullptr;

	Item* find(Id path) const;
	// Made, but not yet filled, when it is first asked for.
	Item* item(Id path);
	void step();
	void finish();
	void tell(const std::string& problem);
};
