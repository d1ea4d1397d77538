#pragma once
#include "engine/std.h"

struct LocalTime {
	int year = 1970, month = 1, day = 1; // Months and days count from 1.
	int hour = 0, minute = 0, second = 0;
	int weekday = 4; // Sunday is 0.
	bool operator==(const LocalTime&) const = default;
	// As text, such as "2025-03-09".
	std::string date() const;
};

// Gives the current time. Tests can replace the machine's time by one that moves only when they call advance().
class Clock {
public:
	Clock();

	// The time since the clock was created, minus the time removed by leave_out(). For waits and time-outs.
	std::int64_t microseconds() const;
	std::int64_t milliseconds() const { return microseconds() / 1000; }
	// Whole seconds since 1970 by the machine's clock, which the player can set.
	std::int64_t unix_seconds() const;
	LocalTime local() const { return local(unix_seconds()); }
	LocalTime local(std::int64_t unix_seconds) const;

	// Subtracts `seconds` from microseconds(). Called after the machine was suspended, so that this time does not count
	// for waits.
	void leave_out(double seconds);

	// Replaces the machine's time, for tests. The time then stands still at `unix_seconds` until advance() is called.
	void replace(std::int64_t unix_seconds, int zone_minutes = 0);
	bool replaced() const { return _replaced.has_value(); }
	// Moves a replaced clock forward. Does nothing if the clock was not replaced.
	void advance(double seconds);

private:
	struct Replaced {
		std::int64_t microseconds, unix_microseconds;
		int zone_minutes;
	};
	std::int64_t _start;
	std::optional<Replaced> _replaced;
};
