#pragma once
#include "engine/tree/tree.h"

// Changes scenes behind a loading page, which takes some seconds.
class 场景加载 {
public:
	virtual ~场景加载() = default;
	// The new scene could not be loaded. Sent after the old scene has become visible again.
	Signal<Id, SceneError> 场景加载失败; // 场景路径, 错误码

	// The result comes later: the new scene, or `场景加载失败`. Ignored while another change is under way.
	virtual void 加载并切换场景(Id 场景路径) = 0;
	virtual bool 加载中() const = 0; // the page, or its wipe, covers the scene
};

// Changes to another scene, behind the loading page if there is one.
inline SceneError 切换场景(const Node& 节点, Id 场景路径) {
	auto 加载页 = singleton<场景加载>(节点);
	if (!加载页) return 节点.tree()->change_scene(场景路径);
	加载页->加载并切换场景(场景路径);
	return SceneError::None;
}
