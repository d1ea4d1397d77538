#include "code/战斗/level_node.h"
#include "code/战斗/主角色.h"
#include "code/物品/consumable_resource.h"

namespace {
// Gives the hero a share of the experience needed for the next level.
class ExperienceFruitResource : public ConsumableResource {
	double 补充经验百分比 = 25;
	int 最低补充经验值 = 1;

	Id 获取道具类型名() const override { return "经验果实"; }
	操作结果 可以对角色使用(主角色& 角色) const override {
		if (auto 结果 = 需要存活(角色); !结果) return 结果;
		auto 等级 = 角色.child<LevelNode>("Level_node");
		if (!等级) return 失败("no_level_node", "该角色没有等级数据");
		if (等级->是否已满级()) return 失败("max_level", "该角色已经满级");
		return 补充经验(*等级) > 0 ? 操作结果() : 失败("no_exp", "当前等级没有可补充的经验");
	}
	void 生效(主角色& 角色) const override {
		auto& 等级 = *角色.child<LevelNode>("Level_node");
		等级.增加经验(补充经验(等级));
	}
	int 补充经验(const LevelNode& 等级) const {
		int 所需 = 等级.获取下一级所需经验值();
		return 所需 > 0 ? std::max(最低补充经验值, int(round_to_int(所需 * 补充经验百分比 / 100))) : 0;
	}

	FIELDS(ExperienceFruitResource, ConsumableResource, 补充经验百分比, 最低补充经验值)
};

DEFINE_FIELDS(ExperienceFruitResource, field_range("补充经验百分比", 1, 100), field_range("最低补充经验值", 1, 9999))
}
