#pragma once
#include "engine/core/math.h"
#include "engine/core/object.h"

// A typed key of a record. Each subsystem declares its keys in its own headers; there is no central list.
template <class T> struct Key {
	Id name;
	consteval Key(const char* text) : name(text) {}
	explicit constexpr Key(Id id) : name(id) {}
};

enum class RecordType : std::uint8_t { Bool, Int, Real, Id, Vec2, Object, Other };

template <class T> consteval RecordType record_type() {
	if constexpr (std::same_as<T, bool>)
		return RecordType::Bool;
	else if constexpr (std::integral<T> || std::is_enum_v<T>)
		return RecordType::Int;
	else if constexpr (std::floating_point<T>)
		return RecordType::Real;
	else if constexpr (std::same_as<T, Id>)
		return RecordType::Id;
	else if constexpr (std::same_as<T, Vec2>)
		return RecordType::Vec2;
	else if constexpr (requires { typename T::RefTarget; })
		return RecordType::Object;
	else
		return RecordType::Other;
}

// A flat record of typed keys, such as the data that travels with a hit. A missing key is not the same as one with the
// value 0. Values are small and trivially copyable and are stored in the record itself, so copying a record is one
// block copy without allocation. Searches are fast, since they first compare only one byte of each key, for many keys
// in one step.
class Record {
public:
	static constexpr int capacity = 96;

	Record() {}
	Record(const Record& other) { *this = other; }
	Record& operator=(const Record& other) {
		if (this == &other) return *this;
		_size = other._size;
		std::memcpy(_tags, other._tags, (std::size_t(_size) + 15) / 16 * 16);
		std::memcpy(_slots, other._slots, sizeof(Slot) * std::size_t(_size));
		return *this;
	}

	template <class T> bool has(Key<T> key) const { return find(key.name) >= 0; }
	bool has(Id key) const { return find(key) >= 0; }

	template <class T> T get(Key<T> key, std::type_identity_t<T> otherwise = {}) const {
		int i = find(key.name);
		if (i < 0) return otherwise;
		if (_slots[i].type != record_type<T>()) return converted(i, otherwise);
		Stored<T> value;
		std::memcpy(static_cast<void*>(&value), _slots[i].value, sizeof value);
		return static_cast<T>(value);
	}

	template <class T> void set(Key<T> key, std::type_identity_t<T> value) {
		static_assert(std::is_trivially_copyable_v<T> && sizeof(T) <= sizeof(Slot::value));
		auto stored = static_cast<Stored<T>>(value);
		if (Slot* slot = place(key.name)) {
			slot->type = record_type<T>();
			std::memcpy(slot->value, static_cast<const void*>(&stored), sizeof stored);
		}
	}
	template <class T> void erase(Key<T> key) { erase(key.name); }
	void erase(Id key);

	// Reads a whole number, a real or a bool (0 or 1) as a double. Use this for keys whose names come from data, since
	// their types are not known. A value set with `set_number` can also be read with a typed key.
	std::optional<double> number(Id key) const { return number_at(find(key)); }
	void set_number(Id key, double value) { set(Key<double>(key), value); }

	// Copies all entries of another record into this one.
	void merge(const Record& other);
	int size() const { return _size; }
	bool empty() const { return _size == 0; }
	void clear() { _size = 0; }

private:
	// Whole numbers are stored as 64 bits and reals as doubles, so that `number()` can read them without the key's
	// type.
	template <class T>
	using Stored = std::conditional_t<record_type<T>() == RecordType::Int, std::int64_t,
	                                  std::conditional_t<record_type<T>() == RecordType::Real, double, T>>;
	struct Slot {
		Id key;
		RecordType type;
		alignas(8) std::byte value[16];
	};
	static constexpr std::uint8_t tag(Id key) { return std::uint8_t(key.hash()); }
	int find(Id key) const {
		typedef std::uint8_t Bytes __attribute__((vector_size(16), aligned(16)));
		typedef std::uint64_t Halves __attribute__((vector_size(16)));
		const Bytes wanted = tag(key) - Bytes{};
		for (int block = 0; block < _size; block += 16) {
			Halves equal = (Halves)(*reinterpret_cast<const Bytes*>(_tags + block) == wanted);
			for (int half = 0; half < 2; half++)
				for (std::uint64_t bits = equal[half]; bits;
				     bits &= ~(std::uint64_t(255) << (std::countr_zero(bits) & ~7))) {
					int i = block + half * 8 + std::countr_zero(bits) / 8;
					if (i < _size && _slots[i].key == key) return i;
				}
		}
		return -1;
	}
	Slot* place(Id key);
	std::optional<double> number_at(int slot) const;
	template <class T> T converted(int slot, T otherwise) const {
		constexpr RecordType type = record_type<T>();
		if constexpr (type != RecordType::Bool && type != RecordType::Int && type != RecordType::Real)
			return otherwise;
		else {
			auto number = number_at(slot);
			if (!number) return otherwise;
			if constexpr (type == RecordType::Int)
				return static_cast<T>(round_to_int(*number));
			else
				return static_cast<T>(*number);
		}
	}

	alignas(16) std::uint8_t _tags[capacity] = {};
	int _size = 0;
	union { // a union, so that new records and copies leave unused slots uninitialised
		Slot _slots[capacity];
	};
};
