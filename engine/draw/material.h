#pragma once
#include "engine/draw/texture.h"

// What the uniforms of a shader are set to, by their names.
struct ShaderValues {
	std::map<Id, double> numbers;
	std::map<Id, Vec2> points;
	std::map<Id, Color> colors;
	std::map<Id, Res<Texture>> textures;
};

// A way to paint: a function in the shading language that gives each pixel its colour. shader_text.h tells what it
// finds there. Its values hold where a material says nothing else.
class Shader : public Resource, public ShaderValues {
public:
	// vec4 paint(), with colours multiplied by their opacity.
	std::string code;
	// Also paints this far around a picture, in its pixels.
	double margin = 0;

	FIELDS(Shader, Resource, code, margin, numbers, points, colors)
};

// A shader with the values of its uniforms. Nodes may share one; who changes values while the game runs takes a copy.
class Material : public Resource, public ShaderValues {
public:
	Res<Shader> shader; // none: pictures as they are
	// Adds its light to what lies beneath, instead of covering it.
	bool glows = false;

	Material() = default;
	explicit Material(Res<Shader> shader) : shader(std::move(shader)) {}
	void set(Id name, double value) { numbers[name] = value; }
	void set(Id name, Vec2 value) { points[name] = value; }
	void set(Id name, const Color& value) { colors[name] = value; }
	void set(Id name, const Res<Texture>& value) { textures[name] = value; }
	// The value in force, the shader's own where this material has none.
	double number(Id name) const;

	FIELDS(Material, Resource, shader, glows, numbers, points, colors, textures)
};
