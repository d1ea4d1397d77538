#pragma once
#include "engine/core/math.h"
#include "engine/core/value.h"
#include "engine/system/log.h"
#include "engine/system/random.h"

struct Logbook;

// One monkey's time with the program: it is started, ended and started again on the same player's files.
class Session {
public:
	// `guided`: the monkey takes turns with a guide. `pictures`: the folder for pictures of faults; empty: none are
	// saved.
	Session(int seed, bool guided, std::string user_folder, std::string pictures, Logbook& book);
	~Session();
	// Plays, and returns how it went: faults, starts, actions, events, kills, endings, sought (how often the seeker had
	// to look for a way out), long_ways_out (seconds, by the place where the search began), scenes (seconds for which
	// each was on the screen).
	Value::Dict play(double minutes);

private:
	class Program;
	void tell_warnings();
	void fault(const std::string& what);

	int _seed;
	bool _guided;
	std::string _user_folder, _pictures;
	Logbook& _book;
	Random _random;
	LogCapture _log;
	std::size_t _log_read = 0;
	Vec2 _window{360, 780};
	std::int64_t _now = 1'750'000'000; // unix time
	double _time = 0;                  // seconds of play
	int _starts = 0, _events = 0, _kills = 0, _endings = 0, _sought = 0;
	std::map<std::string, double> _longest_ways; // in seconds, by the place where the search for a way out began
	std::map<std::string, int> _scenes;
	Value::Dict _faults; // for each fault's text: how often, when and where it came
	std::unique_ptr<Program> _program;
};
