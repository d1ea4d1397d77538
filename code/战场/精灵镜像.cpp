#include "code/战场/精灵镜像.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"

std::unique_ptr<SpriteBase> 新镜像(const SpriteBase& 来源) {
	std::unique_ptr<SpriteBase> 镜像;
	if (dynamic_cast<const AnimatedSprite*>(&来源))
		镜像 = std::make_unique<AnimatedSprite>();
	else
		镜像 = std::make_unique<Sprite>();
	镜像->set_name(Id("动作镜像_" + 来源.name().str()));
	return 镜像;
}

static void 照抄图片(const Sprite& 来源, Sprite& 镜像) {
	写入(镜像.picture, 来源.picture);
	写入(镜像.view, 来源.view);
	写入(镜像.columns, 来源.columns);
	写入(镜像.rows, 来源.rows);
	写入(镜像.frame_index, 来源.frame_index);
	写入(镜像.region, 来源.region);
	写入(镜像.repeats, 来源.repeats);
}

static void 照抄动画(const AnimatedSprite& 来源, AnimatedSprite& 镜像) {
	写入(镜像.frames, 来源.frames);
	写入(镜像.animation, 来源.animation);
	镜像.frame_index = 来源.frame_index;
	镜像.progress = 来源.progress;
}

void 照抄画面(const SpriteBase& 来源, SpriteBase& 镜像) {
	写入(镜像.centred, 来源.centred);
	写入(镜像.offset, 来源.offset);
	写入(镜像.flip_x, 来源.flip_x);
	写入(镜像.flip_y, 来源.flip_y);
	if (auto 动画 = dynamic_cast<const AnimatedSprite*>(&来源))
		照抄动画(*动画, static_cast<AnimatedSprite&>(镜像));
	else
		照抄图片(static_cast<const Sprite&>(来源), static_cast<Sprite&>(镜像));
}

Transform 绘制变换(const CanvasNode& 节点) {
	Transform 变换;
	const Camera* 镜头 = 节点.in_tree() ? Camera::of(*节点.tree()) : nullptr;
	for (auto 层 = &节点; 层; 层 = 层->carrier()) {
		变换 = 层->drawn_transform() * 变换;
		if (!层->is_parallax() || !镜头) continue;
		auto 视差 = static_cast<const Parallax*>(层);
		变换.origin += (镜头->drawn_position() + 镜头->shake) * (Vec2{1, 1} - 视差->scroll);
	}
	return 变换;
}

Rect 照抄精灵(const Node& 分支, const Transform& 来源到画面, Node2D& 画布) {
	Rect 范围;
	auto 加入 = [&](const Rect& 部分) {
		if (!部分.empty()) 范围 = 范围.empty() ? 部分 : 范围.merged(部分);
	};
	for (Node* 节点 : 分支.children()) {
		auto 可见物 = dynamic_cast<const CanvasNode*>(节点);
		if (可见物 && (!可见物->visible() || 可见物->z > 0)) continue;
		if (auto 来源 = dynamic_cast<const SpriteBase*>(节点)) {
			auto& 精灵 = 画布.add(新镜像(*来源));
			照抄画面(*来源, 精灵);
			精灵.inherit_material = true;
			精灵.set_local_transform(来源到画面 * 绘制变换(*来源));
			加入(精灵.local_transform().bounds(精灵.rect()));
		}
		加入(照抄精灵(*节点, 来源到画面, 画布));
	}
	return 范围;
}
