#include "tools/src/pictures/recipe_book.h"
#include "engine/system/log.h"

RecipeBook::RecipeBook(const DataFile& data) : _data(data) {
	for (int i = 0; i < data.size(); i++) {
		if (data.path(i).starts_with("图片/")) load(data.path(i));
	}
}

PictureRecipe* RecipeBook::load(std::string_view path) {
	auto [known, fresh] = _by_path.try_emplace(std::string(path), nullptr);
	if (!fresh) return known->second;
	auto entry = _data.find(path);
	auto value = entry ? _data.value(*entry) : std::nullopt;
	if (!value) return nullptr;
	int outer_entry = std::exchange(_entry, *entry);
	std::vector<std::string> outer_way = std::exchange(_way, {});
	const ClassInfo* type = ClassInfo::find(Id(value->get("类", "")));
	Object* made = type && type->create && type->is(PictureRecipe::static_class()) ? type->create() : nullptr;
	if (auto recipe = static_cast<PictureRecipe*>(made)) {
		known->second = recipe;
		recipe->set_path(Id(path));
		_recipes.emplace_back(recipe);
		for (auto& [key, part] : *value->as_dict()) {
			if (key == "类" || key == "基于") continue;
			enter(key);
			if (auto field = type->field(Id(key))) field->read(recipe, part, *this);
			else error(type->name.str() + " has no field \"" + key + "\"");
			leave();
		}
	} else {
		error("this is no kind of picture");
	}
	_entry = outer_entry;
	_way = std::move(outer_way);
	return known->second;
}

Resource* RecipeBook::resource(const Value& value, const ClassInfo&) {
	PictureRecipe* recipe = value.as_text() ? load(*value.as_text()) : nullptr;
	if (!recipe) error("there is no such picture");
	return recipe;
}

void RecipeBook::error(std::string text) {
	_errors++;
	log_error("%s: %s", _data.place(_entry, _way).c_str(), text.c_str());
}
