#pragma once
#include "code/吉祥物/吉祥物对话资源.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"

class Button;
class EndTypewriterLabel;

// The bubble in which the mascot speaks. The bubble pops up, a line is typed in it, the letters jump once, and the
// bubble shrinks away. The mascot answers taps. On each visit to the camp, it also comments once on each panel and each
// button that leads to one. A new line replaces the present one; nothing is said while the mascot is hidden. All times
// are real time.
class 吉祥物对话框 : public Panel {
public:
	吉祥物对话框();
	void 播放点击对话();
	void 播放面板对话(对话面板类别 类别);

	std::vector<Res<吉祥物对话资源>> 点击对话列表;
	std::vector<Res<吉祥物面板对话资源>> 面板对话列表;
	Ref<EndTypewriterLabel> 打字机节点;

	// Controls to which the mascot reacts. Each may be null.
	Ref<Button> 吉祥物点击区;
	Ref<Control> 技能商店面板, 成长商店面板, 补给商店面板, 职业商店面板, 整备面板;
	Ref<Button> 商店入口按钮, 整备入口按钮, 图鉴入口按钮;

	// With `彩蛋连击触发` the mascot only speaks after several quick taps, and then ignores taps for 彩蛋冷却秒数.
	bool 彩蛋连击触发 = false;
	int 彩蛋连击次数 = 3;
	double 彩蛋连击窗口秒数 = 3, 彩蛋冷却秒数 = 60;

	double 每字打字时间 = 0.085, 弹出时长 = 0.53, 收回时长 = 0.27;

	void ready() override;
	FIELDS(吉祥物对话框, Panel, 点击对话列表, 面板对话列表, 打字机节点, 吉祥物点击区, 技能商店面板, 成长商店面板,
	       补给商店面板, 职业商店面板, 整备面板, 商店入口按钮, 整备入口按钮, 图鉴入口按钮, 彩蛋连击触发, 彩蛋连击次数,
	       彩蛋连击窗口秒数, 彩蛋冷却秒数, 每字打字时间, 弹出时长, 收回时长)

private:
	using 类别集 = std::set<对话面板类别>;

	void 点击();
	bool 计入彩蛋连击(); // counts a tap; returns true when there were enough
	void 首次播放(类别集& 已播放, 对话面板类别 类别);
	void 播放(const std::string& 文本);
	Task<> 说完(std::string 文本);
	void 收起();

	RoutineToken _对话;
	Tween _缩放;
	std::string _上次点击文本;
	std::map<对话面板类别, std::string> _上次面板文本;
	类别集 _已播放入口, _已播放面板; // already commented on in this visit to the camp
	int _彩蛋连击 = 0;
	double _上次连击时间 = 0, _彩蛋冷却结束 = 0; // real time, in seconds
};
