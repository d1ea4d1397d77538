/*
 * Measures container controls and places their children. For each container, content_size() works
 * out the least size from what the shown children want, and arrange() divides given_size() among
 * them. Setters only store a value and ask for new work through children_changed() or
 * arrange_later(). The line boxes and the grid keep scratch lists that are refilled for each
 * placing, so their pointers to children must not be used outside it.
 */
#include "engine/ui/boxes.h"
#include "engine/draw/canvas.h"

DEFINE_FIELDS(LineBox, field_property<&LineBox::gap, &LineBox::set_gap>("gap"),
              field_property<&LineBox::pack, &LineBox::set_pack>("pack"))
DEFINE_FIELDS(Row)
DEFINE_FIELDS(Column)
DEFINE_FIELDS(Grid, field_property<&Grid::columns, &Grid::set_columns>("columns"), field_range("columns", 1, 1000),
              field_property<&Grid::gaps, &Grid::set_gaps>("gaps"))
DEFINE_FIELDS(MarginBox, field_property<&MarginBox::own_margins, &MarginBox::set_margins>("margins"))
DEFINE_FIELDS(Panel, field_property<&Panel::look, &Panel::set_look>("look"))
DEFINE_FIELDS(CenterBox)

// --- Row and column

void LineBox::set_gap(double gap) {
	if (gap == _gap) return;
	_gap = gap;
	children_changed();
}

void LineBox::set_pack(Fit pack) {
	// The pack does not enter content_size(), so placing the children again is enough. The gap
	// does enter it.
	_pack = pack;
	arrange_later();
}

Vec2 LineBox::content_size() const {
	double length = 0, width = 0;
	int count = 0;
	each_shown([&](Control& child) {
		Vec2 wanted = child.wanted_size();
		length += along(wanted);
		width = std::max(width, across(wanted));
		count++;
	});
	// Without the lower limit, an empty box would want a length of minus one gap.
	return vector(length + _gap * std::max(count - 1, 0), width);
}

// Divides the free room among the children that grow, in proportion to their shares. A child whose own length is
// greater than its part keeps this length, and the others share the rest.
void LineBox::let_grow(std::span<Part> parts, double room) const {
	// Each repeated pass sets at least one share to 0, so the loop ends. With room 100, equal
	// shares and lengths 70 and 10, each part is first 50; the 70 stays fixed, and the second pass
	// gives the other child 30.
	for (bool settled = false; !settled;) {
		double free = room, shares = 0;
		for (auto& part : parts) part.share > 0 ? shares += part.share : free -= part.length;
		if (shares == 0) return;
		settled = true;
		for (auto& part : parts)
			if (part.share > 0 && part.length > free * part.share / shares) part.share = 0, settled = false;
		if (!settled) continue;
		for (auto& part : parts) {
			if (part.share == 0) continue;
			// Rounds down to whole pixels and passes the remainder on: 100 for three equal shares
			// gives 33, 33 and 34. The small addition keeps a rounding error from costing a pixel.
			part.length = std::floor(free * part.share / shares + 1e-6);
			free -= part.length;
			shares -= part.share;
		}
	}
}

void LineBox::arrange() {
	_parts.clear();
	each_shown([this](Control& child) { _parts.push_back({&child, along(child.wanted_size()), along(child.grow())}); });
	if (_parts.empty()) return;
	Vec2 size = given_size();
	let_grow(_parts, along(size) - _gap * double(_parts.size() - 1));

	double taken = _gap * double(_parts.size() - 1);
	for (auto& part : _parts) taken += part.length;
	// If the children need more than the given length, they start at 0 and run over the end,
	// whatever the pack is.
	double left = std::max(along(size) - taken, 0.0);
	double at = _pack == Fit::End ? left : _pack == Fit::Middle ? std::floor(left / 2) : 0;
	for (auto& part : _parts) {
		put_fitted(*part.control, {vector(at, 0), vector(part.length, across(size))});
		at += part.length + _gap;
	}
}

// --- Grid

void Grid::set_columns(int columns) {
	_columns = columns;
	children_changed();
}

void Grid::set_gaps(Vec2 gaps) {
	_gaps = gaps;
	children_changed();
}

