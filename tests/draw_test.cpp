#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/particles.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/draw/view.h"
#include "engine/sound/player.h"
#include "engine/system/counters.h"
#include "engine/system/device.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "engine/ui/window_input.h"
#include "tests/on_screen.h"
#include <SDL2/SDL.h>

static std::ostream& operator<<(std::ostream& out, const Rect& rect) {
	return out << rect.position.x << ' ' << rect.position.y << ' ' << rect.size.x << ' ' << rect.size.y;
}
static std::ostream& operator<<(std::ostream& out, const Pixel& pixel) {
	return out << int(pixel.r) << ' ' << int(pixel.g) << ' ' << int(pixel.b);
}

namespace {
Res<Picture> plain_picture(int width = 10, int height = 10, Pixel color = {255, 255, 255, 255}) {
	return make_resource<Picture>(make_resource<Texture>(Image(width, height, color)));
}

Sprite& add_sprite(Node& to, Id name, const Res<Picture>& picture, Vec2 position) {
	auto& sprite = to.make_child<Sprite>(name);
	sprite.picture = picture;
	sprite.centred = false;
	sprite.set_position(position);
	return sprite;
}

Polygon& add_box(Node& to, Id name, const Rect& rect, const Color& color) {
	auto& box = to.make_child<Polygon>(name);
	Vec2 a = rect.position, b = rect.end();
	box.points = {a, {b.x, a.y}, b, {a.x, b.y}};
	box.color = color;
	return box;
}

// The names of all drawn nodes, from the lowest to the topmost.
std::string names(Tree& tree) {
	std::string names;
	for (auto& drawn : tree.renderer().drawn()) names += drawn.node->name().str() + " ";
	return names;
}

Rect area(Tree& tree, Id name) {
	for (auto& drawn : tree.renderer().drawn())
		if (drawn.node->name() == name) return drawn.area;
	return {};
}
}

// --- What is drawn, where and in which order; no screen is needed for that

TEST(Drawing, order_is_by_layer_then_z_then_tree) {
	Tree tree;
	auto picture = plain_picture();
	auto& interface = tree.root().make_child<Layer>("interface");
	add_sprite(interface, "button", picture, {});
	auto& below = add_sprite(tree.root(), "a", picture, {});
	auto& child = add_sprite(below, "a1", picture, {});
	auto& toast = child.make_child<Layer>("toast");
	toast.layer = Layer::Toast;
	add_sprite(toast, "toast", picture, {});
	auto& b = add_sprite(tree.root(), "b", picture, {});
	add_sprite(tree.root(), "c", picture, {});
	tree.step(1.0 / 60);
	EXPECT_EQ(names(tree), "a a1 b c button toast ");

	below.z = 5;
	child.z = -6;
	tree.step(1.0 / 60);
	EXPECT_EQ(names(tree), "a1 b c a button toast ");
	child.z_relative = false;
	child.z = 6;
	b.set_visible(false);
	tree.step(1.0 / 60);
	EXPECT_EQ(names(tree), "c a a1 button toast ");
}

TEST(Drawing, ten_thousand_sprites_are_one_call_and_nothing_outside_is_drawn) {
	Tree tree;
	auto sheet = plain_picture(64, 64);
	auto& all = tree.root().make_child<Node2D>("all");
	for (int i = 0; i < 10000; i++) {
		auto& sprite = all.add(std::make_unique<Sprite>());
		sprite.picture = sheet;
		sprite.columns = sprite.rows = 4;
		sprite.frame_index = i % 16;
		sprite.set_position({double(i % 100) * 3.6, double(i / 100) * 7.8});
	}
	tree.step(1.0 / 60);
	EXPECT_EQ(tree.counters().drawn_objects, 10000);
	EXPECT_LE(tree.counters().draw_calls, 5);
	all.set_position({0, 700});
	tree.step(1.0 / 60);
	// Each row has 100 sprites. 11 rows have their centres in the view, and the 12th reaches into it.
	EXPECT_EQ(tree.counters().drawn_objects, 1100 + 100);
	all.set_position({0, 800});
	tree.step(1.0 / 60);
	EXPECT_EQ(tree.counters().drawn_objects, 0);
	EXPECT_EQ(tree.counters().draw_calls, 0);
}

