/*
 * Finds targets for a ranged weapon, times its shots and computes what each projectile needs for
 * its launch. An attack picks a target and starts a clip; fixed() watches the clip and calls
 * _fire_projectile once, which aims again, takes a projectile from the pool, adds it beside the
 * holder and gives it its settings. _当前目标 carries the target from the start of the attack to the
 * launch, and is cleared when the clip ends or the attack is stopped. Candidates pass through
 * _build_target_payload, which rejects the holder and turns a node into a hurt box, an owner and a
 * point to aim at.
 */
#include "code/武器/基础远程武器节点.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/分组.h"
#include "code/战斗/攻击键.h"
#include "code/武器/投射物池.h"
#include "code/武器/武器.h"
#include "code/物品/main_weapon_resource.h"
#include "engine/physics/ray.h"
#include "engine/system/clock.h"
#include "engine/time/animation_player.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(基础远程武器节点, field_range("投射物缩放倍率", 0.1, 20), field_range("默认射击延迟", 0, 10),
              field_range("近距离平射距离", 0, 400), field_range("箭矢期望水平速度", 1, 3000),
              field_range("箭矢最短飞行时间", 0.01, 5), field_range("箭矢最长飞行时间", 0.01, 5),
              field_range("箭矢近距平直距离", 0, 400), field_range("箭矢最大抛高", 0, 400),
              field_range("箭矢抛高距离比例", 0, 1), field_range("箭矢落地停留时间", 0, 10),
              field_range("箭矢淡出时间", 0, 5), field_range("箭矢兜底地面Y", -5000, 5000))

namespace {
constexpr double RELEASE_RATIO = 0.5; // share of the clip after which the projectile is launched
constexpr double 弓箭拉弦延迟 = 0.4;  // s from the end of the release sound to the sound of drawing the string again
// An arrow shot straight has a flight gravity of 0; without this minimum it would get no gravity
// for its fall either.
constexpr double 最小坠落重力 = 1200;

// Returns the first enabled shape. If all shapes are disabled, as they are right after a hit, returns a disabled one.
// Returns null if there are no shapes.
const Shape* 身体形状(const HurtBox& 受击区域) {
	auto 全部 = 受击区域.shapes();
	auto 打开的 = std::ranges::find_if(全部, [](const Shape* 一个) { return 一个->enabled(); });
	return 打开的 != 全部.end() ? *打开的 : 全部.empty() ? nullptr : 全部.front();
}

// A random point between the middle and the chest. Points near the edges would be missed too easily if the target
// moves.
Vec2 上身随机点(const Shape& 形状, Random& 随机) {
	double 宽 = 0, 高 = 0;
	switch (形状.kind()) {
	case ShapeKind::Rectangle: 宽 = 0.35 * 形状.size().x / 2, 高 = 0.35 * 形状.size().y / 2; break;
	case ShapeKind::Circle: 宽 = 高 = 0.35 * 形状.radius(); break;
	case ShapeKind::Capsule: 宽 = 0.35 * 形状.radius(), 高 = 0.25 * std::max(形状.radius(), 形状.height() / 2); break;
	case ShapeKind::Polygon: break;
	}
	// y grows downwards, so the point is never below the middle. A rectangle of 40 x 80 gives x
	// from -7 to 7 and y from -14 to 0; a polygon gives its origin.
	return {随机.real(-宽, 宽), 随机.real(-高, 0)};
}

bool 是远程敌人(const 目标数据& 目标) {
	auto 角色 = dynamic_cast<const 战斗者*>(目标.位置节点.get());
	return 角色 && 角色->in_group(分组::敌人) && 角色->移动节点 && 角色->移动节点->自动职业类型 != AutoRole::WARRIOR;
}
}

void 基础远程武器节点::ready() {
	武器摆位::ready();
	if (!_持有者) return;
	_随机.seed(tree()->random().bits());
	auto 英雄 = dynamic_cast<const 主角色*>(_持有者.get());
	_游侠 = 英雄 && 英雄->获取存档角色标识() == 角色标识::游侠;
	if (!发射点) 发射点 = dynamic_cast<Node2D*>(_武器->first("发射点"));
	// The holder comes first, so an area of his wins over one of the weapon. An area that was set
	// beforehand is kept.
	for (const Node* 位置 : std::initializer_list<const Node*>{_持有者.get(), _武器.get()})
		if (!远程攻击范围) 远程攻击范围 = 位置->child<Area>("远程攻击范围");
	if (远程攻击范围) {
		远程攻击范围->set_watches(true);
		if (!远程攻击范围->mask()) 远程攻击范围->set_mask(获取攻击遮罩());
	}
	if (动画播放器) 动画播放器->finished.connect(*this, &基础远程武器节点::攻击动画结束);
}

