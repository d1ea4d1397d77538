#pragma once
#include "engine/time/tween.h"
#include "engine/ui/button.h"

class 遮罩;

// The pages of the camp, in the order of their tabs.
enum class 菜单页 : std::uint8_t { 接入, 图鉴, 战斗, 商店, 整备 };
ENUM_NAMES(菜单页, 接入, 图鉴, 战斗, 商店, 整备)

// A tab and the page that it leads to.
class 页签框 : public Button {
public:
	Ref<Control> 页面;
	Ref<Control> 平常, 选中; // the tab's look while its page is closed, and while it is open

	FIELDS(页签框, Button, 页面, 平常, 选中)
};

// Turns the pages of the camp. Its tabs are its children. The camp opens at the battle page.
class 菜单页签 : public Control {
public:
	Signal<菜单页> 菜单页签变化; // also sent for the first page

	// If pages are just changing, the call takes effect after that. Of several such calls only the last one counts.
	void 选择菜单页签(菜单页 页);
	菜单页 获取当前菜单页签() const { return _当前; }
	bool 是否正在切换菜单页面() const { return _翻页.running(); }

	Ref<遮罩> 营地幕; // darkens the camp behind all pages but the battle page
	double 选中页签缩放 = 1.2;
	double 菜单按钮弹起缩放 = 1.08, 菜单按钮弹起时间 = 0.09, 菜单按钮回弹时间 = 0.18, 页签缩回时间 = 0.14;
	double 页面水平翻页距离 = 390, 页面退出时间 = 0.22, 页面进入时间 = 0.3;
	double 页面回弹时间 = 0.1, 页面回弹距离 = 8;
	double 页面翻页倾斜角度 = 2, 页面翻页最小缩放 = 0.94, 页面翻页最低透明度 = 0;

	void ready() override;
	FIELDS(菜单页签, Control, 营地幕, 选中页签缩放, 菜单按钮弹起缩放, 菜单按钮弹起时间, 菜单按钮回弹时间, 页签缩回时间,
	       页面水平翻页距离, 页面退出时间, 页面进入时间, 页面回弹时间, 页面回弹距离, 页面翻页倾斜角度, 页面翻页最小缩放,
	       页面翻页最低透明度)

private:
	页签框& 框(菜单页 页) const { return *_页签[std::size_t(页)]; }
	void 弹起(页签框& 页签) const;
	void 翻页(Control& 旧, Control& 新, int 方向);
	void 翻页结束(Control& 旧);

	std::vector<Ref<页签框>> _页签;
	菜单页 _当前 = 菜单页::战斗;
	std::optional<菜单页> _待切换;
	Tween _翻页;
};
