/*
 * Reads and writes UTF-8 one character at a time, and turns hashes, numbers and printf formats
 * into strings. sound_length() decides what counts as a valid character for all functions that
 * walk through a text. Those that go on after damage take a single byte as one character, so every
 * step shortens the text and the loops end.
 */
#include "engine/system/text.h"
#include <charconv>
#include <sodium.h>

namespace {
constexpr char32_t damaged = 0xFFFD;

// Returns the length in bytes of the first character; 0 if it is not valid UTF-8.
int sound_length(std::string_view text) {
	// Bytes past the end read as 0, which never counts as a following byte, so a character that is
	// cut off is rejected. An empty text would give 1: callers must test for it first.
	auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
	auto follows = [&](std::size_t i) { return (byte(i) & 0xC0) == 0x80; };
	unsigned a = byte(0), b = byte(1);
	if (a < 0x80) return 1;
	// Bytes 80 to BF only continue a character, C0 and C1 could only begin over-long forms, and
	// those above F4 lie beyond U+10FFFF.
	if (a < 0xC2 || a > 0xF4 || !follows(1)) return 0;
	if (a < 0xE0) return 2;
	if (!follows(2)) return 0;
	// Reject over-long forms, halves of surrogate pairs, and characters beyond U+10FFFF.
	if (a < 0xF0) return (a == 0xE0 && b < 0xA0) || (a == 0xED && b >= 0xA0) ? 0 : 3;
	if (!follows(3)) return 0;
	return (a == 0xF0 && b < 0x90) || (a == 0xF4 && b >= 0x90) ? 0 : 4;
}
}

char32_t next_character(std::string_view& text) {
	if (text.empty()) return 0;
	int length = sound_length(text);
	if (length == 0) {
		// Only one byte goes, so that a valid character right after the damage survives: E4 41
		// gives U+FFFD, then A.
		text.remove_prefix(1);
		return damaged;
	}
	auto byte = [&](int i) { return static_cast<unsigned char>(text[std::size_t(i)]); };
	// The mask keeps the first byte's data bits, five for length 2 down to three for length 4. C3
	// A9 gives 3, then 3 << 6 | 0x29 = U+00E9.
	char32_t c = length == 1 ? byte(0) : byte(0) & (0xFFu >> (length + 1));
	for (int i = 1; i < length; i++) c = c << 6 | (byte(i) & 0x3Fu);
	text.remove_prefix(std::size_t(length));
	return c;
}

// The first byte carries the highest bits and each following byte six more. Longer forms fall
// through to the shorter ones' last steps: U+20AC gives E2, 82, AC.
void append_character(std::string& text, char32_t c) {
	auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
	if (c < 0x80) return add(c);
	if (c < 0x800)
		add(0xC0 | c >> 6);
	else {
		if (c < 0x10000)
			add(0xE0 | c >> 12);
		else {
			add(0xF0 | c >> 18);
			add(0x80 | (c >> 12 & 0x3F));
		}
		add(0x80 | (c >> 6 & 0x3F));
	}
	add(0x80 | (c & 0x3F));
}

std::size_t character_count(std::string_view text) {
	std::size_t count = 0;
	while (!text.empty()) {
		next_character(text);
		count++;
	}
	return count;
}

std::string_view characters(std::string_view text, std::size_t from, std::size_t count) {
	for (; from > 0 && !text.empty(); from--) next_character(text);
	std::string_view rest = text;
	for (; count > 0 && !rest.empty(); count--) next_character(rest);
	// The result points into the caller's bytes and keeps damaged ones as they are. If `from` lies
	// past the end, it is empty.
	return text.substr(0, text.size() - rest.size());
}

bool is_utf8(std::string_view text) {
	while (!text.empty()) {
		int length = sound_length(text);
		if (length == 0) return false;
		text.remove_prefix(std::size_t(length));
	}
	return true;
}

std::string repaired_utf8(std::string_view text) {
	std::string out;
	while (!text.empty()) append_character(out, next_character(text));
	return out;
}

std::string_view trimmed(std::string_view text) {
	constexpr std::string_view spaces = " \t\r\n\v\f";
	auto first = text.find_first_not_of(spaces);
	// Without this, substr() would throw for a blank text.
	if (first == text.npos) return {};
	return text.substr(first, text.find_last_not_of(spaces) - first + 1);
}

std::string first_text(std::initializer_list<std::string_view> texts) {
	for (auto text : texts)
		if (auto found = trimmed(text); !found.empty()) return std::string(found);
	return {};
}

std::string sha256(std::string_view bytes) {
	unsigned char hash[crypto_hash_sha256_BYTES];
	crypto_hash_sha256(hash, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
	// Two digits for each byte, and the closing zero that sodium_bin2hex() writes.
	char digits[sizeof hash * 2 + 1];
	sodium_bin2hex(digits, sizeof digits, hash, sizeof hash);
	return digits;
}

std::string real_text(double value) {
	// The shortest form of a double needs at most 24 characters, so the call cannot run out of
	// room. It writes no closing zero, hence the explicit end.
	char digits[32];
	auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
	return {digits, end};
}

std::string formatted(const char* format, ...) {
	va_list arguments;
	va_start(arguments, format);
	std::string text = formatted_list(format, arguments);
	va_end(arguments);
	return text;
}

std::string formatted_list(const char* format, va_list arguments) {
	va_list measure;
	// Measuring uses up an argument list, so it works on a copy and leaves the original for the
	// second pass.
	va_copy(measure, arguments);
	std::string text(std::size_t(std::max(0, std::vsnprintf(nullptr, 0, format, measure))), '\0');
	va_end(measure);
	// The additional byte is the closing zero, which lands on the string's own terminator. If
	// measuring failed, the size is 0 and the text stays empty.
	std::vsnprintf(text.data(), text.size() + 1, format, arguments);
	return text;
}
