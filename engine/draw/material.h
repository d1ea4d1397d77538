#pragma once
#include "engine/draw/texture.h"

// Values for the uniforms of a shader, by their names.
struct ShaderValues {
	std::map<Id, double> numbers;
	std::map<Id, Vec2> points;
	std::map<Id, Color> colors;
	std::map<Id, Res<Texture>> textures;
};

// A way to paint: a function in the shading language that gives each pixel its colour. shader_text.h shows what the
// function can use. The values here are the defaults for all materials.
class Shader : public Resource, public ShaderValues {
public:
	// The code of `vec4 paint()`. It must return a colour premultiplied by its opacity.
	std::string code;
	// The shader also paints this far around a picture, in picture pixels.
	double margin = 0;

	FIELDS(Shader, Resource, code, margin, numbers, points, colors)
};

// A shader with values for its uniforms. Nodes may share a material. To change its values for one node while the game
// runs, take a copy.
class Material : public Resource, public ShaderValues {
public:
	Res<Shader> shader; // null: the plain shader for pictures
	// Additive blending: brightens what lies beneath instead of covering it.
	bool glows = false;

	Material() = default;
	explicit Material(Res<Shader> shader) : shader(std::move(shader)) {}
	void set(Id name, double value) { numbers[name] = value; }
	void set(Id name, Vec2 value) { points[name] = value; }
	void set(Id name, const Color& value) { colors[name] = value; }
	void set(Id name, const Res<Texture>& value) { textures[name] = value; }
	// Returns the material's own value, or else the shader's default, or else 0.
	double number(Id name) const;

	FIELDS(Material, Resource, shader, glows, numbers, points, colors, textures)
};