void 基础远程武器节点::fixed(double delta) {
	冷却计时(delta);
	if (!攻击者属性 || !攻击者属性->是否暂停攻击冷却计时())
		_射击延迟剩余时间 = std::max(_射击延迟剩余时间 - delta, 0.0);
	更新朝向();
	// Comparing with 0 is exact, because 冷却计时 stops the timer at 0.
	if (自动攻击启用 && _自动攻击冷却剩余时间 == 0 && 手动开始攻击()) _自动攻击冷却剩余时间 = 获取武器攻击频率();
	// _攻击动画 is set only when an attack starts, which requires a player. Checking it first
	// therefore guards the accesses to the player.
	bool 攻击中 = !_攻击动画.empty() && 动画播放器->playing() && 动画播放器->current() == _攻击动画;
	if (攻击中 && !_已发射 && 动画播放器->position() >= 动画播放器->length() * RELEASE_RATIO) _fire_projectile();
	更新位置(delta);
}

// --- Attacks

bool 基础远程武器节点::手动开始攻击() {
	if (!可以开始攻击() || _射击延迟剩余时间 > 0) return false;
	auto 目标 = _pick_attack_target();
	Id 动画名 = 目标 ? 选择攻击动画() : Id();
	if (动画名.empty()) return false;
	_已发射 = false;
	_当前目标 = 目标;
	_攻击编号 = tree()->clock().microseconds();
	_攻击动画 = 动画名;
	if (远程武器类别 == 远程武器类别枚举::法杖)
		播放音效(*this, "SFX_WEAPON_STAFF_CAST", _持有者->world_position(), 0, 0, 45);
	return 动画播放器->play(动画名);
}

void 基础远程武器节点::攻击动画结束(Id 动画名) {
	if (_攻击动画.empty() || 动画名 != _攻击动画) return;
	_攻击动画 = {};
	当前攻击重置();
}

void 基础远程武器节点::当前攻击重置() {
	_已发射 = false;
	_当前目标.reset();
}

void 基础远程武器节点::停止攻击并重置() {
	收势();
	_攻击动画 = {};
	当前攻击重置();
	_射击延迟剩余时间 = _自动攻击冷却剩余时间 = 0;
}

void 基础远程武器节点::_fire_projectile(bool 保留已设定瞄准点) {
	// Set before anything can fail, so that fixed() doesn't try again in every remaining step of
	// the clip.
	_已发射 = true;
	if (!_持有者 || !in_tree() || !_武器->投射物场景) return;
	if (!保留已设定瞄准点) {
		auto 目标 = 重新瞄准();
		if (!目标) 目标 = _pick_attack_target();
		// If no target is found, a ranger doesn't shoot. Other shooters keep their old target and shoot at the place
		// where it was.
		if (目标 || _游侠) _当前目标 = 目标;
	}
	if (!_当前目标) return;
	// A copy, so that the launch keeps its target even if code called from here resets _当前目标.
	目标数据 目标 = *_当前目标;

	auto 实例 = 投射物池::取出(*this, _武器->投射物场景);
	if (!dynamic_cast<Node2D*>(实例.get())) return;
	auto& 节点 = static_cast<Node2D&>(_持有者->parent()->add(std::move(实例)));
	Vec2 起点 = 获取技能箭发射位置();
	节点.set_scale({投射物缩放倍率, 投射物缩放倍率});
	节点.set_world_position(起点);
	// A reused projectile would otherwise be drawn gliding from its former place to the bow.
	节点.reset_interpolation();
	if (远程武器类别 == 远程武器类别枚举::弓) start(放弦后拉弦(起点));
	if (auto 投射 = dynamic_cast<投射物*>(&节点)) 投射->初始化投射物(发射配置(目标));
	_射击延迟剩余时间 = std::max(_武器->射击延迟.value_or(默认射击延迟), 0.0);
	投射物已发射(目标);
}

Task<> 基础远程武器节点::放弦后拉弦(Vec2 位置) {
	auto 声音 = singleton<SoundManager>(*this);
	if (!声音) co_return;
	// Without a release sound there is nothing to wait for, and only the fixed delay remains.
	if (auto 放弦 = 声音->play_sfx_at("SFX_WEAPON_BOW_RELEASE", 位置, 0, 0, 35))
		(void)co_await wait_for(放弦->finished);
	if (!co_await wait_seconds(弓箭拉弦延迟)) co_return;
	播放音效(*this, "SFX_WEAPON_BOW_DRAW", 位置, 0, 0, 45);
}

// --- The data for a launch

