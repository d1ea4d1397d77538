#include "engine/data/field_set.h"
#include "engine/data/resources.h"
#include "engine/data/seal.h"
#include "engine/draw/picture.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/ui/control.h"
#include "tests/kit.h"
#include "tools/src/datac/compiler.h"
#include <fstream>

namespace {
using Sources = std::map<std::string, std::string>;

CompiledData compile(const Sources& files) {
	TemporaryFolder temporary;
	std::filesystem::path folder = temporary.path;
	for (auto& [name, text] : files) {
		std::filesystem::create_directories((folder / name).parent_path());
		std::ofstream(folder / name) << text;
	}
	auto result = compile_data(folder);
	// Makes file names relative to the folder.
	for (auto& problem : result.problems)
		if (problem.starts_with(folder.string())) problem.erase(0, folder.string().size() + 1);
	return result;
}

std::shared_ptr<const DataFile> open(const Sources& files) {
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
	EXPECT_EQ(
	    json_of(*data, "敌人/精英"),
	    R"({"类":"Enemy","血量":190,"颜色":[2],"组":["敌人"],"子":{"Stats":{"类":"Stats","血量":10,"防御":4},)"
	    R"("武器":{"类":"Weapon","伤害":3,"子":{"尖":{"类":"Shape","长":2}},"基于":"武器/牙"},"光环":{"类":"Sprite"}},"基于":"敌人/史莱姆"})");
	// `place` returns the file and the line in which a field is set. For an inherited field, this is the file from
	// which it is inherited.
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
		Sources files;
		const char* problem;
	};
	for (auto& [files, problem] : std::vector<Case>{
	         {{{"a.yaml", "类: A\nx: 1\nx: 2"}}, "a.yaml:3: \"x\" stands here twice"},
	         {{{"a.yaml", "类: A\nx:\n  - 010"}}, "a.yaml:3: 010 is no plain number"},
	         {{{"a.yaml", "类: A\nx: 99999999999999999999"}},
	          "a.yaml:2: the number 99999999999999999999 is out of range"},
	         {{{"a.yaml", "类: A\nx: &n 1"}}, "a.yaml:2: anchors are not used"},
	         {{{"a.yaml", "类: A\nx: [1"}}, "a.yaml:2: "},
	         {{{"a.yaml", "- 1"}}, "a.yaml:1: an entry must be a dictionary"},
	         {{{"a.yaml", "x: 1"}}, "a.yaml:1: an entry needs a class"},
	         {{{"a.yaml", "类: A\n---\n类: B"}}, "a.yaml:1: holds more than one document"},
	         {{{"a.yaml", "类: A\n条目:\n  b: {}"}, {"a/b.yaml", "类: B"}}, "a.yaml:3: \"a/b\" exists already, in"},
	         {{{"a.yaml", "x: 1\n基于: b"}}, "a.yaml:2: there is no \"b\" to build on"},
	         {{{"a.yaml", "基于: b"}, {"b.yaml", "类: B\n子: {a: {基于: a}}"}}, "\" builds on itself in the end"},
	         {{{"a.yaml", "类: A\n子: {b: {类: B}}"}, {"c.yaml", "基于: a\n子:\n  x: null"}},
	          "c.yaml:3: there is no child \"x\" to leave out"},
	         {{{"a.yaml", "类: A\n子: {b: {类: B}}"}, {"c.yaml", "基于: a\n子:\n  x: {y: 1}"}},
	          "c.yaml:3: the new child \"x\" needs a class"},
	         {{{"a.yaml", "类: A\n组: 敌人"}}, "a.yaml:2: 组 must be a list of names"},
	         {{{"a.yaml", "类: A\nx: " + std::string(100, '[') + std::string(100, ']')}},
	          "a.yaml:2: nested too deeply"}}) {
		auto result = compile(files);
		ASSERT_EQ(result.problems.size(), 1u) << problem << (result.problems.empty() ? "" : "\n" + result.problems[1]);
		EXPECT_NE(result.problems[0].find(problem), std::string::npos) << result.problems[0];
		EXPECT_TRUE(result.bytes.empty());
	}
}

// Returns the file with a new checksum, which fits the bytes that a test has changed.
static std::string resealed(const std::string& file) { return sealed(file.substr(0, file.size() - seal_size)); }

// Lists that are nested absurdly deep are refused.
TEST(DataFile, absurd_nesting_is_unreadable) {
	auto bytes = compile({{"a.yaml", "类: A\nx: " + write_json(Value::List(100))}}).bytes;
	data_format::Header header;
	std::memcpy(&header, bytes.data(), sizeof header);
	for (std::size_t i = header.values; i + 1 < header.places; i += 2) bytes[i] = data_format::list, bytes[i + 1] = 1;
	EXPECT_FALSE(DataFile::from_bytes(resealed(bytes))->value(0));
}

