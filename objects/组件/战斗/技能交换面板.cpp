#include "objects/组件/战斗/技能交换面板.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "objects/组件/战斗/技能交换面板项.h"

DEFINE_FIELDS(技能交换面板, field_range("交换面板动画时长", 0.05, 1))

namespace {
constexpr double 滑入距离 = 198;
}

技能交换面板::技能交换面板() { set_visible(false); }

void 技能交换面板::ready() {
	for (int 第几个 = 0; auto& 面板 : 已有技能面板) 面板->card_selected.connect(*this, &技能交换面板::选择, 第几个++);
}

void 技能交换面板::打开(Res<SkillData> 待处理技能, const SkillCaster& 释放器) {
	待处理技能面板->set_item_resource(std::move(待处理技能));
	_槽索引 = 释放器.获取可占用技能槽索引列表();
	_选中槽 = -1;
	for (std::size_t i = 0; i < 已有技能面板.size(); i++) {
		const bool 有 = i < _槽索引.size();
		已有技能面板[i]->set_item_resource(有 ? 释放器.获取技能实例(_槽索引[i])->data : nullptr);
		已有技能面板[i]->set_selected(false);
		已有技能面板[i]->set_interactable(有);
	}
	set_visible(true);
	_移动 = tween(*this, {.scaled = false})
	            .to("shift.x", 0, 交换面板动画时长)
	            .from(滑入距离)
	            .ease(Ease::ElasticOut)
	            .to("tint.a", 1, 交换面板动画时长 * 0.75)
	            .from(0)
	            .ease(Ease::QuadOut);
}

void 技能交换面板::关闭() {
	_移动.stop();
	set_visible(false);
}

// The choice can be changed until the player confirms the exchange.
void 技能交换面板::选择(int 第几个) {
	_选中槽 = _槽索引[std::size_t(第几个)];
	for (int i = 0; auto& 面板 : 已有技能面板) 面板->set_selected(i++ == 第几个);
	已选择();
}
