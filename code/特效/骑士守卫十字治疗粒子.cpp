#include "code/特效/上升十字.h"
#include "code/特效/敌人特效.h"

namespace {
constexpr double 最长显现 = 0.12, 显现份额 = 0.25, 淡出开始 = 0.28, 离场余量 = 0.05;

class 骑士守卫十字治疗粒子 : public 方块特效, public 十字治疗特效 {
	int 十字数量 = 6;
	Vec2 生成范围{18, 14};
	double 持续时间 = 0.9, 上浮最小距离 = 22, 上浮最大距离 = 38, 逐个生成间隔 = 0.04;

	void 播放十字粒子() override {
		if (!方块列表.empty()) return;
		Random 随机(object_id());
		for (int i = 0; i < 十字数量; i++) {
			const double 开始 = 年龄() + 逐个生成间隔 * i;
			const 上升十字 十字{
			    .生成范围 = 生成范围,
			    .上浮最小距离 = 上浮最小距离,
			    .上浮最大距离 = 上浮最大距离,
			    .横向飘移 = 6,
			    .最小比例 = 0.72,
			    .最大比例 = 1.04,
			    .增长 = 1.22,
			    .过程 = {开始, 持续时间, Ease::SineOut},
			    .显现 = {开始, std::min(最长显现, 显现份额 * 持续时间), Ease::SineOut},
			    .淡出 = {开始 + 淡出开始 * 持续时间, (1 - 淡出开始) * 持续时间, Ease::SineOut},
			};
			方块列表.push_back(十字.创建(随机));
		}
		定时离场(持续时间 + 逐个生成间隔 * (十字数量 - 1) + 离场余量);
	}
	FIELDS(骑士守卫十字治疗粒子, 方块特效, 十字数量, 生成范围, 持续时间, 上浮最小距离, 上浮最大距离, 逐个生成间隔)
};

DEFINE_FIELDS(骑士守卫十字治疗粒子, field_range("十字数量", 1, 20), field_range("持续时间", 0.1, 3),
              field_range("上浮最小距离", 1, 80), field_range("上浮最大距离", 1, 100),
              field_range("逐个生成间隔", 0, 0.5))
}
