#pragma once
#include "engine/time/ease.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/角色绑定.h"

class EndWait;
class LevelNode;
class ProgressBar;

// Shows how far a hero is on his way to the next level. Gains are animated one after the other: for each new level the
// bar runs full and starts again, then it rises to the current value.
class 经验条 : public Control {
public:
	void 绑定角色(主角色* 角色); // null is ignored
	void 设置目标角色路径(std::string 新路径);
	// These two functions show the progress immediately, without animation.
	void 刷新经验条();
	void 直接设置进度(int 当前经验值, int 下一级所需经验值);

	Ref<ProgressBar> 进度条;
	std::string 目标角色路径; // path of the hero, if 绑定角色 isn't called; by default the first one of the party
	double 增加动画时长 = 0.26, 减少动画时长 = 0.18;
	double 升级满条动画时长 = 0.16, 升级回卷停顿时长 = 0.03;

	void ready() override;
	FIELDS(经验条, Control, 进度条, 目标角色路径, 增加动画时长, 减少动画时长, 升级满条动画时长, 升级回卷停顿时长)

private:
	struct 步骤 {
		std::optional<int> 经验值; // value to which the bar rises; empty: it runs full for a new level
		int 所需经验值;
	};

	LevelNode* 等级节点() const;
	void 重新连接();
	void 停止播放();
	void 经验值变化(int 当前经验值, int 下一级所需经验值);
	void 等级变化(int 当前等级);
	void 加入(步骤 一步);
	Task<> 播放();
	Task<> 播放升级(int 所需经验值);
	Task<> 播放经验值(int 经验值, int 所需经验值);
	EndWait 移到(double 数值, double 时长, Ease 曲线);

	角色绑定 _绑定{*this};
	std::deque<步骤> _步骤;
	RoutineToken _播放令牌;
	Routine _播放;
	Tween _补间;
};
