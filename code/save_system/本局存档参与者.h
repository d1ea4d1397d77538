#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// Implemented by every node that has a part of the run's state. Each of them writes its own section of a checkpoint and
// reads it back. Nobody else reads that section.
//
// A section is a dictionary of plain values. In the code, give it a struct, and write one function that reads the whole
// section into the struct and returns the first error. `验证` only calls that function; `导入` calls it and then
// applies the struct, so that a bad section changes nothing.
//
// Nothing in a section may be trusted. Read whole numbers with `读取整数`. Look up paths and ids in the game's own data
// (`tree()->resources().load<T>(…)`, the catalogues), which also tells whether they are of the right kind; never open
// them as files. Infinite reals and NaN never get here: checkpoints with them are refused.
class 本局存档参与者 {
public:
	virtual ~本局存档参与者() = default;
	// Forgets the previous run. Called for every participant in the tree at the beginning of a run, new or saved,
	// before anything of that run exists. Nodes that are made anew with each battle scene have nothing to forget.
	virtual void 重置本局() {}
	virtual Value 导出本局存档() const = 0;
	// Changes nothing.
	virtual 操作结果 验证本局存档(const Value& 快照) const = 0;
	virtual 操作结果 导入本局存档(const Value& 快照) = 0;
};

// The whole number of an entry, or `缺省` if there is no such entry. Empty if the entry is something else: a text, 1.5,
// or a real beyond 64 bits.
inline std::optional<std::int64_t> 读取整数(const Value& 段, std::string_view 键, std::int64_t 缺省 = 0) {
	auto& 值 = 段[键];
	return 值.is_null() ? 缺省 : 值.as_int();
}
