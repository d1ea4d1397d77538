#pragma once
#include "engine/draw/picture.h"
#include "engine/tree/canvas_node.h"

class Camera;
class WorldView;

enum class Refresh : std::uint8_t { Always, Never, Once };
ENUM_NAMES(Refresh, Always, Never, Once)

// Draws nodes into a texture, which sprites and materials can show. With `own_world`, the view draws the nodes inside
// it. Without `own_world`, the view draws the tree's world, but no layers. It then uses a camera inside the view, or
// the window's camera if the view contains none. The view is not drawn while a node that contains it is hidden.
// Controls inside the view are laid out in the view's size and get no pointer events.
class View : public Layer {
public:
	View() { fit(1); }
	bool own_world = true;
	bool transparent = true;
	Color background{0, 0, 0, 1}; // colour behind the nodes; used only if `transparent` is off
	Refresh refresh = Refresh::Always;
	// Only nodes with at least one of these visibility bits are drawn.
	std::uint32_t sees = 0xfffff;
	// Pixels for each design pixel; 0: as many as in the window.
	double resolution = 1;

	// Design pixels. If the size is set to [0, 0], the view is as large as the screen, for example for a mask that
	// covers the whole screen.
	Vec2 size() const { return _size; }
	Vec2 given_size() const { return _given_size; }
	void set_size(Vec2 size);
	// The picture that the view draws. It stays the same object during the view's life.
	const Res<Picture>& picture() const { return _picture; }
	const Res<Texture>& texture() const { return _texture; }
	Camera* camera() const;
	// From the coordinates of the nodes in the view to design pixels of its picture.
	Transform to_screen() const override;

	void engine_enter() override;
	FIELDS(View, Layer, own_world, transparent, background, refresh, sees, resolution)

private:
	friend class Camera;
	friend class TreeWalk;
	// Resizes the texture to match size and resolution.
	void fit(double window_scale);
	void follow_given_size();
	Vec2 _given_size{64, 64}, _size = _given_size;
	Res<Texture> _texture = make_resource<Texture>();
	Res<Picture> _picture = make_resource<Picture>(_texture);
	Ref<WorldView> _camera;
};

// Passes the picture of a view, such as a mask, to the shader of the parent node. The parent gets its own copy of the
// material, in which one uniform is set to the view's texture.
class ViewForShader : public Node {
public:
	Ref<View> view;
	Id uniform;

	void engine_enter() override;
	FIELDS(ViewForShader, Node, view, uniform)
};
