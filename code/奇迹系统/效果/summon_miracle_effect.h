#pragma once
#include "code/奇迹系统/miracle_effect_resource.h"

class PackedScene;
class 敌人;

// Summons creatures of an enemy kind to fight for the party. They walk in from beyond the left edge of the picture and
// fade away when the fight is over.
class SummonMiracleEffect : public MiracleEffectResource {
public:
	Vec2 召唤缩放{3, 3};
	double 召唤位置屏幕外偏移 = -80; // px from the left edge of the picture
	double 消散动画秒数 = 0.6;

	// Removes creatures that are left from a fight that was broken off.
	void 敌人遭遇开始(MiracleController& 控制器) override;
	void 敌人遭遇结束(MiracleController& 控制器) override { 全部消散(); }
	void 停用时(MiracleController& 控制器) override { 全部消散(); }
	FIELDS(SummonMiracleEffect, MiracleEffectResource, 召唤缩放, 召唤位置屏幕外偏移, 消散动画秒数)

protected:
	// Returns the new creature; null if there is no scene, or no hero to help.
	敌人* 召唤(const Res<PackedScene>& 场景, MiracleController& 控制器);
	int 获取在场数量() const;
	// Called before the creature enters the world.
	virtual void 准备召唤物(敌人& 召唤物, MiracleController& 控制器) {}

private:
	void 全部消散();

	std::vector<Ref<敌人>> _召唤物;
};
