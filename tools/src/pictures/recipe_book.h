#pragma once
#include "engine/data/data_file.h"
#include "engine/picture/recipe.h"

// All picture recipes of the compiled data.
class RecipeBook : FieldReader {
public:
	explicit RecipeBook(const DataFile& data);
	const std::vector<Res<PictureRecipe>>& recipes() const { return _recipes; }
	int errors() const { return _errors; }

private:
	Resource* resource(const Value& value, const ClassInfo& expected) override;
	void node(const Value&, void*, const FieldType&) override {}
	void error(std::string text) override;
	void enter(std::string_view key) override { _way.emplace_back(key); }
	void enter(std::size_t index) override { _way.push_back(std::to_string(index)); }
	void leave() override { _way.pop_back(); }
	PictureRecipe* load(std::string_view path);

	const DataFile& _data;
	std::vector<Res<PictureRecipe>> _recipes;
	std::map<std::string, PictureRecipe*, std::less<>> _by_path;
	std::vector<std::string> _way;
	int _entry = 0, _errors = 0;
};
