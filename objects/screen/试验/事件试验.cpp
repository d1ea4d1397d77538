#include "objects/screen/试验/事件试验.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/global_data.h"
#include "code/物品/item_dic.h"
#include "engine/time/routines.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(事件试验)

void 事件试验::ready() { start(轮流播放()); }

Task<> 事件试验::轮流播放() {
	补上单例<Event_system>(*this, "Event_system");
	if (auto 本局 = singleton<GlobalData>(*this)) 本局->set_coin(金币);
	if (auto 目录 = singleton<ItemDic>(*this); 目录 && 锁头 > 0) 目录->调试设置本局锁头数(锁头);
	for (std::size_t i = 0; !事件序列.empty(); i++) {
		准备(i);
		if (!co_await wait_seconds(间隔)) co_return;
		if (重选核心 && i % 事件序列.size() == 0)
			for (主角色& 英雄 : 全队(*tree())) 英雄.child<CoreController>("CoreController")->重置核心();
		auto 系统 = singleton<Event_system>(*this);
		if (!系统 || !系统->调试启动事件(事件序列[i % 事件序列.size()])) continue;
		while (系统->调试事件启动中())
			if (!co_await next_frame()) co_return;
	}
}
