#include "code/玩家数据/每日任务进度.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/营地/每日任务格子.h"
#include "objects/组件/通用/开合面板.h"

namespace {
// The daily tasks, with their date.
class 每日任务界面 : public 开合面板 {
	std::vector<Ref<每日任务格子>> 任务格子;
	Ref<Label> 日期标签;

	void 刷新() override {
		auto 玩家 = singleton<每日任务进度>(*this);
		if (!玩家) return;
		auto 状态 = 玩家->获取每日任务状态();
		日期标签->set_text(状态.日期 + " · 每日0点重置");
		for (auto& 格子 : 任务格子) 格子->刷新显示(状态);
	}
	FIELDS(每日任务界面, 开合面板, 任务格子, 日期标签)
};

DEFINE_FIELDS(每日任务界面)
}
