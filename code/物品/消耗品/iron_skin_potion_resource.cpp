#include "code/战斗/主角色.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/物品/物品目录.h"
#include "code/状态系统/status_data.h"

namespace {
// Raises the hero's defence for one event.
class IronSkinPotionResource : public ConsumableResource {
	double 防御倍率 = 1.5;
	Res<StatusData> 药剂状态;

	Id 获取道具类型名() const override { return "铁皮药剂"; }
	操作结果 可以对角色使用(主角色& 角色) const override {
		if (auto 结果 = 需要存活(角色); !结果) return 结果;
		return 角色.first<IronSkinPotionRunner>() ? 失败("already_active", "铁皮药剂正在生效中") : 操作结果();
	}
	void 生效(主角色& 角色) const override {
		auto 药效 = std::make_unique<IronSkinPotionRunner>();
		药效->set_name("铁皮药剂运行节点");
		if (auto 目录 = singleton<物品目录>(角色)) 药效->药剂标识 = 目录->获取物品标识(*this);
		药效->防御倍率 = 防御倍率;
		药效->药剂状态 = 药剂状态;
		角色.add(std::move(药效));
	}

	FIELDS(IronSkinPotionResource, ConsumableResource, 防御倍率, 药剂状态)
};

DEFINE_FIELDS(IronSkinPotionResource, field_range("防御倍率", 1, 5))
}
