/*
 * Draws batches of triangles with OpenGL ES 3.0 into an SDL window or into textures. open() makes
 * the window, the context and the built-in programs; a frame then runs begin(), which measures the
 * window, paint(), which draws the passes, and present(). For a batch, paint_batch() picks a
 * program through program_for() and brings changed pixels to the graphics card through send(). All
 * of them share the OpenGL names and caches in Card and rely on OpenGL state that stays set
 * between calls, above all the bound buffers and the current program.
 */
#include "engine/draw/gl_renderer.h"
#include "engine/data/resources.h"
#include "engine/draw/material.h"
#include "engine/draw/shader_text.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include <GLES3/gl3.h>
#include <SDL2/SDL.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {
// The view is 360 design pixels wide and at least 780 high; measure_window() derives the scale
// from both numbers.
constexpr Vec2 smallest_view{360, 780};
constexpr Color bars = Color::hex(0x120f24);

// Joins the parts into one source text, in the given order. On failure it logs the driver's
// message under the name `whose` and returns 0, which OpenGL does not use as a name for a shader.
GLuint compile(GLenum kind, std::initializer_list<const char*> parts, const char* whose) {
	GLuint shader = glCreateShader(kind);
	glShaderSource(shader, GLsizei(parts.size()), parts.begin(), nullptr);
	glCompileShader(shader);
	GLint good = 0;
	glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
	if (good) return shader;
	char text[2000] = "";
	glGetShaderInfoLog(shader, sizeof text, nullptr, text);
	log_error("The shader %s cannot be used: %s", whose, text);
	glDeleteShader(shader);
	return 0;
}
}

// Makes the process keep freed memory instead of returning it to the system. The software renderer allocates and frees
// memory at each change of texture. Without this function, such a change would take a hundred times as long.
static void keep_freed_memory() {
#ifdef __GLIBC__
	mallopt(M_TRIM_THRESHOLD, 256 << 20);
	mallopt(M_TOP_PAD, 16 << 20);
	// Blocks below 32 MB now come from the heap, where the trim threshold above applies. Blocks
	// that malloc maps separately go back to the system as soon as they are freed.
	mallopt(M_MMAP_THRESHOLD, 32 << 20);
#endif
}

// A linked program with the places of its uniforms. A place of -1 means that the shader does not
// use this uniform; OpenGL ignores values sent there, so callers need not check.
struct GlRenderer::Program {
	GLuint id = 0;
	GLint to_target = -1, view_size = -1, texture_size = -1, screen_down = -1, time = -1, plain = -1;
	std::unordered_map<Id, GLint> places;
	// The shader resource this program was built from; empty for the three built-in programs in
	// Card.
	Ref<Resource> owner;

	// Returns false if one of the two stages does not compile; `id` then stays 0 and the places
	// stay -1, so link() can be called again with another source.
	bool link(std::initializer_list<const char*> fragment, const char* whose) {
		GLuint vertex = compile(GL_VERTEX_SHADER, {shader_text::vertex}, whose),
		       pixels = compile(GL_FRAGMENT_SHADER, fragment, whose);
		if (!vertex || !pixels) return false;
		id = glCreateProgram();
		glAttachShader(id, vertex);
		glAttachShader(id, pixels);
		glLinkProgram(id);
		// Attached shaders are only marked here; OpenGL frees them together with the program.
		glDeleteShader(vertex);
		glDeleteShader(pixels);
		to_target = glGetUniformLocation(id, "to_target");
		view_size = glGetUniformLocation(id, "view_size");
		texture_size = glGetUniformLocation(id, "texture_size");
		screen_down = glGetUniformLocation(id, "screen_down");
		time = glGetUniformLocation(id, "time");
		plain = glGetUniformLocation(id, "plain");
		// glUniform calls write to the current program, so it has to be selected first. The values
		// stay in the program, so the texture units for `picture` and `screen` are set just once.
		glUseProgram(id);
		glUniform1i(glGetUniformLocation(id, "picture"), 0);
		glUniform1i(glGetUniformLocation(id, "screen"), 1);
		return true;
	}
	// Asks OpenGL once for a name and remembers the answer, even a -1 for a name the shader does
	// not have.
	GLint place(Id name) {
		auto [found, is_new] = places.try_emplace(name, -1);
		if (is_new) found->second = glGetUniformLocation(id, name.c_str());
		return found->second;
	}
};