TEST(Drawing, what_does_not_overlap_joins_an_earlier_batch) {
	Tree tree;
	auto panel = plain_picture(100, 20), text = plain_picture(60, 10);
	for (int i = 0; i < 8; i++) {
		auto& row = add_sprite(tree.root(), "row", panel, {10, i * 30.0});
		add_sprite(row, "text", text, {5, 5});
	}
	tree.step(1.0 / 60);
	EXPECT_EQ(tree.counters().draw_calls, 2);
	// A panel above a text can't be drawn together with the panels beneath the text.
	add_sprite(tree.root(), "over", panel, {20, 10});
	tree.step(1.0 / 60);
	EXPECT_EQ(tree.counters().draw_calls, 3);
}

TEST(Drawing, cameras_and_parallax_layers_put_things_in_their_places) {
	Tree tree;
	auto picture = plain_picture();
	auto& sprite = add_sprite(tree.root(), "here", picture, {100, 100});
	tree.step(1.0 / 60);
	EXPECT_EQ(area(tree, "here"), (Rect{{100, 100}, {10, 10}}));

	auto& camera = tree.root().make_child<Camera>("camera");
	camera.set_position({100, 100});
	camera.zoom = {2, 2};
	auto& far = tree.root().make_child<Parallax>("far");
	far.scroll = {0.5, 1};
	add_sprite(far, "hill", picture, {100, 100});
	auto& sky = tree.root().make_child<Parallax>("sky");
	sky.scroll = {0, 0};
	sky.repeat_size = {40, 0};
	sky.repeat_count = 20;
	add_sprite(sky, "cloud", picture, {0, -50});
	tree.step(1.0 / 60);
	EXPECT_EQ(area(tree, "here"), (Rect{{180, 390}, {20, 20}}));
	EXPECT_EQ(sprite.to_screen({}), (Vec2{180, 390}));
	EXPECT_EQ(sprite.from_screen({180, 390}), (Vec2{}));
	EXPECT_EQ(area(tree, "hill"), (Rect{{280, 390}, {20, 20}}));
	// The view is 180 px wide in the world. It shows five clouds, one every 40 px from x = −80 to 80. The last one is
	// half outside.
	EXPECT_EQ(std::ranges::count_if(tree.renderer().drawn(), [](auto& drawn) { return drawn.node->name() == "cloud"; }),
	          5);

	camera.shake = {5, 0};
	EXPECT_EQ(sprite.to_screen({}), (Vec2{170, 390}));
	EXPECT_EQ(camera.visible_area(), (Rect{{10, -95}, {180, 390}}));
	camera.free_now();
	tree.step(1.0 / 60);
	EXPECT_EQ(area(tree, "here"), (Rect{{100, 100}, {10, 10}}));
}

TEST(Drawing, trimmed_pictures_and_their_parts_keep_their_places) {
	// 8 × 8 pixels, of which only a box of 2 × 4 at (1, 3) is stored.
	auto picture = plain_picture(16, 16);
	picture.edit().region = {{4, 4}, {2, 4}};
	picture.edit().whole = {8, 8};
	picture.edit().offset = {1, 3};
	Tree tree;
	auto& sprite = add_sprite(tree.root(), "a", picture, {100, 100});
	auto drawn = [&] {
		tree.step(1.0 / 60);
		return area(tree, "a");
	};
	EXPECT_EQ(drawn(), (Rect{{101, 103}, {2, 4}}));
	sprite.flip_x = sprite.flip_y = true;
	EXPECT_EQ(drawn(), (Rect{{105, 101}, {2, 4}}));
	sprite.flip_x = sprite.flip_y = false;
	sprite.region = Rect{{2, 2}, {4, 4}};
	EXPECT_EQ(drawn(), (Rect{{100, 101}, {1, 3}}));
	sprite.picture = picture->part({{2, 2}, {4, 4}});
	sprite.region = {};
	EXPECT_EQ(drawn(), (Rect{{100, 101}, {1, 3}}));
	sprite.picture = picture;
	sprite.columns = 2;
	sprite.frame_index = 1;
	EXPECT_EQ(drawn(), Rect{});
}

// --- Sprites that play, particles

