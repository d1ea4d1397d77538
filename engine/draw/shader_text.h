#pragma once
#include "engine/std.h"

// The source of all shader programs. For a material, the function `vec4 paint()` of its shader is inserted between
// `material_start` and `material_end`. Colours are premultiplied by their opacity.
namespace shader_text {
inline constexpr const char* vertex = R"(#version 300 es
uniform vec4 to_target; // factors, then shift
uniform vec2 texture_size;
layout(location = 0) in vec2 corner;
layout(location = 1) in vec2 corner_at;
layout(location = 2) in vec4 corner_color;
layout(location = 3) in vec4 corner_edges;
out vec2 place;
out vec2 at;
out vec4 color;
flat out vec4 edges;
void main() {
	place = corner;
	at = corner_at;
	color = corner_color / 4096.0;
	edges = corner_edges;
	gl_Position = vec4(corner * to_target.xy + to_target.zw, 0.0, 1.0);
}
)";

inline constexpr const char* flat = R"(#version 300 es
precision highp float;
in vec4 color;
out vec4 result;
void main() { result = color; }
)";

// The plain shader for pictures. Keep it this short: software renderers have a fast path for such simple programs.
inline constexpr const char* picture = R"(#version 300 es
precision highp float;
uniform sampler2D picture;
in vec2 at;
in vec4 color;
out vec4 result;
void main() { result = texture(picture, at) * color; }
)";

// For windows in which a picture pixel does not cover a whole number of window pixels. Colours are mixed only where two
// picture pixels meet, so all of them look like squares of one size.
inline constexpr const char* squares_start = R"(#version 300 es
precision highp float;
uniform sampler2D picture;
uniform vec2 texture_size;  // pixels
in vec2 at;                 // share of the texture, or of a rectangle without a picture
in vec4 color;              // tint
flat in vec4 edges;         // of the picture on its texture
uniform bool plain;         // its pixels fill whole ones of the window, or are mixed all over
out vec4 result;

vec2 covered; // by one pixel of the window, in the picture's own
vec4 square(vec2 where) {
	vec2 spot = clamp(where * texture_size, edges.xy * texture_size + 0.5, edges.zw * texture_size - 0.5);
	if (plain) return texture(picture, spot / texture_size);
	vec2 seam = floor(spot + 0.5);
	return texture(picture, (seam + clamp((spot - seam) / covered, -0.5, 0.5)) / texture_size);
}
)";

inline constexpr const char* squares_end = R"(
void main() {
	covered = max(fwidth(at) * texture_size, 0.0001);
	result = square(at) * color;
}
)";

// Variables and functions that a material's shader can use, in addition to those in `squares_start`.
inline constexpr const char* material_start = R"(
uniform sampler2D screen;
uniform vec2 view_size;     // design pixels
uniform float screen_down;  // 1 where the target's first row is the lowest
uniform float time;         // seconds
in vec2 place;              // design pixels of the view

// A place on the texture; clear outside of the picture.
vec4 texel(vec2 where) {
	if (edges.z == 0.0) return vec4(1.0);
	vec2 inside = step(edges.xy, where) * step(where, edges.zw);
	return square(where) * inside.x * inside.y;
}
// The place within the picture, from 0 to 1; and in its pixels.
vec2 inside() { return edges.z == 0.0 ? at : (at - edges.xy) / (edges.zw - edges.xy); }
vec2 pixel() { return (at - edges.xy) * texture_size; }
// What has been drawn so far, from 0 to 1, right and down.
vec4 drawn(vec2 where) { return texture(screen, vec2(where.x, mix(where.y, 1.0 - where.y, screen_down))); }
float random(vec2 seed) { return fract(sin(dot(seed, vec2(12.9898, 78.233))) * 43758.5453); }
)";

inline constexpr const char* material_end = R"(
void main() {
	covered = max(fwidth(at) * texture_size, 0.0001);
	result = paint();
}
)";
}
