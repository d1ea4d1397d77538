/*
 * Times benchmarks with Google Benchmark and judges them mainly by the ratio between two of them.
 * main() gets the names from the Runner, lets the Table work through the wanted comparisons, and
 * then measures the benchmarks that belong to none. The Runner holds only its latest result, so
 * the Table takes a copy before the next run. Each outcome becomes a row, and a single bad row
 * makes the exit code 1.
 */
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "tools/src/bench/bench.h"

// bench [--markdown] [NAME …]: runs all benchmarks, or those whose names contain one of the given ones, prints a table,
// and fails when a target was missed. With --markdown, it prints only benchmarks that are compared with another one.
namespace {
struct Result {
	double seconds = 0;
	std::optional<double> allocations;
	std::string error;
	std::string label; // what the benchmark has passed to SetLabel()
};

// Runs one benchmark at a time with Google Benchmark, and keeps its result instead of printing it.
class Runner : public benchmark::BenchmarkReporter {
public:
	Runner() { SetErrorStream(&_text); }

	// With the listing flag set, the library writes the names to the output stream instead of
	// running anything. The flag must be cleared again, or run() would only get a list.
	std::vector<std::string> names() {
		set("--benchmark_list_tests=true");
		SetOutputStream(&_text);
		benchmark::RunSpecifiedBenchmarks(this, ".");
		set("--benchmark_list_tests=false");
		std::vector<std::string> names;
		for (std::string name; std::getline(_text, name);) names.push_back(name);
		return names;
	}

	Result run(const std::string& name) {
		std::string pattern = "^";
		// Escapes what a regular expression would interpret. Without the anchors ^ and $,
		// "frame_callbacks" would also run "frame_callbacks_while_siblings_move".
		for (char c : name) pattern += std::string(std::strchr(".[]()*+?{}|^$\\", c) ? "\\" : "") + c;
		// Stays in place if the pattern matches nothing, because ReportRuns() isn't called then.
		_result = {.error = "there is no such benchmark"};
		benchmark::RunSpecifiedBenchmarks(this, pattern + "$");
		return _result;
	}

private:
	// Returning false would make the library skip the benchmarks.
	bool ReportContext(const Context&) override { return true; }
	void ReportRuns(const std::vector<Run>& runs) override {
		const Run& run = runs.front();
		const bool by_itself = run.run_name.time_type == "manual_time"; // the benchmark measures its time itself
		const double seconds = by_itself ? run.real_accumulated_time : run.cpu_accumulated_time;
		// The accumulated time covers all iterations, so it is divided by their number. A
		// benchmark that fails early can report 0 iterations, hence the lower limit of 1.
		_result = {
		    seconds / double(std::max<std::int64_t>(run.iterations, 1)), {}, run.error_message, run.report_label};
		if (auto counter = run.counters.find("allocations"); counter != run.counters.end())
			_result.allocations = counter->second;
	}
	static void set(std::string flag) {
		// Initialize() takes its arguments as mutable char pointers, so they need strings of their
		// own. At least 0.02 s per run keeps repeated rounds short.
		std::string program = "bench", time = "--benchmark_min_time=0.02";
		char* arguments[] = {program.data(), time.data(), flag.data(), nullptr};
		int count = 3;
		benchmark::Initialize(&count, arguments);
	}