namespace {
enum class Metal { Iron, Gold };
ENUM_NAMES(Metal, Iron, Gold)

struct Chance {
	double share = 0.5;
	int count = 1;
	STRUCT_FIELDS(Chance, share, count)
};

class TestEffect : public Resource {
public:
	int power = 1;
	FIELDS(TestEffect, Resource, power)
};

class TestBurning : public TestEffect {
public:
	double seconds = 2;
	FIELDS(TestBurning, TestEffect, seconds)
};

class TestItem : public Resource {
public:
	std::string title;
	Id kind;
	int price = 0;
	Metal metal = Metal::Iron;
	Vec2 offset;
	std::optional<double> weight;
	Chance chance{0.25, 3};
	std::vector<Res<TestEffect>> effects;
	std::map<Id, double> values;
	Res<TestItem> next;
	Ref<Object> node;
	bool is_loaded = false;
	void loaded() override { is_loaded = !next || next->is_loaded || next->next == this; }
	FIELDS(TestItem, Resource, title, kind, price, metal, offset, weight, chance, effects, values, next, node)
};

DEFINE_FIELDS(Chance, field_range("share", 0, 1))
DEFINE_FIELDS(TestEffect)
DEFINE_FIELDS(TestBurning)
DEFINE_FIELDS(TestItem, field_range("price", 0, 99))

const Sources items{{"剑.yaml", R"(
类: TestItem
title: 剑
kind: 武器
price: 12
metal: Gold
offset: [1, 2.5]
weight: 3
chance: {count: 4}
effects: [{类: TestBurning, seconds: 5}, {power: 7}, 效果/火]
values: {攻击: 8, 敏捷: 0.5}
next: 盾
)"},
                    {"盾.yaml", "类: TestItem\nnext: 链/1"},
                    {"效果/火.yaml", "类: TestBurning\npower: 9"},
                    {"链.yaml", "类: TestItem\n条目: {1: {next: 链/2}, 2: {next: 链/1}}"}};
}

// Definitions in data/ name a class without its namespace, so no two classes may have the same name.
TEST(Fields, a_second_class_of_one_name_ends_the_program) {
	EXPECT_EXIT(ClassRegistration("TestItem", &TestItem::static_class, "elsewhere.cpp", 7), testing::ExitedWithCode(1),
	            "TestItem: .*data_test.cpp:[0-9]+ and elsewhere.cpp:7");
}

TEST(Fields, object_cast_finds_what_dynamic_cast_finds) {
	struct WithoutFields : TestBurning {};
	WithoutFields without_fields;
	TestBurning burning;
	TestEffect effect;
	TestItem item;
	for (Resource* one : std::initializer_list<Resource*>{&without_fields, &burning, &effect, &item, nullptr}) {
		EXPECT_EQ(object_cast<TestEffect>(one), dynamic_cast<TestEffect*>(one));
		EXPECT_EQ(object_cast<TestBurning>(one), dynamic_cast<TestBurning*>(one));
		EXPECT_EQ(object_cast<const WithoutFields>(one), dynamic_cast<const WithoutFields*>(one));
	}
}

TEST(Resources, an_entry_comes_with_everything_it_refers_to) {
	Resources resources(open(items));
	auto sword = resources.load<TestItem>("剑");
	ASSERT_TRUE(sword);
	EXPECT_EQ(sword->path(), Id("剑"));
	EXPECT_EQ(sword->title, "剑");
	EXPECT_EQ(sword->metal, Metal::Gold);
	EXPECT_EQ(sword->offset, (Vec2{1, 2.5}));
	EXPECT_EQ(sword->weight, 3);
	EXPECT_EQ(sword->chance, (Chance{0.25, 4}));
	EXPECT_EQ(sword->values.at("攻击"), 8);
	ASSERT_EQ(sword->effects.size(), 3u);
	EXPECT_EQ(sword->effects[0].as<TestBurning>()->seconds, 5);
	EXPECT_EQ(sword->effects[1]->power, 7);
	EXPECT_EQ(sword->effects[2], resources.load("效果/火").get());
	// `is_loaded` shows that the definitions to which the sword refers were complete before the sword itself. This also
	// holds for definitions that refer to each other.
	EXPECT_TRUE(sword->is_loaded);
	EXPECT_EQ(sword->next->next->next->next, sword->next->next);
	EXPECT_EQ(resources.load("剑"), sword.get());
	EXPECT_FALSE(resources.load("刀"));
	EXPECT_FALSE(resources.load<TestEffect>("剑"));
	EXPECT_EQ(resources.paths_in("链"), (std::vector<Id>{"链/1", "链/2"}));
	EXPECT_TRUE(resources.check().empty());

	auto copy = copy_of(sword, CopyDepth::Deep);
	EXPECT_TRUE(copy->path().empty());
	EXPECT_NE(copy->effects[0], sword->effects[0]);
	EXPECT_EQ(copy->effects[2], sword->effects[2]);
	// A copy may keep the original's path.
	auto known = copy_of(sword, CopyDepth::Deep, true);
	EXPECT_EQ(known->path(), Id("剑"));
	known.edit().title = "我的剑";
	EXPECT_EQ(sword->title, "剑");
}

