/*
 * Checks the plain data side of the engine: values written as JSON and CBOR and read back,
 * character handling, a hash and the random numbers. One sample value, everything, goes through
 * both formats whole, cut off at each length and with each single bit flipped. The Random tests
 * make their draws in a fixed order, because every draw depends on those before it.
 */
#include "engine/system/cbor.h"
#include "engine/system/json.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include <gtest/gtest.h>

namespace {
// Holds what is easily lost on the way: the ends of the 64-bit range, the negative zero, the
// smallest double, a control character, empty containers, and keys that are not in alphabetical
// order.
Value everything() {
	return Value::Dict{{"z", nullptr},
	                   {"a", Value::List{true, false, 0, -1, 23, 24, 65536, std::numeric_limits<std::int64_t>::min(),
	                                     std::numeric_limits<std::int64_t>::max()}},
	                   {"reals", Value::List{3.0, -0.0, 0.1, 1e300, 5e-324}},
	                   {"文字", "猎杀\n\"核心\"\\\t\x01"},
	                   {"empty", Value::List{Value::List{}, Value::Dict{}, ""}}};
}

// Repeats open and close around the middle, so nested(2, "[", "", "]") is "[[]]". With an empty
// close it also builds binary data that needs no end mark.
std::string nested(int levels, std::string_view open, std::string_view middle, std::string_view close) {
	std::string text;
	for (int i = 0; i < levels; i++) text += open;
	text += middle;
	for (int i = 0; i < levels; i++) text += close;
	return text;
}
}

TEST(Json, writes_and_reads_the_same_value) {
	for (std::string_view indent : {"", "\t", "  "}) {
		auto text = write_json(everything(), {.indent = indent});
		auto again = parse_json(text);
		ASSERT_TRUE(again) << text;
		EXPECT_EQ(*again, everything());
		// Writing again must give the same text, which also requires that the order of the keys
		// survives.
		EXPECT_EQ(write_json(*again, {.indent = indent}), text);
	}
	Value value = Value::Dict{{"b", 3.0}, {"a", Value::List{1, Value::Dict{}}}};
	// Keys stay in the order in which they were put in unless sorted is set. A whole real keeps
	// its ".0", so it is read back as a real and not as an integer.
	EXPECT_EQ(write_json(value), R"({"b":3.0,"a":[1,{}]})");
	EXPECT_EQ(write_json(value, {.indent = "\t", .sorted = true}),
	          "{\n\t\"a\": [\n\t\t1,\n\t\t{}\n\t],\n\t\"b\": 3.0\n}");
	// JSON has no infinity, so null is written, and a byte that is not valid UTF-8 becomes the
	// replacement character.
	EXPECT_EQ(write_json(Value::List{INFINITY, "\xff"}), "[null,\"\uFFFD\"]");
}

TEST(Json, reads_what_others_write) {
	EXPECT_EQ(parse_json(" [ 1 , 1.5e2 ] "), Value(Value::List{1, 150.0}));
	EXPECT_EQ(parse_json(R"("\u4f60\ud83d\ude00\/")"), Value("你😀/"));
	// This is above the highest 64-bit integer, about 9.22e18, so it is read as a real.
	EXPECT_EQ(parse_json("12345678901234567890"), Value(12345678901234567890.0));
	// Of two equal keys the last one wins. CBOR below refuses them instead.
	EXPECT_EQ(parse_json(R"({"a":1,"a":2})"), Value(Value::Dict{{"a", 2}}));
}

