#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class StatusData;

// The effect of a potion of iron skin; a child of the hero who drank the potion. During a fight the effect begins
// immediately. At any other time it begins with the next event. The effect ends with the event in which it began, or
// with the hero's death. While this node exists, damage numbers look different when the hero's defence reduces the
// damage.
class IronSkinPotionRunner : public Node {
public:
	Id 药剂标识; // id of the potion; a saved run restores the effect from it
	double 防御倍率 = 1.5;
	// A status that multiplies the hero's defence; null: the defence is multiplied without a status
	Res<StatusData> 药剂状态;

	void ready() override;
	FIELDS(IronSkinPotionRunner, Node, 药剂标识, 防御倍率, 药剂状态)

private:
	void 生效();
	void 停止();
	bool _已生效 = false;
};
