#pragma once
#include "engine/draw/renderer.h"
#include "engine/picture/image.h"

class Material;
class Shader;
struct ShaderValues;
struct SDL_Window;

struct WindowSetup {
	std::string title = "";
	int width = 360, height = 780;
	bool offscreen = false; // draws without a visible window
	bool resizable = true;
};

// Draws with OpenGL ES 3.0 into a window of its own. The view is 360 design pixels wide and at least 780 high. If the
// window is too wide for this, there are dark bars at both sides of the view.
class GlRenderer : public Renderer {
public:
	// Returns null if there is no screen or no OpenGL ES 3.0, and logs the reason.
	static std::unique_ptr<GlRenderer> open(const WindowSetup& setup = {});
	~GlRenderer() override;
	void present() override;

	double window_scale() const override { return _scale; }
	// Converts window pixels, as the system reports them for mouse and touch, to design pixels of the view.
	Vec2 from_window(Vec2 place) const;
	Vec2 to_window(Vec2 place) const;
	// Reads back the pixels of the view, for screenshots. Call it after drawing and before present().
	Image picture();
	SDL_Window* window() const { return _window; }
	const std::string& name() const { return _name; }

protected:
	void begin(Tree& tree) override;
	void paint(Tree& tree) override;

private:
	struct Program;
	struct Card; // everything that is stored on the graphics card
	GlRenderer();
	void measure_window();
	Box area_of(const Pass& pass) const;
	void prepare_shaders(Tree& tree);
	void paint_batch(const Pass& pass, const Batches::Batch& batch, float time);
	void copy_screen(const Pass& pass);
	unsigned send(const Texture& texture);
	Program& program_for(const Shader& shader);
	void set_values(Program& program, const ShaderValues& values);

	std::unique_ptr<Card> _card;
	SDL_Window* _window = nullptr;
	void* _context = nullptr;
	std::string _name;
	Vec2 _view{360, 780};                                    // design pixels
	int _pixels_x = 360, _pixels_y = 780;                    // size of the whole window in pixels
	int _left = 0, _bottom = 0, _width = 360, _height = 780; // place and size of the view in the window, in pixels
	double _scale = 1;
};
