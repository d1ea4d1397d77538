#pragma once
#include "engine/core/math.h"

class Material;
class Texture;

// One corner of what is drawn. Colours are multiplied by their opacity, as all pixels on the graphics card are, so that
// one way of blending serves plain and glowing things alike.
struct Vertex {
	float x, y;                             // design pixels of the view
	float u, v;                             // share of the texture
	std::uint16_t r, g, b, a;               // 4096 is 1
	std::uint16_t left, top, right, bottom; // the picture's edges on the texture, 65535 being its whole size
};

// What has been drawn so far, as few batches of triangles. Something new joins an earlier batch of its kind when
// nothing that lies in between touches it: panels, signs and texts of a list are then three batches and not three a
// row.
class Batches {
public:
	struct Look {
		const Texture* texture = nullptr;
		const Material* material = nullptr; // one with a shader
		bool smooth = false;
		bool solid = false; // hides all that lies beneath, so nothing has to be blended
		bool operator==(const Look&) const = default;
	};
	struct Batch {
		Look look;
		bool clips = false;
		bool copies_screen = false; // and draws nothing
		Rect clip;                  // design pixels
		Rect bounds;
		std::uint32_t first_piece = 0, last_piece = 0;
		std::uint32_t first_index = 0, index_count = 0; // known after finish()
	};
	// Where its corners go: `vertices` in order, `indices` counted from `first`.
	struct Place {
		Vertex* vertices;
		std::uint32_t* indices;
		std::uint32_t first;
	};

	// Begins a frame; everything keeps its memory.
	void clear();
	// Begins a picture of its own: nothing joins what was drawn before. Answers the number of its first batch.
	std::uint32_t begin_picture(const Rect& view);
	// Room for a shape; `bounds` holds it wholly and meets the clip.
	Place add(const Look& look, const Rect& bounds, const Rect& clip, int vertices, int indices);
	// From here on, later batches find everything up to now in the `screen` of their shaders.
	void copy_screen(const Rect& view);
	// The box around what was added since it was last forgotten.
	void forget_touched() { _touched = {}; }
	const std::optional<Rect>& touched() const { return _touched; }
	// Brings the triangles of each batch together.
	void finish();

	std::span<const Batch> batches() const { return {_batches.data(), _batches.size()}; }
	std::span<const Vertex> vertices() const { return {_vertices.data(), _vertex_count}; }
	std::span<const std::uint32_t> indices() const { return _sorted; }

private:
	static constexpr int looks_back = 16;
	// A run of indices of one batch.
	struct Piece {
		std::uint32_t first, count, next;
	};
	Batch& find(const Look& look, const Rect& bounds, const Rect* clip);

	std::vector<Batch> _batches;
	std::vector<Piece> _pieces;
	std::vector<Vertex> _vertices;
	std::vector<std::uint32_t> _indices, _sorted;
	std::size_t _vertex_count = 0, _index_count = 0;
	std::uint32_t _first = 0; // of the present picture
	Rect _view;
	std::optional<Rect> _touched;
};
