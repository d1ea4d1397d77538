#pragma once
#include "engine/std.h"

// The machine that the game runs on.
class Device {
public:
	Device() = default;
	// Keeps the arguments after "--".
	Device(int argc, char** argv);

	std::string system_name() const;
	std::string model() const;
	// What draws; set by the renderer when it starts.
	std::string renderer = "none";
	std::string display_driver() const;
	// The same on every start and no way back to the machine; empty where the machine has no identity.
	std::string id() const;
	const std::vector<std::string>& arguments() const { return _arguments; }
	bool has_argument(std::string_view argument) const {
		return std::ranges::find(_arguments, argument) != _arguments.end();
	}

	// Through the controllers that are plugged in; nothing without one. The strength runs from 0 to 1.
	void vibrate(int milliseconds, double strength = 1);
	// Only http and https. Answers whether something took the link.
	bool open_link(const std::string& link);

	// For tests, in place of the machine.
	std::optional<std::string> pretended_system, pretended_model;
	std::function<void(int milliseconds, double strength)> vibrator;
	std::function<bool(const std::string& link)> link_opener;

private:
	std::vector<std::string> _arguments;
};
