#include "objects/character/紫菱龙阶段.h"
#include "code/战斗/stats.h"
#include "code/战斗/敌人招式.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/tree/packed_scene.h"
#include "objects/character/紫菱龙.h"

DEFINE_FIELDS(紫菱龙阶段字段, field_range("精英最大血量加成", 0, 999999), field_range("精英攻击伤害加成", 0, 999999),
              field_range("精英半血触发比例", 0.01, 0.99), field_range("精英技能冷却缩减比例", 0, 0.95),
              field_range("精英半血伤害增加比例", 0, 10), field_range("精英撞击击退倍率", 0, 2),
              field_range("精英撞击晕眩时间", 0, 30), field_range("强化回血触发比例", 0.01, 0.99),
              field_range("强化回血间隔", 0.1, 120), field_range("强化回血血量比例", 0, 1),
              field_range("强化回血次数上限", 0, 99), field_range("强化骷髅生成间隔", 0.1, 120),
              field_range("强化骷髅每批数量", 0, 20), field_range("强化骷髅总上限", 0, 99),
              field_range("强化召唤出生间距", 0, 400))

void 紫菱龙阶段::准备() {
	Stats* 属性 = _龙.属性节点.get();
	if (!_设置.精英 || !属性) return;
	属性->最大血量 += _设置.精英最大血量加成; // this bonus isn't multiplied by the difficulty
	属性->血量 += _设置.精英最大血量加成;     // written directly, so that it isn't shown as healing
	属性->同步属性range();
	属性->血量变化.connect(_龙, [this](double 血量, double 最大血量) { 检查(血量, 最大血量); });
	检查(属性->血量, 属性->最大血量);
}

// --- The rage

void 紫菱龙阶段::检查(double 血量, double 最大血量) {
	if (_半血 || _龙.已死亡() || 血量 <= 0 || 血量 >= 最大血量 * _设置.精英半血触发比例) return;
	_半血 = true;
	_回血剩余时间 = _设置.强化回血间隔;
	_骷髅剩余时间 = _设置.强化骷髅生成间隔;
	_半血特效 = 附上特效<狂暴特效>(_设置.精英半血特效场景, &_龙, _设置.精英半血特效偏移);
	if (_半血特效) _半血特效->开始狂暴();
	_龙.进入半血();
}

void 紫菱龙阶段::结束() {
	if (auto 特效 = std::exchange(_半血特效, {}); 特效.alive()) 特效->停止狂暴();
}

double 紫菱龙阶段::攻击伤害(double 基础伤害) const {
	if (!_设置.精英) return 基础伤害;
	return (基础伤害 + _设置.精英攻击伤害加成) * (_半血 ? 1 + _设置.精英半血伤害增加比例 : 1);
}

void 紫菱龙阶段::撞中(HurtBox& 受击区域, const HitResult& 结果) {
	if (!_半血 || _设置.精英撞击晕眩时间 <= 0) return;
	敌人招式::命中后添加状态(受击区域, 结果, _设置.精英撞击晕眩状态, _设置.精英撞击晕眩时间, _龙);
}

// --- What a dragon with `强化` does in its rage

void 紫菱龙阶段::更新(double delta) {
	if (!_设置.强化 || !_半血 || !_龙.属性节点 || !_龙.属性节点->是否存活()) return;
	if (!std::exchange(_已召唤帮手, true)) {
		召唤(_设置.强化召唤骑士守卫场景, 0);
		召唤(_设置.强化召唤死灵法师场景, 1);
		_龙.写调试日志("强化机制已激活");
	}
	回血(delta);
	召唤骷髅(delta);
}

void 紫菱龙阶段::回血(double delta) {
	if (_已回血次数 >= _设置.强化回血次数上限) return;
	Stats& 属性 = *_龙.属性节点;
	if (auto 状态 = 属性.获取状态管理器(); 状态 && 状态->拥有状态(晕眩状态标识)) {
		_回血剩余时间 = _设置.强化回血间隔;
		return;
	}
	_回血剩余时间 -= delta;
	if (_回血剩余时间 > 0) return;
	_回血剩余时间 = _设置.强化回血间隔;
	if (属性.血量 >= 属性.最大血量 * _设置.强化回血触发比例) return;
	属性.恢复血量(属性.最大血量 * _设置.强化回血血量比例);
	_龙.写调试日志("强化回血: %d/%d", ++_已回血次数, _设置.强化回血次数上限);
}

void 紫菱龙阶段::召唤骷髅(double delta) {
	const int 余额 = _设置.强化骷髅总上限 - _已生成骷髅;
	if (!_设置.强化召唤骷髅场景 || 余额 <= 0) return;
	_骷髅剩余时间 -= delta;
	if (_骷髅剩余时间 > 0) return;
	_骷髅剩余时间 = _设置.强化骷髅生成间隔;
	int 这批 = 0; // number of skeletons that appear now; those that find no place come with a later batch
	for (int 序号 = 0; 序号 < std::min(_设置.强化骷髅每批数量, 余额); 序号++)
		这批 += 召唤(_设置.强化召唤骷髅场景, 序号);
	_已生成骷髅 += 这批;
	if (这批 > 0) _龙.写调试日志("强化骷髅批次生成: %d", 这批);
}

bool 紫菱龙阶段::召唤(const Res<PackedScene>& 场景, int 序号) {
	auto 位置 = 敌人招式::入场位置(_龙, {序号 * _设置.强化召唤出生间距, 0});
	if (!位置) return false;
	const 敌人招式::召唤方式 方式{.缩放 = _设置.强化召唤缩放, .提供击杀收益 = _设置.强化召唤物提供击杀收益};
	Node2D* 新的 = 敌人招式::召唤(_龙, 场景, *位置, 方式);
	if (新的) _龙.写调试日志("强化召唤: %s", 新的->name().c_str());
	return 新的;
}
