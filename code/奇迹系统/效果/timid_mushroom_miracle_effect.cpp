#include "code/奇迹系统/效果/全队增伤.h"

namespace {
// At the start of a fight, checks the heroes' average health. If it is high, they deal more damage in this fight; if it
// is low, they deal less.
class TimidMushroomMiracleEffect : public 全队增伤 {
public:
	TimidMushroomMiracleEffect() : 全队增伤("timid_mushroom_damage") {}

private:
	double 平均生命阈值 = 0.5, 高血增伤倍率 = 1.1, 低血减伤倍率 = 0.9;
	static constexpr 编排参数 阈值参数{
	    .参数标识 = "平均生命阈值", .类别 = 数值类别::比例, .最小值 = 0.001, .最大值 = 1};
	static constexpr 编排参数 高血参数 = 倍率参数("高血增伤倍率", 数值极性::正面, 0, 10),
	                          低血参数 = 倍率参数("低血减伤倍率", 数值极性::负面, 0, 10);
	std::vector<编排数值> 全部编排数值() const override {
		return {{阈值参数, 平均生命阈值}, {高血参数, 高血增伤倍率}, {低血参数, 低血减伤倍率}};
	}

	double 倍率(MiracleController& 控制器) const override {
		switch (_心情) {
		case 心情::平静: break;
		case 心情::大胆: return 获取编排数值(控制器, 高血参数, 高血增伤倍率);
		case 心情::胆怯: return 获取编排数值(控制器, 低血参数, 低血减伤倍率);
		}
		return 1;
	}
	void 敌人遭遇开始(MiracleController& 控制器) override {
		double 总和 = 0;
		int 人数 = 0;
		for (主角色& 角色 : 在场英雄(*控制器.tree())) {
			总和 += 角色.属性节点->血量比例();
			人数++;
		}
		if (人数 == 0) return;
		_心情 = 总和 / 人数 >= 获取编排数值(控制器, 阈值参数, 平均生命阈值) ? 心情::大胆 : 心情::胆怯;
		应用(控制器);
	}
	void 敌人遭遇结束(MiracleController& 控制器) override { 停用时(控制器); }
	void 停用时(MiracleController& 控制器) override {
		_心情 = 心情::平静;
		全队增伤::停用时(控制器);
	}

	enum class 心情 { 平静, 大胆, 胆怯 } _心情 = 心情::平静; // 平静 between two fights
	FIELDS(TimidMushroomMiracleEffect, MiracleEffectResource, 平均生命阈值, 高血增伤倍率, 低血减伤倍率)
};
DEFINE_FIELDS(TimidMushroomMiracleEffect, field_range("平均生命阈值", 0, 1), field_range("高血增伤倍率", 0, 10),
              field_range("低血减伤倍率", 0, 10))
}
