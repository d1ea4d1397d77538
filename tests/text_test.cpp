#include "engine/draw/canvas.h"
#include "engine/draw/renderer.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/text/glyph_pages.h"
#include "engine/text/text.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
std::string lines_of(const TextLayout& layout) {
	std::string text = layout.text().text(), result;
	for (auto& line : layout.lines()) {
		if (&line != layout.lines().data()) result += '|';
		result += characters(text, std::size_t(line.first), std::size_t(line.end - line.first));
	}
	return result;
}

// Draws one text in every frame.
class TextNode : public CanvasNode {
public:
	void draw(Canvas& canvas) override { layout->draw(canvas, {}, {}, visible); }
	std::shared_ptr<const TextLayout> layout;
	int visible = TextLayout::all;
};

class WindowOf : public NullRenderer {
public:
	explicit WindowOf(double scale) : scale(scale) {}
	double window_scale() const override { return scale; }
	double scale;
};

struct Stage {
	explicit Stage(double scale = 1) : tree(setup(scale)), node(tree.root().make_child<TextNode>("text")) {}
	static TreeSetup setup(double scale) {
		TreeSetup setup;
		setup.renderer = std::make_unique<WindowOf>(scale);
		return setup;
	}
	// Draws a frame and returns the upper left corner of each drawn piece.
	std::vector<Vec2> draw() {
		tree.frame(0);
		std::vector<Vec2> corners;
		auto vertices = tree.renderer().batches().vertices();
		for (std::size_t i = 0; i < vertices.size(); i += 4) corners.push_back({vertices[i].x, vertices[i].y});
		return corners;
	}
	Tree tree;
	TextNode& node;
};

class WaveEffect : public TextEffect {
public:
	void change(TaggedGlyph& glyph, const TagParameters& parameters) const override {
		glyph.offset.y += glyph.index * parameters.number("step", 1);
		glyph.visible = glyph.character != 'x';
	}
};
}

TEST(TextLayout, breaks_between_any_two_characters_but_not_before_punctuation) {
	struct Case {
		const char* text;
		double width; // expected width, in full-width characters
		int lines;
		const char* wanted;
	};
	for (auto& [text, width, lines, wanted] :
	     std::initializer_list<Case>{{"", 3, 0, ""},
	                                 {"一二三四五", 0, 0, "一二三四五"},
	                                 {"一二三四五", 3, 0, "一二三|四五"},
	                                 {"一二\n\n三四\n", 3, 0, "一二\n|\n|三四\n|"},
	                                 {"一二三，四五。", 3, 0, "一二|三，四|五。"},
	                                 {"一二（三）四", 3, 0, "一二|（三）|四"},
	                                 {"，，，，", 3, 0, "，，，|，"},
	                                 {"一二三 four", 3, 0, "一二三 |four"},
	                                 {"一二four", 3, 0, "一二|four"},
	                                 {"一二三3 → 6四", 4, 0, "一二三|3 → 6四"},
	                                 {"一二三防御+2。", 5, 0, "一二三|防御+2。"},
	                                 {"一二，暴击率+2", 5, 0, "一二，|暴击率+2"},
	                                 {"：最大生命+6", 5, 0, "：最大|生命+6"},
	                                 {"暴击率+2。", 4.5, 0, "暴击率|+2。"},
	                                 {"ab iiiiiiiiiiiiiiiiiiii", 2, 0, "ab |iiiiiii|iiiiiii|iiiiii"},
	                                 {"一二三四", 0.5, 0, "一|二|三|四"},
	                                 {"一二三四五六七八", 3, 2, "一二三|四五…"},
	                                 {"一二三四五六", 3, 2, "一二三|四五六"},
	                                 {"一二 four", 4, 1, "一二 f…"},
	                                 {"一\n二", 0, 1, "一…"},
	                                 {"一二", 0.5, 1, "…"}}) {
		TextLayout layout(text, {.size = 10}, {width * 10, lines});
		EXPECT_EQ(lines_of(layout), wanted) << text;
		EXPECT_EQ(layout.cut(), std::string_view(wanted).ends_with("…")) << text;
	}
}

