#pragma once
#include "code/战斗/战斗伙伴.h"
#include "engine/core/record.h"
#include "engine/core/resource.h"

class ItemDropEntry;
class Node;
class PackedScene;
class Random;
class Tree;
class 掉落池;
class 掉落货币;
class 敌人;
class 物品定义;
class 物品目录;
struct 敌人掉落字段;

// Pays the rewards for one dead enemy: the experience, gold, copper and items that his 敌人掉落字段 set. Then it
// reports the enemy's defeat. Coins and items enter the world at the end of the frame, after the listeners of the
// defeat have run.
class 敌人掉落 {
public:
	敌人掉落(敌人& 死者, const Record& 攻击数据);
	~敌人掉落();
	void 结算();

	static int 抽取金币数量(const 敌人掉落字段& 字段, Random& 随机);
	// Drops one item, although no enemy has died. False if the item's scene can't be created.
	static bool 抛出(const Res<物品定义>& 物品, Node& 世界, Vec2 位置, Vec2 速度);
	// Drops one coin, although no enemy has died.
	static bool 抛出货币(const Res<PackedScene>& 场景, int 价值, Node& 世界, Vec2 位置);

private:
	struct 掉落物;
	struct 命中条目;
	enum class 方向 : std::uint8_t { 身后, 原地 };

	void 发放击杀收益();
	void 掉落货币堆(int 数量, const Res<PackedScene>& 场景, Id 默认场景);
	static std::unique_ptr<掉落货币> 创建货币(const Res<PackedScene>& 场景, const Node& 节点);

	void 掉落条目物品();
	std::optional<命中条目> 判定条目(const Res<ItemDropEntry>& 条目) const;
	double 条目概率(const 命中条目& 命中) const;
	void 掉落奇迹物();
	void 掉落圣遗物();
	void 掉落奇迹晶石();
	template <class 条件> Res<物品定义> 从池抽取(const 掉落池& 池, 条件 可掉落) const;
	bool 抛出物品(const Res<物品定义>& 物品, 方向 出生方向, Vec2 出生偏移 = {}, Vec2 附加速度 = {});
	Vec2 物品喷射速度() const;
	double 身后符号() const; // the direction away from the heroes
	bool 是经济物品(const 物品定义& 物品) const;

	void 放入世界();
	static void 放入一件(掉落物& 掉落, Node& 世界);

	敌人& _死者;
	const Record& _攻击数据;
	Tree& _树;
	Random& _随机;
	物品目录* _目录;
	Ref<Node> _击杀者;
	战斗伙伴 _击杀者伙伴;
	std::vector<掉落物> _掉落物;
};