TEST(Json, damaged_text_is_unreadable) {
	// Besides broken syntax this covers numbers in forms that JSON doesn't allow, 1e999, which is
	// too large for a double, surrogates without their partner, and bytes that are not valid
	// UTF-8.
	for (const char* text : {"",
	                         " ",
	                         "nul",
	                         "[1,]",
	                         "[1 2]",
	                         "{\"a\"}",
	                         "{\"a\":}",
	                         "{a:1}",
	                         "[1]]",
	                         "01",
	                         "-",
	                         "1.",
	                         ".5",
	                         "+1",
	                         "1e",
	                         "1e999",
	                         "NaN",
	                         "\"",
	                         "\"\\",
	                         "\"\\x\"",
	                         "\"\\u12\"",
	                         "\"\\u12g4\"",
	                         "\"\\ud83d\"",
	                         "\"\\ude00\"",
	                         "\"\n\"",
	                         "\"\xff\"",
	                         "\"\xed\xa0\x80\"",
	                         "\"\xc0\x80\"",
	                         "\"\xf4\x90\x80\x80\""})
		EXPECT_FALSE(parse_json(text)) << text;
	// 64 levels are the most that can be read, for lists and dictionaries alike. The limit also
	// has to end the reading of ten million open brackets without exhausting the stack.
	EXPECT_TRUE(parse_json(nested(64, "[", "", "]")));
	EXPECT_FALSE(parse_json(nested(65, "[", "", "]")));
	EXPECT_FALSE(parse_json(nested(65, "{\"a\":", "1", "}")));
	EXPECT_FALSE(parse_json(std::string(10'000'000, '[')));
	// The text is cut off, or has a wrong bit, like a damaged settings file.
	auto text = write_json(everything());
	// The last character closes the outermost dictionary, so no shorter piece is a whole value.
	for (std::size_t length = 0; length < text.size(); length++)
		EXPECT_FALSE(parse_json(text.substr(0, length))) << length;
	// Counts through all bits of the text: bit 13, for example, is bit 5 of byte 1. A flipped text
	// may still be valid JSON with another meaning; it must then survive being written and read
	// again.
	for (std::size_t bit = 0; bit < text.size() * 8; bit++) {
		auto flipped = text;
		flipped[bit / 8] ^= char(1 << bit % 8);
		if (auto value = parse_json(flipped)) ASSERT_EQ(parse_json(write_json(*value)), value) << flipped;
	}
}

TEST(Cbor, the_same_value_gives_the_same_bytes_also_after_a_round_trip) {
	auto bytes = write_cbor(everything());
	auto again = parse_cbor(bytes);
	ASSERT_TRUE(again);
	EXPECT_EQ(*again, everything());
	EXPECT_EQ(write_cbor(*again), bytes);
	// Examples from the CBOR standard.
	EXPECT_EQ(write_cbor(Value::List{1, -1000, 1.1}), "\x83\x01\x39\x03\xe7\xfb\x3f\xf1\x99\x99\x99\x99\x99\x9a");
	EXPECT_EQ(write_cbor(Value::Dict{{"a", "水"}}), "\xa1\x61\x61\x63\xe6\xb0\xb4");
}

// Reading a damaged file always comes to an end and never takes very much memory. The result is one whole value or
// none.
TEST(Cbor, damaged_bytes_are_unreadable_or_another_value) {
	auto bytes = write_cbor(Value::List{everything(), INFINITY});
	for (std::size_t length = 0; length < bytes.size(); length++)
		EXPECT_FALSE(parse_cbor(bytes.substr(0, length))) << length;
	for (std::size_t bit = 0; bit < bytes.size() * 8; bit++) {
		auto flipped = bytes;
		flipped[bit / 8] ^= char(1 << bit % 8);
		// Stricter than for JSON: what can be read must give back the very same bytes. The reader
		// therefore accepts only the one form in which write_cbor would write a value.
		if (auto value = parse_cbor(flipped)) ASSERT_EQ(write_cbor(*value), flipped) << bit;
	}
	using namespace std::string_literals;
	for (const auto& absurd :
	     {"\x9b\x7f\xff\xff\xff\xff\xff\xff\xff"s, "\xbb\xff\xff\xff\xff\xff\xff\xff\xff"s,
	      "\x7b\xff\xff\xff\xff\xff\xff\xff\xff"s, "\x9f\x01\xff"s, "\x1b\xff\xff\xff\xff\xff\xff\xff\xff"s,
	      "\x18\x01"s, "\xa2\x61\x61\x01\x61\x61\x02"s, "\xa1\x01\x01"s, "\x41\x41"s, "\xc0\x01"s, "\x01\x01"s})
		EXPECT_FALSE(parse_cbor(absurd)) << sha256(absurd);
	// The innermost empty list counts as a level, so 63 around it make 64, the same limit as in
	// JSON.
	EXPECT_TRUE(parse_cbor(nested(63, "\x81", "\x80", "")));
	EXPECT_FALSE(parse_cbor(nested(64, "\x81", "\x80", "")));
	EXPECT_FALSE(parse_cbor(std::string(10'000'000, '\x81')));
}

