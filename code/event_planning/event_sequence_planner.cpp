#include "code/event_planning/event_sequence_planner.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/event_planning/ordered_random_event_slot_data.h"
#include "code/event_planning/派生种子.h"
#include "engine/system/random.h"
#include "engine/system/text.h"

namespace {
bool 是敌人事件(const EncounterEventResource& 事件) { return 事件.事件类型 == EventType::ENEMY; }
bool 是设施事件(const EncounterEventResource& 事件) {
	return 事件.事件类型 == EventType::REST_STATION || 事件.事件类型 == EventType::SHOP ||
	       事件.事件类型 == EventType::MAGIC_FORGE;
}
bool 是悬赏事件(const EncounterEventResource& 事件) { return 事件.获取事件唯一标识() == "monster_bounty"; }

// Checks the rules for a sequence of events, which are added one by one.
class 顺序检查 {
public:
	void 加入(const EncounterEventResource& 事件) {
		_非战斗 = 是敌人事件(事件) ? 0 : _非战斗 + 1;
		if (_非战斗 > 2 && 非战斗过多 < 0) 非战斗过多 = _数量;
		bool 设施 = 是设施事件(事件);
		if (设施 && _前一个是设施 && 设施相邻 < 0) 设施相邻 = _数量 - 1;
		_前一个是设施 = 设施;
		_数量++;
	}
	bool 通过() const { return 非战斗过多 < 0 && 设施相邻 < 0; }

	int 非战斗过多 = -1; // index of the first event that is the third in a row without a fight; −1: none
	int 设施相邻 = -1;   // index of the first facility that is directly followed by another one; −1: none

private:
	int _数量 = 0, _非战斗 = 0;
	bool _前一个是设施 = false;
};

编排结果 编排失败(Id 原因, 编排结果::位置 位置, std::string 说明) {
	auto 结果 = 失败<编排结果>(原因);
	结果.at = 位置;
	结果.warnings.push_back(std::move(说明));
	return 结果;
}

// One stage while it is being planned.
class 阶段草稿 {
public:
	阶段草稿(const EventStageProfileData& 阶段, int 阶段索引) : _阶段(阶段), _阶段索引(阶段索引) {}

	// Returns the failure, or nothing if all went well.
	std::optional<编排结果> 放入保底事件(std::int64_t 随机种子);
	void 插入随机事件(Random& 随机, int 剩余配额);
	void 写入(编排结果& 结果) const;

private:
	// The events of the stage are sorted by this pair. For a fixed event it is the index of the event and −1. For an
	// inserted event it is the index of the fixed event before it and the number of its insertion point.
	using 次序 = std::pair<int, int>;
	struct 已放事件 {
		次序 处;
		Res<EncounterEventResource> 事件;
		Id 来源, 槽位标识, 插入点标识;
	};
	struct 插入点 {
		const EventInsertionPointData* 数据;
		int 已放 = 0;
	};

	const EventStageProfileData& _阶段;
	const int _阶段索引;
	std::vector<已放事件> _事件; // in the order of the stage
	std::vector<插入点> _插入点;
	int _保底数量 = 0, _槽位数量 = 0, _目标数量 = 0, _应插入 = 0, _已插入 = 0;

