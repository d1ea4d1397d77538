#pragma once
#include "tools/src/whole_run/stretch.h"
#include <sys/types.h>

// A process of its own that plays, and what it says meanwhile. The last thing that it says is the report of play().
class Playing {
public:
	using Time = std::chrono::steady_clock::time_point;

	explicit Playing(Stretch stretch);
	~Playing();
	Playing(const Playing&) = delete;
	Playing& operator=(const Playing&) = delete;

	// The next thing that it says. Nothing when it has said all, or stays silent up to this time.
	std::optional<Value> hear(Time until = Time::max());
	void kill();
	bool well(); // waits for its end; false when it crashed or was killed

private:
	pid_t _process;
	int _ear = -1;
	std::string _heard; // the beginning of a line that is not complete yet
	std::optional<int> _status;
};

// Writes the value as one line, for the process that listens at the other end.
void tell(int to, const Value& value);
