#pragma once
#include "code/前台/end_text_entry.h"
#include "engine/time/ease.h"
#include "engine/tree/canvas_node.h"

class Control;
class EndTypewriterLabel;
class EventDifficultyProfileData;
class PackedScene;

// Shown at the end of every run. The screen goes dark and shows a picture and a text about how the run has ended. The
// first press shows what the run has brought. The next one leads back to the main menu, but only when the permanent
// currencies are safely in the player's profile. All this begins when Global_stats has settled the run; after a victory
// the player first sees the last enemy fall. Then the game is paused until the menu is there.
//
// The prologue has the same dark screen: two texts of how it all began, and then the player's first fight (序章.cpp).
class EndScreen : public Layer {
public:
	enum class 展示阶段 : std::uint8_t {
		隐藏,
		第一幕播放中,
		第一幕可继续,
		统计幕播放中,
		统计幕可继续,
		正在返回标题,
		序章第一幕播放中,
		序章第一幕可继续,
		序章第二幕播放中,
		序章第二幕可继续,
		正在进入序章战斗
	};
	static constexpr Id DEFAULT_MAIN_SCENE_PATH = "objects/screen/main_screen";

	EndScreen();
	展示阶段 获取当前阶段() const { return _当前阶段; }
	// Writes a time as 01:02:05, or as 02:05 if it is below an hour.
	static std::string 时长文本(double 秒数);

	void 播放序章();         // does nothing while this screen already shows something
	Signal<> 序章流程已取消; // the prologue's fight could not be loaded; the title is on the screen again

	Ref<Control> 覆盖层;
	Ref<CanvasNode> 黑幕, 内容;         // the dark curtain, and the parent of all that is shown on it
	Ref<CanvasNode> 继续提示, 返回提示; // hints that a press leads to the next act, or back to the camp
	Ref<CanvasNode> 图景, 战绩板;
	Ref<EndTypewriterLabel> 序章打字机, 结局打字机, 战绩打字机;
	// A node in these pictures that is named like a hero's id is only visible if that hero was in the party.
	Res<PackedScene> 胜利图景, 死亡图景;
	std::vector<Res<EndTextEntry>> 结局文本列表;
	// Seconds of real time, which also passes in a pause.
	double 第一幕每字时间 = 0.075, 第一幕跳动等待 = 1, 第一幕点击等待 = 0.5, 收尾每字时间 = 0.035;
	double 统计幕每字时间 = 0.025, 统计幕点击等待 = 0.5;
	double 黑幕淡入时间 = 0.8, 文本淡入时间 = 0.25, 返回文本淡出时间 = 0.3, 返回黑幕揭示时间 = 0.65;
	Id 返回场景路径 = DEFAULT_MAIN_SCENE_PATH;

	std::string 序章第一幕文本, 序章第二幕文本;
	Res<EventDifficultyProfileData> 序章难度配置;
	Id 序章战斗场景路径 = "objects/screen/battle_screen";
	double 序章战斗等待超时秒 = 75;

	void ready() override;
	void input(InputEvent& event) override;
	FIELDS(EndScreen, Layer, 覆盖层, 黑幕, 内容, 继续提示, 返回提示, 图景, 战绩板, 序章打字机, 结局打字机, 战绩打字机,
	       胜利图景, 死亡图景, 结局文本列表, 第一幕每字时间, 第一幕跳动等待, 第一幕点击等待, 收尾每字时间,
	       统计幕每字时间, 统计幕点击等待, 黑幕淡入时间, 文本淡入时间, 返回文本淡出时间, 返回黑幕揭示时间, 返回场景路径,
	       序章第一幕文本, 序章第二幕文本, 序章难度配置, 序章战斗场景路径, 序章战斗等待超时秒)

private:
	struct 本局成绩 {
		结局状态 状态 = 结局状态::死亡;
		double 游玩秒数 = 0;
		int 杀敌数量 = 0;
		std::int64_t 渡鸦铜币 = 0, 奇迹晶石 = 0;
		bool 已结算 = false; // the currencies have reached the profile
	};

	// An act that begins with a press: the stage that waits for the press, the stage that follows, and the act's
	// function.
	struct 下一幕;
	static const 下一幕 幕间[];

	void on本局统计已结算(int 状态, double 游玩秒数, int 杀敌数量);
	Task<> 结局幕();
	Task<> 统计幕();
	Task<> 返回标题();

	Task<> 序章第一幕();
	Task<> 序章第二幕();
	Task<> 进入序章战斗();
	bool 准备序章关卡();
	void 记录序章已播放();
	void 取消序章();
	void on场景加载失败();

	void 盖住画面(); // the game can still be seen, but not touched
	Task<bool> 拉上黑幕();
	// Types the text and lets its letters jump. After that a press leads to the next act.
	Task<> 讲述(Ref<EndTypewriterLabel> 打字机, std::string 文本, 展示阶段 阶段);
	Task<bool> 擦去(Ref<EndTypewriterLabel> 打字机);
	// Ignores presses for these seconds, since an early one may be an accident.
	Task<> 等待点击(double 秒数, 展示阶段 阶段);
	Task<bool> 渐变(Ref<CanvasNode> 节点, double 不透明度, double 秒数, Ease 曲线);
	void 进入阶段(展示阶段 阶段);
	void 布置图景();
	std::string 选择结局文本() const;
	std::string 统计文本() const;
	bool 确保永久货币已结算();
	bool 切换到返回场景();
	void 重置();

	展示阶段 _当前阶段 = 展示阶段::隐藏;
	本局成绩 _成绩;
};
