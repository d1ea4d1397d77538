#pragma once
#include "engine/std.h"

// The machine that the game runs on.
class Device {
public:
	Device() = default;
	// Stores the command line arguments after "--" for arguments().
	Device(int argc, char** argv);

	std::string system_name() const;
	std::string model() const;
	// Name of the graphics card or software that draws; set by the renderer when it starts.
	std::string renderer = "none";
	std::string display_driver() const;
	// An id that is the same on every start and does not reveal the machine's own id. Empty if the machine has no id.
	std::string id() const;
	const std::vector<std::string>& arguments() const { return _arguments; }
	bool has_argument(std::string_view argument) const {
		return std::ranges::find(_arguments, argument) != _arguments.end();
	}

	// Vibrates all connected game controllers; does nothing without one. The strength runs from 0 to 1.
	void vibrate(int milliseconds, double strength = 1);
	// Opens a link (http or https only) in the browser. Returns whether that worked.
	bool open_link(const std::string& link);

	// Tests set these to replace the machine's real values and actions.
	std::optional<std::string> pretended_system, pretended_model;
	std::function<void(int milliseconds, double strength)> vibrator;
	std::function<bool(const std::string& link)> link_opener;

private:
	std::vector<std::string> _arguments;
};
