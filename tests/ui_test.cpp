/*
 * Drives the controls of the user interface the way a player would and checks where they lie and
 * what they report. A test builds its own Screen, hangs controls under its layer with add, then
 * sends taps, drags, keys or text and compares rectangles, counters and logs. Layout results are
 * often read right after a setter, without a frame in between, so these tests also demand that
 * positions are up to date at once. Pointer tests depend on exact pixel places and, once hasty is
 * set, on the time that passes between taps.
 */
#include "engine/ui/boxes.h"
#include "engine/ui/keys.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/option_list.h"
#include "engine/ui/picture_box.h"
#include "engine/ui/pointer.h"
#include "engine/ui/scroll_box.h"
#include "engine/ui/text_field.h"
#include "tests/kit.h"

namespace {
using Step = InputEvent::Kind;

// A screen of 360 × 780 with a layer for controls.
struct Screen : TestTree {
	Screen() : layer(root().make_child<Layer>("界面")) { frame(0); }
	// Name, anchor and place are set before the parent takes the control, so it enters the tree
	// complete. The parent owns the control from then on, and the returned reference is good only
	// as long as the control lives there.
	template <class T> T& add(Node& parent, Id name, const Rect& place = {}, Anchor anchor = Anchor::Auto) {
		auto control = std::make_unique<T>();
		control->set_name(name);
		control->set_anchor(anchor);
		control->set_place(place);
		return parent.add(std::move(control));
	}
	// A move that comes from a mouse and not from a finger: no press goes before it. The pointer
	// tests use it to tell hovering from dragging.
	void mouse(Vec2 at) {
		send(Step::Move, [&](InputEvent& event) { event.position = at; });
	}
	// Sends one half of a key stroke. Without a step it is only the KeyDown, so the key stays held
	// until a test sends KeyUp for it.
	void key(Id key, Step step = Step::KeyDown) {
		send(step, [&](InputEvent& event) { event.key = key; });
	}
	void type(std::string text) {
		send(Step::Text, [&](InputEvent& event) { event.text = text; });
	}
	// The common way of the three senders above. They fill in the one member that their kind of
	// event needs, then the event is queued and one fixed step runs, so each event also costs a
	// step of time.
	void send(Step kind, const std::function<void(InputEvent&)>& fill) {
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		fill(*event);
		push_input(std::move(event));
		step(fixed_step);
	}
	Layer& layer;
};

// A control that records its pointer events.
class Listener : public Control {
public:
	Listener() { pointer_mode = PointerMode::Stop; }
	// Writes one line per event, such as "件 down 10,5", with the place in the control's own
	// coordinates. Conversion to int cuts toward zero. What is neither a press nor a move counts
	// as "up". The log must be set before the first event arrives, because it is used without a
	// check.
	void pointer(InputEvent& event) override {
		std::string what = event.kind == Step::Press ? "down" : event.kind == Step::Move ? "move" : "up";
		log->push_back(name().str() + " " + what + " " + std::to_string(int(event.local.x)) + "," +
		               std::to_string(int(event.local.y)));
		// Only a handled event stops at a control in Pass mode; otherwise it goes on to the next
		// one below.
		if (takes) event.handle();
	}
	std::vector<std::string>* log = nullptr;
	bool takes = false;
	FIELDS(Listener, Control)
};
DEFINE_FIELDS(Listener)

class RawAndLate : public Node {
public:
	// Counts the events that reach the node before the controls have had their say; late_input
	// counts just those that no control took.
	void input(InputEvent&) override { raw++; }
	void late_input(InputEvent&) override { late++; }
	int raw = 0, late = 0;
};

using Log = std::vector<std::string>;
}

