/*
 * Paints the layers of a scene, one recipe at a time, into a fresh image. Flat light is worked out
 * pixel by pixel, mountains and hills column by column from their upper edge down, and foliage and
 * clouds as lists of balls that are sorted and handed to paint_balls(). Later paint covers earlier
 * paint, so the order of steps in each draw() decides what stays visible. Noise and dice start
 * from seeds in the recipe, with a different offset for each use, so that the patterns do not copy
 * each other.
 */
#include "engine/picture/scenery.h"
#include "engine/picture/brush.h"

// The lower limit matters: several draw() methods divide by `width`, and the wood also uses it as
// a modulus.
DEFINE_FIELDS(SceneryRecipe, field_range("width", 1, 2040), field_range("height", 1, 2040))
DEFINE_FIELDS(SkyPicture)
DEFINE_FIELDS(StarsPicture)
DEFINE_FIELDS(GlowPicture::Ring)
DEFINE_FIELDS(GlowPicture)
DEFINE_FIELDS(CloudsPicture::Cloud)
DEFINE_FIELDS(CloudsPicture)
DEFINE_FIELDS(MountainsPicture::Peak)
DEFINE_FIELDS(MountainsPicture)
DEFINE_FIELDS(RollingLine)
DEFINE_FIELDS(HillPicture)
DEFINE_FIELDS(WoodPicture)
DEFINE_FIELDS(TreePicture)
DEFINE_FIELDS(GroundPicture)
DEFINE_FIELDS(LeavesPicture::Clump)
DEFINE_FIELDS(LeavesPicture)

namespace {
// Sorts balls for painting: the lower a ball, the later it is painted.
void from_back_to_front(std::vector<Ball>& balls) {
	std::ranges::sort(balls, {}, [](const Ball& ball) { return ball.y; });
}

// The shorter way from one column to another on a strip that repeats after `width`; negative: to the left.
double across(double from, double to, double width) {
	// fmod() keeps the sign and stays within one width, so one correction is enough. With a width
	// of 480, going from 470 to 10 gives -460, which becomes 20 to the right.
	double way = std::fmod(to - from, width);
	return way > width / 2 ? way - width : way < -width / 2 ? way + width : way;
}
}

Painting SkyPicture::draw(Workshop&) const {
	Image image(width, height + above);
	Tones tones = stretched(tones_of(colors), bands);
	// Rows above the scene count as 0 and share the first band. With the default values, the
	// horizon gives 23.4 and the row halfway down gives about 10.5, so more than half of the bands
	// lie in the lower half.
	for (int y = 0; y < image.height(); y++) {
		// Bands grow thinner towards the horizon.
		double band = std::pow(std::max(0, y - above) / horizon, 1.15) * (bands - 0.6);
		image.fill(0, y, width, 1, tone(tones, band));
	}
	Painting painting(std::move(image));
	// The box marks the scene itself. Its origin at row `above` lets the additional rows stick out
	// at the top without moving the scene.
	painting.box = {0, above, width, height};
	return painting;
}

Painting StarsPicture::draw(Workshop&) const {
	Image image(width, height + above);
	Random dice(seed);
	for (int i = 0; i < count; i++) {
		// Put fewer stars near the horizon, where the sky is bright.
		double depth = dice.real() * dice.real();
		image.put(dice.whole(0, width - 1), int(depth * image.height()),
		          Pixel::of(colors[dice.whole(0, int(colors.size()) - 1)]));
	}
	Painting painting(std::move(image));
	// Same box as the sky's, so both fit together even if their `above` differs.
	painting.box = {0, above, width, height};
	return painting;
}

Painting GlowPicture::draw(Workshop&) const {
	double widest = 0;
	for (const Ring& ring : rings) widest = std::max(widest, ring.radius);
	int reach = int(std::ceil(widest)), high = int(std::ceil(widest * flatness));
	// The size is even, so the centre lies between pixels. A widest radius of 10 with a flatness
	// of 0.5 gives 20 by 10 pixels.
	Image image(2 * reach, 2 * high);
	for (int y = 0; y < image.height(); y++) {
		for (int x = 0; x < image.width(); x++) {
			// Dividing by the flatness turns the ellipse back into a circle: at 0.5, a pixel 5
			// rows from the centre counts as 10 away.
			double distance = std::hypot(x + 0.5 - reach, (y + 0.5 - high) / flatness);
			// Each matching ring overwrites the one before, so a small ring listed before a larger
			// one would vanish.
			for (const Ring& ring : rings) {
				if (distance < ring.radius) image.put(x, y, Pixel::of(ring.color));
			}
		}
	}
	return image;
}

