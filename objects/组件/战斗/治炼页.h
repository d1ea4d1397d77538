#pragma once
#include "code/熔炉/magic_forge_controller.h"
#include "objects/组件/背包/寄放栏.h"

class Button;
class Label;

// A page for one kind of the forge's work. Each ingredient has a cell of its own, and a text tells the result and its
// price in sand. The result goes to where the item in the first cell came from. Ingredients and sand are used up only
// after that.
class 治炼页 : public 寄放栏, public 熔炉结算者 {
public:
	void 使用(MagicForgeController& 熔炉); // the forge of the current stop
	// Puts all items back into the backpack. False: there isn't room for all of them, so they all stay on the page.
	bool 全部退回() { return 可全部退回() && 尽量全部退回(); }
	int 背包锻砂() const;

	// Called by the buttons. 动手 does the work of this page; afterwards there may be results to choose from. If 动手
	// fails, show its message to the player.
	virtual 操作结果 动手() = 0;
	virtual void 一键放入() = 0; // fills cells from the backpack

	操作结果 交付候选(const 待选结算& 待选, const 待选结算::候选& 选中) override;
	操作结果 支付放弃(const 待选结算& 待选) override;
	操作结果 交付熔炼(int 锻砂) override;

	Ref<Label> 说明标签;
	Ref<Button> 操作按钮, 一键放入按钮, 返回按钮;

	void ready() override;
	FIELDS(治炼页, 寄放栏, 说明标签, 操作按钮, 一键放入按钮, 返回按钮)

protected:
	static constexpr int 没有 = -1;
	explicit 治炼页(int 锻砂格) : _锻砂格(锻砂格) { 锁定 = true; }

	MagicForgeController* 熔炉() const { return _熔炉.alive(); }
	virtual 熔炉投入 投入() const { return {}; }
	// The cell for this item, even if the cell is occupied; 没有: the page doesn't take the item. Not called for sand.
	virtual int 所属格(const Res<物品定义>& 物品) const = 0;
	virtual std::string 说明() const = 0;
	virtual void 刷新();

	int 锻砂数量() const { return 获取内容(_锻砂格).数量; }
	// adds sand from the backpack until the page has `目标`, or as much as there is; false: the backpack has none
	bool 补足锻砂(int 目标);

private:
	Res<物品定义> 锻砂() const; // null without a catalogue
	int 格位(const Res<物品定义>& 物品) const { return 物品 == 锻砂() ? _锻砂格 : 所属格(物品); }
	安排 安放(const 投放物& 物) const;
	void 扣除锻砂(int 数量);
	bool 自动穿上(const Res<物品定义>& 产物) const;

	int _锻砂格;
	Ref<MagicForgeController> _熔炉;
};
