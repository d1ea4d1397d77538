#include "code/战斗/stats.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/效果/status_stat_modifier_effect_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

namespace {
constexpr double 最多 = 999999;
constexpr double 最多血量 = 1'000'000'000; // only test dummies have so much

// A source with less armour than this counts as used up.
constexpr double 护甲耗尽线 = 0.001;
}

DEFINE_FIELDS(Stats, field_range("最大血量", 1, 最多血量), field_range("血量", 0, 最多血量),
              field_range("最大防御", 0, 最多), field_range("防御", 0, 最多), field_range("最大法力值", 0, 最多),
              field_range("法力值", 0, 最多), field_range("最大精力", 0, 最多), field_range("精力", 0, 最多),
              field_range("敏捷", 0, 最多), field_range("敏捷起手等待最高时间", 0, 10),
              field_range("敏捷起手等待最低时间", 0, 10), field_range("闪避值", 0, 100), field_range("暴击率", 0, 100),
              field_range("破甲率", 0, 1), field_range("破甲保底伤害", 0, 最多), field_range("破甲防御倍率", 0, 1),
              field_range("防御减伤常数", 0.01, 最多), field_range("最大防御减伤率", 0, 1),
              field_range("最低伤害比例", 0, 1), field_range("最低普通伤害", 0, 最多),
              field_range("招架超出增量", 0, 100), field_range("招架概率上限", 0, 100),
              field_range("无敌帧时间", 0, 10), field_range("受击后攻击冷却暂停时间", 0, 10))

void Stats::enter() {
	伙伴到来();
	if (parent()) parent()->child_entered.connect(*this, &Stats::伙伴到来);
}

void Stats::ready() {
	_基础最大护甲值 = std::max(最大护甲值, 0.0);
	同步属性range();
}

// --- Health

void Stats::设置血量(double 数值) {
	double 之前 = 血量;
	if (_致死保留 && 数值 <= 0 && 血量 > 0) {
		数值 = 1;
		致命一击被保留(*this);
	}
	血量 = std::clamp(数值, 0.0, 最大血量);
	const double 恢复量 = 血量 - 之前;
	血量变化(血量, 最大血量); // a listener may change the health again, so 恢复量 is computed before
	if (恢复量 > 0) 血量恢复(恢复量, 血量, 最大血量);
	if (血量 > 0)
		_已死亡 = false;
	else if (!std::exchange(_已死亡, true))
		死亡();
}

治疗结果 Stats::结算治疗(double 基础治疗量, const Record& 上下文) {
	治疗结果 结果;
	结果.基础治疗量 = std::max(基础治疗量, 0.0);
	结果.治疗倍率 = 获取受到治疗倍率();
	结果.有效治疗量 = 结果.基础治疗量 * 结果.治疗倍率;
	结果.治疗前血量 = 血量;
	结果.上下文 = 上下文;
	设置血量(血量 + 结果.有效治疗量);
	结果.治疗后血量 = 血量;
	结果.实际恢复量 = std::max(血量 - 结果.治疗前血量, 0.0);
	结果.溢出治疗量 = std::max(结果.有效治疗量 - 结果.实际恢复量, 0.0);
	治疗结算完成(结果);
	return 结果;
}

void Stats::设置致死保留(bool 是否保留) { _致死保留 = 是否保留; }

void Stats::设置等待休息站复活(bool 是否等待) {
	if (是否等待 == _等待休息站复活) return;
	_等待休息站复活 = 是否等待;
	等待休息站复活状态变化(是否等待);
}

bool Stats::血量是否已满() const { return approximately_equal(血量, 最大血量); }

void Stats::缩放血量上限(double 倍率) {
	if (倍率 <= 0 || approximately_equal(倍率, 1)) return;
	最大血量 = std::max(最大血量 * 倍率, 1.0);
	血量 = std::clamp(血量 * 倍率, 1.0, 最大血量);
	血量变化(血量, 最大血量);
}

void Stats::设置最大血量加成来源(Id 来源标识, double 加成) {
	double 变化 = 加成 - _最大血量加成来源.获取(来源标识).value_or(0);
	if (变化 == 0) return;
	if (加成 > 0)
		_最大血量加成来源.设置(来源标识, 加成);
	else
		_最大血量加成来源.移除(来源标识);
	最大血量 = std::max(最大血量 + 变化, 1.0);
	同步属性range();
}

// --- Defence, mana, energy

void Stats::设置防御(double 数值) {
	防御 = std::clamp(数值, 0.0, 最大防御);
	防御变化(防御, 最大防御);
}

void Stats::设置法力值(double 数值) {
	法力值 = std::clamp(数值, 0.0, 最大法力值);
	法力值变化(法力值, 最大法力值);
}

bool Stats::消耗法力值(double 数值) {
	if (法力值 < 数值) return false;
	设置法力值(法力值 - 数值);
	return true;
}

