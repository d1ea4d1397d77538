#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// Whoever holds a part of the run's state: it writes its section of a checkpoint and takes it back. All implement
// these, whatever they hold; nobody else reads their section.
//
// A section is a dictionary of plain values. Inside, it is a struct: write one function that reads the whole section
// into it and answers the first fault. `验证` is that function alone; `导入` calls it and then applies the struct, so
// that a bad section changes nothing.
//
// Nothing in a section may be trusted. Whole numbers are read with `读取整数`. What a path or an id names is looked up
// in the game's own data (`tree()->resources().load<T>(…)`, the catalogues), which also tells whether it is of the
// right kind; it is never opened as a file. Reals that are infinite or no number never get here: checkpoints with such
// are refused.
class 本局存档参与者 {
public:
	virtual ~本局存档参与者() = default;
	// Forgets the run before. Called for everybody in the tree when a run begins, a new or a saved one, and nothing of
	// it is there yet. Who comes anew with each battle scene has nothing to forget.
	virtual void 重置本局() {}
	virtual Value 导出本局存档() const = 0;
	// Changes nothing.
	virtual 操作结果 验证本局存档(const Value& 快照) const = 0;
	virtual 操作结果 导入本局存档(const Value& 快照) = 0;
};

// The whole number of an entry, or the given one where there is no such entry. Nothing where something else stands
// there: a text, 1.5, or a real beyond 64 bits.
inline std::optional<std::int64_t> 读取整数(const Value& 段, std::string_view 键, std::int64_t 缺省 = 0) {
	auto& 值 = 段[键];
	return 值.is_null() ? 缺省 : 值.as_int();
}