TEST(TextLayout, finds_characters_at_points_and_places_for_them) {
	TextLayout layout("一二 三\n\n四", {.size = 10, .line_spacing = 4}, {25, 0, TextAlign::Right});
	ASSERT_EQ(lines_of(layout), "一二 |三\n|\n|四");
	double height = layout.lines()[0].height;
	EXPECT_EQ(layout.size(), Vec2(25, height * 4 + 12));
	EXPECT_EQ(layout.character_rect(1), Rect({15, 0}, {10, height}));
	EXPECT_EQ(layout.character_rect(5), Rect({25, 2 * (height + 4)}, {0, height}));
	EXPECT_EQ(layout.character_rect(7).position, Vec2(25, 3 * (height + 4)));
	for (int i = 0; i < layout.character_count(); i++) {
		Rect place = layout.character_rect(i);
		EXPECT_EQ(layout.place_at(place.position + Vec2{place.size.x / 4, 1}), i);
	}
	EXPECT_EQ(layout.place_at({-5, -5}), 0);
	EXPECT_EQ(layout.place_at({500, 1}), 2) << "not on the next line";
	EXPECT_EQ(layout.place_at({500, 500}), 7);
	EXPECT_EQ(TextLayout("", {}).character_rect(0).size.x, 0);
}

TEST(TextLayout, markup_is_read_and_what_is_none_is_shown) {
	MarkupNames names;
	names.effects["wave"] = make_resource<WaveEffect>();
	auto describe = [&](std::string_view text) {
		MarkedText read = MarkedText::read(text, names);
		std::string result;
		std::uint32_t from = 0;
		for (auto& stretch : read.stretches) {
			result += result.empty() ? "" : "|";
			if (stretch.color) result += stretch.color->text();
			if (stretch.bold) result += "b";
			if (stretch.italic) result += "i";
			if (stretch.centered) result += "c";
			result += ":" + std::string(characters(read.text(), from, stretch.end - from));
			from = stretch.end;
		}
		for (auto& tag : read.tags) result += "~" + std::to_string(tag.first) + "-" + std::to_string(tag.end);
		return result;
	};
	for (auto& [text, wanted] : std::initializer_list<std::pair<const char*, const char*>>{
	         {"", ""},
	         {"伤害[color=#ff584a]提高[/color]！", ":伤害|#ff584a:提高|:！"},
	         {"[color=6fd457][b]一[/b]二[/color]", "#6fd457b:一|#6fd457:二"},
	         {"[center][i]一[/i][/center]二", "ic:一|:二"},
	         {"[b]一[i]二[/b]三[/i]四", "b:一|bi:二|i:三|:四"},
	         {"[color=#f00]一[color=#00f]二[/color]三", "#ff0000:一|#0000ff:二|#ff0000:三"},
	         {"[lb]b[rb] [nothing]x[/nothing]", ":[b] [nothing]x[/nothing]"},
	         {"[color=red]x[/color] [/b] [b", ":[color=red]x[/color] [/b] [b"},
	         {"[img]no/such/picture[/img]", ":[img]no/such/picture[/img]"},
	         {"一[wave step=2]二[wave]三[/wave][/wave]", ":一二三~1-3~2-3"},
	         {"[b][wave]一", "b:一~0-1"}})
		EXPECT_EQ(describe(text), wanted) << text;
	EXPECT_EQ(describe("[i]" + as_markup("[b]一[/b] [lb] [x") + "[/i]"), "i:[b]一[/b] [lb] [x");
}

TEST(TextLayout, damaged_markup_is_laid_out_all_the_same) {
	Random random(7);
	MarkupNames names;
	names.effects["wave"] = make_resource<WaveEffect>();
	names.pictures = [](Id) { return make_resource<Picture>(make_resource<Texture>(8, 8)); };
	constexpr const char* pieces[] = {"[",          "]",     "[b]",      "[/b]",    "[/",       "=",
	                                  "[color=",    "#fff]", "[/color]", "[img]",   "[/img]",   "[img=-5xq]",
	                                  "[img=1e99]", "[wave", " a=",      "[/wave]", "[center]", "[/center]",
	                                  "\n",         " ",     "字",       "\xE5",    "word"};
	Stage stage;
	for (int i = 0; i < 2000; i++) {
		std::string text;
		for (int k = 0; k < 12; k++) text += pieces[random.whole(0, std::size(pieces) - 1)];
		auto layout = std::make_shared<TextLayout>(MarkedText::read(text, names), TextStyle(),
		                                           TextRoom{60, int(random.whole(0, 3))});
		ASSERT_EQ(layout->lines().back().end, layout->character_count()) << text;
		stage.node.layout = layout;
		if (i % 20 == 0) stage.draw();
	}
}