	void 读取插入点();
	int 抽取阶段目标数量(Random& 随机) const;
	std::vector<int> 获取可用插入点(const RandomEventPoolEntryData& 候选) const;
	std::size_t 插入位置(int 点) const;
	bool 插入点之后是敌人(int 点) const;
	bool 插入后顺序规则有效(std::size_t 位置, const EncounterEventResource& 新事件) const;
};

std::optional<编排结果> 阶段草稿::放入保底事件(std::int64_t 随机种子) {
	auto 槽数据 = [](auto& 事件) { return dynamic_cast<const OrderedRandomEventSlotData*>(事件.get()); };
	for (auto& 保底 : _阶段.获取有效保底事件()) {
		int 位置 = _保底数量++;
		auto 槽 = 槽数据(保底);
		if (!槽) {
			_事件.push_back({{位置, -1}, 保底, {}, {}, {}});
			continue;
		}
		auto 失败于此 = [&](Id 原因) {
			return 编排失败(原因, {_阶段.阶段标识, _阶段索引, 位置, 槽->槽位标识},
			                _阶段.阶段标识.str() + " " + std::to_string(位置) + ": " + 槽->获取提示文本());
		};
		if (槽->槽位标识.empty()) return 失败于此("missing_ordered_slot_id");
		if (std::ranges::find(_事件, 槽->槽位标识, &已放事件::槽位标识) != _事件.end())
			return 失败于此("duplicate_ordered_slot_id");

		std::vector<double> 权重;
		for (auto& 候选 : 槽->候选事件列表) {
			if (槽数据(候选.事件资源)) return 失败于此("nested_ordered_slot");
			权重.push_back(候选.是否可参与抽取() ? 候选.相对权重 : 0);
		}
		// Each slot has its own random generator. So changes to other stages and pools don't change what is drawn here.
		Random 随机(派生种子(随机种子, 位置 * 104729, {_阶段.阶段标识.text(), "|", 槽->槽位标识.text()}));
		auto 抽中 = 随机.pick(权重);
		auto 事件 = 抽中 ? 槽->候选事件列表[*抽中].事件资源 : 槽->保底事件;
		if (槽数据(事件)) return 失败于此("nested_ordered_slot_fallback");
		if (!事件 || !事件->是否有效()) return 失败于此("ordered_slot_has_no_valid_event");
		_事件.push_back({{位置, -1}, 事件, "ordered_slot", 槽->槽位标识, {}});
		_槽位数量++;
	}
	return {};
}

void 阶段草稿::读取插入点() {
	for (auto& 数据 : _阶段.随机插入点) {
		if (!数据.是否启用 || 数据.插入点标识.empty()) continue;
		auto 已有 = std::ranges::find(_插入点, 数据.插入点标识, [](auto& 点) { return 点.数据->插入点标识; });
		if (已有 != _插入点.end())
			已有->数据 = &数据;
		else
			_插入点.push_back({&数据});
	}
	std::erase_if(_插入点, [&](auto& 点) { return 点.数据->位于保底事件之后索引 >= _保底数量; });
}

// Draws how many events the stage should have. Numbers near the median are likelier: with a spread of 2, the five
// possible numbers have the weights 1, 2, 3, 2 and 1.
int 阶段草稿::抽取阶段目标数量(Random& 随机) const {
	int 浮动 = std::max(_阶段.阶段事件数量浮动, 0), 偏移 = 0;
	if (浮动 > 0) {
		std::vector<double> 权重;
		for (int i = -浮动; i <= 浮动; i++) 权重.push_back(浮动 + 1 - std::abs(i));
		偏移 = int(*随机.pick(权重)) - 浮动;
	}
	return std::max(_阶段.阶段事件中位数量 + 偏移, 1);
}

void 阶段草稿::插入随机事件(Random& 随机, int 剩余配额) {
	_目标数量 = 抽取阶段目标数量(随机);
	_应插入 = std::max(std::min({_目标数量 - _保底数量, _阶段.当前阶段最大随机事件数量, 剩余配额}), 0);
	if (_应插入 == 0) return;
	读取插入点();
	std::vector<const RandomEventPoolEntryData*> 候选池;
	for (auto& 候选 : _阶段.随机事件池)
		if (候选.是否有效() && !获取可用插入点(候选).empty()) 候选池.push_back(&候选);
	auto 不再抽取 = [&](Id 事件标识) {
		if (_阶段.禁止阶段内事件重复)
			std::erase_if(候选池, [&](auto 候选) { return 候选->获取事件唯一标识() == 事件标识; });
	};
	for (auto& 已放 : _事件) 不再抽取(已放.事件->获取事件唯一标识());

	for (; _已插入 < _应插入; _已插入++) {
		std::vector<std::vector<int>> 可用;
		std::vector<double> 权重;
		for (auto 候选 : 候选池) {
			可用.push_back(获取可用插入点(*候选));
			权重.push_back(可用.back().empty() ? 0 : 候选->基础权重);
		}
		auto 抽中 = 随机.pick(权重);
		if (!抽中) break;
		auto& 候选 = *候选池[*抽中];
		int 点 = 随机.one_of(可用[*抽中]);
		auto& 数据 = *_插入点[点].数据;
		_事件.insert(_事件.begin() + std::ptrdiff_t(插入位置(点)),
		             {{数据.位于保底事件之后索引, 点}, 候选.事件资源, "insertion_pool", {}, 数据.插入点标识});
		_插入点[点].已放++;
		不再抽取(候选.获取事件唯一标识());
	}
}

std::vector<int> 阶段草稿::获取可用插入点(const RandomEventPoolEntryData& 候选) const {
	std::vector<int> 可用;
	for (int i = 0; i < int(_插入点.size()); i++) {
		auto& 点 = *_插入点[i].数据;
		if (_插入点[i].已放 < 点.最大插入数量 && 候选.是否允许插入点(点.插入点标识) && 点.是否允许分类(候选.事件分类) &&
		    !(候选.禁止出现在首领之前 && 点.是否首领前插入点) && (!候选.必须紧接敌人遭遇 || 插入点之后是敌人(i)) &&
		    插入后顺序规则有效(插入位置(i), *候选.事件资源))
			可用.push_back(i);
	}
	return 可用;
}

// Returns where in `_事件` the next event of this insertion point goes: after the events that are already there.
std::size_t 阶段草稿::插入位置(int 点) const {
	auto 后一个 = std::ranges::upper_bound(_事件, 次序(_插入点[点].数据->位于保底事件之后索引, 点), {}, &已放事件::处);
	return std::size_t(后一个 - _事件.begin());
}

// Whether the next fixed event after this insertion point is a fight. Inserted events in between are ignored.
bool 阶段草稿::插入点之后是敌人(int 点) const {
	auto 下一个 = std::ranges::find(_事件, 次序(_插入点[点].数据->位于保底事件之后索引 + 1, -1), &已放事件::处);
	return 下一个 != _事件.end() && 是敌人事件(*下一个->事件);
}

bool 阶段草稿::插入后顺序规则有效(std::size_t 位置, const EncounterEventResource& 新事件) const {
	顺序检查 检查;
	for (std::size_t i = 0; i < _事件.size(); i++) {
		if (i == 位置) 检查.加入(新事件);
		检查.加入(*_事件[i].事件);
	}
	if (位置 == _事件.size()) 检查.加入(新事件);
	return 检查.通过();
}

void 阶段草稿::写入(编排结果& 结果) const {
	顺序检查 检查;
	for (auto& [处, 事件, 来源, 槽位标识, 插入点标识] : _事件) {
		检查.加入(*事件);
		结果.sequence.push_back(事件);
		结果.entries.push_back({事件->获取事件唯一标识(), 事件->获取提示文本(), _阶段.阶段标识, _阶段.阶段显示名称,
		                        _阶段索引, !来源.empty(), 来源, 槽位标识, 插入点标识});
	}
	结果.stages.push_back(
	    {_阶段.阶段标识, _阶段.阶段显示名称, _阶段索引, _目标数量, int(_事件.size()), _保底数量, _槽位数量, _已插入});
	结果.ordered_random_count += _槽位数量;
	结果.inserted_random_count += _已插入;

	std::string 阶段名 = "阶段“" + _阶段.阶段显示名称 + "”";
	if (_已插入 < _应插入) 结果.warnings.push_back(阶段名 + formatted("仅插入%d/%d个随机事件", _已插入, _应插入));
	if (检查.非战斗过多 >= 0) 结果.warnings.push_back(阶段名 + "存在超过2个连续非战斗事件");
}

// Checks the rules that concern several stages. Some of these rules can only be broken by events that were drawn at
// random. They are skipped if the run has no such events.
std::optional<编排结果> 检查整局(const 编排结果& 结果) {
	auto& 条目 = 结果.entries;
	auto 失败于 = [&](Id 原因, int 位置) {
		std::string 说明;
		for (int i = std::max(位置 - 1, 0); i < std::min(位置 + 2, int(条目.size())); i++)
			说明 += (说明.empty() ? "" : ", ") + std::to_string(i) + " " + 条目[i].stage_id.str() + "/" +
			        条目[i].event_id.str();
		return 编排失败(原因, {.event_index = 位置}, std::move(说明));
	};
	顺序检查 检查;
	for (int i = 0; i < int(条目.size()); i++) {
		检查.加入(*结果.sequence[i]);
		if (结果.sequence[i]->是否通关事件 && i + 1 < int(条目.size())) return 失败于("victory_event_not_last", i);
	}
	if (结果.inserted_random_count > 0) {
		if (检查.非战斗过多 >= 0) return 失败于("too_many_consecutive_non_combat_events", 检查.非战斗过多);
		if (检查.设施相邻 >= 0) return 失败于("adjacent_facility_events", 检查.设施相邻);
	}
	if (结果.ordered_random_count > 0)
		for (int i = 0; i < int(条目.size()); i++)
			if (是悬赏事件(*结果.sequence[i]) && (i + 1 == int(条目.size()) || !是敌人事件(*结果.sequence[i + 1])))
				return 失败于("bounty_not_followed_by_combat", i);
	return {};
}
}

