#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class StatusData;

// A potion of iron skin at work below its hero: in a fight at once, else from the beginning of the next event, until
// that ends or he dies. As long as it is there, numbers of damage that he defends against look different.
class IronSkinPotionRunner : public Node {
public:
	Id 药剂标识; // of the item, by which a saved run finds it again
	double 防御倍率 = 1.5;
	Res<StatusData> 药剂状态; // which multiplies his defence, and shows it; without one it is done unseen

	void ready() override;
	FIELDS(IronSkinPotionRunner, Node, 药剂标识, 防御倍率, 药剂状态)

private:
	void 生效();
	void 停止();
	bool _已生效 = false;
};
