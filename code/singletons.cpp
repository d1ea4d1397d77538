#include "code/singletons.h"
#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/图鉴/codex_system.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/平台服务/ad_up_service.h"
#include "code/平台服务/cloud_save_service.h"
#include "code/平台服务/taptap_service.h"
#include "code/平台服务/umeng_service.h"
#include "code/技能系统/skill_dic.h"
#include "code/掉落/coin_pool.h"
#include "code/核心/game.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/核心/hitstop_manager.h"
#include "code/武器/投射物池.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/喷火粒子库.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/packed_scene.h"

// The order matters: each singleton comes after those that it needs.
void add_singletons(Node& root) {
	root.add(make_scene<Game>(*root.tree(), "Game"));
	root.make_child<Global_stats>("Global_stats");
	root.make_child<GlobalData>("GlobalData");
	root.add(make_scene(*root.tree(), "ItemDic"));
	root.make_child<CoinPool>("CoinPool");
	root.add(make_scene<Event_system>(*root.tree(), "Event_system"));
	root.make_child<MiracleController>("MiracleSystem");
	root.make_child<SaveManager>("SaveManager");
	root.make_child<PlayerData>("PlayerData");
	root.make_child<CodexSystem>("CodexSystem");
	root.make_child<CloudSaveService>("CloudSaveService");
	root.add(make_scene<SkillDic>(*root.tree(), "SkillDic"));
	root.add(make_scene<SoundManager>(*root.tree(), "SoundManager"));
	for (Id pool : {Id("objects/特效/BurnVfxPool"), Id("objects/特效/NecroSmokeVfxPool"), Id("外部资源/伤害跳字")})
		root.add(make_scene(*root.tree(), pool));
	root.make_child<投射物池>("投射物池");
	root.make_child<喷火粒子库>("喷火粒子库");
	root.make_child<TapTapService>("TapTapService");
	root.make_child<UmengService>("UmengService");
	root.make_child<AdUpService>("AdUpService");
	root.make_child<HitstopManager>("HitstopManager");
	root.make_child<VfxSpawner>("VfxSpawner");
	for (Id screen : {Id("EndScreen"), Id("LoadingScreen"), Id("objects/组件/消息提醒")})
		root.add(make_scene(*root.tree(), screen));
}
