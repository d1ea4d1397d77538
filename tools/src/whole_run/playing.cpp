/*
 * Plays a stretch in a forked child and passes its messages through a pipe, one line of JSON each.
 * The parent calls `hear` until nothing comes, then `well` for the exit status.
 */
#include "tools/src/whole_run/playing.h"
#include "engine/system/json.h"
#include <csignal>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

void tell(int to, const Value& value) {
	std::string line = write_json(value) + "\n";
	for (std::size_t at = 0; at < line.size();) {
		// `write` may take only a part of the line; the loop sends the rest.
		auto written = write(to, line.data() + at, line.size() - at);
		if (written <= 0) _exit(1);
		at += std::size_t(written);
	}
}

Playing::Playing(Stretch stretch) {
	int ends[2];
	if (pipe(ends) != 0) std::perror("pipe"), std::exit(1);
	_process = fork();
	if (_process < 0) std::perror("fork"), std::exit(1);
	if (_process == 0) {
		close(ends[0]);
		stretch.listener = ends[1];
		tell(ends[1], play(stretch));
		_exit(0);
	}
	// While the parent held this end open, `read` would never report the end of the pipe.
	close(ends[1]);
	_ear = ends[0];
}

Playing::~Playing() {
	// Closed before the wait, so that a child that still writes fails instead of blocking on a
	// full pipe.
	close(_ear);
	well();
}

std::optional<Value> Playing::hear(Time until) {
	while (true) {
		if (auto end = _heard.find('\n'); end != _heard.npos) {
			auto value = parse_json(std::string_view(_heard).substr(0, end));
			_heard.erase(0, end + 1);
			return value;
		}
		timespec rest{};
		if (until != Time::max()) {
			auto left = std::max<std::int64_t>((until - Time::clock::now()) / std::chrono::nanoseconds(1), 0);
			rest = {left / 1'000'000'000, left % 1'000'000'000};
		}
		pollfd ear{_ear, POLLIN, 0};
		if (ppoll(&ear, 1, until == Time::max() ? nullptr : &rest, nullptr) <= 0) return {};
		char part[65536];
		auto size = read(_ear, part, sizeof part);
		if (size <= 0) return {};
		_heard.append(part, std::size_t(size));
	}
}

void Playing::kill() { ::kill(_process, SIGKILL); }

bool Playing::well() {
	// A process can be waited for only once, so its status is kept for later calls.
	if (!_status) waitpid(_process, &_status.emplace(), 0);
	return _status == 0;
}
