#pragma once
#include "engine/core/math.h"

class Material;
class Texture;

// One corner of what is drawn. Colours are multiplied by their opacity, as all pixels on the graphics card are, so that
// one way of blending serves plain and glowing things alike.
struct Vertex {
	float x, y;                             // design pixels of the view
	float u, v;                             // share of the texture
	std::uint16_t r, g, b, a;               // times 4096
	std::uint16_t left, top, right, bottom; // edges of the picture on the texture; 65535 is the whole texture
};

// All triangles of a frame in as few batches as possible. A new shape joins an earlier batch of the same look when
// nothing in between overlaps it. So the panels, signs and texts of a long list need three batches, not three for each
// row.
class Batches {
public:
	struct Look {
		const Texture* texture = nullptr;
		const Material* material = nullptr; // only a material with a shader, else null
		bool smooth = false;
		bool solid = false; // hides all that lies beneath, so nothing has to be blended
		bool operator==(const Look&) const = default;
	};
	struct Batch {
		Look look;
		bool clips = false;
		bool copies_screen = false; // this batch only copies the screen
		Rect clip;                  // design pixels
		Rect bounds;
		std::uint32_t first_piece = 0, last_piece = 0;
		std::uint32_t first_index = 0, index_count = 0; // known after finish()
	};
	// Where the caller of add() writes a shape: its corners to `vertices`, and to `indices` the numbers of the corners
	// of its triangles, the first corner having the number `first`.
	struct Place {
		Vertex* vertices;
		std::uint32_t* indices;
		std::uint32_t first;
	};

	// Begins a frame. Memory is kept for the new one.
	void clear();
	// Begins another picture (the window's or a view's); its shapes join no earlier batch. Answers the number of its
	// first batch.
	std::uint32_t begin_picture(const Rect& view);
	// Makes room for a shape. `bounds` must contain the whole shape and touch `clip`.
	Place add(const Look& look, const Rect& bounds, const Rect& clip, int vertices, int indices);
	// Copies the picture drawn so far; the shaders of later batches find it in `screen`.
	void copy_screen(const Rect& view);
	// touched() is the box around all shapes added since the last forget_touched(), or nothing.
	void forget_touched() { _touched = {}; }
	const std::optional<Rect>& touched() const { return _touched; }
	// Brings the triangles of each batch together.
	void finish();

	std::span<const Batch> batches() const { return {_batches.data(), _batches.size()}; }
	std::span<const Vertex> vertices() const { return {_vertices.data(), _vertex_count}; }
	std::span<const std::uint32_t> indices() const { return _sorted; }

private:
	static constexpr int looks_back = 16;
	// Consecutive indices of one batch. `next` is the number of its next piece.
	struct Piece {
		std::uint32_t first, count, next;
	};
	Batch& find(const Look& look, const Rect& bounds, const Rect* clip);

	std::vector<Batch> _batches;
	std::vector<Piece> _pieces;
	std::vector<Vertex> _vertices;
	std::vector<std::uint32_t> _indices, _sorted;
	std::size_t _vertex_count = 0, _index_count = 0;
	std::uint32_t _first = 0; // first batch of the present picture
	Rect _view;
	std::optional<Rect> _touched;
};
