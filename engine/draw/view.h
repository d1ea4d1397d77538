#pragma once
#include "engine/draw/picture.h"
#include "engine/tree/canvas_node.h"

class Camera;
class WorldView;

enum class Refresh : std::uint8_t { Always, Never, Once };
ENUM_NAMES(Refresh, Always, Never, Once)

// A picture that is drawn by nodes. With a world of its own it shows what is below it; otherwise it shows the tree's
// world (without layers), through the main camera or one below it. While something above it is hidden it rests, as does
// a panel with a portrait in it. Controls below it have its size as their room, and take no pointer.
class View : public Layer {
public:
	View() { fit(1); }
	bool own_world = true;
	bool transparent = true;
	Color background{0, 0, 0, 1}; // where it is not transparent
	Refresh refresh = Refresh::Always;
	// Nodes with one of these visibility bits.
	std::uint32_t sees = 0xfffff;
	// Pixels for each design pixel; 0 takes the window's.
	double resolution = 1;

	// Design pixels. One that was given [0, 0] is as large as the screen, as a mask for it has to be.
	Vec2 size() const { return _size; }
	Vec2 given_size() const { return _given_size; }
	void set_size(Vec2 size);
	// What it shows; the same object for as long as the view lives.
	const Res<Picture>& picture() const { return _picture; }
	const Res<Texture>& texture() const { return _texture; }
	Camera* camera() const;
	// To its picture.
	Transform to_screen() const override;

	void engine_enter() override;
	FIELDS(View, Layer, own_world, transparent, background, refresh, sees, resolution)

private:
	friend class Camera;
	friend class TreeWalk;
	// Makes the picture as large as it has to be.
	void fit(double window_scale);
	void follow_given_size();
	Vec2 _given_size{64, 64}, _size = _given_size;
	Res<Texture> _texture = make_resource<Texture>();
	Res<Picture> _picture = make_resource<Picture>(_texture);
	Ref<WorldView> _camera;
};

// Hands the picture of a view to the shader of the node that it hangs on, such as a mask. That node gets a material of
// its own for it.
class ViewForShader : public Node {
public:
	Ref<View> view;
	Id uniform;

	void engine_enter() override;
	FIELDS(ViewForShader, Node, view, uniform)
};
