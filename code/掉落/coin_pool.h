#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class 掉落货币;

// Reuses coins that have been collected, so that a great battle doesn't create dozens of bodies in one frame. Idle
// coins are in no tree, so they cost nothing.
class CoinPool : public Node {
public:
	// The scenes of the coins that enemies drop, unless an enemy sets scenes of its own.
	static constexpr Id 默认金币场景 = "objects/组件/coin", 默认渡鸦铜币场景 = "objects/组件/渡鸦铜币";

	CoinPool();
	~CoinPool() override;

	// Null if the pool is at its limit or the scene isn't a coin. The coin returns by itself once it has been
	// collected.
	std::unique_ptr<掉落货币> 取出货币实例(const Res<PackedScene>& 目标场景);
	// For a coin that didn't get into the world.
	void 归还(std::unique_ptr<掉落货币> 货币);

	struct 统计 {
		int idle = 0, active = 0, managed = 0;
		int initial_coin_size = 0, initial_copper_size = 0, expand_step = 0, max_size = 0;
		STRUCT_FIELDS(统计, idle, active, managed, initial_coin_size, initial_copper_size, expand_step, max_size)
	};
	统计 获取对象池统计() const;
	std::span<const Ref<掉落货币>> 使用中() const { return _使用中; }

	Res<PackedScene> 金币场景, 渡鸦铜币场景; // some coins of these scenes are created in ready()
	int 金币初始池大小 = 30, 渡鸦铜币初始池大小 = 10;
	int 单次扩展数量 = 10;
	int 最大池大小 = 0; // 0: no limit

	void ready() override;
	FIELDS(CoinPool, Node, 金币场景, 渡鸦铜币场景, 金币初始池大小, 渡鸦铜币初始池大小, 单次扩展数量, 最大池大小)

private:
	using 空闲货币 = std::vector<std::unique_ptr<掉落货币>>;
	void 制作(const Res<PackedScene>& 场景, int 数量);
	bool 停止使用(掉落货币& 货币);
	void 回收(掉落货币& 货币);
	void 丢失(Ref<掉落货币> 货币); // for a coin that left the tree together with its world

	std::unordered_map<Id, 空闲货币> _空闲; // by the path of their scene
	std::vector<Ref<掉落货币>> _使用中;
	int _管理数量 = 0;
};
