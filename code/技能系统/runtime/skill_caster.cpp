#include "code/技能系统/runtime/skill_caster.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/runtime/冷却调整.h"
#include "code/技能系统/runtime/命中响应.h"
#include "code/技能系统/runtime/圣遗物回声.h"
#include "code/技能系统/runtime/技能存档.h"
#include "code/技能系统/runtime/技能槽.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/效果提交.h"
#include "code/技能系统/runtime/施法流程.h"
#include "code/技能系统/runtime/核心控制器.h"
#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/技能系统/runtime/防守反击窗口.h"
#include "code/掉落/敌人掉落字段.h"
#include "code/核心/game.h"
#include "code/物品/物品定义.h"
#include "code/物品/装备组件.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SkillCaster, field_range("最大可占用技能槽数", 1, 12), field_range("自动释放检测间隔", 0.01, 5),
              field_range("技能释放重试延迟", 0, 2))

SkillCaster::SkillCaster()
    : 状态(std::make_unique<技能运行状态>()), 槽(std::make_unique<技能槽>(*this)),
      施法(std::make_unique<施法流程>(*this)), 动画(std::make_unique<武器技能动画>(*this)),
      提交(std::make_unique<效果提交>(*this)), 命中(std::make_unique<命中响应>(*this)),
      防守(std::make_unique<防守反击窗口>(*this)), 冷却(std::make_unique<冷却调整>(*this)),
      回声(std::make_unique<圣遗物回声>(*this)), 被动组(std::make_unique<被动技能组>(*this)),
      存档(std::make_unique<技能存档>(*this)) {}
SkillCaster::~SkillCaster() = default;

void SkillCaster::enter() {
	认识伙伴();
	parent()->child_entered.connect(*this, &SkillCaster::认识伙伴);
	if (状态->skill_instances.empty()) 设置技能列表(技能数据列表);
	被动组->同步();
	if (auto game = singleton<Game>(*this)) game->敌人死亡.connect(*this, &SkillCaster::宣告击败);
	if (auto 进程 = singleton<事件进程>(*this))
		进程->事件开始.connect(*this, [this](auto& 事件) { 被动组->遭遇开始(事件); });
	if (auto 属性 = 主人() ? 主人()->属性节点.get() : nullptr) {
		属性->致命一击被保留.connect(*this, &SkillCaster::倒下); // he has fallen, even if he is revived at once
		属性->死亡.connect(*this, &SkillCaster::倒下);
		属性->等待休息站复活状态变化.connect(*this, &SkillCaster::倒下);
	}
}

void SkillCaster::exit() {
	中断技能动作();
	被动组->全部卸下();
	回声->清空();
	状态->施法记录表.clear();
	_开关.clear();
}

void SkillCaster::fixed(double delta) {
	if (技能运行是否暂停()) return;
	动画->计时(delta);
	防守->计时(delta);
	回声->计时(delta);
	冷却->计时(delta);
	被动组->计时(delta);
	if (自动释放) 自动施法(delta);
}

void SkillCaster::自动施法(double delta) {
	if (是否施法锁定() || 动画->有待追加()) return;
	_自动释放倒计时 -= delta;
	if (_自动释放倒计时 > 0) return;
	_自动释放倒计时 = 自动释放检测间隔;
	for (int i = 0; auto 实例 = 获取技能实例(i); i++)
		if (实例->data->技能类型 != SkillType::被动 && 实例->can_cast() &&
		    !获取开关技能运行时(实例->data->获取skill_id()))
			cast_skill(i);
}

void SkillCaster::中断技能动作() {
	动画->中断();
	防守->取消();
}

void SkillCaster::倒下() {
	中断技能动作();
	for (auto& [标识, 运行时] : std::map(_开关))
		if (运行时.alive()) 运行时->停止开关(true);
}

void SkillCaster::调试日志(const SkillData* 技能, const char* 格式, ...) const {
	if (!输出调试日志) return;
	va_list 参数;
	va_start(参数, 格式);
	log_info("[SkillCaster] %s - %s", 技能 ? 技能->获取显示名称().c_str() : "未知技能",
	         formatted_list(格式, 参数).c_str());
	va_end(参数);
}

// --- Partners

装备组件* SkillCaster::获取装备组件() const {
	return _主人 && _主人->属性节点 ? _主人->属性节点->获取伙伴().装备.get() : nullptr;
}

// Every hit needs these nodes, so look them up only when a child is added.
void SkillCaster::认识伙伴() {
	_主人 = dynamic_cast<战斗者*>(parent());
	_核心 = parent()->child<核心控制器>("CoreController");
}