struct GlRenderer::Card {
	// What the graphics card holds of one texture: `frame` is a framebuffer, made just for
	// textures that are drawn to, and `version` is the state of the pixels last sent.
	struct Sent {
		GLuint id = 0, frame = 0;
		std::uint32_t version = 0;
		int width = 0, height = 0;
		// 1 for linear filtering, 0 for nearest, -1 for not chosen yet. Because -1 equals neither,
		// paint_batch() sets the filter at the next use.
		int smooth = -1;
		Ref<Texture> owner;
	};
	GLuint corners = 0, order = 0, layout = 0, screen = 0;
	int screen_width = 0, screen_height = 0;
	Program flat, picture, squares;
	// Both maps use addresses as keys, and a new object can get the address of a destroyed one. So
	// an entry counts only if its `owner` is still the object asked for.
	std::unordered_map<const Shader*, Program> programs;
	std::unordered_map<const Texture*, Sent> textures;
	// Working memory for send(), kept so that an upload need not allocate again.
	std::vector<std::uint8_t> bytes;
	int frames = 0;
	Ref<Node> scene; // the scene for which prepare_shaders() has run

	// Deletes the OpenGL objects of entries whose owner has become empty. The built-in programs
	// are not in the map, so their empty owner does no harm.
	void forget_what_is_gone() {
		std::erase_if(textures, [](auto& entry) {
			const Sent& sent = entry.second;
			if (sent.owner) return false;
			glDeleteTextures(1, &sent.id);
			if (sent.frame) glDeleteFramebuffers(1, &sent.frame);
			return true;
		});
		std::erase_if(programs, [](auto& entry) {
			if (entry.second.owner) return false;
			glDeleteProgram(entry.second.id);
			return true;
		});
	}
};

// Finds place and size for a new window, so that it fits on the screen together with its title bar. A window that is
// too large is made smaller in the same proportions.
static Box place_for(const WindowSetup& setup) {
	// The height of a usual title bar, in pixels; the real height is unknown before the window exists. Some systems put
	// the bar above the requested place, others move the picture down, so leave room at the top and at the bottom.
	constexpr int title_bar = 40;
	SDL_Rect room;
	// Without known bounds, or offscreen, the wanted size is used unchanged.
	if (setup.offscreen || SDL_GetDisplayUsableBounds(0, &room) != 0)
		return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, setup.width, setup.height};
	// For example, a window of 1080 x 1920 on a usable area of 1920 x 1040 gets the scale min(1,
	// 1.78, 960 / 1920) = 0.5. It becomes 540 x 960 at (690, 40), which leaves 40 pixels above and
	// below. The 1.0 keeps small windows from being enlarged.
	const double scale = std::min({1.0, double(room.w) / setup.width, double(room.h - 2 * title_bar) / setup.height});
	const int width = int(setup.width * scale), height = int(setup.height * scale);
	return {room.x + (room.w - width) / 2, room.y + (room.h - height) / 2, width, height};
}

GlRenderer::GlRenderer() : _card(std::make_unique<Card>()) {}