	std::stringstream _text;
	Result _result;
};

// The value below which this share of the values lies.
double quantile(std::vector<double> values, double share) {
	// Rounds down: of 5 values, a share of 0.75 gives place 3, the fourth smallest. The values
	// must not be empty and the share must be below 1, or the place would be the end. nth_element
	// reorders, which is why the values are a copy.
	auto place = values.begin() + std::ptrdiff_t(double(values.size()) * share);
	std::ranges::nth_element(values, place);
	return *place;
}
double median(const std::vector<double>& values) { return quantile(values, 0.5); }

// Whether no more rounds are needed: the middle half of the ratios hardly differ from each other, and all ratios lie
// on one side of the target.
bool agree(const std::vector<double>& ratios, double target) {
	constexpr std::size_t fewest = 5;
	constexpr double close = 0.04;
	if (ratios.size() < fewest) return false;
	auto [least, most] = std::ranges::minmax(ratios);
	// With a target of 3, the ratios 1.00, 1.01, 1.02, 1.03 and 1.50 suffice: all are below 3, and
	// 1.03 - 1.01 is less than 4 % of 1.02. The outlier doesn't count in the spread.
	return (most <= target || least > target) &&
	       quantile(ratios, 0.75) - quantile(ratios, 0.25) <= close * median(ratios);
}

std::string number(double value, const char* unit = "") { return formatted("%.3g%s", value, unit); }

// 2.5e-7 s becomes "250 ns". Milliseconds are the largest unit, so 2 s becomes "2e+03 ms".
std::string duration(double seconds) {
	if (seconds < 1e-6) return number(seconds * 1e9, " ns");
	return seconds < 1e-3 ? number(seconds * 1e6, " µs") : number(seconds * 1e3, " ms");
}

// The benchmark's name without the settings of its measurement.
std::string title(std::string name, double seconds, const std::string& label = "") {
	// Cuts from the setting to the end of the name. If it isn't found, npos is limited to the size
	// and nothing is erased.
	for (const char* setting : {"/process_time", "/manual_time", "/iterations:"})
		name.erase(std::min(name.find(setting), name.size()));
	std::ranges::replace(name, '_', ' ');
	return name + " (" + duration(seconds) + (label.empty() ? "" : ": " + label) + ")";
}

using Row = std::array<std::string, 6>;

// Collects the rows below a header and remembers whether all of them were ok.
class Table {
public:
	// Plays 5 to 11 rounds. Both benchmarks run in each round, so a slow spell of the machine
	// tends to affect both sides of a ratio. The label and the allocations come from the last
	// round.
	void compare(Runner& runner, const Comparison& comparison) {
		constexpr std::size_t most_rounds = 11;
		std::vector<double> seconds, other_seconds, ratios;
		Result result;
		while (ratios.size() < most_rounds && !agree(ratios, comparison.target)) {
			result = runner.run(comparison.measured);
			Result other = runner.run(comparison.other);
			if (result.error.empty()) result.error = other.error;
			if (!result.error.empty()) break;
			seconds.push_back(result.seconds);
			other_seconds.push_back(other.seconds);
			ratios.push_back(result.seconds / other.seconds);
		}
		if (!result.error.empty()) return add({comparison.measured, comparison.other, result.error}, false);
		double ratio = median(ratios);
		add({title(comparison.measured, median(seconds), result.label), title(comparison.other, median(other_seconds)),
		     number(ratio), number(comparison.target), allocations(result)},
		    ratio <= comparison.target && !result.allocations.value_or(0));
	}
	void measure(Runner& runner, const std::string& name) {
		Result result = runner.run(name);
		if (!result.error.empty()) return add({name, "", result.error}, false);
		add({title(name, result.seconds), "", result.label, "", allocations(result)}, !result.allocations.value_or(0));
	}
	void print(bool markdown) const {
		std::array<std::size_t, 6> widths{};
		// Counts characters, not bytes, since "µ" takes two bytes in UTF-8.
		for (const Row& row : _rows)
			for (std::size_t i = 0; i < row.size(); i++) widths[i] = std::max(widths[i], character_count(row[i]));
		for (const Row& row : _rows) {
			std::string line = markdown ? "| " : "";
			for (std::size_t i = 0; i < row.size(); i++)
				line += row[i] + std::string(widths[i] - character_count(row[i]), ' ') + (markdown ? " | " : "  ");
			line.erase(line.find_last_not_of(' ') + 1);
			std::puts(line.c_str());
			if (markdown && &row == &_rows.front()) std::puts("|---|---|---|---|---|---|");
		}
	}
	// A table with only its header fails too, so a mistyped name doesn't look like a success.
	bool all_ok() const { return _all_ok && _rows.size() > 1; }

private:
	static std::string allocations(const Result& result) {
		return result.allocations ? number(*result.allocations) : "";
	}
	void add(Row row, bool ok) {
		// Overwrites the last column, which callers leave empty.
		row.back() = ok ? "ok" : "MISSED";
		_rows.push_back(std::move(row));
		_all_ok &= ok;
	}

	std::vector<Row> _rows = {{"measured", "compared with", "ratio", "target", "allocations", ""}};
	bool _all_ok = true;
};
}

int main(int argc, char** argv) {
	std::vector<std::string> wanted(argv + 1, argv + argc);
	bool markdown = std::erase(wanted, "--markdown") > 0;
	auto is_wanted = [&](const std::string& name) {
		return wanted.empty() ||
		       std::ranges::any_of(wanted, [&](auto& part) { return name.find(part) != std::string::npos; });
	};

	LogCapture log; // keeps the game's log out of the table
	Runner runner;
	auto alone = runner.names();
	if (wanted.empty()) std::erase_if(alone, [](auto& name) { return OnlyByName::all().contains(name); });
	Table table;
	for (const Comparison& comparison : Comparison::all()) {
		// Removed even if the pair isn't wanted, so that neither half is measured alone below.
		// Naming one half runs both.
		std::erase_if(alone, [&](auto& name) { return name == comparison.measured || name == comparison.other; });
		if (is_wanted(comparison.measured) || is_wanted(comparison.other)) table.compare(runner, comparison);
	}
	for (const std::string& name : alone)
		if (is_wanted(name) && !markdown) table.measure(runner, name);
	table.print(markdown);
	for (auto& line : log.lines())
		if (line.level != LogLevel::Info) std::fprintf(stderr, "%s\n", line.text.c_str());
	return table.all_ok() ? 0 : 1;
}