TEST(Drawing, animated_sprites_play_loop_and_end) {
	auto frames = make_resource<FrameSet>();
	auto picture = plain_picture();
	frames.edit().clips["run"] = {{picture, picture, picture, picture}, 10, true};
	frames.edit().clips["fall"] = {{picture, picture, picture}, 10, false};
	Tree tree;
	auto& sprite = tree.root().make_child<AnimatedSprite>("a");
	sprite.frames = frames;
	int ends = 0;
	sprite.finished.connect(tree.root(), [&] { ends++; });
	sprite.play("run");
	tree.step(0.65);
	EXPECT_EQ(sprite.frame_index, 2);
	sprite.play("fall");
	tree.step(1);
	EXPECT_EQ(sprite.frame_index, 2);
	EXPECT_FALSE(sprite.playing);
	EXPECT_EQ(ends, 1);
	sprite.play("fall", -1);
	tree.step(0.15);
	EXPECT_EQ(sprite.frame_index, 1);
}

TEST(Drawing, particles_are_born_live_and_end) {
	Tree tree;
	auto flight = make_resource<ParticleFlight>();
	flight.edit().direction = {1, 0};
	flight.edit().speed = {48, 48};
	auto& particles = tree.root().make_child<Particles>("a");
	particles.flight = flight;
	particles.amount = 12;
	particles.life = 1;
	tree.step(0.5);
	EXPECT_NEAR(particles.alive(), 6, 1);
	// After 1 s all 12 particles exist. From then on, each one is born again as soon as it has died.
	tree.step(0.5);
	for (int i = 0; i < 120; i++) {
		tree.frame(1.0 / 60);
		ASSERT_NEAR(particles.alive(), 12, 1) << i;
	}
	EXPECT_EQ(tree.counters().draw_calls, 1);
	particles.set_emitting(false);
	tree.step(0.5);
	EXPECT_NEAR(particles.alive(), 6, 1);
	tree.step(0.6);
	EXPECT_EQ(particles.alive(), 0);

	// All particles start in the same moment. They don't move with the emitter, because `in_world` is set.
	int ends = 0;
	particles.finished.connect(tree.root(), [&] { ends++; });
	particles.one_shot = true;
	particles.at_once = 1;
	particles.set_position({100, 100});
	particles.restart();
	tree.step(0.5);
	EXPECT_EQ(particles.alive(), 12);
	double x = area(tree, "a").center().x;
	EXPECT_NEAR(x, 124, 3);
	particles.set_position({100, 200});
	tree.frame(0);
	EXPECT_EQ(area(tree, "a").center().y, 100);
	particles.in_world = false;
	tree.frame(0);
	EXPECT_EQ(area(tree, "a").center().y, 300);
	tree.step(0.6);
	EXPECT_EQ(particles.alive(), 0);
	EXPECT_EQ(ends, 1);
	tree.step(1);
	EXPECT_EQ(particles.alive(), 0);

	particles.finished.connect(tree.root(), [&] { particles.free_now(); });
	particles.restart();
	tree.step(1.2);
	EXPECT_TRUE(tree.root().children().empty());
}

// --- Pixels

class DrawingOnScreen : public OnScreen {
protected:
	static constexpr Pixel red{255, 0, 0, 255}, green{0, 255, 0, 255}, blue{0, 0, 255, 255},
	    ground{0x12, 0x0f, 0x24, 255};
};

TEST_F(DrawingOnScreen, pictures_tints_and_light) {
	Image image(4, 2, red);
	image.put(3, 0, green);
	auto texture = make_resource<Texture>(image);
	auto& sprite = add_sprite(tree->root(), "a", make_resource<Picture>(texture, 2), {100, 100});
	draw();
	EXPECT_EQ(at(99, 100), ground);
	EXPECT_EQ(at(100, 100), red);
	EXPECT_EQ(at(105, 101), red);
	EXPECT_EQ(at(106, 101), green);
	EXPECT_EQ(at(107, 102), red);
	EXPECT_EQ(at(108, 100), ground);

	sprite.flip_x = true;
	texture.edit().update(0, 1, Image(1, 1, blue));
	sprite.tint = {0.5f, 1, 2, 1};
	draw();
	EXPECT_EQ(at(100, 100), green);
	EXPECT_EQ(at(104, 100), (Pixel{128, 0, 0, 255}));
	EXPECT_EQ(at(107, 103), blue);

	// A half transparent sprite, first blended with the ground, then added to it as light.
	sprite.tint = {1, 1, 1, 0.5f};
	draw();
	EXPECT_EQ(at(104, 100), (Pixel{137, 7, 18, 255}));
	sprite.material = make_resource<Material>();
	sprite.material.edit().glows = true;
	draw();
	EXPECT_EQ(at(104, 100), (Pixel{146, 15, 36, 255}));
	EXPECT_NE(tree->device().renderer, "none");
}

