#pragma once
#include "engine/ui/look.h"

// Containers: controls that place their children. Hidden children take no room.

// Puts its children side by side (Row) or one below the other (Column). The free room is divided among the children
// that grow. If none grows, `pack` says where the children are placed.
class LineBox : public Control {
public:
	double gap() const { return _gap; }
	void set_gap(double gap);
	// Where the children are placed if there is free room: Begin, Middle or End.
	Fit pack() const { return _pack; }
	void set_pack(Fit pack);
	FIELDS(LineBox, Control)

protected:
	explicit LineBox(bool upright) : _upright(upright) {}
	Vec2 content_size() const override;
	void arrange() override;
	bool arranges() const override { return true; }

private:
	double along(Vec2 v) const { return _upright ? v.y : v.x; }
	double across(Vec2 v) const { return _upright ? v.x : v.y; }
	Vec2 vector(double along, double across) const { return _upright ? Vec2{across, along} : Vec2{along, across}; }
	struct Part {
		Control* control;
		double length, share;
	};
	void let_grow(std::span<Part> parts, double room) const;

	double _gap = 4;
	Fit _pack = Fit::Begin;
	bool _upright;
	std::vector<Part> _parts; // kept between calls, so that placing allocates nothing
};

class Row : public LineBox {
public:
	Row() : LineBox(false) {}
	FIELDS(Row, LineBox)
};

class Column : public LineBox {
public:
	Column() : LineBox(true) {}
	FIELDS(Column, LineBox)
};

// Fills a table row by row; each column is as wide as its widest child. The free room is divided among the columns and
// rows that contain a growing child.
class Grid : public Control {
public:
	int columns() const { return _columns; }
	void set_columns(int columns);
	Vec2 gaps() const { return _gaps; }
	void set_gaps(Vec2 gaps);
	FIELDS(Grid, Control)

protected:
	Vec2 content_size() const override;
	void arrange() override;
	bool arranges() const override { return true; }

private:
	struct Track {
		double length = 0;
		bool grows = false;
	};
	void measure() const;
	int _columns = 2;
	Vec2 _gaps{4, 4};
	mutable std::vector<Control*> _cells;
	mutable std::vector<Track> _widths, _heights;
};

// Keeps margins free around its children. Children with their own anchor or position ignore the margins. So a panel can
// contain both a column that fills it and icons at fixed places.
class MarginBox : public Control {
public:
	virtual Sides margins() const { return _margins.value_or(Sides()); }
	const std::optional<Sides>& own_margins() const { return _margins; }
	void set_margins(std::optional<Sides> margins);
	FIELDS(MarginBox, Control)

protected:
	Vec2 content_size() const override;
	void arrange() override;
	bool arranges() const override { return true; }

private:
	std::optional<Sides> _margins;
};

// A frame with its content. The margins come from the look, unless they were set.
class Panel : public MarginBox {
public:
	Panel() { pointer_mode = PointerMode::Stop; }
	Sides margins() const override;
	const Res<FrameLook>& look() const { return _look; }
	void set_look(Res<FrameLook> look);
	void draw(Canvas& canvas) override;
	FIELDS(Panel, MarginBox)

protected:
	void engine_enter() override;

private:
	const FrameLook& shown_look() const { return look_or_usual(*this, _look, "主题/面板"); }
	Res<FrameLook> _look;
};

// Puts its children in the middle, at their smallest size.
class CenterBox : public Control {
public:
	FIELDS(CenterBox, Control)

protected:
	Vec2 content_size() const override;
	void arrange() override;
	bool arranges() const override { return true; }
};
