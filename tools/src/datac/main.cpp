#include "tools/src/datac/compiler.h"
#include <fstream>

// datac FOLDER FILE: compiles the authored data below a folder into the one file that the game reads.
int main(int argc, char** argv) {
	if (argc != 3) {
		std::fprintf(stderr, "datac FOLDER FILE\n");
		return 2;
	}
	auto data = compile_data(argv[1]);
	for (auto& problem : data.problems) std::fprintf(stderr, "%s\n", problem.c_str());
	if (!data.problems.empty()) return 1;
	std::ofstream file(argv[2], std::ios::binary);
	file.write(data.bytes.data(), std::streamsize(data.bytes.size()));
	if (!file.flush()) std::fprintf(stderr, "%s cannot be written\n", argv[2]);
	return file ? 0 : 1;
}
