#pragma once
#include "code/武器/投射物池.h"
#include "code/武器/飞行投射物.h"

struct HitResult;

// An arrow. It flies in an arc, hurts the first fighter it meets, falls, lies on the ground for a while, fades and goes
// back into its pool. With 启用命中反弹 bodies are solid: the arrow either gets stuck in a body with its tip, or
// bounces off and tumbles down until it sticks in the ground or lies flat. The arrows of skills derive from this class.
class ArrowProjectile : public 飞行投射物, public 可复用投射物 {
public:
	enum class 运行状态 : std::uint8_t { 待机, 飞行, 坠落, 落地, 淡出, 插身 };

	void 初始化投射物(const 投射物配置& 配置) override;
	运行状态 获取运行状态() const { return _飞行.状态; }
	// The target's hurt box. Null for a ranger's arrow whose target is dead.
	HurtBox* 获取当前受击区域() const override;

	void 从对象池取出() override { set_visible(true); }
	void 归还到对象池();
	void 重置对象池状态() override;

	// --- Flight; px, px/s and s
	double 重量 = 1, 单位重量速度贡献 = 160, 单位重量抛物线高度贡献 = 28;
	double 最小飞行速度 = 120, 最小抛物线高度 = 24, 最短飞行时间 = 0.12;
	// An arrow hits its target if the target is at most this far from the place at which the arrow was aimed. A hurt
	// box without an enabled shape counts as a circle with this radius.
	double 锁定落点命中半径 = 18;
	double 默认飞行重力 = 0;

	// --- After the flight. 投射物配置 can replace 坠落重力 and the fields that follow it.
	double 命中坠落水平保留比例 = 0.28, 命中坠落最小下落速度 = 90;
	double 坠落重力 = 1400;
	std::uint32_t 地面检测遮罩 = 1; // 0: only 兜底地面Y counts as ground
	double 兜底地面Y = 390;         // y of the ground where the arrow meets no body
	double 落地表面回退距离 = 8, 落地停留时间 = 2, 淡出时间 = 0.45;

	// --- Solid bodies
	bool 启用命中反弹 = false;
	Vec2 箭尖局部偏移{10, -2}, 箭尾局部偏移{-10, -2};
	double 箭身半厚度 = 3;
	double 命中直接掉落概率 = 0.35, 命中反弹系数 = 0.22, 命中切向保留比例 = 0.35, 最大反弹速度 = 220;
	double 命中后重力 = 1200, 命中表面间隙 = 1.5;
	double 最大翻转角速度 = 480, 翻转阻尼 = 1.8; // degrees/s
	double 插地最小倾角 = 20, 插地最小速度 = 45, 箭尖插地深度 = 2;

	// --- Stuck in a body; angles in degrees
	bool 启用身体插箭 = true;
	double 插身最大偏角 = 35, 正面插身概率 = 0.75, 箭尖插身深度 = 3, 插身停留时间 = 1.4;
	double 头顶区域比例 = 0.22, 头顶平行角度 = 20;
	Ref<CanvasNode> 箭头图形; // hidden while the arrow sticks in the ground

	void ready() override;
	void fixed(double delta) override;
	FIELDS(ArrowProjectile, 飞行投射物, 重量, 单位重量速度贡献, 单位重量抛物线高度贡献, 最小飞行速度, 最小抛物线高度,
	       最短飞行时间, 锁定落点命中半径, 默认飞行重力, 命中坠落水平保留比例, 命中坠落最小下落速度, 坠落重力,
	       地面检测遮罩, 兜底地面Y, 落地表面回退距离, 落地停留时间, 淡出时间, 启用命中反弹, 箭尖局部偏移, 箭尾局部偏移,
	       箭身半厚度, 命中直接掉落概率, 命中反弹系数, 命中切向保留比例, 最大反弹速度, 命中后重力, 命中表面间隙,
	       最大翻转角速度, 翻转阻尼, 插地最小倾角, 插地最小速度, 箭尖插地深度, 启用身体插箭, 插身最大偏角, 正面插身概率,
	       箭尖插身深度, 插身停留时间, 头顶区域比例, 头顶平行角度, 箭头图形)

protected:
	// Where the tip meets a body. Even a disabled shape stops the arrow, but takes no damage.
	struct 箭尖接触 {
		double 比例; // 0 to 1, along the way of this step
		Vec2 位置, 法线;
		HurtBox* 受击区域;
		Shape* 形状节点;
		bool 允许伤害;
		bool 击退宽容; // true: the arrow met the place where the body was before its last knockback
	};
	// A contact with the ground. `位置` is the place where the tip, the tail or the middle of the shaft touches it.
	// `根位置` is the position of the arrow itself at that moment.
	struct 地面接触 {
		double 比例;
		Vec2 位置, 根位置;
		Vec2 接触本地点; // tip, tail or middle: the one that touches the ground, in the arrow's coordinates
	};

