#pragma once
#include "engine/core/resource.h"

// What the mascot comments on: a panel of the camp, or the button that leads to one.
enum class 对话面板类别 : std::uint8_t { 技能商店, 成长商店, 补给商店, 职业商店, 整备面板, 商店主页, 图鉴面板 };
ENUM_NAMES(对话面板类别, 技能商店, 成长商店, 补给商店, 职业商店, 整备面板, 商店主页, 图鉴面板)

class 吉祥物对话资源 : public Resource {
public:
	std::vector<std::string> 对话文本列表;

	FIELDS(吉祥物对话资源, Resource, 对话文本列表)
};

class 吉祥物面板对话资源 : public 吉祥物对话资源 {
public:
	对话面板类别 面板类别 = 对话面板类别::技能商店;

	FIELDS(吉祥物面板对话资源, 吉祥物对话资源, 面板类别)
};
