#include "objects/screen/试验/拾取试验.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/掉落/coin_pool.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/物品定义.h"
#include "code/物品/背包.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/picture_box.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(拾取试验)

void 拾取试验::enter() {
	补上单例<Game>(*this, "Game");
	补上单例<Global_stats>(*this, "Global_stats");
	补上单例<GlobalData>(*this, "GlobalData");
	补上单例<CoinPool>(*this, "CoinPool");
	join_group(背包::组名);
}

void 拾取试验::ready() { start(陆续击败()); }

Task<> 拾取试验::陆续击败() {
	while (co_await wait_seconds(0.5)) {
		auto 敌人节点 = 敌人场景->make<敌人>();
		敌人节点->set_position(敌人位置);
		auto& 死者 = add(std::move(敌人节点));
		if (!co_await wait_seconds(0.5)) co_return;
		Record 攻击数据;
		攻击数据.set(攻击键::攻击者, 英雄.get());
		死者.结算排队死亡收益(攻击数据);
		死者.free_later();
		if (!co_await wait_seconds(间隔)) co_return;
	}
}

场景物品预留 拾取试验::请求接收场景物品(const Res<物品定义>& 物品, Node& 场景物品) {
	auto 格子 = 背包格->children();
	if (_物品.size() >= 格子.size()) return 失败<场景物品预留>("inventory_full", "背包已满");
	场景物品预留 预留;
	预留.target_control = dynamic_cast<Control*>(格子[_物品.size()]);
	_物品.push_back(物品);
	预留.reservation_id = int(_物品.size());
	return 预留;
}

bool 拾取试验::完成接收场景物品(int 预留标识) {
	auto 格子 = 背包格->children()[std::size_t(预留标识 - 1)];
	格子->first<PictureBox>()->set_picture(_物品[std::size_t(预留标识 - 1)]->mini_icon);
	return true;
}
