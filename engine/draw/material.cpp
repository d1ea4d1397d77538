/*
 * Resolves a material's number at each call, so a changed shader default shows wherever no own
 * value hides it.
 */
#include "engine/draw/material.h"

DEFINE_FIELDS(Shader, field_range("margin", 0, 64))
DEFINE_FIELDS(Material)

double Material::number(Id name) const {
	if (auto found = numbers.find(name); found != numbers.end()) return found->second;
	if (!shader) return 0;
	auto found = shader->numbers.find(name);
	return found == shader->numbers.end() ? 0 : found->second;
}
