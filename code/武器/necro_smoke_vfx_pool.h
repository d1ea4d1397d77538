#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class Material;
class PackedScene;
class ParticleFlight;
class 死灵黑烟;
struct 黑烟配置;

// How the squares of a puff fly, and how they fall apart. Puffs with the same settings share one flight and material.
struct 黑烟形态 {
	Vec2 生成区域;
	double 最小像素尺寸, 最大像素尺寸, 上浮速度;
	Color 起始颜色, 中段颜色, 末尾颜色;

	Res<ParticleFlight> 创建飞行方式() const;
	bool operator==(const 黑烟形态&) const = default;
};
struct 黑烟消散 {
	Res<Material> 原材质;
	int 像素切片;
	double 像素消散强度, 总体透明度;

	Res<Material> 创建材质() const;
	bool operator==(const 黑烟消散&) const = default;
};

// Hands out puffs of smoke and takes them back when they have played. Idle puffs are kept outside of the tree.
class NecroSmokeVfxPool : public Node {
public:
	NecroSmokeVfxPool();
	~NecroSmokeVfxPool() override;

	// Returns false if no puff was played: there is no such scene, or too many puffs play already.
	bool 生成黑烟(const Res<PackedScene>& 目标场景, Node& 挂载父节点, Vec2 全局位置, const 黑烟配置& 配置);

	struct 统计 {
		int idle, managed, initial_size, max_size;
		STRUCT_FIELDS(统计, idle, managed, initial_size, max_size)
	};
	统计 获取对象池统计();

	// --- Called by the puffs
	Res<ParticleFlight> 获取飞行方式(const 黑烟形态& 形态);
	Res<Material> 获取材质(const 黑烟消散& 消散);

	Res<PackedScene> 黑烟场景; // some puffs of this scene are created in ready()
	int 初始池大小 = 8, 单次扩展数量 = 6, 最大池大小 = 24;

	void ready() override;
	FIELDS(NecroSmokeVfxPool, Node, 黑烟场景, 初始池大小, 单次扩展数量, 最大池大小)

private:
	void 扩展(const Res<PackedScene>& 场景, int 数量);
	std::unique_ptr<死灵黑烟> 取出(const Res<PackedScene>& 场景);
	void 回收特效(死灵黑烟& 特效);
	int 管理数量();

	std::vector<std::unique_ptr<死灵黑烟>> _闲置;
	std::vector<Ref<死灵黑烟>> _借出;
	std::vector<std::pair<黑烟形态, Res<ParticleFlight>>> _飞行方式;
	std::vector<std::pair<黑烟消散, Res<Material>>> _材质;
};
