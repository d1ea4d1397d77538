#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/物品/装备特技.h"
#include "code/物品/计数特技.h"
#include "code/特效/敌人特效.h"
#include "code/特效/方块特效.h"
#include "engine/draw/particles.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
// A giant sword falls from behind the hero, strikes the ground and sends out a wave. The scene file shows all parts as
// they are when the sword stands in the ground, for a hero who looks to the right.
class HolyGreatSwordSlamVfx : public 方块特效 {
public:
	Signal<> 砸地命中; // the moment of the strike; counted in fixed steps, so that it is the same at every game speed

	struct 砸地 {
		double 朝向 = 1, 半径 = 76, 高度 = 124;
	};
	void setup_holy_greatsword_slam(const 砸地& 新的);

	void ready() override;
	void frame(double delta) override { 摆好(); }

private:
	double 下落时间 = 0.18, 冲击保持时间 = 0.42, 淡出时间 = 0.34;

	struct 部件 {
		Ref<Node2D> 节点;
		Vec2 位置, 比例; // as in the scene file
		float 不透明度 = 1;
	};
	struct 姿态 {
		Vec2 移动, 放大{1, 1};
		double 不透明度 = 1;
	};
	部件 寻找(std::string_view 路径) const;
	static void 摆(const 部件& 谁, const 姿态& 怎样);
	void 摆好();
	void 摆巨剑(double 下落, double 冲击);
	void 摆地光(double 下落, double 冲击);
	void 摆光焰(double 下落, double 冲击);

	部件 _巨剑, _暗部, _剑身, _剑芯, _护手暗部;
	部件 _外光, _内光, _左浪, _右浪;
	std::array<部件, 5> _光焰;
	砸地 _设置;

	FIELDS(HolyGreatSwordSlamVfx, 方块特效, 下落时间, 冲击保持时间, 淡出时间)
};
DEFINE_FIELDS(HolyGreatSwordSlamVfx, field_range("下落时间", 0.01, 2), field_range("冲击保持时间", 0.01, 2),
              field_range("淡出时间", 0.01, 2))

void HolyGreatSwordSlamVfx::ready() {
	_巨剑 = 寻找("巨剑Pivot"), _暗部 = 寻找("巨剑Pivot/暗部"), _剑身 = 寻找("巨剑Pivot/剑身");
	_剑芯 = 寻找("巨剑Pivot/剑芯"), _护手暗部 = 寻找("巨剑Pivot/护手暗部");
	_外光 = 寻找("地面光容器/地面光外"), _内光 = 寻找("地面光容器/地面光内");
	_左浪 = 寻找("地面光容器/地面冲击左"), _右浪 = 寻找("地面光容器/地面冲击右");
	for (std::size_t i = 0; i < _光焰.size(); i++) _光焰[i] = 寻找("光焰容器/光焰" + std::to_string(i + 1));
	tint.a = 0; // invisible until `setup_holy_greatsword_slam`
	set_frame_enabled(false);
}

HolyGreatSwordSlamVfx::部件 HolyGreatSwordSlamVfx::寻找(std::string_view 路径) const {
	auto 节点 = find<Node2D>(路径);
	return 节点 ? 部件{节点, 节点->position(), 节点->scale(), 节点->tint.a} : 部件{};
}

void HolyGreatSwordSlamVfx::setup_holy_greatsword_slam(const 砸地& 新的) {
	_设置 = 新的;
	面向(新的.朝向);
	set_frame_enabled(true);
	摆好();
	auto& 落地 = make_child<Timer>("落地计时器");
	落地.once = 落地.fixed_time = true;
	落地.timeout.connect(*this, [this] { 砸地命中(); });
	落地.start(下落时间);
	定时离场(下落时间 + 冲击保持时间 + 淡出时间);
}

void HolyGreatSwordSlamVfx::摆(const 部件& 谁, const 姿态& 怎样) {
	if (!谁.节点) return;
	谁.节点->set_position(谁.位置 + 怎样.移动);
	谁.节点->set_scale(谁.比例 * 怎样.放大);
	谁.节点->tint.a = std::clamp(谁.不透明度 * float(怎样.不透明度), 0.0f, 1.0f);
}

void HolyGreatSwordSlamVfx::摆好() {
	constexpr double 显现时间 = 0.04;
	const double 现在 = 年龄();
	const double 下落 = 时段{0, 下落时间, Ease::QuadIn}.进度(现在);
	const double 冲击 = 时段{下落时间, 冲击保持时间, Ease::ExpoOut}.进度(现在);
	const double 淡出 = 时段{下落时间 + 冲击保持时间, 淡出时间, Ease::QuadIn}.进度(现在);
	tint.a = float(时段{0, 显现时间}.进度(现在) * (1 - 淡出));
	摆巨剑(下落, 冲击);
	摆地光(下落, 冲击);
	摆光焰(下落, 冲击);
}

