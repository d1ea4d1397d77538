/*
 * Prices the items laid in the panel and exchanges them for coins when the player confirms. The
 * label follows each change of the contents, but the sale computes the total again instead of
 * reading it from there.
 */
#include "objects/组件/战斗/商店售出面板.h"
#include "code/audio/sound_manager.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/rolling_label.h"

DEFINE_FIELDS(商店售出面板, field_range("售出价格倍率", 0, 2))

void 商店售出面板::ready() {
	寄放栏::ready();
	内容变化.connect(*this, &商店售出面板::刷新总价);
	became_visible.connect(*this, &商店售出面板::刷新总价); // miracle items may have changed the prices
	售出确认按钮->pressed.connect(*this, &商店售出面板::售出);
}

bool 商店售出面板::全部退回() {
	结束拖拽();
	const bool 成功 = 尽量全部退回();
	if (!成功) 提醒玩家(*this, "背包已满，无法退回售出物品");
	return 成功;
}

std::int64_t 商店售出面板::总价() const {
	auto 目录 = singleton<ItemDic>(*this);
	std::int64_t 合计 = 0;
	// The price of one piece is rounded before it is multiplied: a price of 7 at a factor of 0.2
	// gives 1, so 3 pieces bring 3, not 4.
	for (int 格 = 0; 目录 && 格 < 格数(); 格++)
		if (auto& 内容 = 获取内容(格))
			合计 += round_to_int(目录->获取物品售出价格(*内容.物品) * 售出价格倍率) * 内容.数量;
	return 合计;
}

void 商店售出面板::刷新总价() {
	售出金币标签->update_value(总价());
	点亮(*售出确认按钮);
}

void 商店售出面板::售出() {
	结束拖拽();
	const auto 金币 = 总价();
	auto 经济 = singleton<GlobalData>(*this);
	if (金币 <= 0 || !经济) return 提醒玩家(*this, "没有可售出的物品");
	// Holds one entry for each filled slot, whatever its amount, so the miracles are notified once
	// for a stack.
	std::vector<Res<物品定义>> 售出的;
	for (int 格 = 0; 格 < 格数(); 格++)
		if (auto& 内容 = 获取内容(格)) 售出的.push_back(内容.物品);
	经济->增加金币(金币, "售出");
	auto 奇迹 = singleton<MiracleController>(*this);
	for (auto& 物品 : 售出的)
		if (奇迹) 奇迹->通知物品已售出(*物品);
	for (int 格 = 0; 格 < 格数(); 格++) 清空(格);
	播放音效(*this, "SFX_UI_SHOP_TRANSACTION", 0, 0.03, 100);
	提醒玩家(*this, "售出获得 " + std::to_string(金币) + " 金币");
}
