#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/战斗层.h"
#include "code/战斗/跳字显示.h"
#include "engine/physics/area.h"

class BasicMoveNode;
class Stats;
struct 战斗伙伴;

// The area where a fighter can be hit; his child "HurtBox". It resolves every attack on the fighter. Skills, equipment
// and miracle items of both sides can change the hit or are notified of it. Hits can nest: damage that is reflected
// during a hit is resolved completely before that hit goes on.
class HurtBox : public Area {
public:
	// Hits the fighter. All attacks must use this function. Hooks may change the attack data.
	HitResult 受到武器伤害(Record& 攻击数据);

	// --- A closed hurt box can't be detected any more. 受到武器伤害 still works, for hits already on their way.
	void 立即关闭受击框();
	void 重新开启受击框();
	void 设置临时碰撞禁用(bool 是否禁用);

	// --- For a moment after a hit, a ranger's arrow also hits where the enemy's shapes were before the knockback.
	struct 宽容形状 {
		Ref<Shape> 形状节点;
		Transform 变换;
	};
	bool 是否允许游侠无敌帧接触() const;
	std::span<const 宽容形状> 获取游侠击退宽容形状() const; // valid until the next hit

	Ref<Stats> 属性节点;
	Ref<BasicMoveNode> 移动节点;
	Ref<Node2D> 承伤角色;
	Vec2 伤害跳字偏移, 恢复跳字额外偏移{0, -12};
	double 游侠击退命中宽容时间 = 0.25;

	void enter() override;
	FIELDS(HurtBox, Area, 属性节点, 移动节点, 承伤角色, 伤害跳字偏移, 恢复跳字额外偏移, 游侠击退命中宽容时间)

private:
	// --- The steps of a hit, in this order
	HitResult 结算(Record& 攻击数据, bool 可修改, bool 装备参与);
	HitResult 结算伤害(Record& 攻击数据, bool 可修改);
	void 通知攻击者命中(const Record& 攻击数据, const HitResult& 结果);
	void 报告我方伤害(const Record& 攻击数据, const HitResult& 结果);
	void 通知攻击者装备(Record& 攻击数据, const HitResult& 结果);
	void 暂停攻击冷却(const Record& 攻击数据, const HitResult& 结果);
	void 结算死亡(Record& 攻击数据, const HitResult& 结果);
	void 通知奇迹(const Record& 攻击数据, const HitResult& 结果);
	void 处理反馈(const Record& 攻击数据, const HitResult& 结果);

	// --- Sounds and flying numbers of a hit
	void 播放受击音效(const Record& 攻击数据, const HitResult& 结果);
	Id 获取材质音效();
	void 播放音效(Id 音效标识, double 附加音量分贝, int 最小间隔毫秒);
	void 显示伤害跳字(const HitResult& 结果);
	void 显示恢复(double 实际恢复值, double 当前值, double 最大值);

	战斗伙伴 承伤者() const;
	bool 是否敌人() const;
	Vec2 角色位置() const;

	void 更新碰撞();
	void 应用碰撞();
	void 记录宽容形状();

	bool _受击框已关闭 = false, _临时碰撞禁用 = false;
	bool _碰撞开启 = true;
	// The values of watches(), layer() and mask(), to be restored when the hurt box opens again.
	bool _原本监测 = true;
	std::uint32_t _原本层 = 0, _原本遮罩 = 0;
	std::vector<宽容形状> _游侠宽容形状;
	double _游侠宽容截止 = 0; // in the tree's game time
	跳字层 _跳字层;
	double _零碎恢复 = 0; // healing of less than 1 point, summed until a whole point can be shown
	// The sound of the fighter's material, and the name and kind for which it was chosen.
	Id _材质音效, _材质名称, _材质种类;
};

// The hurt box of a fighter or of another node; null if it has none.
HurtBox* 查找受击框(Node& 对象);
