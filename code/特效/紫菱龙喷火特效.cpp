#include "code/特效/喷火粒子库.h"
#include "code/特效/敌人特效.h"
#include "code/特效/方块特效.h"
#include "engine/draw/particles.h"
#include "engine/tree/tree.h"

namespace {
constexpr double 离场余量 = 0.08;
constexpr double 同时点燃 = 0.85, 点燃参差 = 0.72; // some sparks start late, so that yellow and red ones mix

// A breath of fire that lights up from the mouth to its end and goes out in the same order.
class 紫菱龙喷火特效 : public 方块特效, public 喷火特效 {
	Color 内焰颜色{1, 0.95f, 0.6f, 0.95f}, 中焰颜色{1, 0.5f, 0.12f, 0.85f}, 外焰颜色{0.55f, 0.2f, 0.75f, 0.6f};
	double 火焰长度 = 118, 火焰半高 = 22;
	int 分段数 = 9, 每段粒子数 = 22;
	double 像素颗粒大小 = 3, 喷口半高倍率 = 0.08, 末端半高倍率 = 0.35, 火焰峰值位置 = 0.58;
	double 发射持续时间 = 0.32, 向前蔓延时间 = 0.26, 停喷后消散延迟 = 0.04, 尾端消失间隔 = 0.035, 淡出时间 = 0.22;
	// Where the flames leave the mouth, in the effect's coordinates. On their way they sink to the effect's own height.
	Vec2 喷口位置;
	// Optional: a node whose child emitters are used instead of computed emitters. The child emitters were made for a
	// breath with the length 序列化基准长度 and the half height 序列化基准半高.
	Ref<Node2D> 序列化粒子段容器;
	double 序列化基准长度 = 145, 序列化基准半高 = 12;

	void setup_dragon_fire(const 火焰& 新的) override {
		采用(新的);
		置于人物之下();
		面向(新的.方向.x < 0 ? -1 : 1);
		序列化粒子段容器 ? 取用粒子段() : 创建粒子段();
		定时离场(std::max(发射持续时间, 向前蔓延时间 + 0.01) + 停喷后消散延迟 + 尾端消失间隔 * (分段数 - 1) + 淡出时间 +
		         离场余量);
	}
	void 预热共享粒子资源(const 火焰& 样子) override {
		if (序列化粒子段容器) return;
		采用(样子);
		if (auto 库 = singleton<喷火粒子库>(*this)) 库->获取飞行方式(形态());
	}

	void 采用(const 火焰& 新的) {
		分段数 = std::max(分段数, 2);
		火焰长度 = 新的.长度.value_or(火焰长度);
		火焰半高 = 新的.半高.value_or(火焰半高);
	}
	喷火形态 形态() const {
		return {火焰长度,     火焰半高,     分段数,   像素颗粒大小, 喷口半高倍率,
		        末端半高倍率, 火焰峰值位置, 内焰颜色, 中焰颜色,     外焰颜色};
	}

	void 创建粒子段() {
		const auto 这样 = 形态();
		auto 库 = singleton<喷火粒子库>(*this);
		const auto 飞行方式 = 库 ? 库->获取飞行方式(这样) : 喷火粒子库::创建飞行方式(这样);
		for (int i = 0; i < 这样.分段数; i++) {
			auto 段 = std::make_unique<Particles>();
			段->flight = 飞行方式[std::size_t(i)];
			段->amount = 每段粒子数;
			段->life = 发射持续时间 + 停喷后消散延迟 + 尾端消失间隔 * (分段数 - 1) + 淡出时间;
			段->one_shot = true;
			段->at_once = 同时点燃;
			段->randomness = 点燃参差;
			段->in_world = false;
			安排(add(std::move(段)), i, 这样.位置(i));
		}
	}
	void 取用粒子段() {
		std::vector<Particles*> 各段;
		for (Node* 节点 : 序列化粒子段容器->children())
			if (auto 段 = dynamic_cast<Particles*>(节点)) 各段.push_back(段);
		for (std::size_t i = 0; i < 各段.size(); i++) {
			各段[i]->set_scale({火焰长度 / 序列化基准长度, 火焰半高 / 序列化基准半高});
			安排(*各段[i], int(i), (double(i) + 0.5) / double(各段.size()));
		}
	}

	void 安排(Particles& 段, int 第几段, double 位置) {
		const double 点燃 = 向前蔓延时间 * 位置;
		const double 保持 = std::max(发射持续时间 - 点燃, 0.01) + 停喷后消散延迟 + 尾端消失间隔 * 第几段;
		const double 落下 = eased(Ease::SineInOut, std::min(位置 / 火焰峰值位置, 1.0));
		段.set_position(Vec2{火焰长度 * 位置, 0} + lerp(喷口位置, Vec2{}, 落下));
		段.set_emitting(false);
		tween(段)
		    .wait(点燃)
		    .then()
		    .call([&段] { 段.restart(); })
		    .wait(保持)
		    .then()
		    .to("tint.a", 0, 淡出时间)
		    .then()
		    .call([&段] { 段.free_later(); });
	}
	FIELDS(紫菱龙喷火特效, 方块特效, 内焰颜色, 中焰颜色, 外焰颜色, 火焰长度, 火焰半高, 分段数, 像素颗粒大小, 每段粒子数,
	       喷口半高倍率, 末端半高倍率, 火焰峰值位置, 发射持续时间, 向前蔓延时间, 停喷后消散延迟, 尾端消失间隔, 淡出时间,
	       喷口位置, 序列化粒子段容器, 序列化基准长度, 序列化基准半高)
};

DEFINE_FIELDS(紫菱龙喷火特效, field_range("火焰长度", 12, 600), field_range("火焰半高", 2, 160),
              field_range("分段数", 1, 24), field_range("像素颗粒大小", 1, 10), field_range("每段粒子数", 4, 256),
              field_range("喷口半高倍率", 0.02, 1), field_range("末端半高倍率", 0.1, 1),
              field_range("火焰峰值位置", 0.1, 0.95), field_range("发射持续时间", 0.05, 2),
              field_range("向前蔓延时间", 0, 1.5), field_range("停喷后消散延迟", 0, 1),
              field_range("尾端消失间隔", 0, 1), field_range("淡出时间", 0.05, 2),
              field_range("序列化基准长度", 0.01, 10000), field_range("序列化基准半高", 0.01, 10000))
}
