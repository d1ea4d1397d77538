#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/level_node.h"
#include "code/战斗/主角色.h"
#include "code/核心/数值文本.h"
#include "code/调试/调试分类.h"
#include "engine/system/log.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"

// Tools for saved runs: those that the battle writes, and those that testers keep and load.

namespace {
constexpr Id 战斗场景路径 = "objects/screen/battle_screen";

// --- A summary of a saved run

// The experience needed for the next level after the saved one. Only available for the hero to whom the tools apply.
std::string 所需经验(const LevelNode* 等级节点, Id 角色标识, int 等级) {
	auto 角色 = 等级节点 ? dynamic_cast<主角色*>(等级节点->parent()) : nullptr;
	if (!角色 || 角色->获取存档角色标识() != 角色标识) return "";
	return "/" + std::to_string(等级节点->获取下一级所需经验值(等级));
}

std::string 角色摘要(const Value& 角色, const LevelNode* 等级节点) {
	auto 标识 = 角色.get("character_id", "未知");
	auto 血量 = 角色["resources"]["health"].as_real();
	auto 等级 = 角色["level"].get("level", 0), 经验 = 角色["level"].get("experience", 0);
	return "角色[" + 标识 + "] 血量=" + (血量 ? 两位小数(*血量) : "?") + " 等级=" + std::to_string(等级) +
	       " 经验=" + std::to_string(经验) + 所需经验(等级节点, Id(标识), int(等级));
}

std::string 道具摘要(const Value& 背包) {
	std::string 文本;
	for (auto 一栏 : {"normal_slots", "miracle_slots"}) {
		auto 格子 = 背包[一栏].as_list();
		for (std::size_t i = 0; 格子 && i < 格子->size(); i++) {
			auto& 格 = (*格子)[i];
			if (!格.as_dict() || 格.as_dict()->empty()) continue;
			auto 路径 = 格.get("resource_path", "");
			auto 名称 = first_text({格.get("item_id", ""), std::string_view(路径).substr(路径.rfind('/') + 1)});
			文本 += (文本.empty() ? "" : "，") + 名称 + "x" + std::to_string(格.get("quantity", 1));
		}
	}
	return 文本.empty() ? "(空)" : 文本;
}

std::string 存档摘要(const Value& 快照, const LevelNode* 等级节点) {
	std::string 文本;
	if (auto 角色列表 = 快照["characters"].as_list())
		for (auto& 角色 : *角色列表) 文本 += 角色摘要(角色, 等级节点) + "\n";
	return 文本 + "金币=" + std::to_string(快照["global_data"].get("coin", 0)) +
	       "\n道具: " + 道具摘要(快照["inventory"]);
}

// --- Loading

// Starts the prepared run in a new battle scene. The run waits there until the tester has looked at it. The present
// scene ends, with everything that happens in it.
void 进入战斗场景(const Node& 谁) {
	if (auto 事件系统 = singleton<Event_system>(谁)) 事件系统->开始存档恢复门闩();
	singleton<SaveManager>(谁)->设置恢复后需暂停核对(true);
	谁.tree()->change_scene(战斗场景路径);
}

BattleSaveBridge* 查找存档桥(const Node& 谁) {
	auto 场景 = 谁.tree()->current_scene();
	return 场景 ? 场景->first<BattleSaveBridge>() : nullptr;
}

// Logs the content of each checkpoint of the battle, even if the page of tools was never opened.
class 检查点日志 : public Node {
	void ready() override {
		defer([this] { // deferred, because 存档桥 may enter the scene after the panel
			if (auto 桥 = 查找存档桥(*this)) 桥->本局检查点已保存详情.connect(*this, &检查点日志::写下);
		});
	}
	void 写下(std::int64_t 检查点序号, const Value& 快照) {
		auto 面板 = ancestor<战斗调试面板>();
		if (!面板 || !面板->visible()) return;
		调试日志("自动保存 #%d：\n%s", int(检查点序号), 存档摘要(快照, 面板->目标等级节点()).c_str());
	}
	FIELDS(检查点日志, Node)
};

class 角色与存档工具 : public 调试分类 {
	void ready() override {
		调试分类::ready();
		加按钮(*this, "读取存档", [this] { 读取存档(); });
	}
	void 读取存档() {
		auto 存档 = singleton<SaveManager>(*this);
		if (!存档 || !存档->是否存在可继续本局())
			return log_warning("没有可读取的本局存档（先正常完成一个事件触发检查点写入）");
		auto 结果 = 存档->准备继续本局();
		if (!结果) return log_warning("读取本局存档失败：%s", 结果.reason.c_str());
		调试日志("读取本局存档：run_id=%s checkpoint_serial=%d", 结果.run_id.c_str(), int(结果.checkpoint_serial));
		调试日志("即将恢复：\n%s", 存档摘要(存档->获取待恢复快照(), 目标等级节点()).c_str());
		进入战斗场景(*this);
	}
	FIELDS(角色与存档工具, 调试分类)
};

class 存档位测试工具 : public 调试分类 {
	void ready() override {
		调试分类::ready();
		_存档 = singleton<SaveManager>(*this);
		std::vector<std::string> 槽位列表;
		for (int 槽位 = 1; _存档 && 槽位 <= _存档->获取手动槽位数量(); 槽位++)
			槽位列表.push_back("槽位 " + std::to_string(槽位));
		_槽位选择 = 加选项(*this, 槽位列表, "槽位选择");
		auto& 行 = 加行();
		加按钮(
		    行, "手动存档到该槽位", [this] { 手动存档(); }, "手动存档");
		加按钮(行, "读取该槽位", [this] { 读取槽位(); });
		_槽位状态 = 加文字(*this, "", "槽位状态");
		刷新槽位状态();
	}
	int 选中槽位() const { return _槽位选择->index() + 1; }

