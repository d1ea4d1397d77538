#pragma once
#include "engine/core/fields.h"

// Adds the fields of a plain struct to the table of a class that also inherits from this struct:
//
//     struct 敌人掉落字段 { int 掉落经验值 = 0; STRUCT_FIELDS(敌人掉落字段, 掉落经验值) };
//     class 敌人 : public 战斗角色, public 敌人掉落字段 …
//     DEFINE_FIELDS(敌人, mixed_in_fields<敌人, 敌人掉落字段>())
template <class Class, class Part> ClassPart mixed_in_fields() {
	return {[](ClassInfo& info) {
		alignas(Class) static std::byte probe[sizeof(Class)];
		auto part = static_cast<Part*>(reinterpret_cast<Class*>(probe));
		for (Field field : Part::static_class().fields()) {
			field.offset += std::size_t(reinterpret_cast<std::byte*>(part) - probe);
			info.add(field);
		}
	}};
}
