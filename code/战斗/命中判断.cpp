#include "code/战斗/命中判断.h"
#include "code/战斗/分组.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/武器/武器组件.h"

namespace {
bool 攻击者属于(const Record& 攻击数据, Id 组) {
	Node* 攻击者 = 查找攻击者(攻击数据);
	return 攻击者 && 攻击者->in_group(组);
}
}

bool 是否普通攻击(const Record& 攻击数据) {
	if (攻击数据.get(攻击键::来源系统) == 攻击来源::普攻) return true;
	return 攻击数据.get(攻击键::攻击类型) == Id("近战") && 攻击数据.get(攻击键::普通攻击编号) > 0;
}

bool 是否直接攻击(const Record& 攻击数据) {
	Id 类型 = 攻击数据.get(攻击键::攻击类型);
	return 类型 == Id("近战") || 类型 == Id("远程") || 类型 == Id("技能");
}

bool 是否武器攻击(const Record& 攻击数据) {
	Id 类型 = 攻击数据.get(攻击键::攻击类型);
	return (类型 == Id("近战") || 类型 == Id("远程")) && !攻击数据.get(攻击键::技能数据) &&
	       攻击数据.get(攻击键::来源系统) != 攻击来源::核心;
}

bool 是否近身攻击(const Record& 攻击数据) {
	Id 类型 = 攻击数据.get(攻击键::攻击类型);
	return 类型 == Id("近战") || 类型.empty();
}

bool 是否来自敌人(const Record& 攻击数据) { return 攻击者属于(攻击数据, 分组::敌人); }

bool 是否英雄命中敌人(const Record& 攻击数据, const Node& 承伤角色) {
	return 承伤角色.in_group(分组::敌人) && 攻击者属于(攻击数据, 分组::主角色);
}

bool 是否有击杀收益(const Node& 死者) {
	auto 敌方 = dynamic_cast<const 敌人*>(&死者);
	return !敌方 || 敌方->是否提供击杀收益;
}
