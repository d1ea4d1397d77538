#include "engine/data/data_file.h"
#include "engine/system/json.h"
#include "tools/src/datac/compiler.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {
using Files = std::map<std::string, std::string>;

CompiledData compile(const Files& files) {
	std::filesystem::path folder = testing::TempDir() + "data_test_" + std::to_string(getpid());
	for (auto& [name, text] : files) {
		std::filesystem::create_directories((folder / name).parent_path());
		std::ofstream(folder / name) << text;
	}
	auto result = compile_data(folder);
	std::filesystem::remove_all(folder);
	// Places are told relative to the folder.
	for (auto& problem : result.problems)
		if (problem.starts_with(folder.string())) problem.erase(0, folder.string().size() + 1);
	return result;
}

std::shared_ptr<const DataFile> open(const Files& files) {
	auto compiled = compile(files);
	for (auto& problem : compiled.problems) ADD_FAILURE() << problem;
	return DataFile::from_bytes(compiled.bytes);
}

std::string json_of(const DataFile& data, std::string_view path) {
	auto entry = data.find(path);
	auto value = entry ? data.value(*entry) : std::nullopt;
	return value ? write_json(*value) : "none";
}
}

TEST(DataCompiler, entries_build_on_others) {
	auto data = open({{"敌人/史莱姆.yaml", R"(
类: Enemy
血量: 10
颜色: [1, 0.5, 2]
组: [敌人]
子:
  Stats: {类: Stats, 血量: 10, 防御: 1}
  影子: {类: Sprite}
  武器: {基于: 武器/牙, 伤害: 3}
)"},
					  {"敌人/精英.yaml", R"(
基于: 敌人/史莱姆
血量: 190
颜色: [2]
子:
  光环: {类: Sprite}
  Stats: {防御: 4}
  影子: null
  武器: {子: {尖: {长: 2}}}
)"},
					  {"武器/牙.yaml", "类: Weapon\n伤害: 1\n子: {尖: {类: Shape, 长: 1}}"}});
	EXPECT_EQ(json_of(*data, "敌人/精英"),
			  R"({"类":"Enemy","血量":190,"颜色":[2],"组":["敌人"],"子":{"Stats":{"类":"Stats","血量":10,"防御":4},)"
			  R"("武器":{"类":"Weapon","伤害":3,"子":{"尖":{"类":"Shape","长":2}},"基于":"武器/牙"},"光环":{"类":"Sprite"}},"基于":"敌人/史莱姆"})");
	// A changed field is known by the file that changed it.
	auto entry = *data->find("敌人/精英");
	auto place = [&](std::vector<std::string> way) {
		auto text = data->place(entry, way);
		return text.substr(text.rfind('/') + 1);
	};
	EXPECT_EQ(place({"子", "Stats", "防御"}), "精英.yaml:7");
	EXPECT_EQ(place({"子", "Stats", "血量"}), "史莱姆.yaml:7");
	EXPECT_EQ(place({"颜色", "0"}), "精英.yaml:4");
	EXPECT_EQ(place({"子", "武器", "伤害"}), "史莱姆.yaml:9");
}

