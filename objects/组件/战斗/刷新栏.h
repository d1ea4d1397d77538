#pragma once
#include "engine/core/resource.h"
#include "engine/ui/control.h"

class Button;
class Picture;

// Lets the player pay for other offers. Each time a panel opens it has free refreshes; after those, refreshes earned by
// videos and tickets are spent, which all panels share. When none is left, a button to get more takes the place of the
// refresh button.
class 刷新栏 : public Control {
public:
	Signal<> 请求刷新; // a refresh has been paid for

	void 重置(int 免费次数);
	void 退还(); // call this if there were no other offers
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
