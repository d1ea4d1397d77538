#include "code/特效/方块特效.h"

namespace {
// Smoke where a giant lands on somebody. The scene's emitters start by themselves.
class 哥布林巨人跳击命中特效 : public 方块特效 {
	double 自动回收时间 = 0.8;

	void ready() override { 定时离场(自动回收时间); }
	FIELDS(哥布林巨人跳击命中特效, 方块特效, 自动回收时间)
};

DEFINE_FIELDS(哥布林巨人跳击命中特效, field_range("自动回收时间", 0.1, 5))
}
