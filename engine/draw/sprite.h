#pragma once
#include "engine/draw/canvas.h"
#include "engine/draw/view.h"
#include "engine/tree/canvas_node.h"

// The common base of plain and animated sprites: where the picture lies, and whether it is mirrored.
class SpriteBase : public Node2D {
public:
	bool centred = true; // true: the picture's middle lies on the node; false: its upper left corner
	Vec2 offset;         // design pixels
	bool flip_x = false, flip_y = false;
	bool smooth = false; // linear filtering; false: sharp pixels

	// The picture's rectangle, in the node's coordinates.
	Rect rect() const { return {offset - (centred ? shown_size() * 0.5 : Vec2{}), shown_size()}; }
	virtual Vec2 shown_size() const = 0;
	std::optional<Rect> drawn_area() const override;
	FIELDS(SpriteBase, Node2D, centred, offset, flip_x, flip_y, smooth)

protected:
	virtual const Picture* shown() const = 0;
};

// Shows a picture, a region of it, or one frame of a grid of frames.
class Sprite : public SpriteBase {
public:
	Res<Picture> picture;
	Ref<View> view; // if set, the view's picture is shown instead of `picture`
	// The part of the picture to show, in picture pixels. With `repeats`, a region that is larger than the picture
	// shows it repeatedly.
	std::optional<Rect> region;
	bool repeats = false;
	// With more than one column or row, the picture is a grid of frames, and `frame_index` counts them row by row. Else
	// `frame_index` is an index into the picture's `frames`.
	int columns = 1, rows = 1, frame_index = 0;

	Vec2 shown_size() const override;
	void draw(Canvas& canvas) override;
	FIELDS(Sprite, SpriteBase, picture, view, region, repeats, columns, rows, frame_index)

protected:
	const Picture* shown() const override;

private:
	// The region or frame to show, in picture pixels.
	Rect part(const Picture& picture) const;
};

// Named clips of pictures for animated sprites.
class FrameSet : public Resource {
public:
	struct Clip {
		// One picture for each frame, or a single picture that has frames of its own.
		std::vector<Res<Picture>> pictures;
		double per_second = 8;
		bool loops = true;
		STRUCT_FIELDS(Clip, pictures, per_second, loops)
		int count() const;
		const Picture* at(int frame) const;
	};
	std::map<Id, Clip> clips;

	const Clip* find(Id name) const;
	FIELDS(FrameSet, Resource, clips)
};

// Plays the clips of a frame set, or shows the single frame chosen with set_frame().
class AnimatedSprite : public SpriteBase {
public:
	Signal<> finished; // emitted when a clip that does not loop has ended

	Res<FrameSet> frames;
	Id animation;
	bool playing = false;
	double speed = 1; // negative: backwards
	int frame_index = 0;
	double progress = 0; // how much of the current frame's time has passed, from 0 to 1

	// Starts a clip at its first frame, or at its last frame if the speed is negative. An empty name means the current
	// clip. Does nothing if the clip is already playing at this speed.
	void play(Id name = {}, double at_speed = 1);
	void set_frame(int number, double its_progress = 0);

	Vec2 shown_size() const override;
	void draw(Canvas& canvas) override;
	void frame(double delta) override;
	FIELDS(AnimatedSprite, SpriteBase, frames, animation, playing, speed, frame_index, progress)

protected:
	const Picture* shown() const override;
};
