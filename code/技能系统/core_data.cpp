#include "code/技能系统/core_data.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(SkillTagData)
DEFINE_FIELDS(CoreData)
DEFINE_FIELDS(CoreAltarProfileData, field_range("候选数量", 2, 4), field_range("主标签分值", 0, 10),
              field_range("副标签分值", 0, 10))

std::vector<Res<CoreData>> CoreAltarProfileData::获取有效核心列表() const {
	std::vector<Res<CoreData>> 有效;
	for (auto& 核心 : 候选核心列表) {
		auto 相同 = [&](auto& 已有) { return 已有->标识 == 核心->标识; };
		if (核心 && !核心->标识.empty() && std::ranges::none_of(有效, 相同)) 有效.push_back(核心);
	}
	return 有效;
}
