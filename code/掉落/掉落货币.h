#pragma once
#include "code/战斗/分组.h"
#include "code/掉落/永久货币掉落.h"
#include "engine/physics/moving_body.h"

class Area;
class Shape;

// A coin of a defeated enemy. It falls, bounces and is pushed about by enemies. Once it lies on the ground, it is
// pulled to a hero nearby. It is collected when it reaches the hero or has lain there for too long. Derived classes
// decide what the player gets for it.
class 掉落货币 : public MovingBody {
public:
	void 设置初始速度(Vec2 新速度) { velocity = 新速度; }
	void 施加额外速度(Vec2 额外速度) { velocity += 额外速度; }
	bool 待拾取() const { return !_已被拾取; } // it hasn't been collected yet

	// --- For CoinPool. Idle coins are in no tree, so they cost nothing.
	Signal<掉落货币&> 需要回收; // may be sent from the coin's own code
	void 准备复用();
	bool 池托管 = false;
	Id 来源场景路径;

	Ref<Area> 角色检测范围;
	Ref<Shape> 本体碰撞体;

	double 重力 = 1600, 最大下落速度 = 1800;     // px/s², px/s
	double 地面滑行减速 = 24, 空中水平阻力 = 10; // px/s²
	double 地面反弹系数 = 0.42, 墙面反弹系数 = 0.55, 顶部反弹系数 = 0.35;
	double 最小反弹速度 = 30, 静止速度阈值 = 6;
	double 人物碰撞滑动速度 = 220, 人物碰撞弹起速度 = 120, 人物碰撞反推冷却时间 = 0.12;

	double 主角色吸附延迟 = 0.5;
	double 吸附加速度 = 2200, 吸附最大速度 = 1400; // 0: no cap
	double 吸附收集距离 = 18;
	bool 吸附时忽略场景碰撞 = true;

	int 拾取价值 = 1;
	Id 主角色分组名 = 分组::主角色; // empty: the coin is pulled to nobody
	double 超时自动拾取时间 = 5;    // 0: never
	double 超时淡出时间 = 0.45;
	Id 吸附音效标识 = "SFX_REWARD_MAGNET";

	void ready() override;
	void fixed(double delta) override;

	FIELDS(掉落货币, MovingBody, 角色检测范围, 本体碰撞体, 重力, 最大下落速度, 地面滑行减速, 空中水平阻力, 地面反弹系数,
	       墙面反弹系数, 顶部反弹系数, 最小反弹速度, 静止速度阈值, 人物碰撞滑动速度, 人物碰撞弹起速度,
	       人物碰撞反推冷却时间, 主角色吸附延迟, 吸附加速度, 吸附最大速度, 吸附收集距离, 吸附时忽略场景碰撞, 拾取价值,
	       主角色分组名, 超时自动拾取时间, 超时淡出时间, 吸附音效标识)

protected:
	virtual void _award_coin() = 0; // gives the player the value; called once
	void 拾取(bool 淡出);

private:
	bool 是主角色(const Node& 节点) const { return !主角色分组名.empty() && 节点.in_group(主角色分组名); }
	void 落下(double delta);
	void 反弹(Vec2 碰撞前速度);
	void 尝试吸附();
	void 停止吸附();
	void 飞向目标(double delta);
	void 被敌人推开();
	void 结束();

	bool _已被拾取 = false, _正在吸附 = false;
	Ref<Node2D> _吸附目标;
	double _存在时间 = 0, _人物碰撞冷却剩余 = 0, _吸附保护剩余 = 0;
	std::uint32_t _默认碰撞遮罩 = layers::World;
};

class 掉落金币 : public 掉落货币 {
	void _award_coin() override;
	FIELDS(掉落金币, 掉落货币)
};

class 掉落渡鸦铜币 : public 掉落货币, public 永久货币掉落 {
public:
	void 强制吸取() override;

private:
	void _award_coin() override;
	FIELDS(掉落渡鸦铜币, 掉落货币)
};
