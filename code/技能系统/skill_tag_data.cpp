#include "code/技能系统/skill_tag_data.h"

DEFINE_FIELDS(SkillTagData)
