#pragma once
#include "engine/ui/button.h"
#include "objects/组件/通用/开合面板.h"

class EventDifficultyProfileData;
class Label;
class PackedScene;
class PictureBox;
class 菜单页签;

// A button that shows one difficulty in the camp.
class 难度牌 : public Button {
public:
	void 显示(const Res<EventDifficultyProfileData>& 难度, bool 已选 = false);
	const Res<EventDifficultyProfileData>& 获取难度() const { return _难度; }

	Ref<PictureBox> 头像;
	Ref<Label> 名称, 说明;
	bool 只写人数 = false; // shows only the party's size instead of the whole description
	Ref<Control> 已选标志;
	Color 已选说明颜色;

	FIELDS(难度牌, Button, 头像, 名称, 说明, 只写人数, 已选标志, 已选说明颜色)

private:
	Res<EventDifficultyProfileData> _难度;
};

// The list of all difficulties that are unlocked. The chosen one is shown on 当前牌, outside the list.
class 难度选择 : public 开合面板 {
public:
	const Res<EventDifficultyProfileData>& 获取当前难度() const { return 当前牌->获取难度(); }
	void 刷新() override;

	Ref<难度牌> 当前牌;
	Ref<Control> 列表;
	Res<PackedScene> 难度牌场景;
	Ref<菜单页签> 页签; // a change of the page closes the list

	void ready() override;
	FIELDS(难度选择, 开合面板, 当前牌, 列表, 难度牌场景, 页签)

private:
	void 选择(const Res<EventDifficultyProfileData>& 难度);

	std::vector<Ref<难度牌>> _牌;
};
