/*
 * Takes an item from its landing in the world to the backpack. Once at rest it bobs, and after a
 * delay it is pulled to a hero. _try_collect then reserves a place in the backpack, an icon flies
 * there, and 放下 completes or cancels the reservation. The flags _可拾取, _正在吸附, _正在拾取 and _等待满包消失
 * tell how far the item has come; delayed calls must check them again, since it may have moved on
 * while they waited.
 */
#include "code/掉落/world_item_base.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/在场.h"
#include "code/掉落/base_item_physics_node.h"
#include "code/掉落/吸附.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/物品目录.h"
#include "code/物品/背包.h"
#include "engine/data/resources.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/physics/area.h"
#include "engine/system/random.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(WorldItemBase,
              field_property<&WorldItemBase::获取物品资源, &WorldItemBase::设置物品资源>("item_resource"),
              field_range("拾取延迟", 0, 5), field_range("拾取失败重试延迟", 0, 5),
              field_range("背包满后消失延迟", 0, 10), field_range("主角色吸附延迟", 0, 5),
              field_range("吸附加速度", 0, 6000), field_range("吸附最大速度", 0, 6000),
              field_range("吸附收集距离", 0, 200), field_range("浮动幅度", 0, 32), field_range("浮动半周期", 0.05, 5),
              field_range("描边厚度", 0, 16), field_range("ring_count", 1, 128), field_range("闪光间隔", 0.2, 10),
              field_range("闪光初始相位", 0, 1), field_range("闪光像素宽度", 1, 8), field_range("闪光亮度", 0.1, 2),
              field_range("闪烁强度", 0, 1), field_range("像素化尺寸", 1, 8),
              field_range("飞行图标Canvas层级", -128, 4096), field_range("飞行时间", 0.05, 2),
              field_range("飞行顶峰停留时间", 0, 1), field_range("飞行结束缩放", 0.2, 2))

namespace {
// The waiting times of items also pass in a pause.
constexpr TimeOptions 照常计时{.pause = PauseRule::RunsOn};
}

void WorldItemBase::ready() {
	_图形 = child<Node2D>("graphics");
	if (_图形) _贴图 = _图形->first<Sprite>();
	_吸取范围 = child<Area>("吸取范围");
	_物理 = child<BaseItemPhysicsNode>("基础物品物理节点");
	图形初始位置同步();
	set_fixed_enabled(false); // fixed() only runs while the item is being pulled to a hero

	auto 目录 = singleton<物品目录>(*this);
	// A resource set beforehand wins, then item_id, and last the node's own name is tried as an
	// id.
	if (!_item_resource && 目录 && !item_id.empty()) _item_resource = 目录->获取物品(item_id);
	if (!_item_resource && 目录) _item_resource = 目录->获取物品(name());
	刷新图标();
	// Each item has its own material, since frame() writes the item's own clock into it.
	if (_贴图) _贴图->material = _材质 = 描边材质(闪光启用);
	set_frame_enabled(_材质 && 闪光启用);
	// With an interval of 4 and a phase of 0.25 the clock starts at 1, so items with different
	// phases don't shine together.
	_闪光时钟 = 闪光间隔 * 闪光初始相位;

	if (_吸取范围)
		_吸取范围->body_entered.connect(*this, [this](Body& 身体) {
			if (可由其拾取(身体)) _try_collect();
		});
	// Without a physics node nothing would report the landing, so the item counts as landed right
	// after ready().
	if (_物理)
		_物理->已稳定.connect(*this, &WorldItemBase::已经稳定);
	else
		defer([this] { 已经稳定(); });
	稍后可拾取(拾取延迟);
	if (!启用延时吸附) return;
	// The pull needs both this delay and the landing. Both call 尝试吸附, and the later one starts it.
	auto 开始 = [this] {
		_吸附延时已结束 = true;
		尝试吸附();
	};
	after(*this, 主角色吸附延迟, 开始, 照常计时);
}

