#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/greeting_text_group_data.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(EncounterEventResource, field_range("事件等级", 1, 999), field_range("开始前等待", 0, 60),
              field_range("寒暄出现概率", 0, 1), field_range("首敌生成提前秒数", 0, 60),
              field_range("次敌生成推后秒数", 0, 60), field_range("后续敌人最小间隔", 0, 60))

namespace {
bool 有敌人(const Res<EncounterSpawnEntry>& 条目) { return 条目 && 条目->敌人场景; }
}

std::string EncounterEventResource::获取提示文本() const {
	if (auto 文本 = first_text({事件提示文本, 显示名称, 事件标识.text()}); !文本.empty()) return 文本;
	static constexpr const char* 默认文本[] = {"遭遇事件", "宝箱事件", "休息站",  "商店",
	                                           "核心祭坛", "魔法熔炉", "未知事件"};
	return 默认文本[std::size_t(事件类型)];
}

std::string EncounterEventResource::尝试获取寒暄文本(Random& 随机) const {
	return 寒暄文本组 && 随机.chance(寒暄出现概率) ? 寒暄文本组->获取随机文本(随机) : "";
}

bool EncounterEventResource::是否有效() const { return std::ranges::any_of(敌人生成列表, 有敌人); }

std::vector<Res<EncounterSpawnEntry>> EncounterEventResource::获取有效敌人生成列表() const {
	auto 列表 = 敌人生成列表;
	std::erase_if(列表, std::not_fn(有敌人));
	return 列表;
}

double EncounterEventResource::获取指定索引最终生成延迟(int 索引, const EncounterSpawnEntry& 条目) const {
	double 延迟 = std::max(条目.生成延迟, 0.0);
	if (索引 <= 0) return 首敌生成提前 ? std::max(延迟 - 首敌生成提前秒数, 0.0) : 延迟;
	if (索引 == 1 && 次敌生成推后) 延迟 += 次敌生成推后秒数;
	return std::max(延迟, 后续敌人最小间隔);
}