TEST(Text, hashes_never_change) {
	EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Text, counts_and_cuts_characters) {
	// Counts characters and not bytes: the text has five, though most of them take several bytes
	// in UTF-8.
	EXPECT_EQ(character_count("a史莱姆😀"), 5u);
	EXPECT_EQ(characters("a史莱姆😀", 1, 2), "史莱");
	// Without a count the rest of the text is returned. A start beyond the end gives an empty
	// text.
	EXPECT_EQ(characters("a史莱姆😀", 4), "😀");
	EXPECT_EQ(characters("史", 3, 2), "");
	// The character is cut off after two of its three bytes, and each stray byte counts as one.
	EXPECT_EQ(character_count("\xe5\x8f"), 2u);
	// A whole number gets no ".0" here, unlike in JSON.
	EXPECT_EQ(real_text(3), "3");
	EXPECT_EQ(real_text(0.1 + 0.2), "0.30000000000000004");
}

// These numbers were recorded once. A seed must give the same numbers on every machine and in every later version.
TEST(Random, a_seed_always_means_the_same) {
	// The draws share one state, so another call in between, or another order, changes all numbers
	// after it.
	Random random(42);
	EXPECT_EQ(random.bits(), 1546998764402558742u);
	EXPECT_EQ(random.whole(1, 6), 1);
	EXPECT_EQ(random.real(), 0.68004341102813948);
	EXPECT_NEAR(random.normal(10, 2), 12.874731401526716, 1e-12);
	std::vector<int> list{1, 2, 3, 4, 5, 6, 7, 8};
	random.shuffle(list);
	EXPECT_EQ(list, (std::vector<int>{1, 7, 4, 6, 3, 8, 2, 5}));
}

TEST(Random, draws_are_spread_as_they_should_be) {
	Random random(7);
	constexpr int draws = 100'000;
	std::map<std::int64_t, int> dice;
	std::array<int, 4> picks{};
	double sum = 0, squares = 0;
	for (int i = 0; i < draws; i++) {
		// The bounds are given the wrong way round and still mean -2 to 3, which makes six faces.
		dice[random.whole(3, -2)]++;
		// Weights of zero or less are never drawn, so the first entry gets 1 / 4 of the draws and
		// the third all the others. The result is empty if no weight is positive, as checked
		// below.
		picks[*random.pick({1, 0, 3, -5})]++;
		double n = random.normal(5, 2);
		sum += n;
		squares += (n - 5) * (n - 5);
	}
	ASSERT_EQ(dice.size(), 6u);
	EXPECT_EQ(dice.begin()->first, -2);
	// About 16,666 draws are expected for each face, with a standard deviation near 118, so 600 is
	// a wide margin. The seed is fixed, so the outcome is the same in each run.
	for (auto [face, count] : dice) EXPECT_NEAR(count, draws / 6, 600);
	EXPECT_NEAR(picks[0], draws / 4, 600);
	EXPECT_EQ(picks[0] + picks[2], draws);
	EXPECT_NEAR(sum / draws, 5, 0.03);
	EXPECT_NEAR(std::sqrt(squares / draws), 2, 0.03);
	EXPECT_FALSE(random.pick({0, -1}));
	auto lowest = std::numeric_limits<std::int64_t>::min(), highest = std::numeric_limits<std::int64_t>::max();
	// The number of values in this range doesn't fit into 64 bits, so a plain highest - lowest + 1
	// would overflow.
	EXPECT_NE(random.whole(lowest, highest), random.whole(lowest, highest));
}

TEST(Random, a_test_scripts_the_next_draws) {
	Random random(1);
	// A whole number scripts the result itself: 3 is a roll of 3, and 1 picks the entry with index
	// 1. A real is a position from 0 to 1 in the distribution: 1.0 rolls the highest face, 0.5 is
	// the mean of the normal distribution, and 0.8 lies below 5 / 6 and so picks the first entry.
	random.script({0.25, 3, 1.0, 1.0, 0.5, 0.975, 1, 0.8});
	EXPECT_EQ(random.real(), 0.25);
	EXPECT_EQ(random.whole(1, 6), 3);
	EXPECT_EQ(random.whole(1, 6), 6);
	// The script says 1.0, but real() must stay below 1 even then.
	EXPECT_LT(random.real(), 1);
	EXPECT_EQ(random.normal(4, 2), 4);
	EXPECT_NEAR(random.normal(), 1.959963984540054, 1e-14);
	EXPECT_EQ(random.pick({5, 1}), 1u);
	EXPECT_EQ(random.pick({5, 1}), 0u);
	// Each draw has used up exactly one scripted number.
	EXPECT_EQ(random.scripted(), 0u);
	// Checks the far ends of the distribution, too.
	random.script({0.001, 1e-13});
	EXPECT_NEAR(random.normal(), -3.090232306167813, 1e-14);
	EXPECT_NEAR(random.normal(), -7.3487961028006765, 1e-13);
}