TEST(Control, lies_at_its_anchor) {
	// The place is an offset from the anchor. At BottomRight, x is 360 - 100 - 8 = 252 and y is
	// 780 - 50 - 12 = 718. At Center, x is (360 - 101) / 2 = 129.5, which becomes 130. For Full
	// and BottomWide a size of zero or less is added to the screen's: 360 - 16 = 344.
	struct Case {
		Anchor anchor;
		Rect place, expected;
	};
	const Case cases[] = {
	    {Anchor::Auto, {{8, 20}, {100, 50}}, {{8, 20}, {100, 50}}},
	    {Anchor::BottomRight, {{-8, -12}, {100, 50}}, {{252, 718}, {100, 50}}},
	    {Anchor::Center, {{0, 10}, {101, 50}}, {{130, 375}, {101, 50}}}, // the centre is rounded to a whole pixel
	    {Anchor::Full, {{8, 8}, {-16, -16}}, {{8, 8}, {344, 764}}},
	    {Anchor::BottomWide, {{0, 0}, {0, 72}}, {{0, 708}, {360, 72}}},
	};
	Screen screen;
	for (auto& [anchor, place, expected] : cases) {
		auto& control = screen.add<Control>(screen.layer, "件", place, anchor);
		EXPECT_EQ(control.rect(), expected);
		// Setting a control's own rect again changes nothing.
		control.set_rect(expected);
		EXPECT_EQ(control.rect(), expected);
		// The copy must carry the anchor and the place along, so that it gets the same rectangle
		// in the same layer.
		auto copy = control.copy();
		EXPECT_EQ(static_cast<Control&>(screen.layer.add(std::move(copy))).rect(), expected);
	}
	// A control that grows to its minimum size grows away from its anchor. When the size of the screen changes, the
	// control moves with its anchor.
	auto& panel = screen.add<Control>(screen.layer, "框", {{8, -400}, {344, 100}}, Anchor::BottomLeft);
	// The lower edge lies at 780 - 400 + 100 = 480 at first only if the height were measured from
	// the top; here the anchor is the bottom, so it stays at 380 and the top moves up to 380 - 166
	// = 214. On the screen of 800 it is 400 - 166 = 234.
	panel.set_minimum({0, 166});
	EXPECT_EQ(panel.rect(), (Rect{{8, 214}, {344, 166}}));
	screen.set_view_size({360, 800});
	EXPECT_EQ(panel.position().y, 234);
	EXPECT_EQ(panel.screen_rect(), panel.rect());
}

TEST(Control, has_the_room_of_the_view_that_it_stands_in) {
	Screen screen;
	auto& view = screen.layer.make_child<View>("画中画");
	view.set_size({96, 64});
	auto& control = screen.add<Control>(view, "件", {}, Anchor::Full);
	EXPECT_EQ(control.size(), (Vec2{96, 64}));
	view.set_size({120, 80});
	EXPECT_EQ(control.size(), (Vec2{120, 80}));
	auto& shown = screen.add<PictureBox>(screen.layer, "框");
	// The box was added without a size and takes that of the view it shows.
	shown.view = view;
	EXPECT_EQ(shown.size(), (Vec2{120, 80}));
	// A view of size zero has no size of its own and follows the screen, also when the screen
	// changes afterwards.
	view.set_size({0, 0});
	screen.set_view_size({360, 800});
	EXPECT_EQ(control.size(), (Vec2{360, 800}));
}

TEST(Control, turns_and_grows_around_its_middle) {
	Screen screen;
	auto& control = screen.add<Control>(screen.layer, "卡", {{100, 200}, {40, 20}});
	// The middle is (120, 210). Twice the size around it gives 80 × 40 from (80, 190). Scale and
	// shift change only what is seen and touched on the screen; rect() stays the place that the
	// layout knows.
	control.set_scale({2, 2});
	EXPECT_EQ(control.screen_rect(), (Rect{{80, 190}, {80, 40}}));
	control.set_shift({10, 0});
	EXPECT_EQ(control.screen_rect().position.x, 90);
	EXPECT_EQ(control.rect(), (Rect{{100, 200}, {40, 20}}));
	// A control that gets another parent stays where it was on the screen.
	control.reparent(screen.add<Control>(screen.layer, "别处", {{30, 30}, {50, 50}}));
	EXPECT_EQ(control.screen_rect(), (Rect{{90, 190}, {80, 40}}));
}

// Of the 200 px, 30 go to the first child and 20 to the two gaps. The other 150 are shared 1 to 2,
// which makes 50 and 100. A child that doesn't grow keeps its height of 20 and is centred in the
// row, hence y = 10.
TEST(Boxes, a_row_shares_what_is_left_over_and_forgets_hidden_children) {
	Screen screen;
	auto& row = screen.add<Row>(screen.layer, "行", {{10, 0}, {200, 40}});
	row.set_gap(10);
	auto& first = screen.add<Control>(row, "一", {{}, {30, 20}});
	auto& second = screen.add<Control>(row, "二");
	auto& third = screen.add<Control>(row, "三");
	second.set_grow({1, 0});
	third.set_grow({2, 0});
	EXPECT_EQ(first.rect(), (Rect{{0, 10}, {30, 20}}));
	EXPECT_EQ(second.rect(), (Rect{{40, 0}, {50, 40}}));
	EXPECT_EQ(third.rect(), (Rect{{100, 0}, {100, 40}}));
	// A child that needs more than its share gets as much as it needs.
	second.set_minimum({80, 0});
	EXPECT_EQ(third.rect(), (Rect{{130, 0}, {70, 40}}));
	first.set_visible(false);
	EXPECT_EQ(second.rect(), (Rect{{0, 0}, {80, 40}}));
	// The third child, now first, is 200 - 80 - 10 = 110 px wide, so the second begins at 110 + 10
	// = 120. A hidden child takes neither room nor a gap.
	third.move_to(0);
	EXPECT_EQ(second.position().x, 120);
	third.free_now();
	EXPECT_EQ(second.rect(), (Rect{{0, 0}, {200, 40}}));
}

