#pragma once
#include "engine/time/signal.h"

class Node2D;

// Stops the party at a station: it detects a hero who arrives, holds the hero, requests the station's panel and lets
// the hero go. Camps, shops, forges, core altars and choice events each have a controller. The event driver uses all
// controllers only through this interface.
class 站点控制器 {
public:
	virtual ~站点控制器() = default;
	// Emitted with the hero who has arrived. The driver then opens the panel for this kind of station. A choice event
	// emits this again when it continues after a fight.
	Signal<Node2D&> 请求打开界面;
	Signal<> 站点完成; // emitted once, when all heroes were let go
	// Ends the station immediately: lets all heroes go and emits 站点完成. Does nothing if the station is already over.
	virtual void 结束站点() = 0;
	virtual bool 有人停留() const { return false; } // whether a hero has arrived and the station isn't over yet
};