void WorldItemBase::设置初始速度(Vec2 速度) {
	// Looked up here, since `_物理` is only set once the item is in the tree.
	auto 物理 = child<BaseItemPhysicsNode>("基础物品物理节点");
	if (物理)
		物理->设置初始速度(速度);
	else
		velocity = 速度;
}

void WorldItemBase::提示(const std::string& 消息) {
	if (!消息.empty()) 提醒玩家(*this, 消息);
}

// --- Appearance

void WorldItemBase::设置物品资源(Res<物品定义> 物品) {
	_item_resource = std::move(物品);
	刷新图标();
}

void WorldItemBase::刷新图标() {
	// A picture from the scene is kept only if 优先保留场景贴图 is set and there is one.
	if (!_贴图 || !_item_resource || (优先保留场景贴图 && _贴图->picture)) return;
	if (auto& 图 = _item_resource->main_sprite) _贴图->picture = 图;
}

Res<Material> WorldItemBase::描边材质(bool 闪光) const {
	auto 材质 = make_resource<Material>(tree()->resources().load<Shader>("着色/物品描边"));
	auto& 值 = 材质.edit();
	值.set("thickness", 描边厚度);
	值.set("ring_count", ring_count);
	值.set("outline_color", _item_resource ? _item_resource->获取稀有度描边颜色() : 描边颜色);
	值.set("border_clipping_fix", 1);
	值.set("shine_enabled", 闪光);
	值.set("shine_color", 闪光颜色);
	值.set("shine_interval", 闪光间隔);
	值.set("shine_width_pixels", 闪光像素宽度);
	值.set("shine_brightness", 闪光亮度);
	值.set("sparkle_strength", 闪烁强度);
	值.set("pixel_scale", 像素化尺寸);
	return 材质;
}

void WorldItemBase::frame(double delta) {
	_闪光时钟 += delta;
	_材质.edit().set("shine_local_time", _闪光时钟);
}

void WorldItemBase::图形初始位置同步() {
	if (_图形) _图形初始位置 = _图形->position();
}

// Each item pauses for a different time at its lowest point, so that the items don't bob in step.
void WorldItemBase::开始浮动() {
	if (_正在拾取 || !_图形) return;
	_stop_float_loop();
	if (浮动幅度 <= 0) return;
	double 高度 = _图形初始位置.y;
	_浮动 = tween(*this);
	_浮动.ease(Ease::SineInOut).wait(tree()->random().real(0, 浮动半周期)).then();
	// With the graphics at y = -10 and an amplitude of 4, they swing between -14 and -6.
	_浮动.to(*_图形, "position.y", 高度 - 浮动幅度, 浮动半周期).then();
	_浮动.to(*_图形, "position.y", 高度 + 浮动幅度, 浮动半周期).loop();
}

void WorldItemBase::_stop_float_loop() {
	_浮动.stop();
	// Otherwise the picture would stay at the height where the tween was stopped.
	if (_图形) _图形->set_position(_图形初始位置);
}

// --- Who may take it, and when

void WorldItemBase::稍后可拾取(double 秒) {
	_可拾取 = false;
	auto 开放 = [this] {
		// The item may have been taken, or begun to vanish, during the wait.
		if (_正在拾取 || _等待满包消失) return;
		_可拾取 = true;
		if (!_吸取范围) return;
		auto 身体 = _吸取范围->bodies();
		// A hero who already stands in the area doesn't enter it again, so those inside are
		// checked here.
		if (std::ranges::any_of(身体, [this](auto& 谁) { return 谁.alive() && 可由其拾取(*谁); })) _try_collect();
	};
	after(*this, 秒, 开放, 照常计时);
}

bool WorldItemBase::可由其拾取(const Node& 节点) const {
	return _可拾取 && !_正在拾取 && !_等待满包消失 && _item_resource &&
	       (主角色组名.empty() || 节点.in_group(主角色组名));
}

void WorldItemBase::已经稳定() {
	_已经落地稳定 = true;
	播放音效(*this, "SFX_REWARD_ITEM_LAND", world_position(), -2, 0, 80);
	开始浮动();
	尝试吸附();
}

