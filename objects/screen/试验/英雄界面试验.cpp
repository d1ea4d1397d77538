#include "objects/screen/试验/英雄界面试验.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "objects/组件/战斗/精力栏.h"

DEFINE_FIELDS(英雄界面试验)

void 英雄界面试验::ready() {
	for (主角色& 英雄 : 全队(*tree()))
		if (auto 栏 = find<精力栏>("界面/精力栏")) 栏->绑定角色(&英雄);
	start(经历());
}

Task<> 英雄界面试验::经历() {
	for (std::size_t 次数 = 0; co_await wait_seconds(0.7); 次数++) {
		auto 全部 = 全队(*tree()).列表();
		if (全部.empty()) continue;
		主角色* 英雄 = 全部[次数 % 全部.size()];
		Stats& 属性 = *英雄->属性节点;
		if (英雄->是否等待休息站复活()) {
			英雄->尝试休息站复活();
			continue;
		}
		属性.设置血量(次数 % 5 == 4 ? 属性.最大血量 : 属性.血量 - 属性.最大血量 * 0.3);
		属性.设置精力(次数 % 3 == 2 ? 属性.最大精力 : 属性.精力 - 2.5);
		属性.设置最大护甲值(30);
		属性.设置护甲值(次数 % 3 * 12.0);
		if (!状态列表.empty()) 属性.添加状态(状态列表[次数 % 状态列表.size()], 3);
		if (auto 等级 = 英雄->child<LevelNode>("Level_node")) 等级->增加经验(5);
		if (次数 % 8 == 7) 属性.设置等待休息站复活(true);
	}
}