Painting CloudsPicture::draw(Workshop&) const {
	Image image(width, height);
	for (const Cloud& cloud : clouds) {
		// Each cloud has its own dice, so adding or moving one leaves the shapes of the others
		// alone.
		Random dice(cloud.seed);
		std::vector<Ball> balls;
		constexpr int count = 9;
		for (int i = 0; i < count; i++) {
			// `place` runs from -1 to 1 and `bulge` is 1 in the middle and 0 at the ends. At size
			// 10 the middle ball has a radius of about 7, the outer ones about 2.8, before the
			// random factor.
			double place = i / (count - 1.0) * 2 - 1, bulge = 1 - place * place;
			double radius = cloud.size * (0.28 + 0.42 * bulge) * dice.real(0.8, 1.2);
			double y = cloud.base - radius * 0.55 - dice.real() * cloud.size * 0.35 * bulge;
			balls.push_back({cloud.x + place * cloud.size * 1.9, y, radius});
		}
		from_back_to_front(balls);
		paint_balls(image, balls, {tones_of(colors), {-0.12, 0.28, 0.62}, 0.05, cloud.base, std::uint32_t(cloud.seed)});
	}
	return image;
}

Painting MountainsPicture::draw(Workshop&) const {
	Image image(width, height);
	if (peaks.empty()) return image;
	Tones tones = tones_of(colors), snow_tones = tones_of(snow);
	auto fine = noise_line(width, 3, seed), coarse = noise_line(width, 9, seed + 1);
	Noise patches(width, height, 3, 5, seed + 5);
	// One value for each row: the ridge winds with the height, and all peaks share the same bends.
	Noise bends(height, 1, 7, 1, seed + 3);
	for (int x = 0; x < width; x++) {
		double top = 1e9, beside = 0;
		const Peak* peak = nullptr;
		for (const Peak& each : peaks) {
			double way = across(each.x, x, width), ragged = fine[x] * 3 + coarse[x] * 6 - 4;
			// The raggedness fades in over 8 columns, so the summit stays exactly at the peak's y.
			// The distance wraps around, so a peak near one edge continues at the other.
			double y = each.y + std::abs(way) * each.slope + ragged * std::min(1.0, std::abs(way) / 8);
			// The smallest y is the highest on the screen. That peak owns the whole column, and
			// its distance decides light and snow below.
			if (y < top) top = y, peak = &each, beside = way;
		}
		for (int y = std::max(0, int(std::ceil(top))); y < std::min<double>(base, height); y++) {
			double down = y - peak->y, patch = patches.at(x, y);
			// The ridge between the lit and the dark face winds, and leans to the right.
			double ridge = (bends.at(y, 0) * 14 - 7) * std::clamp(down / 30, 0.0, 1.0) + down * 0.22;
			// `lit` also serves as the colour index: 0 dark, 1 lit. At 30 rows below the peak and
			// a bend of 0.5, the ridge is at 6.6, so the face is lit up to 6 columns right of the
			// peak.
			bool lit = beside < ridge;
			if (patch > 0.72 && y - top > 5) lit = !lit; // broken rocks: swap the lit and the dark colour
			bool rim = y < top + 1 && beside <= 1;
			// Snow reaches less far down away from the summit: with a patch of 0.5 and 8 columns
			// aside, it covers 10.5 rows. Peaks 34 rows or less above the base get none.
			bool snowy = !snow.empty() && down < 12 + patch * 9 - 4 - std::abs(beside) * 0.25 && peak->y < base - 34;
			image.put(x, y, snowy ? tone(snow_tones, lit) : tone(tones, rim ? 2 : lit));
		}
	}
	return image;
}

