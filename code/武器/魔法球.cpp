#include "code/武器/魔法球.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "engine/physics/physics.h"
#include "engine/time/timeline.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(魔法球, field_range("重量", 0, 100), field_range("单位重量速度贡献", -2000, 2000),
              field_range("最小飞行速度", 1, 4000), field_range("最短飞行时间", 0.05, 5),
              field_range("命中判定距离", 0, 256), field_range("最长飞行时长倍率", 0.1, 30),
              field_range("重新索敌半径", 0, 2000))
DEFINE_FIELDS(定点魔法球)

void 魔法球::ready() { set_fixed_enabled(false); }

void 魔法球::初始化投射物(const 投射物配置& 配置) {
	接受目标(配置);
	_攻击遮罩 = 配置.攻击遮罩;
	Vec2 起点 = 配置.起点.value_or(world_position());
	set_world_position(起点);
	_目标位置 = 获取当前目标位置(配置.目标位置.value_or(起点));
	_速度 = std::max(重量 * 单位重量速度贡献 + 配置.额外飞行速度, 最小飞行速度);
	_飞行时间上限 = std::max(起点.distance_to(_目标位置) / _速度 * 最长飞行时长倍率, 最短飞行时间);
	转向(_目标位置 - 起点);
	reset_interpolation();
	if (auto 声音 = singleton<SoundManager>(*this))
		_飞行音效 = 声音->play_sfx_attached("SFX_PROJECTILE_MAGIC_FLY", *this, true, -3);
	set_fixed_enabled(true);
}

void 魔法球::fixed(double delta) {
	_已飞行时间 += delta;
	跟踪目标();
	if (已到达()) return 命中结算();

	Vec2 起点 = world_position(), 路 = _目标位置 - 起点;
	路 *= std::min(_速度 * delta / 路.length(), 1.0);
	HurtBox* 目标 = 获取当前受击区域();
	bool 命中 = 目标 && 可命中(*目标) && 途经(*目标, 起点, 起点 + 路, 命中判定距离);
	set_world_position(起点 + 路);
	转向(路);
	if (命中 || 已到达() || _已飞行时间 >= _飞行时间上限 - TimePassed::rounding) 命中结算();
}

void 魔法球::转向(Vec2 路) {
	if (路.length_squared() > 0.001) set_rotation(路.angle());
}

bool 魔法球::已到达() const { return world_position().distance_to(_目标位置) <= 命中判定距离; }

void 魔法球::跟踪目标() {
	_目标位置 = 获取当前目标位置(_目标位置);
	if (自动跟踪敌人 && 目标丢失后自动换目标 && !_目标节点 && !_目标受击区域) 搜索新目标();
}

// The new target is the hurt box whose fighter stands nearest. Closed hurt boxes are not found.
void 魔法球::搜索新目标() {
	if (重新索敌半径 <= 0) return;
	constexpr double 体型余量 = 150; // px; a hurt box may lie this far from where its fighter stands
	double 最近 = 重新索敌半径;
	Question 问题{.mask = _攻击遮罩 ? _攻击遮罩 : layers::All, .most = 256};
	Transform 此处{{1, 0}, {0, 1}, world_position()};
	for (auto& 找到 : tree()->physics().areas_in(Outline::circle(重新索敌半径 + 体型余量), 此处, 问题)) {
		auto 区域 = dynamic_cast<HurtBox*>(找到.get());
		if (!区域 || !可命中(*区域)) continue;
		auto 角色 = dynamic_cast<Node2D*>(区域->parent());
		Node2D& 位置节点 = 角色 ? *角色 : *区域;
		Vec2 位置 = 位置节点.world_position() + _瞄准偏移;
		double 距离 = 此处.origin.distance_to(位置);
		if (距离 > 最近 || (距离 == 最近 && _目标受击区域)) continue;
		最近 = 距离;
		_目标受击区域 = *区域;
		_目标节点 = 位置节点;
		_目标位置 = 位置;
	}
}

void 魔法球::命中结算() {
	if (auto 声音 = singleton<SoundManager>(*this); 声音 && _飞行音效) 声音->stop_sfx_player(_飞行音效.get(), 0.06);
	_飞行音效 = {};
	if (std::exchange(_已命中, true)) return;
	set_fixed_enabled(false);
	set_world_position(获取当前目标位置(_目标位置));
	if (HurtBox* 区域 = 获取当前受击区域(); 区域 && 可命中(*区域)) {
		Ref<HurtBox> 仍在 = 区域;
		HitResult 结果 = 区域->受到武器伤害(_攻击数据);
		if (仍在) 命中结算后处理(*仍在, 结果);
		显示命中光();
	}
	free_later();
}

void 魔法球::显示命中光() {
	auto 光 = 命中光场景 && parent() ? 命中光场景->make<Node2D>() : nullptr;
	if (!光) return;
	光->set_position(position());
	光->set_scale(scale());
	parent()->add(std::move(光));
}

// --- 定点魔法球

void 定点魔法球::初始化投射物(const 投射物配置& 配置) {
	_锁定点.reset();
	if (配置.锁定目标位置) _锁定点 = 配置.目标位置.value_or(world_position()) + 锁定瞄准点偏移;
	魔法球::初始化投射物(配置);
}

Vec2 定点魔法球::获取当前目标位置(Vec2 默认值) const { return _锁定点 ? *_锁定点 : 魔法球::获取当前目标位置(默认值); }
