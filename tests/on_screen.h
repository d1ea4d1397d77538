#pragma once
#include "engine/draw/gl_renderer.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

// A tree that is really drawn, without a window, for tests that look at pixels.
class OnScreen : public testing::Test {
protected:
	void SetUp() override { open(360, 780); }
	void open(int width, int height) {
		tree.reset();
		auto opened = GlRenderer::open({.width = width, .height = height, .offscreen = true});
		ASSERT_TRUE(opened);
		screen = opened.get();
		TreeSetup setup;
		setup.renderer = std::move(opened);
		tree = std::make_unique<Tree>(std::move(setup));
	}
	// Draws a frame and stores it in `picture`.
	void draw() {
		tree->step(1.0 / 60);
		picture = screen->picture();
	}
	Pixel at(int x, int y) const { return picture.at(x, y); }

	std::unique_ptr<Tree> tree;
	GlRenderer* screen = nullptr;
	Image picture;

private:
#if __has_feature(address_sanitizer)
	// The software renderer leaks a little memory. This must not make the tests fail.
	__lsan::ScopedDisabler _no_leaks;
#endif
};