	// --- For other kinds of arrows to override
	virtual void 更新飞行(double delta);
	virtual void 开始坠落(bool 是否命中后坠落);
	virtual void 落地到位置(Vec2 落点, std::optional<Vec2> 接触本地点 = {});
	virtual void 结算命中伤害(HurtBox* 命中受击区域 = nullptr); // null: the arrow's own target, if still near

	// --- For other kinds of arrows to use
	bool 飞行结束() const;
	Vec2 箭尖偏移() const; // from the arrow's position, in the world
	std::optional<箭尖接触> 获取箭尖接触(Vec2 起点, Vec2 终点) const;
	std::optional<地面接触> 检测箭身地面(Vec2 起点, Vec2 终点, double 起始朝向, double 结束朝向) const;
	void 开始命中反弹(Vec2 法线);
	void 检查插身命中结果(const HitResult& 结果);
	void 播放命中音效();

	// All that belongs to one flight.
	struct 一次飞行 {
		运行状态 状态 = 运行状态::待机;
		Vec2 速度;
		double 飞行重力 = 0, 最大飞行时间 = 0, 已飞行时间 = 0, 已坠落时间 = 0;
		bool 锁定目标位置 = true, 已结算伤害 = false;
		bool 游侠箭 = false; // shot by the ranger: also hits enemies where they were before a knockback

		double 坠落重力 = 0, 兜底地面Y = 0, 落地表面回退距离 = 0, 落地停留时间 = 0, 淡出时间 = 0;
		std::uint32_t 地面检测遮罩 = 0;

		bool 命中后翻转 = false, 忽略身体余碰撞 = false;
		double 翻转角速度 = 0; // radians/s
		Ref<Shape> 插身形状;
		Vec2 插身局部箭尖, 插身局部方向;
		double 插身剩余 = 0;
	};
	一次飞行 _飞行;
	bool _允许穿过非锁定受击框 = false; // true: the arrow flies through everybody but its target; set before the launch

private:
	struct 一段路 {
		Vec2 起点, 终点;
	};

	// --- Flight
	void 应用弹道配置(const 投射物配置& 配置, Vec2 起点);
	void 应用自身弹道(const 投射物配置& 配置, Vec2 起点);
	一段路 推进(double delta, double 重力); // also changes the velocity
	bool 目标仍在落点内() const;
	void 更新速度朝向();
	void 更新坠落(double delta);
	Task<> 落地后淡出(std::optional<Vec2> 平躺落点);

	// --- What the arrow meets
	template <class 调用> void 每个候选(调用 测试) const;
	bool 可命中任意敌人() const;
	HurtBox* 检测飞行段命中(Vec2 起点, Vec2 终点) const;
	void 测试箭尖(HurtBox& 区域, Vec2 起点, Vec2 终点, std::optional<箭尖接触>& 最近) const;
	std::optional<Vec2> 检测地面命中(Vec2 起点, Vec2 终点) const;

	// --- Solid bodies
	void 更新碰撞飞行(double delta);
	void 更新碰撞坠落(double delta);
	void 更新插身(double delta);
	void 处理身体接触(const 箭尖接触& 接触);
	void 插入身体(const 箭尖接触& 接触);
	bool 插身处仍在() const;
	bool 是否头顶平擦(const 箭尖接触& 接触) const;
	struct 箭身接触 {
		double 比例;
		Vec2 法线, 根位置;
	};
	std::optional<箭身接触> 检测翻转箭身接触(const 一段路& 路, double 起始朝向, double 结束朝向);
	bool 是否能够插地(std::optional<Vec2> 接触本地点) const;
	void 贴地转动(double 朝向, Vec2 落点);
	Vec2 朝向() const { return Vec2{1, 0}.rotated(rotation()); }

	void 配置武器尾迹(const Res<PackedScene>& 场景);
	void 停止武器尾迹();
	Ref<Node2D> _武器尾迹;
	bool _武器尾迹发射中 = false;
};