TEST(DataCompiler, a_table_file_gives_its_entries_defaults) {
	auto data = open({{"物品.yaml", R"(
类: Item
价格: 5
条目:
  苹果: {text: 甜, 价格: 1}
  金币:
  好苹果: {基于: 物品/苹果, text: "010"}
)"}});
	EXPECT_EQ(json_of(*data, "物品/苹果"), R"({"类":"Item","价格":1,"text":"甜"})");
	EXPECT_EQ(json_of(*data, "物品/金币"), R"({"类":"Item","价格":5})");
	EXPECT_EQ(json_of(*data, "物品/好苹果"), R"({"类":"Item","价格":1,"text":"010","基于":"物品/苹果"})");
	EXPECT_EQ(json_of(*data, "物品"), "none");
}

TEST(DataCompiler, mistakes_are_told_with_file_and_line) {
	struct Case {
		Files files;
		const char* problem;
	};
	for (auto& [files, problem] : std::vector<Case>{
			 {{{"a.yaml", "类: A\nx: 1\nx: 2"}}, "a.yaml:3: \"x\" stands here twice"},
			 {{{"a.yaml", "类: A\nx:\n  - 010"}}, "a.yaml:3: 010 is no plain number"},
			 {{{"a.yaml", "类: A\nx: 99999999999999999999"}}, "a.yaml:2: the number 99999999999999999999 is out of range"},
			 {{{"a.yaml", "类: A\nx: &n 1"}}, "a.yaml:2: anchors are not used"},
			 {{{"a.yaml", "类: A\nx: [1"}}, "a.yaml:2: "},
			 {{{"a.yaml", "- 1"}}, "a.yaml:1: an entry must be a dictionary"},
			 {{{"a.yaml", "x: 1"}}, "a.yaml:1: an entry needs a class"},
			 {{{"a.yaml", "类: A\n---\n类: B"}}, "a.yaml:1: holds more than one document"},
			 {{{"a.yaml", "类: A\n条目:\n  b: {}"}, {"a/b.yaml", "类: B"}}, "a.yaml:3: \"a/b\" exists already, in"},
			 {{{"a.yaml", "x: 1\n基于: b"}}, "a.yaml:2: there is no \"b\" to build on"},
			 {{{"a.yaml", "基于: b"}, {"b.yaml", "类: B\n子: {a: {基于: a}}"}}, "\" builds on itself in the end"},
			 {{{"a.yaml", "类: A\n子: {b: {类: B}}"}, {"c.yaml", "基于: a\n子:\n  x: null"}}, "c.yaml:3: there is no child \"x\" to leave out"},
			 {{{"a.yaml", "类: A\n子: {b: {类: B}}"}, {"c.yaml", "基于: a\n子:\n  x: {y: 1}"}}, "c.yaml:3: the new child \"x\" needs a class"},
			 {{{"a.yaml", "类: A\n组: 敌人"}}, "a.yaml:2: 组 must be a list of names"},
			 {{{"a.yaml", "类: A\nx: " + std::string(100, '[') + std::string(100, ']')}}, "a.yaml:2: nested too deeply"}}) {
		auto result = compile(files);
		ASSERT_EQ(result.problems.size(), 1u) << problem << (result.problems.empty() ? "" : "\n" + result.problems[1]);
		EXPECT_NE(result.problems[0].find(problem), std::string::npos) << result.problems[0];
		EXPECT_TRUE(result.bytes.empty());
	}
}

// Whatever happens to the compiled file, each entry reads as some value or as none.
TEST(DataFile, damage_never_crashes) {
	auto bytes = compile({{"a.yaml", "类: A\nx: [1, -2, 0.5, true, null, {长: 文字}]\ny: " + write_json(Value::List(100))},
						  {"b.yaml", "基于: a\nz: 3"}})
					 .bytes;
	auto read_all = [](const std::string& damaged) {
		auto data = DataFile::from_bytes(damaged);
		for (int i = 0; data && i < data->size(); i++) {
			if (data->value(i)) data->place(i, std::vector<std::string>{"x", "5", "长"});
			data->find(data->path(i));
		}
		return data != nullptr;
	};
	EXPECT_TRUE(read_all(bytes));
	for (std::size_t length = 0; length < bytes.size(); length++) EXPECT_FALSE(read_all(bytes.substr(0, length)));
	for (std::size_t bit = 0; bit < bytes.size() * 8; bit++) {
		auto flipped = bytes;
		flipped[bit / 8] ^= char(1 << bit % 8);
		read_all(flipped);
	}
	// Lists inside each other without end.
	data_format::Header header;
	std::memcpy(&header, bytes.data(), sizeof header);
	auto nested = bytes;
	for (std::size_t i = header.values; i + 1 < header.places; i += 2) nested[i] = data_format::list, nested[i + 1] = 1;
	EXPECT_TRUE(read_all(nested));
}
