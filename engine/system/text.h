#pragma once
#include "engine/std.h"
#include <cstdarg>

// Characters of UTF-8 text, hashes, and numbers as text.

// Removes the first character from the text and returns it. For an invalid character, removes one byte and returns
// U+FFFD. For an empty text, returns 0.
char32_t next_character(std::string_view& text);
void append_character(std::string& text, char32_t character);
std::size_t character_count(std::string_view text);
// The part that begins at character number `from` and has at most `count` characters.
std::string_view characters(std::string_view text, std::size_t from, std::size_t count = std::string_view::npos);
bool is_utf8(std::string_view text);
// The same text with U+FFFD in place of every damaged byte.
std::string repaired_utf8(std::string_view text);

// Returns the text without spaces, tabs and line ends at its beginning and end.
std::string_view trimmed(std::string_view text);
// The first text that is not blank, trimmed; empty when all are blank.
std::string first_text(std::initializer_list<std::string_view> texts);

// Returns the hash as 64 lower-case hexadecimal digits.
std::string sha256(std::string_view bytes);

// Writes a number with as few digits as possible, so that reading them gives exactly the same number: 3, 0.1, 1e+30.
std::string real_text(double value);
// Formats a text like printf.
[[gnu::format(printf, 1, 2)]] std::string formatted(const char* format, ...);
std::string formatted_list(const char* format, va_list arguments);
