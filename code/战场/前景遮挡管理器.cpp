#include "code/战场/前景遮挡管理器.h"
#include "code/战场/精灵镜像.h"
#include "code/战斗/分组.h"
#include "code/战斗/敌人.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(前景遮挡管理器, field_range("遮挡透明阈值", 0, 1))

namespace {
constexpr Id 图形名 = "graphics";
constexpr Id 穿戴挂点[] = {"头盔节点", "护甲节点", "圣遗物节点"};

bool 是可视节点(const Node& 节点) {
	return dynamic_cast<const SpriteBase*>(&节点) || dynamic_cast<const Polygon*>(&节点);
}
}

void 前景遮挡管理器::ready() {
	set_priority(100); // runs after everything that moves the foreground
	if (!世界节点) 世界节点 = dynamic_cast<Node2D*>(parent());
	配置遮罩资源();
	if (auto 前景 = 前景层.alive()) 监听前景(*前景);
	更新遮罩尺寸();
	注册人物();
	tree()->view_resized.connect(*this, &前景遮挡管理器::更新遮罩尺寸);
}

void 前景遮挡管理器::frame(double delta) {
	清理前景();
	注册人物();
	更新遮罩();
	if (_遮罩启用) 同步前景();
	if (auto 世界 = 世界节点.alive(); 世界 && 启用人物距离排序) _绘制顺序.更新(*世界);
}

// --- The mask

void 前景遮挡管理器::配置遮罩资源() {
	前景遮挡可见层位 = std::clamp(前景遮挡可见层位, 1, 20);
	_前景遮挡可见层掩码 = 1u << (前景遮挡可见层位 - 1);
	if (!遮罩视口) return log_warning("前景遮挡管理器缺少遮罩视口。");
	if (!遮罩镜像根节点) return log_warning("前景遮挡管理器缺少遮罩镜像根节点。");
	// This view has no world and no camera of its own, so it shows what the screen's camera sees.
	遮罩视口->own_world = false;
	遮罩视口->transparent = true;
	遮罩视口->sees = _前景遮挡可见层掩码;
	遮罩视口->refresh = Refresh::Always;
	if (!人物遮挡材质) return log_warning("前景遮挡管理器缺少人物遮挡材质。");
	_运行时人物遮挡材质 = copy_of(人物遮挡材质);
	_运行时人物遮挡材质.edit().set("foreground_mask_texture", 遮罩视口->texture());
	_运行时人物遮挡材质.edit().set("alpha_threshold", 遮挡透明阈值);
}

void 前景遮挡管理器::更新遮罩尺寸() {
	if (!遮罩视口) return;
	const Vec2 屏幕 = tree()->view_size();
	遮罩视口->set_size({std::max(std::floor(屏幕.x), 2.0), std::max(std::floor(屏幕.y), 2.0)});
}

void 前景遮挡管理器::更新遮罩() {
	if (!_运行时人物遮挡材质 || !遮罩视口 || _遮罩启用 == 有人可能被遮挡()) return;
	_遮罩启用 = !_遮罩启用;
	遮罩视口->refresh = _遮罩启用 ? Refresh::Always : Refresh::Never;
	// The fighters' material has its shader only while the mask is updated: with an old mask, the shader would hide
	// fighters in the wrong places. Switching the shader off also saves time, because a fighter and his weapon are then
	// drawn in one batch.
	_运行时人物遮挡材质.edit().shader = _遮罩启用 ? 人物遮挡材质->shader : nullptr;
}

bool 前景遮挡管理器::有人可能被遮挡() {
	std::erase_if(_已处理可视节点, [](auto& 节点) { return !节点; });
	if (std::ranges::none_of(_前景, [](auto& 项) { return 项.来源->visible_in_tree(); })) return false;
	const Camera* 镜头 = Camera::of(*tree());
	const Rect 视野 = 镜头 ? 镜头->visible_area() : Rect{{}, tree()->view_size()};
	Rect 人物范围;
	for (auto& 节点 : _已处理可视节点) {
		auto 范围 = 节点->drawn_area();
		if (!范围 || 范围->empty()) continue;
		*范围 = 节点->world_transform().bounds(*范围);
		if (范围->intersects(视野)) 人物范围 = 人物范围.empty() ? *范围 : 人物范围.merged(*范围);
	}
	if (人物范围.empty()) return false;
	return std::ranges::any_of(_前景, [&](const 前景物& 项) {
		auto 范围 = 项.来源->drawn_area();
		return 范围 && 项.来源->visible_in_tree() && 绘制变换(*项.来源).bounds(*范围).intersects(人物范围);
	});
}

// --- The foreground

void 前景遮挡管理器::监听前景(Node& 节点) {
	节点.child_entered.connect(*this, &前景遮挡管理器::监听前景);
	if (auto 画面 = dynamic_cast<CanvasNode*>(&节点)) {
		画面->visibility_bits |= _前景遮挡可见层掩码;
		const bool 已有 = std::ranges::find(_前景, 画面, &前景物::来源) != _前景.end();
		if (!已有 && 是可视节点(节点)) {
			auto 精灵 = dynamic_cast<Sprite*>(画面);
			_前景.push_back({*画面, 精灵 ? 创建镜像(*精灵) : nullptr});
		}
	}
	for (Node* 子节点 : 节点.children()) 监听前景(*子节点);
}

