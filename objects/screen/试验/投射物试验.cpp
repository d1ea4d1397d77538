#include "objects/screen/试验/投射物试验.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/武器/投射物池.h"
#include "code/武器/攻击目标.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(投射物试验)

void 投射物试验::enter() { 补上单例<投射物池>(*this, "投射物池"); }

void 投射物试验::ready() { start(陆续射击()); }

Task<> 投射物试验::陆续射击() {
	for (std::size_t i = 0; co_await wait_seconds(间隔); i++) 射击(弹药[i % 弹药.size()]);
}

void 投射物试验::射击(const Res<PackedScene>& 场景) {
	auto 取得 = singleton<投射物池>(*this)->获取投射物实例(场景);
	auto 节点 = dynamic_cast<Node2D*>(取得.get());
	if (!节点 || !靶子) return;
	add(std::move(取得));
	节点->set_scale({3, 3});
	投射物配置 配置;
	配置.发射者 = 射手.get();
	配置.目标节点 = 靶子.get();
	配置.目标受击区域 = 靶子->受击框;
	配置.起点 = 射手->to_world({10, -14});
	配置.目标位置 = 靶子->to_world({0, -18});
	if (!dynamic_cast<可复用投射物*>(节点)) 配置.瞄准偏移 = {0, -45}; // magic balls of staffs aim higher than arrows
	*配置.目标位置 += 配置.瞄准偏移;
	配置.武器尾迹场景 = 尾迹;
	配置.额外飞行速度 = 300;
	配置.额外抛物线高度 = 20;
	配置.攻击数据.set(攻击键::基础伤害, 10);
	dynamic_cast<投射物&>(*节点).初始化投射物(配置);
}
