#include "objects/组件/背包/背包选择栏.h"
#include "code/奇迹系统/奇迹栏.h"
#include "code/战斗/主角色.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/背包/装备栏.h"

DEFINE_FIELDS(背包选择栏)

static constexpr Id 丢弃按钮 = "丢弃按钮";

void 背包选择栏::ready() {
	动作栏::ready();
	_包 = 背包::查找(*tree());
	if (!_包) return;
	_包->物品变化.connect(*this, &背包选择栏::核对);
	if (auto 宿主 = 背包面板节点::查找(*tree())) 宿主->物品详情开始关闭.connect(*this, [this] { 关闭(); });
	添加使用动作();
	添加装备动作();
	添加快捷栏动作();
	添加动作(
	    丢弃按钮, [] { return true; }, [this] { 丢弃(); });
}

// --- Opening

void 背包选择栏::打开(int 格号, 物品格子& 格子) {
	if (!_包 || !_包->格子(格号)) return 关闭();
	_格号 = 格号;
	_物品 = _包->格子(格号).物品;
	询问丢弃(false);
	弹出(格子, *parent());
}

void 背包选择栏::核对() {
	if (!当前格子()) return;
	_包->格子(_格号).物品 == _物品 ? 刷新() : 完成();
}

void 背包选择栏::完成() {
	关闭();
	if (auto 宿主 = 背包面板节点::查找(*tree())) 宿主->关闭物品详情面板();
}

// --- Using the item

void 背包选择栏::添加使用动作() {
	auto 可用 = [this](主角色& 角色) {
		auto 消耗品 = _物品.as<ConsumableResource>();
		return 消耗品 && 消耗品->可以对角色使用(角色);
	};
	auto 执行 = [this](主角色& 角色) { 使用(角色); };
	添加角色动作({"使用于角色1按钮", "使用于角色2按钮"}, "使用于", 可用, 执行);
	auto 可直接使用 = [this] {
		auto 道具 = _物品.as<ItemResource>();
		return 道具 && 道具->可以直接使用();
	};
	添加动作("通用使用按钮", 可直接使用, [this] { 直接使用(); });
}

void 背包选择栏::使用(主角色& 角色) {
	auto 消耗品 = _物品.as<ConsumableResource>();
	if (!消耗品->可以对角色使用(角色)) return 关闭(); // the hero's state may have changed since the button appeared
	if (!消耗品->使用到角色(角色)) return 刷新();
	用掉一个();
}

void 背包选择栏::直接使用() { _物品.as<ItemResource>()->直接使用(*tree()) ? 用掉一个() : 刷新(); }

void 背包选择栏::用掉一个() {
	_包->从格子提取(_格号, 1);
	if (!_包->格子(_格号)) 完成();
}

void 背包选择栏::询问丢弃(bool 已问) {
	_已问丢弃 = 已问;
	auto 按钮 = dynamic_cast<Button*>(first(丢弃按钮));
	if (!按钮) return;
	按钮->set_text(已问 ? "确认丢弃" : "丢弃");
	按钮->meaning_changed();
}

void 背包选择栏::丢弃() {
	if (!_已问丢弃) return 询问丢弃(true);
	const auto 物品 = _物品;
	if (auto 奇迹 = singleton<奇迹栏>(*this)) 奇迹->通知物品已丢弃(*物品);
	if (_包->格子(_格号).物品 == 物品) _包->放入格子(_格号, {});
	完成();
}

// --- The quick bar

void 背包选择栏::添加快捷栏动作() {
	auto 可放入 = [this](bool 已满) {
		auto& 快捷 = _包->快捷;
		return 快捷引用::可引用(*_物品) && !快捷.是否已引用物品(*_物品) && 快捷.是否已满() == 已满;
	};
	auto 移出 = [this] {
		_包->快捷.尝试移出背包引用(*_物品);
		完成();
	};
	添加动作(
	    "放入快捷栏按钮", [=] { return 可放入(false); }, [this] { 放入快捷栏(); });
	添加动作(
	    "移出快捷栏按钮", [this] { return _包->快捷.是否已引用物品(*_物品); }, 移出);
	添加动作(
	    "放置快捷栏一按钮", [=] { return 可放入(true); }, [this] { 放入快捷栏(0); });
	添加动作(
	    "放置快捷栏二按钮", [=] { return 可放入(true); }, [this] { 放入快捷栏(1); });
}

void 背包选择栏::放入快捷栏(int 换掉格号) {
	auto& 快捷 = _包->快捷;
	换掉格号 < 0 ? 快捷.尝试接收背包引用(_物品) : 快捷.尝试替换背包引用(换掉格号, _物品);
	提醒玩家(*this, "已放入快捷栏" + std::to_string(快捷.获取格子序号(*_物品) + 1));
	完成();
}

// --- Putting the item on

void 背包选择栏::添加装备动作() {
	auto 可用 = [this](主角色&) { return bool(_物品.as<EquipmentResource>()); };
	auto 合适 = [this](主角色& 角色) {
		auto 装备节点 = dynamic_cast<EquipNode*>(角色.获取装备组件());
		return 装备节点 && 装备节点->适合(*_物品.as<EquipmentResource>());
	};
	添加角色动作(
	    {"装备对于1按钮", "装备对于2按钮"}, "装备于", 可用, [this](主角色& 角色) { 装备(角色); }, 合适);
}

void 背包选择栏::装备(主角色& 角色) {
	auto 装备节点 = dynamic_cast<EquipNode*>(角色.获取装备组件());
	if (!装备节点) return 提醒玩家(*this, "该角色没有装备栏");
	auto 栏 = 装备栏::查找(*tree(), *装备节点);
	// Without a position in 投放物, 装备栏 chooses the slot itself.
	auto 结果 = 栏 ? 栏->尝试接收({_物品}) : 直接装备(*装备节点);
	if (结果) {
		_包->放入格子(_格号, 结果.换回);
		完成();
	} else if (结果.message.empty()) {
		提醒玩家(*this, "装备失败");
	}
}

投放结果 背包选择栏::直接装备(EquipNode& 装备节点) {
	const Id 槽位 = _物品->获取装备槽位名();
	投放结果 答;
	答.换回 = 装备节点.获取装备资源(槽位);
	if (答.换回.物品.as<RelicResource>() && 背包::是否战斗锁定(*this)) {
		提醒玩家(*this, 背包::战斗取下限制提示);
		return 失败<投放结果>("battle_locked", 背包::战斗取下限制提示);
	}
	auto 结果 = 装备节点.设置装备资源(槽位, _物品);
	return 结果 ? 答 : 失败<投放结果>(结果);
}
