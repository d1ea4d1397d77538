/*
 * Tests the basic types that the game's data is built on: ids, transforms, number helpers, dynamic
 * values, records with typed keys, and the fields of registered classes. The tests are independent
 * of each other and need no scene. Many of them aim at limits, such as numbers too large for an
 * integer, a full record, or a value assigned from its own inside.
 */
#include "engine/core/fields.h"
#include "engine/core/record.h"
#include "engine/system/log.h"
#include <gtest/gtest.h>

TEST(Id, literal_and_run_time_text_are_one_id) {
	constexpr Id literal = "猎杀核心";
	EXPECT_EQ(literal, Id(std::string("猎杀") + "核心"));
	EXPECT_TRUE(Id(std::string_view()).empty());
	EXPECT_LT(Id("a"), Id("b"));
}

TEST(Math, a_skewed_mirrored_transform_comes_apart_and_back) {
	// The negative scale mirrors the transform. Mapped points are compared instead of angles and
	// scales, since different sets of these can describe the same mirrored transform.
	Transform t = Transform::from({3, 4}, 0.7, {2, -3}, 0.2);
	Transform again = Transform::from(t.origin, t.rotation(), t.scale(), t.skew());
	for (Vec2 p : {Vec2{1, 0}, Vec2{0, 1}, Vec2{5, -7}}) {
		EXPECT_LT((t * p).distance_to(again * p), 1e-9);
		EXPECT_LT(p.distance_to(t.inverse() * (t * p)), 1e-9);
	}
}

TEST(Math, rounding_and_comparing) {
	// Halves go away from zero, and a number beyond the 64-bit range ends at its limit.
	EXPECT_EQ(round_to_int(2.5), 3);
	EXPECT_EQ(round_to_int(-2.5), -3);
	EXPECT_EQ(round_to_int(1e300), std::numeric_limits<std::int64_t>::max());
	// The tolerance grows with the numbers: 9 is little beside a million, but 0.0001 is too much
	// beside 1.
	EXPECT_TRUE(approximately_equal(1000000, 1000009));
	EXPECT_FALSE(approximately_equal(1, 1.0001));
}

TEST(Value, a_dictionary_keeps_its_order_and_finds_quickly_when_long) {
	Value::Dict dict;
	// Keys go in from k99 down to k0, so k0 holds 99, and an order sorted by text would not begin
	// with k99.
	for (int i = 0; i < 100; i++) dict.set("k" + std::to_string(99 - i), i);
	EXPECT_EQ(dict.begin()->first, "k99");
	EXPECT_TRUE(dict.erase("k50"));
	EXPECT_FALSE(dict.has("k50"));
	EXPECT_EQ(dict.find("k0")->as_int(), 99);
	Value copy = dict;
	EXPECT_EQ(copy, Value(dict));
	// An integer and a floating-point number are never equal here, though 3.0 can be read as 3.
	// 1e19 exceeds the largest 64-bit integer, about 9.2e18, so it gives nothing.
	EXPECT_FALSE(Value(3) == Value(3.0));
	EXPECT_EQ(Value(3.0).as_int(), 3);
	EXPECT_FALSE(Value(1e19).as_int());
}

TEST(Value, can_become_a_part_of_itself) {
	const std::string text = "longer than what fits into the string itself";
	Value value = Value::Dict{{"a", Value::List{text}}};
	// The source lies inside the target, so the assignment must take it out before it destroys the
	// old content.
	value = std::move(*value.as_dict()->find("a"));
	value = std::move(value.as_list()->front());
	EXPECT_EQ(value, Value(text));
}

TEST(Record, keeps_typed_entries_and_copies_are_apart) {
	constexpr Key<double> damage{"伤害"};
	constexpr Key<int> layers{"层数"};
	constexpr Key<bool> critical{"暴击"};
	constexpr Key<Id> kind{"类型"};
	constexpr Key<Vec2> direction{"方向"};
	Record hit;
	hit.set(damage, 2.5), hit.set(layers, 3), hit.set(critical, false), hit.set(kind, "火"), hit.set(direction, {1, 2});
	Record copy = hit;
	copy.set(damage, 7);
	copy.erase(critical);
	EXPECT_EQ(hit.get(damage), 2.5);
	EXPECT_TRUE(hit.has(critical));
	EXPECT_FALSE(copy.has(critical));
	EXPECT_EQ(copy.get(kind), Id("火"));
	EXPECT_EQ(copy.get(direction), (Vec2{1, 2}));
	// Definitions in data/ name a key by its text and don't say whether it stores integers. `number` reads keys of
	// either kind.
	EXPECT_EQ(copy.number("层数"), 3);
	EXPECT_FALSE(copy.number("类型"));
	copy.set_number("层数", 5);
	EXPECT_EQ(copy.get(layers), 5);
	// Entries of the copy win, so the damage becomes 7. The critical entry, missing in the copy,
	// survives, which keeps the count at 5.
	hit.merge(copy);
	EXPECT_EQ(hit.get(damage), 7);
	EXPECT_EQ(hit.size(), 5);
}

TEST(Record, finds_every_entry_of_a_full_one) {
	auto key = [](int i) { return Key<int>(Id("键" + std::to_string(i))); };
	Record record;
	LogCapture log;
	// Runs one past the capacity on purpose: the last entry doesn't fit and must log exactly one
	// error.
	for (int i = 0; i <= Record::capacity; i++) record.set(key(i), i);
	EXPECT_EQ(log.count(LogLevel::Error), 1);
	// Removing every second entry leaves gaps, across which the others must still be found.
	// Removed ones give the default of -1.
	for (int i = 0; i < Record::capacity; i += 2) record.erase(key(i));
	for (int i = 0; i < Record::capacity; i++) EXPECT_EQ(record.get(key(i), -1), i % 2 ? i : -1);
}

// Writes a new object of each class and reads it again.
TEST(Fields, what_is_written_reads_as_the_same) {
	struct Reader : fields_detail::ValueOnly {
		void error(std::string text) override { ADD_FAILURE() << text; }
	} reader;
	for (auto info : ClassInfo::all()) {
		if (!info->create) continue;
		SCOPED_TRACE(info->name.str());
		std::unique_ptr<Object> object(info->create()), other(info->create());
		for (auto& field : info->fields()) field.read(other.get(), get_field(*object, field.name), reader);
		for (auto& field : info->fields()) EXPECT_TRUE(field.equal(object.get(), other.get())) << field.name.str();
	}
}