bool Stats::法力值是否已满() const { return approximately_equal(法力值, 最大法力值); }

void Stats::设置精力(double 数值) {
	精力 = std::clamp(数值, 0.0, 最大精力);
	精力变化(精力, 最大精力);
}

double Stats::恢复精力(double 数值) {
	const double 之前 = 精力;
	设置精力(精力 + 数值);
	return 精力 - 之前;
}

bool Stats::消耗精力(double 数值) {
	数值 = std::max(数值, 0.0);
	if (精力 < 数值) return false;
	设置精力(精力 - 数值);
	return true;
}

bool Stats::精力是否已满() const { return approximately_equal(精力, 最大精力); }

// --- Armour

// The maximum is never below the present armour.
void Stats::刷新最大护甲值() { 最大护甲值 = std::max(护甲值, _基础最大护甲值 + _最大护甲值来源.合计()); }

void Stats::应用最大护甲值变化() {
	double 之前 = 最大护甲值;
	刷新最大护甲值();
	if (!approximately_equal(最大护甲值, 之前)) 护甲上限变化(最大护甲值);
}

void Stats::设置护甲值(double 新值) {
	double 之前 = 护甲值;
	护甲值 = 新值 > 护甲耗尽线 ? 新值 : 0; // a value up to 护甲耗尽线 is only a rounding error
	刷新最大护甲值();
	if ((之前 > 0) == (护甲值 > 0) && approximately_equal(护甲值, 之前)) return;
	护甲值变化(护甲值, 最大护甲值);
	if (护甲值 > 之前) 播放音效("SFX_STATUS_ARMOR_GAIN", -2, 80);
}

void Stats::设置最大护甲值(double 新值) {
	_基础最大护甲值 = std::max(新值, 0.0);
	应用最大护甲值变化();
}

void Stats::设置护甲值来源(Id 来源标识, double 数值) {
	if (来源标识.empty()) return;
	if (数值 <= 护甲耗尽线) return void(移除护甲值来源(来源标识));
	double 之前 = 获取护甲值来源(来源标识);
	_护甲值来源.设置(来源标识, 数值);
	设置护甲值(护甲值 - 之前 + 数值);
}

double Stats::获取护甲值来源(Id 来源标识) const { return _护甲值来源.获取(来源标识).value_or(0); }

void Stats::增加护甲值来源(Id 来源标识, double 增量) {
	if (approximately_equal(0, 增量)) return;
	double 数值 = std::max(获取护甲值来源(来源标识) + 增量, 0.0);
	设置最大护甲值来源(来源标识, 数值);
	设置护甲值来源(来源标识, 数值);
}

double Stats::移除护甲值来源(Id 来源标识) {
	double 移除量 = 获取护甲值来源(来源标识);
	_护甲值来源.移除(来源标识);
	_最大护甲值来源.移除(来源标识);
	if (移除量 > 0)
		设置护甲值(护甲值 - 移除量);
	else
		应用最大护甲值变化();
	return 移除量;
}

double Stats::自然到期护甲值来源(Id 来源标识, const Record& 上下文) {
	double 剩余 = 移除护甲值来源(来源标识);
	if (剩余 > 0) 来源型护甲自然到期(来源标识, 剩余, 上下文);
	return 剩余;
}

void Stats::设置最大护甲值来源(Id 来源标识, double 数值) {
	if (数值 > 0)
		_最大护甲值来源.设置(来源标识, 数值);
	else
		_最大护甲值来源.移除(来源标识);
	应用最大护甲值变化();
}

void Stats::移除最大护甲值来源(Id 来源标识) { 设置最大护甲值来源(来源标识, 0); }

// Takes the absorbed damage from all sources: each loses the same share of its armour. A source that is used up no
// longer adds to 最大护甲值. The others still add as much to it as before, so that the armour bar shows the loss.
void Stats::消耗来源型护甲(double 吸收量) {
	double 总量 = _护甲值来源.合计();
	if (总量 <= 0) return;
	double 留存 = 1 - std::min(吸收量 / 总量, 1.0);
	for (std::size_t i = 0; i < _护甲值来源.全部().size();) {
		auto [标识, 数值] = _护甲值来源.全部()[i];
		if (数值 * 留存 > 护甲耗尽线) {
			_护甲值来源.设置(标识, 数值 * 留存);
			i++;
		} else {
			_护甲值来源.移除(标识);
			_最大护甲值来源.移除(标识);
		}
	}
}

// --- Timers

void Stats::开始无敌帧(double 持续时间) {
	if (持续时间 < 0) 持续时间 = 无敌帧时间;
	if (持续时间 <= 0) return;
	_无敌帧剩余时间 = 持续时间;
	无敌帧开始(持续时间);
}

