#pragma once
#include "tools/src/whole_run/stretch.h"
#include <sys/types.h>

// Runs play() in a process of its own and receives its messages. The last message is the report of play().
class Playing {
public:
	using Time = std::chrono::steady_clock::time_point;

	explicit Playing(Stretch stretch);
	~Playing();
	Playing(const Playing&) = delete;
	Playing& operator=(const Playing&) = delete;

	// Waits for the next message. Returns nothing after the last message, or if none comes until this time.
	std::optional<Value> hear(Time until = Time::max());
	void kill();
	bool well(); // waits until the process has ended; false when it crashed or was killed

private:
	pid_t _process;
	int _ear = -1;
	std::string _heard; // the beginning of a line that is not complete yet
	std::optional<int> _status;
};

// Writes the value as one line, for the process that listens at the other end.
void tell(int to, const Value& value);