TEST(Boxes, a_panel_is_as_large_as_what_lies_in_it) {
	Screen screen;
	auto& panel = screen.add<Panel>(screen.layer, "框", {{10, 10}, {}});
	panel.set_margins(Sides(12, 10, 12, 10));
	auto& grid = screen.add<Grid>(panel, "表");
	// All five ask for the same name, and the tree numbers them from the second on. "格4" is
	// therefore the fourth cell, with i = 3 and a width of 43.
	for (int i = 0; i < 5; i++) screen.add<Control>(grid, "格", {{}, {40.0 + i, 30}});
	// The grid has two columns, each as wide as its widest cell: 44 for i = 0, 2, 4 and 43 for i =
	// 1, 3. With gaps of 4 and the margins this makes 115 × 118.
	EXPECT_EQ(panel.size(), (Vec2{12 + 44 + 4 + 43 + 12, 10 + 3 * 30 + 2 * 4 + 10}));
	EXPECT_EQ(grid.position(), (Vec2{12, 10}));
	EXPECT_EQ(grid.child<Control>("格4")->rect(), (Rect{{48, 34}, {43, 30}}));
	// A child may have a position of its own, which is measured from the panel's corner. The panel makes room for such
	// a child, too.
	auto& sign = screen.add<Control>(panel, "号", {{-4, 8}, {30, 30}}, Anchor::TopRight);
	// The panel is 115 px wide, and the sign ends 4 px before its right edge: 115 - 4 - 30 = 81.
	// At a width of 200 the sign needs 204 px, more than the grid does, so it now sets the panel's
	// width.
	EXPECT_EQ(sign.position(), (Vec2{115 - 34, 8}));
	sign.set_size({200, 30});
	EXPECT_EQ(panel.size().x, 204);
}

TEST(Label, wrapped_text_takes_the_height_that_its_width_asks_for) {
	Screen screen;
	auto& column = screen.add<Column>(screen.layer, "列", {{}, {160, 0}});
	auto& text = screen.add<Label>(column, "文");
	auto& below = screen.add<Control>(column, "下", {{}, {10, 10}});
	text.set_wrap(true);
	text.set_text("短");
	double line = text.size().y;
	int resized = 0;
	column.resized.connect(column, [&] { resized++; });
	// Ten characters fill the 160 px of the column, so these 18 break into two lines. At 320 px
	// they fit into one again, and the height must shrink back to that of a single line.
	text.set_text("十个汉字就是一百六十点宽再多的要换行");
	screen.frame(0);
	EXPECT_EQ(text.layout().lines().size(), 2u);
	EXPECT_EQ(below.position().y, text.size().y + 4);
	EXPECT_GT(text.size().y, 1.9 * line);
	column.set_size({320, 0});
	EXPECT_EQ(text.size(), (Vec2{320, line}));
	EXPECT_EQ(resized, 1); // the signal comes only once per frame
	// The first of these frames delivers the signal for the change to 320 px. The second shows
	// that nothing more is sent while the size stays the same.
	screen.frame(0);
	screen.frame(0);
	EXPECT_EQ(resized, 2);
}

// The panel takes its size from the text, and the text wraps at the panel's width. This must not become an endless
// loop.
TEST(Label, wrapped_text_that_nobody_gives_a_width_stays_in_one_line) {
	Screen screen;
	LogCapture log;
	auto& panel = screen.add<Panel>(screen.layer, "框", {}, Anchor::Center);
	auto& text = screen.add<Label>(panel, "文");
	text.set_wrap(true);
	text.set_text("没有人给它宽度");
	screen.frame(0);
	// The layout has to settle without a message in the log.
	EXPECT_TRUE(log.lines().empty());
	EXPECT_EQ(text.layout().lines().size(), 1u);
	// The new child gives the panel a width of 64 px that doesn't depend on the text. Only now is
	// there a width to wrap at, and the seven characters need two lines.
	screen.add<Control>(panel, "宽", {{}, {64, 0}});
	screen.frame(0);
	EXPECT_EQ(text.layout().lines().size(), 2u);
}

