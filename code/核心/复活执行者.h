#pragma once
#include "engine/core/id.h"

class Stats;

// Gets a hero up who would have died, and all who are down with him, and throws their enemies back. The revive panel
// offers it, also while it is closed, to whoever saves a hero in another way.
class 复活执行者 {
public:
	static constexpr Id 组名 = "revive_panels_ui"; // it is in this group
	virtual ~复活执行者() = default;
	virtual void 执行复活(Stats& 属性) = 0;
};
