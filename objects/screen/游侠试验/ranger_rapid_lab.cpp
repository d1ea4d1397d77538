#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/效果/ranger_arrow_effect_data.h"
#include "code/核心/数值文本.h"
#include "engine/tree/tree.h"
#include "objects/screen/游侠试验/ranger_stage4_lab.h"
#include "objects/screen/游侠试验/ranger_training_dummy.h"

namespace {
// Each button shows the rapid shot at one of its levels or in one of its branches, and counts the arrows that hit.
class RangerRapidLab : public RangerStage4Lab {
public:
	void 演示(int 档位);

	Res<SkillData> 迅捷连射;
	FIELDS(RangerRapidLab, RangerStage4Lab, 迅捷连射)

private:
	void _初始化试验() override;
	std::string 读数文本() const override;
	void 布置(std::size_t 木桩数量);

	std::string _演示说明 = "点下面任意按钮，自动准备并释放；只看箭数和动作即可。";
	int _命中次数 = 0; // number of arrows that have hit since a button was last pressed
};
DEFINE_FIELDS(RangerRapidLab, field_operation<&RangerRapidLab::演示>("演示"))

struct 一档 {
	int 阶段;
	std::size_t 木桩数量;
	const char* 说明; // %d: the skill's number of arrows
};
constexpr 一档 各档[]{
    {0, 1, "普通：连续射%d箭。"},
    {1, 1, "二级：仍射%d箭，伤害稍高。"},
    {2, 1, "追猎：连续射%d箭。"},
    {3, 2, "散射双目标：两个木桩各收到%d箭。"},
    {3, 1, "散射单目标：只有%d箭，不多射。"},
};
constexpr Vec2 木桩位置[]{{180, -18}, {290, 20}};

int 箭数(const SkillData& 技能, int 等级) {
	for (auto& 效果 : 技能.获取有效效果列表(等级))
		if (auto 射箭 = 效果.as<RangerArrowEffectData>()) return 射箭->箭数;
	return 0;
}

void RangerRapidLab::_初始化试验() {
	RangerStage4Lab::_初始化试验();
	控制器().箭段命中.connect(*this, [this] { _命中次数++; });
}

void RangerRapidLab::演示(int 档位) {
	if (tree()->paused() || !迅捷连射 || 档位 < 0 || 档位 >= int(std::size(各档))) return;
	auto& 这档 = 各档[档位];
	释放器().设置施法锁定来源(锁定来源, false);
	布置(这档.木桩数量);
	_命中次数 = 0;
	释放器().设置技能列表({&迅捷连射, 1});
	auto 结果 = 设置阶段(迅捷连射, 这档.阶段);
	if (!结果) {
		_演示说明 = "准备失败：" + (结果.reason.empty() ? "未知" : 结果.reason.str());
		return;
	}
	const Id 标识 = 结果.skill_data->获取skill_id();
	释放器().重置技能冷却(标识);
	_演示说明 = 填入数量(这档.说明, 箭数(*结果.skill_data, 释放器().获取技能等级(标识)));
	释放器().cast_skill_data(结果.skill_data);
}

void RangerRapidLab::布置(std::size_t 木桩数量) {
	重置木桩();
	for (; _木桩.size() > 木桩数量; _木桩.pop_back()) _木桩.back()->free_later();
	for (std::size_t i = 0; i < 木桩数量; i++) 放到(*_木桩[i], 木桩位置[i]);
}

std::string RangerRapidLab::读数文本() const {
	return "迅捷连射·一键试看\n" + _演示说明 + 填入数量("\n本次碰撞次数：%d（不是自动判定通过）", _命中次数);
}
}