TEST(Pointer, goes_to_the_topmost_and_on_through_those_that_let_it_pass) {
	Screen screen;
	Log log;
	auto& rest = screen.root().make_child<RawAndLate>("其余");
	// All controls cover the same 100 × 100 px, so only layer, tree order, z and mode decide which
	// of them hear a tap.
	auto add = [&](Node& parent, Id name, PointerMode mode) -> Listener& {
		auto& control = screen.add<Listener>(parent, name, {{}, {100, 100}});
		control.log = &log;
		control.pointer_mode = mode;
		return control;
	};
	auto& top = screen.root().make_child<Layer>("上", 0);
	top.layer = Layer::Notices;
	auto& ground = add(screen.layer, "底", PointerMode::Stop);
	auto& middle = add(screen.layer, "中", PointerMode::Pass);
	auto& over = add(top, "盖", PointerMode::Ignore);
	add(over, "孩子", PointerMode::Pass);

	auto tapped = [&] {
		log.clear();
		screen.tap({10, 10});
		return log;
	};
	// "盖" ignores the pointer itself but doesn't keep it from its child. "孩子" and "中" let the
	// event pass and "底" ends its way, so nothing is left for late_input.
	EXPECT_EQ(tapped(), (Log{"孩子 down 10,10", "中 down 10,10", "底 down 10,10", "孩子 up 10,10", "中 up 10,10",
	                         "底 up 10,10"}));
	EXPECT_EQ(rest.raw, 2);
	EXPECT_EQ(rest.late, 0);
	middle.takes = true;
	EXPECT_EQ(tapped(), (Log{"孩子 down 10,10", "中 down 10,10", "孩子 up 10,10", "中 up 10,10"}));
	middle.takes = false;
	// A higher z lifts "底" above its later sibling "中", which then hears nothing, since "底" stops
	// the event.
	ground.z = 1;
	EXPECT_EQ(tapped(), (Log{"孩子 down 10,10", "底 down 10,10", "孩子 up 10,10", "底 up 10,10"}));
	// If no control takes a press, other nodes get it. Controls then ignore all further moves of this finger.
	ground.set_visible(false);
	tapped();
	EXPECT_EQ(rest.late, 2);
	log.clear();
	// The drag starts where no control lies and ends on top of them. Its press, two moves and
	// release all go to late_input: 2 + 4 = 6.
	screen.drag({300, 300}, {10, 10}, 2);
	EXPECT_TRUE(log.empty());
	EXPECT_EQ(rest.late, 6);
}

TEST(Pointer, a_gesture_keeps_its_control_and_its_coordinates) {
	Screen screen;
	Log log;
	auto& box = screen.add<Control>(screen.layer, "盒", {{100, 100}, {50, 50}});
	box.clips = true;
	auto& control = screen.add<Listener>(box, "件", {{10, 10}, {100, 100}});
	control.log = &log;
	// With the pivot in the corner, doubling leaves the corner at (110, 110) on the screen. The
	// press at (130, 120) is then (20 / 2, 10 / 2) = (10, 5) for the control.
	control.set_pivot({});
	control.set_scale({2, 2});
	screen.tap({160, 120}); // outside the box, which cuts off this part of the control
	EXPECT_TRUE(log.empty());
	screen.press({130, 120});
	// The finger leaves both the control and the box that clips it, yet the gesture stays with the
	// control: (10 - 110) / 2 = -50 and (20 - 110) / 2 = -45.
	screen.move({10, 20});
	screen.release();
	EXPECT_EQ(log, (Log{"件 down 10,5", "件 move -50,-45", "件 up -50,-45"}));
}

TEST(Pointer, a_pause_stops_those_that_stop_and_only_a_mouse_hovers) {
	Screen screen;
	auto& button = screen.add<Button>(screen.layer, "战斗", {{}, {100, 50}});
	auto& menu = screen.add<Button>(screen.layer, "菜单", {{0, 60}, {100, 50}});
	// The menu goes on working during a pause, while the other button keeps the default and stops.
	menu.set_pause_mode(PauseMode::AlwaysRuns);
	int battle = 0, paused = 0, entered = 0, left = 0;
	button.pressed.connect(button, [&] { battle++; });
	menu.pressed.connect(menu, [&] { paused++; });
	screen.press({10, 10});
	screen.pause();
	// A second finger goes down on empty ground. The state of each finger is kept apart, so
	// letting go of the first must not end the second.
	screen.press({200, 300}, 1);
	EXPECT_TRUE(screen.layout().pointer().held(0));
	screen.release();
	EXPECT_FALSE(screen.layout().pointer().held(0));
	EXPECT_TRUE(screen.layout().pointer().held(1));
	screen.release(1);
	// The button must not stay held, although the release came during the pause and pressed
	// nothing.
	EXPECT_FALSE(button.held());
	screen.tap({10, 10});
	screen.tap({10, 70});
	screen.press({10, 70});
	// Ends the gestures in progress. The release that follows no longer counts as a press of the
	// menu, so paused stays at 1.
	screen.layout().pointer().cut_short();
	screen.release();
	EXPECT_EQ(battle, 0);
	EXPECT_EQ(paused, 1);

	menu.mouse_entered.connect(menu, [&] { entered++; });
	menu.mouse_left.connect(menu, [&] { left++; });
	// A finger's move is no hovering. Only the mouse moves below enter the button, once for two
	// moves on it, and leave it again.
	screen.move({10, 70});
	EXPECT_EQ(entered, 0);
	screen.mouse({10, 70});
	screen.mouse({20, 70});
	screen.mouse({20, 300});
	EXPECT_EQ(entered, 1);
	EXPECT_EQ(left, 1);
}

