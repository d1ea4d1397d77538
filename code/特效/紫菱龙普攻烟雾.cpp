/*
 * Blows a puff of square grains from the effect's place towards the bite, with some spread to both
 * sides; a zero direction counts as right.
 */
#include "code/特效/敌人特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 起点散布 = 4, 横向扩散 = 0.65, 阴影比例 = 0.25, 停留比例 = 0.15, 离场余量 = 0.08;

class 紫菱龙普攻烟雾 : public 方块特效, public 撕咬烟雾特效 {
	Color 烟雾颜色{1, 1, 1, 0.75f}, 阴影颜色{0.6f, 0.6f, 0.66f, 0.5f};
	int 粒子数量 = 26;
	double 最小颗粒 = 2, 最大颗粒 = 6, 扩散半径 = 20, 扩散时间 = 0.28;

	void setup_dragon_attack_smoke(Vec2 方向) override {
		const Vec2 向前 = 方向 == Vec2{} ? Vec2{1, 0} : 方向.normalized(), 横向{-向前.y, 向前.x};
		Random 随机(object_id());
		for (int i = 0; i < 粒子数量; i++) {
			const Vec2 起点{随机.real(-起点散布, 起点散布), 随机.real(-起点散布, 起点散布)};
			const double 边长 = std::max(随机.real(最小颗粒, 最大颗粒), 1.0);
			// With the defaults a grain flies 2 to 20 forwards and up to 13 sideways. Its fade
			// starts at 0.042 s and lasts 0.238 s, so it ends together with the movement at 0.28
			// s.
			方块列表.push_back({
			    .起点 = 起点,
			    .终点 = 起点 + 向前 * 随机.real(2, 扩散半径) + 横向 * 随机.real(-1, 1) * 横向扩散 * 扩散半径,
			    .大小 = {边长, 边长},
			    .颜色 = 随机.chance(阴影比例) ? 阴影颜色 : 烟雾颜色,
			    .移动 = {年龄(), 扩散时间, Ease::QuadOut},
			    .淡出 = {年龄() + 停留比例 * 扩散时间, (1 - 停留比例) * 扩散时间},
			});
		}
		对齐像素();
		定时离场(扩散时间 + 离场余量);
	}
	FIELDS(紫菱龙普攻烟雾, 方块特效, 烟雾颜色, 阴影颜色, 粒子数量, 最小颗粒, 最大颗粒, 扩散半径, 扩散时间)
};

DEFINE_FIELDS(紫菱龙普攻烟雾, field_range("粒子数量", 0, 96), field_range("扩散半径", 0, 64),
              field_range("扩散时间", 0.05, 2))
}