投射物配置 基础远程武器节点::发射配置(const 目标数据& 目标) {
	Vec2 起点 = 获取技能箭发射位置();
	投射物配置 配置{
	    .发射者 = _持有者.get(),
	    .目标节点 = 目标.位置节点,
	    .目标受击区域 = 目标.受击区域,
	    .攻击数据 = 攻击数据(),
	    .攻击遮罩 = 远程攻击范围 && 远程攻击范围->mask() ? 远程攻击范围->mask() : 获取攻击遮罩(),
	    .瞄准偏移 = _武器->瞄准偏移,
	    .锁定目标位置 = true,
	    .起点 = 起点,
	    .目标位置 = 目标.位置,
	    .远程职业类型 = 远程职业类型,
	    .武器尾迹场景 = _武器->箭矢尾迹场景,
	    .额外飞行速度 = _武器->额外飞行速度,
	};
	// Mages get only the common settings. Archers with a bow get a complete path, and archers with
	// another weapon only the choice between flat and curved.
	if (远程职业类型 != 远程职业类型枚举::射手) return 配置;
	if (远程武器类别 == 远程武器类别枚举::弓) {
		添加箭矢弹道(配置);
		return 配置;
	}
	配置.平射 = 是否平射(起点, 目标.位置);
	配置.额外抛物线高度 = _武器->额外抛物线高度;
	return 配置;
}

void 基础远程武器节点::添加箭矢弹道(投射物配置& 配置) const {
	Vec2 路 = *配置.目标位置 - *配置.起点;
	double 水平 = std::abs(路.x);
	// The longest time is raised to the shortest if needed, since clamp requires ordered limits.
	double 最短 = std::max(箭矢最短飞行时间, 0.01), 最长 = std::max(箭矢最长飞行时间, 最短);
	// For a target almost straight above or below, the horizontal distance would give a time near
	// 0, so the whole length counts.
	double 时间 = (水平 > 1 ? 水平 : 路.length()) / std::max(箭矢期望水平速度, 1.0);
	时间 = std::clamp(时间, 最短, 最长);
	// The height of the arc's top above the middle of the straight way, in px.
	double 抛高 = std::clamp((水平 - 箭矢近距平直距离) * 箭矢抛高距离比例, 0.0, 箭矢最大抛高);
	// Over a time t, gravity g lifts an arc g * t² / 8 above the straight way, and a starting
	// speed of g * t / 2 upwards brings it back at t. With the defaults, a target 260 px away at
	// the same height gives t = 0.5, a height of 188 * 0.16 = 30.08, g = 962.56 and a starting
	// speed of (520, -240.64).
	double 重力 = 8 * 抛高 / (时间 * 时间);
	配置.初始速度 = 路 / 时间 - Vec2{0, 重力 * 时间 / 2};
	配置.飞行重力 = 重力;
	配置.最大飞行时间 = 时间;
	配置.坠落重力 = std::max(重力, 最小坠落重力);
	配置.落地停留时间 = 箭矢落地停留时间;
	配置.淡出时间 = 箭矢淡出时间;
	配置.地面检测遮罩 = 箭矢地面检测遮罩;
	// An arrow that meets no ground lands at 箭矢兜底地面Y. In some scenes the road lies lower than that. So the arrow
	// lands at least 8 px below the shooter's feet.
	配置.兜底地面Y = std::max(箭矢兜底地面Y, _持有者->world_position().y + 8);
}

bool 基础远程武器节点::是否平射(Vec2 起点, Vec2 落点) {
	// Something shootable in the ray makes the shot flat at any distance. Otherwise only the
	// distance decides, and a limit of 0 switches that rule off.
	if (_build_target_payload(射线碰到())) return true;
	double 距离 = _武器->近距离平射距离.value_or(近距离平射距离);
	return 距离 > 0 && 起点.distance_to(落点) <= 距离;
}

Record 基础远程武器节点::攻击数据() const {
	Record 数据 = 武器攻击数据("远程", _攻击编号);
	数据.set(攻击键::来源系统, 攻击来源::普攻);
	数据.set(攻击键::远程职业类型, 远程职业类型);
	数据.merge(_持有者->获取当前普通攻击连击快照());
	return 数据;
}

// --- Targets

std::optional<目标数据> 基础远程武器节点::_pick_attack_target() {
	// The order is the priority: for a ranger the nearest ranged enemy, then the provider's
	// choice, then the nearest target in the area, and the ray last.
	if (!_持有者) return {};
	if (_游侠)
		if (auto 目标 = 最近目标(是远程敌人)) return 目标;
	if (_优先目标提供者)
		if (auto 目标 = _build_target_payload(_优先目标提供者->获取优先攻击目标())) return 目标;
	if (auto 目标 = 最近目标([](auto&) { return true; })) return 目标;
	return _build_target_payload(射线碰到());
}