TEST(Button, acts_when_it_is_let_go_on_it) {
	Screen screen;
	auto& button = screen.add<Button>(screen.layer, "钮", {{100, 100}, {60, 50}});
	int pressed = 0, seen = 0;
	std::vector<bool> toggled;
	button.pressed.connect(button, [&] { pressed++; });
	button.pointed.connect(button, [&](InputEvent&) { seen++; });
	button.toggled.connect(button, [&](bool on) { toggled.push_back(on); });
	screen.tap({110, 110});
	EXPECT_EQ(pressed, 1);
	// Let go outside the button, the gesture counts for nothing. The same holds for a button that
	// is hidden while it is held.
	screen.drag({110, 110}, {300, 110}, 3);
	EXPECT_EQ(pressed, 1);
	screen.press({110, 110});
	button.set_visible(false);
	screen.release();
	EXPECT_EQ(pressed, 1);
	button.set_visible(true);
	button.set_disabled(true);
	seen = 0;
	screen.tap({110, 110});
	EXPECT_EQ(pressed, 1);
	// A disabled button still tells of the press and the release through pointed, but it doesn't
	// act.
	EXPECT_EQ(seen, 2);
	button.set_disabled(false);
	button.toggle = true;
	button.set_on(true); // setting the state by code emits no signal
	// The button was switched on by code, so the first tap turns it off and the second turns it on
	// again.
	screen.tap({110, 110});
	screen.tap({110, 110});
	EXPECT_EQ(toggled, (std::vector{false, true}));
	button.toggle = false;
	// With on_press the button acts as soon as the finger comes down, and the release must not
	// count a second time.
	button.on_press = true;
	pressed = 0;
	screen.press({110, 110});
	EXPECT_EQ(pressed, 1);
	screen.release();
	EXPECT_EQ(pressed, 1);
}

TEST(Button, a_small_one_answers_beside_its_edges_unless_another_is_nearer) {
	Screen screen;
	// This panel lies under every tap of the test. A tap beside a button hits the panel directly,
	// and the button must win all the same.
	screen.add<Panel>(screen.layer, "框", {{}, {360, 780}});
	std::string hit;
	for (auto [name, x] : {std::pair{Id("左"), 100.0}, {Id("右"), 128.0}}) {
		auto& button = screen.add<Button>(screen.layer, name, {{x, 100}, {24, 24}});
		// The handler runs after the loop has ended, so it keeps its own copy of the name.
		button.pressed.connect(button, [&hit, name = name] { hit += name.text(); });
	}
	// The buttons span x = 100 to 124 and 128 to 152. 92 is 8 px from the left one. 122 lies
	// inside the left one, which beats being near the right one. 127 is 3 px from the left one but
	// 1 px from the right one. 140 is 16 px below both.
	screen.tap({92, 112});  // a tap left of both buttons
	screen.tap({122, 112}); // inside the left button, but near enough to hit the right one, too
	screen.tap({127, 112}); // between the two buttons
	screen.tap({112, 140}); // too far below both buttons
	EXPECT_EQ(hit, "左左右");
}

TEST(Button, a_sign_that_is_shown_later_has_its_place) {
	Screen screen;
	auto& button = screen.add<Button>(screen.layer, "钮", {{}, {60, 50}});
	auto sign = std::make_unique<Control>();
	sign->set_anchor(Anchor::Full);
	sign->set_visible(false);
	auto& later = button.add(std::move(sign));
	screen.step(0.1);
	// The size is read without another frame, so a control that was added while hidden must be
	// laid out by the time it is shown.
	later.set_visible(true);
	EXPECT_EQ(later.size(), Vec2(60, 50));
}

// --- Hasty fingers

