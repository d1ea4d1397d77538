#include "code/技能系统/runtime/施法流程.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/行动限制.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/冷却调整.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/target_rule_data.h"
#include "code/核心/game.h"
#include "code/核心/数值文本.h"
#include "code/玩家数据/圣女祈福.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

namespace {
constexpr std::size_t 最多记录 = 128, 保留记录 = 96;
}

bool 施法流程::cast_skill(int 槽, bool 手动请求) {
	if (!_释放器.获取技能实例(槽)) return false;
	// Keep the instance: a listener of this cast may put another skill into the slot.
	auto 实例 = _释放器.状态->skill_instances[std::size_t(槽)];
	Res<SkillData> 技能 = 实例->data;
	if (_释放器.技能运行是否暂停()) return 拒绝(*技能, 失败("paused"));
	if (auto 开关 = _释放器.获取开关技能运行时(技能->获取skill_id()); 开关 && 开关->是否开启中()) {
		开关->停止开关();
		实例->start_cooldown();
		_释放器.冷却->通知(槽);
		return true;
	}
	_释放器.动画->检查();
	if (auto 结果 = 可以施放(*实例); !结果) return 拒绝(*技能, 结果);
	if (须延后()) {
		Id 标识 = 技能->获取skill_id();
		if (!std::ranges::count(_延后技能, 标识)) _延后技能.push_back(标识);
		return true;
	}

	auto& 主人 = *_释放器.主人();
	Ref<战斗者> 目标 = 技能->目标规则 ? 技能->目标规则->find_target(主人) : nullptr;
	if (目标) 面向(*目标);
	auto 花费 = 支付(*实例);
	if (!花费) {
		拒绝(*技能, 付不起(*技能, 花费));
		auto 祈福 = singleton<圣女祈福>(_释放器);
		if (手动请求 && 祈福 && 主人.属性节点) 祈福->圣女祈福请求(_释放器, 槽, *实例, *主人.属性节点);
		return false;
	}
	int uid = 建立记录(槽, 花费);
	if (!开始生效(uid)) return 拒绝(*技能, 失败("effect_failed"));
	auto 记录 = _释放器.状态->获取记录(uid);
	if (!技能->开关型技能 && 记录) {
		实例->start_cooldown(uid, 记录->cooldown_multiplier);
		_释放器.冷却->通知(槽);
	}
	return true;
}

bool 施法流程::cast_skill_data(Res<SkillData> 技能) {
	if (!技能) return false;
	if (_释放器.技能运行是否暂停()) return 拒绝(*技能, 失败("paused"));
	if (_释放器.是否施法锁定()) return 拒绝(*技能, 失败("controlled"));
	_释放器.添加技能(技能);
	return cast_skill(_释放器.获取技能数据槽索引(技能->获取skill_id()), false);
}

bool 施法流程::开始生效(int cast_uid) {
	播放起手音效(cast_uid);
	if (_释放器.动画->开始(cast_uid, false) || _释放器.提交技能效果(cast_uid)) return true;
	退还(cast_uid);
	return false;
}

bool 施法流程::拒绝(const SkillData& 技能, const 操作结果& 原因) {
	_释放器.调试日志(&技能, "释放失败：%s %s", 原因.reason.c_str(), 原因.message.c_str());
	if (!原因.message.empty()) 提醒玩家(_释放器, 原因.message);
	_释放器.skill_failed(技能, 原因.reason);
	return false;
}

操作结果 施法流程::可以施放(const SkillInstance& 实例) {
	if (_释放器.是否施法锁定()) return 失败("controlled");
	if (!实例.can_cast()) return 失败("cooldown");
	auto 主人 = _释放器.主人();
	if (!主人) return 失败("invalid_caster");
	if (auto 限制 = 主人->获取行动限制(行动枚举::施法))
		return 失败(限制.原因 == 限制原因枚举::死亡 || 限制.原因 == 限制原因枚举::等待复活 ? Id("dead")
		                                                                                   : Id("controlled"));
	if (实例.data->禁止满血释放 && 主人->属性节点 && 主人->属性节点->血量是否已满())
		return 失败("full_health", "生命已满，无法使用" + 实例.data->获取显示名称());
	const auto 价格 = 询问消耗(实例);
	const double 生命价格 = 价格 ? 价格.需要生命 : 0; // if he can't pay, the payment will tell him so
	for (auto& 效果 : 实例.data->获取有效效果列表(实例.技能等级))
		if (auto 条件 = 效果->检查施放条件(*主人, 生命价格); !条件) return 条件;
	if (_释放器.动画->等待中的施法()) return 失败("waiting_animation");
	if (_释放器.动画->有待追加()) return 失败("waiting_followup");
	return {};
}

void 施法流程::面向(const 战斗者& 目标) {
	auto& 主人 = *_释放器.主人();
	double 距离 = 目标.world_position().x - 主人.world_position().x;
	if (主人.移动节点 && !approximately_equal(距离, 0)) 主人.移动节点->设置朝向符号(距离);
}

// --- Payment

消耗支付结果 施法流程::询问消耗(const SkillInstance& 实例) const {
	double 精力 = 实例.获取精力消耗();
	auto 英雄 = dynamic_cast<const 主角色*>(_释放器.主人());
	return 精力 > 0 && 英雄 ? 英雄->询问主动技能消耗(精力) : 消耗支付结果();
}

