#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class StatusData;

// The effect of a potion of iron skin, as a child of the hero who drank it. In a fight it begins at once, otherwise
// with the next event. It ends with that event or with his death. While this node exists, the numbers of damage that he
// defends against look different.
class IronSkinPotionRunner : public Node {
public:
	Id 药剂标识; // id of the potion, from which a saved run restores the effect
	double 防御倍率 = 1.5;
	Res<StatusData> 药剂状态; // multiplies his defence and shows it; null: the defence is multiplied without a status

	void ready() override;
	FIELDS(IronSkinPotionRunner, Node, 药剂标识, 防御倍率, 药剂状态)

private:
	void 生效();
	void 停止();
	bool _已生效 = false;
};
