#include "code/事件系统/event_system.h"
#include "code/事件系统/本局编排.h"
#include "code/调试/调试分类.h"
#include "engine/data/resources.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_field.h"

namespace {
struct 事件按钮 {
	const char* 文本;
	Id 事件, 阶段 = "debug"; // the rewards of an event may depend on the stage
};
constexpr 事件按钮 路边事件[] = {
    {"遭遇可疑宝箱事件", "objects/event/事件资源/通用选择/可疑宝箱事件"},
    {"遭遇怪物悬赏令事件", "objects/event/事件资源/通用选择/怪物悬赏令事件"},
    {"遭遇探险家遗留物事件", "objects/event/事件资源/通用选择/探险家遗留物事件"},
    {"遭遇核心祭坛事件", "objects/event/事件资源/核心祭坛/核心祭坛事件"},
};
// These buttons are shown in two columns.
constexpr 事件按钮 分级事件[] = {
    {"熔炉前期", "objects/event/事件资源/魔法熔炉/魔法熔炉事件_前期"},
    {"熔炉中期", "objects/event/事件资源/魔法熔炉/魔法熔炉事件_中期"},
    {"熔炉后期", "objects/event/事件资源/魔法熔炉/魔法熔炉事件_后期"},
    {"熔炉终期", "objects/event/事件资源/魔法熔炉/魔法熔炉事件_终期"},
    {"木箱测试", "objects/event/事件资源/宝箱/宝箱事件_木箱子_前期"},
    {"银箱测试", "objects/event/事件资源/宝箱/宝箱事件_银箱子_中期"},
    {"金箱测试", "objects/event/事件资源/宝箱/宝箱事件_金箱子_后期"},
    {"遭遇商店事件", "objects/event/事件资源/商店/商店事件_商铺1_中后期"},
    {"奇迹前", "objects/event/事件资源/石质祭坛/石质祭坛_奇迹物事件_前期"},
    {"奇迹前中", "objects/event/事件资源/石质祭坛/石质祭坛_奇迹物事件_前中期"},
    {"奇迹中后", "objects/event/事件资源/石质祭坛/石质祭坛_奇迹物事件_中后期"},
    {"奇迹后", "objects/event/事件资源/石质祭坛/石质祭坛_奇迹物事件_后期"},
    {"圣遗前", "objects/event/事件资源/石质祭坛/石质祭坛_圣遗物事件_前期"},
    {"圣遗前中", "objects/event/事件资源/石质祭坛/石质祭坛_圣遗物事件_前中期"},
    {"圣遗中后", "objects/event/事件资源/石质祭坛/石质祭坛_圣遗物事件_中后期"},
    {"圣遗后", "objects/event/事件资源/石质祭坛/石质祭坛_圣遗物事件_后期"},
    {"许愿前", "objects/event/事件资源/通用选择/许愿池事件", "early"},
    {"许愿前中", "objects/event/事件资源/通用选择/许愿池事件", "early_mid"},
    {"许愿中后", "objects/event/事件资源/通用选择/许愿池事件", "mid_late"},
    {"许愿后", "objects/event/事件资源/通用选择/许愿池事件", "late"},
};

struct 阶段按钮 {
	const char* 文本;
	Id 阶段;
};
constexpr 阶段按钮 阶段按钮表[] = {{"前", "early"}, {"中前", "early_mid"}, {"中后", "mid_late"}, {"后", "late"}};

// Starts single events of each kind, and shows and changes the run's plan.
class 事件测试工具 : public 调试分类 {
public:
	void ready() override;
	FIELDS(事件测试工具, 调试分类)

private:
	本局编排* 编排() const {
		auto 系统 = singleton<Event_system>(*this);
		return 系统 ? 系统->编排.get() : nullptr;
	}
	void 加难度选择();
	void 遭遇(const 事件按钮& 这个);
	void 选择难度(int 位置);
	void 重新生成(std::int64_t 种子);
	void 查看序列();
	void 模拟();
	void 跳转(Id 阶段);
};

DEFINE_FIELDS(事件测试工具)

void 事件测试工具::ready() {
	调试分类::ready();
	auto 加事件 = [this](Control& 到, const 事件按钮& 这个) { 加按钮(到, 这个.文本, [this, &这个] { 遭遇(这个); }); };
	for (auto& 这个 : 路边事件) 加事件(*this, 这个);
	auto& 两列 = 加两列();
	for (auto& 这个 : 分级事件) 加事件(两列, 这个);

	加文字(*this, "本局事件编排").set_align(TextAlign::Center);
	加难度选择();
	auto& 种子行 = 加行();
	auto& 种子文字 = 加文字(种子行, "种子");
	种子文字.set_wrap(false);
	种子文字.set_grow({});
	auto& 种子 = 加数字(种子行, 0, std::numeric_limits<int>::max(), "事件随机种子");
	auto& 编排行 = 加行();
	加按钮(编排行, "重新生成", [this, &种子] { 重新生成(std::int64_t(种子.value())); });
	加按钮(编排行, "查看序列", [this] { 查看序列(); });
	加按钮(*this, "模拟1000局", [this] { 模拟(); });
	auto& 阶段行 = 加行();
	for (auto& 这个 : 阶段按钮表) 加按钮(阶段行, 这个.文本, [this, &这个] { 跳转(这个.阶段); });
}

void 事件测试工具::加难度选择() {
	auto 全部 = 编排() ? 编排()->获取可用难度配置摘要() : std::vector<难度配置摘要>();
	std::vector<std::string> 名称;
	for (auto& 难度 : 全部) 名称.push_back(难度.difficulty_name);
	if (全部.empty()) 名称 = {"无可用配置"};
	auto& 选择 = 加选项(*this, 名称, "事件难度选择");
	选择.set_disabled(全部.empty());
	auto 当前 = std::ranges::find(全部, true, &难度配置摘要::selected);
	if (当前 != 全部.end()) 选择.set_index(int(当前 - 全部.begin()));
	选择.chosen.connect(*this, [this](int 位置) { 选择难度(位置); });
}

// Ends the present event and starts this one. The run's own events continue only when the battle is entered again.
void 事件测试工具::遭遇(const 事件按钮& 这个) {
	if (auto 系统 = singleton<Event_system>(*this)) 系统->调试停止当前事件();
	if (面板()) 面板()->调试启动事件(tree()->resources().load<EncounterEventResource>(这个.事件), true, 这个.阶段);
}

// --- The plan

void 事件测试工具::选择难度(int 位置) {
	if (!编排()) return;
	auto 结果 = 编排()->设置当前难度配置索引(位置);
	if (结果) 结果 = 编排()->重新生成本局事件序列(-1); // a save without a plan can't be loaded
	if (!结果) 调试日志("切换事件难度失败：%s", 结果.reason.c_str());
}

void 事件测试工具::重新生成(std::int64_t 种子) {
	if (!编排()) return 调试日志("找不到事件编排接口");
	if (auto 结果 = 编排()->重新生成本局事件序列(种子 > 0 ? 种子 : -1); !结果)
		return 调试日志("重新生成失败：%s", 结果.reason.c_str());
	auto 快照 = 编排()->获取本局事件编排快照();
	调试日志("已生成%d项事件，随机%d项，种子%d", int(快照.get("event_count", 0)), int(快照.get("random_count", 0)),
	         int(快照.get("seed", 0)));
}

void 事件测试工具::查看序列() {
	auto 系统 = singleton<Event_system>(*this);
	if (!系统) return 调试日志("找不到事件编排快照");
	auto& 条目 = 系统->状态.本局事件编排条目;
	for (auto 起 = 条目.begin(), 止 = 起; 起 != 条目.end(); 起 = 止) {
		止 = std::find_if(起, 条目.end(), [=](auto& 另一条) { return 另一条.stage_name != 起->stage_name; });
		std::string 文本 = 起->stage_name + "：";
		for (auto 这条 = 起; 这条 != 止; 这条++)
			文本 += (这条 == 起 ? "" : " → ") + std::string(这条->is_random ? "[随机]" : "") + 这条->event_name;
		log_info("[事件编排] %s", 文本.c_str()); // testers search the log for this mark
		调试日志("%s", 文本.c_str());
	}
}

void 事件测试工具::模拟() {
	if (!编排()) return 调试日志("找不到事件模拟接口");
	auto 结果 = 编排()->模拟生成事件序列();
	调试日志("1000局：平均%.2f项，随机%.2f项，失败%d局", 结果.average_event_count, 结果.average_random_count,
	         结果.failure_count);
	Value::Dict 次数;
	for (auto& [事件, 几次] : 结果.random_event_occurrences) 次数.set(事件.text(), 几次);
	const Value::Dict 全部{
	    {"simulation_count", 结果.simulation_count},
	    {"failure_count", 结果.failure_count},
	    {"average_event_count", 结果.average_event_count},
	    {"average_random_count", 结果.average_random_count},
	    {"average_ordered_random_count", 结果.average_ordered_random_count},
	    {"average_inserted_random_count", 结果.average_inserted_random_count},
	    {"random_event_occurrences", std::move(次数)},
	};
	log_info("[事件编排模拟] %s", write_json(全部).c_str());
}

void 事件测试工具::跳转(Id 阶段) {
	if (!编排()) return;
	if (!编排()->调试跳转到阶段(阶段)) return 调试日志("跳转阶段失败");
	调试日志("已将下一事件跳转到阶段：%s", 阶段.c_str());
}
}