TEST(Resources, loading_in_the_background_comes_to_its_end) {
	Resources resources(open(items));
	EXPECT_FALSE(resources.request("刀"));
	EXPECT_TRUE(resources.request("剑"));
	EXPECT_TRUE(resources.request("效果/火"));
	double fraction = 0;
	int frames = 0;
	while (resources.state("剑") == LoadState::Loading && frames++ < 100) {
		EXPECT_GE(resources.fraction("剑"), fraction);
		fraction = resources.fraction("剑");
		resources.work(0);
	}
	EXPECT_GT(frames, 5);
	EXPECT_GT(fraction, 0);
	EXPECT_TRUE(resources.in_memory("盾"));
	EXPECT_EQ(resources.fraction("剑"), 1);
	// The resource is needed immediately when only half of it has been loaded in the background.
	Resources others(open(items));
	others.request("剑");
	for (int i = 0; i < 4; i++) others.work(0);
	EXPECT_TRUE(others.load<TestItem>("盾")->is_loaded);
	EXPECT_TRUE(others.load<TestItem>("剑")->is_loaded);
}

// A damaged file is refused as a whole. Even if the checksum is right by chance, reading must come to an end, with some
// definitions or with none.
TEST(Resources, a_damaged_file_never_crashes) {
	auto bytes = compile(items).bytes;
	for (std::size_t length = 0; length < bytes.size(); length++)
		EXPECT_FALSE(DataFile::from_bytes(bytes.substr(0, length)));
	int readable = 0, with_problems = 0;
	// Flips one bit at a time. Every seventh bit is enough to reach every byte.
	for (std::size_t bit = 0; bit < bytes.size() * 8; bit += 7) {
		auto flipped = bytes;
		flipped[bit / 8] ^= char(1 << bit % 8);
		EXPECT_FALSE(DataFile::from_bytes(flipped)) << bit;
		auto data = DataFile::from_bytes(resealed(flipped));
		if (!data) continue;
		readable++;
		with_problems += !Resources(data).check().empty();
	}
	EXPECT_GT(readable, 0);
	EXPECT_GT(with_problems, 0);
}

TEST(Resources, every_mistake_is_told_with_file_and_line) {
	Resources resources(open({{"a.yaml", R"(
类: TestItem
titel: x
title: 5
price: 100
metal: Tin
offset: [1]
chance: {count: 1.5}
effects:
  - {类: TestItem}
  - {类: Nothing}
  - b
  - c
  - {power: {}}
next: a
)"},
	                          {"b.yaml", "类: TestItem"},
	                          {"d.yaml", "类: Resource\nx: 1"},
	                          {"e.yaml", "类: Nothing"}}));
	std::vector<std::string> expected{"a.yaml:3: TestItem has no field \"titel\"",
	                                  "a.yaml:4: expected a text, found a whole number",
	                                  "a.yaml:5: \"price\" must lie between 0 and 99",
	                                  "a.yaml:6: \"Tin\" is none of: Iron, Gold",
	                                  "a.yaml:7: expected two numbers [x, y], found a list",
	                                  "a.yaml:8: expected a whole number, found a number",
	                                  "a.yaml:10: a TestItem is no TestEffect",
	                                  "a.yaml:11: there is no class \"Nothing\"",
	                                  "a.yaml:12: \"b\" is a TestItem, not a TestEffect",
	                                  "a.yaml:13: there is no \"c\"",
	                                  "a.yaml:14: expected a whole number, found a dictionary",
	                                  "d.yaml:2: Resource has no field \"x\"",
	                                  "e.yaml:1: there is no class \"Nothing\""};
	auto problems = resources.check();
	for (auto& problem : problems) problem.erase(0, problem.rfind('/') + 1);
	EXPECT_EQ(problems, expected);
	EXPECT_EQ(resources.load<TestItem>("a")->metal, Metal::Iron);
}

