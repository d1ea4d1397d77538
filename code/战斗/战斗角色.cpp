#include "code/战斗/战斗角色.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/攻击键.h"
#include "code/武器/武器组件.h"
#include "engine/draw/sprite.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"

DEFINE_FIELDS(战斗角色, field_range("死亡击退倍率", 1, 10), field_range("死亡弹起倍率", 1, 10),
              field_range("死亡翻滚量", 0, 1440), field_range("死亡后停留时间", 0, 10),
              field_range("死亡落地淡出时间", 0, 10))

void 战斗角色::enter() {
	战斗者::enter();
	if (!in_group(分组::敌人) && !in_group(分组::我方召唤单位)) join_group(分组::敌人);
	if (!死亡翻滚节点 && 图形节点) 死亡翻滚节点 = 图形节点->first<SpriteBase>();
}

void 战斗角色::ready() {
	战斗者::ready();
	if (属性节点) 属性节点->死亡.connect(*this, &战斗角色::_on_stats_dead);
	更新待机动画状态();
}

void 战斗角色::frame(double delta) {
	更新待机动画状态();
	if (_翻滚.剩余 > 0) 更新死亡翻滚(delta);
}

// --- Being hit

void 战斗角色::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	记录最近受击数据(攻击数据);
	if (_已死亡) return;
	if (结果.是否死亡) return 开始死亡流程(攻击数据);
	if (结果.最终伤害 <= 0 && !攻击数据.get(攻击键::强制击退反馈)) return;
	播放受伤动画();
	应用受击击退(攻击数据);
}

void 战斗角色::应用击退(const Record& 攻击数据, double 力度倍率, double 弹起倍率) {
	if (!移动节点) return;
	double 方向 = 攻击数据.get(攻击键::击退方向, 1);
	double 弹起 = std::max(攻击数据.get(攻击键::击退弹起倍率, 1) * 弹起倍率, 0.0);
	if (攻击数据.get(攻击键::使用定距击退)) {
		double 距离 = 攻击数据.get(攻击键::击退距离) * 力度倍率;
		if (距离 > 0) 移动节点->施加定距击退(方向, 距离, 弹起);
		return;
	}
	double 速度 = 攻击数据.get(攻击键::击退值) * 力度倍率;
	if (速度 > 0) 移动节点->施加击退(方向, 速度, 弹起);
}

void 战斗角色::应用死亡击退(const Record& 攻击数据) {
	if (攻击数据.get(攻击键::死亡沿用技能击退)) return 应用受击击退(攻击数据);
	应用击退(攻击数据, std::max(死亡击退倍率, 1.0), std::max(死亡弹起倍率, 1.0));
}

Record 战斗角色::合并击退(const Record& 击退数据) const {
	Record 合并 = _最近受击攻击数据;
	auto 取 = [&]<class T>(Key<T> 键, T 默认值) { 合并.set(键, 击退数据.get(键, 合并.get(键, 默认值))); };
	取(攻击键::击退方向, 1.0);
	取(攻击键::击退值, 0.0);
	取(攻击键::使用定距击退, false);
	取(攻击键::击退距离, 0.0);
	取(攻击键::击退弹起倍率, 1.0);
	合并.set(攻击键::强制击退反馈, true);
	return 合并;
}

void 战斗角色::注册致死后续击退(const Record& 击退数据) {
	if (击退数据.empty()) return;
	_最近受击攻击数据 = 合并击退(击退数据);
	_最近受击攻击数据.set(攻击键::死亡沿用技能击退, true);
	if (_已死亡) 应用受击击退(_最近受击攻击数据);
}

// --- Death

void 战斗角色::开始死亡流程(const Record& 攻击数据) {
	if (_已死亡) return;
	Record 死亡数据 = 攻击数据.empty() ? _最近受击攻击数据 : 攻击数据;
	_已死亡 = true;
	if (受击框) 受击框->立即关闭受击框();
	禁用身体碰撞(死亡掉出地面);
	禁用武器攻击();
	if (移动节点) 移动节点->设置死亡锁定(true);
	应用死亡击退(死亡数据);
	开始死亡翻滚(死亡数据.get(攻击键::击退方向));
	start(倒下并离场());
}

Task<> 战斗角色::倒下并离场() {
	if (动画播放器 && 动画播放器->play(死亡动画)) (void)co_await wait_until_over(*动画播放器);
	while (!死亡掉出地面 && !on_floor())
		if (!co_await next_fixed_step()) co_return;
	if (死亡后停留时间 > 0 && !co_await wait_seconds(死亡后停留时间, {.pause = PauseRule::RunsOn})) co_return;
	if (死亡落地淡出时间 > 0 && tint.a > 0)
		(void)co_await wait_for(tween(*this).to("tint.a", 0, 死亡落地淡出时间).ease(Ease::SineOut));
	while (!可以离场())
		if (!co_await next_frame()) co_return;
	free_later();
}

void 战斗角色::禁用身体碰撞(bool 穿过地面) {
	set_layer(0);
	if (穿过地面) set_mask(0);
}

// --- The fighter's weapons: areas below his graphics or directly below him

static void 关闭整支(Node& 武器) {
	武器.each(
	    [](Node& 节点) {
		    节点.set_branch_enabled(false);
		    节点.set_input_enabled(false);
		    if (auto 画面 = dynamic_cast<CanvasNode*>(&节点)) 画面->set_visible(false);
		    if (auto 动画 = dynamic_cast<AnimationPlayer*>(&节点)) 动画->stop();
		    if (auto 形状 = dynamic_cast<Shape*>(&节点)) 形状->set_enabled_later(false);
		    if (auto 区域 = dynamic_cast<Area*>(&节点)) {
			    区域->set_watches_later(false);
			    区域->set_can_be_seen_later(false);
		    }
	    },
	    true);
}

void 战斗角色::禁用武器攻击() {
	auto 关闭 = [&](Node* 节点) {
		auto 武器 = dynamic_cast<Area*>(节点);
		if (!武器 || 武器 == 受击框.get()) return;
		for (Node* 子 : 武器->children())
			if (auto 组件 = dynamic_cast<武器组件*>(子)) {
				if (组件->尝试开始死亡抛飞(_最近受击攻击数据)) return;
				break;
			}
		关闭整支(*武器);
	};
	if (图形节点)
		for (Node* 子 : 图形节点->children()) 关闭(子);
	for (Node* 子 : children()) 关闭(子);
}

// --- The corpse rolls, slowing down evenly, until it has turned by 死亡翻滚量

void 战斗角色::开始死亡翻滚(double 击退方向) {
	double 角度 = std::abs(死亡翻滚量) * std::numbers::pi / 180;
	if (!启用死亡翻滚 || !死亡翻滚节点 || 角度 == 0) return;
	double 时间 = std::clamp(0.22 + 角度 / (2 * std::numbers::pi) * 0.95, 0.22, 1.45);
	double 速度 = 2 * 角度 / 时间;
	_翻滚 = {击退方向 < 0 ? -速度 : 速度, 速度 / 时间, 角度};
}

void 战斗角色::更新死亡翻滚(double delta) {
	if (!死亡翻滚节点) return void(_翻滚 = {});
	double 转动 = std::clamp(_翻滚.速度 * delta, -_翻滚.剩余, _翻滚.剩余);
	死亡翻滚节点->set_rotation(死亡翻滚节点->rotation() + 转动);
	_翻滚.剩余 -= std::abs(转动);
	_翻滚.速度 = move_toward(_翻滚.速度, 0, _翻滚.减速 * delta);
	if (_翻滚.剩余 <= 0.0001 || _翻滚.速度 == 0) _翻滚 = {};
}
