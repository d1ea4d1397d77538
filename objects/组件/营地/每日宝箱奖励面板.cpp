#include "objects/组件/营地/每日宝箱奖励面板.h"
#include "code/audio/sound_manager.h"
#include "code/shop_item/补给/每日奖励商品.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(每日宝箱奖励面板)

每日宝箱奖励面板::每日宝箱奖励面板() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

Task<> 每日宝箱奖励面板::打开金箱子(Res<每日奖励商品> 奖励) {
	奖励图标->set_picture(奖励->图标);
	奖励标题->set_text(奖励->标题);
	奖励描述->set_text(奖励->获取奖励描述());
	co_await 播放("进入获得箱子物品面板");
	播放音效(*this, "SFX_UI_CHEST_GOLD_OPEN", 0, 0.02, 180);
	co_await 播放("打开金箱子");
	co_await 播放("打开箱子物品格子");
	(void)co_await wait_for(获得按钮->pressed);
}

Task<> 每日宝箱奖励面板::关闭() {
	co_await 播放("退出箱子物品格子");
	co_await 播放("退出获得箱子物品面板");
}

Task<> 每日宝箱奖励面板::播放(Id 动画名) {
	动画播放器->play_posed(动画名);
	(void)co_await wait_until_over(*动画播放器);
}
