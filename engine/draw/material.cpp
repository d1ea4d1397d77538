#include "engine/draw/material.h"

DEFINE_FIELDS(Shader, field_range("margin", 0, 64))
DEFINE_FIELDS(Material)

double Material::number(Id name) const {
	auto found = numbers.find(name);
	return found == numbers.end() ? 0 : found->second;
}
