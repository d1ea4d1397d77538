#include "engine/system/log.h"
#include "engine/system/text.h"

namespace {
LogCapture* capture = nullptr;
}

void log_line(LogLevel level, const char* format, va_list arguments) {
	std::string text = formatted_list(format, arguments);
	if (capture) {
		capture->_lines.push_back({level, std::move(text)});
		return;
	}
	static constexpr const char* prefixes[] = {"", "WARNING: ", "ERROR: "};
	std::fprintf(level == LogLevel::Info ? stdout : stderr, "%s%s\n", prefixes[int(level)], text.c_str());
}

#define LOG(name, level)                                                                                               \
	void name(const char* format, ...) {                                                                               \
		va_list arguments;                                                                                             \
		va_start(arguments, format);                                                                                   \
		log_line(level, format, arguments);                                                                            \
		va_end(arguments);                                                                                             \
	}
LOG(log_info, LogLevel::Info)
LOG(log_warning, LogLevel::Warning)
LOG(log_error, LogLevel::Error)

LogCapture::LogCapture() : _outer(std::exchange(capture, this)) {}
LogCapture::~LogCapture() { capture = _outer; }

int LogCapture::count(LogLevel level) const {
	return int(std::ranges::count_if(_lines, [&](const Line& line) { return line.level == level; }));
}

bool LogCapture::has(LogLevel level, std::string_view part) const {
	return std::ranges::any_of(
	    _lines, [&](const Line& line) { return line.level == level && line.text.find(part) != std::string::npos; });
}
