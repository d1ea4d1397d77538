#pragma once
#include "engine/physics/moving_body.h"

// A coin that hops out of something, bounces twice and then comes to rest.
class 展示金币 : public MovingBody {
public:
	Signal<展示金币&> 停下;

	void fixed(double delta) override;
	FIELDS(展示金币, MovingBody)

private:
	int _落地次数 = 0;
};