// Returns null after logging the reason if a step fails.
std::unique_ptr<GlRenderer> GlRenderer::open(const WindowSetup& setup) {
	keep_freed_memory();
	// SDL picks its driver during initialization, so the hint has to be set before.
	if (setup.offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
		log_error("There is no screen to draw on: %s", SDL_GetError());
		return nullptr;
	}
	// Without a screen, SDL chooses a driver that draws invisibly. Accept such a driver only if SDL_VIDEODRIVER names
	// it.
	if (std::string_view driver = SDL_GetCurrentVideoDriver();
	    !SDL_GetHint(SDL_HINT_VIDEODRIVER) && (driver == "offscreen" || driver == "dummy")) {
		log_error("There is no screen to draw on");
		// No GlRenderer exists yet whose destructor would do this. From the `new` below on, the
		// destructor cleans up at every early return.
		SDL_QuitSubSystem(SDL_INIT_VIDEO);
		return nullptr;
	}
	// SDL reads these attributes when it creates the window and the context, so they must come
	// first.
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
	SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
	// No depth buffer is needed: what is drawn later covers what was drawn earlier.
	SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
	std::unique_ptr<GlRenderer> renderer(new GlRenderer);
	std::uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | (setup.resizable ? SDL_WINDOW_RESIZABLE : 0);
	const Box place = place_for(setup);
	renderer->_window = SDL_CreateWindow(setup.title.c_str(), place.x, place.y, place.width, place.height, flags);
	if (renderer->_window) renderer->_context = SDL_GL_CreateContext(renderer->_window);
	// The context is also missing if the window could not be created, so this one check covers
	// both failures.
	if (!renderer->_context) {
		log_error("OpenGL ES 3.0 cannot be used: %s", SDL_GetError());
		return nullptr;
	}
	SDL_GL_SetSwapInterval(setup.offscreen ? 0 : 1);
	renderer->_name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));

	Card& card = *renderer->_card;
	// There is no replacement for these programs: program_for() itself falls back to the source of
	// the picture shader.
	if (!card.flat.link({shader_text::flat}, "for flat shapes") ||
	    !card.picture.link({shader_text::picture}, "for pictures") ||
	    !card.squares.link({shader_text::squares_start, shader_text::squares_end}, "for square pixels"))
		return nullptr;
	glGenVertexArrays(1, &card.layout);
	// The layout and both buffers stay bound from here on. paint() refills the buffers and draws
	// without binding them again, so code that binds others must restore these.
	glBindVertexArray(card.layout);
	glGenBuffers(1, &card.corners);
	glBindBuffer(GL_ARRAY_BUFFER, card.corners);
	glGenBuffers(1, &card.order);
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.order);
	// With a buffer bound, OpenGL takes the pointer argument as an offset in bytes from the
	// buffer's start.
	auto attribute = [](GLuint index, GLint count, GLenum type, GLboolean normalized, std::size_t offset) {
		glEnableVertexAttribArray(index);
		glVertexAttribPointer(index, count, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
	};
	attribute(0, 2, GL_FLOAT, false, offsetof(Vertex, x));
	attribute(1, 2, GL_FLOAT, false, offsetof(Vertex, u));
	// Not normalized: the shader receives the stored whole numbers, from 0 to 65535, as floats.
	// The next attribute is normalized, so its four numbers arrive as 0 to 1; they must lie
	// directly after each other, starting at `left`.
	attribute(2, 4, GL_UNSIGNED_SHORT, false, offsetof(Vertex, r));
	attribute(3, 4, GL_UNSIGNED_SHORT, true, offsetof(Vertex, left));
	renderer->measure_window();
	return renderer;
}

