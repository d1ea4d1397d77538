#pragma once
#include "engine/core/resource.h"
#include "engine/ui/control.h"

class Button;
class Picture;

// Lets the player replace a panel's offers by new ones. Each time a panel opens, it grants some free refreshes. After
// those, the player spends refreshes that he has earned by videos and tickets, in any panel. When he has none left, a
// button to get more replaces the refresh button.
class 刷新栏 : public Control {
public:
	Signal<> 请求刷新; // a refresh has been paid for

	void 重置(int 免费次数);
	void 退还(); // call this if there were no new offers: the player gets the refresh back
	std::int64_t 剩余次数() const;

	Ref<Button> 刷新按钮, 广告获取刷新按钮;
	Res<Picture> 刷新券图标;

	void ready() override;
	FIELDS(刷新栏, Control, 刷新按钮, 广告获取刷新按钮, 刷新券图标)

private:
	void 更新按钮();
	void 付出();
	void 获取();
	void 显示到账();

	std::string _广告按钮默认文字;
	Res<Picture> _广告按钮默认图标;
	int _免费次数 = 0;
	bool _付出免费 = false; // whether the last refresh was a free one
};
