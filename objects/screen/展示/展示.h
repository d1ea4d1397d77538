#pragma once
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Button;
class Label;
class PictureBox;
class 展示角色;
class 展示英雄;
class 展示金币;
struct 一击;

// A walk through the meadows that shows the engine at work: a hero, slimes in his way, numbers, coins, a list to choose
// from. It is played until the game has a first screen of its own. All that can be seen or heard stands in
// data/试验/展示.
class 展示 : public Node2D {
public:
	int 最多史莱姆 = 3;
	double 出现间隔 = 2.4;
	Ref<展示英雄> 英雄;
	Ref<Node> 名单; // buttons, named after the slimes that they send
	Ref<Button> 旋风斩, 倍速, 暂停;
	Ref<Label> 金币数;
	Ref<PictureBox> 金币图; // coins fly to it
	Ref<Node> 飞行层;

	int 金币() const { return _金币; }
	// One of 试验/展示/史莱姆 comes from the right.
	void 派出(Id 名字);

	void ready() override;
	void exit() override;
	FIELDS(展示, Node2D, 最多史莱姆, 出现间隔, 英雄, 名单, 旋风斩, 倍速, 暂停, 金币数, 金币图, 飞行层)

private:
	Task<> 陆续派出();
	Task<> 使出旋风斩();
	void 显示伤害(展示角色& 谁, 一击 这击);
	void 治疗英雄(int 生命);
	void 史莱姆倒下(展示角色& 谁);
	void 收起金币(展示金币& 金币);
	void 飘字(std::string_view 样式, const std::string& 文字, Vec2 位置);
	// Adds a scene of 试验/展示 to the world.
	template <class T> T& 放置(std::string_view 场景, Vec2 位置);

	int _金币 = 0, _飘字数 = 0;
};
