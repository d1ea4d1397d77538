/*
 * Runs the swings of a melee weapon and its flight after the holder's death. A swing, started by
 * the timer or from outside, clears the list of targets already hit and plays a clip. Overlaps
 * reported by the area "攻击框" go to 命中, which builds the attack data and passes it to the hurt box;
 * the end of the clip closes the swing. On death a deferred call starts the flight, and from then
 * on fixed() only moves the weapon until it has fallen far enough to be freed.
 */
#include "code/武器/基础近战武器节点.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/武器/武器.h"
#include "code/物品/main_weapon_resource.h"
#include "engine/physics/ray.h"
#include "engine/system/random.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(基础近战武器节点, field_range("连招击退倍率", 1, 5), field_range("连招弹起倍率", 0, 10),
              field_range("连招破甲率加成", 0, 1), field_range("连招伤害加值", 0, 100),
              field_range("连招击退加值", 0, 4000), field_range("基础偏离角度", -45, 45),
              field_range("死亡抛飞显示层级", -128, 128), field_range("物品质量", 0.1, 20),
              field_range("死亡抛飞基础水平速度", 0, 4000), field_range("死亡抛飞基础竖直速度", 0, 4000),
              field_range("死亡抛飞重力", 0, 6000), field_range("死亡抛飞销毁下落距离", 0, 2000),
              field_range("死亡抛飞最小旋转速度", 0, 40), field_range("死亡抛飞最大旋转速度", 0, 40),
              field_operation<&基础近战武器节点::本次挥砍重置>("本次挥砍重置"),
              field_operation<&基础近战武器节点::本次挥砍重置>("本次攻击重置"))

void 基础近战武器节点::ready() {
	武器摆位::ready();
	if (!_持有者) return;
	更新倾斜();
	_挥砍音效 = 选择挥砍音效();
	if (动画播放器) 动画播放器->finished.connect(*this, &基础近战武器节点::挥砍结束);
	if (攻击者属性) 攻击者属性->死亡.connect(*this, &基础近战武器节点::持有者死亡);
	if (auto 攻击框 = _武器->find<Area>("graphics/攻击框")) {
		攻击框->set_can_be_seen(false);
		攻击框->set_layer(0);
		攻击框->set_mask(获取攻击遮罩());
		攻击框->area_entered.connect(*this, &基础近战武器节点::命中);
	}
}

void 基础近战武器节点::fixed(double delta) {
	if (!_武器) return;
	// Must come before the check of the holder: the flying weapon no longer depends on him and has
	// to keep falling when he is gone.
	if (正在死亡抛飞()) return 抛飞(delta);
	if (!_持有者) return;
	冷却计时(delta);
	更新朝向();
	更新倾斜();
	自动攻击();
	更新位置(delta);
}

// Cancels the holder's sway, so that the blade stays steady as he walks. Once he is dead, the blade lies down with him.
void 基础近战武器节点::更新倾斜() {
	double 角度 = 基础偏离角度 * std::numbers::pi / 180;
	if (!已挂载()) {
		角度 *= _当前朝向;
	} else if (挂在持有者图形下时抵消摇晃旋转 && !_持有者->已死亡()) {
		const Node2D& 图形 = *_持有者->图形节点;
		角度 += 图形.scale().x < 0 ? 图形.rotation() : -图形.rotation();
	}
	if (角度 != _武器->rotation()) _武器->set_rotation(角度);
}

// --- Swings

void 基础近战武器节点::自动攻击() {
	if (!自动攻击启用 || _自动攻击冷却剩余时间 > 0 || !可以开始攻击()) return;
	if (!敌人检测射线 || !敌人检测射线->refresh()) return;
	// The cooldown starts only if a swing really began, so a refused attempt is repeated in the
	// next step.
	if (手动开始攻击()) _自动攻击冷却剩余时间 = 获取武器攻击频率();
}

bool 基础近战武器节点::手动开始攻击() { return 可以开始攻击() && 开始挥砍(选择攻击动画(), false); }

bool 基础近战武器节点::是否支持连招攻击() const { return 动画播放器 && 动画播放器->has(连招动画名); }

bool 基础近战武器节点::手动开始连招攻击() { return 是否支持连招攻击() && 可以开始攻击() && 开始挥砍(连招动画名, true); }

bool 基础近战武器节点::开始挥砍(Id 动画名, bool 是否连招) {
	if (!动画播放器->has(动画名)) return false;
	// Clears what an interrupted swing left behind; its hit list would otherwise shield those
	// targets from the new swing.
	结束挥砍();
	_当前攻击动画名 = 动画名;
	_当前攻击是否连招 = 是否连招;
	// Runs from 1 to 最大攻击编号 and then starts at 1 again, so it is never 0 during a swing.
	_普通攻击编号 = _普通攻击编号 % 最大攻击编号 + 1;
	播放音效(*this, _挥砍音效, _持有者->world_position(), 0, 0, 35);
	return 动画播放器->play(动画名);
}

void 基础近战武器节点::结束挥砍() {
	_当前攻击动画名 = {};
	_当前攻击是否连招 = false;
	_本次攻击已命中.clear();
}

void 基础近战武器节点::挥砍结束(Id 动画名) {
	if (动画名 == _当前攻击动画名) 结束挥砍();
}

void 基础近战武器节点::停止攻击并重置() {
	if (正在死亡抛飞()) return;
	结束挥砍();
	_自动攻击冷却剩余时间 = 0;
	收势();
}

Id 基础近战武器节点::获取武器类别标识() const { return enum_names(近战武器类别)[std::size_t(近战武器类别)].name; }

