#include "code/技能系统/runtime/技能槽.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/冷却调整.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/技能系统/skill_charge_profile_data.h"

namespace {
constexpr int 进阶前等级 = 2, 进阶后等级 = 3;

int 合法等级(const SkillData& 技能, int 等级) { return std::clamp(等级, 1, 技能.获取最大等级()); }

技能操作结果 拒绝(Id 原因, Res<SkillData> 技能 = {}) {
	auto 结果 = 失败<技能操作结果>(原因);
	结果.skill_data = std::move(技能);
	return 结果;
}
}

int 技能槽::索引(Id 技能标识) const {
	auto& 实例 = _释放器.状态->skill_instances;
	auto 找到 = std::ranges::find(实例, 技能标识, [](auto& 一个) { return 一个->data->获取skill_id(); });
	return 找到 == 实例.end() ? -1 : int(找到 - 实例.begin());
}

bool 技能槽::添加(Res<SkillData> 技能, int 等级) {
	if (!技能 || 索引(技能->获取skill_id()) >= 0) return false;
	auto& 实例 = _释放器.状态->skill_instances;
	int 槽 = int(实例.size());
	实例.push_back(std::make_shared<SkillInstance>(技能, 合法等级(*技能, 等级)));
	_释放器.被动组->同步();
	宣告变化(槽);
	return true;
}

bool 技能槽::替换(int 槽, Res<SkillData> 技能) {
	auto 旧的 = _释放器.获取技能实例(槽);
	if (!技能 || !技能->占用技能槽 || !旧的 || !旧的->data->占用技能槽) return false;
	if (int 已在 = 索引(技能->获取skill_id()); 已在 >= 0 && 已在 != 槽) return false;
	_释放器.动画->放弃(*旧的);
	_释放器.状态->skill_instances[std::size_t(槽)] = std::make_shared<SkillInstance>(技能);
	_释放器.被动组->同步();
	宣告变化(槽);
	return true;
}

void 技能槽::重建(std::vector<std::shared_ptr<SkillInstance>> 新的) {
	_释放器.状态->skill_instances = std::move(新的);
	_释放器.被动组->同步();
	_释放器.技能槽变化();
	for (int 槽 = 0; 槽 < int(_释放器.状态->skill_instances.size()); 槽++) _释放器.冷却->通知(槽);
}

void 技能槽::宣告变化(int 槽) {
	_释放器.技能槽变化();
	_释放器.冷却->通知(槽);
}

void 技能槽::设置等级(int 槽, int 等级) {
	auto 实例 = _释放器.状态->skill_instances[std::size_t(槽)];
	实例->技能等级 = 合法等级(*实例->data, 等级);
	_释放器.被动组->同步();
	_释放器.技能等级变化(*实例->data, 实例->技能等级);
	宣告变化(槽);
}

技能操作结果 技能槽::当前(int 槽, Id 原因) const {
	技能操作结果 结果;
	auto& 实例 = *_释放器.状态->skill_instances[std::size_t(槽)];
	结果.reason = 原因;
	结果.skill_data = 实例.data;
	结果.slot_index = 槽;
	结果.new_level = 实例.技能等级;
	return 结果;
}

// --- Learning, upgrading and evolving

技能操作结果 技能槽::尝试获得(Res<SkillData> 技能) {
	if (!技能) return 拒绝("invalid_skill");
	if (索引(技能->获取skill_id()) >= 0) return 拒绝("duplicate", 技能);
	if (技能->占用技能槽 && _释放器.是否可占用技能槽已满()) return 拒绝("full", 技能);
	添加(技能, 1);
	return 当前(索引(技能->获取skill_id()), "added");
}

技能操作结果 技能槽::尝试升级(Id 技能标识) {
	int 槽 = 索引(技能标识);
	if (槽 < 0) return 拒绝("not_owned");
	auto& 实例 = *_释放器.状态->skill_instances[std::size_t(槽)];
	auto 不能 = [&](Id 原因) {
		auto 结果 = 当前(槽, 原因);
		结果.success = false;
		return 结果;
	};
	if (实例.技能等级 >= 实例.data->获取最大等级()) return 不能("max_level");
	if (实例.data->需要选择分支(实例.技能等级)) return 不能("requires_evolution");
	设置等级(槽, 实例.技能等级 + 1);
	return 当前(槽, "upgraded");
}

技能操作结果 技能槽::尝试进阶(Id 来源技能标识, const Res<SkillEvolutionOptionData>& 选项) {
	if (来源技能标识.empty() || !选项) return 拒绝("invalid_evolution_option");
	int 槽 = 索引(来源技能标识);
	if (槽 < 0) return 拒绝("not_owned");
	auto& 来源 = *_释放器.状态->skill_instances[std::size_t(槽)];
	if (来源.技能等级 != 进阶前等级) return 拒绝("invalid_source_level", 来源.data);
	auto 合法 = 来源.data->获取合法进阶选项();
	if (std::ranges::find(合法, 选项) == 合法.end()) return 拒绝("invalid_evolution_option", 来源.data);
	auto& 结果技能 = *选项->结果技能;
	if (结果技能.技能类型 != 来源.data->技能类型) return 拒绝("skill_type_mismatch", 来源.data);
	if (结果技能.占用技能槽 != 来源.data->占用技能槽) return 拒绝("slot_type_mismatch", 来源.data);
	if (结果技能.获取最大等级() < 进阶后等级) return 拒绝("invalid_result_level", 来源.data);
	if (索引(结果技能.获取skill_id()) >= 0) return 拒绝("duplicate_result_skill", 来源.data);
	return 进阶为(槽, 选项, "evolved");
}

