#pragma once
#include "code/熔炉/magic_forge_controller.h"
#include "objects/组件/背包/寄放栏.h"

class Button;
class Label;

// A page on which the forge does one kind of work. Each thing has a cell of its own there, and a text tells what comes
// of them for how much sand. What was made goes to where the piece came from, and only then is anything used up.
class 治炼页 : public 寄放栏, public 熔炉结算者 {
public:
	void 使用(MagicForgeController& 熔炉); // that of the present stop
	// All of it, or nothing where there is no room for it all.
	bool 全部退回() { return 可全部退回() && 尽量全部退回(); }
	int 背包锻砂() const;

	// What its buttons do. After the first there may be something to choose from; a refusal has a message.
	virtual 操作结果 动手() = 0;
	virtual void 一键放入() = 0; // out of the backpack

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
	// The cell for such a thing, whether it is free or not; 没有: it does not belong here. Sand has its own.
	virtual int 所属格(const Res<物品定义>& 物品) const = 0;
	virtual std::string 说明() const = 0;
	virtual void 刷新();

	int 锻砂数量() const { return 获取内容(_锻砂格).数量; }
	bool 补足锻砂(int 目标); // out of the backpack; false: it has none

private:
	Res<物品定义> 锻砂() const; // null without a catalogue
	int 格位(const Res<物品定义>& 物品) const { return 物品 == 锻砂() ? _锻砂格 : 所属格(物品); }
	安排 安放(const 投放物& 物) const;
	void 扣除锻砂(int 数量);
	bool 自动穿上(const Res<物品定义>& 产物) const;

	int _锻砂格;
	Ref<MagicForgeController> _熔炉;
};