namespace {
// The result is added to a row, so a positive height lowers the edge. `times` must be whole for
// both ends of the strip to meet.
double height_at(std::span<const RollingLine> waves, double share_of_width) {
	double height = 0;
	for (const RollingLine& wave : waves)
		height += wave.height * std::sin(wave.times * share_of_width * 2 * std::numbers::pi + wave.phase);
	return height;
}
}

Painting HillPicture::draw(Workshop&) const {
	Image image(width, height);
	Tones tones = tones_of(colors);
	Noise tufts(width, height, 4, 2, seed);
	for (int x = 0; x < width; x++) {
		double begin = top + height_at(waves, double(x) / width);
		for (int y = std::max(0, int(std::ceil(begin))); y < std::min<double>(base, height); y++) {
			double depth = y - begin;
			// Noise roughens the borders between bands, but fades in over the first 3 rows to keep
			// the upper edge as the waves made it.
			depth += (tufts.at(x, y) - 0.5) * 6 * std::clamp(depth / 3, 0.0, 1.0);
			// The number of depths passed is the colour index: with bands at 2 and 6, a depth of 4
			// gives colour 1. So there should be one more colour than bands.
			image.put(x, y,
			          tone(tones, double(std::ranges::count_if(bands, [&](double band) { return depth > band; }))));
		}
	}
	return image;
}

Painting WoodPicture::draw(Workshop&) const {
	Image image(width, height);
	Random dice(seed);
	auto rise = noise_line(width, 18, seed + 2);
	auto edge = [&](double x) { return top + (rise[std::size_t(x) % width] * 2 - 1) * unevenness; };
	std::vector<Ball> balls;
	for (double x = 0; x < width;) {
		// Each crown is three balls, one on top and two lower at its sides. The radius must be
		// above 0, or `x` would never reach the width.
		double radius = dice.real(smallest, largest), y = edge(x);
		balls.push_back({x, y - radius * 0.2, radius * 0.82});
		balls.push_back({x - radius * 0.45, y + radius * 0.55, radius * 0.8});
		balls.push_back({x + radius * 0.5, y + radius * 0.6, radius * 0.85});
		x += radius * dice.real(1.1, 1.7);
	}
	Tones tones = tones_of(colors);
	for (int x = 0; x < width; x++) {
		// The body starts a little below the edge and is painted before the balls, so the crowns
		// hide its straight top.
		int begin = int(edge(x) + smallest * 0.6) + 1;
		image.fill(x, begin, 1, int(top + depth) - begin, tone(tones, 0));
	}
	from_back_to_front(balls);
	paint_balls(image, balls, {tones, {-0.02, 0.4, 0.72}, 0.22, 1e9, std::uint32_t(seed)});
	return image;
}

Painting TreePicture::draw(Workshop&) const {
	// Leave free space at both sides: paint_balls() wraps around, so without this space, parts of the crown would
	// appear at the opposite side.
	constexpr int air = 12;
	Image image(width + 2 * air, height);
	// The trunk begins inside the crown, where leaves painted later cover its end. At a height of
	// 100 and the default crown, it starts at row 50.
	double w = width, h = height, middle = w / 2 + air, root = h - 1, top = h * crown * 0.8;
	Tones tones = tones_of(colors), trunk = tones_of(bark);
	Noise grain(image.width(), height, 1.4, 6, seed + 3);
	for (int y = int(top) + 1; y < height; y++) {
		double lean = std::sin((y - root) / h * 3 + seed) * w * 0.03;
		// The fifth power keeps the trunk slim until it widens at the root: the factor is 0.75 at
		// the top, about 0.77 halfway and 1.3 at the bottom.
		double half = w * 0.085 * (0.75 + 0.55 * std::pow(std::clamp((y - top) / (root - top), 0.0, 1.0), 5));
		for (int x = 0; x < image.width(); x++) {
			double side = (x - middle - lean) / half;
			if (std::abs(side) >= 1) continue;
			// Noise is added after the test for the outline, so it roughens the bark's tones but
			// not the trunk's edge.
			side += (grain.at(x, y) - 0.5) * 0.9;
			image.put(x, y, tone(trunk, side < -0.45 ? 2 : side < 0.25 ? 1 : 0));
		}
	}
	Random dice(seed);
	double center = h * crown * 0.52, reach_x = w * 0.40, reach_y = h * crown * 0.42;
	std::vector<Ball> balls;
	for (int i = 0; i < 34; i++) {
		// The square root spreads the balls evenly over the ellipse; without it they would crowd
		// in the centre.
		double angle = dice.real() * 2 * std::numbers::pi, out = std::sqrt(dice.real());
		balls.push_back({middle + std::cos(angle) * reach_x * out, center + std::sin(angle) * reach_y * out,
		                 w * dice.real(0.10, 0.17) * (1.25 - 0.45 * out)});
	}
	// Paint the dark lower right first, the lit upper left last.
	std::ranges::sort(balls, std::greater(), [](const Ball& ball) { return ball.y + 0.45 * ball.x; });
	for (const Ball& ball : balls) {
		// 0 in the centre, positive towards the lower right. It shifts the steps between tones,
		// which is why each ball is painted by a call of its own.
		double dark = (ball.x - middle) / reach_x * 0.35 + (ball.y - center) / reach_y * 0.65;
		std::vector<double> steps{-0.25 + dark * 0.45, 0.18 + dark * 0.5, 0.52 + dark * 0.5, 0.80 + dark * 0.42};
		paint_balls(image, std::span(&ball, 1),
		            {tones, steps, 0.26, 1e9, std::uint32_t(seed + int(ball.x * 7 + ball.y))});
	}
	Box seen = visible_box(image);
	// Cuts off only the free space at the sides. The full height stays, so the root remains at the
	// bottom edge.
	return crop(image, {seen.x, 0, seen.width, height});
}

