#pragma once
#include "tests/kit.h"

// Writes the file with the keys for other companies' services (test values). Call it before the first frame, in which
// the services read the file.
inline void give_keys(Tree& tree) {
	tree.files().write("platform.json", R"({"TAPTAP_CLIENT_ID": "key1", "TAPTAP_CLIENT_TOKEN": "key2",
		"UMENG_APPKEY": "key3", "ADUP_APP_ID": "key4", "ADUP_APP_KEY": "key5", "ADUP_PLACEMENT_ID": "key6"})");
}

// Fails if a key appears in the log or in a file that the game has written.
inline void expect_no_key(Tree& tree, const LogCapture& log) {
	for (auto& line : log.lines()) EXPECT_EQ(line.text.find("key"), std::string::npos) << line.text;
	const std::filesystem::path keys = tree.files().absolute("platform.json");
	for (auto& entry : std::filesystem::recursive_directory_iterator(keys.parent_path())) {
		if (!entry.is_regular_file() || entry.path() == keys) continue;
		auto bytes = tree.files().read(entry.path().string()).bytes;
		for (auto key : {"key1", "key2", "key3", "key4", "key5", "key6"})
			EXPECT_EQ(bytes.find(key), std::string::npos) << entry.path();
	}
}
