/*
 * Turns the command line into a request and hands it to the table function that the first argument
 * names. Difficulties are checked against the game's own data, which are loaded only once the
 * table is known. A missing or unknown table, option, player or difficulty leads to the usage text
 * and exit code 2. Empty lists are filled before a table sees them.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/事件系统/event_system.h"
#include "engine/data/resources.h"
#include "engine/tree/packed_scene.h"
#include "tools/src/balance/tables.h"

// Plays many runs and tells how fair, long and rewarding the game is. See tools/balance.
namespace {
const std::map<std::string_view, void (*)(const Request&)> tables{
    {"fair", fair}, {"career", career}, {"varied", varied}, {"builds", builds}, {"shared", shared}};

// In the menu's order.
std::vector<Request::Difficulty> all_difficulties() {
	auto data = game_data();
	std::vector<Request::Difficulty> all;
	auto events = data->load<PackedScene>("Event_system")->make<Event_system>();
	for (auto& one : events->获取可用难度事件配置())
		all.push_back({one->难度标识.str(), one->难度显示名称, one->营地可选});
	return all;
}

// Options come in pairs of name and value; a name without a value gives no request. Repeating
// `--player` or `--difficulty` adds to the list, while repeating `--runs` or `--harder` replaces
// the value.
std::optional<Request> read(std::span<char*> arguments) {
	Request request;
	const auto all = all_difficulties();
	for (std::size_t i = 0; i < arguments.size(); i += 2) {
		const std::string_view option = arguments[i];
		if (i + 1 == arguments.size()) return {};
		const std::string value = arguments[i + 1];
		if (option == "--runs") {
			// Text that is no number becomes 0, which stands for the table's default.
			request.runs = std::atoi(value.c_str());
		} else if (option == "--player") {
			if (value != "fresh" && value != "experienced") return {};
			request.players.push_back(value);
		} else if (option == "--harder") {
			// atof gives 0 for text that is no number, so the check below refuses that too.
			request.harder = std::atof(value.c_str());
			if (request.harder <= 0) return {};
		} else if (option == "--difficulty") {
			auto known = std::ranges::find(all, value, &Request::Difficulty::id);
			if (known == all.end()) return {};
			request.difficulties.push_back(*known);
		} else
			return {};
	}
	if (request.players.empty()) request.players = {"fresh", "experienced"};
	if (request.difficulties.empty()) request.difficulties = all;
	return request;
}
}

int main(int count, char** arguments) {
	const auto all = std::span(arguments, std::size_t(count));
	// The count is checked first because all[1] needs it. A table found here also proves that
	// subspan(2) is within range.
	auto table = count > 1 ? tables.find(all[1]) : tables.end();
	auto request = table == tables.end() ? std::nullopt : read(all.subspan(2));
	if (!request) {
		std::fputs("balance TABLE [--runs N] [--difficulty ID]… [--player fresh|experienced]… [--harder FACTOR], "
		           "where TABLE is one of",
		           stderr);
		for (auto& [name, print] : tables) std::fprintf(stderr, " %s", std::string(name).c_str());
		std::fputs("\n", stderr);
		return 2;
	}
	table->second(*request);
	return 0;
}
