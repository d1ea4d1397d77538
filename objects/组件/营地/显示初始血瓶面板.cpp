#include "code/物品/item_resource.h"
#include "code/玩家数据/永久商店.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/背包/物品格子.h"

namespace {
constexpr const char* 开局血瓶商品标识 = "growth_starting_health_potion";

// Shows the healing potions with which the next run begins.
class 显示初始血瓶面板 : public Panel {
	Ref<物品格子> 格子;
	Ref<CanvasNode> 未购图像; // visible until the first purchase
	Ref<Label> 数量标签, 标题标签, 描述标签;

	void ready() override {
		auto 玩家 = singleton<永久商店>(*this);
		if (!玩家) return;
		玩家->商品等级变化.connect(*this, [this](Id 标识, std::int64_t, std::int64_t) {
			if (标识 == 开局血瓶商品标识) 刷新显示();
		});
		刷新显示();
	}
	void 刷新显示() {
		auto 玩家 = singleton<永久商店>(*this);
		auto 商品 = 玩家->获取商品(开局血瓶商品标识);
		if (!商品) return;
		auto 已购 = 商品->获取开局物品配置(玩家->获取商品等级(开局血瓶商品标识));
		格子->设置物品堆叠(已购 ? 物品堆(已购->开局物品) : 物品堆());
		未购图像->set_visible(!已购);
		数量标签->set_text("x" + std::to_string(已购 ? 已购->开局物品数量 : 0));
		标题标签->set_text(商品->标题);
		描述标签->set_text(已购 ? 已购->描述文字 : 商品->描述文字);
	}

	FIELDS(显示初始血瓶面板, Panel, 格子, 未购图像, 数量标签, 标题标签, 描述标签)
};

DEFINE_FIELDS(显示初始血瓶面板)
}
