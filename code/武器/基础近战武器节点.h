#pragma once
#include "code/武器/武器摆位.h"

class Area;
enum class 近战武器类别枚举 : std::uint8_t;

// Swings a melee weapon. The area "攻击框" in the weapon's graphics does the hitting: the clip of a swing enables the
// area's shape while the blade is in front, and everybody who touches it is hit once per swing. When the holder dies,
// the weapon flies away.
class 基础近战武器节点 : public 武器摆位 {
public:
	bool 手动开始攻击() override;
	bool 是否支持连招攻击() const override;
	bool 手动开始连招攻击() override;
	void 停止攻击并重置() override;
	// Lets this swing hit the same targets once more; for clips that strike several times.
	void 本次挥砍重置() { _本次攻击已命中.clear(); }
	// The attack data for a hit of the present swing.
	Record _build_attack_data() const;
	// The weapon's class and kind, with the same ids as in the equipment.
	Id 获取武器大类标识() const { return "近战"; }
	Id 获取武器类别标识() const;

	bool 尝试开始死亡抛飞(const Record& 攻击数据) override;
	bool 正在死亡抛飞() const override { return _抛飞 == 抛飞状态::飞行; }

	近战武器类别枚举 近战武器类别{}; // the kind of weapon; the sound of its swings depends on it

	// --- The combo: a special swing that makes a hero's cycle of attacks one swing longer
	Id 连招动画名 = "连招";
	double 连招击退倍率 = 1.2, 连招弹起倍率 = 2;
	double 连招破甲率加成 = 0.2; // 0 to 1
	double 连招伤害加值 = 0, 连招击退加值 = 0;

	double 基础偏离角度 = 6; // degrees
	bool 挂在持有者图形下时抵消摇晃旋转 = true;

	// --- Flying away when the holder dies: heavy weapons fly slower and fall faster
	bool 启用死亡抛飞 = true;
	int 死亡抛飞显示层级 = 2;
	double 物品质量 = 1;
	double 死亡抛飞基础水平速度 = 560, 死亡抛飞基础竖直速度 = 780; // px/s
	double 死亡抛飞重力 = 1800;                                    // px/s²
	double 死亡抛飞销毁下落距离 = 720;
	double 死亡抛飞最小旋转速度 = 8, 死亡抛飞最大旋转速度 = 16; // rad/s

	void ready() override;
	void fixed(double delta) override;
	FIELDS(基础近战武器节点, 武器摆位, 近战武器类别, 连招动画名, 连招击退倍率, 连招弹起倍率, 连招破甲率加成,
	       连招伤害加值, 连招击退加值, 基础偏离角度, 挂在持有者图形下时抵消摇晃旋转, 启用死亡抛飞, 死亡抛飞显示层级,
	       物品质量, 死亡抛飞基础水平速度, 死亡抛飞基础竖直速度, 死亡抛飞重力, 死亡抛飞销毁下落距离,
	       死亡抛飞最小旋转速度, 死亡抛飞最大旋转速度)

private:
	enum class 抛飞状态 : std::uint8_t { 无, 待启动, 飞行 };

	static constexpr std::int64_t 最大攻击编号 = 2'147'483'640;

	// --- Swings
	void 自动攻击();
	bool 开始挥砍(Id 动画名, bool 是否连招);
	void 结束挥砍();
	void 挥砍结束(Id 动画名);
	void 命中(Area& 区域);
	Id 选择挥砍音效() const;
	void 更新倾斜();

	// --- Flying away
	void 持有者死亡();
	Node* 抛飞归属() const;
	void 开始抛飞(double 击退方向);
	void 抛飞(double delta);

	Id _挥砍音效;
	std::vector<Ref<Area>> _本次攻击已命中;
	Id _当前攻击动画名; // empty between swings
	bool _当前攻击是否连招 = false;
	std::int64_t _普通攻击编号 = 0;

	抛飞状态 _抛飞 = 抛飞状态::无;
	Vec2 _抛飞速度;
	double _抛飞旋转速度 = 0, _抛飞起始高度 = 0;
};
