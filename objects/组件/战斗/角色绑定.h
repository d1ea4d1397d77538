#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"
#include "engine/tree/node.h"

class CharacterDefinitionData;
class 主角色;

// Finds the hero for `显示`, a part of the interface: the hero at `路径`, which is relative to `显示`. If there is
// none, the group's hero with this `定义` is returned or, without a `定义`, the group's first hero. Null: no hero was
// found.
主角色* 查找英雄(const Node& 显示, const std::string& 路径, Id 组名, const Res<CharacterDefinitionData>& 定义);

// Remembers which hero a part of the interface shows. 绑定 sets the hero, 查找 looks for one. The hero is kept as long
// as he exists.
class 角色绑定 : public Object {
public:
	explicit 角色绑定(Node& 显示) : _显示(显示) {}

	主角色* 角色() const { return _角色.alive(); }
	// Both return whether the hero has changed. If so, the signals of the former hero are disconnected.
	bool 绑定(主角色* 角色);
	// Looks for a hero if there is none yet. `路径` may be relative to the display, to the scene or to the root. If no
	// hero is there, the first one of the party is taken.
	bool 查找(const std::string& 路径 = {});

	// Connects a signal of the hero to the display, until the hero changes.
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
