#include "code/事件系统/event_system.h"
#include "code/调试/调试分类.h"
#include "engine/data/resources.h"

namespace {
// Names of the controls, and what the player and the log read.
struct 单次遭遇 {
	Id 名称;
	const char* 文本;
	Id 事件;
};
constexpr 单次遭遇 各单次遭遇[] = {
    {"生成怪物军团2", "二阶段中期怪物军团", 战斗调试面板::怪物军团2事件},
    {"遭遇史莱姆王", "史莱姆王", "objects/event/事件资源/战斗遭遇/遭遇史莱姆王"},
    {"遭遇紫菱龙", "紫菱龙", "objects/event/事件资源/战斗遭遇/遭遇紫菱龙"},
    {"遭遇史莱姆王强化", "强化史莱姆王", "objects/调试/遭遇/史莱姆王强化"},
    {"遭遇紫菱龙强化", "强化紫菱龙", "objects/调试/遭遇/紫菱龙强化"},
    {"遭遇哥布林祭祀", "哥布林祭祀", "objects/event/事件资源/战斗遭遇/遭遇哥布林祭祀"},
    {"遭遇哥布林长老精英", "哥布林长老精英", "objects/event/事件资源/战斗遭遇/遭遇哥布林长老_精英"},
};

constexpr double 持续生成间隔 = 5, 持续生成弓手间隔 = 10;
struct 持续遭遇 {
	Id 名称;
	const char *文本, *日志;
	Id 事件;
	double 间隔 = 持续生成间隔;
};
// Where several are due at once, the first one has the say.
constexpr 持续遭遇 各持续遭遇[] = {
    {"持续生成军团", "持续生成军团", "持续生成军团", 战斗调试面板::怪物军团2事件},
    {"持续生成弓手", "持续生成弓手", "持续生成弓手", "objects/调试/遭遇/弓手", 持续生成弓手间隔},
    {"持续生成锁子甲黑铁剑", "持续生成锁子甲", "持续生成锁子甲黑铁剑", "objects/调试/遭遇/锁子甲黑铁剑"},
    {"持续生成骷髅铁盔黑铁剑", "持续生成骷髅铁盔", "持续生成骷髅铁盔黑铁剑", "objects/调试/遭遇/骷髅铁盔黑铁剑"},
    {"持续生成兽人战士", "持续生成兽人战士", "持续生成兽人战士", "objects/调试/遭遇/兽人战士"},
    {"持续生成兽人锁子甲阔斧", "持续生成兽人锁子阔斧", "持续生成兽人锁子阔斧", "objects/调试/遭遇/兽人锁子甲阔斧"},
    {"持续生成兽人精英阔斧", "持续生成精英阔斧", "持续生成兽人精英阔斧", "objects/调试/遭遇/兽人精英阔斧"},
    {"持续生成死灵法师", "持续生成死灵法师", "持续生成死灵法师", "objects/调试/遭遇/死灵法师"},
    {"持续生成暗影刺客", "持续生成暗影刺客", "持续生成暗影刺客", "objects/调试/遭遇/暗影刺客"},
    {"持续生成骑士守卫", "持续生成骑士守卫", "持续生成骑士守卫", "objects/调试/遭遇/骑士守卫"},
    {"持续生成哥布林长老", "持续生成哥布林长老", "持续生成哥布林长老", "objects/调试/遭遇/哥布林长老"},
    {"持续生成哥布林巨人", "持续生成哥布林巨人", "持续生成哥布林巨人", "objects/调试/遭遇/哥布林巨人"},
    {"持续生成哥布林盗贼", "持续生成哥布林盗贼", "持续生成哥布林盗贼", "objects/调试/遭遇/哥布林盗贼"},
    {"持续生成哥布林战士", "持续生成哥布林战士", "持续生成哥布林战士", "objects/调试/遭遇/哥布林战士"},
    {"持续生成哥布林战士精英", "持续生成哥布林战士精英", "持续生成哥布林战士精英", "objects/调试/遭遇/哥布林战士精英"},
};

// Sends enemies into the battle, once or again and again. One event runs at a time, so a fight that comes too early is
// dropped.
class 怪物生成工具 : public 调试分类 {
	struct 持续状态 {
		bool 启用 = false;
		double 冷却计时 = 0;
	};
	std::array<持续状态, std::size(各持续遭遇)> _持续;

	void ready() override {
		调试分类::ready();
		auto& 单次 = 加两列();
		for (auto& 这个 : 各单次遭遇) {
			auto 按下 = [this, &这个] {
				if (启动(这个.事件, true)) 调试日志("已启动%s事件", 这个.文本);
			};
			加按钮(单次, 这个.文本, 按下, 这个.名称);
		}
		auto& 持续 = 加两列();
		for (std::size_t i = 0; i < _持续.size(); i++)
			加开关(
			    持续, 各持续遭遇[i].文本, [this, i](bool 启用) { 切换(i, 启用); }, 各持续遭遇[i].名称);
	}

	bool 启动(Id 事件, bool 显示消息) {
		if (!面板()) return false;
		return bool(面板()->调试启动事件(tree()->resources().load<EncounterEventResource>(事件), 显示消息));
	}

	void 切换(std::size_t 第几个, bool 启用) {
		auto& 遭遇 = 各持续遭遇[第几个];
		_持续[第几个] = {启用, 0};
		if (!启用)
			调试日志("%s：关闭", 遭遇.日志);
		else if (启动(遭遇.事件, false))
			调试日志("%s：开启", 遭遇.日志);
	}

	void frame(double 帧时间) override {
		if (tree()->paused()) return;
		for (std::size_t i = 0; i < _持续.size(); i++) {
			auto& 状态 = _持续[i];
			if (!状态.启用 || (状态.冷却计时 += 帧时间) < 各持续遭遇[i].间隔) continue;
			状态.冷却计时 -= 各持续遭遇[i].间隔;
			启动(各持续遭遇[i].事件, false);
		}
	}

	FIELDS(怪物生成工具, 调试分类)
};

DEFINE_FIELDS(怪物生成工具)
}
