#pragma once
#include "engine/core/resource.h"
#include "engine/time/tween.h"
#include "engine/tree/node.h"

class Node2D;
class PackedScene;
class Particles;

// A pool of flame effects; each burning fighter gets one. They are created before the fight, and fade in and out.
// Unused ones wait outside of the tree, where they cost nothing.
class BurnVfxPool : public Node {
public:
	BurnVfxPool();
	~BurnVfxPool() override;

	// Null if all flames are in use; the fighter then burns without a picture.
	Particles* 附加灼烧特效(Node2D& 角色);
	void 移除灼烧特效(const Node2D& 角色);
	void 按实例ID移除(ObjectId 角色标识);

	struct 统计 {
		int available, active, fading, managed, initial_size, max_size;
		STRUCT_FIELDS(统计, available, active, fading, managed, initial_size, max_size)
	};
	统计 获取对象池统计();

	Res<PackedScene> 灼烧特效场景; // a scene with Particles as its root
	int 初始池大小 = 20, 单次扩展数量 = 8, 最大池大小 = 50;
	Vec2 人物图像中心偏移{0, -7};
	double 出现过渡时长 = 0.22, 消失过渡时长 = 0.5;

	void ready() override;
	FIELDS(BurnVfxPool, Node, 灼烧特效场景, 初始池大小, 单次扩展数量, 最大池大小, 人物图像中心偏移, 出现过渡时长,
	       消失过渡时长)

private:
	struct 借出 {
		Ref<Node2D> 角色;
		Ref<Particles> 特效;
		bool 消失中 = false;
		Tween 过渡;
	};
	int 管理数量() const { return int(_闲置.size() + _借出.size()); }
	void 扩展(int 数量);
	借出* 查找(ObjectId 角色标识);
	void 淡入(借出& 项);
	void 收回(ObjectId 特效标识);
	void 停放(借出& 项);
	void 清理();

	std::vector<std::unique_ptr<Particles>> _闲置;
	std::vector<借出> _借出;
};
