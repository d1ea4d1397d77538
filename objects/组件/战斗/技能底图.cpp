#include "objects/组件/战斗/技能底图.h"

DEFINE_FIELDS(技能底图)

void 技能底图::设置英雄(const Node& 面板, Id 英雄) {
	面板.each([英雄](Node& 节点) {
		auto 底图 = dynamic_cast<技能底图*>(&节点);
		if (!底图) return;
		if (auto 他的 = 底图->各英雄.find(英雄); 他的 != 底图->各英雄.end()) 底图->set_picture(他的->second);
	});
}