// Deleting the context also frees the OpenGL objects named in Card. The context goes before its
// window, and the last call balances the SDL_InitSubSystem() in open().
GlRenderer::~GlRenderer() {
	if (_context) SDL_GL_DeleteContext(_context);
	if (_window) SDL_DestroyWindow(_window);
	SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// Fits the view into the window. With 1080 x 2400 pixels the scale is min(3, 3.08) = 3 and the
// view grows to 360 x 800. With 1920 x 1080 the scale is 1.38, the view stays 360 x 780 and fills
// 498 x 1080 pixels, with a bar of 711 pixels on each side.
void GlRenderer::measure_window() {
	SDL_GL_GetDrawableSize(_window, &_pixels_x, &_pixels_y);
	// A size of 0 would make the scale 0, and from_window() divides by it.
	_pixels_x = std::max(_pixels_x, 1), _pixels_y = std::max(_pixels_y, 1);
	_scale = std::min(_pixels_x / smallest_view.x, _pixels_y / smallest_view.y);
	// Rounded down to whole design pixels. The std::max also catches a quotient that comes out
	// just below 780 through rounding errors.
	_view = {smallest_view.x, std::max(smallest_view.y, std::floor(_pixels_y / _scale))};
	_width = std::min(_pixels_x, int(std::round(_view.x * _scale)));
	_height = std::min(_pixels_y, int(std::round(_view.y * _scale)));
	_left = (_pixels_x - _width) / 2;
	// Counted from the lower edge, as OpenGL does.
	_bottom = (_pixels_y - _height) / 2;
}

// Goes from window units to pixels, which differ on dense screens, then to the view. If a window
// of 540 x 1200 units has 1080 x 2400 pixels, (270, 600) becomes pixel (540, 1200) and, at scale
// 3, the place (180, 400). Places on the bars give results outside of the view.
Vec2 GlRenderer::from_window(Vec2 place) const {
	int width = 1, height = 1;
	SDL_GetWindowSize(_window, &width, &height);
	Vec2 pixels = place * Vec2{double(_pixels_x) / std::max(width, 1), double(_pixels_y) / std::max(height, 1)};
	return (pixels - Vec2{double(_left), double(_pixels_y - _bottom - _height)}) / _scale;
}

// from_window() only scales and shifts each axis, so its results for two points are enough to
// reverse it.
Vec2 GlRenderer::to_window(Vec2 place) const {
	Vec2 origin = from_window({}), unit = from_window({1, 1}) - origin;
	return (place - origin) / unit;
}

// Has to run before paint(): it makes the context current and takes over a changed window size, on
// which the areas and scales of the frame depend.
void GlRenderer::begin(Tree& tree) {
	if (SDL_GL_GetCurrentContext() != _context) SDL_GL_MakeCurrent(_window, _context);
	measure_window();
	if (tree.device().renderer != _name) tree.device().renderer = _name;
	if (tree.view_size() != _view) tree.set_view_size(_view);
}

// The area that this picture fills in the window or texture, in pixels from the lower left.
Box GlRenderer::area_of(const Pass& pass) const {
	if (pass.target) return {0, 0, pass.target->width(), pass.target->height()};
	return {_left, _bottom, _width, _height};
}

// Uploads the corners and indices of all passes at once, then paints the passes in their order. A
// pass that draws into a texture must therefore come before the pass that shows this texture.
void GlRenderer::paint(Tree& tree) {
	Card& card = *_card;
	// Entries of destroyed textures and shaders can thus stay for up to 63 more frames.
	if (++card.frames % 64 == 0) card.forget_what_is_gone();
	auto vertices = _batches.vertices();
	auto indices = _batches.indices();
	glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
	glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(), GL_STREAM_DRAW);
	// For colours already multiplied by their alpha, as send() stores them. Half transparent white
	// is 0.5 in all four channels; over black it gives 0.5 + 0 * (1 - 0.5) = 0.5.
	glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
	glEnable(GL_SCISSOR_TEST);
	// Must follow the uploads above, because prepare_shaders() draws with the first three indices.
	if (card.scene != tree.current_scene()) prepare_shaders(tree);
	// Starts again at 0 after an hour. A float near 3600 still has steps of about a quarter of a
	// millisecond; a time that grew without limit would make animations jerk.
	auto time = float(double(tree.clock().microseconds() % 3'600'000'000) / 1e6);

	for (const Pass& pass : _passes) {
		if (pass.target) {
			// Creates the texture's framebuffer at its first use, so it has to come before the
			// lookup in the next line.
			send(*pass.target);
			glBindFramebuffer(GL_FRAMEBUFFER, card.textures[pass.target].frame);
		} else {
			glBindFramebuffer(GL_FRAMEBUFFER, 0);
			// glClear obeys the scissor, which still holds the last batch's clip. Open it to the
			// whole window, so that the bars are painted too.
			glScissor(0, 0, _pixels_x, _pixels_y);
			glClearColor(bars.r, bars.g, bars.b, 1);
			glClear(GL_COLOR_BUFFER_BIT);
		}
		Box area = area_of(pass);
		glViewport(area.x, area.y, area.width, area.height);
		glScissor(area.x, area.y, area.width, area.height);
		const Color& color = pass.background;
		// Multiplied by alpha, to match the blending.
		glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
		glClear(GL_COLOR_BUFFER_BIT);
		for (std::uint32_t i = 0; i < pass.batch_count; i++)
			paint_batch(pass, _batches.batches()[pass.first_batch + i], time);
	}
}

// Compiling a shader at its first use would stall a fight. So in the first frame of a scene, this draws an invisible
// triangle with every loaded shader.
void GlRenderer::prepare_shaders(Tree& tree) {
	auto picture = std::ranges::find_if(_batches.batches(), [](auto& batch) { return batch.look.texture != nullptr; });
	// The scene is not noted yet, so the next frame tries again.
	if (picture == _batches.batches().end()) return;
	_card->scene = tree.current_scene();
	// Bind a real picture texture: with another texture format, the driver would compile the shader again at its first
	// use.
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, send(*picture->look.texture));
	for (Id path : tree.resources().paths_in("着色")) {
		// Loads nothing here; a shader that is not in memory is compiled at its first use.
		if (!tree.resources().in_memory(path)) continue;
		auto shader = tree.resources().load<Shader>(path);
		if (!shader || _card->programs.contains(shader.get())) continue;
		glUseProgram(program_for(*shader).id);
		glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
	}
}

// Sets the clip, program, blending, texture and uniforms anew for the batch, since the batch
// before may have left others.
void GlRenderer::paint_batch(const Pass& pass, const Batches::Batch& batch, float time) {
	Card& card = *_card;
	if (batch.copies_screen) return copy_screen(pass);
	if (!batch.index_count) return;
	Box area = area_of(pass);
	if (batch.clips) {
		// Rounds both ends of the clip, not its size, so neighbouring clips meet without a gap. At
		// scale 1.5, a clip from 10 to 21 covers the pixels from 15 to 32.
		auto pixel = [&](double place, int most) { return std::clamp(int(std::round(place * pass.scale)), 0, most); };
		int x = pixel(batch.clip.position.x, area.width), y = pixel(batch.clip.position.y, area.height);
		int end_x = pixel(batch.clip.end().x, area.width), end_y = pixel(batch.clip.end().y, area.height);
		// Clips count from the top, but glScissor counts from the lower edge of the window. In an
		// area 1080 high, rows 100 to 300 start at 1080 - 300 = 780. Textures store the upper row
		// first and need no such change.
		glScissor(area.x + x, pass.target ? y : area.y + area.height - end_y, end_x - x, end_y - y);
	} else
		glScissor(area.x, area.y, area.width, area.height);

	const Texture* texture = batch.look.texture;
	const Material* material = batch.look.material;
	const Shader* shader = material ? material->shader.get() : nullptr;
	// At scale 3, a picture pixel drawn at its own size covers exactly 3 x 3 pixels, so nearest
	// filtering is even. At 1.38 some would come out wider than others; then linear filtering is
	// used and, without a material, the `squares` program.
	bool whole_pixels = pass.scale == std::round(pass.scale), mixes = batch.look.smooth || !whole_pixels;
	Program* program = shader                              ? &program_for(*shader)
	                   : !texture                          ? &card.flat
	                   : whole_pixels || batch.look.smooth ? &card.picture
	                                                       : &card.squares;
	glUseProgram(program->id);
	// A solid batch simply replaces what is below it.
	batch.look.solid ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
	if (texture) {
		glActiveTexture(GL_TEXTURE0);
		glBindTexture(GL_TEXTURE_2D, send(*texture));
		// Look this up after send(), which creates and fills the entry.
		auto& sent = card.textures[texture];
		// The filter belongs to the texture, not to the program, so it is changed only when this
		// batch needs the other one.
		if (sent.smooth != mixes) {
			sent.smooth = mixes;
			glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, sent.smooth ? GL_LINEAR : GL_NEAREST);
			glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sent.smooth ? GL_LINEAR : GL_NEAREST);
		}
	}
	// Textures store the upper row first, the window stores the lowest row first. So only the window's picture is
	// flipped.
	auto x = float(2 / pass.size.x), y = float(2 / pass.size.y);
	// Shift all corners a little, so that none lies exactly on the centre of a pixel, where rounding errors would
	// decide whether the pixel is filled.
	constexpr float aside = 1.0f / 128;
	// The target is 2 units wide for OpenGL, so this is 1/128 of a pixel. The signs below move the
	// corners right and down in the picture, for the window as well as for textures.
	float shift_x = aside * 2 / float(area.width), shift_y = aside * 2 / float(area.height);
	if (pass.target)
		glUniform4f(program->to_target, x, y, -1 + shift_x, -1 + shift_y);
	else
		glUniform4f(program->to_target, x, -y, -1 + shift_x, 1 - shift_y);
	if (texture) glUniform2f(program->texture_size, float(texture->width()), float(texture->height()));
	if (shader) {
		glUniform2f(program->view_size, float(pass.size.x), float(pass.size.y));
		// True in the same cases in which a textured batch without a shader would use the
		// `picture` program.
		glUniform1i(program->plain, batch.look.smooth || whole_pixels);
		glUniform1f(program->screen_down, pass.target ? 0 : 1);
		glUniform1f(program->time, time);
		// The shader's own values go first, so that the material's values replace those of the
		// same name. They are sent for each batch because another material with this shader may
		// have changed them.
		set_values(*program, *shader);
		set_values(*program, *material);
	}
	glDrawElements(GL_TRIANGLES, GLsizei(batch.index_count), GL_UNSIGNED_INT,
	               reinterpret_cast<const void*>(std::size_t(batch.first_index) * sizeof(std::uint32_t)));
}

