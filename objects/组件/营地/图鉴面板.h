#pragma once
#include "code/图鉴/codex_system.h"
#include "engine/ui/button.h"

class 图鉴列表;
class 图鉴进度;

// A category of the codex; its list opens when it is pressed.
class 图鉴格子 : public Button {
public:
	图鉴分类 分类 = 图鉴分类::奇迹物;
	std::string 列表标题, 列表说明;
	Ref<图鉴进度> 进度;

	FIELDS(图鉴格子, Button, 分类, 列表标题, 列表说明, 进度)
};

// The codex's page in the camp: a cell for each category, and over these the list of the pressed category.
class 图鉴面板 : public Control {
public:
	std::vector<Ref<图鉴格子>> 分类格子;
	Ref<图鉴列表> 列表;

	void ready() override;
	FIELDS(图鉴面板, Control, 分类格子, 列表)

private:
	void 刷新();
};