Id 基础近战武器节点::选择挥砍音效() const {
	if (近战武器类别 == 近战武器类别枚举::单手斧) return "SFX_WEAPON_AXE";
	auto 名称 = _武器->name().text();
	for (auto 词 : {"小刀", "匕首", "dagger", "Dagger"})
		if (名称.find(词) != 名称.npos) return "SFX_WEAPON_DAGGER";
	return "SFX_WEAPON_SWORD_LIGHT";
}

// --- Hits

void 基础近战武器节点::命中(Area& 区域) {
	auto 受击框 = dynamic_cast<HurtBox*>(&区域);
	if (!受击框 || 受击框->parent() == _持有者.get()) return;
	if (std::ranges::find(_本次攻击已命中, 受击框) != _本次攻击已命中.end()) return;
	// Entered before the damage is dealt, so that a further report of the same hurt box in this
	// swing is ignored.
	_本次攻击已命中.push_back(受击框);
	Record 攻击数据 = _build_attack_data();
	受击框->受到武器伤害(攻击数据);
}

Record 基础近战武器节点::_build_attack_data() const {
	using namespace 攻击键;
	if (!_武器 || !_持有者) return {};
	Record 数据 = 武器攻击数据(获取武器大类标识(), _普通攻击编号);
	double 加成 = 攻击者属性 ? 攻击者属性->获取武器伤害加成() : 0;
	if (加成 != 0) 数据.set(基础伤害, std::max(数据.get(基础伤害), 0.0) + 加成);
	数据.set(是否连招攻击, _当前攻击是否连招);
	if (_当前攻击是否连招) {
		// With the default settings a knockback of 100 becomes 100 * 1.2 + 0 = 120. Negative
		// values count as 0. The launch factor takes the larger of the two values instead of their
		// product, and the armour bonus stops at 1.
		数据.set(击退值, std::max(数据.get(击退值), 0.0) * 连招击退倍率 + 连招击退加值);
		数据.set(基础伤害, std::max(数据.get(基础伤害), 0.0) + 连招伤害加值);
		数据.set(击退弹起倍率, std::max(数据.get(击退弹起倍率, 1), 连招弹起倍率));
		数据.set(破甲率加成, std::clamp(数据.get(破甲率加成) + 连招破甲率加成, 0.0, 1.0));
	}
	数据.merge(_持有者->获取当前普通攻击连击快照());
	return 数据;
}

// --- Flying away

void 基础近战武器节点::持有者死亡() {
	if (_持有者) 尝试开始死亡抛飞(_持有者->获取最近受击攻击数据());
}

Node* 基础近战武器节点::抛飞归属() const {
	if (_持有者 && _持有者->parent()) return _持有者->parent();
	if (tree() && tree()->current_scene()) return tree()->current_scene();
	return _武器->parent();
}

bool 基础近战武器节点::尝试开始死亡抛飞(const Record& 攻击数据) {
	if (!启用死亡抛飞) return false;
	if (_抛飞 != 抛飞状态::无) return true;
	if (!_武器 || !抛飞归属()) return false;
	_抛飞 = 抛飞状态::待启动;
	// The direction is copied now, so the caller's record needn't live until the deferred call.
	// Until then the state is 待启动, which fixed() doesn't treat as flying.
	defer([this, 方向 = 攻击数据.get(攻击键::击退方向)] { 开始抛飞(方向); });
	return true;
}

void 基础近战武器节点::开始抛飞(double 击退方向) {
	// Back to 无 first: if there is no node to take the weapon, a later call can try again.
	_抛飞 = 抛飞状态::无;
	Node* 归属 = _武器 ? 抛飞归属() : nullptr;
	if (!归属) return;
	自动攻击启用 = false;
	结束挥砍();
	收势(); // also stops the clip, otherwise the light of the swing would fly away with the weapon
	// Without a player 可以开始攻击 refuses every further attack. 收势 needs the player, so this has to
	// follow it.
	动画播放器 = nullptr;
	_武器->each([](Node& 节点) {
		if (auto 形状 = dynamic_cast<Shape*>(&节点)) 形状->set_enabled_later(false);
		if (auto 区域 = dynamic_cast<Area*>(&节点)) 区域->set_watches_later(false);
	});
	if (_武器->parent() != 归属) _武器->reparent(*归属);
	_武器->z = 死亡抛飞显示层级;
	_武器->set_interpolated(true);

	double 方向 = (击退方向 != 0 ? 击退方向 : _当前朝向) < 0 ? -1 : 1;
	// A mass of 4 halves the starting speeds to 280 and 780 / 2 = 390 px/s, while 抛飞 doubles the
	// gravity to 3600 px/s².
	double 力度 = 1 / std::sqrt(物品质量);
	_抛飞速度 = {死亡抛飞基础水平速度 * 力度 * 方向, -死亡抛飞基础竖直速度 * 力度};
	_抛飞旋转速度 = tree()->random().real(死亡抛飞最小旋转速度, 死亡抛飞最大旋转速度) * 方向;
	_抛飞起始高度 = _武器->world_position().y;
	_抛飞 = 抛飞状态::飞行;
}

void 基础近战武器节点::抛飞(double delta) {
	_抛飞速度.y += 死亡抛飞重力 * std::sqrt(物品质量) * delta;
	_武器->set_world_position(_武器->world_position() + _抛飞速度 * delta);
	_武器->set_rotation(_武器->rotation() + _抛飞旋转速度 * delta);
	// y grows downwards, so this is reached below the height at which the flight began, not below
	// its top.
	if (_武器->world_position().y >= _抛飞起始高度 + 死亡抛飞销毁下落距离) _武器->free_later();
}