// Reads from the framebuffer of the current pass, and just the view's area without the bars. The
// copy goes to unit 1, where link() has pointed `screen`.
void GlRenderer::copy_screen(const Pass& pass) {
	Card& card = *_card;
	auto [left, bottom, width, height] = area_of(pass);
	glActiveTexture(GL_TEXTURE1);
	if (!card.screen) {
		glGenTextures(1, &card.screen);
		glBindTexture(GL_TEXTURE_2D, card.screen);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
	}
	glBindTexture(GL_TEXTURE_2D, card.screen);
	// With an unchanged size the existing memory is overwritten; otherwise new memory is made.
	if (card.screen_width == width && card.screen_height == height)
		glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, left, bottom, width, height);
	else
		glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, left, bottom, width, height, 0);
	card.screen_width = width, card.screen_height = height;
}

// Sends the pixels that have changed since the last call to the graphics card, and returns the texture's OpenGL name.
unsigned GlRenderer::send(const Texture& texture) {
	Card::Sent& sent = _card->textures[&texture];
	// A new entry has no owner, so it counts as `other`, as do a reused address and a changed
	// size. All of them need new memory on the card.
	bool other = sent.owner.get() != &texture || sent.width != texture.width() || sent.height != texture.height();
	// Pixels of a texture that is drawn to are made on the card, so there is nothing to send.
	if (!other && (texture._target || sent.version == texture._version)) return sent.id;
	// Callers may be in the middle of binding textures, so the binding of the active unit is
	// restored at the end.
	GLint bound = 0;
	glGetIntegerv(GL_TEXTURE_BINDING_2D, &bound);
	if (!sent.id) glGenTextures(1, &sent.id);
	glBindTexture(GL_TEXTURE_2D, sent.id);
	if (other) {
		sent.owner = const_cast<Texture&>(texture);
		sent.width = texture.width(), sent.height = texture.height();
		sent.smooth = -1;
		// OpenGL's default filter expects smaller copies of the texture. Without them and without
		// this line, the texture could not be sampled.
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
		glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, sent.width, sent.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
	}
	if (texture._target) {
		if (!sent.frame) glGenFramebuffers(1, &sent.frame);
		// Stays bound afterwards; paint() binds the same framebuffer right after its call.
		glBindFramebuffer(GL_FRAMEBUFFER, sent.frame);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, sent.id, 0);
	} else {
		auto send_part = [&](const Box& box) {
			auto& bytes = _card->bytes;
			bytes.resize(std::size_t(box.width) * std::size_t(box.height) * 4);
			auto to = bytes.data();
			for (int y = box.y; y < box.y + box.height; y++) {
				auto from = texture._pixels.pixels().data() + std::size_t(y) * std::size_t(texture.width()) + box.x;
				for (int x = 0; x < box.width; x++, from++, to += 4) {
					unsigned a = from->a;
					// Multiplies by alpha and rounds: 200 at alpha 128 gives (25600 + 127) / 255 =
					// 100. Linear filtering then does not mix in the colours of fully transparent
					// pixels.
					to[0] = std::uint8_t((from->r * a + 127) / 255), to[1] = std::uint8_t((from->g * a + 127) / 255);
					to[2] = std::uint8_t((from->b * a + 127) / 255), to[3] = from->a;
				}
			}
			glTexSubImage2D(GL_TEXTURE_2D, 0, box.x, box.y, box.width, box.height, GL_RGBA, GL_UNSIGNED_BYTE,
			                bytes.data());
		};
		// `_changes` is a ring that keeps the last `remembered` changed boxes. If the card has
		// version 5 and the texture version 8, the boxes of 5, 6 and 7 are sent. If more changes
		// were missed, some boxes are overwritten, so everything is sent.
		if (other || texture._version - sent.version > Texture::remembered)
			send_part({0, 0, texture.width(), texture.height()});
		else
			for (auto change = sent.version; change != texture._version; change++)
				send_part(texture._changes[change % Texture::remembered]);
		sent.version = texture._version;
	}
	glBindTexture(GL_TEXTURE_2D, GLuint(bound));
	return sent.id;
}

