#pragma once
#include "code/战场/人物绘制顺序.h"
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class CanvasNode;
class Material;
class MovingBody;
class Sprite;
class View;

// Lets things in the foreground hide fighters. A second view draws only the foreground, exactly as it lies on the
// screen. Its picture is the mask in the material of all fighters who walk on the ground. The mask is only drawn while
// a fighter may be behind the foreground. This node also decides which fighters are drawn over the others.
class 前景遮挡管理器 : public Node {
public:
	Ref<Node2D> 前景层;
	Ref<Node2D> 世界节点; // the parent of all fighters; by default the parent of this node
	Ref<View> 遮罩视口;
	Ref<Node2D> 遮罩镜像根节点;
	Res<Material> 人物遮挡材质;
	// The visibility bit that only the mask looks for, counted from 1 to 20. The battle's camera must not see it.
	int 前景遮挡可见层位 = 20;
	double 遮挡透明阈值 = 0.01; // pixels that are less opaque than this hide nobody
	bool 启用人物距离排序 = true;

	void ready() override;
	void frame(double delta) override;
	FIELDS(前景遮挡管理器, Node, 前景层, 世界节点, 遮罩视口, 遮罩镜像根节点, 人物遮挡材质, 前景遮挡可见层位,
	       遮挡透明阈值, 启用人物距离排序)

private:
	// --- The mask
	void 配置遮罩资源();
	void 更新遮罩尺寸();
	void 更新遮罩();
	bool 有人可能被遮挡();

	// --- The foreground
	struct 前景物 {
		Ref<CanvasNode> 来源;
		Ref<Sprite> 镜像; // the copy in the mask; only plain sprites have one
		void 同步镜像() const;
	};
	void 监听前景(Node& 节点);
	Ref<Sprite> 创建镜像(Sprite& 来源);
	void 来源显隐变化(Ref<CanvasNode> 来源);
	void 清理前景();
	void 同步前景();

	// --- Fighters
	void 注册人物();
	void 注册人物(MovingBody& 人物);
	void 监听穿戴(Node& 节点);
	void 应用人物遮挡材质(Node& 节点);

	Res<Material> _运行时人物遮挡材质;
	std::uint32_t _前景遮挡可见层掩码 = 0;
	bool _遮罩启用 = true;
	std::vector<前景物> _前景;
	std::vector<Ref<CanvasNode>> _已处理可视节点; // sprites that already have the material
	std::unordered_set<Ref<Node>> _已处理人物;    // fighters who were handled, including those who need no material
	人物绘制顺序 _绘制顺序;
};
