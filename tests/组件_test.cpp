/*
 * Feeds single letters and times to the text effect and compares their offsets with the expected
 * heights.
 */
#include "objects/组件/通用/顺序跳字效果.h"
#include "tests/kit.h"

TEST(顺序跳字效果, letters_jump_in_turn_and_begin_again_after_a_rest) {
	auto effect = make_resource<顺序跳字效果>();
	TagParameters parameters("count=3 amp=10 dur=0.2 interval=0.1 pause=0.4 start=5");
	struct Case {
		int index;
		double time, height;
	};
	// A round lasts 2 × 0.1 + 0.2 + 0.4 seconds.
	for (auto [index, time, height] : {Case{0, 5.1, 10},
	                                   {1, 5.1, 0},
	                                   {1, 5.2, 10},
	                                   {2, 5.25, std::sqrt(50)},
	                                   {0, 5.3, 0},
	                                   {0, 5.9, 10},
	                                   {0, 4, 0}}) {
		// Letter 2 starts at 5.2, so at 5.25 a quarter of its jump is over: 10 × sin(45°) = √50.
		// At 5.9, letter 0 repeats its peak from 5.1.
		TaggedGlyph glyph{.index = index, .time = time};
		effect->change(glyph, parameters);
		EXPECT_NEAR(glyph.offset.y, -height, 1e-6) << index << " at " << time;
		EXPECT_EQ(glyph.offset.x, 0);
	}
}