// The returned reference stays valid while other programs are added, because std::unordered_map
// does not move its elements.
GlRenderer::Program& GlRenderer::program_for(const Shader& shader) {
	Program& program = _card->programs[&shader];
	if (program.owner.get() == &shader) return program;
	if (program.id) glDeleteProgram(program.id);
	// Also drops the remembered uniform places, which are valid only for the deleted program.
	program = {};
	// Set before linking, so that a shader with errors is compiled and reported once and not at
	// each batch.
	program.owner = const_cast<Shader&>(shader);
	const char* whose = shader.path().empty() ? "without a path" : shader.path().c_str();
	// If the shader has errors, use the plain shader for pictures instead.
	if (!program.link(
	        {shader_text::squares_start, shader_text::material_start, shader.code.c_str(), shader_text::material_end},
	        whose))
		program.link({shader_text::picture}, "for pictures");
	return program;
}

// `program` must be the current one, since glUniform has no argument for it. Names the shader does
// not use are ignored.
void GlRenderer::set_values(Program& program, const ShaderValues& values) {
	for (auto& [name, value] : values.numbers) glUniform1f(program.place(name), float(value));
	for (auto& [name, value] : values.points) glUniform2f(program.place(name), float(value.x), float(value.y));
	for (auto& [name, value] : values.colors) glUniform4f(program.place(name), value.r, value.g, value.b, value.a);
	// Units 0 and 1 belong to `picture` and `screen`.
	int unit = 2;
	for (auto& [name, texture] : values.textures) {
		if (!texture) continue;
		glActiveTexture(GL_TEXTURE0 + GLenum(unit));
		glBindTexture(GL_TEXTURE_2D, send(*texture));
		glUniform1i(program.place(name), unit++);
	}
}

// Offscreen, swapping buffers does not wait for the graphics card. Without glFinish, unfinished frames would pile up in
// memory.
void GlRenderer::present() {
	SDL_GL_SwapWindow(_window);
	if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") glFinish();
}

// Call it after paint() and before present(), because the contents of the back buffer are
// undefined after a swap. The image holds the view without the bars.
Image GlRenderer::picture() {
	Image image(_width, _height);
	glBindFramebuffer(GL_FRAMEBUFFER, 0);
	std::vector<Pixel> rows(image.pixels().size());
	glReadPixels(_left, _bottom, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
	// OpenGL delivers the lowest row first, an Image starts with the upper one. With 780 rows, row
	// 0 goes to row 779.
	for (int y = 0; y < _height; y++)
		std::copy_n(rows.data() + std::size_t(y) * _width, _width,
		            image.pixels().data() + std::size_t(_height - 1 - y) * _width);
	// The alpha left in the window by blending says nothing about the picture, so the image is
	// made opaque.
	for (Pixel& pixel : image.pixels()) pixel.a = 255;
	return image;
}
