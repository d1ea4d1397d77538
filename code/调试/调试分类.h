#pragma once
#include "code/调试/战斗调试面板.h"
#include "engine/ui/boxes.h"

class Button;
class Label;
class NumberField;
class OptionList;

// A category of tools on the page of the debug panel. Each category is a .cpp without a header in this folder, which
// adds its controls in ready(). data/objects/调试/调试页面.yaml lists the categories in their order. A category keeps
// running in a pause and while it is hidden, until its battle ends.
class 调试分类 : public Column {
public:
	调试分类();
	std::string 标题; // shown above the tools and in the page's directory

	void ready() override; // subclasses must call this first
	FIELDS(调试分类, Column, 标题)

protected:
	// --- Each function in this group returns null if there is no panel
	战斗调试面板* 面板() const { return ancestor<战斗调试面板>(); }
	Stats* 目标属性() const { return 面板() ? 面板()->目标属性() : nullptr; }
	CoreController* 目标核心控制器() const { return 面板() ? 面板()->目标核心控制器() : nullptr; }
	EquipNode* 目标装备节点() const { return 面板() ? 面板()->目标装备节点() : nullptr; }
	SkillCaster* 目标技能释放器() const { return 面板() ? 面板()->目标技能释放器() : nullptr; }
	LevelNode* 目标等级节点() const { return 面板() ? 面板()->目标等级节点() : nullptr; }

	// An entry of data/objects/调试/外观.yaml.
	template <class T> Res<T> 外观(std::string_view 名称) const {
		return theme_entry(*this, Id("objects/调试/外观/" + std::string(名称))).template as<T>();
	}
	// --- Each function adds a control at the end of a column or row. The controls in a row share its width. If a
	// button has no name, its text is used as the name.
	Row& 加行();
	Grid& 加两列(); // for many buttons
	Label& 加文字(Control& 到, std::string 文本, Id 名称 = {});
	Button& 加按钮(Control& 到, std::string 文本, std::function<void()> 按下, Id 名称 = {});
	// A button that shows its present state, such as "无限精力：关".
	Button& 加开关(Control& 到, std::string 文本, std::function<void(bool)> 切换, Id 名称 = {});
	OptionList& 加选项(Control& 到, const std::vector<std::string>& 文本, Id 名称); // the first option is selected
	NumberField& 加数字(Control& 到, double 最小, double 最大, Id 名称);            // whole numbers
};
