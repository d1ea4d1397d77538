#include "objects/组件/背包/物品详情面板.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/奇迹栏.h"
#include "code/技能系统/core_data.h"
#include "code/核心/数值文本.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/武器.h"
#include "code/物品/item_dic.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/背包/物品格子.h"

DEFINE_FIELDS(物品详情面板)

namespace {
constexpr const char *无标题 = "空", *无说明 = "这里没有东西。。", *无详细 = "没有详细属性。";

std::string 连接(const std::vector<std::string>& 部分, std::string_view 之间) {
	std::string 全文;
	for (auto& 文本 : 部分) {
		if (!全文.empty()) 全文 += 之间;
		全文 += 文本;
	}
	return 全文;
}

std::string 带号文本(double 数值) { return (数值 >= 0 ? "+" : "") + 数值文本(数值); }

std::string 修正文本(const EquipmentStatModifier& 修正) {
	switch (修正.修正模式) {
	case 修正模式枚举::倍率: return 修正.属性名.str() + " " + 带号文本(修正.数值 * 100) + "%";
	case 修正模式枚举::覆盖: return 修正.属性名.str() + " 设为 " + 数值文本(修正.数值);
	case 修正模式枚举::加法: break;
	}
	return 修正.属性名.str() + " " + 带号文本(修正.数值);
}

// A weapon's numbers are stored in its scene, so the scene is created to read them.
void 写武器数值(const MainWeaponResource& 定义, std::vector<std::string>& 行) {
	行.push_back("武器类型：" + 定义.获取武器类别标识().str());
	auto 节点 = 定义.创建对应节点();
	auto 实物 = dynamic_cast<武器*>(节点.get());
	if (!实物) return;
	行.push_back("基础伤害：" + 数值文本(实物->基础伤害));
	行.push_back("击退值：" + 数值文本(实物->击退值));
	行.push_back("暴击伤害：" + 数值文本(实物->暴击伤害倍率) + "倍");
	if (实物->攻击频率 > 0) 行.push_back("攻击间隔：" + 数值文本(实物->攻击频率) + "秒");
	auto 组件 = 实物->first<基础远程武器节点>();
	const double 射击延迟 = 实物->射击延迟.value_or(组件 ? 组件->默认射击延迟 : 0);
	if (射击延迟 > 0) 行.push_back("射击延迟：" + 数值文本(射击延迟) + "秒");
}

// Writes the text for equipment whose data contains none.
std::string 生成文本(const 物品定义& 物品) {
	std::vector<std::string> 行;
	if (auto 主武器 = dynamic_cast<const MainWeaponResource*>(&物品)) 写武器数值(*主武器, 行);
	if (dynamic_cast<const EquipmentResource*>(&物品))
		for (auto& 修正 : 物品.数值修正列表) 行.push_back(修正文本(修正));
	return 连接(行, "\n");
}

std::string 核心类别(const CoreData& 核心) {
	auto 标签 = 核心.充能标签 ? trimmed(核心.充能标签->显示名称) : "";
	return 标签.empty() ? "核心" : "核心 · " + std::string(标签);
}

// Replaces brackets, so that texts from other parts of the game aren't read as markup.
std::string 无标记(std::string 文本) {
	for (auto [半角, 全角] : {std::pair{'[', "［"}, std::pair{']', "］"}})
		for (auto 处 = 文本.find(半角); 处 != 文本.npos; 处 = 文本.find(半角, 处)) 文本.replace(处, 1, 全角);
	return 文本;
}
}

void 物品详情面板::ready() {
	if (auto 奇迹 = singleton<奇迹栏>(*this))
		奇迹->说明变化.connect(*this, [this] {
			if (visible() && _物品.as<MiracleItemResource>()) show_item_details(_物品, _显示简短描述);
		});
	show_item_details(_物品);
}

void 物品详情面板::show_item_details(const Res<Resource>& 物品, bool 显示简短描述) {
	_物品 = 物品;
	_显示简短描述 = 显示简短描述;
	auto 核心 = 物品.as<CoreData>();
	auto 定义 = 物品.as<物品定义>();
	格子->设置物品堆叠(定义);
	格子->图标->set_picture(核心 ? 核心->图标 : 定义 ? 定义->mini_icon : nullptr);
	auto 写 = [](const Ref<Label>& 标签, std::string_view 文本) {
		标签->set_text(std::string(文本));
		标签->set_visible(!文本.empty());
	};
	写(标题, 核心 ? 核心->显示名称 : first_text({定义 ? 定义->title : "", 无标题}));
	auto 圣遗物 = 物品.as<RelicResource>();
	const std::string 简述 = 圣遗物 ? 圣遗物->获取当前等级简述() : 定义 ? 定义->text : "";
	写(说明, first_text({显示简短描述 && 定义 ? 简述 : 获取物品详细属性文本(物品), 无说明}));
	写(类别, 核心 ? 核心类别(*核心) : 定义 ? 类别文本(*定义) : 无详细);
	写(重铸, 圣遗物 ? 圣遗物->获取重铸文本() : "");
}

std::string 物品详情面板::获取物品详细属性文本(const Res<Resource>& 物品) const {
	if (auto 核心 = 物品.as<CoreData>()) return first_text({核心->描述, 核心->简要概括});
	auto 定义 = 物品.as<物品定义>();
	if (!定义) return {};
	auto 圣遗物 = 物品.as<RelicResource>();
	std::string 文本(trimmed(圣遗物 ? 圣遗物->获取当前等级详细文本() : 定义->详细属性文本));
	const std::string 实时 = 奇迹实时文本(*定义);
	if (文本.empty()) 文本 = first_text({生成文本(*定义), 实时.empty() ? 定义->text : 无详细});
	return 文本 + 实时;
}

std::string 物品详情面板::类别文本(const 物品定义& 物品) const {
	if (auto 圣遗物 = dynamic_cast<const RelicResource*>(&物品))
		return "Level " + 罗马数字(圣遗物->获取当前等级()) + "    " + 圣遗物->获取装备槽位名().str();
	auto 道具 = dynamic_cast<const ItemResource*>(&物品);
	if (!道具) return 物品.获取装备槽位名().str();
	auto 目录 = singleton<ItemDic>(*this);
	const Id 分类 = 目录 ? 目录->获取商店物品分类(目录->获取物品标识(物品)) : Id();
	return (分类.empty() ? 道具->获取道具类型名() : 分类).str();
}

// Returns those values of a miracle item that its neighbours have changed, and what the item has accumulated so far.
std::string 物品详情面板::奇迹实时文本(const 物品定义& 物品) const {
	auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品);
	auto 奇迹 = singleton<奇迹栏>(*this);
	if (!奇迹物 || !奇迹) return {};
	std::vector<std::string> 变化, 积累;
	for (auto& 参数 : 奇迹->获取奇迹物编排参数变化(*奇迹物))
		变化.push_back(无标记(参数.参数标识.str()) + "：" + 无标记(参数.基础显示) +
		               " → [color=" + 编排数值高亮颜色.text() + "]" + 无标记(参数.有效显示) + "[/color]");
	for (auto& 提示 : 奇迹->获取当前积累提示(*奇迹物))
		if (!提示.empty()) 积累.push_back(无标记(提示));
	std::string 文本;
	if (!变化.empty()) 文本 += "\n当前生效：" + 连接(变化, "；");
	if (!积累.empty()) 文本 += "\n当前积累：" + 连接(积累, "；");
	return 文本;
}
