/*
 * Chooses the picture a sprite shows, the part of it and its size on the screen, and passes them
 * to the canvas. shown() picks the picture, shown_size() converts its size to design pixels, and
 * the rectangle, the drawn area and draw() rest on these two. An animated sprite looks its picture
 * up by `animation` and `frame_index`; frame() moves `frame_index` and `progress` on with time.
 */
#include "engine/draw/sprite.h"
#include "engine/draw/material.h"

DEFINE_FIELDS(SpriteBase)
DEFINE_FIELDS(Sprite, field_range("columns", 1, 1000), field_range("rows", 1, 1000),
              field_range("frame_index", 0, 1000000))
DEFINE_FIELDS(FrameSet::Clip)
DEFINE_FIELDS(FrameSet)
DEFINE_FIELDS(AnimatedSprite)

std::optional<Rect> SpriteBase::drawn_area() const {
	const Picture* picture = shown();
	if (!picture) return Rect{};
	// Include the picture's glow or shadow, which lies outside of its rectangle.
	Rect around{picture->offset, picture->region.size};
	Rect whole{{}, picture->whole};
	double beyond = 0;
	for (double edge :
	     {-around.position.x, -around.position.y, around.end().x - whole.size.x, around.end().y - whole.size.y})
		beyond = std::max(beyond, edge);
	// The largest overhang serves for all four sides, so the margin does not depend on the
	// mirroring. If a glow reaches out 4 pixels on the left and 2 on the right, each side grows by
	// 4.
	return rect().grown(beyond * picture->pixel);
}

// --- Sprite

const Picture* Sprite::shown() const {
	if (view) return view->picture().get();
	// A grid goes before the picture's own frames: `frame_index` then picks a cell in part() and
	// not another picture.
	if (!picture || columns * rows > 1 || picture->frames.empty()) return picture.get();
	return picture->frames[std::size_t(frame_index) % picture->frames.size()].get();
}

Rect Sprite::part(const Picture& picture) const {
	Rect whole = region.value_or(Rect{{}, picture.whole});
	Vec2 cell = whole.size / Vec2{double(columns), double(rows)};
	// With 4 columns, 2 rows and cells of 16 by 16, index 6 is column 2, row 1, so the cell begins
	// at (32, 16). Too large an index shows the last cell.
	int index = std::clamp(frame_index, 0, columns * rows - 1);
	if (columns * rows == 1) return whole;
	return {whole.position + cell * Vec2{double(index % columns), double(index / columns)}, cell};
}

Vec2 Sprite::shown_size() const {
	const Picture* picture = shown();
	return picture ? part(*picture).size * picture->pixel : Vec2{};
}

void Sprite::draw(Canvas& canvas) {
	const Picture* picture = shown();
	if (!picture) return;
	auto inner = canvas.smoothed(smooth);
	Rect to = rect(), from = part(*picture);
	if (!repeats || !region) return canvas.part(*picture, from, to, {}, {flip_x, flip_y});

	// The region shows several repetitions of the picture: draw the visible part of each one.
	Vec2 size = picture->whole, end = from.end();
	// Without this, the divisions below would be by zero.
	if (size.x <= 0 || size.y <= 0) return;
	for (double y = from.position.y; y < end.y;) {
		double row = std::floor(y / size.y) * size.y, next_y = std::min(row + size.y, end.y);
		for (double x = from.position.x; x < end.x;) {
			// Each piece ends at the next border of the picture or of the region. For a picture 16
			// wide and a region from -4 to 20, the pieces are -4 to 0, 0 to 16 and 16 to 20; the
			// first is taken from x = 12 of the picture.
			double column = std::floor(x / size.x) * size.x, next_x = std::min(column + size.x, end.x);
			Vec2 piece{next_x - x, next_y - y}, at{x - from.position.x, y - from.position.y};
			// Mirroring also reverses the order of the pieces: in a region 24 wide, a piece of
			// width 4 at 0 goes to 20.
			if (flip_x) at.x = from.size.x - at.x - piece.x;
			if (flip_y) at.y = from.size.y - at.y - piece.y;
			canvas.part(*picture, {{x - column, y - row}, piece},
			            {to.position + at * picture->pixel, piece * picture->pixel}, {}, {flip_x, flip_y});
			x = next_x;
		}
		y = next_y;
	}
}

// --- Animated sprites

int FrameSet::Clip::count() const {
	if (pictures.size() == 1 && pictures[0] && !pictures[0]->frames.empty()) return int(pictures[0]->frames.size());
	return int(pictures.size());
}

const Picture* FrameSet::Clip::at(int frame) const {
	if (frame < 0 || frame >= count()) return nullptr;
	if (pictures.size() == 1 && !pictures[0]->frames.empty()) return pictures[0]->frames[std::size_t(frame)].get();
	return pictures[std::size_t(frame)].get();
}

const FrameSet::Clip* FrameSet::find(Id name) const {
	auto found = clips.find(name);
	return found == clips.end() ? nullptr : &found->second;
}

const Picture* AnimatedSprite::shown() const {
	auto clip = frames ? frames->find(animation) : nullptr;
	return clip ? clip->at(frame_index) : nullptr;
}

Vec2 AnimatedSprite::shown_size() const {
	const Picture* picture = shown();
	return picture ? picture->size() : Vec2{};
}

void AnimatedSprite::draw(Canvas& canvas) {
	const Picture* picture = shown();
	if (!picture) return;
	auto inner = canvas.smoothed(smooth);
	canvas.picture(*picture, rect(), {}, {flip_x, flip_y});
}

void AnimatedSprite::play(Id name, double at_speed) {
	// A call in each frame with the same clip and speed therefore does not start it over.
	if (playing && (name.empty() || name == animation) && speed == at_speed) return;
	if (!name.empty()) animation = name;
	auto clip = frames ? frames->find(animation) : nullptr;
	speed = at_speed;
	playing = clip != nullptr;
	// Backwards begins at the end of the last frame: with 4 frames, frame 3 with progress 1.
	set_frame(speed < 0 && clip ? clip->count() - 1 : 0, speed < 0 ? 1 : 0);
}

void AnimatedSprite::set_frame(int number, double its_progress) {
	frame_index = number;
	progress = its_progress;
}

void AnimatedSprite::frame(double delta) {
	auto clip = playing && frames ? frames->find(animation) : nullptr;
	int count = clip ? clip->count() : 0;
	if (!count || clip->per_second <= 0) return;
	// Frame and progress as one number: 2.5 is the middle of frame 2. At 8 frames per second,
	// 0.125 seconds lead to 3.5.
	double place = frame_index + progress + delta * speed * clip->per_second;
	// floor() makes this work in both directions: with 4 frames, 4.5 becomes 0.5 and -0.5 becomes
	// 3.5.
	if (clip->loops) place -= std::floor(place / count) * count;
	bool over = place >= count || place < 0;
	if (over) {
		playing = false;
		place = place < 0 ? 0 : count;
	}
	// At the end `place` equals `count`, which gives the last frame with progress 1.
	int index = std::min(int(place), count - 1);
	set_frame(index, place - index);
	// Emitted last, so that a handler can call play() without its new state being overwritten
	// here.
	if (over) finished();
}
