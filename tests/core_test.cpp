#include "engine/core/math.h"
#include "engine/core/value.h"
#include <gtest/gtest.h>

TEST(Id, literal_and_run_time_text_are_one_id) {
	constexpr Id literal = "猎杀核心";
	EXPECT_EQ(literal, Id(std::string("猎杀") + "核心"));
	EXPECT_TRUE(Id(std::string_view()).empty());
	EXPECT_LT(Id("a"), Id("b"));
}

TEST(Math, a_skewed_mirrored_transform_comes_apart_and_back) {
	Transform t = Transform::from({3, 4}, 0.7, {2, -3}, 0.2);
	Transform again = Transform::from(t.origin, t.rotation(), t.scale(), t.skew());
	for (Vec2 p : {Vec2{1, 0}, Vec2{0, 1}, Vec2{5, -7}}) {
		EXPECT_LT((t * p).distance_to(again * p), 1e-9);
		EXPECT_LT(p.distance_to(t.inverse() * (t * p)), 1e-9);
	}
}

TEST(Math, rounding_and_comparing) {
	EXPECT_EQ(round_to_int(2.5), 3);
	EXPECT_EQ(round_to_int(-2.5), -3);
	EXPECT_EQ(round_to_int(1e300), std::numeric_limits<std::int64_t>::max());
	EXPECT_TRUE(approximately_equal(1000000, 1000009));
	EXPECT_FALSE(approximately_equal(1, 1.0001));
}

TEST(Value, a_dictionary_keeps_its_order_and_finds_quickly_when_long) {
	Value::Dict dict;
	for (int i = 0; i < 100; i++) dict.set("k" + std::to_string(99 - i), i);
	EXPECT_EQ(dict.begin()->first, "k99");
	EXPECT_TRUE(dict.erase("k50"));
	EXPECT_FALSE(dict.has("k50"));
	EXPECT_EQ(dict.find("k0")->as_int(), 99);
	Value copy = dict;
	EXPECT_EQ(copy, Value(dict));
	EXPECT_FALSE(Value(3) == Value(3.0));
	EXPECT_EQ(Value(3.0).as_int(), 3);
	EXPECT_FALSE(Value(1e19).as_int());
}

TEST(Value, can_become_a_part_of_itself) {
	const std::string text = "longer than what fits into the string itself";
	Value value = Value::Dict{{"a", Value::List{text}}};
	value = std::move(*value.as_dict()->find("a"));
	value = std::move(value.as_list()->front());
	EXPECT_EQ(value, Value(text));
}