// Large pictures are blended with the ground only where they are transparent.
TEST_F(DrawingOnScreen, through_large_pictures_one_sees_what_they_leave_clear) {
	constexpr Pixel white{255, 255, 255, 255}, pink{255, 128, 128, 255};
	Image pixels(120, 120, white);
	pixels.fill(0, 100, 120, 20, {});
	auto picture = make_resource<Picture>(make_resource<Texture>(pixels));
	add_box(tree->root(), "below", {{}, {360, 780}}, {1, 0, 0, 1});
	add_sprite(tree->root(), "whole", picture, {});
	add_sprite(tree->root(), "upper part", picture, {0, 200}).region = Rect{{}, {120, 100}};
	add_sprite(tree->root(), "see-through", picture, {0, 400}).tint.a = 0.5;
	draw();
	for (auto [y, color] : {std::pair{50, white}, {110, red}, {250, white}, {310, red}, {450, pink}, {510, red}})
		EXPECT_EQ(at(60, y), color) << y;
}

TEST_F(DrawingOnScreen, frames_keep_their_edges_and_clips_cut) {
	// Red edges of one pixel around green.
	Image image(5, 5, red);
	image.fill(1, 1, 3, 3, green);
	auto frame = make_resource<Picture>(make_resource<Texture>(image), 2);
	frame.edit().left = frame.edit().top = frame.edit().right = frame.edit().bottom = 1;
	class Clipped : public NinePart {
	public:
		std::optional<Rect> children_clip() const override { return Rect{{10, 10}, {20, 20}}; }
	};
	auto& panel = tree->root().make_child<Clipped>("panel");
	panel.picture = frame;
	panel.size = {100, 40};
	panel.set_position({50, 50});
	add_box(panel, "inside", {{0, 0}, {100, 40}}, {0, 0, 1, 1});
	draw();
	for (auto [x, y, color] : {std::tuple{51, 70, red},
	                           {52, 70, green},
	                           {147, 70, green},
	                           {148, 70, red},
	                           {100, 51, red},
	                           {100, 52, green},
	                           {100, 88, red},
	                           {59, 65, green},
	                           {60, 65, blue},
	                           {79, 79, blue},
	                           {80, 79, green},
	                           {79, 80, green}})
		EXPECT_EQ(at(x, y), color) << x << ' ' << y;
}

TEST_F(DrawingOnScreen, pixels_are_squares_of_one_size_in_every_window) {
	open(540, 1170); // 1.5 screen pixels for each design pixel
	Image image(4, 1, red);
	image.put(1, 0, green);
	image.put(3, 0, green);
	auto& sprite = add_sprite(tree->root(), "a", make_resource<Picture>(make_resource<Texture>(image), 1), {0, 0});
	sprite.set_scale({1, 4});
	draw();
	for (auto [x, color] : {std::pair{0, red}, {1, Pixel{128, 128, 0, 255}}, {2, green}, {3, red}, {5, green}}) {
		Pixel seen = at(x, 1);
		EXPECT_NEAR(seen.r, color.r, 2) << x;
		EXPECT_NEAR(seen.g, color.g, 2) << x;
	}
}

