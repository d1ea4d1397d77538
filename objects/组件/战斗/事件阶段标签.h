#pragma once
#include "engine/ui/label.h"

// Shows how far the run has come, in five stages.
class 事件阶段标签 : public Label {
public:
	static constexpr const char* 阶段罗马数字[] = {"I", "II", "III", "IV", "V"};

	void ready() override;
	FIELDS(事件阶段标签, Label)

private:
	void 刷新();
};