TEST(HastyFinger, presses_nothing_that_has_only_just_come_there) {
	Screen screen;
	screen.hasty = true;
	auto& panel = screen.add<Control>(screen.layer, "panel", {{}, {360, 780}});
	auto& button = screen.add<Button>(panel, "button", {{100, 100}, {100, 60}});
	panel.set_pause_mode(PauseMode::AlwaysRuns);
	int presses = 0;
	button.pressed.connect(button, [&] { presses++; });
	// Tells how many presses one tap gave and sets the count back, so each check starts at zero.
	auto taps = [&] {
		screen.tap({150, 130});
		return std::exchange(presses, 0);
	};
	auto show_anew = [](Control& control) { control.set_visible(false), control.set_visible(true); };
	struct Case {
		const char* what;
		double wait;
		std::function<void()> change;
	};
	// The number is how long a tap is refused after the change. The cases run in this order on the
	// same controls, and press_after stays set: when the button alone is shown again, the panel's
	// 0.7 no longer counts, because the panel itself has long been there.
	const Case cases[] = {
	    {"it is shown", 0.25, [&] { show_anew(button); }},
	    {"its panel is shown", 0.25, [&] { show_anew(panel); }},
	    {"it comes into the tree", 0.25, [&] { screen.layer.add(panel.detach()); }},
	    {"it means something else", 0.25, [&] { button.meaning_changed(); }},
	    {"its panel comes unasked", 0.7, [&] { panel.press_after = 0.7, show_anew(panel); }},
	    {"something was long there in it", 0.25, [&] { show_anew(button); }},
	    {"it wants quick taps", 0, [&] { button.press_after = 0, show_anew(button); }},
	};
	for (auto& [what, wait, change] : cases)
		for (auto [speed, paused] : {std::pair(1.0, false), {8.0, false}, {0.0, false}, {1.0, true}}) {
			SCOPED_TRACE(testing::Message() << what << ", speed " << speed << (paused ? ", paused" : ""));
			// The wait is the same at eightfold speed, at a standstill and in a pause, so it must
			// not be measured in game time.
			screen.set_speed(speed);
			screen.pause(paused);
			screen.step(1);
			EXPECT_EQ(taps() + taps(), 2) << "it was there all along";
			change();
			// Stops 0.05 s before the wait is over. The next tap must still be refused, unless the
			// wait is zero, and the one after the remaining 0.05 s must count.
			screen.step(std::max(wait - 0.05, 0.0));
			EXPECT_EQ(taps(), wait == 0);
			screen.step(0.05);
			EXPECT_EQ(taps(), 1);
			// The change happens between press and release. The finger aimed at what was there
			// before, so the release counts for nothing, even where the wait is zero.
			screen.press({150, 130});
			change();
			screen.release();
			EXPECT_EQ(std::exchange(presses, 0), 0) << "the finger was down before";
		}
}

TEST(HastyFinger, pays_once_and_does_not_reach_through_what_its_tap_has_closed) {
	Screen screen;
	screen.hasty = true;
	auto& below = screen.add<Button>(screen.layer, "below", {{100, 100}, {100, 60}});
	auto& above = screen.add<Button>(screen.layer, "above", {{100, 100}, {100, 60}});
	std::string log;
	below.pressed.connect(below, [&] { log += "below "; });
	above.pressed.connect(above, [&] { log += "above "; });
	// Taps come at about 0, 0.1 and 0.3 s. The second follows the first too closely and is
	// dropped, so a hasty double tap pays only once.
	above.one_at_a_time = true;
	screen.step(1);
	for (double rest : {0.1, 0.2, 0.1}) {
		screen.tap({150, 130});
		screen.step(rest);
	}
	EXPECT_EQ(log, "above above ");
	// From now on the first tap closes the upper button. The tap 0.15 s later falls on the lower
	// one, which has only just been uncovered and refuses it; the one at about 0.3 s is accepted.
	above.pressed.connect(above, [&] { above.set_visible(false); });
	screen.step(1);
	log.clear();
	for (double rest : {0.15, 0.15, 0.0}) {
		screen.tap({150, 130});
		screen.step(rest);
	}
	EXPECT_EQ(log, "above below ");
}

TEST(HastyFinger, scrolls_a_list_of_what_has_just_come) {
	Screen screen;
	screen.hasty = true;
	auto& list = screen.add<ScrollBox>(screen.layer, "list", {{}, {200, 200}});
	auto& button = screen.add<Button>(list, "content", {{}, {200, 1000}});
	int presses = 0;
	button.pressed.connect(button, [&] { presses++; });
	// No time has passed since the button was added, so it would still refuse a press. The list
	// has to take the drag nevertheless.
	screen.drag({100, 180}, {100, 100}, 4);
	EXPECT_GT(list.offset(), 40);
	EXPECT_EQ(presses, 0);
}

