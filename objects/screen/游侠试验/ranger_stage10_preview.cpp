#include "code/商店/shop_stage_profile_data.h"
#include "code/战斗/角色标识.h"
#include "code/核心/数值文本.h"
#include "code/物品/item_dic.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"

namespace {
// Shows which equipment for the ranger can be found in a stage of a run, and whether the merchant of that stage may
// sell it. Only reads the catalogue.
class ranger_stage10_preview : public Control {
public:
	void 显示阶段(int 索引);

	Ref<Label> 读数;
	Ref<OptionList> 队伍选择;                              // the ranger is in the party from the third option on
	std::vector<Res<ShopStageProfileData>> 四阶段商店配置; // null: no merchant in that stage

	void ready() override;
	FIELDS(ranger_stage10_preview, Control, 读数, 队伍选择, 四阶段商店配置)

private:
	std::string 说明(const ItemDic& 目录, const ShopPoolEntryData& 条目) const;
	bool 商店接受(const 物品定义* 物品) const;
	bool 有游侠() const { return 队伍选择->index() >= 2; }

	int _阶段索引 = 0;
};
DEFINE_FIELDS(ranger_stage10_preview, field_operation<&ranger_stage10_preview::显示阶段>("显示阶段"))

constexpr struct {
	Id 标识;
	const char* 名称;
} 各阶段[]{{"early", "前期"}, {"early_mid", "前中期"}, {"mid_late", "中后期"}, {"late", "后期"}};

void ranger_stage10_preview::ready() {
	队伍选择->chosen.connect(*this, [this] { 显示阶段(_阶段索引); });
	显示阶段(0);
}

void ranger_stage10_preview::显示阶段(int 索引) {
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录) return 读数->set_text("ItemDic 未加载，无法预览");
	_阶段索引 = std::clamp(索引, 0, int(std::size(各阶段)) - 1);
	auto& 阶段 = 各阶段[_阶段索引];
	auto 队伍 = 队伍选择->option();
	std::string 文本 = std::string(阶段.名称) + " · " + (队伍 ? 队伍->text : "") + "\n\n";
	for (auto& 包 : 目录->游侠四阶段装备包)
		if (包->拓展包标识.text() == "ranger_equipment_" + 阶段.标识.str())
			for (auto& 条目 : 包->条目列表) 文本 += 条目.物品标识.str() + "：" + 说明(*目录, 条目) + "\n";
	读数->set_text(文本 + "\n这是新候选预览，不改实际队伍或存档。\n权重不是出现百分比。\n宝箱还须符合原类别和品质；\n"
	                      "锻造还须符合原预算、品质与装备槽。\n商店每件本局限购1次，已摆商品不追溯清除。");
}

std::string ranger_stage10_preview::说明(const ItemDic& 目录, const ShopPoolEntryData& 条目) const {
	std::vector<Id> 队伍{角色标识::战士};
	if (有游侠()) 队伍.push_back(角色标识::游侠);
	const double 权重 = 目录.获取角色装备投放权重(条目.物品标识, 各阶段[_阶段索引].标识, 队伍);
	if (权重 <= 0) return 有游侠() ? "本阶段不投放" : "本局没有出战游侠";
	auto 物品 = 条目.物品资源 ? 条目.物品资源 : 目录.获取物品(条目.物品标识);
	return "进入装备候选，基础权重 " + 数值文本(权重) + (商店接受(物品.get()) ? "" : "；商店品质规则不允许");
}

bool ranger_stage10_preview::商店接受(const 物品定义* 物品) const {
	auto 配置 = std::size_t(_阶段索引) < 四阶段商店配置.size() ? 四阶段商店配置[std::size_t(_阶段索引)] : nullptr;
	if (!配置 || !物品) return false;
	auto& 规则 = 配置->分类抽取规则;
	return 规则.empty() ||
	       std::ranges::any_of(规则, [&](auto& 一条) { return 一条.接受(商品大类枚举::武器装备, 物品->稀有度等级); });
}
}