namespace {
// Tufts of grass: 'a' is a lit blade, 'b' a dark one.
constexpr std::array<std::array<std::string_view, 4>, 4> tuft_shapes{{
    {"..a..", ".ab.a", "bab.b", "bbabb"},
    {"", "a...a", "ab.ab", "bbabb"},
    {"", "..a.", ".ab.", "babb"},
    {"", "a..", "ba.", "bba"},
}};

// Paints small plants and stones over finished ground. It keeps references, so the image, tones
// and dice must outlive it. Tufts take from the shared dice, so changing their number changes what
// is placed later.
class Meadow {
public:
	Meadow(Image& image, const Tones& grass, Random& dice) : _image(image), _grass(grass), _dice(dice) {}

	void tuft(int x, int y, int darkest, int lightest) {
		auto& shape = tuft_shapes[_dice.whole(0, int(tuft_shapes.size()) - 1)];
		// With tones 3 to 5, a base of 4 gives dark blades 4 and lit blades 5; the limit stops
		// anything lighter.
		int base = darkest + _dice.whole(0, 1);
		for (int row = 0; row < 4; row++) {
			for (int i = 0; i < int(shape[row].size()); i++) {
				if (shape[row][i] == '.') continue;
				put(x + i, y + row - 3, tone(_grass, std::min(lightest, base + (shape[row][i] == 'a'))));
			}
		}
	}
	void flower(int x, int y, Pixel petals) {
		put(x, y, {255, 246, 192, 255});
		for (auto [dx, dy] : {std::pair(-1, 0), {1, 0}, {0, -1}}) put(x + dx, y + dy, petals);
		for (int dy : {1, 2}) put(x, y + dy, tone(_grass, 2));
	}
	void line(int x, int y, int length, Pixel color) {
		for (int i = 0; i < length; i++) put(x + i, y, color);
	}

private:
	// Wraps sideways so that plants at an edge continue on the other side: at a width of 180,
	// column -1 becomes 179.
	void put(int x, int y, Pixel pixel) { _image.put((x + _image.width()) % _image.width(), y, pixel); }
	Image& _image;
	const Tones& _grass;
	Random& _dice;
};
}

