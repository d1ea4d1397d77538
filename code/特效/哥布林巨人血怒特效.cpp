#include "code/特效/持续特效.h"
#include "code/特效/敌人特效.h"

namespace {
// Red and black smoke around a giant in his last rage, in which he bleeds to death.
class 哥布林巨人血怒特效 : public 持续特效, public 血怒特效 {
	double 停止淡出时间 = 0.2;

	void 开始血怒() override { 开始(); }
	void 停止血怒() override { 结束(停止淡出时间); }
	FIELDS(哥布林巨人血怒特效, 持续特效, 停止淡出时间)
};

DEFINE_FIELDS(哥布林巨人血怒特效, field_range("停止淡出时间", 0.05, 2))
}
