#include "code/调试/战斗调试面板.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/物品/equip_node.h"
#include "engine/system/log.h"

DEFINE_FIELDS(战斗调试面板)

战斗调试面板::战斗调试面板() { set_pause_mode(PauseMode::AlwaysRuns); }

void 战斗调试面板::设置强制调试显示(bool 启用, bool) {
	强制显示调试面板 = 启用;
	set_visible(启用);
}

// --- Whom the tools are for

Node2D* 战斗调试面板::目标角色() const {
	if (auto 指定 = 目标角色路径.empty() ? nullptr : find<Node2D>(目标角色路径)) return 指定;
	for (Node* 英雄 : tree()->group(主角色组名))
		if (auto 找到 = dynamic_cast<Node2D*>(英雄)) return 找到;
	return nullptr;
}

template <class T> T* 战斗调试面板::目标部件(Id 名称) const {
	auto 在其下 = [&](Node* 谁) -> T* {
		if (!谁) return nullptr;
		auto 部件 = 谁->child<T>(名称);
		return 部件 ? 部件 : 谁->first<T>();
	};
	if (auto 部件 = 在其下(目标角色())) return 部件;
	for (Node* 英雄 : tree()->group(主角色组名))
		if (auto 部件 = 在其下(英雄)) return 部件;
	return nullptr;
}

Stats* 战斗调试面板::目标属性() const { return 目标部件<Stats>("Stats"); }
CoreController* 战斗调试面板::目标核心控制器() const { return 目标部件<CoreController>("CoreController"); }
EquipNode* 战斗调试面板::目标装备节点() const { return 目标部件<EquipNode>("Equip_node"); }
SkillCaster* 战斗调试面板::目标技能释放器() const { return 目标部件<SkillCaster>("SkillCaster"); }
LevelNode* 战斗调试面板::目标等级节点() const { return 目标部件<LevelNode>("Level_node"); }

调试启动结果 战斗调试面板::调试启动事件(const Res<EncounterEventResource>& 事件资源, bool 显示消息,
                                        Id 调试阶段标识) const {
	auto 系统 = singleton<Event_system>(*this);
	auto 结果 = 系统 ? 系统->调试启动事件(事件资源, 调试阶段标识) : 失败<调试启动结果>("missing_event_system");
	if (结果 || !显示消息) return 结果;
	if (!系统)
		调试日志("找不到事件系统");
	else if (结果.reason == "event_running")
		调试日志("已有事件在运行，跳过");
	else if (结果.reason == "missing_alive_player")
		调试日志("角色已死亡，跳过事件");
	else
		调试日志("启动事件失败: %s", 结果.reason.c_str());
	return 结果;
}

void 调试日志(const char* 格式, ...) {
	va_list 参数, 再来;
	va_start(参数, 格式);
	va_copy(再来, 参数);
	std::string 文本(std::size_t(std::vsnprintf(nullptr, 0, 格式, 参数)), '\0');
	std::vsnprintf(文本.data(), 文本.size() + 1, 格式, 再来);
	va_end(再来);
	va_end(参数);
	log_info("[战斗调试面板] %s", 文本.c_str());
}