Painting GroundPicture::draw(Workshop&) const {
	Image image(width, height);
	Tones grass = tones_of(colors), sand = tones_of(road_colors);
	Noise wide(width, height, 11, 2.2, seed), wider(width, height, 22, 5, seed + 1);
	auto far_bends = noise_line(width, 6, seed + 3), far_crumbs = noise_line(width, 2, seed + 4);
	auto near_bends = noise_line(width, 7, seed + 5), near_crumbs = noise_line(width, 2, seed + 6);
	for (int x = 0; x < width; x++) {
		double begin = road + far_bends[x] * 2.4 + far_crumbs[x] * 1.2;
		double end = near_edge + near_bends[x] * 3 - 1 + near_crumbs[x] * 1.2;
		for (int y = int(far_edge); y < height; y++) {
			double a = wide.at(x, y), b = wider.at(x, y);
			if (y < begin) { // far meadow: light, with thin patches
				// Comparisons count as 0 or 1: the usual tone is 4, thin patches add up to 2, and
				// the first rows at the far edge are one darker.
				image.put(x, y, tone(grass, 4 + (a * 0.6 + b * 0.6 > 0.66) + (a > 0.86) - (y - far_edge < 2)));
			} else if (y < end) {
				double down = y - begin, across = down / (end - begin);
				double index = 3 -
				               (down < 1   ? 2
				                : down < 2 ? 1
				                           : 0) +
				               (a > 0.62 && across > 0.2 && across < 0.8) - (b + a * 0.4 < 0.42) - (across > 0.86);
				image.put(x, y, tone(sand, index));
			} else {
				// 0 at the road, 1 at `dark_at`. With middling noise, the darkest tone is already
				// reached at about 0.69, near row 342 with the default values.
				double depth = (y - near_edge) / (dark_at - near_edge);
				image.put(x, y,
				          tone(grass, std::clamp(4.25 - depth * 6.2 + (a - 0.5) * 1.5 + (b - 0.5) * 1.3, 0.0, 5.0)));
			}
		}
	}

	// Plants and stones come last, since the loop above fills every pixel from `far_edge` down.
	Random dice(seed + 9);
	Meadow meadow(image, grass, dice);
	// The numbers of plants and stones in the following loops are for a width of 180 pixels (one view). Wider pictures
	// get more.
	double views = width / 180.0;
	// The margin leaves room for stones three rows high: by default the rows end at 232, before
	// the near edge at 236.
	auto on_road = [&](double margin) { return int(road + 5 + dice.real() * (near_edge - road - margin)); };
	for (int i = 0; i < 26 * views; i++)
		meadow.line(dice.whole(0, width - 1), on_road(8), 2 + dice.whole(0, 4), tone(sand, 2));
	for (int i = 0; i < 9 * views; i++) {
		int x = dice.whole(0, width - 1), y = on_road(8);
		meadow.line(x, y, 2, {247, 233, 200, 255});
		meadow.line(x, y + 1, 3, {154, 138, 134, 255});
		meadow.line(x + 1, y + 2, 3, tone(sand, 1));
	}
	for (int x = 2; x < width - 4; x += 9) meadow.tuft(x, int(road) + dice.whole(0, 1), 3, 5);
	// Three dice add up to about 1.5 most often, so tufts gather near the road and few lie up to
	// 27 rows deeper.
	auto deeper = [&] { return std::abs(dice.real() + dice.real() + dice.real() - 1.5) * 18; };
	for (int i = 0; i < 34 * views; i++) meadow.tuft(dice.whole(0, width - 1), int(near_edge + 4 + deeper()), 2, 4);
	// An empty list ends the loop before the modulus by its size. Two flowers in a row share a
	// kind. The last can pass the right edge, where Meadow wraps it.
	for (int i = 0; i < 8 * views && !flowers.empty(); i++) {
		// Flowers are spread evenly, each kind in small groups.
		int x = int((i + dice.real() * 0.7) * width / (8 * views));
		meadow.flower(x, int(near_edge + 8 + dice.real() * 15),
		              Pixel::of(flowers[std::size_t(i / 2) % flowers.size()]));
	}
	return image;
}

Painting LeavesPicture::draw(Workshop&) const {
	Image image(width, height);
	Random dice(seed);
	// All clumps share one dice, so changing the number of balls in one also reshapes those after
	// it.
	for (const Clump& clump : clumps) {
		std::vector<Ball> balls;
		for (int i = 0; i < clump.balls; i++) {
			double x = clump.x + dice.real() * clump.width;
			balls.push_back({x, clump.y + dice.real() * clump.height, dice.real(7, 12)});
		}
		from_back_to_front(balls);
		paint_balls(image, balls, {tones_of(colors), {0.12, 0.5, 0.8}, 0.26, 1e9, std::uint32_t(seed)});
	}
	return image;
}
