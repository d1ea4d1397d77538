#include "code/event_planning/event_stage_profile_data.h"
#include "code/事件系统/encounter_event_resource.h"

DEFINE_FIELDS(EventInsertionPointData, field_range("位于保底事件之后索引", -1, 30), field_range("最大插入数量", 1, 5))
DEFINE_FIELDS(RandomEventPoolEntryData, field_range("基础权重", 0, 1000))
DEFINE_FIELDS(EventStageProfileData, field_range("当前阶段最大随机事件数量", 0, 20),
              field_range("阶段事件中位数量", 1, 30), field_range("阶段事件数量浮动", 0, 5))

namespace {
bool 可用(const Res<EncounterEventResource>& 事件) { return 事件 && 事件->是否有效(); }
bool 允许(const auto& 列表, auto 值) { return 列表.empty() || std::ranges::find(列表, 值) != 列表.end(); }
}

bool EventInsertionPointData::是否允许分类(EventCategory 分类) const {
	return 分类 == EventCategory::ANY || 允许(允许事件分类, 分类);
}

bool RandomEventPoolEntryData::是否有效() const { return 可用(事件资源) && 基础权重 > 0; }

Id RandomEventPoolEntryData::获取事件唯一标识() const { return 事件资源 ? 事件资源->获取事件唯一标识() : Id(); }

bool RandomEventPoolEntryData::是否允许插入点(Id 插入点标识) const { return 允许(允许的插入点标识, 插入点标识); }

std::vector<Res<EncounterEventResource>> EventStageProfileData::获取有效保底事件() const {
	auto 列表 = 保底事件序列;
	std::erase_if(列表, std::not_fn(可用));
	return 列表;
}

bool EventStageProfileData::是否有效() const { return !阶段标识.empty() && std::ranges::any_of(保底事件序列, 可用); }