// The skill stays in its slot, and its running cool-down goes on.
技能操作结果 技能槽::进阶为(int 槽, const Res<SkillEvolutionOptionData>& 选项, Id 原因) {
	auto 实例 = _释放器.状态->skill_instances[std::size_t(槽)];
	_释放器.动画->放弃(*实例);
	auto 来源 = std::exchange(实例->data, 选项->结果技能);
	实例->技能等级 = 进阶后等级;
	_释放器.被动组->同步();
	_释放器.技能已进阶(*来源, *选项->结果技能, 选项->分支标识);
	_释放器.技能等级变化(*选项->结果技能, 进阶后等级);
	宣告变化(槽);
	auto 结果 = 当前(槽, 原因);
	结果.source_skill = 来源;
	结果.branch_id = 选项->分支标识;
	return 结果;
}

技能选择结果 技能槽::尝试应用选择(const SkillOfferData& 选择) {
	auto 结果 = 失败<技能操作结果>("unsupported_offer_type");
	if (选择.选项类型 == OfferType::新技能) 结果 = 尝试获得(选择.技能数据);
	if (选择.选项类型 == OfferType::技能升级) 结果 = 尝试升级(选择.目标技能标识);
	if (选择.选项类型 == OfferType::技能分支) 结果 = 尝试进阶(选择.目标技能标识, 选择.进阶选项);
	return {结果, 选择, 结果.reason == Id("full")};
}

// --- Debug tools

技能操作结果 技能槽::调试获取(Res<SkillData> 技能) {
	if (!技能) return 拒绝("invalid_skill");
	bool 已有 = !添加(技能, 1);
	return 当前(索引(技能->获取skill_id()), 已有 ? Id("already_owned") : Id("added"));
}

技能操作结果 技能槽::调试设置等级(Res<SkillData> 技能, int 等级, bool 没有就获得) {
	if (!技能) return 拒绝("invalid_skill");
	if (索引(技能->获取skill_id()) < 0 && !没有就获得) return 拒绝("not_owned", 技能);
	int 槽 = 调试获取(技能).slot_index;
	设置等级(槽, 等级);
	return 当前(槽, "set");
}

技能操作结果 技能槽::调试选择分支(Res<SkillData> 来源, const Res<SkillEvolutionOptionData>& 选项, bool 没有就获得) {
	auto 合法 = 来源 ? 来源->获取合法进阶选项() : std::vector<Res<SkillEvolutionOptionData>>();
	if (std::ranges::find(合法, 选项) == 合法.end()) return 拒绝("invalid_evolution_option", 来源);
	if (int 槽 = 索引(选项->结果技能->获取skill_id()); 槽 >= 0) return 当前(槽, "already_selected");
	if (索引(来源->获取skill_id()) < 0) {
		std::vector<int> 同源;
		for (auto& 另一支 : 合法)
			if (int 槽 = 索引(另一支->结果技能->获取skill_id()); 槽 >= 0) 同源.push_back(槽);
		if (同源.size() > 1) return 拒绝("multiple_owned_branches", 来源);
		if (!同源.empty()) return 进阶为(同源.front(), 选项, "branch_switched");
		if (!没有就获得) return 拒绝("not_owned", 来源);
	}
	调试设置等级(来源, 进阶前等级, true);
	return 尝试进阶(来源->获取skill_id(), 选项);
}

// --- For the core altar

std::vector<标签统计> 技能槽::获取核心选择标签统计(double 主标签分值, double 副标签分值) const {
	std::vector<标签统计> 全部;
	for (auto& 实例 : _释放器.状态->skill_instances) {
		auto& 技能 = *实例->data;
		if (技能.是否被动类() || !技能.是否主动技能() || !技能.核心充能配置 || !技能.核心充能配置->允许核心选择)
			continue;
		std::set<Id> 已计;
		auto 计入 = [&](const SkillTagData& 标签, bool 是主标签) {
			if (标签.标识.empty() || 标签.关联核心标识.empty() || !已计.insert(标签.标识).second) return;
			auto 统计 = std::ranges::find(全部, 标签.标识, &标签统计::tag_id);
			if (统计 == 全部.end()) 统计 = 全部.insert(全部.end(), {标签.标识, 标签.关联核心标识});
			统计->score += std::max(是主标签 ? 主标签分值 : 副标签分值, 0.0);
			(是主标签 ? 统计->primary_count : 统计->secondary_count)++;
			for (auto 规则 : 技能.核心充能配置->获取有效规则())
				if (规则->标签->标识 == 标签.标识) 统计->energy_total += 规则->能量值;
		};
		for (auto& 标签 : 技能.核心充能配置->获取标签列表(ChargeRole::主标签)) 计入(*标签, true);
		for (auto& 标签 : 技能.核心充能配置->获取标签列表(ChargeRole::副标签)) 计入(*标签, false);
	}
	return 全部;
}
