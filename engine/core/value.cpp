#include "engine/core/value.h"

namespace {
constexpr std::size_t indexed_from = 24;
const Value null_value;
}

Value::Value(List v) : _data(std::make_unique<List>(std::move(v))) {}
Value::Value(Dict v) : _data(std::make_unique<Dict>(std::move(v))) {}
Value::Value(Value&&) noexcept = default;
Value::~Value() = default;

Value::Value(const Value& other) {
	switch (other.kind()) {
	case Kind::Null: break;
	case Kind::Bool: _data = *other.as_bool(); break;
	case Kind::Int: _data = std::get<std::int64_t>(other._data); break;
	case Kind::Real: _data = std::get<double>(other._data); break;
	case Kind::Text: _data = *other.as_text(); break;
	case Kind::List: _data = std::make_unique<List>(*other.as_list()); break;
	case Kind::Dict: _data = std::make_unique<Dict>(*other.as_dict()); break;
	}
}

Value& Value::operator=(Value other) noexcept {
	_data.swap(other._data);
	return *this;
}

const Value::List* Value::as_list() const {
	auto p = std::get_if<std::unique_ptr<List>>(&_data);
	return p ? p->get() : nullptr;
}
Value::List* Value::as_list() { return const_cast<List*>(std::as_const(*this).as_list()); }
const Value::Dict* Value::as_dict() const {
	auto p = std::get_if<std::unique_ptr<Dict>>(&_data);
	return p ? p->get() : nullptr;
}
Value::Dict* Value::as_dict() { return const_cast<Dict*>(std::as_const(*this).as_dict()); }

std::optional<std::int64_t> Value::as_int() const {
	if (auto i = std::get_if<std::int64_t>(&_data)) return *i;
	auto r = std::get_if<double>(&_data);
	if (!r || std::trunc(*r) != *r || *r < -9223372036854775808.0 || *r >= 9223372036854775808.0) return {};
	return std::int64_t(*r);
}

std::optional<double> Value::as_real() const {
	if (auto r = std::get_if<double>(&_data)) return *r;
	if (auto i = std::get_if<std::int64_t>(&_data)) return double(*i);
	return {};
}

const Value& Value::operator[](std::string_view key) const {
	auto dict = as_dict();
	auto entry = dict ? dict->find(key) : nullptr;
	return entry ? *entry : null_value;
}

bool Value::get(std::string_view key, bool otherwise) const {
	auto v = (*this)[key].as_bool();
	return v ? *v : otherwise;
}
std::int64_t Value::get(std::string_view key, std::int64_t otherwise) const {
	return (*this)[key].as_int().value_or(otherwise);
}
double Value::get(std::string_view key, double otherwise) const { return (*this)[key].as_real().value_or(otherwise); }
std::string Value::get(std::string_view key, const char* otherwise) const {
	auto v = (*this)[key].as_text();
	return v ? *v : otherwise;
}

bool operator==(const Value& a, const Value& b) {
	if (a.kind() != b.kind()) return false;
	if (auto list = a.as_list()) return *list == *b.as_list();
	if (auto dict = a.as_dict()) {
		auto& other = *b.as_dict();
		return dict->size() == other.size() && std::ranges::all_of(*dict, [&](auto& entry) {
			       auto found = other.find(entry.first);
			       return found && *found == entry.second;
		       });
	}
	return a._data == b._data;
}

Value::Dict::Dict(std::initializer_list<Entry> entries) {
	for (auto& [key, value] : entries) set(key, value);
}

const Value* Value::Dict::find(std::string_view key) const {
	if (_index.empty()) {
		for (auto& entry : _entries)
			if (entry.first == key) return &entry.second;
		return nullptr;
	}
	auto found = _index.find(Id::hash(key));
	if (found == _index.end()) return nullptr;
	for (auto i : found->second)
		if (_entries[i].first == key) return &_entries[i].second;
	return nullptr;
}
Value* Value::Dict::find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).find(key)); }

Value& Value::Dict::operator[](std::string_view key) {
	if (auto found = find(key)) return *found;
	_entries.emplace_back(std::string(key), Value());
	if (!_index.empty())
		_index[Id::hash(key)].push_back(std::uint32_t(_entries.size() - 1));
	else if (_entries.size() >= indexed_from)
		reindex();
	return _entries.back().second;
}

bool Value::Dict::erase(std::string_view key) {
	auto found = find(key);
	if (!found) return false;
	_entries.erase(std::ranges::find_if(_entries, [&](auto& entry) { return &entry.second == found; }));
	reindex();
	return true;
}

void Value::Dict::clear() {
	_entries.clear();
	_index.clear();
}

void Value::Dict::reindex() {
	_index.clear();
	if (_entries.size() < indexed_from) return;
	for (std::size_t i = 0; i < _entries.size(); i++) _index[Id::hash(_entries[i].first)].push_back(std::uint32_t(i));
}