TEST_F(DrawingOnScreen, views_show_their_own_world_or_what_they_see_of_the_trees) {
	auto& view = tree->root().make_child<View>("own");
	view.set_size({20, 20});
	add_box(view, "box", {{0, 0}, {10, 20}}, {1, 0, 0, 1});
	auto& mask = tree->root().make_child<View>("mask");
	mask.own_world = false;
	mask.set_size({0, 0}); // a size of 0 stands for the whole screen
	mask.sees = 2;
	add_box(tree->root(), "seen", {{100, 100}, {10, 10}}, {0, 1, 0, 1}).visibility_bits = 3;
	auto& hidden = add_box(tree->root(), "hidden", {{120, 100}, {10, 10}}, {0, 1, 0, 1});
	auto& layer = tree->root().make_child<Layer>("layer");
	add_sprite(layer, "a", nullptr, {200, 200}).view = view;
	add_sprite(layer, "b", nullptr, {0, 100}).view = mask;
	draw();
	EXPECT_EQ(at(205, 205), red);
	EXPECT_EQ(at(215, 205), ground);
	EXPECT_EQ(at(105, 105), green);
	EXPECT_EQ(at(125, 105), green);
	EXPECT_EQ(at(105, 205), green);
	EXPECT_EQ(at(125, 205), ground);

	// This shader makes everything transparent where the mask has something.
	auto shader = make_resource<Shader>();
	shader.edit().code = "uniform sampler2D mask; vec4 paint() { return texel(at) * color * (1.0 - texture(mask, place "
	                     "/ view_size).a); }";
	hidden.material = make_resource<Material>(shader);
	auto hands_over = std::make_unique<ViewForShader>();
	hands_over->view = mask;
	hands_over->uniform = "mask";
	hidden.add(std::move(hands_over));
	hidden.points = {{90, 90}, {130, 90}, {130, 110}, {90, 110}};
	hidden.color = {1, 0, 0, 1};
	draw();
	EXPECT_EQ(at(95, 105), red);
	EXPECT_EQ(at(105, 105), green);
	view.refresh = Refresh::Never;
	view.child("box")->free_now();
	draw();
	EXPECT_EQ(at(205, 205), red);
}

TEST_F(DrawingOnScreen, a_material_after_a_copy_reads_the_screen) {
	add_box(tree->root(), "left", {{0, 0}, {180, 780}}, {1, 0, 0, 1});
	tree->root().make_child<ScreenCopy>("copy");
	auto& filter = add_box(tree->root(), "filter", {{0, 0}, {360, 390}}, {});
	auto shader = make_resource<Shader>();
	shader.edit().code = "vec4 paint() { vec2 where = place / view_size; return drawn(vec2(1.0 - where.x, where.y)); }";
	filter.material = make_resource<Material>(shader);
	draw();
	EXPECT_EQ(at(10, 100), ground);
	EXPECT_EQ(at(350, 100), red);
	EXPECT_EQ(at(10, 600), red);
}

// --- The window

TEST_F(DrawingOnScreen, what_happens_to_the_window_reaches_the_tree) {
	class Listener : public Node {
	public:
		void input(InputEvent& event) override { events.push_back(event); }
		std::vector<InputEvent> events;
	};
	using Kind = InputEvent::Kind;
	auto& listener = tree->root().make_child<Listener>("listener");
	// The window is twice as large as the view and has bars at the sides.
	SDL_SetWindowSize(screen->window(), 760, 1560);
	draw();
	SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
	auto push = [](auto fill) {
		SDL_Event event{};
		fill(event);
		SDL_PushEvent(&event);
	};
	auto mouse = [&](std::uint32_t type, int x, int y) {
		push([&](SDL_Event& event) {
			event.type = type;
			if (type == SDL_MOUSEMOTION)
				event.motion.x = x, event.motion.y = y;
			else
				event.button.x = x, event.button.y = y, event.button.button = SDL_BUTTON_LEFT;
		});
	};
	mouse(SDL_MOUSEBUTTONDOWN, 220, 100);
	mouse(SDL_MOUSEMOTION, 240, 160);
	mouse(SDL_MOUSEBUTTONUP, 240, 160);
	for (int finger : {70, 71})
		push([&](SDL_Event& event) {
			event.type = SDL_FINGERDOWN;
			event.tfinger.fingerId = finger;
			event.tfinger.x = event.tfinger.y = 0.5f;
		});
	push([](SDL_Event& event) { event.type = SDL_KEYDOWN, event.key.keysym.sym = SDLK_ESCAPE; });
	push([](SDL_Event& event) { event.type = SDL_QUIT; });
	WindowInput input(*tree, *screen);
	input.poll();
	draw();

	ASSERT_EQ(listener.events.size(), 6u);
	auto &press = listener.events[0], &move = listener.events[1], &release = listener.events[2],
	     &touch = listener.events[4];
	EXPECT_EQ(press.kind, Kind::Press);
	EXPECT_EQ(press.position, (Vec2{100, 50}));
	EXPECT_EQ(press.buttons, 1u);
	EXPECT_EQ(move.motion, (Vec2{10, 30}));
	EXPECT_EQ(move.window_motion, (Vec2{20, 60}));
	EXPECT_EQ(release.kind, Kind::Release);
	EXPECT_EQ(release.buttons, 0u);
	EXPECT_TRUE(touch.touch);
	EXPECT_EQ(touch.finger, 1);
	EXPECT_EQ(touch.position, (Vec2{180, 390}));
	EXPECT_EQ(listener.events[5].key, Id("Escape"));
	EXPECT_TRUE(tree->quit_requested());
}

