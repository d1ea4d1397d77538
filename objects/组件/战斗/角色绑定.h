#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"
#include "engine/tree/node.h"

class CharacterDefinitionData;
class 主角色;

// Whose part of the interface it is: the hero at a path from it, else the one of a group who is defined so, else the
// first one there. Null for nobody.
主角色* 查找英雄(const Node& 显示, const std::string& 路径, Id 组名, const Res<CharacterDefinitionData>& 定义);

// Which hero a part of the interface shows: one who is given to it, or one whom it finds. It keeps him as long as he is
// there, and being given the same one again changes nothing.
class 角色绑定 : public Object {
public:
	explicit 角色绑定(Node& 显示) : _显示(显示) {}

	主角色* 角色() const { return _角色.alive(); }
	// Both answer whether it is another one now. All that was heard of the one before has ended then.
	bool 绑定(主角色* 角色);
	// Only where there is none: who stands at a path from the display, from the scene or from the root, else the first
	// one of the party.
	bool 查找(const std::string& 路径 = {});

	// The display hears a signal of his, until there is another hero.
	template <class 显示类, class... 参数, class... 值> void 听(Signal<值...>& 信号, void (显示类::*操作)(参数...)) {
		信号.connect(*this, [this, 操作](值... 各值) {
			RunningCode 运行中(_显示);
			auto& 显示 = static_cast<显示类&>(_显示);
			if constexpr (sizeof...(参数) == 0)
				(显示.*操作)();
			else
				(显示.*操作)(各值...);
		});
	}

private:
	Node& _显示;
	Ref<主角色> _角色;
};
