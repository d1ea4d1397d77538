#pragma once
#include "engine/time/signal.h"

class Node2D;

// What stops the party at a station: it notices a hero who comes, holds him, asks for its panel and lets him go. Camps,
// shops, forges, core altars and choice events have one each; the event driver knows no more of them than this.
class 站点控制器 {
public:
	virtual ~站点控制器() = default;
	// Sent with the hero who came. The driver then opens the panel that suits the station. A choice event asks again
	// when it goes on after a fight.
	Signal<Node2D&> 请求打开界面;
	Signal<> 站点完成; // sent once, when all heroes were let go
	// Ends the station as it is: lets all heroes go and sends 站点完成. Does nothing if the station is over already.
	virtual void 结束站点() = 0;
	virtual bool 有人停留() const { return false; } // a hero has come, and it isn't over yet
};