void WorldItemBase::尝试吸附() {
	if (!_吸附延时已结束 || !_已经落地稳定 || _正在吸附 || _正在拾取 || _等待满包消失) return;
	_正在吸附 = true;
	播放音效(*this, "SFX_REWARD_MAGNET", world_position(), -2, 0, 15);
	_stop_float_loop();
	// From now on fixed() moves the item, and physics must not move it as well.
	if (_物理) _物理->暂停物理();
	velocity = {};
	if (吸附时忽略场景碰撞) set_mask(0);
	set_fixed_enabled(true);
}

void WorldItemBase::fixed(double delta) {
	// A hero who is gone or has left the group is replaced by the present leader; with no leader
	// the item stands still and looks again in the next step.
	if (!_吸附目标.alive() || !_吸附目标->in_group(主角色组名)) {
		_吸附目标 = 领队(*tree(), 主角色组名);
		if (!_吸附目标) return void(velocity = {});
	}
	bool 到达 = 吸向(*this, *_吸附目标, {吸附加速度, 吸附最大速度, 吸附收集距离}, delta);
	// An item that arrives during a pickup delay stays in the pull and is collected once the delay
	// is over.
	if (到达 && _可拾取) _try_collect();
}

void WorldItemBase::停止活动() {
	_正在吸附 = false;
	if (_物理) _物理->暂停物理();
	velocity = {};
	set_fixed_enabled(false);
	set_frame_enabled(false);
	_stop_float_loop();
}

void WorldItemBase::_disable_world_collisions() {
	each([](Node& 节点) {
		if (auto 形状 = dynamic_cast<Shape*>(&节点)) 形状->set_enabled(false);
	});
	if (_吸取范围) _吸取范围->set_watches(false);
}

// --- The item's way into the backpack

void WorldItemBase::_try_collect() {
	场景物品接收者* 接收者 = nullptr;
	tree()->each_in_group(背包::组名, [&](Node& 节点) {
		// Takes the first backpack that isn't about to be freed.
		if (!接收者 && !节点.freeing()) 接收者 = dynamic_cast<场景物品接收者*>(&节点);
	});
	auto 预留 = 接收者 ? 接收者->请求接收场景物品(_item_resource, *this)
	                   : 失败<场景物品预留>("inventory_not_found", "找不到背包");
	if (预留) return 飞向背包(*接收者, 预留);
	提示(预留.message);
	// A full backpack makes the item vanish after a while; after another failure it can be tried
	// again.
	if (预留.reason == "inventory_full")
		等待消失();
	else
		稍后可拾取(拾取失败重试延迟);
}

void WorldItemBase::等待消失() {
	_等待满包消失 = true;
	_可拾取 = false;
	停止活动();
	if (_吸取范围) _吸取范围->set_watches(false);
	after(
	    *this, 背包满后消失延迟, [this] { free_later(); }, 照常计时);
}

void WorldItemBase::飞向背包(场景物品接收者& 接收者, const 场景物品预留& 预留) {
	停止活动();
	_正在拾取 = true;
	_可拾取 = false;
	_disable_world_collisions();
	_接收者 = 接收者;
	_预留标识 = 预留.reservation_id;
	auto 飞行图标 = 预留.target_control.alive() ? 创建飞行图标() : nullptr;
	if (飞行图标) {
		// The item is hidden, not freed, because it still runs the flight and holds the
		// reservation.
		set_visible(false);
		start(飞行(*飞行图标, 预留.target_control->screen_rect().center()));
		return;
	}
	// Without a flight the reservation is settled at once: completed if the target control exists,
	// else cancelled.
	放下(预留.target_control.alive());
	free_later();
}

