#include "tools/src/whole_run/automatic_player.h"
#include "code/save_system/battle_save_bridge.h"
#include "code/战斗/stats.h"
#include "code/核心/global_stats.h"
#include "code/站点/rest_station_controller.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(AutomaticPlayer)

void AutomaticPlayer::ready() {
	singleton<Global_stats>(*this)->请求显示复活面板.connect(*this, [this](Stats& hero) {
		defer([this, hero = Ref(hero)] {
			if (hero) answer_revive(*hero);
		});
	});
}

void AutomaticPlayer::answer_revive(Stats& hero) {
	auto& run = *singleton<Global_stats>(*this);
	if (run.获取免费复活剩余次数() == 0) {
		singleton<Game>(*this)->尝试请求进入结局(结局状态::死亡);
		return;
	}
	run.消耗免费复活();
	hero.设置血量(hero.最大血量);
	hero.设置精力(hero.最大精力);
	if (auto bridge = tree()->current_scene()->first<BattleSaveBridge>()) bridge->保存当前进度();
}

bool AutomaticPlayer::播放整顿状态界面(Node2D&, 站点控制器& station) {
	if (auto camp = dynamic_cast<RestStationController*>(&station)) camp->执行休息恢复();
	station.结束站点();
	return true;
}