void Grid::measure() const {
	_cells.clear();
	each_shown([this](Control& child) { _cells.push_back(&child); });
	auto columns = std::size_t(_columns);
	// Unused columns get no track, so they add no gaps to the width.
	_widths.assign(std::min(columns, _cells.size()), {});
	// Rounds up, so a partly filled last row counts: 5 cells in 2 columns make 3 rows. This needs
	// at least one column.
	_heights.assign((_cells.size() + columns - 1) / columns, {});
	for (std::size_t i = 0; i < _cells.size(); i++) {
		auto add = [](Track& track, double length, double share) {
			track.length = std::max(track.length, length);
			track.grows |= share > 0;
		};
		Vec2 wanted = _cells[i]->wanted_size(), grow = _cells[i]->grow();
		add(_widths[i % columns], wanted.x, grow.x);
		add(_heights[i / columns], wanted.y, grow.y);
	}
}

Vec2 Grid::content_size() const {
	measure();
	auto sum = [](auto& tracks, double gap) {
		// The size is unsigned, so subtracting 1 from an empty list would wrap around.
		double length = tracks.empty() ? 0 : gap * double(tracks.size() - 1);
		for (auto& track : tracks) length += track.length;
		return length;
	};
	return {sum(_widths, _gaps.x), sum(_heights, _gaps.y)};
}

void Grid::arrange() {
	// content_size() also refills the cells and tracks used below. This discards the growth added
	// by the last placing, which would otherwise add up.
	Vec2 left = given_size() - content_size();
	auto grow = [](auto& tracks, double left) {
		auto growing = std::ranges::count_if(tracks, &Track::grows);
		for (auto& track : tracks)
			if (track.grows && left > 0) {
				// Dividing by the number of tracks still to come leaves the remainder to the later
				// ones: 10 for three tracks gives 3, 3 and 4.
				double more = std::floor(left / double(growing--));
				track.length += more;
				left -= more;
			}
	};
	grow(_widths, left.x);
	grow(_heights, left.y);
	Vec2 at;
	for (std::size_t i = 0; i < _cells.size(); i++) {
		std::size_t column = i % std::size_t(_columns), row = i / std::size_t(_columns);
		if (column == 0) at = {0, row ? at.y + _heights[row - 1].length + _gaps.y : 0};
		put_fitted(*_cells[i], {at, {_widths[column].length, _heights[row].length}});
		at.x += _widths[column].length + _gaps.x;
	}
}

// --- Boxes around their children

void MarginBox::set_margins(std::optional<Sides> margins) {
	_margins = margins;
	children_changed();
}

static bool has_place(const Control& child) {
	return child.anchor() != Anchor::Auto || child.place().position != Vec2();
}

Vec2 MarginBox::content_size() const {
	Vec2 least, around = margins().sum();
	each_shown([&](Control& child) {
		// The children lie over each other, so the largest one counts, not the sum. Without a
		// shown child, the margins add nothing.
		least = larger(least, has_place(child) ? room_for(child) : child.wanted_size() + around);
	});
	return least;
}

void MarginBox::arrange() {
	Rect all{{}, given_size()}, inner = margins().inside(all);
	each_shown([&](Control& child) { has_place(child) ? put_anchored(child, all) : put_fitted(child, inner); });
}

// Both content_size() and arrange() of the base class get their margins from here, so a look
// without own margins set affects size and placing alike.
Sides Panel::margins() const { return own_margins().value_or(shown_look().margins); }

void Panel::set_look(Res<FrameLook> look) {
	if (look == _look) return;
	_look = std::move(look);
	children_changed();
}

void Panel::engine_enter() {
	needs_changed();
	Control::engine_enter();
}

void Panel::draw(Canvas& canvas) { shown_look().draw(canvas, {{}, given_size()}); }

Vec2 CenterBox::content_size() const {
	Vec2 least;
	each_shown([&](Control& child) { least = larger(least, child.wanted_size()); });
	return least;
}

void CenterBox::arrange() {
	each_shown([this](Control& child) {
		Vec2 size = child.wanted_size(), at = (given_size() - size) * 0.5;
		// Rounding down keeps the corner on whole pixels: a child 101 wide in 200 starts at 49,
		// not 49.5. A child larger than the box gets a negative corner and sticks out on both
		// sides.
		put(child, {{std::floor(at.x), std::floor(at.y)}, size});
	});
}