TEST(ScrollBox, follows_a_finger_and_glides_on) {
	Screen screen;
	auto& list = screen.add<ScrollBox>(screen.layer, "表", {{}, {200, 200}});
	auto& column = screen.add<Column>(list, "列");
	int pressed = 0;
	for (int i = 0; i < 20; i++) {
		auto& button = screen.add<Button>(column, "项", {{}, {0, 46}});
		button.pressed.connect(button, [&] { pressed++; });
	}
	EXPECT_EQ(list.page(), 200);
	// 20 buttons of 46 px and 19 gaps of 4 px make 996. This is the height of the content, so the
	// offset can reach 996 - 200 = 796.
	EXPECT_EQ(list.maximum(), 20 * 46 + 19 * 4);
	EXPECT_EQ(column.size(), (Vec2{200, 996}));

	screen.drag({50, 130}, {50, 115}, 3); // so short that it still counts as a tap
	EXPECT_EQ(list.offset(), 0);
	EXPECT_EQ(pressed, 1);
	screen.drag({50, 180}, {50, 80});
	EXPECT_EQ(pressed, 1);
	double after_drag = list.offset();
	// A little of the 100 px may be lost before the gesture counts as a drag. The content is
	// placed on whole pixels although the offset may have a fraction.
	EXPECT_GE(after_drag, 80);
	EXPECT_EQ(column.position().y, -std::round(list.offset()));
	screen.step(0.1);
	EXPECT_GT(list.offset(), after_drag + 20);
	EXPECT_TRUE(list.gliding());
	// The tap lands on a button while the list still moves, and this button must not be pressed.
	screen.tap({50, 100}); // this tap only stops the list
	EXPECT_FALSE(list.gliding());
	EXPECT_EQ(pressed, 1);

	list.set_offset(1e6);
	EXPECT_EQ(list.offset(), 796);
	// The third button begins at 2 × 50 = 100. The list scrolls back to 84, which leaves 16 px
	// free above it.
	list.show(*column.child<Control>("项3"));
	EXPECT_EQ(list.offset(), 84) << "clear of the shade at the end";
	column.child("项9")->free_now();
	// Hidden content has no height, so there is nothing left to scroll.
	column.set_visible(false);
	EXPECT_EQ(list.maximum(), 0);
}

TEST(ScrollBox, hands_a_drag_across_its_way_to_the_list_around_it) {
	Screen screen;
	auto& outer = screen.add<ScrollBox>(screen.layer, "外", {{}, {200, 200}});
	auto& column = screen.add<Column>(outer, "列");
	auto& inner = screen.add<ScrollBox>(column, "内", {{}, {200, 100}});
	inner.sideways = true;
	screen.add<Control>(inner, "宽", {{}, {500, 100}});
	screen.add<Control>(column, "高", {{}, {200, 500}});
	// This drag goes 50 px up and 5 px sideways, so the outer list gets it, although the finger
	// came down on the inner one. The drag below has these distances swapped and belongs to the
	// inner list.
	screen.drag({100, 50}, {95, 0});
	EXPECT_GT(outer.offset(), 0);
	EXPECT_EQ(inner.offset(), 0);
	// Ends the glide of the first drag before the offset is set back; otherwise the list could
	// move on during the second drag.
	outer.stop();
	outer.set_offset(0);
	screen.drag({100, 50}, {50, 45});
	EXPECT_EQ(outer.offset(), 0);
	EXPECT_GT(inner.offset(), 0);
}

TEST(Fields, take_what_the_player_types_and_drags) {
	Screen screen;
	auto& text = screen.add<TextField>(screen.layer, "文", {{}, {160, 40}});
	text.most_characters = 6;
	std::string heard;
	text.changed.connect(text, [&](const std::string& now) { heard = now; });
	text.set_text("代码");
	EXPECT_EQ(heard, "");
	// A tap to the right of the text takes the focus and puts the cursor at its end.
	screen.tap({150, 20});
	// The text has two characters and may have six, so four of these five are taken and the "B" is
	// dropped.
	screen.type("兑换券AB");
	EXPECT_EQ(heard, "代码兑换券A");
	// The cursor goes before the "A", so Backspace removes "券".
	screen.key("Left");
	screen.key("Backspace");
	EXPECT_EQ(heard, "代码兑换A");
	screen.add<Button>(screen.layer, "刚到", {{0, 300}, {100, 50}});
	screen.hasty = true;
	screen.tap({10, 310}); // the button has just appeared, so it refuses the tap
	EXPECT_TRUE(text.has_focus());
	screen.hasty = false;
	screen.tap({10, 500});
	EXPECT_FALSE(text.has_focus());

	auto& slider = screen.add<Slider>(screen.layer, "滑", {{0, 100}, {228, 30}});
	slider.set_highest(1);
	slider.step = 0.25;
	std::vector<double> values;
	slider.changed.connect(slider, [&](double value) { values.push_back(value); });
	slider.set_value(0.5);
	// The value 0.5 puts the knob's middle at 14 + 100 = 114. A drag of 50 px is a quarter of the
	// 200 px and gives 0.75. The list holds one entry, because neither set_value nor a move within
	// the same step sends a signal.
	screen.drag({114, 110}, {164, 110}); // the knob is 28 px wide, so it can move by 200 px
	EXPECT_EQ(values, (std::vector{0.75}));

	auto& number = screen.add<NumberField>(screen.layer, "数", {{0, 200}, {160, 40}});
	number.set_highest(12);
	// A tap at the right end adds one. A tap in the middle starts typing, and Return brings the
	// typed number down to the highest allowed, 12.
	screen.tap({150, 220});
	EXPECT_EQ(number.value(), 1);
	screen.tap({80, 220});
	screen.type("57");
	screen.key("Return");
	EXPECT_EQ(number.value(), 12);
}

