#include "code/状态系统/status_controller.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/status_instance.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(StatusController, field_range("状态快照间隔", 0.02, 1))

namespace {
template <class 调用> void 每个效果(Res<StatusData> 数据, 调用 做) {
	for (auto& 效果 : 数据->效果列表)
		if (效果) 做(*效果);
}

Id 生成运行时标识(const StatusData& 数据, const Object* 来源) {
	if (数据.叠加规则 != 叠加规则枚举::来源独立) return 数据.状态标识;
	return Id(数据.状态标识.str() + "@" + std::to_string(来源 ? 来源->object_id() : 0));
}
}

struct StatusController::申请 {
	Res<StatusData> 数据;
	double 时长, 强度;
	Object* 来源;
	状态上下文 上下文;
};

void StatusController::ready() {
	if (auto 属性 = 获取属性节点()) 属性->死亡.connect(*this, &StatusController::处理死亡);
	set_fixed_enabled(!_状态.empty());
}

Stats* StatusController::获取属性节点() {
	if (!属性节点 && parent()) 属性节点 = parent()->child<Stats>("Stats");
	return 属性节点.get();
}

战斗者* StatusController::获取战斗者() const { return dynamic_cast<战斗者*>(parent()); }

// --- Adding statuses

添加状态结果 StatusController::添加状态(Res<Resource> 状态数据, double 持续时间, Object* 来源, 状态上下文 上下文,
                                        std::optional<double> 强度覆盖) {
	auto 数据 = 状态数据.as<StatusData>();
	if (!数据 || !数据->是否有效()) return 失败<添加状态结果>("invalid_status");
	double 时长 = 持续时间 < 0 ? 数据->默认持续时间 : 持续时间;
	if (!(时长 > 0)) return 失败<添加状态结果>("invalid_duration");
	return 施加(生成运行时标识(*数据, 来源), {数据, 时长, 强度覆盖.value_or(数据->状态强度), 来源, std::move(上下文)});
}

添加状态结果 StatusController::施加(Id 运行时标识, const 申请& 新) {
	auto 已有 = 查找(运行时标识);
	return 已有 ? 合并(*已有, 新) : 加入(运行时标识, 新);
}

添加状态结果 StatusController::加入(Id 运行时标识, const 申请& 新) {
	auto 状态 = std::make_shared<StatusInstance>();
	状态->状态数据 = 新.数据;
	状态->运行时标识 = 运行时标识;
	状态->剩余时间 = 状态->总持续时间 = 新.时长;
	状态->状态强度 = 新.强度;
	状态->技能上下文 = 新.上下文;
	状态->来源 = 新.来源;
	_状态.push_back(状态);
	set_fixed_enabled(true);
	每个效果(新.数据, [&](auto& 效果) { 效果.应用(*this, *状态); });

	添加状态结果 结果;
	结果.added = true;
	结果.snapshot = 状态->获取快照();
	状态添加(结果.snapshot);
	if (新.数据->状态标识 == 晕眩状态标识) 播放添加音效();
	通知列表变化();
	return 结果;
}

添加状态结果 StatusController::合并(StatusInstance& 状态, const 申请& 新) {
	auto 规则 = 新.数据->叠加规则;
	bool 覆盖 = 规则 == 叠加规则枚举::更强覆盖;
	if (规则 == 叠加规则枚举::忽略重复 || (覆盖 && 新.强度 < 状态.状态强度)) {
		auto 结果 = 失败<添加状态结果>(覆盖 ? Id("weaker") : Id("duplicate"));
		结果.snapshot = 状态.获取快照();
		return 结果;
	}
	bool 重新应用 = 覆盖 || 状态.状态数据 != 新.数据;
	if (重新应用) 每个效果(状态.状态数据, [&](auto& 效果) { 效果.移除(*this, 状态); });

	状态.剩余时间 = 规则 == 叠加规则枚举::延长时间 ? 状态.剩余时间 + 新.时长 : 新.时长;
	状态.总持续时间 = 状态.剩余时间;
	if (规则 == 叠加规则枚举::叠层并刷新) 状态.当前层数 = std::min(状态.当前层数 + 1, std::max(新.数据->最大层数, 1));
	if (覆盖) 状态.当前层数 = 1;
	if (覆盖 || 新.来源) 状态.来源 = 新.来源;
	状态.状态数据 = 新.数据;
	状态.状态强度 = 新.强度;
	状态.技能上下文 = 新.上下文;

	每个效果(新.数据, [&](auto& 效果) { 重新应用 ? 效果.应用(*this, 状态) : 效果.刷新(*this, 状态); });
	return 完成合并(状态);
}

添加状态结果 StatusController::完成合并(const StatusInstance& 状态) {
	添加状态结果 结果;
	结果.snapshot = 状态.获取快照();
	状态更新(结果.snapshot);
	通知列表变化();
	return 结果;
}

