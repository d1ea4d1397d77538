#pragma once
#include "engine/core/id.h"

class Stats;

// Revives a hero who would have died, and all heroes who are down, and pushes their enemies back. The revive panel
// implements it. Code that saves a hero in another way can call it too, even while the panel is closed.
class 复活执行者 {
public:
	static constexpr Id 组名 = "revive_panels_ui"; // the group of the node that implements it
	virtual ~复活执行者() = default;
	virtual void 执行复活(Stats& 属性) = 0;
};