// --- Owned skills

std::span<const std::shared_ptr<SkillInstance>> SkillCaster::skill_instances() const { return 状态->skill_instances; }

SkillInstance* SkillCaster::获取技能实例(int 槽) const {
	return 槽 >= 0 && 槽 < int(状态->skill_instances.size()) ? 状态->skill_instances[std::size_t(槽)].get() : nullptr;
}

int SkillCaster::获取技能数据槽索引(Id 技能标识) const { return 槽->索引(技能标识); }

Res<SkillData> SkillCaster::获取拥有技能数据(Id 技能标识) const {
	auto 实例 = 获取技能实例(槽->索引(技能标识));
	return 实例 ? 实例->data : nullptr;
}

int SkillCaster::获取技能等级(Id 技能标识) const {
	auto 实例 = 获取技能实例(槽->索引(技能标识));
	return 实例 ? 实例->技能等级 : 0;
}

bool SkillCaster::是否技能满级(Id 技能标识) const {
	auto 实例 = 获取技能实例(槽->索引(技能标识));
	return 实例 && 实例->技能等级 >= 实例->data->获取最大等级();
}

std::vector<int> SkillCaster::获取可占用技能槽索引列表() const {
	std::vector<int> 列表;
	for (int i = 0; auto 实例 = 获取技能实例(i); i++)
		if (实例->data->占用技能槽 && int(列表.size()) < 最大可占用技能槽数) 列表.push_back(i);
	return 列表;
}

bool SkillCaster::是否可占用技能槽已满() const { return int(获取可占用技能槽索引列表().size()) >= 最大可占用技能槽数; }

std::vector<标签统计> SkillCaster::获取核心选择标签统计(double 主标签分值, double 副标签分值) const {
	return 槽->获取核心选择标签统计(主标签分值, 副标签分值);
}

// --- Learning

void SkillCaster::设置技能列表(std::span<const Res<SkillData>> 技能列表) {
	std::vector<std::shared_ptr<SkillInstance>> 新的;
	for (auto& 技能 : 技能列表) {
		Id 标识 = 技能->获取skill_id();
		if (std::ranges::count(新的, 标识, [](auto& 已有) { return 已有->data->获取skill_id(); })) continue;
		int 等级 = 获取技能等级(标识);
		if (auto 设定 = 技能等级表.find(标识); 等级 == 0 && 设定 != 技能等级表.end()) 等级 = 设定->second;
		新的.push_back(std::make_shared<SkillInstance>(技能, std::clamp(等级, 1, 技能->获取最大等级())));
	}
	中断技能动作();
	槽->重建(std::move(新的));
}

bool SkillCaster::添加技能(Res<SkillData> 技能, int 等级) { return 槽->添加(std::move(技能), 等级); }
bool SkillCaster::替换技能(int 槽号, Res<SkillData> 技能) { return 槽->替换(槽号, std::move(技能)); }
技能操作结果 SkillCaster::尝试获得技能(Res<SkillData> 技能) { return 槽->尝试获得(std::move(技能)); }
技能操作结果 SkillCaster::尝试升级技能(Id 技能标识) { return 槽->尝试升级(技能标识); }
技能操作结果 SkillCaster::尝试应用技能进阶(Id 来源技能标识, const Res<SkillEvolutionOptionData>& 选项) {
	return 槽->尝试进阶(来源技能标识, 选项);
}
技能选择结果 SkillCaster::尝试应用技能选择(const SkillOfferData& 选择) { return 槽->尝试应用选择(选择); }
技能操作结果 SkillCaster::调试获取技能(Res<SkillData> 技能) { return 槽->调试获取(std::move(技能)); }
技能操作结果 SkillCaster::调试设置技能等级(Res<SkillData> 技能, int 等级, bool 没有就获得) {
	return 槽->调试设置等级(std::move(技能), 等级, 没有就获得);
}
技能操作结果 SkillCaster::调试选择技能进阶分支(Res<SkillData> 来源, const Res<SkillEvolutionOptionData>& 选项,
                                               bool 没有就获得) {
	return 槽->调试选择分支(std::move(来源), 选项, 没有就获得);
}

// --- Casting

bool SkillCaster::cast_skill(int 槽号, bool 手动请求) { return 施法->cast_skill(槽号, 手动请求); }

bool SkillCaster::cast_skill_data(Res<SkillData> 技能) { return 施法->cast_skill_data(std::move(技能)); }