void StatusController::播放添加音效() const {
	constexpr Id 音效 = "SFX_STATUS_STUN";
	constexpr int 最小间隔毫秒 = 80;
	if (auto 角色 = dynamic_cast<Node2D*>(parent()))
		播放音效(*this, 音效, 角色->world_position(), 0, 0, 最小间隔毫秒);
	else
		播放音效(*this, 音效, 0, 0, 最小间隔毫秒);
}

// --- Removing statuses

bool StatusController::移除状态(Id 状态标识, Id 原因) {
	return 移除符合(原因, [&](const StatusInstance& 状态) { return 状态.状态数据->状态标识 == 状态标识; });
}

void StatusController::清除全部状态(Id 原因, bool 只清除死亡状态) {
	移除符合(原因, [&](const StatusInstance& 状态) { return !只清除死亡状态 || 状态.状态数据->死亡时清除; });
}

void StatusController::清除减益状态(Id 原因) {
	移除符合(原因, [](const StatusInstance& 状态) { return 状态.状态数据->状态类型 == 状态类型枚举::减益; });
}

template <class 条件> bool StatusController::移除符合(Id 原因, 条件 符合) {
	std::vector<实例> 目标;
	std::ranges::copy_if(_状态, std::back_inserter(目标), [&](const 实例& 状态) { return 符合(*状态); });
	bool 有移除 = false;
	for (auto& 状态 : 目标) 有移除 |= 移除实例(状态, 原因);
	if (有移除) 通知列表变化();
	return 有移除;
}

bool StatusController::移除实例(const 实例& 状态, Id 原因) {
	// Erase the status before its effects undo their changes, because the fighter may get the same status again
	// meanwhile.
	if (!std::erase(_状态, 状态)) return false;
	if (_状态.empty()) set_fixed_enabled(false);
	每个效果(状态->状态数据, [&](auto& 效果) { 效果.移除(*this, *状态); });
	状态移除(状态->状态数据->状态标识, 原因);
	return true;
}

void StatusController::处理死亡() {
	_死亡时持有.clear();
	for (auto& 状态 : _状态)
		if (状态->状态数据->死亡时清除) _死亡时持有.push_back(状态->状态数据->状态标识);
	清除全部状态("death", true);
}

// --- Fixed steps

void StatusController::fixed(double delta) {
	_步内 = _状态;
	for (auto& 状态 : _步内) {
		if (!仍在(状态)) continue;
		if (!状态->状态数据->由来源控制结束) {
			状态->剩余时间 -= delta;
			if (状态->剩余时间 < TimePassed::rounding) 状态->剩余时间 = 0;
		}
		更新效果(状态, delta);
	}
	bool 有到期 = false;
	for (auto& 状态 : _步内)
		if (!状态->状态数据->由来源控制结束 && 状态->剩余时间 <= 0) 有到期 |= 移除实例(状态, "expired");
	_步内.clear();
	if (有到期) 通知列表变化();

	_快照计时 += delta;
	if (_快照计时 < 状态快照间隔 - TimePassed::rounding) return;
	_快照计时 = 0;
	发送快照();
}

// Updates the status's effects, but stops as soon as one of them has ended the status or replaced its data.
void StatusController::更新效果(const 实例& 状态, double delta) {
	auto 数据 = 状态->状态数据;
	for (auto& 效果 : 数据->效果列表)
		if (效果 && 仍在(状态) && 状态->状态数据 == 数据) 效果->更新(*this, *状态, delta);
}

void StatusController::发送快照() {
	if (状态更新.has_listeners()) {
		_步内 = _状态;
		for (auto& 状态 : _步内) 状态更新(状态->获取快照());
		_步内.clear();
	}
	通知列表变化();
}

void StatusController::通知列表变化() {
	if (!状态列表变化.has_listeners()) return;
	// Take the list out of `_列表` while the listeners run: if a listener changes the statuses, this function is called
	// again.
	auto 列表 = std::exchange(_列表, {});
	填写列表(列表);
	状态列表变化(列表);
	_列表 = std::move(列表);
}

void StatusController::填写列表(std::vector<状态快照>& 列表) const {
	列表.clear();
	for (auto& 状态 : _状态) 列表.push_back(状态->获取快照());
	std::ranges::sort(列表, {}, [](const 状态快照& 快照) { return std::pair(快照.data->显示优先级, 快照.runtime_id); });
}

// --- Queries

bool StatusController::死亡时持有状态(Id 状态标识) const { return std::ranges::count(_死亡时持有, 状态标识); }

const StatusInstance* StatusController::获取状态实例(Id 状态标识) const {
	for (auto& 状态 : _状态)
		if (状态->状态数据->状态标识 == 状态标识) return 状态.get();
	return nullptr;
}

std::vector<状态快照> StatusController::获取状态列表() const {
	std::vector<状态快照> 列表;
	填写列表(列表);
	return 列表;
}

double StatusController::获取消耗品恢复倍率(Id 恢复类型) const {
	double 倍率 = 1;
	for (auto& 状态 : _状态)
		每个效果(状态->状态数据, [&](auto& 效果) { 倍率 *= std::max(效果.获取消耗品恢复倍率(恢复类型, *状态), 0.0); });
	return 倍率;
}

