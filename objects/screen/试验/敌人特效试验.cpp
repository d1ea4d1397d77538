#include "objects/screen/试验/敌人特效试验.h"
#include "code/战斗/战斗者.h"
#include "code/特效/喷火粒子库.h"
#include "code/特效/敌人特效.h"
#include "engine/data/resources.h"
#include "engine/draw/sprite.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/label.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(敌人特效试验::一项)
DEFINE_FIELDS(敌人特效试验)

namespace {
constexpr double 图片比例 = 1.5; // scale at which a fighter's pictures are shown in the world
constexpr double 中央 = 270, 地面 = 444;
constexpr double 撞击时间 = 0.22, 突击时间 = 0.1, 冲刺距离 = 180;
}

void 敌人特效试验::enter() { 补上单例<喷火粒子库>(*this, "喷火粒子库"); }

void 敌人特效试验::ready() {
	_身 = 敌人->图形节点->make_child<Sprite>("身");
	start(轮流播放());
}

Task<> 敌人特效试验::轮流播放() {
	for (std::size_t i = 0;; i++) {
		const 一项& 项 = 特效列表[i / 2 % 特效列表.size()];
		const double 朝向 = i % 2 ? -1 : 1;
		就位(项, 朝向);
		const Vec2 位置{项.位置.x * 朝向, 项.位置.y};
		auto 特效 = 项.跟随 ? 附上特效(项.特效, 敌人.get(), 项.位置)
		                    : 放出特效(项.特效, 敌人->parent(), 敌人->world_position() + 位置);
		if (特效) 播放(*特效, 项, 朝向);
		if (!co_await wait_seconds(项.时长)) co_return;
	}
}

void 敌人特效试验::就位(const 一项& 项, double 朝向) {
	if (名称) 名称->set_text(项.名称);
	敌人->set_position({中央 - 朝向 * 项.距离 / 2, 地面});
	敌人->reset_interpolation();
	敌人->图形节点->set_scale({朝向, 1});
	_身->picture = tree()->resources().load<Picture>(项.图片);
	敌人->set_scale(Vec2{1, 1} * 项.比例);
	_身->set_scale(Vec2{1, 1} * (图片比例 / 项.比例));
	_身->set_position({0, -_身->shown_size().y * _身->scale().y / 2});
	对手->set_position({中央 + 朝向 * 项.距离 / 2, 地面});
	对手->reset_interpolation();
	对手->图形节点->set_scale({-朝向, 1});
}

void 敌人特效试验::播放(Node2D& 特效, const 一项& 项, double 朝向) {
	const Vec2 方向{朝向, 0};
	auto 稍后 = [&](double 秒, auto 做) { tween(特效).wait(秒).then().call(做); };
	if (auto 火 = dynamic_cast<喷火特效*>(&特效))
		火->setup_dragon_fire({.方向 = 方向, .长度 = 项.火焰.x, .半高 = 项.火焰.y});
	if (auto 尾迹 = dynamic_cast<撞击尾迹特效*>(&特效)) {
		冲过去(朝向, 撞击时间);
		尾迹->setup_dragon_charge_follow_trail({.目标 = 敌人.get(), .方向 = 方向, .持续时间 = 撞击时间});
	}
	if (auto 烟雾 = dynamic_cast<撕咬烟雾特效*>(&特效)) 烟雾->setup_dragon_attack_smoke(方向);
	if (auto 暗影 = dynamic_cast<暗影突击特效*>(&特效)) {
		冲过去(朝向, 突击时间);
		暗影->开始暗影突击(*敌人, 突击时间, 朝向);
	}
	if (auto 狂暴 = dynamic_cast<狂暴特效*>(&特效)) {
		狂暴->开始狂暴();
		稍后(项.时长 - 0.4, [狂暴] { 狂暴->停止狂暴(); });
	}
	if (auto 血怒 = dynamic_cast<血怒特效*>(&特效)) {
		血怒->开始血怒();
		稍后(项.时长 - 0.4, [血怒] { 血怒->停止血怒(); });
	}
	if (auto 圣域 = dynamic_cast<圣域特效*>(&特效)) {
		圣域->开始圣域();
		圣域->播放治疗脉冲();
		稍后(项.时长 / 2, [圣域] { 圣域->播放治疗脉冲(); });
		稍后(项.时长 - 0.6, [圣域] { 圣域->结束圣域(); });
	}
	if (auto 十字 = dynamic_cast<十字治疗特效*>(&特效)) 十字->播放十字粒子();
}

void 敌人特效试验::冲过去(double 朝向, double 时长) {
	tween(*敌人).to("position", 敌人->position() + Vec2{朝向 * 冲刺距离, 0}, 时长).ease(Ease::QuadOut);
}
