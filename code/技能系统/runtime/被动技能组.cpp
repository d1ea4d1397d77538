#include "code/技能系统/runtime/被动技能组.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/命中响应.h"
#include "code/技能系统/runtime/技能运行状态.h"

template <class 调用> void 被动技能组::每个(调用 做, bool 暂停时也做) {
	if (_释放器.技能运行是否暂停() && !暂停时也做) return;
	for (std::size_t i = 0; i < _全部.size(); i++) {
		auto 一个 = _全部[i];
		做(*一个);
	}
}

void 被动技能组::同步() {
	// An evolved skill keeps its instance, so compare the skill's id and its passives.
	auto 仍拥有 = [&](被动运行时& 一个) {
		auto 实例 = _释放器.获取技能实例(_释放器.获取技能数据槽索引(一个.技能标识));
		return 实例 && std::ranges::count(实例->data->被动效果列表, 一个.定义);
	};
	for (std::size_t i = 0; i < _全部.size();) {
		auto 一个 = _全部[i];
		if (仍拥有(*一个)) {
			i++;
			continue;
		}
		_全部.erase(_全部.begin() + std::ptrdiff_t(i));
		卸下(*一个);
	}
	if (!_释放器.主人() || !_释放器.主人()->属性节点) return;
	for (auto& 实例 : std::vector(_释放器.状态->skill_instances))
		for (auto& 定义 : std::vector(实例->data->被动效果列表)) 装上(实例, 定义);
}

void 被动技能组::装上(const std::shared_ptr<SkillInstance>& 实例, const Res<PassiveSkillEffectData>& 定义) {
	Id 标识 = 实例->data->获取skill_id();
	auto 已有 = std::ranges::find_if(_全部, [&](auto& 一个) { return 一个->技能标识 == 标识 && 一个->定义 == 定义; });
	if (已有 != _全部.end()) {
		auto 一个 = *已有;
		一个->实例 = 实例;
		一个->更新加成();
		return;
	}
	std::shared_ptr<被动运行时> 新的 = 定义->创建运行时();
	新的->释放器 = &_释放器;
	新的->实例 = 实例;
	新的->定义 = 定义;
	新的->技能标识 = 标识;
	新的->来源 = Id(标识.str() + ":被动" + std::to_string(++_来源编号));
	_全部.push_back(新的);
	新的->on_attach();
	新的->更新加成();
}

// Ends the passive's connections before it undoes its changes, so that it doesn't react to these.
void 被动技能组::卸下(被动运行时& 一个) {
	ConnectionBase::end_all(一个);
	一个.on_detach();
	一个.收回加成();
}

void 被动技能组::全部卸下() {
	for (auto& 一个 : std::exchange(_全部, {})) 卸下(*一个);
	_释放器.命中->忘记视觉触发();
}

const 被动运行时* 被动技能组::查找(const Res<PassiveSkillEffectData>& 定义) const {
	auto 找到 = std::ranges::find(_全部, 定义, &被动运行时::定义);
	return 找到 == _全部.end() ? nullptr : 找到->get();
}

void 被动技能组::计时(double delta) {
	每个([=](被动运行时& 一个) { 一个.on_process(delta); });
}

void 被动技能组::技能释放(const SkillContext& context) {
	每个([&](被动运行时& 一个) { 一个.on_skill_cast(*context.skill_data, context); });
}

void 被动技能组::敌人被击败(战斗者& 敌人, const Record& 攻击数据) {
	每个([&](被动运行时& 一个) { 一个.on_enemy_defeated(敌人, 攻击数据); });
}

void 被动技能组::遭遇开始(const EncounterEventResource& 事件) {
	if (事件.事件类型 != EventType::ENEMY) return;
	_释放器.命中->忘记视觉触发();
	视觉触发键 遭遇{视觉触发键::种类::遭遇, std::uint64_t(++_遭遇次数)};
	每个([&](被动运行时& 一个) { 一个.on_enemy_encounter_started(事件, 遭遇); }, true);
}

void 被动技能组::修改攻击(战斗者& 目标, Record& 攻击数据) {
	每个([&](被动运行时& 一个) { 一个.modify_outgoing_attack_data(目标, 攻击数据); });
}

void 被动技能组::直接命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {
	每个([&](被动运行时& 一个) { 一个.on_direct_hit(目标, 攻击数据, 结果); });
}

double 被动技能组::掉落概率倍率() {
	double 倍率 = 1;
	每个([&](被动运行时& 一个) { 倍率 = 一个.modify_item_drop_chance_multiplier(倍率); });
	return std::max(倍率, 0.0);
}

int 被动技能组::掉落额外数量(const Node& 敌人, const 物品定义& 物品) {
	int 数量 = 0;
	每个([&](被动运行时& 一个) { 数量 += std::max(一个.modify_item_drop_count_bonus(敌人, 物品), 0); });
	return 数量;
}