// Moves the sword: it falls from behind the wearer, and trembles when it stands in the ground.
void HolyGreatSwordSlamVfx::摆巨剑(double 下落, double 冲击) {
	constexpr double 身后 = 46;
	const double 颤动 = 2 * (1 - 冲击);
	摆(_巨剑, {.移动 = Vec2{-身后, -_设置.高度} * (1 - 下落)});
	摆(_暗部, {.移动 = {-1.5, 颤动}});
	摆(_剑身, {.移动 = {0, 颤动 / 2}});
	摆(_剑芯, {.移动 = {0, 颤动 / 4}});
	摆(_护手暗部, {.移动 = {-1, 0}});
}

// Draws the light on the ground, which begins while the sword is still falling.
void HolyGreatSwordSlamVfx::摆地光(double 下落, double 冲击) {
	constexpr double 场景半径 = 76, 浪移动 = 8;
	const double 宽 = _设置.半径 / 场景半径;
	const double 光 = 0.25 + 0.75 * std::max(冲击, 0.55 * 下落);
	摆(_外光, {.放大 = {宽 * (0.55 + 0.75 * 冲击), 0.7 + 0.35 * 冲击}, .不透明度 = 0.55 * 光});
	摆(_内光, {.放大 = {宽 * (0.42 + 0.42 * 冲击), 0.6 + 0.25 * 冲击}, .不透明度 = 0.72 * 光});
	for (auto& [浪, 方向] : {std::pair(&_左浪, -1), std::pair(&_右浪, 1)})
		摆(*浪, {.移动 = {方向 * 浪移动 * 冲击, -2 * 冲击},
		         .放大 = {宽 * (0.3 + 1.1 * 冲击), 1},
		         .不透明度 = 0.85 * (1 - 冲击)});
}

// Draws the flames along the blade, alternately left and right. Higher flames are further away from the blade.
void HolyGreatSwordSlamVfx::摆光焰(double 下落, double 冲击) {
	const double 火力 = std::clamp(0.25 + 0.6 * 下落 + 0.35 * (1 - 冲击), 0.0, 1.0);
	for (std::size_t i = 0; i < _光焰.size(); i++) {
		const double 边 = i % 2 ? 1 : -1, 层 = double(i);
		摆(_光焰[i], {.移动 = {边 * (6 + 2.5 * 层) * (0.4 + 0.6 * 火力), -(10 + 10 * 层) * (0.45 + 0.55 * 火力)},
		              .放大 = Vec2{1, 1} * (0.8 + 火力 * (0.45 + 0.06 * 层)),
		              .不透明度 = (0.25 + 0.6 * 火力) * (1 - 0.4 * 冲击)});
		if (auto 火 = dynamic_cast<Particles*>(_光焰[i].节点.get())) 火->set_emitting(冲击 < 0.92);
	}
}

// Drops a giant sword in front of the wearer. The sword pushes enemies away from where it lands.
class HolyGreatSwordEffect : public 计数特技 {
	double 大招基础伤害 = 48, 大招击退值 = 420;
	double 打击半径 = 76;  // in px of the world; the wearer's scale doesn't change it
	Vec2 落点偏移{64, -4}; // in the wearer's coordinates, like 大剑视觉高度
	double 大剑视觉高度 = 124;
	Res<PackedScene> 砸地特效场景;

	void 施展(const 一次& 特技) override;
	void 砸中(const 一次& 特技, Vec2 落点);

	FIELDS(HolyGreatSwordEffect, 计数特技, 大招基础伤害, 大招击退值, 打击半径, 落点偏移, 大剑视觉高度, 砸地特效场景)
};
DEFINE_FIELDS(HolyGreatSwordEffect, field_range("大招基础伤害", 0, 999999), field_range("大招击退值", 0, 3000),
              field_range("打击半径", 8, 600))

void HolyGreatSwordEffect::施展(const 一次& 特技) {
	const Vec2 落点 = 特技.身前(落点偏移);
	auto 特效 = 放出特效<HolyGreatSwordSlamVfx>(砸地特效场景, 特效世界(*特技.持有者), 落点, 特技.持有者大小());
	if (!特效) return 砸中(特技, 落点);
	特效->砸地命中.connect(*this, &HolyGreatSwordEffect::砸中, 特技, 落点);
	特效->setup_holy_greatsword_slam({.朝向 = 特技.朝向, .半径 = 打击半径, .高度 = 大剑视觉高度});
}

void HolyGreatSwordEffect::砸中(const 一次& 特技, Vec2 落点) {
	if (!特技.持有者) return;
	Node2D& 持有者 = *特技.持有者;
	播放音效(持有者, "SFX_WEAPON_HOLY_SLAM", 落点, 0, 0.03, 100);
	for (auto& 受击框 : 范围内(特技, Outline::circle(打击半径), {{1, 0}, {0, 1}, 落点})) {
		if (!受击框.alive()) continue;
		const double 距离 = 受击框->world_position().x - 落点.x;
		击中(*受击框, 装备特技攻击(持有者, 大招基础伤害, 大招击退值, std::abs(距离) > 0.001 ? 距离 : 特技.朝向));
	}
}
}