编排结果 EventSequencePlanner::生成本局事件序列(const EventDifficultyProfileData* 难度配置,
                                                std::int64_t 随机种子) const {
	auto 阶段列表 = 难度配置 ? 难度配置->获取有效阶段配置() : std::vector<const EventStageProfileData*>();
	if (阶段列表.empty() || 难度配置->难度标识.empty()) return 失败<编排结果>("invalid_profile");
	编排结果 结果;
	结果.reason = "generated";
	结果.seed = 随机种子;
	结果.difficulty_id = 难度配置->难度标识;
	结果.difficulty_name = 难度配置->难度显示名称;

	Random 随机{std::uint64_t(随机种子)};
	for (auto 阶段 : 阶段列表) {
		阶段草稿 草稿(*阶段, int(结果.stages.size()));
		if (auto 失败 = 草稿.放入保底事件(随机种子)) return *失败;
		草稿.插入随机事件(随机, std::max(难度配置->总体最大随机事件数量 - 结果.inserted_random_count, 0));
		草稿.写入(结果);
	}
	if (auto 失败 = 检查整局(结果)) return *失败;

	for (int i = 0; auto& 条目 : 结果.entries) {
		条目.global_index = i;
		条目.event_instance_id = std::to_string(随机种子) + ":" + std::to_string(i) + ":" + 条目.event_id.str();
		条目.event_seed = 派生种子(随机种子, i * 7919, {条目.event_id.text()});
		i++;
	}
	return 结果;
}
