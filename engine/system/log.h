#pragma once
#include "engine/std.h"
#include <cstdarg>

// The game's log. Information goes to standard output without a prefix, warnings and errors to standard error with one.
enum class LogLevel : std::uint8_t { Info, Warning, Error };

[[gnu::format(printf, 1, 2)]] void log_info(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void log_warning(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void log_error(const char* format, ...);

// For tests: while a LogCapture exists, log lines are stored in it instead of being printed.
class LogCapture {
public:
	struct Line {
		LogLevel level;
		std::string text;
	};
	LogCapture();
	~LogCapture();
	LogCapture(const LogCapture&) = delete;
	LogCapture& operator=(const LogCapture&) = delete;

	const std::vector<Line>& lines() const { return _lines; }
	int count(LogLevel level) const;
	bool has(LogLevel level, std::string_view part) const;

private:
	friend void log_line(LogLevel, const char*, va_list);
	std::vector<Line> _lines;
	LogCapture* _outer;
};