PictureBox* WorldItemBase::创建飞行图标() {
	auto 图片 = _贴图 ? _贴图->picture : nullptr;
	if (!图片 && _item_resource) 图片 = _item_resource->main_sprite;
	if (!图片) return nullptr;
	// The layer hangs under the root, so hiding the item doesn't hide the icon. 放下 has to free it.
	auto& 层 = tree()->root().make_child<Layer>("场景物品飞行层");
	层.layer = 飞行图标Canvas层级;
	层.join_group(飞行层组名);
	_飞行层 = 层;
	auto& 飞行图标 = 层.make_child<PictureBox>("图标");
	飞行图标.set_picture(图片);
	飞行图标.mode = PictureMode::Fit;
	// No shine here, since frame() only drives the clock of _材质.
	飞行图标.material = 描边材质(false);
	Vec2 尺寸 = 飞行图标尺寸(*图片);
	飞行图标.set_rect({to_screen({}) - 尺寸 * 0.5, 尺寸});
	return &飞行图标;
}

// The icon is as large as the item was in the world, but never so small that it gets lost.
Vec2 WorldItemBase::飞行图标尺寸(const Picture& 图片) const {
	Vec2 最小 = 飞行图标大小.x > 0 && 飞行图标大小.y > 0 ? 飞行图标大小 : 图片.size();
	if (!飞行图标继承局内显示大小 || !_贴图) return 最小;
	Rect 框 = _贴图->rect();
	Vec2 角 = _贴图->to_screen(框.position);
	// Measured between corners on the screen, so that scale and rotation are included.
	double 宽 = 角.distance_to(_贴图->to_screen({框.end().x, 框.position.y}));
	double 高 = 角.distance_to(_贴图->to_screen({框.position.x, 框.end().y}));
	return larger(最小, {宽, 高});
}

Task<> WorldItemBase::飞行(Ref<PictureBox> 飞行图标, Vec2 终点) {
	// Positions mean the top left corner, while the path is planned for the icon's centre.
	Vec2 半 = 飞行图标->size() * 0.5, 起点 = 飞行图标->position() + 半;
	// From y = 400 to y = 100 with a lift of 80, the peak is at y = 20, halfway across.
	Vec2 顶峰{(起点.x + 终点.x) / 2, std::min(起点.y, 终点.y) - 飞行抬升高度};
	Tween 路程 = tween(*this), 变化 = tween(*this);
	// The two legs take 45% and 55% of 飞行时间, and the pause at the peak comes on top, so the
	// scaling ends before the flight does.
	路程.to(*飞行图标, "position", 顶峰 - 半, 飞行时间 * 0.45).ease(Ease::QuadOut).then();
	路程.wait(飞行顶峰停留时间).then();
	路程.to(*飞行图标, "position", 终点 - 半, 飞行时间 * 0.55).ease(Ease::QuintIn);
	变化.to(*飞行图标, "scale", Vec2{飞行结束缩放, 飞行结束缩放}, 飞行时间).ease(Ease::QuintOut);
	变化.to(*飞行图标, "tint.a", 0.75, 飞行时间).ease(Ease::SineOut);

	bool 送达 = true;
	while (路程.running() && 送达) {
		if (!co_await next_frame()) co_return;
		// The flight fails if the icon disappears or no hero is left; an icon that still exists
		// then fades out.
		送达 = 飞行图标.alive() && !主角色全灭();
	}
	if (!送达 && 飞行图标) {
		路程.stop();
		变化.stop();
		auto 淡出 = tween(*this);
		淡出.to(*飞行图标, "tint.a", 0, 0.5).ease(Ease::SineOut);
		if (!co_await wait_for(淡出)) co_return;
	}
	放下(送达);
	free_later();
}

void WorldItemBase::放下(bool 送达) {
	if (auto 层 = _飞行层.alive()) 层->free_later();
	// Emptying _接收者 first ensures that a reservation is settled only once.
	auto 接收者 = std::exchange(_接收者, nullptr);
	if (!接收者.alive()) return;
	if (送达)
		接收者->完成接收场景物品(_预留标识);
	else
		接收者->取消接收场景物品(_预留标识);
}

// An item that leaves the tree midway gives its reservation back; after a settled one this does
// nothing.
void WorldItemBase::exit() { 放下(false); }

bool WorldItemBase::主角色全灭() const {
	// With no group name set, the heroes never count as fallen.
	return !主角色组名.empty() && !在场英雄<Node2D>(*tree(), 主角色组名).第一个();
}
