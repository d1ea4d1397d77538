#include "code/技能系统/核心/core_controller.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/核心/game.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CoreController, field_range("结算缓冲时间", 0, 5), field_range("能量重显时间", 0.05, 3),
              field_range("后台能量上限倍率", 1, 3))

// --- Partners

void CoreController::enter() {
	认识伙伴();
	if (auto 进程 = singleton<事件进程>(*this)) {
		进程->事件开始.connect(*this, &CoreController::遭遇开始);
		进程->事件完成.connect(*this, &CoreController::遭遇结束);
	}
	auto game = singleton<Game>(*this);
	if (game && game->是否启用调试模式()) 选择核心(调试自动核心);
}

void CoreController::exit() {
	立即清空周期();
	ConnectionBase::end_all(*this); // ignore events until enter() connects again
}

void CoreController::认识伙伴() {
	_主人 = dynamic_cast<战斗者*>(parent());
	_释放器 = parent()->child<SkillCaster>("SkillCaster");
	if (_释放器) {
		_释放器->核心充能事实.connect(*this, [this](auto& 事实) { 尝试结算技能事实(事实); });
		_释放器->skill_cast.connect(*this, &CoreController::技能已释放);
	}
	if (auto 属性 = parent()->child<Stats>("Stats")) {
		属性->死亡.connect(*this, &CoreController::倒下);
		// In a party of two, a fallen hero doesn't die, but waits with a little health for a rest station.
		属性->等待休息站复活状态变化.connect(*this, [this](bool 是否等待) {
			if (是否等待) 倒下();
		});
	}
}

// --- Choosing a core

bool CoreController::选择核心(const Res<CoreData>& 核心) {
	if (!核心 || 当前核心 || !核心->是否可获得等级(1)) return false;
	换上核心(核心, 核心->默认等级);
	进入(核心周期状态::充能中);
	宣告核心();
	return true;
}

// Ends everything that the old core was doing.
void CoreController::换上核心(const Res<CoreData>& 核心, int 等级) {
	立即清空周期();
	当前核心 = 核心;
	当前核心等级 = 等级;
	当前核心分支ID = {};
	当前能量 = 当前面板显示能量 = 0;
	是否准备完成 = _能量满后无目标 = false;
	忘记命中();
}

void CoreController::宣告核心() {
	Res<CoreData> 核心 = 当前核心;
	核心选择变化(核心.get());
	核心等级变化(当前核心等级);
	核心分支变化(核心.get(), 当前核心分支ID);
	通知能量变化(0);
}

操作结果 CoreController::尝试应用核心进阶(const Res<CoreEvolutionOptionData>& 选项) {
	if (!当前核心) return 失败("no_core");
	if (当前核心等级 != 1) return 失败("invalid_level");
	if (!选项 || !选项->是否有效(当前核心->标识)) return 失败("invalid_option");
	if (当前核心->获取进阶选项(选项->分支标识) != 选项) return 失败("foreign_option");
	if (当前核心->可获得最高等级 < 2) return 失败("level_locked");
	Res<CoreData> 核心 = 当前核心;
	当前核心等级 = 2;
	当前核心分支ID = 选项->分支标识;
	核心等级变化(当前核心等级);
	核心分支变化(核心.get(), 选项->分支标识);
	核心已进阶(*核心, 选项->分支标识);
	return {};
}

const CoreLevelData* CoreController::获取当前核心等级配置() const {
	if (!当前核心) return nullptr;
	if (当前核心等级 == 2)
		if (auto 选项 = 当前核心->获取进阶选项(当前核心分支ID)) return &*选项->结果等级配置;
	return 当前核心->获取等级配置(当前核心等级);
}

double CoreController::参数(Id 键, double 缺省) const {
	auto 配置 = 获取当前核心等级配置();
	if (!配置) return 缺省;
	// Hits call this function often. The list is short, so a plain loop is faster than `find`, which would compare
	// texts.
	for (auto& [名称, 数值] : 配置->参数)
		if (名称 == 键) return 数值;
	return 缺省;
}

void CoreController::重置核心() {
	换上核心(nullptr, 1);
	_施法结算.clear();
	_被动冷却.clear();
	进入(核心周期状态::未选择);
	核心选择变化(nullptr);
	核心等级变化(0);
	核心分支变化(nullptr, {});
}

// --- Fights

void CoreController::遭遇开始(const EncounterEventResource& 事件) {
	if (事件.事件类型 != EventType::ENEMY) return;
	是否处于敌人遭遇 = true;
	尝试触发核心();
}

