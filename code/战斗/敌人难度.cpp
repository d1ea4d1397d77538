#include "code/战斗/敌人难度.h"
#include "code/事件系统/事件进程.h"
#include "engine/tree/tree.h"

using 档位 = 敌人难度档位枚举;

static constexpr std::pair<Id, 档位> 难度标准路由表[] = {
    {"slime_king_trace", 档位::简单},
    {"wild_dragon", 档位::普通},
    {"monster_nest", 档位::困难},
    {"monster_tide", 档位::普通},
};

Res<EventDifficultyProfileData> 敌人难度::获取当前难度配置(const Node& 询问者) {
	auto 进程 = singleton<事件进程>(询问者);
	return 进程 ? 进程->获取当前难度事件配置() : nullptr;
}

double 敌人难度::解析难度倍率(档位 生效标准, const EventDifficultyProfileData* 配置) {
	if (生效标准 != 档位::跟随路由表) return 取档位倍率(生效标准);
	if (配置 && 配置->敌人难度自定义倍率 > 0) return 配置->敌人难度自定义倍率;
	if (配置 && 配置->敌人难度档位 != 档位::跟随路由表) return 取档位倍率(配置->敌人难度档位);
	return 取档位倍率(解析路由表档位(配置));
}

double 敌人难度::取档位倍率(档位 一档) { return EventDifficultyProfileData::敌人难度档位倍率表[std::size_t(一档)]; }

档位 敌人难度::解析路由表档位(const EventDifficultyProfileData* 配置) {
	for (auto& [难度标识, 一档] : 难度标准路由表)
		if (配置 && 配置->难度标识 == 难度标识) return 一档;
	return 档位::普通;
}