void Stats::清除无敌帧() {
	if (!是否处于无敌帧()) return;
	_无敌帧剩余时间 = 0;
	无敌帧结束();
}

void Stats::触发受击攻击冷却暂停(double 持续时间) {
	if (持续时间 < 0) 持续时间 = 受击后攻击冷却暂停时间;
	_受击攻击冷却暂停剩余时间 = std::max(_受击攻击冷却暂停剩余时间, 持续时间);
}

// This function runs in every step, even if no timer is set. Its two comparisons cost far less than switching the
// function on and off at each hit.
void Stats::fixed(double delta) {
	auto 倒计时 = [delta](double& 剩余) {
		if (剩余 <= 0) return false;
		剩余 -= delta;
		if (剩余 > TimePassed::rounding) return false;
		剩余 = 0;
		return true;
	};
	bool 无敌已结束 = 倒计时(_无敌帧剩余时间);
	倒计时(_受击攻击冷却暂停剩余时间);
	if (无敌已结束) 无敌帧结束();
}

// --- Changes by effects

void Stats::设置防御倍率来源(Id 来源标识, double 倍率) {
	if (_防御倍率来源.设置(来源标识, 倍率)) 防御变化(防御, 最大防御);
}

void Stats::移除防御倍率来源(Id 来源标识) {
	if (_防御倍率来源.移除(来源标识)) 防御变化(防御, 最大防御);
}

void Stats::设置临时防御加成来源(Id 来源标识, double 加成) {
	double 之前 = 获取临时防御加成();
	if (_临时防御加成来源.设置(来源标识, 加成)) 报告临时防御变化(之前);
}

void Stats::增加临时防御加成来源(Id 来源标识, double 增量) {
	if (approximately_equal(0, 增量)) return;
	设置临时防御加成来源(来源标识, _临时防御加成来源.获取(来源标识).value_or(0) + 增量);
}

void Stats::移除临时防御加成来源(Id 来源标识) {
	double 之前 = 获取临时防御加成();
	if (_临时防御加成来源.移除(来源标识)) 报告临时防御变化(之前);
}

void Stats::报告临时防御变化(double 之前的加成) {
	if (!approximately_equal(之前的加成, 获取临时防御加成())) 防御变化(防御, 最大防御);
}

void Stats::设置完全免伤来源(Id 来源标识, bool 是否启用) {
	if (是否启用)
		_完全免伤来源.设置(来源标识, 1);
	else
		_完全免伤来源.移除(来源标识);
}

std::vector<Id> Stats::获取完全免伤来源列表() const {
	std::vector<Id> 列表;
	for (auto& 来源 : _完全免伤来源.全部()) 列表.push_back(来源.标识);
	return 列表;
}

double Stats::获取有效防御() const { return std::max(防御 + 获取临时防御加成(), 0.0) * 获取防御倍率(); }

double Stats::获取指定防御减伤率(double 指定防御) const {
	if (指定防御 <= 0) return 0;
	return std::clamp(指定防御 / (指定防御 + 防御减伤常数), 0.0, std::max(最大防御减伤率, 0.0));
}

double Stats::获取敏捷起手等待时间() const {
	constexpr double 每点敏捷缩短 = 0.1;
	double 最高 = std::max(敏捷起手等待最高时间, 0.0);
	double 最低 = std::clamp(敏捷起手等待最低时间, 0.0, 最高);
	double 基础 = std::clamp(最高 - 获取有效敏捷() * 每点敏捷缩短, 最低, 最高);
	return std::clamp(基础 / std::max(获取敏捷起手速度倍率(), 0.01), 最低, 最高);
}

void Stats::同步属性range() {
	auto 至少 = [](double& 数值, double 下限) { 数值 = std::max(数值, 下限); };
	auto 限制 = [](double& 数值, double 上限) { 数值 = std::clamp(数值, 0.0, 上限); };
	至少(最大血量, 1), 限制(血量, 最大血量);
	至少(最大防御, 0), 限制(防御, 最大防御);
	至少(最大法力值, 0), 限制(法力值, 最大法力值);
	至少(最大精力, 0), 限制(精力, 最大精力);
	至少(敏捷, 0);
	至少(敏捷起手等待最高时间, 0), 限制(敏捷起手等待最低时间, 敏捷起手等待最高时间);
	限制(闪避值, 100), 限制(暴击率, 100);
	限制(破甲率, 1), 至少(破甲保底伤害, 0), 限制(破甲防御倍率, 1);
	至少(防御减伤常数, 0.01), 限制(最大防御减伤率, 1), 限制(最低伤害比例, 1), 至少(最低普通伤害, 0);
	至少(受击后攻击冷却暂停时间, 0);
	_已死亡 = 血量 <= 0;
	血量变化(血量, 最大血量);
	防御变化(防御, 最大防御);
	法力值变化(法力值, 最大法力值);
	精力变化(精力, 最大精力);
}