void CoreController::遭遇结束(const EncounterEventResource& 事件) {
	if (事件.事件类型 != EventType::ENEMY) return;
	是否处于敌人遭遇 = false;
	中断效果阶段();
	忘记命中();
	_施法结算.clear();
	_能量满后无目标 = false;
}

// --- Charging

bool CoreController::尝试结算技能事实(const 技能事实& 事实) {
	if (!当前核心 || !当前核心->充能标签 || !是否处于敌人遭遇 || !事实.技能 || 事实.事实标识.empty()) return false;
	if (事实.禁止核心充能 || 事实.source_system == 攻击来源::核心) return false; // cores must not charge themselves
	auto& 配置 = 事实.技能->核心充能配置;
	if (!配置) return false;
	double 合计 = 0;
	for (auto& 规则 : 配置->充能规则)
		if (规则.是否有效() && 规则.标签 == 当前核心->充能标签 && 规则.事实标识 == 事实.事实标识 &&
		    允许结算(事实, 规则))
			合计 += 规则.能量值;
	if (合计 <= 0) return false;
	当前能量 = std::min(当前能量 + 合计, 最多能量());
	通知能量变化(合计, 事实.技能->获取skill_id());
	尝试触发核心();
	return true;
}

bool CoreController::允许结算(const 技能事实& 事实, const SkillTagChargeRuleData& 规则) {
	if (事实.来自被动) {
		if (规则.内部冷却 <= 0) return true;
		被动冷却 这次{事实.技能->获取skill_id(), 规则.事实标识, 规则.标签->标识, 规则.结算键, 规则.内部冷却};
		if (std::ranges::any_of(_被动冷却, [&](auto& 已有) { return 已有.同一规则(这次); })) return false;
		_被动冷却.push_back(这次);
		return true;
	}
	if (规则.单次施法上限 <= 0) return false;
	// Search from the end, where the latest casts are.
	auto 已有 = std::find_if(_施法结算.rbegin(), _施法结算.rend(), [&](auto& 一个) {
		return 一个.编号 == 事实.编号 && 一个.标签 == 规则.标签->标识 && 一个.结算键 == 规则.结算键;
	});
	if (已有 == _施法结算.rend())
		_施法结算.push_back({事实.编号, 规则.标签->标识, 规则.结算键, 1});
	else if (已有->次数 >= 规则.单次施法上限)
		return false;
	else
		已有->次数++;
	return true;
}

void CoreController::被动冷却计时(double delta) {
	for (auto& 一个 : _被动冷却) 一个.剩余时间 -= delta;
	std::erase_if(_被动冷却, [](auto& 一个) { return 一个.剩余时间 <= TimePassed::rounding; });
}

void CoreController::通知能量变化(double 变化量, Id 来源技能) {
	switch (当前周期状态) {
	case 核心周期状态::充能中: 当前面板显示能量 = std::min(当前能量, 获取能量上限()); break;
	case 核心周期状态::准备完成:
	case 核心周期状态::效果生效中:
	case 核心周期状态::结算缓冲: 当前面板显示能量 = 获取能量上限(); break;
	case 核心周期状态::未选择:
	case 核心周期状态::展示新能量: break;
	}
	bool 有标签 = 当前核心 && 当前核心->充能标签;
	核心能量变化(当前能量, 获取能量上限(), 变化量, 有标签 ? 当前核心->充能标签->标识 : Id(), 来源技能);
}

// --- Hits

void CoreController::通知有效命中(const SkillData& 技能, 战斗者& 目标, Vec2 命中位置, int 施法编号) {
	_最近有效主动命中目标 = 目标;
	_最近命中位置 = 命中位置;
	_最近有效主动技能ID = 技能.获取skill_id();
	if (是否处于敌人遭遇 && std::exchange(_能量满后无目标, false)) 尝试触发核心();
	if (auto 主人 = _get_character_node(); 主人 && 当前核心 && 当前核心->运行时效果) {
		Res<CoreEffectData> 效果 = 当前核心->运行时效果;
		效果->on_skill_fact(*this, {技能, 施法编号, 目标, 命中位置, *主人}, 核心效果状态);
		核对效果结束();
	}
	通知不同技能连携完成(技能);
}

void CoreController::通知不同技能连携完成(const SkillData& 技能) {
	if (!当前核心 || 技能.标识.empty()) return;
	if (_首个命中技能ID.empty()) _首个命中技能ID = 技能.标识;
	if (_首个命中技能ID != 技能.标识) _已连携不同技能 = true;
}

void CoreController::忘记命中() {
	_最近有效主动命中目标 = nullptr;
	_最近命中位置 = {};
	_最近有效主动技能ID = _首个命中技能ID = {};
	_已连携不同技能 = false;
}
