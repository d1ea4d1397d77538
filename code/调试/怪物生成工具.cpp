#include "code/事件系统/event_system.h"
#include "code/调试/调试分类.h"
#include "engine/data/resources.h"

namespace {
// A button that starts one fight: its name, its text (also used in the log), and the event.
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
// A fight that is started at regular intervals. Its event is the entry `类型` in data/objects/调试/遭遇.yaml.
struct 持续遭遇 {
	const char *类型, *文本 = 类型, *日志 = 类型;
	double 间隔 = 持续生成间隔;
};
// When several fights are due in the same frame, the first one in this list begins.
constexpr 持续遭遇 各持续遭遇[] = {
    {"军团"},
    {"弓手", "弓手", "弓手", 持续生成弓手间隔},
    {"锁子甲黑铁剑", "锁子甲"},
    {"骷髅铁盔黑铁剑", "骷髅铁盔"},
    {"兽人战士"},
    {"兽人锁子甲阔斧", "兽人锁子阔斧", "兽人锁子阔斧"},
    {"兽人精英阔斧", "精英阔斧"},
    {"死灵法师"},
    {"暗影刺客"},
    {"骑士守卫"},
    {"哥布林长老"},
    {"哥布林巨人"},
    {"哥布林盗贼"},
    {"哥布林战士"},
    {"哥布林战士精英"},
};

// Sends enemies into the battle, once or at regular intervals. Only one event can run at a time, so a fight that is due
// during another one is dropped.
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
		for (std::size_t i = 0; i < _持续.size(); i++) {
			auto& 这个 = 各持续遭遇[i];
			加开关(
			    持续, std::string("持续生成\n") + 这个.文本, [this, i](bool 启用) { 切换(i, 启用); },
			    Id(std::string("持续生成") + 这个.类型));
		}
	}

	void 切换(std::size_t 第几个, bool 启用) {
		_持续[第几个] = {启用, 0};
		if (!启用)
			调试日志("持续生成%s：关闭", 各持续遭遇[第几个].日志);
		else if (再来(各持续遭遇[第几个]))
			调试日志("持续生成%s：开启", 各持续遭遇[第几个].日志);
	}

	void frame(double 帧时间) override {
		if (tree()->paused()) return;
		for (std::size_t i = 0; i < _持续.size(); i++) {
			auto& 状态 = _持续[i];
			if (!状态.启用 || (状态.冷却计时 += 帧时间) < 各持续遭遇[i].间隔) continue;
			状态.冷却计时 -= 各持续遭遇[i].间隔;
			再来(各持续遭遇[i]);
		}
	}

	bool 再来(const 持续遭遇& 这个) const { return 启动(Id(std::string("objects/调试/遭遇/") + 这个.类型), false); }
	bool 启动(Id 事件, bool 显示消息) const {
		auto 资源 = tree()->resources().load<EncounterEventResource>(事件);
		return 面板() && 面板()->调试启动事件(资源, 显示消息);
	}

	FIELDS(怪物生成工具, 调试分类)
};

DEFINE_FIELDS(怪物生成工具)
}
