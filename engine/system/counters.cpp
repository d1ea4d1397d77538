#include "engine/system/counters.h"
#include "engine/tree/node.h"
#include <fcntl.h>
#include <unistd.h>

std::size_t Counters::held_memory() {
	char text[128] = {};
	int file = ::open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
	if (file < 0) return 0;
	auto length = ::read(file, text, sizeof text - 1);
	::close(file);
	long all = 0, held = 0;
	if (length <= 0 || std::sscanf(text, "%ld %ld", &all, &held) != 2) return 0;
	return std::size_t(held) * std::size_t(::sysconf(_SC_PAGESIZE));
}

void Counters::frame_done() {
	frame_time = running.frame, fixed_time = running.fixed, drawing_time = running.drawing;
	running = {};
	nodes_outside = Node::count_outside();
	resources = object_table::count() - Node::count();
	_frames++;
	double passed = std::chrono::duration<double>(Clock::now() - _measured_since).count();
	if (passed < measured_for) return;
	frames_per_second = _frames / passed;
	memory = held_memory();
	_frames = 0;
	_measured_since = Clock::now();
}

std::map<Id, int> nodes_by_kind(const Node& top) {
	std::map<Id, int> counts;
	top.each([&](Node& node) { counts[node.class_info().name]++; }, true);
	return counts;
}
