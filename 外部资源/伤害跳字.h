#pragma once
#include "code/战斗/跳字显示.h"
#include "engine/system/random.h"
#include "engine/tree/canvas_node.h"

class 跳字;
class 跳字样式;

// The numbers that fly off fighters, all drawn by this one node. A hundred hits may come in one frame: only a limited
// number is shown, the rest is dropped, and important numbers replace plain damage.
class 伤害跳字 : public Node2D, public 跳字显示 {
public:
	伤害跳字();
	~伤害跳字() override;

	void create_hit_effect(int damage, Vec2 position, bool is_critical = false,
	                       bool is_armor_piercing = false) override;
	void create_miss_effect(Vec2 position) override;
	void create_招架_effect(int damage, Vec2 position) override;
	void create_铁皮_effect(int damage, Vec2 position) override;
	// Several heals at the same time are shown one after the other.
	void create_heal_effect(int heal, Vec2 position) override;
	// Experience gained at the same place in the same frame is shown as one number.
	void create_exp_effect(int experience, Vec2 position) override;
	void create_armor_effect(int armor, Vec2 position);
	void create_level_up_effect(Vec2 position, std::string_view text = {}) override;

	struct 统计 {
		int 空闲单元, 活跃单元, 播放中, 最大池大小, 最大同时显示;
		int 本帧普通新增, 本帧全部新增;
		std::int64_t 累计省略普通跳字, 累计省略重要跳字;
	};
	统计 获取对象池统计() const;
	// The numbers on the screen, the oldest first.
	std::span<const std::unique_ptr<跳字>> 播放中() const { return _播放中; }

	// --- Kinds of numbers: data/外部资源/跳字样式.yaml
	Res<跳字样式> tier_1, tier_2, tier_3, tier_4; // plain damage, from little to much
	int tier_1_max_damage = 2, tier_2_max_damage = 4, tier_3_max_damage = 10;
	Res<跳字样式> zero, miss, exp, heal, level_up, armor, crit, 重暴击, 破甲, 铁皮, 招架;
	int 重暴击伤害阈值 = 100; // critical hits with more damage get the style 重暴击
	std::string 暴击前缀 = "暴击 ", 贯穿前缀 = "贯穿 ", 破甲前缀 = "破甲 ";
	std::string miss_text = "miss", exp_suffix = " Exp", heal_prefix = "+", armor_prefix = "+",
	            level_up_text = "Level+";
	double heal_连发错峰间隔 = 0.2, heal_连发错峰最大延迟 = 1;

	// --- Limits
	int 初始池大小 = 12, 单次扩展数量 = 8, 最大池大小 = 64;
	// 重要跳字保留数量: places that plain numbers leave free for important ones.
	int 最大同时显示数量 = 48, 重要跳字保留数量 = 8;
	int 每帧普通跳字上限 = 16, 每帧全部跳字上限 = 24;

	void ready() override;
	void exit() override;
	void frame(double delta) override;
	void draw(Canvas& canvas) override;
	std::optional<Rect> drawn_area() const override;
	FIELDS(伤害跳字, Node2D, tier_1, tier_2, tier_3, tier_4, tier_1_max_damage, tier_2_max_damage, tier_3_max_damage,
	       zero, miss, exp, heal, level_up, armor, crit, 重暴击, 破甲, 铁皮, 招架, 重暴击伤害阈值, 暴击前缀, 贯穿前缀,
	       破甲前缀, miss_text, exp_suffix, heal_prefix, armor_prefix, level_up_text, heal_连发错峰间隔,
	       heal_连发错峰最大延迟, 初始池大小, 单次扩展数量, 最大池大小, 最大同时显示数量, 重要跳字保留数量,
	       每帧普通跳字上限, 每帧全部跳字上限)

private:
	struct 经验合并 {
		Vec2 格子;
		跳字* 单元; // never null: numbers are merged only within one frame, and each lives longer than a frame
		int 总值;
		bool 待刷新;
	};

	// Returns null if the limits allow no further number.
	跳字* 显示(std::string_view 文字, Vec2 位置, const Res<跳字样式>& 样式, double 延迟 = 0);
	std::string_view 写出(std::string_view 前缀, int 数值, std::string_view 后缀 = {});
	const Res<跳字样式>& 普通伤害样式(int 伤害) const;
	bool 准许(bool 重要);
	bool 挤掉普通跳字();
	void 避让(跳字& 新的);
	void 扩展(int 数量);
	void 结束(std::size_t 位次);
	void 提交经验合并();
	double 取下一个治疗错峰延迟();

	std::vector<std::unique_ptr<跳字>> _播放中, _空闲单元;
	std::string _文字; // reused for each text, to save allocations
	Random _随机{1};   // separate from the game's random generator, so that effects don't change the course of a run

	std::uint64_t _计数帧 = 0, _经验帧 = 0;
	int _本帧普通新增 = 0, _本帧全部新增 = 0;
	std::int64_t _累计省略普通跳字 = 0, _累计省略重要跳字 = 0;
	std::vector<经验合并> _经验合并记录;

	std::optional<std::int64_t> _治疗连发开始; // when the current series of heals began, in milliseconds
	int _治疗连发数量 = 0;
};
