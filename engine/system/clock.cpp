#include "engine/system/clock.h"
#include "engine/core/math.h"
#include "engine/system/text.h"
#include <ctime>

namespace {
std::int64_t steady_microseconds() {
	using namespace std::chrono;
	return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

std::int64_t floor_to_seconds(std::int64_t microseconds) {
	return microseconds / 1'000'000 - (microseconds % 1'000'000 < 0 ? 1 : 0);
}
}

std::string LocalTime::date() const { return formatted("%04d-%02d-%02d", year, month, day); }

Clock::Clock() : _start(steady_microseconds()) {}

std::int64_t Clock::microseconds() const {
	return _replaced ? _replaced->microseconds : steady_microseconds() - _start;
}

std::int64_t Clock::unix_seconds() const {
	return _replaced ? floor_to_seconds(_replaced->unix_microseconds) : std::int64_t(std::time(nullptr));
}

LocalTime Clock::local(std::int64_t unix_seconds) const {
	std::time_t moment = unix_seconds + (_replaced ? _replaced->zone_minutes * 60 : 0);
	std::tm parts{};
	if (!(_replaced ? gmtime_r(&moment, &parts) : localtime_r(&moment, &parts))) return {};
	return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour,
	        parts.tm_min,         parts.tm_sec,     parts.tm_wday};
}

void Clock::leave_out(double seconds) {
	const std::int64_t slept = round_to_int(seconds * 1e6);
	_replaced ? _replaced->microseconds -= slept : _start += slept;
}

void Clock::replace(std::int64_t unix_seconds, int zone_minutes) {
	// A replaced clock begins at 0, so that values calculated from the time, such as random seeds, are the same in
	// every test run.
	std::int64_t now = _replaced ? _replaced->microseconds : 0;
	_replaced = Replaced{now, unix_seconds * 1'000'000, zone_minutes};
}

void Clock::advance(double seconds) {
	if (!_replaced) return;
	std::int64_t step = round_to_int(seconds * 1e6);
	_replaced->microseconds += step;
	_replaced->unix_microseconds += step;
}
