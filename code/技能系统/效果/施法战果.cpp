#include "code/技能系统/效果/施法战果.h"
#include "code/技能系统/runtime/技能攻击键.h"

bool 是否主动施法(const Record& 攻击数据) {
	auto 技能 = 攻击数据.get(攻击键::技能数据);
	return 攻击数据.get(攻击键::攻击类型) == "技能" && 攻击数据.get(攻击键::施法编号) > 0 && 技能 &&
	       技能->是否主动技能();
}

施法战果& 施法战果表::获取(int cast_uid) {
	constexpr std::size_t 最多施法 = 64;
	auto 已有 = std::ranges::find(_战果, cast_uid, &施法战果::cast_uid);
	if (已有 != _战果.end()) return *已有;
	if (_战果.size() == 最多施法) _战果.erase(_战果.begin());
	return _战果.emplace_back(cast_uid);
}

施法战果& 施法战果表::记录命中(const SkillContext& context) {
	auto& 战果 = 获取(context.effect_data.cast_uid);
	if (战果.cast_uid <= 0) 战果 = {};
	for (战斗者* 目标 : context.获取效果目标列表())
		if (context.是否有效命中(*目标) && !std::ranges::count(战果.命中目标, 目标->object_id()))
			战果.命中目标.push_back(目标->object_id());
	return 战果;
}
