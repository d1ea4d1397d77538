#pragma once
#include "engine/core/id.h"

// What files and authored data are made of: null, bool, whole number, real, text, list, and dictionary with text keys
// in the order in which they were added. Game code does not work with values: they are converted to structs when they
// are read.
class Value {
public:
	using List = std::vector<Value>;
	class Dict;
	enum class Kind : std::uint8_t { Null, Bool, Int, Real, Text, List, Dict };
	// The limit for lists and dictionaries nested in each other. A file that nests deeper is damaged or malicious and
	// is not read.
	static constexpr int deepest = 64;

	Value() = default;
	Value(std::nullptr_t) {}
	Value(bool v) : _data(v) {}
	template <class T>
	requires(std::integral<T> && !std::same_as<T, bool>) Value(T v) : _data(static_cast<std::int64_t>(v)) {}
	Value(double v) : _data(v) {}
	Value(const char* v) : _data(std::string(v)) {}
	Value(std::string v) : _data(std::move(v)) {}
	Value(std::string_view v) : _data(std::string(v)) {}
	Value(Id v) : _data(v.str()) {}
	Value(List v);
	Value(Dict v);
	Value(const Value&);
	Value(Value&&) noexcept;
	// Also works if `other` is a part of this value.
	Value& operator=(Value other) noexcept;
	~Value();

	Kind kind() const { return Kind(_data.index()); }
	bool is_null() const { return kind() == Kind::Null; }
	bool is_number() const { return kind() == Kind::Int || kind() == Kind::Real; }

	// The functions as_…() return null or nothing if the value is of another kind.
	const bool* as_bool() const { return std::get_if<bool>(&_data); }
	const std::string* as_text() const { return std::get_if<std::string>(&_data); }
	const List* as_list() const;
	List* as_list();
	const Dict* as_dict() const;
	Dict* as_dict();
	// Returns a whole number. Also works for a real without a fraction, such as 3.0, if it fits into 64 bits.
	std::optional<std::int64_t> as_int() const;
	std::optional<double> as_real() const;

	// Returns the entry of a dictionary, or an empty value if there is no such key or this is not a dictionary.
	const Value& operator[](std::string_view key) const;
	// Returns the entry of a dictionary, or `otherwise` if the entry is missing or of another kind.
	bool get(std::string_view key, bool otherwise) const;
	std::int64_t get(std::string_view key, std::int64_t otherwise) const;
	std::int64_t get(std::string_view key, int otherwise) const { return get(key, std::int64_t(otherwise)); }
	double get(std::string_view key, double otherwise) const;
	std::string get(std::string_view key, const char* otherwise) const;

	// 3 and 3.0 are different values. Dictionaries with the same entries in a different order are equal.
	friend bool operator==(const Value&, const Value&);

private:
	std::variant<std::monostate, bool, std::int64_t, double, std::string, std::unique_ptr<List>, std::unique_ptr<Dict>>
	    _data;
};

class Value::Dict {
public:
	using Entry = std::pair<std::string, Value>;
	Dict() = default;
	Dict(std::initializer_list<Entry> entries);

	std::size_t size() const { return _entries.size(); }
	bool empty() const { return _entries.empty(); }
	bool has(std::string_view key) const { return find(key) != nullptr; }
	const Value* find(std::string_view key) const;
	Value* find(std::string_view key);
	// If the key is new, adds an empty value for it at the end.
	Value& operator[](std::string_view key);
	void set(std::string_view key, Value value) { (*this)[key] = std::move(value); }
	bool erase(std::string_view key);
	void clear();
	auto begin() const { return _entries.begin(); }
	auto end() const { return _entries.end(); }
	auto begin() { return _entries.begin(); }
	auto end() { return _entries.end(); }

private:
	std::vector<Entry> _entries;
	// Finds entries by the hash of their key. Empty in small dictionaries, which are searched from front to back.
	std::unordered_map<std::uint64_t, std::vector<std::uint32_t>> _index;
	void reindex();
};
