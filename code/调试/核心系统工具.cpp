#include "code/技能系统/核心/core_controller.h"
#include "code/调试/调试分类.h"
#include "engine/data/resources.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"

namespace {
constexpr Id 核心表[] = {"objects/技能/核心/猎杀核心", "objects/技能/核心/风暴核心", "objects/技能/核心/破阵核心",
                         "objects/技能/核心/不屈核心"};
constexpr double 状态刷新间隔 = 0.2;

// Gives the hero a core, moves the core through its cycle, and shows its present state.
class 核心系统工具 : public 调试分类 {
public:
	void ready() override;
	void frame(double delta) override;
	FIELDS(核心系统工具, 调试分类)

private:
	Res<CoreData> 所选核心() const { return tree()->resources().load<CoreData>(_核心选择->option()->id); }
	void 刷新分支();
	void 应用核心();
	void 应用分支(const CoreEvolutionOptionData& 分支);
	void 充能(bool 充满);
	void 重置();
	void 结束效果();
	void 验证重显();
	void 刷新状态();

	Ref<OptionList> _核心选择, _核心等级;
	Ref<Row> _分支选择;
	Ref<Label> _状态;
	double _已过 = 0; // seconds since the state was last updated
};

DEFINE_FIELDS(核心系统工具)

void 核心系统工具::ready() {
	调试分类::ready();
	std::vector<std::string> 名称;
	for (Id 路径 : 核心表) 名称.push_back(tree()->resources().load<CoreData>(路径)->显示名称);
	auto& 选择行 = 加行();
	_核心选择 = &加选项(选择行, 名称, "核心选择");
	for (std::size_t i = 0; i < std::size(核心表); i++) _核心选择->options[i].id = 核心表[i];
	_核心选择->chosen.connect(*this, [this](int) { 刷新分支(); });
	_核心等级 = &加选项(选择行, {"1级效果", "2级效果"}, "核心等级");
	加按钮(*this, "应用所选核心", [this] { 应用核心(); });
	_分支选择 = &加行();
	刷新分支();

	auto& 能量行 = 加行();
	加按钮(能量行, "能量+10", [this] { 充能(false); });
	加按钮(能量行, "充满并尝试触发", [this] { 充能(true); });
	加按钮(*this, "重置核心", [this] { 重置(); });
	auto& 周期行 = 加行();
	加按钮(周期行, "快速结束效果", [this] { 结束效果(); });
	加按钮(周期行, "验证重显周期", [this] { 验证重显(); });
	_状态 = &加文字(*this, {}, "核心状态");
	刷新状态();
}

void 核心系统工具::frame(double delta) {
	if (!_状态->visible_in_tree()) return;
	if ((_已过 += delta) >= 状态刷新间隔) 刷新状态();
}

// --- The core

void 核心系统工具::刷新分支() {
	while (!_分支选择->children().empty()) _分支选择->children().front()->free_now();
	for (auto& 分支 : 所选核心()->获取合法进阶选项())
		加按钮(*_分支选择, 分支->显示标题, [this, 分支] { 应用分支(*分支); });
}

void 核心系统工具::应用核心() {
	auto 控制器 = 目标核心控制器();
	if (!控制器) return 调试日志("应用核心失败：找不到主角 CoreController");
	auto 核心 = 所选核心();
	int 等级 = _核心等级->index() + 1;
	if (!控制器->调试配置核心(核心, 等级)) return 调试日志("应用核心失败：核心等级或分支配置无效");
	调试日志("已应用%s %d级", 核心->显示名称.c_str(), 等级);
	刷新状态();
}

void 核心系统工具::应用分支(const CoreEvolutionOptionData& 分支) {
	auto 控制器 = 目标核心控制器();
	if (!控制器) return 调试日志("应用核心分支失败：找不到主角核心控制器");
	if (!控制器->调试配置核心(所选核心(), 2, 0, 分支.分支标识)) return 调试日志("应用核心分支失败：资源验证未通过");
	调试日志("已应用%s", 分支.显示标题.c_str()); // the title already contains the core's name
	刷新状态();
}

void 核心系统工具::重置() {
	if (auto 控制器 = 目标核心控制器()) 控制器->重置核心();
	刷新状态();
}

// --- The core's cycle

void 核心系统工具::充能(bool 充满) {
	auto 控制器 = 目标核心控制器();
	if (!控制器 || !控制器->当前核心) return 调试日志("%s失败：请先应用核心", 充满 ? "充满核心" : "增加能量");
	控制器->设置调试能量(充满 ? 控制器->获取能量上限() : 控制器->当前能量 + 10);
	控制器->尝试触发核心();
	刷新状态();
}

void 核心系统工具::结束效果() {
	auto 控制器 = 目标核心控制器();
	if (!控制器 || !控制器->调试快速结束当前核心效果()) return 调试日志("快速结束失败：当前没有生效中的核心效果");
	刷新状态();
}

void 核心系统工具::验证重显() {
	auto 控制器 = 目标核心控制器();
	if (!控制器 || !控制器->调试验证重显周期()) return 调试日志("重显验证失败：请先应用核心");
	刷新状态();
}

void 核心系统工具::刷新状态() {
	_已过 = 0;
	auto 他的 = 目标核心控制器();
	if (!他的 || !他的->当前核心) return _状态->set_text(他的 ? "核心状态：未选择" : "核心状态：未找到主角色");
	auto& 核心 = *他的->当前核心;
	auto 分支 = 核心.获取进阶选项(他的->当前核心分支ID);
	Id 动作 = 他的->获取待执行核心动作名称();
	_状态->set_text(formatted("%s Lv%d · %s\n周期：%s（剩余 %.2fs）\n真实 %.1f / 显示 %.1f / 后台 %.1f / 上限 %.1f\n"
	                          "运行状态 %d项｜待执行动作：%s",
	                          核心.显示名称.c_str(), 他的->当前核心等级,
	                          分支 ? 分支->结果等级配置->标题.c_str() : "未进阶", 他的->获取周期状态名称().c_str(),
	                          他的->获取周期剩余时间(), 他的->当前能量, 他的->当前面板显示能量,
	                          他的->获取后台累计能量(), 核心.能量上限, 他的->核心效果状态.为空() ? 0 : 1,
	                          动作.empty() ? "无" : 动作.c_str()));
}
}
