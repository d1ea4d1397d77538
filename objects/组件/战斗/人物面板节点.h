#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class Button;
class CharacterDefinitionData;
class InputEvent;
class PictureBox;
class 主角色;
class 人物头像框;
class 人物说明栏;
class 经验条;
class 装备栏;

// Shows one hero at a time: his portrait, and beside it his numbers or his equipment; a tap on the portrait switches
// between these. With two heroes, a button changes to the other one. The panel remembers for each hero which page was
// open. While a hero is missing, the panel looks for him once a second.
class 人物面板节点 : public Control {
public:
	Signal<int> 装备栏已展示; // the player has turned to the equipment page; index of the hero in 角色定义列表
	Signal<主角色&> 当前显示角色变化; // the panel now shows this hero

	void 切换到下一个角色();
	void 切换到角色索引(int 目标索引);

	// By default the children with these names; names that end in 2 belong to the second hero.
	Ref<::人物头像框> 人物头像框, 人物头像框2;
	Ref<::人物说明栏> 人物说明栏, 人物说明栏2;
	Ref<装备栏> 人物装备栏, 人物装备栏2;
	Ref<Button> 切换人物按钮;
	Ref<PictureBox> 切换人物头像; // portrait of the next hero, on the button that changes to him
	Ref<经验条> 面板经验条;

	double 面板切换时长 = 0.22, 面板滑动额外距离 = 24;
	double 面板透明过渡时长比例 = 0.45, 首次透明过渡加速倍率 = 0.7;
	bool 初始显示装备栏 = false;
	double 角色切换时长 = 0.26, 角色切换滑动距离 = 120;
	std::vector<Res<CharacterDefinitionData>> 角色定义列表; // only the first two are used

	void ready() override;
	void frame(double delta) override;
	FIELDS(人物面板节点, Control, 人物头像框, 人物头像框2, 人物说明栏, 人物说明栏2, 人物装备栏, 人物装备栏2,
	       切换人物按钮, 切换人物头像, 面板经验条, 面板切换时长, 面板滑动额外距离, 面板透明过渡时长比例,
	       首次透明过渡加速倍率, 初始显示装备栏, 角色切换时长, 角色切换滑动距离, 角色定义列表)

private:
	// The controls that belong to one hero.
	struct 套 {
		Ref<::人物头像框> 头像;
		Ref<::人物说明栏> 说明;
		Ref<装备栏> 装备;
		Ref<主角色> 角色;
		bool 显示装备栏 = false;

		Control* 当前面板() const;
		bool 就绪() const { return 角色.alive(); }
	};

	void 整理各套();
	// --- Heroes
	int 就绪数量() const;
	void 尝试绑定();
	void 绑定装备栏(套& 一套);
	int 下一个角色() const;
	// --- Display
	static void 放回(Control* 控件, bool 可见);
	static void 隐藏(const 套& 一套);
	static void 应用当前面板(const 套& 一套);
	void 显示下一个头像();
	void 头像按下(InputEvent& event, int 索引);
	void 翻面();
	void 结束角色切换();

	std::array<套, 2> _套;
	int _当前角色索引 = 0;
	double _绑定重试冷却 = 0;
	Tween _翻面动画, _角色切换动画;
	bool _是否已经切换过面板 = false;
};
