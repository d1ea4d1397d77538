#include "objects/screen/试验/奇迹试验.h"
#include "code/singletons.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/核心/global_data.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/time/timeline.h"

DEFINE_FIELDS(奇迹试验::一场, field_range("血量", 0, 1), field_range("精力", 0, 1), field_range("赊购", 0, 999))
DEFINE_FIELDS(奇迹试验, field_range("收场时间", 0, 60))

namespace {
constexpr double 够近 = 200; // close enough for any skill
}

// Tools play scenes without the game's singletons.
void 奇迹试验::enter() {
	if (!singleton<MiracleController>(*this)) add_singletons(tree()->root());
}

void 奇迹试验::准备(std::size_t 第几个) {
	if (各场.empty()) return;
	if (第几个 == 0) {
		for (auto& 物品 : 行李) 背包::查找(*tree())->尝试添加物品(物品);
		// Outside a run a deadly hit leaves the hero 1 health instead of killing him. At that moment the items that
		// prevent a death are triggered.
		for (主角色& 英雄 : 全队(*tree()))
			英雄.属性节点->致命一击被保留.connect(
			    *this, [this](Stats& 属性) { singleton<MiracleController>(*this)->尝试拦截复活面板(属性); });
	}
	after(*this, 第几个 ? 收场时间 : 0, [=, this] {
		const std::size_t 哪场 = 第几个 % 各场.size();
		if (哪场 == 0) singleton<MiracleController>(*this)->重置本局(); // resets items that work only once per run
		换上(各场[哪场]);
	});
}

void 奇迹试验::换上(const 一场& 这场) {
	auto 包 = 背包::查找(*tree());
	auto 目录 = singleton<ItemDic>(*this);
	for (int i = 0; i < 背包::奇迹格数; i++) 包->放入格子(背包::普通格数 + i, {});
	for (int 格号 = 背包::普通格数; Id 名称 : 这场.奇迹物) 包->放入格子(格号++, 目录->获取物品(名称));
	for (主角色& 英雄 : 在场英雄(*tree())) {
		auto& 属性 = *英雄.属性节点;
		属性.设置血量(属性.最大血量 * 这场.血量);
		属性.设置精力(属性.最大精力 * 这场.精力);
	}
	if (这场.赊购)
		tree()->defer(*this, [this, 差额 = 这场.赊购] {
			const auto 金币 = int(singleton<GlobalData>(*this)->coin());
			singleton<MiracleController>(*this)->尝试赊购(金币 + 差额, "试验");
		});
}

// Heroes cast only while an enemy is near, not into the void.
void 奇迹试验::fixed(double) {
	for (主角色& 英雄 : 在场英雄(*tree()))
		英雄.child<SkillCaster>("SkillCaster")->自动释放 =
		    在场敌人(*tree()).圆内(英雄.world_position(), 够近).第一个() != nullptr;
}
