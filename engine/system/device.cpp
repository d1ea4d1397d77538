#include "engine/system/device.h"
#include "engine/system/text.h"
#include <fstream>
#include <SDL.h>

namespace {
std::string first_line(const char* path) {
	std::string line;
	std::ifstream file(path);
	std::getline(file, line);
	while (!line.empty() && std::isspace(static_cast<unsigned char>(line.back()))) line.pop_back();
	return line;
}

// Rejects links with blanks, quotes or control characters: the program that opens the link could read the text after
// them as an option or a command.
bool is_web_link(std::string_view link) {
	std::string_view rest;
	for (std::string_view scheme : {"http://", "https://"})
		if (link.starts_with(scheme)) rest = link.substr(scheme.size());
	return !rest.empty() &&
	       std::ranges::none_of(rest, [](unsigned char c) { return c <= ' ' || c == 0x7F || c == '"' || c == '\\'; });
}
}

Device::Device(int argc, char** argv) {
	int i = 1;
	while (i < argc && std::string_view(argv[i]) != "--") i++;
	for (i++; i < argc; i++) _arguments.emplace_back(argv[i]);
}

std::string Device::system_name() const { return pretended_system.value_or(SDL_GetPlatform()); }

std::string Device::model() const {
	if (pretended_model) return *pretended_model;
	for (auto path : {"/sys/devices/virtual/dmi/id/product_name", "/sys/firmware/devicetree/base/model"})
		if (auto name = first_line(path); !name.empty()) return name;
	return "unknown";
}

std::string Device::display_driver() const {
	auto name = SDL_GetCurrentVideoDriver();
	return name ? name : "none";
}

std::string Device::id() const {
	for (auto path : {"/etc/machine-id", "/var/lib/dbus/machine-id"})
		if (auto id = first_line(path); !id.empty()) return sha256("device " + id);
	return {};
}

void Device::vibrate(int milliseconds, double strength) {
	if (vibrator) return vibrator(milliseconds, strength);
	if (!SDL_WasInit(SDL_INIT_GAMECONTROLLER)) return;
	auto force = Uint16(std::clamp(strength, 0.0, 1.0) * 0xFFFF);
	for (int i = 0; i < SDL_NumJoysticks(); i++) {
		// This is null if the game has not opened the controller.
		auto controller = SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(i));
		if (controller) SDL_GameControllerRumble(controller, force, force, Uint32(std::max(milliseconds, 0)));
	}
}

bool Device::open_link(const std::string& link) {
	if (!is_web_link(link)) return false;
	return link_opener ? link_opener(link) : SDL_OpenURL(link.c_str()) == 0;
}