消耗支付结果 施法流程::支付(const SkillInstance& 实例) {
	double 精力 = 实例.获取精力消耗();
	if (精力 <= 0) return {};
	auto 英雄 = dynamic_cast<主角色*>(_释放器.主人());
	return 英雄 ? 英雄->尝试支付主动技能消耗(精力) : 失败<消耗支付结果>("invalid_caster");
}

操作结果 施法流程::付不起(const SkillData& 技能, const 消耗支付结果& 花费) const {
	if (花费.reason == "not_enough_health") return 失败("not_enough_energy", "沸血指环无法生效");
	auto 属性 = _释放器.主人()->属性节点.get();
	return 失败("not_enough_energy", 技能.获取显示名称() + "精力不足：需要" + 数值文本(花费.需要精力) + "，当前" +
	                                     数值文本(属性 ? 属性->精力 : 0));
}

void 施法流程::退还(int cast_uid) {
	auto 记录 = _释放器.状态->获取记录(cast_uid);
	if (!记录 || 记录->submitted) return;
	auto& 主人 = *_释放器.主人();
	if (主人.属性节点) 记录->花费.退还(主人, *主人.属性节点);
	// Reset only a cool-down that this cast has started: an echo starts none.
	if (记录->skill_instance->当前冷却施法编号 == cast_uid) {
		记录->skill_instance->设置当前冷却(0);
		_释放器.冷却->通知(记录->slot_index);
	}
	_释放器.状态->施法记录表.erase(cast_uid);
}

// --- Records of casts

int 施法流程::建立记录(int 槽, const 消耗支付结果& 花费) {
	auto 实例 = _释放器.状态->skill_instances[std::size_t(槽)];
	int uid = ++_施法编号;
	施法记录 记录{.slot_index = 槽,
	              .skill_instance = 实例,
	              .skill_data = 实例->data,
	              .skill_level = 实例->技能等级,
	              .花费 = 花费};
	if (auto 职业 = _释放器.职业战斗控制器.get()) 记录.ranger_snapshot = 职业->创建弓技能快照(实例->data.get());
	auto& 表 = _释放器.状态->施法记录表;
	表.emplace(uid, std::move(记录));
	if (表.size() > 最多记录)
		while (表.size() > 保留记录) 表.erase(表.begin());
	return uid;
}

// --- Sounds

void 施法流程::播放起手音效(int cast_uid) {
	static constexpr struct {
		const char* 技能;
		Id 音效;
		double 延迟 = 0;
	} 音效表[] = {{"裂地斩", "SFX_SKILL_LIEDI_WINDUP"},   {"裂地斩", "SFX_SKILL_LIEDI_GROUND", 0.7},
	              {"铁壁反击", "SFX_SKILL_TIEBI_GUARD"},  {"断首突进", "SFX_SKILL_DUANSHOU_DASH"},
	              {"破甲重击", "SFX_SKILL_POJIA_WINDUP"}, {"战吼", "SFX_SKILL_ZHANHOU_CAST", 0.2},
	              {"恢复术", "SFX_SKILL_HUIFU_CAST"},     {"战术闪身", "SFX_SKILL_SHANSHEN_BACKSTEP"},
	              {"飓风横扫", "SFX_SKILL_JUFENG_START"}};
	auto& 技能 = *_释放器.状态->获取记录(cast_uid)->skill_data;
	if (技能.动画匹配名.text().starts_with("弓_")) return 播放音效(cast_uid, "SFX_WEAPON_BOW_DRAW", 0);
	for (auto& 项 : 音效表)
		if (技能.名称含有(项.技能)) 播放音效(cast_uid, 项.音效, 项.延迟);
	if (auto game = singleton<Game>(_释放器); game && 技能.名称含有("裂地斩")) game->触发裂地斩震动();
}

void 施法流程::播放音效(int cast_uid, Id 音效, double 延迟) {
	auto 播放 = [this, 音效, 位置 = _释放器.主人()->world_position()] {
		::播放音效(_释放器, 音效, 位置, 0, 0.025, 45);
	};
	if (延迟 <= 0) return 播放();
	after(_释放器, 延迟, [this, cast_uid, 播放] {
		auto 记录 = _释放器.状态->获取记录(cast_uid);
		if (记录 && (记录->submitted || _释放器.是否武器技能动画施法有效(cast_uid))) 播放();
	});
}

// --- Postponed casts

void 施法流程::设置延后条件(Object& 要求者, std::function<bool()> 条件) {
	清除延后条件(要求者);
	_延后要求.push_back({要求者, std::move(条件)});
}

void 施法流程::清除延后条件(const Object& 要求者) {
	std::erase_if(_延后要求, [&](auto& 每个) { return !每个.要求者 || 每个.要求者 == &要求者; });
	if (!须延后()) _延后技能.clear();
}

bool 施法流程::须延后() const {
	return std::ranges::any_of(_延后要求, [](auto& 每个) { return 每个.要求者 && 每个.条件(); });
}

void 施法流程::排空延后() {
	// Casts are stored by skill, not by slot, because the slot may have another skill by now.
	for (Id 标识 : std::exchange(_延后技能, {})) _释放器.cast_skill(_释放器.获取技能数据槽索引(标识), true);
}