void SkillCaster::设置手动施法延后条件(Object& 要求者, std::function<bool()> 条件) {
	施法->设置延后条件(要求者, std::move(条件));
}
void SkillCaster::清除手动施法延后条件(const Object& 要求者) { 施法->清除延后条件(要求者); }
void SkillCaster::排空延后手动施法() { 施法->排空延后(); }

const 施法记录* SkillCaster::获取施法记录(int cast_uid) const { return 状态->获取记录(cast_uid); }

消耗支付结果 SkillCaster::询问消耗(const SkillInstance& 实例) const { return 施法->询问消耗(实例); }

// --- Animation clips

bool SkillCaster::是否武器技能动画施法有效(int cast_uid) const {
	return cast_uid > 0 && 动画->等待中的施法() == cast_uid;
}
bool SkillCaster::是否处于武器技能动作中() const { return 动画->等待中的施法() > 0 || 动画->有待追加(); }

bool SkillCaster::是否处于断首突进连斩中() const {
	auto 记录 = 获取施法记录(动画->等待中的施法());
	return 动画->有待追加() || (记录 && 记录->skill_data->名称含有("断首突进"));
}

bool SkillCaster::请求追加武器技能(const SkillContext& context, int 最大追加次数) {
	return 动画->请求追加(context, 最大追加次数);
}
void SkillCaster::取消职业技能动作() { 动画->取消职业技能动作(); }

// --- Effects, and events that they report

bool SkillCaster::提交技能效果(int cast_uid, bool 是否追加释放) { return 提交->提交技能效果(cast_uid, 是否追加释放); }
bool SkillCaster::提交外部技能效果(Res<SkillData> 技能, int 技能等级) {
	return 提交->提交外部技能效果(std::move(技能), 技能等级);
}
void SkillCaster::通知技能效果命中(const SkillContext& context) {
	if (context.skill_data) 被动组->技能释放(context);
}
void SkillCaster::报告核心充能事实(技能事实 事实) { 命中->报告核心充能事实(事实); }

void SkillCaster::报告核心充能事实(const SkillContext& context, Id 事实标识, Id source_system) {
	报告核心充能事实({.技能 = context.skill_data.get(),
	                  .技能等级 = context.skill_level,
	                  .编号 = context.effect_data.cast_uid,
	                  .事实标识 = 事实标识,
	                  .source_system = source_system,
	                  .禁止核心充能 = context.effect_data.禁止核心充能});
}

void SkillCaster::报告被动技能视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键 键) {
	命中->报告视觉触发(技能, 触发类型, 键);
}

// --- Hits

void SkillCaster::处理造成伤害前(Node& 目标, Record& 攻击数据) {
	auto 对象 = dynamic_cast<战斗者*>(&目标);
	if (对象 && 主人()) 命中->处理造成伤害前(*对象, 攻击数据);
}

void SkillCaster::通知造成有效命中(Node& 目标, const Record& 攻击数据, const HitResult& 结果) {
	auto 对象 = dynamic_cast<战斗者*>(&目标);
	if (对象 && 主人()) 命中->通知造成有效命中(*对象, 攻击数据, 结果);
}

void SkillCaster::通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果) {
	防守->通知完全免伤拦截(攻击数据, 结果);
}

double SkillCaster::获取物品掉落概率倍率(Node&, const Resource&, const Record&) { return 被动组->掉落概率倍率(); }

int SkillCaster::获取物品掉落额外数量(Node& 敌人, const Resource&, const Resource& 物品, const Record&) {
	auto 定义 = dynamic_cast<const 物品定义*>(&物品);
	return 定义 ? 被动组->掉落额外数量(敌人, *定义) : 0;
}

// Reports the kill in the fixed step in which the enemy dies. His reward is paid later, in a frame; if passives reacted
// only then, the fight would depend on the game speed.
void SkillCaster::宣告击败(Node& 敌人, const Record& 攻击数据) {
	auto 死者 = dynamic_cast<战斗者*>(&敌人);
	auto 掉落 = dynamic_cast<敌人掉落字段*>(&敌人);
	if (!死者 || !掉落 || !掉落->是否广播击败事件) return;
	被动组->敌人被击败(*死者, 攻击数据);
	敌人被击败(*死者, 攻击数据);
}

// --- The guard window

bool SkillCaster::开始防守反击窗口(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果) {
	return 防守->开始(context, 效果);
}
bool SkillCaster::是否处于防守反击窗口() const { return 防守->是否开启(); }
double SkillCaster::获取防守反击累计伤害() const { return 防守->累计伤害(); }

// --- Cool-downs

bool SkillCaster::缩短其他主动技能冷却(const SkillData& 除外, double 秒数) {
	return 冷却->改变([&](auto& 实例) { return 实例.data != &除外; }, [=](auto& 实例) { 实例.缩短当前冷却(秒数); });
}