Ref<Sprite> 前景遮挡管理器::创建镜像(Sprite& 来源) {
	auto 根节点 = 遮罩镜像根节点.alive();
	if (!根节点) return {};
	auto 精灵 = std::make_unique<Sprite>();
	精灵->set_name(Id("遮罩_" + 来源.name().str()));
	精灵->set_free_standing(true);
	精灵->visibility_bits = _前景遮挡可见层掩码;
	来源.became_visible.connect(*this, &前景遮挡管理器::来源显隐变化, Ref<CanvasNode>(来源));
	来源.became_hidden.connect(*this, &前景遮挡管理器::来源显隐变化, Ref<CanvasNode>(来源));
	Ref<Sprite> 镜像 = 根节点->add(std::move(精灵));
	前景物{来源, 镜像}.同步镜像();
	return 镜像;
}

void 前景遮挡管理器::来源显隐变化(Ref<CanvasNode> 来源) {
	auto 项 = std::ranges::find(_前景, 来源, &前景物::来源);
	if (项 != _前景.end()) 项->同步镜像();
}

void 前景遮挡管理器::前景物::同步镜像() const {
	auto 精灵 = 镜像.alive();
	if (!精灵) return;
	auto& 原图 = static_cast<const Sprite&>(*来源);
	精灵->set_visible(原图.visible_in_tree());
	const Transform 变换 = 绘制变换(原图);
	if (精灵->world_transform() != 变换) 精灵->set_world_transform(变换);
	照抄画面(原图, *精灵);
	写入(精灵->smooth, 原图.smooth);
	写入(精灵->material, 原图.material);
	写入(精灵->tint, 原图.tint);
	写入(精灵->self_tint, 原图.self_tint);
}

void 前景遮挡管理器::清理前景() {
	auto 前景 = 前景层.alive();
	std::erase_if(_前景, [&](const 前景物& 项) {
		if (前景 && 项.来源.alive() && (项.来源 == 前景 || 前景->is_ancestor_of(*项.来源))) return false;
		if (项.镜像) 项.镜像->free_later();
		return true;
	});
}

void 前景遮挡管理器::同步前景() {
	for (auto& 项 : _前景) {
		// If other code has freed the copy, make a new one.
		if (!项.镜像.empty() && !项.镜像.alive()) 项.镜像 = 创建镜像(static_cast<Sprite&>(*项.来源));
		项.同步镜像();
	}
}

// --- Fighters

void 前景遮挡管理器::注册人物() {
	std::erase_if(_已处理人物, [](auto& 人物) { return !人物; });
	for (Id 组 : {分组::主角色, 分组::敌人, 分组::我方召唤单位})
		tree()->each_in_group(组, [&](Node& 节点) {
			if (_已处理人物.contains(节点)) return;
			if (auto 人物 = dynamic_cast<MovingBody*>(&节点)) 注册人物(*人物);
		});
}

void 前景遮挡管理器::注册人物(MovingBody& 人物) {
	auto 敌方 = dynamic_cast<敌人*>(&人物);
	const bool 不受遮挡 = 敌方 && 敌方->是否忽略前景遮挡();
	auto 图形 = 人物.child<Node2D>(图形名);
	if (!不受遮挡 && !图形) return; // try again later, since the graphics may still be added
	_已处理人物.insert(人物);
	if (不受遮挡) return;

	// The plain sprites directly below the graphics are the body and its clothes. A weapon is no plain sprite, so it
	// doesn't get the material.
	for (Node* 部分 : 图形->children())
		if (是可视节点(*部分)) 应用人物遮挡材质(*部分);
	for (Id 挂点 : 穿戴挂点) {
		auto 节点 = 图形->child(挂点);
		if (!节点) continue;
		监听穿戴(*节点);
		应用人物遮挡材质(*节点);
	}
}

void 前景遮挡管理器::监听穿戴(Node& 节点) {
	节点.child_entered.connect(*this, [this](Node& 穿戴) {
		监听穿戴(穿戴);
		应用人物遮挡材质(穿戴);
	});
	for (Node* 子节点 : 节点.children()) 监听穿戴(*子节点);
}

void 前景遮挡管理器::应用人物遮挡材质(Node& 节点) {
	if (!_运行时人物遮挡材质) return;
	if (是可视节点(节点)) {
		auto& 材质 = static_cast<CanvasNode&>(节点).material;
		if (!材质) {
			材质 = _运行时人物遮挡材质;
			_已处理可视节点.push_back(static_cast<CanvasNode&>(节点));
		} else if (材质 != _运行时人物遮挡材质)
			log_warning("人物可视节点已有材质，跳过前景遮挡材质：%s", 节点.path().c_str());
	}
	for (Node* 子节点 : 节点.children()) 应用人物遮挡材质(*子节点);
}
