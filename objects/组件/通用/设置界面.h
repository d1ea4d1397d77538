#pragma once
#include "objects/组件/通用/开合面板.h"

class Button;
class Slider;
struct 设置配置;

// The player's settings, which Game stores: the panel shows them, also after changes from elsewhere, and passes the
// player's choice on. It doesn't pause the game: the battle's HUD does that while the panel is visible.
class 设置界面 : public 开合面板 {
public:
	void 请求关闭设置面板() { 请求关闭(); }

	Ref<Control> 设置面板; // the frame in the middle of the screen
	Ref<Slider> 音乐滑条, 音效滑条;
	Ref<Button> 自动倍速按钮, 基础倍率按钮, 复古滤镜按钮, 自动装备圣遗物按钮, 震动按钮, 人物镜面按钮;
	Ref<Button> 继续游戏按钮, 返回主菜单按钮;
	Id 主菜单场景路径 = "objects/screen/main_screen";

	void ready() override;
	FIELDS(设置界面, 开合面板, 设置面板, 音乐滑条, 音效滑条, 自动倍速按钮, 基础倍率按钮, 复古滤镜按钮,
	       自动装备圣遗物按钮, 震动按钮, 人物镜面按钮, 继续游戏按钮, 返回主菜单按钮, 主菜单场景路径)

private:
	void 显示设置(const 设置配置& 配置);
	void 返回主菜单();
};
