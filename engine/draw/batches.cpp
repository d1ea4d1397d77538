/*
 * Groups the shapes of a frame into batches as they arrive and orders their indices afterwards.
 * add() takes a batch from find(), hands out room in the shared arrays and records the batch's
 * runs of indices as a linked chain of pieces. finish() follows each chain and copies its runs
 * into `_sorted`. A frame therefore runs from clear() through begin_picture() and the shapes to
 * finish().
 */
#include "engine/draw/batches.h"

namespace {
constexpr std::uint32_t none = ~0u;

bool covers(const Rect& outer, const Rect& inner) {
	return inner.position.x >= outer.position.x && inner.position.y >= outer.position.y &&
	       inner.end().x <= outer.end().x && inner.end().y <= outer.end().y;
}
}

void Batches::clear() {
	_batches.clear();
	_pieces.clear();
	_vertex_count = _index_count = 0;
	_first = 0;
}

std::uint32_t Batches::begin_picture(const Rect& view) {
	_view = view;
	return _first = std::uint32_t(_batches.size());
}

// Searches from the newest batch backwards. A batch of another look or clip that overlaps `bounds`
// ends the search: in an older batch, the shape would be drawn beneath it.
Batches::Batch& Batches::find(const Look& look, const Rect& bounds, const Rect* clip) {
	auto oldest = std::max<std::int64_t>(_first, std::int64_t(_batches.size()) - looks_back);
	for (auto i = std::int64_t(_batches.size()) - 1; i >= oldest; i--) {
		Batch& batch = _batches[std::size_t(i)];
		if (batch.copies_screen) break;
		if (batch.look == look && batch.clips == (clip != nullptr) && (!clip || batch.clip == *clip)) {
			batch.bounds = batch.bounds.merged(bounds);
			return batch;
		}
		if (batch.bounds.intersects(bounds)) break;
	}
	Batch batch;
	batch.look = look;
	batch.clips = clip;
	if (clip) batch.clip = *clip;
	batch.bounds = bounds;
	batch.first_piece = batch.last_piece = none;
	return _batches.emplace_back(batch);
}

void Batches::copy_screen(const Rect& view) {
	Batch batch;
	batch.copies_screen = true;
	batch.bounds = view;
	batch.first_piece = batch.last_piece = none;
	_batches.push_back(batch);
}

Batches::Place Batches::add(const Look& look, const Rect& bounds, const Rect& clip, int vertices, int indices) {
	_touched = _touched ? _touched->merged(bounds) : bounds;
	// A clip that cuts nothing off is not stored, so shapes under different clips can still share
	// a batch.
	Batch& batch = find(look, bounds, clip == _view || covers(clip, bounds) ? nullptr : &clip);
	if (_vertex_count + std::size_t(vertices) > _vertices.size())
		_vertices.resize(std::max<std::size_t>(4096, (_vertex_count + std::size_t(vertices)) * 2));
	if (_index_count + std::size_t(indices) > _indices.size())
		_indices.resize(std::max<std::size_t>(4096, (_index_count + std::size_t(indices)) * 2));

	// The newest piece can grow only if it belongs to this batch. Shapes for batches A, B, A give
	// pieces 0, 1 and 2, and piece 0 links to 2.
	bool goes_on = batch.last_piece != none && batch.last_piece + 1 == _pieces.size();
	if (goes_on)
		_pieces.back().count += std::uint32_t(indices);
	else {
		auto piece = std::uint32_t(_pieces.size());
		_pieces.push_back({std::uint32_t(_index_count), std::uint32_t(indices), none});
		if (batch.last_piece == none)
			batch.first_piece = piece;
		else
			_pieces[batch.last_piece].next = piece;
		batch.last_piece = piece;
	}
	batch.index_count += std::uint32_t(indices);
	Place place{_vertices.data() + _vertex_count, _indices.data() + _index_count, std::uint32_t(_vertex_count)};
	_vertex_count += std::size_t(vertices);
	_index_count += std::size_t(indices);
	return place;
}

void Batches::finish() {
	_sorted.reserve(_indices.size());
	_sorted.resize(_index_count);
	std::uint32_t at = 0;
	for (Batch& batch : _batches) {
		batch.first_index = at;
		for (std::uint32_t i = batch.first_piece; i != none; i = _pieces[i].next) {
			std::copy_n(_indices.data() + _pieces[i].first, _pieces[i].count, _sorted.data() + at);
			at += _pieces[i].count;
		}
	}
}
