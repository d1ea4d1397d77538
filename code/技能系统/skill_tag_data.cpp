#include "code/技能系统/skill_tag_data.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(SkillTagData)
