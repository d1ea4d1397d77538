#pragma once
#include "engine/text/markup.h"

// Letters that jump one after the other, in a wave that begins again after a rest. It runs on in a pause and at any
// game speed:
//
//	[seqjump count=5 amp=5 dur=0.18 interval=0.18 pause=0.12 start=0 dir_x=0 dir_y=-1]…[/seqjump]
//
// `count` is the number of letters, `start` the moment at which the wave began; times are seconds, `amp` is design
// pixels.
class 顺序跳字效果 : public TextEffect {
public:
	void change(TaggedGlyph& glyph, const TagParameters& parameters) const override;
	FIELDS(顺序跳字效果, TextEffect)
};
