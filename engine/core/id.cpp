#include "engine/core/id.h"

namespace {
struct Interned {
	std::unordered_map<std::uint64_t, std::unique_ptr<std::string>> texts;
};

Interned& interned() {
	static Interned table;
	return table;
}
}

Id::Id(std::string_view text) : _hash(hash(text)) {
	if (_hash == 0) return;
	auto& entry = interned().texts[_hash];
	if (!entry) entry = std::make_unique<std::string>(text);
	if (*entry != text) {
		std::fprintf(stderr, "two texts share one id: \"%s\" and \"%.*s\"\n", entry->c_str(), int(text.size()),
		             text.data());
		std::abort();
	}
	_text = entry->c_str();
}
