#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"

class SkillCaster;
class SkillData;
class 技能交换面板项;

// Used when all of a hero's skill slots are taken: shows the new skill above his present ones. The player chooses which
// of these it replaces.
class 技能交换面板 : public Control {
public:
	Signal<> 已选择;

	技能交换面板();
	void 打开(Res<SkillData> 待处理技能, const SkillCaster& 释放器);
	void 关闭();                                     // closes the panel without animation
	int 待替换技能槽索引() const { return _选中槽; } // −1: none is chosen yet

	Ref<技能交换面板项> 待处理技能面板;
	std::vector<Ref<技能交换面板项>> 已有技能面板;
	double 交换面板动画时长 = 0.32;

	void ready() override;
	FIELDS(技能交换面板, Control, 待处理技能面板, 已有技能面板, 交换面板动画时长)

private:
	void 选择(int 第几个);

	std::vector<int> _槽索引; // the skill slot that each panel shows
	int _选中槽 = -1;
	Tween _移动;
};
