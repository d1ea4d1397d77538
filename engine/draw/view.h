#pragma once
#include "engine/draw/picture.h"
#include "engine/tree/canvas_node.h"

class Camera;
class WorldView;

enum class Refresh : std::uint8_t { Always, Never, Once };
ENUM_NAMES(Refresh, Always, Never, Once)

// A picture that is drawn by nodes. With `own_world` it shows the nodes below it. Otherwise it shows the tree's world
// (without layers) through a camera below it, or else through the window's camera. It is not drawn while a node above
// it is hidden. Controls below it are laid out in its size and get no pointer events.
class View : public Layer {
public:
	View() { fit(1); }
	bool own_world = true;
	bool transparent = true;
	Color background{0, 0, 0, 1}; // only if `transparent` is off
	Refresh refresh = Refresh::Always;
	// Only nodes with at least one of these visibility bits are drawn.
	std::uint32_t sees = 0xfffff;
	// Pixels for each design pixel; 0: as many as in the window.
	double resolution = 1;

	// Design pixels. A given size of [0, 0] makes the view as large as the screen, which a mask for the screen needs.
	Vec2 size() const { return _size; }
	Vec2 given_size() const { return _given_size; }
	void set_size(Vec2 size);
	// The picture that it draws; the same object for as long as the view lives.
	const Res<Picture>& picture() const { return _picture; }
	const Res<Texture>& texture() const { return _texture; }
	Camera* camera() const;
	// From the coordinates of its nodes to its picture.
	Transform to_screen() const override;

	void engine_enter() override;
	FIELDS(View, Layer, own_world, transparent, background, refresh, sees, resolution)

private:
	friend class Camera;
	friend class TreeWalk;
	// Gives the texture as many pixels as size and resolution need.
	void fit(double window_scale);
	void follow_given_size();
	Vec2 _given_size{64, 64}, _size = _given_size;
	Res<Texture> _texture = make_resource<Texture>();
	Res<Picture> _picture = make_resource<Picture>(_texture);
	Ref<WorldView> _camera;
};

// Sets a uniform in the material of its parent to the picture of a view, such as a mask. The parent gets a copy of its
// material for this.
class ViewForShader : public Node {
public:
	Ref<View> view;
	Id uniform;

	void engine_enter() override;
	FIELDS(ViewForShader, Node, view, uniform)
};