void Stats::换上等级属性(bool 回满, const std::function<void()>& 写入) {
	const double 原血量 = 血量, 原法力值 = 法力值, 原精力 = 精力, 原最大精力 = 最大精力;
	写入();
	设置血量(回满 ? 最大血量 : 原血量);
	设置法力值(回满 ? 最大法力值 : 原法力值);
	设置精力(回满 ? 最大精力 : 原精力 + std::max(最大精力 - 原最大精力, 0.0));
}

// --- The fighter's other components

const 战斗伙伴& Stats::获取伙伴() const {
	// Outside of a tree no signal reports new components, so they are searched for at each call.
	if (_伙伴已过时 || !in_tree() || _伙伴.有人离开()) {
		_伙伴 = parent() ? 战斗伙伴::寻找(*parent()) : 战斗伙伴();
		_伙伴已过时 = false;
	}
	return _伙伴;
}

void Stats::播放音效(Id 音效标识, double 附加音量分贝, int 最小间隔毫秒) {
	if (auto 角色 = dynamic_cast<Node2D*>(parent()))
		::播放音效(*this, 音效标识, 角色->world_position(), 附加音量分贝, 0, 最小间隔毫秒);
	else
		::播放音效(*this, 音效标识, 附加音量分贝, 0, 最小间隔毫秒);
}

添加状态结果 Stats::添加状态(Res<Resource> 状态数据, double 持续时间, Node* 来源, const SkillContext* 上下文) {
	auto 管理器 = 获取状态管理器();
	if (!管理器) return 失败<添加状态结果>("no_status_controller");
	return 管理器->添加状态(std::move(状态数据), 持续时间, 来源, 上下文);
}

namespace {
// Converts a buff of the older kind to a status. Such a buff can be any resource with some of these fields.
Res<StatusData> 转换旧Buff(const Resource& buff, double duration) {
	Value id = get_field(buff, "id"), 名称 = get_field(buff, "display_name");
	Id 标识 = id.as_text() ? Id(*id.as_text()) : buff.path();
	if (标识.empty()) return {};

	auto 效果 = make_resource<StatusStatModifierEffectData>();
	auto 取得 = [&](double& 数值, Id 字段) { 数值 = get_field(buff, 字段).as_real().value_or(数值); };
	取得(效果.edit().伤害承受倍率, "damage_taken_multiplier");
	取得(效果.edit().攻击间隔倍率, "attack_interval_multiplier");
	取得(效果.edit().临时防御加成, "temporary_defense_bonus");

	auto 状态 = make_resource<StatusData>();
	状态.edit().状态标识 = 标识;
	状态.edit().显示名称 = 名称.as_text() ? *名称.as_text() : 标识.str();
	状态.edit().默认持续时间 = std::max(duration, 0.0);
	状态.edit().效果列表 = {效果};
	return 状态;
}
}

void Stats::添加Buff(Res<Resource> buff_data, double duration, const SkillContext* context) {
	auto 管理器 = 获取状态管理器();
	if (!管理器 || !buff_data) return;
	auto 状态 = buff_data.as<StatusData>();
	if (!状态) 状态 = 转换旧Buff(*buff_data, duration);
	if (状态) 管理器->添加状态(状态, duration, context ? context->caster.get() : nullptr, context);
}

// --- Checkpoints

namespace {
struct 资源快照 {
	double 血量, 法力值, 精力;
	bool 等待休息站复活;
};

操作结果 读取(const Value& 段, 资源快照& 快照) {
	auto 读出 = [&](double& 数值, const char* 键) {
		数值 = 段.get(键, -1.0);
		return std::isfinite(数值) && 数值 >= 0;
	};
	if (!读出(快照.血量, "health")) return 失败("invalid_health");
	if (!读出(快照.法力值, "mana")) return 失败("invalid_mana");
	if (!读出(快照.精力, "stamina")) return 失败("invalid_stamina");
	快照.等待休息站复活 = 段.get("waiting_for_rest_revive", false);
	return {};
}
}

Value Stats::导出本局存档() const {
	return Value::Dict{
	    {"health", 血量}, {"mana", 法力值}, {"stamina", 精力}, {"waiting_for_rest_revive", _等待休息站复活}};
}

操作结果 Stats::验证本局存档(const Value& 快照) const {
	资源快照 读出;
	return 读取(快照, 读出);
}

操作结果 Stats::导入本局存档(const Value& 快照) {
	资源快照 读出;
	if (auto 结果 = 读取(快照, 读出); !结果) return 结果;
	_护甲值来源.清空();
	_最大护甲值来源.清空();
	设置护甲值(0);
	设置血量(读出.血量);
	设置法力值(读出.法力值);
	设置精力(读出.精力);
	设置等待休息站复活(读出.等待休息站复活);
	return {};
}
