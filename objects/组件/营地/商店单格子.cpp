#include "objects/组件/营地/商店单格子.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/永久商店.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/营地/货币价格.h"

DEFINE_FIELDS(商店单格子)

namespace {
std::string 等级名称(std::int64_t 等级) {
	static constexpr const char* 罗马数字[] = {"Ⅰ", "Ⅱ", "Ⅲ", "Ⅳ", "Ⅴ", "Ⅵ", "Ⅶ", "Ⅷ", "Ⅸ", "Ⅹ"};
	return 等级 <= std::ssize(罗马数字) ? 罗马数字[等级 - 1] : std::to_string(等级);
}

std::string 还缺少(const 购买结果& 结果) {
	std::string 货币;
	if (结果.missing_raven_copper > 0) 货币 = "渡鸦铜币 " + std::to_string(结果.missing_raven_copper);
	if (结果.missing_miracle_crystal <= 0) return 货币;
	return 货币 + (货币.empty() ? "" : "、") + "奇迹晶石 " + std::to_string(结果.missing_miracle_crystal);
}

std::string 失败提醒(const 购买结果& 结果) {
	if (结果.reason == "insufficient_currency") return "购买失败：还缺少" + 还缺少(结果);
	if (结果.reason == "save_failed") return "购买失败：长期档案写入失败，未扣除货币";
	if (结果.reason == "unregistered_item") return "购买失败：商品配置无效";
	return "购买失败，请稍后重试";
}
}

void 商店单格子::ready() {
	if (!商品资源) return; // without a product the cell keeps the texts of its scene
	购买按钮->pressed.connect(*this, &商店单格子::购买);
	if (auto 玩家 = singleton<永久商店>(*this))
		玩家->商品等级变化.connect(*this, [this](Id 标识, std::int64_t, std::int64_t) {
			if (标识 == 商品资源->商品标识) 刷新显示();
		});
	刷新显示();
}

void 商店单格子::刷新显示() {
	auto 玩家 = singleton<永久商店>(*this);
	bool 可售 = 玩家 && 商品资源->是否配置有效();
	auto 等级 = 玩家 ? 玩家->获取商品等级(商品资源->商品标识) : 0;
	int 最高等级 = 商品资源->获取最高等级();
	bool 已购完 = 等级 >= 最高等级, 分级 = 最高等级 > 1;

	图标节点->set_picture(商品资源->获取显示图标(等级));
	标题节点->set_text(商品资源->标题);
	描述节点->set_text(商品资源->获取显示描述(等级));
	等级标签->set_visible(分级);
	等级标签->set_text("Level " + 等级名称(std::min<std::int64_t>(等级 + 1, 最高等级)));
	类别标签->set_visible(商品资源->商品类型 == 商品种类::技能解锁);
	铜币价格节点->显示价格(已购完 ? 0 : 商品资源->获取渡鸦铜币价格(等级));
	晶石价格节点->显示价格(已购完 ? 0 : 商品资源->获取奇迹晶石价格(等级));
	商品栏->tint = 已购完 ? 已购色调 : Color();
	购买按钮->set_disabled(!可售 || 已购完);
	购买按钮->set_text(!可售 ? "不可用" : !已购完 ? "购买" : 分级 ? "已满级" : "已解锁");
}

void 商店单格子::购买() {
	auto 结果 = singleton<永久商店>(*this)->尝试购买商品(商品资源);
	提醒玩家(*this, 结果 ? 成功提醒(结果.item_level) : 失败提醒(结果));
}

std::string 商店单格子::成功提醒(std::int64_t 新等级) const {
	auto& 标题 = 商品资源->标题;
	if (商品资源->获取最高等级() > 1) return 标题 + "已提升至 Level " + 等级名称(新等级);
	switch (商品资源->商品类型) {
	case 商品种类::技能解锁: return "已永久解锁主动技能：" + 标题;
	case 商品种类::伙伴解锁: return "已永久解锁角色：" + 标题;
	case 商品种类::资源设施: return "已完成投资：" + 标题;
	default: return "已永久解锁：" + 标题;
	}
}