StatusController::实例 StatusController::查找(Id 运行时标识) const {
	auto 找到 = std::ranges::find(_状态, 运行时标识, &StatusInstance::运行时标识);
	return 找到 == _状态.end() ? nullptr : *找到;
}

bool StatusController::仍在(const 实例& 状态) const { return std::ranges::find(_状态, 状态) != _状态.end(); }

// --- Checkpoints

// One status from a checkpoint, with its StatusData looked up.
struct StatusController::存档条目 {
	Res<StatusData> 数据;
	double 剩余时间 = 0, 总持续时间 = 0, 强度 = 1;
	int 层数 = 1;
	状态上下文 上下文;
};

struct StatusController::存档内容 {
	操作结果 结果;
	std::vector<存档条目> 条目;
	std::vector<std::string> 警告; // one for each status that was left out
};

Value StatusController::导出本局存档() const {
	Value::List 列表;
	for (auto& 状态 : _状态) {
		auto& 数据 = *状态->状态数据;
		if (数据.存档策略 != 存档策略枚举::保存运行实例) continue;
		Value::Dict 上下文{{"skill_effect_multiplier", 状态->技能上下文.技能效果倍率}};
		列表.push_back(Value::Dict{{"status_id", 数据.状态标识},
		                           {"resource_path", 数据.path()},
		                           {"remaining", 状态->剩余时间},
		                           {"duration", 状态->总持续时间},
		                           {"stacks", 状态->当前层数},
		                           {"strength", 状态->状态强度},
		                           {"context", std::move(上下文)}});
	}
	return Value::Dict{{"statuses", std::move(列表)}};
}

StatusController::存档内容 StatusController::读取存档(const Value& 快照) const {
	存档内容 内容;
	auto& 段 = 快照["statuses"];
	if (段.is_null()) return 内容;
	auto 列表 = 段.as_list();
	if (!列表) {
		内容.结果 = 失败("invalid_status_list");
		return 内容;
	}
	auto& 资源 = tree()->resources();
	for (std::size_t i = 0; i < 列表->size(); i++) {
		const Value& 存档 = (*列表)[i];
		Id 路径(存档.get("resource_path", ""));
		auto 数据 = 资源.exists(路径) ? 资源.load<StatusData>(路径) : nullptr;
		if (!存档.as_dict())
			内容.警告.push_back("状态存档第" + std::to_string(i) + "项格式无效，已跳过");
		else if (!资源.exists(路径))
			内容.警告.push_back("状态资源缺失，已跳过：" + 路径.str());
		else if (!数据 || !数据->是否有效())
			内容.警告.push_back("状态资源无效，已跳过：" + 路径.str());
		else if (数据->存档策略 == 存档策略枚举::保存运行实例)
			内容.条目.push_back(读取条目(数据, 存档));
	}
	return 内容;
}

StatusController::存档条目 StatusController::读取条目(const Res<StatusData>& 数据, const Value& 存档) {
	存档条目 条目{.数据 = 数据, .强度 = 存档.get("strength", 数据->状态强度)};
	条目.剩余时间 = std::max(存档.get("remaining", 0.0), 0.0);
	条目.总持续时间 = std::max(存档.get("duration", 条目.剩余时间), 条目.剩余时间);
	条目.层数 = int(std::clamp<std::int64_t>(存档.get("stacks", 1), 1, std::max(数据->最大层数, 1)));
	条目.上下文.技能效果倍率 = std::max(存档["context"].get("skill_effect_multiplier", 1.0), 0.0);
	return 条目;
}

操作结果 StatusController::验证本局存档(const Value& 快照) const { return 读取存档(快照).结果; }

操作结果 StatusController::导入本局存档(const Value& 快照) {
	auto 内容 = 读取存档(快照);
	if (!内容.结果) return 内容.结果;
	for (auto& 警告 : 内容.警告) log_warning("[StatusController] %s", 警告.c_str());
	清除全部状态("checkpoint_restore");
	for (auto& 条目 : 内容.条目)
		if (条目.剩余时间 > 0) 恢复(条目);
	return {};
}

// Restores one status. Checkpoints don't store who gave it. If a fighter had the same status from several sources, the
// restored statuses get numbers instead of the sources' ids.
void StatusController::恢复(const 存档条目& 条目) {
	Id 标识 = 生成运行时标识(*条目.数据, nullptr);
	if (条目.数据->叠加规则 == 叠加规则枚举::来源独立)
		for (int i = 2; 查找(标识); i++) 标识 = Id(条目.数据->状态标识.str() + "@0-" + std::to_string(i));
	if (!施加(标识, {条目.数据, 条目.剩余时间, 条目.强度, nullptr, 条目.上下文})) return;
	auto 状态 = 查找(标识);
	if (!状态) return;
	状态->总持续时间 = 条目.总持续时间;
	状态->当前层数 = 条目.层数;
	每个效果(状态->状态数据, [&](auto& 效果) { 效果.刷新(*this, *状态); });
	完成合并(*状态);
}
