#include "engine/core/record.h"
#include "engine/system/log.h"

Record::Slot* Record::place(Id key) {
	int i = find(key);
	if (i >= 0) return &_slots[i];
	if (_size == capacity) {
		log_error("[Record] no room for \"%s\"", key.c_str());
		return nullptr;
	}
	_tags[_size] = tag(key);
	Slot& slot = _slots[_size++];
	slot.key = key;
	return &slot;
}

void Record::erase(Id key) {
	int i = find(key);
	if (i < 0) return;
	std::memmove(_tags + i, _tags + i + 1, std::size_t(_size - i - 1));
	std::memmove(static_cast<void*>(_slots + i), _slots + i + 1, sizeof(Slot) * std::size_t(_size - i - 1));
	_size--;
}

std::optional<double> Record::number_at(int i) const {
	if (i < 0) return {};
	auto read = [&]<class T>(T value) {
		std::memcpy(&value, _slots[i].value, sizeof(T));
		return double(value);
	};
	switch (_slots[i].type) {
	case RecordType::Bool: return read(bool());
	case RecordType::Int: return read(std::int64_t());
	case RecordType::Real: return read(double());
	default: return {};
	}
}

void Record::merge(const Record& other) {
	for (int i = 0; i < other._size; i++)
		if (Slot* slot = place(other._slots[i].key)) *slot = other._slots[i];
}
