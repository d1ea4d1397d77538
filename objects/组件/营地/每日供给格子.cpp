#include "objects/组件/营地/每日供给格子.h"
#include "code/平台服务/激励广告.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(每日供给格子)

void 每日供给格子::ready() {
	获得按钮->pressed.connect(*this, &每日供给格子::获得);
	became_visible.connect(*this, &每日供给格子::刷新);
	每日刷新计时器->timeout.connect(*this, [this] {
		if (visible_in_tree()) 刷新();
	});
	if (auto 玩家 = singleton<每日补给>(*this)) {
		玩家->每日渡鸦铜币领取状态变化.connect(*this, &每日供给格子::刷新);
		玩家->每日宝箱领取状态变化.connect(*this, &每日供给格子::刷新);
		玩家->每日奇迹宝石领取状态变化.connect(*this, &每日供给格子::刷新);
		玩家->商店刷新券购买状态变化.connect(*this, &每日供给格子::刷新);
	}
	刷新();
}

void 每日供给格子::刷新() {
	auto 玩家 = singleton<每日补给>(*this);
	auto 上限 = 每日限定次数(), 次数 = 玩家 ? std::min(今日次数(*玩家), 上限) : 上限;
	bool 领完 = 次数 == 上限, 看广告 = !领完 && 需要广告(次数);
	if (限定次数标签) {
		auto 最多 = std::to_string(上限);
		限定次数标签->set_text("* 每日最多" + 最多 + "次（" + std::to_string(次数) + "/" + 最多 + "）");
	}
	商品栏->tint = 领完 ? 领完色调 : Color();
	if (获得内容) 获得内容->set_visible(!领完);
	获得按钮->set_text(领完 ? "已领取" : 获得内容 ? "" : "获得");
	获得按钮->set_icon(看广告 ? 广告图标 : nullptr);
	获得按钮->set_look(看广告 ? nullptr : 免费外观);
	获得按钮->set_disabled(_忙碌 || 领完);
}

void 每日供给格子::设置忙碌(bool 忙碌) {
	_忙碌 = 忙碌;
	刷新();
}

void 每日供给格子::获得() {
	刷新(); // a new day may have begun since the last update
	if (获得按钮->disabled()) return;
	auto& 玩家 = *singleton<PlayerData>(*this);
	需要广告(今日次数(玩家)) ? 看广告(玩家) : void(准备(false)(玩家));
}

void 每日供给格子::看广告(PlayerData& 玩家) {
	auto 奖励 = [这里 = Ref(*this), 谁 = Ref(玩家), 给他 = 准备(true)] {
		if (这里) 这里->设置忙碌(false);
		return 谁 && 给他(*谁);
	};
	auto 广告 = singleton<激励广告>(*this);
	if (!广告 || !广告->请求播放激励广告(*this, 奖励, [this] { 设置忙碌(false); }))
		return 提醒玩家(*this, "广告暂时不可用");
	设置忙碌(true);
}

bool 每日供给格子::提醒失败(const PlayerData& 玩家, Id 原因, std::initializer_list<std::pair<Id, const char*>> 各原因,
                            const char* 其他) {
	auto 找到 = std::ranges::find(各原因, 原因, [](auto& 一个) { return 一个.first; });
	提醒玩家(玩家, 找到 == 各原因.end() ? 其他 : 找到->second);
	return false;
}
