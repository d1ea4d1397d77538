#pragma once
#include "engine/draw/canvas.h"
#include "engine/draw/view.h"
#include "engine/tree/canvas_node.h"

// What plain and animated sprites have in common: where the picture lies, and how.
class SpriteBase : public Node2D {
public:
	bool centred = true; // true: the picture's middle lies on the node; false: its upper left corner
	Vec2 offset;         // design pixels
	bool flip_x = false, flip_y = false;
	bool smooth = false; // colours mixed between pixels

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
	Ref<View> view; // if set, its picture is shown instead of `picture`
	// The part of the picture to show, in picture pixels. With `repeats`, a region beyond the picture's edges shows the
	// picture again and again.
	std::optional<Rect> region;
	bool repeats = false;
	// Where the picture is a grid of frames, `frame_index` counts these row by row. Otherwise it counts the picture's
	// own frames.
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

// Plays the clips of a frame set, or shows the frame that was set by hand.
class AnimatedSprite : public SpriteBase {
public:
	Signal<> finished; // a clip that does not loop has come to its end

	Res<FrameSet> frames;
	Id animation;
	bool playing = false;
	double speed = 1; // negative: backwards
	int frame_index = 0;
	double progress = 0; // of the present frame, from 0 to 1

	// Starts a clip (an empty name means the present one) at its first frame, or at its last one when the speed is
	// negative. Does nothing when it is already playing at this speed.
	void play(Id name = {}, double at_speed = 1);
	void set_frame(int number, double its_progress = 0);

	Vec2 shown_size() const override;
	void draw(Canvas& canvas) override;
	void frame(double delta) override;
	FIELDS(AnimatedSprite, SpriteBase, frames, animation, playing, speed, frame_index, progress)

protected:
	const Picture* shown() const override;
};
