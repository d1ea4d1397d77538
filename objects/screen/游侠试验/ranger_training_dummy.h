#pragma once
#include "code/战斗/战斗者.h"

class Label;

// A target that stands still, takes every hit and gives no reward. Its text shows the lost health.
class RangerTrainingDummy : public 战斗者 {
public:
	void 复位();

	void 设置控制状态来源(Id 来源标识, bool 是否启用) override;
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override { 播放受伤动画(); }

	Ref<Label> 读数标签;
	Ref<CanvasNode> 眩晕图标; // visible while the dummy is stunned

	void ready() override;
	FIELDS(RangerTrainingDummy, 战斗者, 读数标签, 眩晕图标)

private:
	void 显示损血();
};
