#include "code/战斗/stats.h"
#include "code/技能系统/runtime/技能效果运行器.h"

namespace {
// After a hit with this skill, the ranger's normal attacks are faster for a while. Each cast counts only once. Another
// cast can make the time longer, but not shorter.
class RangerCoverCounterEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	Id 来源ID = "ranger_cover_counter";
	double 攻击间隔倍率 = 0.8, 持续秒 = 4;
	FIELDS(RangerCoverCounterEffectData, SkillEffectData, 来源ID, 攻击间隔倍率, 持续秒)
};
DEFINE_FIELDS(RangerCoverCounterEffectData, field_range("攻击间隔倍率", 0.1, 2), field_range("持续秒", 0.5, 10))

class 反攻攻速 : public 限时加成 {
public:
	using 限时加成::限时加成;
	void 开始(int 施法, double 倍率, double 秒数) {
		if (std::ranges::count(_施法, 施法)) return;
		_施法.push_back(施法);
		持续(std::max(剩余时间(), 秒数));
		context.获取攻击者属性()->设置攻击间隔倍率来源(name(), 倍率);
	}

private:
	void 收回(Stats& 属性, bool) override { 属性.移除攻击间隔倍率来源(name()); }
	void 暂停中(double delta) override { 运行(delta); }

	std::vector<int> _施法; // ids of the casts that have counted already
};

void RangerCoverCounterEffectData::apply(SkillContext& context) const {
	int 施法 = context.effect_data.cast_uid;
	if (!施法 || !context.获取攻击者属性()) return;
	限时加成::取得<反攻攻速>(context, 来源ID).开始(施法, 攻击间隔倍率, 持续秒);
}
}