TEST(TextLayout, a_text_shown_again_makes_nothing_new) {
	Stage small, large(3);
	TextStyle style{.size = 32, .outline = 2};
	int made = GlyphPages::shared().glyphs_made();
	Vec2 size = lay_out("暴击 4646", style)->size();
	EXPECT_EQ(GlyphPages::shared().glyphs_made(), made) << "measuring needs no glyphs";
	small.node.layout = large.node.layout = lay_out("暴击 4646", style);
	EXPECT_EQ(small.draw().size(), 12) << "an outline and a letter for each";
	EXPECT_EQ(GlyphPages::shared().glyphs_made(), made += 8);
	large.draw();
	EXPECT_EQ(GlyphPages::shared().glyphs_made(), made += 8) << "another resolution";
	small.draw();
	large.draw();
	EXPECT_EQ(GlyphPages::shared().glyphs_made(), made);
	EXPECT_EQ(lay_out("暴击 4646", style), small.node.layout);
	style.color = Color::hex(0xff0000);
	EXPECT_NE(lay_out("暴击 4646", style), small.node.layout);
	EXPECT_EQ(lay_out("暴击 4646", style)->size(), size);
}

TEST(TextLayout, a_text_that_is_changed_is_like_a_new_one) {
	Stage stage;
	TextRoom room{70, 2};
	auto changed = std::make_shared<TextLayout>("一二三四五六七八九十", TextStyle(), room);
	stage.node.layout = changed;
	stage.draw();
	for (const char* text : {"暴击 46", "", "一二三四五六七"}) {
		TextStyle style{.size = 20, .outline = 2};
		changed->set(text, style);
		auto fresh = std::make_shared<TextLayout>(text, style, room);
		EXPECT_EQ(lines_of(*changed), lines_of(*fresh));
		EXPECT_EQ(changed->size(), fresh->size());
		stage.node.layout = changed;
		auto drawn = stage.draw();
		stage.node.layout = fresh;
		EXPECT_EQ(drawn, stage.draw()) << text;
	}
}

TEST(TextLayout, tags_of_the_game_move_and_hide_glyphs) {
	MarkupNames names;
	names.effects["wave"] = make_resource<WaveEffect>();
	Stage stage;
	stage.node.layout = lay_out("o一一一", {});
	auto plain = stage.draw();
	stage.node.layout =
	    std::make_shared<TextLayout>(MarkedText::read("o[wave step=3]一一一x[/wave]", names), TextStyle());
	auto moved = stage.draw();
	ASSERT_EQ(moved.size(), 4);
	for (std::size_t i = 1; i < 4; i++) EXPECT_EQ(moved[i], plain[i] + Vec2(0, 3.0 * double(i - 1)));
	stage.node.visible = 2;
	EXPECT_EQ(stage.draw().size(), 2);
}

TEST(TextLayout, pages_of_earlier_sizes_are_given_up) {
	GlyphPages pages;
	std::uint64_t frame = 1;
	GlyphShape kept{.character = U'字', .size = 50};
	for (; frame < 16; frame++) {
		pages.find(kept, frame);
		for (char32_t character = U'一'; character < U'一' + 9; character++)
			pages.find({.character = character, .size = 300.0 + double(frame)}, frame);
	}
	EXPECT_LE(pages.pages().size(), 13);
	int made = pages.glyphs_made();
	pages.find(kept, frame);
	EXPECT_EQ(pages.glyphs_made(), made) << "what is still shown stays";
}

TEST(TextLayout, without_a_font_boxes_stand_in) {
	LogCapture log;
	const char* places[] = {"/nowhere/wanted.ttc"};
	Font font(places);
	EXPECT_EQ(font.advance(U'字'), 1);
	EXPECT_GT(font.advance('a'), 0);
	EXPECT_FALSE(font.glyph({.character = U'字', .outline = 2}).pixels.empty());
	EXPECT_TRUE(font.glyph({.character = ' '}).pixels.empty());
	EXPECT_EQ(log.count(LogLevel::Warning), 1);
	EXPECT_TRUE(log.has(LogLevel::Warning, "wanted.ttc"));
}