TEST(TextField, lets_the_player_write_over_what_is_selected) {
	Screen screen;
	auto& field = screen.add<TextField>(screen.layer, "文", {{}, {160, 40}});
	field.most_characters = 4;
	field.set_text("一二三四");
	field.take_focus();
	field.select_all();
	EXPECT_EQ(field.selected(), "一二三四");
	// The typed text replaces all four characters, so there is room for four of the five.
	screen.type("五六七八九");
	EXPECT_EQ(field.text(), "五六七八");

	// The letters are 16 px wide, and the text begins at x = 10.
	screen.drag({42, 20}, {10, 20});
	EXPECT_EQ(field.selected(), "五六");
	// A line break is not taken, and it must not delete the selection either: the Backspace that
	// follows still removes both characters.
	screen.type("\n");
	EXPECT_EQ(field.text(), "五六七八");
	screen.key("Backspace");
	EXPECT_EQ(field.text(), "七八");
	EXPECT_EQ(field.selected(), "");
	screen.drag({10, 20}, {26, 20});
	// Right drops the selection and leaves the cursor at its end, so "九" comes after "七".
	screen.key("Right");
	screen.type("九");
	EXPECT_EQ(field.text(), "七九八");
	screen.mouse({100, 20}); // the mouse moves without a pressed button
	EXPECT_EQ(field.selected(), "");
}

TEST(OptionList, opens_above_everything_and_tells_what_was_chosen) {
	Screen screen;
	auto& list = screen.add<OptionList>(screen.layer, "难度", {{10, 10}, {140, 44}});
	for (auto [text, id] : {std::pair{"巢穴", Id("a")}, {"聚落", Id("b")}}) list.options.push_back({text, id, {}});
	auto& below = screen.add<Button>(screen.layer, "下", {{10, 60}, {140, 200}});
	int chosen = -1, pressed = 0;
	list.chosen.connect(list, [&](int index) { chosen = index; });
	below.pressed.connect(below, [&] { pressed++; });
	EXPECT_TRUE(list.choose("a"));
	// A choice made by code changes the option without a signal.
	EXPECT_EQ(chosen, -1);
	screen.tap({50, 30});
	ASSERT_TRUE(list.is_open());
	// The open list is a Panel below the control. Its second entry has the index 1. It covers the
	// button underneath, which must not hear the tap.
	auto entry = list.first<Panel>()->first("选项2");
	screen.tap(static_cast<Control*>(entry)->screen_rect().center());
	EXPECT_EQ(chosen, 1);
	EXPECT_EQ(list.option()->id, Id("b"));
	screen.tap({50, 30});
	screen.tap({300, 600}); // a tap outside the text field
	EXPECT_FALSE(list.is_open());
	EXPECT_EQ(chosen, 1);
	EXPECT_EQ(pressed, 0);
}

TEST(Layer, is_for_the_same_fingers_when_it_is_drawn_smaller) {
	Screen screen;
	screen.layer.scale = {0.5, 0.5};
	auto& button = screen.add<Button>(screen.layer, "钮", {{100, 100}, {60, 60}});
	int pressed = 0;
	button.pressed.connect(button, [&] { pressed++; });
	// At half size the button covers x = 50 to 80 on the screen. The margin around it is meant for
	// fingers, so it is measured in screen pixels and doesn't shrink with the layer.
	screen.tap({44, 65}); // 6 px beside the visible part of the button
	EXPECT_EQ(pressed, 1);

	auto& list = screen.add<ScrollBox>(screen.layer, "表", {{0, 200}, {200, 200}});
	screen.add<Control>(list, "长", {{}, {200, 1000}});
	screen.press({50, 180});
	screen.move({50, 130});
	// 50 px on the screen are 50 / 0.5 = 100 in the list's own measure.
	EXPECT_EQ(list.offset(), 100); // the list has scrolled exactly as far as the finger has moved

	auto& choice = screen.add<OptionList>(screen.layer, "选", {{620, 600}, {84, 60}});
	choice.options.push_back({"比按钮宽得多的一项", {}, {}});
	screen.tap({330, 315});
	// The button ends at (620 + 84) / 2 = 352 on the screen. The open list is wider than the
	// button, so it keeps this right edge and extends to the left.
	EXPECT_EQ(choice.first<Panel>()->screen_rect().end().x, 352);
}

TEST(Keys, stand_for_actions) {
	Screen screen;
	auto& keys = screen.layout().keys();
	screen.key("Left");
	EXPECT_TRUE(keys.held("move_left"));
	EXPECT_EQ(keys.axis("move_left", "move_right"), -1);
	// Both directions are held now and cancel each other out. Only the KeyUp of "Left" lets the
	// other one through.
	screen.key("D");
	EXPECT_EQ(keys.axis("move_left", "move_right"), 0);
	screen.key("Left", Step::KeyUp);
	EXPECT_EQ(keys.axis("move_left", "move_right"), 1);
}
