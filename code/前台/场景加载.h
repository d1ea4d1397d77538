#pragma once
#include "engine/tree/tree.h"

// Who hides a change of scenes behind a loading page.
class 场景加载 {
public:
	virtual ~场景加载() = default;
	virtual SceneError 加载并切换场景(Id 场景路径) = 0;
};

// Goes to another scene, behind the loading page where there is one.
inline SceneError 切换场景(const Node& 节点, Id 场景路径) {
	auto 加载页 = singleton<场景加载>(节点);
	return 加载页 ? 加载页->加载并切换场景(场景路径) : 节点.tree()->change_scene(场景路径);
}
