#pragma once
#include "tools/src/whole_run/stretch.h"
#include <sys/types.h>

// A process of its own that plays, and what it says meanwhile. Its last word is the report of play().
class Playing {
public:
	using Time = std::chrono::steady_clock::time_point;

	explicit Playing(Stretch stretch);
	~Playing();
	Playing(const Playing&) = delete;
	Playing& operator=(const Playing&) = delete;

	// Nothing when it has said all, or when it is later than that.
	std::optional<Value> hear(Time until = Time::max());
	void kill();
	bool well(); // waits for its end; false when it crashed or was killed

private:
	pid_t _process;
	int _ear = -1;
	std::string _heard; // up to the line that is still being said
	std::optional<int> _status;
};

// Says it to whoever listens at the other end, in a line.
void tell(int to, const Value& value);
