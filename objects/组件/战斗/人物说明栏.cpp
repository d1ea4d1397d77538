#include "objects/组件/战斗/人物说明栏.h"
#include "code/奇迹系统/奇迹全队加成.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/核心/数值文本.h"
#include "code/武器/武器.h"
#include "code/物品/装备组件.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_box.h"

DEFINE_FIELDS(人物说明栏, field_range("数值刷新间隔", 0.05, 2))

void 人物说明栏::ready() {
	constexpr Id 计时器名 = "数值刷新计时器";
	auto 计时器 = child<Timer>(计时器名);
	if (!计时器) 计时器 = &make_child<Timer>(计时器名);
	计时器->timeout.connect(*this, &人物说明栏::再次查看);
	计时器->start(数值刷新间隔);
	became_visible.connect(*this, &人物说明栏::再次查看);
	if (_绑定.查找(目标角色路径)) 重新连接();
	刷新显示文本();
	defer([this] { 再次查看(); }); // look again later, when all heroes of the scene are ready
}

// --- The hero on display

void 人物说明栏::绑定角色(主角色* 角色) {
	if (!角色) return;
	目标角色路径.clear();
	if (_绑定.绑定(角色)) 重新连接();
}

void 人物说明栏::设置目标角色路径(std::string 新路径) {
	目标角色路径 = std::move(新路径);
	if (_绑定.查找(目标角色路径)) 重新连接();
}

void 人物说明栏::重新连接() {
	if (auto 角色 = _绑定.角色()) {
		if (auto 等级 = 角色->child<LevelNode>("Level_node")) _绑定.听(等级->等级变化, &人物说明栏::稍后刷新);
		if (auto 属性 = 角色->属性节点.get())
			for (auto 变化 : {&属性->血量变化, &属性->防御变化, &属性->护甲值变化})
				_绑定.听(*变化, &人物说明栏::稍后刷新);
		if (auto 装备 = 角色->获取装备组件()) _绑定.听(装备->装备已刷新, &人物说明栏::稍后刷新);
	}
	刷新显示文本();
}

// --- Updates

void 人物说明栏::再次查看() {
	if (!visible_in_tree()) return;
	if (_绑定.查找(目标角色路径)) return 重新连接();
	刷新显示文本();
}

// Collects all changes of a step into one update: a hit changes several values, and a step may bring many hits.
void 人物说明栏::稍后刷新() {
	if (!visible_in_tree() || std::exchange(_等待刷新, true)) return;
	defer([this] {
		_等待刷新 = false;
		刷新显示文本();
	});
}

void 人物说明栏::刷新显示文本() {
	if (!文本标签) return;
	auto 角色 = _绑定.角色();
	文本标签->set_text(角色 && 角色->属性节点 ? 写出说明(*角色) : "");
}

void 人物说明栏::滚动到顶部() {
	defer([this] {
		if (文本滚动容器) 文本滚动容器->set_offset(0);
	});
}

// --- Text

namespace {
std::string 百分比(double 数值) { return 数值文本(数值) + "%"; }
std::string 秒(double 数值) { return 数值文本(数值) + "s"; }

double 武器伤害(const 主角色& 角色, const Stats& 属性) {
	auto 装备 = 角色.获取装备组件();
	auto 主武器 = 装备 ? dynamic_cast<武器*>(装备->获取槽位实例节点("主武器")) : nullptr;
	return 主武器 ? std::max(主武器->基础伤害, 0.0) + std::max(属性.获取武器伤害加成(), 0.0) : 0;
}
}

std::string 人物说明栏::写出说明(主角色& 角色) const {
	Stats& 属性 = *角色.属性节点;
	auto 等级 = 角色.child<LevelNode>("Level_node");
	auto 奇迹 = singleton<奇迹全队加成>(*this);
	std::string 文本;
	auto 行 = [&](std::initializer_list<std::string_view> 各段) {
		if (!文本.empty()) 文本 += '\n';
		for (auto 段 : 各段) 文本 += 段;
	};
	auto 含奇迹 = [](double 加成) { return 加成 > 0 ? " (含奇迹+" + 百分比(加成) + ")" : ""; };

	行({"等级 ", 数值文本(等级 ? std::max(等级->当前等级, 1) : 1)});
	行({"生命 ", 数值文本(属性.血量), "/", 数值文本(属性.最大血量)});
	if (属性.护甲值 > 0 || 属性.最大护甲值 > 0) 行({"护甲 ", 数值文本(属性.护甲值), "/", 数值文本(属性.最大护甲值)});
	double 减伤 = std::clamp(属性.获取当前防御减伤率(), 0.0, 1.0);
	行({"防御 ", 数值文本(属性.获取有效防御()), " (减伤 ", 百分比(减伤 * 100), ")"});
	行({"武器伤害 ", 数值文本(武器伤害(角色, 属性))});
	double 奇迹暴击 = 奇迹 ? std::max(奇迹->获取全体暴击率加成(), 0.0) : 0;
	行({"闪避 ", 百分比(std::min(属性.闪避值 + 属性.获取闪避值加成(), 100.0)), "  暴击 ",
	    百分比(std::clamp(属性.获取有效暴击率() + 奇迹暴击, 0.0, 100.0)), 含奇迹(奇迹暴击)});
	行({"敏捷 ", 数值文本(std::max(属性.获取有效敏捷(), 0.0)), " (起手 ",
	    秒(std::max(属性.获取敏捷起手等待时间(), 0.0)), ")"});
	if (属性.是否启用破甲) {
		double 奇迹破甲 = 奇迹 ? std::clamp(奇迹->获取全体破甲率加成(), 0.0, 1.0) : 0;
		行({"破甲率 ", 百分比(std::clamp(属性.破甲率 + 奇迹破甲, 0.0, 1.0) * 100), 含奇迹(奇迹破甲 * 100)});
	}
	行({"连击 ", std::to_string(角色.节奏.获取有效连击数()), " 段  冷却 ", 秒(角色.节奏.获取有效连击冷却())});
	行({"攻击频率 ", 秒(角色.节奏.获取最终攻击频率()), "/次"});
	return 文本;
}
