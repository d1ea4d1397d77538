#include "code/战场/后排视野镜.h"
#include "code/战场/精灵镜像.h"
#include "code/战斗/主角色.h"
#include "code/核心/game.h"
#include "code/武器/arrow_projectile.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(后排视野镜, field_range("观察放大倍率", 0.5, 2), field_range("视野边缘缓冲", 0, 40),
              field_range("吞入动画时长", 0.05, 0.6))

namespace {
constexpr double 吞入缩放 = 0.05;

bool 包含(const Rect& 区域, const Rect& 范围) {
	return 范围.position.x >= 区域.position.x && 范围.position.y >= 区域.position.y && 范围.end().x <= 区域.end().x &&
	       范围.end().y <= 区域.end().y;
}
}

void 后排视野镜::enter() {
	set_pause_mode(PauseMode::AlwaysRuns);
	offset = 屏幕位置;
	if (!镜框 || !镜面 || !观察视口 || !观察相机) return;
	镜面->view = 观察视口;
	镜框->set_pivot({0.5, 0.5});
	立即隐藏();
	if (目标刷新计时器) 目标刷新计时器->timeout.connect(*this, &后排视野镜::刷新目标);
	auto 游戏 = singleton<Game>(*this);
	if (!游戏) return;
	游戏->后排视野镜开关变化.connect(*this, &后排视野镜::应用开关);
	应用开关(游戏->获取设置配置().启用后排视野镜);
}

void 后排视野镜::exit() { 停止监听(); }

void 后排视野镜::应用开关(bool 启用) {
	_启用 = 启用;
	if (启用) {
		tree()->before_drawing.connect(*this, &后排视野镜::绘制前同步);
		tree()->node_added.connect(*this, &后排视野镜::世界节点加入);
		if (目标刷新计时器) 目标刷新计时器->start();
		return 刷新目标();
	}
	停止监听();
	if (目标刷新计时器) 目标刷新计时器->stop();
	立即隐藏();
	_目标角色 = nullptr;
	for (auto 镜像表 : {&_人物镜像, &_箭矢镜像, &_背景镜像, &_视差镜像}) 镜像表->清空();
}

void 后排视野镜::停止监听() {
	tree()->before_drawing.disconnect(*this, &后排视野镜::绘制前同步);
	tree()->node_added.disconnect(*this, &后排视野镜::世界节点加入);
}

// --- What is copied

void 后排视野镜::刷新目标() {
	if (!_启用) return;
	if (!_目标角色.alive()) {
		_人物镜像.清空();
		_目标角色 = 主角色::查找(*tree(), 目标角色标识);
	}
	if (背景来源 && 背景镜像根节点) _背景镜像.注册(*背景来源, *背景镜像根节点);
	if (视差背景来源 && 视差镜像根节点) _视差镜像.注册(*视差背景来源, *视差镜像根节点);
	// Copy the hero only while the window is open: a closed window doesn't remove copies whose sources are gone.
	if (_目标角色 && 人物镜像根节点 && 镜框->visible()) _人物镜像.注册(*_目标角色, *人物镜像根节点);
}

void 后排视野镜::收集现有箭矢(Node& 分支) {
	if (!箭矢镜像根节点) return;
	if (dynamic_cast<ArrowProjectile*>(&分支)) return _箭矢镜像.注册(分支, *箭矢镜像根节点);
	for (Node* 子节点 : 分支.children()) 收集现有箭矢(*子节点);
}

void 后排视野镜::世界节点加入(Node& 节点) {
	const bool 是箭矢 = dynamic_cast<ArrowProjectile*>(&节点), 是精灵 = dynamic_cast<SpriteBase*>(&节点);
	// The background's strips are laid out again after the scene has begun, so sprites that are added later must be
	// copied too.
	if (是精灵 && 背景来源 && 背景镜像根节点 && 背景来源->is_ancestor_of(节点))
		return _背景镜像.注册(节点, *背景镜像根节点);
	if (!镜框->visible() || !(是箭矢 || (是精灵 && 节点.ancestor<ArrowProjectile>()))) return;
	if (箭矢镜像根节点 && 世界节点 && 世界节点->is_ancestor_of(节点)) _箭矢镜像.注册(节点, *箭矢镜像根节点);
}

// --- Every frame

void 后排视野镜::绘制前同步() {
	auto 目标 = _目标角色.alive();
	if (!目标 || !目标->visible_in_tree()) return 立即隐藏();
	设置显示(!角色已进入主视野());
	if (镜框->visible()) 同步镜像();
}

bool 后排视野镜::角色已进入主视野() const {
	if (!主相机 || !主相机->current()) return true;
	const Rect 角色范围 = 主相机->world_to_screen().bounds(_目标角色->world_transform().bounds(主视野判定范围));
	const Rect 屏幕{{}, tree()->view_size()};
	if (!包含(屏幕.grown(_需要显示 ? -视野边缘缓冲 : 视野边缘缓冲), 角色范围)) return false;
	return std::ranges::none_of(主视野遮挡区域, [&](auto& 区域) {
		return 区域.alive() && 区域->visible_in_tree() && !区域->screen_rect().intersection(角色范围).empty();
	});
}

void 后排视野镜::同步镜像() {
	const Transform 视图变换{{1, 0}, {0, 1}, -(绘制变换(*_目标角色) * 观察中心偏移)};
	auto 着色器 = 主视野遮挡着色器.get();
	if (世界节点) _箭矢镜像.同步(*世界节点, 视图变换, 着色器);
	_人物镜像.同步(*_目标角色, 视图变换, 着色器);
	if (背景来源) _背景镜像.同步(*背景来源, 视图变换, 着色器);
	if (视差背景来源) _视差镜像.同步(*视差背景来源, 视图变换, 着色器);
	观察相机->set_position({});
	观察相机->zoom = {观察放大倍率, 观察放大倍率};
}

// --- Opening and closing

void 后排视野镜::设置显示(bool 显示) {
	if (显示 == _需要显示) return;
	_需要显示 = 显示;
	_动画.stop();
	if (显示 && !镜框->visible()) {
		镜框->set_scale({吞入缩放, 吞入缩放});
		镜框->tint.a = 0;
		镜框->set_visible(true);
	}
	if (显示) {
		// Copies the hero and the arrows that exist already.
		刷新目标();
		if (世界节点) 收集现有箭矢(*世界节点);
		观察视口->refresh = Refresh::Always;
	}
	const double 缩放 = 显示 ? 1 : 吞入缩放;
	_动画 = tween(*this, real_time)
	            .to(*镜框, "scale", Vec2{缩放, 缩放}, 吞入动画时长)
	            .ease(显示 ? Ease::BackOut : Ease::BackIn)
	            .to(*镜框, "tint.a", 显示 ? 1 : 0, 吞入动画时长);
	if (!显示) _动画.then().call([this] { 停止绘制(); });
}

void 后排视野镜::立即隐藏() {
	_需要显示 = false;
	_动画.stop();
	停止绘制();
}

void 后排视野镜::停止绘制() {
	镜框->set_visible(false);
	观察视口->refresh = Refresh::Never;
	_箭矢镜像.清空();
}
