#pragma once
#include "code/物品/物品定义.h"
#include "engine/time/tween.h"
#include "engine/ui/look.h"
#include "objects/组件/通用/卡牌.h"

// Frames and backgrounds of a card, for one quality of items or for cores.
struct 卡牌外观 {
	Res<FrameLook> 卡面;
	Res<Picture> 图标框, 图标底; // pictures around the icon and behind it
	STRUCT_FIELDS(卡牌外观, 卡面, 图标框, 图标底)
};

// A card with an item or a core. A press chooses it; a long press or a second tap shows its details, in the same window
// as those of items in the backpack.
class 卡牌容器 : public 卡牌 {
public:
	卡牌容器();
	void set_item_resource(const Res<Resource>& 物品) { set_reward_data(物品); }
	void set_reward_data(const Res<Resource>& 物品, int 数量 = 1);
	void clear_item_resource() { set_reward_data(nullptr); }
	const Res<Resource>& get_item_resource() const { return _物品; }
	int get_reward_quantity() const { return _数量; }

	void 设置卡面简述模式(bool 启用); // true: always show the short text
	void 标价(int 锻砂);              // price in sand for choosing this card; 0: no price is shown
	void 重置二次点击状态() { _等待第二次点击 = false; }
	bool 是否等待第二次点击() const { return _等待第二次点击; }

	Ref<PictureBox> 图标底;
	Ref<CanvasNode> 锻砂栏;
	Ref<Label> 锻砂标签;
	bool 允许显示物品详情 = true;
	bool 卡牌文本显示详细属性 = false; // show the detailed text on the card itself
	double 长按详情时长 = 0.6, 长按松手关闭延迟 = 1, 点击详情显示时长 = 2.5;
	Color 白色标题颜色 = Color::hex(0xbfb8b4), 绿色标题颜色 = Color::hex(0x557d55);
	Color 蓝色标题颜色 = Color::hex(0x769fa6), 紫色标题颜色 = Color::hex(0x5a5888);
	Color 金色标题颜色 = Color::hex(0xeeb551), 红色标题颜色 = Color::hex(0xa94949);
	std::vector<卡牌外观> 品质外观; // one look for each rarity, from white to red
	卡牌外观 核心外观;

	void ready() override;
	void pointer(InputEvent& event) override;
	void pointer_lost() override { 取消按压(); }
	FIELDS(卡牌容器, 卡牌, 图标底, 锻砂栏, 锻砂标签, 允许显示物品详情, 卡牌文本显示详细属性, 长按详情时长,
	       长按松手关闭延迟, 点击详情显示时长, 白色标题颜色, 绿色标题颜色, 蓝色标题颜色, 紫色标题颜色, 金色标题颜色,
	       红色标题颜色, 品质外观, 核心外观)

private:
	// --- Content
	void 刷新();
	void 写上(const std::string& 标题, const std::string& 描述, const Res<Picture>& 图标);
	void 换上(const 卡牌外观& 外观);
	std::string 物品标题(const 物品定义& 物品) const;
	std::string 物品描述(const 物品定义& 物品) const;
	Color 标题颜色(稀有度 品质) const;
	bool 显示详细文本() const { return 卡牌文本显示详细属性 && !_简述; }

	// --- Touches
	void 按下();
	void 松开();
	void 取消按压();

	// --- Details
	void 显示详情();
	void 稍后关闭详情(double 延迟);
	void 关闭详情();

	Res<Resource> _物品;
	int _数量 = 1;
	bool _简述 = false;
	bool _按住 = false, _已长按 = false, _等待第二次点击 = false;
	Tween _长按计时, _关闭计时;
};