bool SkillCaster::缩短全部主动技能剩余冷却比例(double 比例) {
	return 冷却->改变([](auto& 实例) { return 实例.data->占用技能槽; },
	                  [=](auto& 实例) { 实例.缩短当前冷却(实例.cooldown_left * std::clamp(比例, 0.0, 1.0)); });
}

bool SkillCaster::缩短全部占槽主动技能冷却(double 秒数) {
	return 冷却->改变([](auto& 实例) { return 实例.data->占用技能槽; }, [=](auto& 实例) { 实例.缩短当前冷却(秒数); });
}

bool SkillCaster::缩短施法冷却(int cast_uid, double 总时长倍率) { return 冷却->缩短施法冷却(cast_uid, 总时长倍率); }
bool SkillCaster::延长施法冷却(int cast_uid, double 总时长倍率) { return 冷却->延长施法冷却(cast_uid, 总时长倍率); }

void SkillCaster::设置技能冷却(int 槽号, double 秒数) {
	auto 实例 = 获取技能实例(槽号);
	if (!实例) return;
	实例->设置当前冷却(秒数);
	冷却->通知(槽号);
}
void SkillCaster::重置技能冷却(Id 技能标识) { 设置技能冷却(槽->索引(技能标识), 0); }

bool SkillCaster::请求圣遗物回声施法(int 槽号, Res<SkillData> 技能, int 技能等级, double 延迟时间, double 效果倍率) {
	return 回声->请求(槽号, std::move(技能), 技能等级, 延迟时间, 效果倍率);
}
void SkillCaster::取消全部圣遗物回声施法() { 回声->清空(); }

// --- Skills that run until they are switched off

void SkillCaster::注册开关技能运行时(const SkillData& 技能, 开关技能运行时& 运行时) {
	auto 之前 = 获取开关技能运行时(技能.获取skill_id());
	if (之前 && 之前 != &运行时) 之前->停止开关();
	_开关[技能.获取skill_id()] = 运行时;
	开关技能状态变化(技能, true);
}

void SkillCaster::注销开关技能运行时(const SkillData& 技能, const 开关技能运行时& 运行时) {
	if (获取开关技能运行时(技能.获取skill_id()) != &运行时) return;
	_开关.erase(技能.获取skill_id());
	开关技能状态变化(技能, false);
}

开关技能运行时* SkillCaster::获取开关技能运行时(Id 技能标识) const {
	auto 找到 = _开关.find(技能标识);
	return 找到 == _开关.end() ? nullptr : 找到->second.alive();
}

bool SkillCaster::是否开关技能开启中(Id 技能标识) const {
	auto 运行时 = 获取开关技能运行时(技能标识);
	return 运行时 && 运行时->是否开启中();
}

// --- Pauses and locks

// Adds or removes a source. Returns true if the list has got its first source or has lost its last one.
static bool 设置来源(std::vector<Id>& 来源列表, Id 来源标识, bool 是否启用) {
	bool 之前为空 = 来源列表.empty();
	std::erase(来源列表, 来源标识);
	if (是否启用 && !来源标识.empty()) 来源列表.push_back(来源标识);
	return 来源列表.empty() != 之前为空;
}

bool SkillCaster::技能运行是否暂停() const { return !状态->暂停来源.empty(); }
bool SkillCaster::是否施法锁定() const { return !状态->施法锁定来源.empty(); }

void SkillCaster::设置技能暂停来源(Id 来源标识, bool 是否暂停) {
	if (!设置来源(状态->暂停来源, 来源标识, 是否暂停)) return;
	if (是否暂停) {
		动画->退还未生效(); // the pause breaks off casts, so refund those without any effect yet
		中断技能动作();
	}
	技能暂停状态变化(技能运行是否暂停());
}

void SkillCaster::设置施法锁定来源(Id 来源标识, bool 是否锁定) {
	if (!设置来源(状态->施法锁定来源, 来源标识, 是否锁定) || !是否锁定) return;
	if (职业战斗控制器) 职业战斗控制器->取消未发射箭();
	中断技能动作();
}

// --- Checkpoints

void SkillCaster::准备存档() {
	动画->立即生效();
	即将存档();
}

Value SkillCaster::导出本局存档() const { return 存档->导出(); }
操作结果 SkillCaster::验证本局存档(const Value& 快照) const { return 存档->验证(快照); }
操作结果 SkillCaster::导入本局存档(const Value& 快照) { return 存档->导入(快照); }
