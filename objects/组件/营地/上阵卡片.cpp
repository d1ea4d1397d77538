#include "code/玩家数据/character_definition_data.h"
#include "code/玩家数据/永久商店.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace {
// A hero's card, on which the player decides whether the hero joins the next run. The card is dark until the player has
// hired the hero.
class 上阵卡片 : public Control {
	Res<CharacterDefinitionData> 角色定义;
	Ref<CanvasNode> 头像图像;
	Ref<CanvasNode> 旗帜; // darker while the hero stays in the camp
	Ref<Label> 名称文本;
	Ref<Button> 上阵按钮, 下阵按钮;
	Color 未解锁遮罩颜色{0, 0, 0, 1}, 未解锁旗帜颜色, 下阵旗帜颜色;
	std::string 未解锁名称文本 = "？？？";

	void ready() override {
		auto 商店 = singleton<永久商店>(*this);
		if (!商店) return;
		商店->商品已解锁.connect(*this, [this] { 刷新上阵状态(); });
		上阵按钮->pressed.connect(*this, [this] { 设置上阵(true); });
		下阵按钮->pressed.connect(*this, [this] { 设置上阵(false); });
		刷新上阵状态();
	}
	void 设置上阵(bool 是否) {
		singleton<永久商店>(*this)->设置角色上阵选择(角色定义->稳定ID, 是否);
		刷新上阵状态();
	}
	void 刷新上阵状态() {
		auto 商店 = singleton<永久商店>(*this);
		bool 已解锁 = 商店->是否角色已解锁(角色定义->稳定ID),
		     已上阵 = 已解锁 && 商店->获取角色上阵选择(角色定义->稳定ID);
		头像图像->tint = 已解锁 ? Color() : 未解锁遮罩颜色;
		旗帜->tint = 已上阵 ? Color() : 已解锁 ? 下阵旗帜颜色 : 未解锁旗帜颜色;
		名称文本->set_text(已解锁 ? 角色定义->显示名称 : 未解锁名称文本);
		上阵按钮->set_disabled(!已解锁);
		上阵按钮->set_visible(!已上阵);
		下阵按钮->set_visible(已上阵);
	}
	FIELDS(上阵卡片, Control, 角色定义, 头像图像, 旗帜, 名称文本, 上阵按钮, 下阵按钮, 未解锁遮罩颜色, 未解锁旗帜颜色,
	       下阵旗帜颜色, 未解锁名称文本)
};

DEFINE_FIELDS(上阵卡片)
}