template <class 条件> std::optional<目标数据> 基础远程武器节点::最近目标(条件 符合) {
	if (!远程攻击范围) return {};
	return 范围内最近目标(*远程攻击范围, 获取技能箭发射位置(), [&](Node2D* 对象) {
		auto 目标 = _build_target_payload(对象);
		if (目标 && !符合(*目标)) 目标.reset();
		return 目标;
	});
}

Collider* 基础远程武器节点::射线碰到() {
	if (!敌人检测射线) return nullptr;
	// Queries again now, so that the answer fits the present positions.
	敌人检测射线->refresh();
	return 敌人检测射线->met();
}

std::optional<目标数据> 基础远程武器节点::_build_target_payload(Node2D* 对象) {
	if (!对象 || !_持有者 || 对象 == _武器.get() || 对象 == _持有者.get()) return {};
	HurtBox* 受击区域 = 查找受击框(*对象);
	// A body may have its hurt box as a sibling, so the search is repeated from the parent. Using
	// the hurt box's parent as the position node lets both lead to the same fighter.
	if (!受击区域 && 对象->parent()) 受击区域 = 查找受击框(*对象->parent());
	auto 位置节点 = 受击区域 ? dynamic_cast<Node2D*>(受击区域->parent()) : nullptr;
	if (!位置节点) 位置节点 = 对象;
	if (位置节点 == _持有者.get() || !可射击(受击区域, 位置节点)) return {};
	return 瞄准(受击区域, 位置节点);
}

bool 基础远程武器节点::可射击(const HurtBox* 受击区域, const Node2D* 位置节点) const {
	// Only rangers check for life. For them a target without stats counts as not shootable, so
	// they ignore mere objects.
	if (!_游侠) return true;
	if (!位置节点 || 位置节点->freeing() || (受击区域 && 受击区域->freeing())) return false;
	const Stats* 属性 = 受击区域 ? 受击区域->属性节点.get() : nullptr;
	if (auto 角色 = dynamic_cast<const 战斗者*>(位置节点); 角色 && !属性) 属性 = 角色->属性节点.get();
	return 属性 && 属性->是否存活();
}

目标数据 基础远程武器节点::瞄准(HurtBox* 受击区域, Node2D* 位置节点) {
	const Shape* 形状 = 受击区域 ? 身体形状(*受击区域) : nullptr;
	// At least one of the two nodes must exist; both callers make sure of it.
	const Node2D* 中心 = 位置节点 ? 位置节点 : 受击区域;
	Vec2 位置 = 形状 ? 形状->to_world(上身随机点(*形状, _随机)) : 中心->world_position();
	return {受击区域, 位置节点, 位置 + _武器->瞄准偏移};
}

std::optional<目标数据> 基础远程武器节点::重新瞄准() {
	if (!_当前目标) return {};
	HurtBox* 受击区域 = _当前目标->受击区域.get();
	Node2D* 位置节点 = _当前目标->位置节点.get();
	// Both references can be empty by now, since the target may have been freed while the clip
	// played.
	if ((!受击区域 && !位置节点) || !可射击(受击区域, 位置节点)) return {};
	return 瞄准(受击区域, 位置节点);
}

// --- For the ranger's skills

bool 基础远程武器节点::是否持有弓() const { return _武器.alive() && 远程武器类别 == 远程武器类别枚举::弓; }

Record 基础远程武器节点::获取弓技能基础快照() const { return 是否持有弓() && _持有者 ? 攻击数据() : Record(); }

Vec2 基础远程武器节点::获取技能箭发射位置() const {
	if (发射点) return 发射点->world_position();
	return _武器 ? _武器->world_position() : Vec2();
}

std::optional<Vec2> 基础远程武器节点::获取技能箭瞄准位置(const HurtBox* 受击区域) {
	if (!受击区域) return {};
	const Shape* 形状 = 身体形状(*受击区域);
	// The exact middle of the shape, without the random offset of normal shots and without the
	// weapon's 瞄准偏移.
	return (形状 ? static_cast<const Node2D&>(*形状) : *受击区域).world_position();
}

Res<PackedScene> 基础远程武器节点::获取箭矢尾迹场景() const { return _武器 ? _武器->箭矢尾迹场景 : nullptr; }

Node2D* 基础远程武器节点::获取当前普攻目标() const {
	if (!_当前目标) return nullptr;
	HurtBox* 受击区域 = _当前目标->受击区域.get();
	Node2D* 位置节点 = _当前目标->位置节点.get();
	if (!可射击(受击区域, 位置节点)) return nullptr;
	auto 主人 = 受击区域 ? dynamic_cast<Node2D*>(受击区域->parent()) : nullptr;
	return 主人 ? 主人 : 位置节点;
}