// Checks every name, type, range and reference in data/, so that the running game never finds a wrong one.
TEST(Data, all_of_it_is_sound) {
	auto data = DataFile::of_program();
	ASSERT_TRUE(data);
	Resources resources(data);
	ASSERT_TRUE(add_pictures(resources));
	for (auto& problem : resources.check()) ADD_FAILURE() << problem;
}

namespace {
// Lists fields whose values in a scene have no effect, because the node overwrites them when it enters the game, for
// example with the values of a preset.
std::vector<std::string> overwritten(const DataFile& data, Resources& resources) {
	// These fields aren't listed, although nodes overwrite them. The target of a ray turns with its fighter. The role
	// (自动职业类型) is read before it is overwritten. Elite dragons add to the health that is set. Fields of controls
	// aren't listed either, since controls show values of the game.
	static const std::set<std::string> free{"target", "自动职业类型", "最大血量", "血量"};
	std::vector<std::string> problems, way;
	auto compare = [&](auto& compare, int entry, const Value& definition, Node& made, Node& entered) -> void {
		for (auto& [name, child] : definition["子"].as_dict() ? *definition["子"].as_dict() : Value::Dict()) {
			way.insert(way.end(), {"子", name});
			auto its = made.child(Id(name)), same = entered.child(Id(name));
			if (its && same) compare(compare, entry, child, *its, *same);
			way.resize(way.size() - 2);
		}
		if (dynamic_cast<Control*>(&made)) return;
		for (auto& [key, set] : *definition.as_dict()) {
			auto field = made.class_info().field(Id(key));
			if (!field || field->type->kind == FieldType::Kind::Resource || free.contains(key)) continue;
			Value before = get_field(made, field->name), after = get_field(entered, field->name);
			if (before == after) continue;
			way.push_back(key);
			problems.push_back(data.place(entry, way) + ": " + made.class_info().name.str() + " makes " + key + " " +
			                   write_json(after) + ", whatever is set here");
			way.pop_back();
		}
	};
	TestTree tree;
	for (int i = 0; i < data.size(); i++) {
		auto scene = resources.load<PackedScene>(Id(data.path(i)));
		if (!scene) continue;
		auto made = scene->make();
		Node& entered = tree.root().add(scene->make());
		compare(compare, i, *data.value(i), *made, entered);
		entered.free_now();
	}
	return problems;
}
}

TEST(Data, no_scene_sets_what_is_overwritten_at_its_start) {
	auto wrong = open({{"慢.yaml", R"(
类: MovingBody
子:
  Basic_move_node: {类: BasicMoveNode, 走路摇晃角度: 5, 移动速度: 50}
)"},
	                   {"自由.yaml", "基于: 慢\n子: {Basic_move_node: {体型预设: CUSTOM}}"}});
	Resources few(wrong);
	auto problems = overwritten(*wrong, few);
	ASSERT_EQ(problems.size(), 1u);
	EXPECT_TRUE(problems[0].ends_with("慢.yaml:4: BasicMoveNode makes 移动速度 300.0, whatever is set here"))
	    << problems[0];

	TestTree tree;
	for (auto& problem : overwritten(*DataFile::of_program(), tree.resources())) ADD_FAILURE() << problem;
}

TEST(FieldSet, values_are_decoded_once_and_set_often) {
	struct NoReader : fields_detail::ValueOnly {
		std::string path;
		Object* found = nullptr;
		void node(const Value& value, void* to, const FieldType& type) override {
			path = *value.as_text();
			type.take(to, found);
		}
	} reader;
	FieldSet set;
	Value fields = Value::Dict{{"类", "TestItem"},
	                           {"kind", "x"},
	                           {"title", "a longer text than fits into the string itself"},
	                           {"chance", Value::Dict{{"share", 1}}},
	                           {"node", "../Stats"}};
	ASSERT_TRUE(set.read(TestItem::static_class(), fields, reader));
	TestItem a, b;
	for (auto item : {&a, &b}) {
		set.apply(*item);
		EXPECT_EQ(item->title, *fields["title"].as_text());
		EXPECT_EQ(item->chance, (Chance{1, 3}));
		EXPECT_FALSE(item->node);
	}
	reader.found = &b;
	set.apply_nodes(a, reader);
	EXPECT_EQ(a.node, &b);
	EXPECT_EQ(reader.path, "../Stats");
	EXPECT_FALSE(set.read(TestItem::static_class(), Value::Dict{{"price", 100}, {"kind", "x"}}, reader));
}