// The test's screen is 768 high, and the game would like 780.
TEST_F(DrawingOnScreen, a_window_opens_whole_on_a_small_screen) {
	tree.reset();
	auto window = GlRenderer::open();
	ASSERT_TRUE(window);
	SDL_Rect screen, place;
	ASSERT_EQ(SDL_GetDisplayUsableBounds(0, &screen), 0);
	ASSERT_EQ(screen.h, 768);
	SDL_GetWindowPosition(window->window(), &place.x, &place.y);
	SDL_GetWindowSize(window->window(), &place.w, &place.h);
	constexpr int title_bar = 37; // a usual desktop's title bars are this high
	EXPECT_GE(place.y, title_bar);
	EXPECT_LE(place.y + place.h, screen.h - title_bar);
	EXPECT_GT(place.h, 600);
	EXPECT_NEAR(double(place.h) / place.w, 780.0 / 360, 0.01);
}

TEST_F(DrawingOnScreen, a_window_that_nobody_sees_draws_nothing_and_holds_the_pause) {
	struct Painter : Node2D {
		int frames = 0, pictures = 0;
		void frame(double) override { frames++; }
		void draw(Canvas&) override { pictures++; }
	};
	tree->clock().replace(1'750'000'000);
	auto& painter = tree->root().make_child<Painter>("painter");
	auto& sound = tree->root().make_child<SoundNode>("sound");
	sound.set_pause_mode(PauseMode::AlwaysRuns);
	auto recipe = make_resource<SoundEffect>();
	recipe.edit().layers = {{.hold = 60}};
	sound.play(recipe);
	WindowInput input(*tree, *screen);
	auto tell = [&](int type, int change) {
		SDL_Event event{};
		event.type = std::uint32_t(type);
		event.window.event = std::uint8_t(change);
		input.take(event);
		tree->step(0.5);
		const double before = sound.position();
		painter.frames = painter.pictures = 0;
		tree->step(0.1);
		EXPECT_EQ(tree->paused(), painter.frames == 0);
		EXPECT_EQ(tree->paused(), painter.pictures == 0);
		EXPECT_EQ(tree->paused(), sound.position() == before);
		return tree->paused();
	};
	EXPECT_TRUE(tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED));
	EXPECT_FALSE(tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED));
	EXPECT_TRUE(tell(SDL_APP_WILLENTERBACKGROUND, 0));
	EXPECT_FALSE(tell(SDL_APP_DIDENTERFOREGROUND, 0));
	tree->hold_pause(tree->root());
	EXPECT_TRUE(tell(SDL_WINDOWEVENT, SDL_WINDOWEVENT_HIDDEN));
	tree->release_pause(tree->root());
	EXPECT_TRUE(tree->paused()) << "still nobody sees it";
}

TEST_F(DrawingOnScreen, no_gesture_outlasts_the_sight_of_the_window) {
	WindowInput input(*tree, *screen);
	for (auto press : {SDL_MOUSEBUTTONDOWN, SDL_FINGERDOWN}) {
		SDL_Event event{};
		event.type = press;
		input.take(event);
	}
	draw();
	EXPECT_FALSE(tree->layout().pointer().idle());
	SDL_Event hides{};
	hides.type = SDL_WINDOWEVENT;
	hides.window.event = SDL_WINDOWEVENT_MINIMIZED;
	input.take(hides);
	draw();
	EXPECT_TRUE(tree->layout().pointer().idle()) << "the system won't report the releases";
}
