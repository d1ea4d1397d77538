#include "objects/组件/战斗/首次提示.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/物品/物品定义.h"
#include "code/物品/背包.h"
#include "objects/组件/战斗/人物面板节点.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/通用/提醒气泡.h"

DEFINE_FIELDS(首次提示)

struct 提示项 {
	Ref<提醒气泡> 首次提示::*气泡;
	bool (SaveManager::*是否已展示)() const;
	操作结果 (SaveManager::*标记已展示)();
};

namespace {
constexpr 提示项 装备栏提示{&首次提示::装备栏提醒文本, &SaveManager::是否已展示装备栏提醒,
                            &SaveManager::标记装备栏提醒已展示};
constexpr 提示项 背包栏提示{&首次提示::背包栏提醒文本, &SaveManager::是否已展示背包栏提醒,
                            &SaveManager::标记背包栏提醒已展示};
constexpr 提示项 魔法栏提示{&首次提示::魔法栏提醒文本, &SaveManager::是否已展示魔法栏提醒,
                            &SaveManager::标记魔法栏提醒已展示};
}

void 首次提示::ready() {
	if (auto 存档 = singleton<SaveManager>(*this))
		for (auto& 项 : {装备栏提示, 背包栏提示, 魔法栏提示})
			if (auto 气泡 = (this->*项.气泡).get(); 气泡 && (存档->*项.是否已展示)()) 气泡->free_later();

	if (auto 事件系统 = singleton<Event_system>(*this)) 事件系统->事件开始.connect(*this, &首次提示::on事件开始);
	on事件开始();
	if (人物面板) 人物面板->装备栏已展示.connect(*this, &首次提示::on装备栏已展示);

	auto 包 = 背包::查找(*tree());
	if (auto 面板 = 包 ? 包->ancestor<CanvasNode>() : nullptr) {
		面板->became_visible.connect(*this, &首次提示::on背包打开);
		if (面板->visible_in_tree()) on背包打开();
	}

	auto 熔炉 = parent()->first<魔法治炼弹窗>();
	if (!熔炉) return;
	auto 收起 = [this] {
		if (auto 气泡 = 魔法栏提醒文本.alive()) 气泡->隐藏();
	};
	熔炉->治炼主控已打开.connect(*this, [this] { 展示(魔法栏提示); });
	熔炉->离开治炼主控面板.connect(*this, 收起);
	if (auto 界面 = dynamic_cast<CanvasNode*>(熔炉)) 界面->became_hidden.connect(*this, 收起);
}

void 首次提示::展示(const 提示项& 项) {
	// The panel of a choice event would cover the hint, so the hint waits for the next occasion.
	auto 事件系统 = singleton<Event_system>(*this);
	auto 事件 = 事件系统 ? 事件系统->获取当前事件资源() : nullptr;
	if (事件 && 事件->事件类型 == EventType::GENERAL_CHOICE) return;
	auto 气泡 = (this->*项.气泡).alive();
	if (!气泡 || !气泡->显示()) return;
	if (auto 存档 = singleton<SaveManager>(*this)) (存档->*项.标记已展示)();
}

void 首次提示::on事件开始() {
	if (_已翻看装备栏 || !人物面板 || !人物面板->人物装备栏) return;
	auto 事件系统 = singleton<Event_system>(*this);
	auto 上下文 = 事件系统 ? 事件系统->获取当前事件运行上下文() : std::nullopt;
	if (上下文 && 上下文->global_index + 1 >= 装备栏提醒起始事件) 展示(装备栏提示);
}

// A player who has found the equipment bar needs no hint for it.
void 首次提示::on装备栏已展示() {
	_已翻看装备栏 = true;
	if (auto 气泡 = 装备栏提醒文本.alive()) 气泡->隐藏();
}

void 首次提示::on背包打开() {
	auto 主节点 = 背包面板节点::查找(*tree());
	// Don't show the hint now: it would cover the page for which the backpack has opened.
	if (主节点 && 主节点->陪同中()) return;
	auto 打开的 = 背包::查找(*tree());
	if (打开的 && std::ranges::any_of(打开的->获取全部背包物品列表(), [](auto& 物品) { return 物品->是否为奇迹物; }))
		展示(背包栏提示);
}
