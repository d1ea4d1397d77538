#include "code/技能系统/skill_vfx_data.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SkillVfxData, field_range("生命周期", 0, 30))

void 生成表现(const Node& 节点, std::span<const Res<SkillVfxData>> 表现列表, const SkillContext& context) {
	auto 生成器 = singleton<特效生成器>(节点);
	for (auto& 表现 : 表现列表)
		if (生成器 && 表现) 生成器->spawn_vfx(*表现, context);
}

void 生成表现(const Node& 节点, const Res<SkillVfxData>& 表现, const SkillContext& context) {
	生成表现(节点, std::span(&表现, 1), context);
}