	void 手动存档() {
		auto 桥 = 查找存档桥(*this);
		if (!桥) return 调试日志("手动存档失败：找不到 BattleSaveBridge");
		if (!_存档) return 调试日志("手动存档失败：SaveManager 不可用");
		if (auto 结果 = _存档->手动存档到槽位(选中槽位(), 桥->导出本局存档()); !结果)
			return 调试日志("手动存档到槽位 %d 失败：%s", 选中槽位(), 结果.reason.c_str());
		调试日志("已手动存档到槽位 %d", 选中槽位());
		刷新槽位状态();
	}
	void 读取槽位() {
		if (!_存档 || !_存档->槽位是否存在(选中槽位()))
			return log_warning("槽位 %d 没有存档（先手动存档一次）", 选中槽位());
		auto 结果 = _存档->准备从槽位恢复(选中槽位());
		if (!结果) return log_warning("读取槽位 %d 失败：%s", 选中槽位(), 结果.reason.c_str());
		调试日志("读取槽位 %d：run_id=%s checkpoint_serial=%d", 选中槽位(), 结果.run_id.c_str(),
		         int(结果.checkpoint_serial));
		进入战斗场景(*this);
	}
	void 刷新槽位状态() {
		std::string 文本;
		for (int 槽位 = 1; _存档 && 槽位 <= _存档->获取手动槽位数量(); 槽位++)
			文本 += (槽位 == 1 ? "槽位 " : "\n槽位 ") + std::to_string(槽位) +
			        (_存档->槽位是否存在(槽位) ? "：有存档" : "：空");
		_槽位状态->set_text(文本.empty() ? "槽位状态不可用" : 文本);
	}

	Ref<SaveManager> _存档;
	Ref<OptionList> _槽位选择;
	Ref<Label> _槽位状态;
	FIELDS(存档位测试工具, 调试分类)
};

DEFINE_FIELDS(检查点日志)
DEFINE_FIELDS(角色与存档工具)
DEFINE_FIELDS(存档位测试工具)
}
