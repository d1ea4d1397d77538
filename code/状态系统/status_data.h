#pragma once
#include "code/状态系统/status_effect_data.h"

class Picture;

enum class 状态类型枚举 : std::uint8_t { 增益, 减益 };
ENUM_NAMES(状态类型枚举, 增益, 减益)

// What happens when a fighter gets a status that he has already.
enum class 叠加规则枚举 : std::uint8_t {
	刷新时间,
	延长时间,
	叠层并刷新,
	更强覆盖, // a weaker new one is refused
	来源独立, // one status for each source
	忽略重复,
};
ENUM_NAMES(叠加规则枚举, 刷新时间, 延长时间, 叠层并刷新, 更强覆盖, 来源独立, 忽略重复)

enum class 存档策略枚举 : std::uint8_t {
	不保存,
	保存运行实例,
	由来源重新构建, // not saved: its source must add it again after loading
};
ENUM_NAMES(存档策略枚举, 不保存, 保存运行实例, 由来源重新构建)

// A kind of status.
class StatusData : public Resource {
public:
	bool 是否有效() const { return !状态标识.empty(); }

	Id 状态标识;
	std::string 显示名称;
	std::string 状态描述;
	Res<Picture> 状态图标; // null: the status is not shown
	状态类型枚举 状态类型 = 状态类型枚举::增益;
	int 显示优先级 = 0; // lower numbers are shown first

	double 默认持续时间 = 5;
	叠加规则枚举 叠加规则 = 叠加规则枚举::刷新时间;
	int 最大层数 = 1;
	double 状态强度 = 1;
	bool 死亡时清除 = true;
	bool 由来源控制结束 = false; // its time doesn't run; the source removes it

	存档策略枚举 存档策略 = 存档策略枚举::不保存;
	std::vector<Res<StatusEffectData>> 效果列表;

	FIELDS(StatusData, Resource, 状态标识, 显示名称, 状态描述, 状态图标, 状态类型, 显示优先级, 默认持续时间, 叠加规则,
	       最大层数, 状态强度, 死亡时清除, 由来源控制结束, 存档策略, 效果列表)
};
