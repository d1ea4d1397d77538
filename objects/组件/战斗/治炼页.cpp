#include "objects/组件/战斗/治炼页.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(治炼页)

namespace {
constexpr const char* 没有空间提示[] = {
    "没有空间接收锻造结果", "没有空间接收锻造结果", "背包已满", "背包已满", "没有空间接收升级结果",
    "没有空间接收重铸结果", "没有空间接收合并结果"};
}

void 治炼页::ready() {
	寄放栏::ready();
	接受 = [this](const 投放物& 物) { return 格位(物.内容.物品) != 没有; };
	安排物品 = [this](const 投放物& 物) { return 安放(物); };
	单击存取 = [this](const 投放物& 物) { return 物.穿着者 || 物.内容.物品 == 锻砂(); };
	内容变化.connect(*this, &治炼页::刷新);
	收到物品.connect(*this, [this] { 播放音效(*this, "SFX_FORGE_INPUT_PUT", -2, 0.02, 35); });
}

void 治炼页::使用(MagicForgeController& 熔炉) {
	_熔炉 = 熔炉;
	熔炉.设置结算者(*this);
	锁定 = false;
	刷新();
}

void 治炼页::刷新() {
	if (熔炉()) 说明标签->set_text(说明());
	点亮(*操作按钮);
}

// --- Incoming items

治炼页::安排 治炼页::安放(const 投放物& 物) const {
	const int 格 = 格位(物.内容.物品);
	if (格 != _锻砂格) return 获取内容(格) ? 安排() : 安排{.格 = 格, .数量 = 1};
	const int 上限 = 熔炉()->获取有效栏内锻砂上限(投入());
	return {.格 = 格,
	        .数量 = std::min(物.内容.数量, 上限 - 锻砂数量()),
	        .拒绝提示 = "当前操作最多放入" + std::to_string(上限) + "份魔法锻砂"};
}

// --- Sand

Res<物品定义> 治炼页::锻砂() const {
	auto 目录 = singleton<ItemDic>(*this);
	return 目录 ? 目录->获取物品("魔法锻砂") : nullptr;
}

int 治炼页::背包锻砂() const {
	auto 包 = 背包::查找(*tree());
	auto 砂 = 锻砂();
	return 包 && 砂 ? 包->获取物品总数量(*砂) : 0;
}

bool 治炼页::补足锻砂(int 目标) {
	const int 还差 = 目标 - 锻砂数量(), 数量 = std::min(还差, 背包锻砂());
	if (还差 <= 0) return true;
	return 数量 > 0 && 尝试快速接收({.内容 = {锻砂(), 数量}}) && 背包::查找(*tree())->尝试移除物品(*锻砂(), 数量);
}

void 治炼页::扣除锻砂(int 数量) {
	auto 余下 = 获取内容(_锻砂格);
	余下.提取数量(数量);
	设置内容(_锻砂格, 余下);
}

// --- Results

操作结果 治炼页::交付候选(const 待选结算& 待选, const 待选结算::候选& 选中) {
	const bool 新造 = 待选.操作 == 熔炉操作::合成 || 待选.操作 == 熔炉操作::系列合成;
	if (!(新造 && 自动穿上(选中.物品)) && !交还(0, 选中.物品))
		return 失败("inventory_full", 没有空间提示[std::size_t(待选.操作)]);
	扣除锻砂(选中.费用);
	for (int 格 = 0; 格 < _锻砂格; 格++) 清空(格);
	return {};
}

操作结果 治炼页::支付放弃(const 待选结算& 待选) {
	扣除锻砂(待选.放弃费用);
	return {};
}

操作结果 治炼页::交付熔炼(int 数量) {
	auto 包 = 背包::查找(*tree());
	if (!包 || !锻砂()) return 失败("inventory", "找不到背包或魔法锻砂资源");
	if (!包->尝试添加物品(锻砂(), 数量)) return 失败("inventory_full", "背包没有空间接收魔法锻砂");
	for (int 格 = 0; 格 < 格数(); 格++) 清空(格);
	return {};
}

// Puts a new piece on the first living hero who can use it and whose slot for it is empty.
bool 治炼页::自动穿上(const Res<物品定义>& 产物) const {
	const Id 槽位 = 产物->获取装备槽位名();
	for (auto& 英雄 : 在场英雄(*tree())) {
		auto 装备 = dynamic_cast<EquipNode*>(英雄.获取装备组件());
		if (!装备 || 装备->获取装备资源(槽位) || !装备->适合(*产物.as<EquipmentResource>())) continue;
		if (!装备->设置装备资源(槽位, 产物)) continue;
		提醒玩家(*this, "合成装备已自动穿上：" + 产物->title);
		return true;
	}
	return false;
}
