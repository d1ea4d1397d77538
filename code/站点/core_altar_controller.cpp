#include "code/站点/core_altar_controller.h"
#include "code/audio/sound_manager.h"
#include "code/event_planning/派生种子.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/角色显示名.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/system/random.h"

DEFINE_FIELDS(CoreAltarController)

void CoreAltarController::配置核心祭坛(Res<CoreAltarProfileData> 配置, std::int64_t 事件种子) {
	_配置 = std::move(配置);
	_事件种子 = 事件种子;
}

bool CoreAltarController::选择者::还没有核心() const { return 控制器 && !控制器->当前核心; }

void CoreAltarController::角色已停留(主角色& 到来者) {
	auto 队伍 = 在场英雄(*tree(), 主角色组名).列表();
	std::ranges::sort(队伍, {}, &主角色::获取存档角色标识);
	for (auto 角色 : 队伍) {
		if (角色 != &到来者) 留住(*角色);
		auto 控制器 = 角色->child<CoreController>("CoreController");
		if (!控制器 || 控制器->当前核心) continue;
		auto 候选 = 抽取候选(*角色, *控制器);
		if (!候选.empty()) _选择者.push_back({角色显示名(角色->name()), 控制器, std::move(候选)});
	}
	if (都选过了()) return 结束站点();
	播放音效(*this, "SFX_CORE_ALTAR_APPROACH", world_position());
	请求打开界面(到来者);
	if (!已结束()) 核心选择状态变化(获取界面状态());
}

// --- The candidates for a hero

namespace {
bool 含有(const std::vector<Res<CoreData>>& 列表, const Res<CoreData>& 核心) {
	return std::ranges::find(列表, 核心) != 列表.end();
}

// Rates how well a core suits a hero's skills: the best core has the smallest value. The core's place in the list only
// decides between equal ones. Sums are rounded, so that tiny rounding errors don't decide.
using 名次 = std::tuple<bool, std::int64_t, int, std::int64_t, std::size_t>;

名次 评估(Id 核心标识, std::size_t 顺序, const std::vector<标签统计>& 统计列表) {
	constexpr double 每单位 = 1e5;
	bool 有标签 = false;
	double 分值 = 0, 能量 = 0;
	int 主标签数 = 0;
	for (auto& 统计 : 统计列表) {
		if (统计.core_id != 核心标识) continue;
		有标签 = true;
		分值 += 统计.score;
		能量 += 统计.energy_total;
		主标签数 += 统计.primary_count;
	}
	return {!有标签, -std::llround(分值 * 每单位), -主标签数, -std::llround(能量 * 每单位), 顺序};
}
}

// Returns first the cores that suit the hero's skills, beginning with the best one, and then others in random order.
std::vector<Res<CoreData>> CoreAltarController::抽取候选(const 主角色& 角色, const CoreController& 控制器) const {
	if (!_配置) return {};
	auto 可得 = _配置->获取有效核心列表();
	auto& 允许 = 控制器.角色允许核心列表;
	if (!允许.empty()) std::erase_if(可得, [&](auto& 核心) { return !含有(允许, 核心); });
	if (可得.empty()) 可得 = 允许;

	std::vector<标签统计> 统计列表;
	if (auto 释放器 = 角色.child<SkillCaster>("SkillCaster"))
		统计列表 = 释放器->获取核心选择标签统计(_配置->主标签分值, _配置->副标签分值);
	std::map<名次, Res<CoreData>> 排名;
	std::vector<Res<CoreData>> 候选, 其余;
	for (auto& 核心 : 可得) 排名[评估(核心->标识, 排名.size(), 统计列表)] = 核心;
	for (auto& [第几, 核心] : 排名) (std::get<0>(第几) ? 其余 : 候选).push_back(核心);
	Random(派生种子(_事件种子, 0, {角色.获取存档角色标识().text()})).shuffle(其余);
	候选.insert(候选.end(), 其余.begin(), 其余.end());
	候选.resize(std::min(候选.size(), std::size_t(_配置->候选数量)));
	return 候选;
}

// --- The panel

核心祭坛状态 CoreAltarController::获取界面状态() const {
	if (都选过了()) return {.waiting_close = true};
	auto& 他 = _选择者[_轮到];
	return {.role_name = 他.名称, .candidates = 他.候选};
}

核心确认结果 CoreAltarController::尝试确认核心(const Res<CoreData>& 核心) {
	if (已结束() || 都选过了()) return 失败<核心确认结果>("busy");
	auto& 他 = _选择者[_轮到];
	核心确认结果 结果;
	if (!他.还没有核心())
		结果 = 失败<核心确认结果>("already_selected");
	else if (!含有(他.候选, 核心))
		return 失败<核心确认结果>("invalid_core");
	else if (!他.控制器->选择核心(核心))
		return 失败<核心确认结果>("apply_failed");
	下一位();
	结果.finished = 都选过了();
	return 结果;
}

void CoreAltarController::下一位() {
	do _轮到++;
	while (!都选过了() && !_选择者[_轮到].还没有核心());
	核心选择状态变化(获取界面状态());
}

void CoreAltarController::确认核心界面已关闭() {
	if (都选过了()) 结束站点();
}
