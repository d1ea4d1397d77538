#pragma once
#include "engine/core/math.h"

class Material;
class Texture;

// One corner of a triangle. Colours are premultiplied by their opacity, like all pixels on the graphics card. So
// plain and glowing things need only one blend mode.
struct Vertex {
	float x, y;                             // design pixels of the view
	float u, v;                             // texture coordinates, from 0 to 1
	std::uint16_t r, g, b, a;               // 1.0 is stored as 4096
	std::uint16_t left, top, right, bottom; // edges of the picture on the texture; 65535 is the texture's full size
};

// All triangles of a frame in as few batches as possible. A new shape joins an earlier batch of the same look when
// nothing in between overlaps it. For example, a long list of rows, each with a panel, an icon and a text, needs only
// three batches.
class Batches {
public:
	struct Look {
		const Texture* texture = nullptr;
		const Material* material = nullptr; // null if the material has no shader of its own
		bool smooth = false;
		bool solid = false; // no transparent pixels: drawn without blending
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
	// Where the caller of add() writes a shape: its corners to `vertices`, its triangles to `indices`, three corner
	// numbers each. The first corner has the number `first`.
	struct Place {
		Vertex* vertices;
		std::uint32_t* indices;
		std::uint32_t first;
	};

	// Begins a new frame. Reuses the memory of the previous frame.
	void clear();
	// Begins a new picture (that of the window or of a view). Its shapes join no batch of an earlier picture. Returns
	// the number of its first batch.
	std::uint32_t begin_picture(const Rect& view);
	// Makes room for a shape. `bounds` must contain the whole shape and touch `clip`.
	Place add(const Look& look, const Rect& bounds, const Rect& clip, int vertices, int indices);
	// Copies the picture drawn so far; the shaders of later batches find it in `screen`.
	void copy_screen(const Rect& view);
	// touched() is the box around all shapes added since the last forget_touched(), or nothing.
	void forget_touched() { _touched = {}; }
	const std::optional<Rect>& touched() const { return _touched; }
	// Call after the last shape: puts the triangles of each batch next to each other in memory.
	void finish();

	std::span<const Batch> batches() const { return {_batches.data(), _batches.size()}; }
	std::span<const Vertex> vertices() const { return {_vertices.data(), _vertex_count}; }
	std::span<const std::uint32_t> indices() const { return _sorted; }

private:
	static constexpr int looks_back = 16;
	// Consecutive indices of one batch. `next` is the index of the batch's next piece in `_pieces`.
	struct Piece {
		std::uint32_t first, count, next;
	};
	Batch& find(const Look& look, const Rect& bounds, const Rect* clip);

	std::vector<Batch> _batches;
	std::vector<Piece> _pieces;
	std::vector<Vertex> _vertices;
	std::vector<std::uint32_t> _indices, _sorted;
	std::size_t _vertex_count = 0, _index_count = 0;
	std::uint32_t _first = 0; // first batch of the current picture
	Rect _view;
	std::optional<Rect> _touched;
};
