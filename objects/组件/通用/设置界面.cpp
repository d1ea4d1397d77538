#include "objects/组件/通用/设置界面.h"
#include "code/前台/场景加载.h"
#include "code/战场/战斗场景.h"
#include "code/核心/game.h"
#include "engine/ui/button.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(设置界面)

namespace {
// Each control with the setting that it shows and the function of Game that changes it.
struct 音量项 {
	Ref<Slider> 设置界面::*滑条;
	double 设置配置::*音量;
	void (Game::*设置)(double);
};
constexpr 音量项 音量表[] = {
    {&设置界面::音乐滑条, &设置配置::音乐音量, &Game::设置音乐音量},
    {&设置界面::音效滑条, &设置配置::音效音量, &Game::设置音效音量},
};

struct 开关项 {
	Ref<Button> 设置界面::*按钮;
	bool 设置配置::*开关;
	void (Game::*设置)(bool);
};
constexpr 开关项 开关表[] = {
    {&设置界面::自动倍速按钮, &设置配置::自动倍速启用, &Game::设置自动倍速启用},
    {&设置界面::基础倍率按钮, &设置配置::基础倍率启用, &Game::设置基础倍率启用},
    {&设置界面::复古滤镜按钮, &设置配置::轻量crt效果启用, &Game::设置轻量crt效果启用},
    {&设置界面::自动装备圣遗物按钮, &设置配置::自动装备圣遗物启用, &Game::设置自动装备圣遗物启用},
    {&设置界面::震动按钮, &设置配置::震动开关, &Game::设置震动开关},
    {&设置界面::人物镜面按钮, &设置配置::启用后排视野镜, &Game::设置后排视野镜启用},
};
}

void 设置界面::ready() {
	开合面板::ready();
	for (auto& 项 : 音量表)
		if (auto 滑条 = (this->*项.滑条).get()) {
			滑条->set_lowest(0);
			滑条->set_highest(1);
			滑条->step = 0.01;
			滑条->changed.connect(*this, [this, 设置 = 项.设置](double 音量) {
				if (auto game = singleton<Game>(*this)) (game->*设置)(音量);
			});
		}
	for (auto& 项 : 开关表)
		if (auto 按钮 = (this->*项.按钮).get())
			按钮->toggled.connect(*this, [this, 设置 = 项.设置](bool 启用) {
				if (auto game = singleton<Game>(*this)) (game->*设置)(启用);
			});
	if (继续游戏按钮) 继续游戏按钮->pressed.connect(*this, &设置界面::请求关闭设置面板);
	if (返回主菜单按钮) 返回主菜单按钮->pressed.connect(*this, &设置界面::返回主菜单);

	if (auto game = singleton<Game>(*this)) {
		game->设置配置变化.connect(*this, &设置界面::显示设置);
		显示设置(game->获取设置配置());
	}
}

// Values that code sets in a control send no signal, so Game isn't called again.
void 设置界面::显示设置(const 设置配置& 配置) {
	for (auto& 项 : 音量表)
		if (auto 滑条 = (this->*项.滑条).get()) 滑条->set_value(配置.*项.音量);
	for (auto& 项 : 开关表)
		if (auto 按钮 = (this->*项.按钮).get()) 按钮->set_on(配置.*项.开关);
}

// Leaves a battle; the run can be continued from its last checkpoint. In other scenes this only closes the panel.
void 设置界面::返回主菜单() {
	if (!dynamic_cast<战斗场景*>(tree()->current_scene())) return 请求关闭();
	tree()->set_speed(1);
	切换场景(*this, 主菜单场景路径);
}
