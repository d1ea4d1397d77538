#pragma once
#include "engine/core/resource.h"
#include "engine/ui/control.h"

class Button;
class Picture;

// Pays for other offers. Each opening of a panel has free refreshes; then come those that videos and tickets have
// earned, which all panels share. When none is left, another button in the same place gets more of them.
class 刷新栏 : public Control {
public:
	Signal<> 请求刷新; // one has been paid

	void 重置(int 免费次数);
	void 退还(); // there was nothing else to offer
	std::int64_t 剩余次数() const;

	Ref<Button> 刷新按钮, 广告获取刷新按钮;
	Res<Picture> 刷新券图标;
	int 每次获取次数 = 3;

	void ready() override;
	FIELDS(刷新栏, Control, 刷新按钮, 广告获取刷新按钮, 刷新券图标, 每次获取次数)

private:
	void 更新按钮();
	void 付出();
	void 获取();
	void 显示到账();

	std::string _广告按钮默认文字;
	Res<Picture> _广告按钮默认图标;
	int _免费次数 = 0;
	bool _付出免费 = false; // the last one was
};
