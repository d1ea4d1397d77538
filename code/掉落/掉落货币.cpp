#include "code/掉落/掉落货币.h"
#include "code/audio/sound_manager.h"
#include "code/掉落/吸附.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "engine/physics/physics.h"
#include "engine/system/random.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(掉落货币, field_range("重力", 0, 4000), field_range("最大下落速度", 0, 4000),
              field_range("地面滑行减速", 0, 2000), field_range("空中水平阻力", 0, 2000),
              field_range("地面反弹系数", 0, 1), field_range("墙面反弹系数", 0, 1), field_range("顶部反弹系数", 0, 1),
              field_range("最小反弹速度", 0, 1000), field_range("静止速度阈值", 0, 1000),
              field_range("人物碰撞滑动速度", 0, 2000), field_range("人物碰撞弹起速度", 0, 1000),
              field_range("人物碰撞反推冷却时间", 0, 1), field_range("主角色吸附延迟", 0, 5),
              field_range("吸附加速度", 0, 4000), field_range("吸附最大速度", 0, 4000),
              field_range("吸附收集距离", 0, 200), field_range("拾取价值", 1, 999),
              field_range("超时自动拾取时间", 0, 60), field_range("超时淡出时间", 0, 3))
DEFINE_FIELDS(掉落金币)
DEFINE_FIELDS(掉落渡鸦铜币)

void 掉落货币::ready() {
	if (!角色检测范围) 角色检测范围 = child<Area>("角色检测范围");
	if (!本体碰撞体 && !shapes().empty()) 本体碰撞体 = shapes().front();
	set_layer(0);
	if (mask() == 0) set_mask(layers::World);
	_默认碰撞遮罩 = mask();
	_吸附保护剩余 = 主角色吸附延迟;
}

void 掉落货币::准备复用() {
	拾取价值 = 1;
	velocity = {};
	_已被拾取 = false;
	if (_正在吸附) 停止吸附();
	_存在时间 = _人物碰撞冷却剩余 = 0;
	_吸附保护剩余 = 主角色吸附延迟;
	set_fixed_enabled(true);
	if (本体碰撞体) 本体碰撞体->set_enabled(true);
	if (角色检测范围) 角色检测范围->set_watches(true);
	tint.a = 1;
	set_visible(true);
}

void 掉落货币::fixed(double delta) {
	if (_已被拾取) return;
	_存在时间 += delta;
	if (超时自动拾取时间 > 0 && _存在时间 >= 超时自动拾取时间) return 拾取(true);
	_人物碰撞冷却剩余 = std::max(_人物碰撞冷却剩余 - delta, 0.0);
	_吸附保护剩余 = std::max(_吸附保护剩余 - delta, 0.0);
	if (_正在吸附) return 飞向目标(delta);

	落下(delta);
	if (_吸附保护剩余 <= 0 && on_floor()) 尝试吸附();
	if (_人物碰撞冷却剩余 <= 0) 被敌人推开();
	if (!on_floor()) return;
	if (std::abs(velocity.x) < 静止速度阈值) velocity.x = 0;
	if (std::abs(velocity.y) < 静止速度阈值) velocity.y = 0;
}

void 掉落货币::落下(double delta) {
	velocity.y = std::min(velocity.y + 重力 * delta, 最大下落速度);
	velocity.x = move_toward(velocity.x, 0, (on_floor() ? 地面滑行减速 : 空中水平阻力) * delta);
	Vec2 碰撞前速度 = velocity;
	slide();
	反弹(碰撞前速度);
}

void 掉落货币::反弹(Vec2 碰撞前速度) {
	auto [横, 纵] = 碰撞前速度;
	for (auto& 接触 : contacts()) {
		if (接触.normal.y < -floor_normal)
			velocity.y = 纵 > 最小反弹速度 ? -纵 * 地面反弹系数 : 0;
		else if (接触.normal.y > floor_normal)
			velocity.y = 纵 < -最小反弹速度 ? -纵 * 顶部反弹系数 : velocity.y;
		else if (std::abs(接触.normal.x) > floor_normal && std::abs(横) > 最小反弹速度)
			velocity.x = -横 * 墙面反弹系数;
	}
}

void 掉落货币::尝试吸附() {
	if (!角色检测范围) return;
	for (auto& 身体 : 角色检测范围->bodies()) {
		if (!身体.alive() || !是主角色(*身体)) continue;
		_正在吸附 = true;
		_吸附目标 = *身体;
		if (吸附时忽略场景碰撞) set_mask(0);
		播放音效(*this, 吸附音效标识, world_position(), -3, 0, 15);
		return;
	}
}

void 掉落货币::停止吸附() {
	_正在吸附 = false;
	_吸附目标 = nullptr;
	set_mask(_默认碰撞遮罩);
}

void 掉落货币::飞向目标(double delta) {
	if (!_吸附目标.alive() || !是主角色(*_吸附目标)) return 停止吸附();
	if (吸向(*this, *_吸附目标, {吸附加速度, 吸附最大速度, 吸附收集距离}, delta)) 拾取(false);
}

// Each coin searches for enemies only once per 人物碰撞反推冷却时间, whether it finds one or not. This saves time when
// many coins lie about.
void 掉落货币::被敌人推开() {
	if (!本体碰撞体) return;
	_人物碰撞冷却剩余 = 人物碰撞反推冷却时间;
	Question 问 = {.mask = layers::All & ~layers::World, .asker = this, .most = 16};
	for (auto& 身体 : tree()->physics().bodies_in(本体碰撞体->outline(), 本体碰撞体->world_transform(), 问)) {
		if (!身体.alive() || !dynamic_cast<MovingBody*>(身体.get()) || 是主角色(*身体)) continue;
		double 距离 = world_position().x - 身体->world_position().x;
		bool 向右 = 距离 == 0 ? tree()->random().chance(0.5) : 距离 > 0;
		velocity.x = 向右 ? 人物碰撞滑动速度 : -人物碰撞滑动速度;
		velocity.y = on_floor() ? -人物碰撞弹起速度 : std::min(velocity.y, -0.6 * 人物碰撞弹起速度);
		return;
	}
}

void 掉落货币::拾取(bool 淡出) {
	_已被拾取 = true;
	_award_coin();
	if (!淡出 || 超时淡出时间 <= 0) return 结束();
	set_fixed_enabled(false);
	if (本体碰撞体) 本体碰撞体->set_enabled(false);
	if (角色检测范围) 角色检测范围->set_watches(false);
	tween(*this).to("tint.a", 0, 超时淡出时间).ease(Ease::SineOut).then().call([this] { 结束(); });
}

void 掉落货币::结束() {
	if (池托管)
		需要回收(*this);
	else
		free_later();
}

void 掉落金币::_award_coin() {
	if (auto 全局 = singleton<GlobalData>(*this)) 全局->增加金币(std::max(拾取价值, 1));
}

void 掉落渡鸦铜币::_award_coin() {
	if (auto 统计 = singleton<Global_stats>(*this)) 统计->尝试记录渡鸦铜币拾取(std::max(拾取价值, 1));
}

void 掉落渡鸦铜币::强制吸取() {
	if (待拾取()) 拾取(true);
}
