#pragma once
#include "engine/time/signal.h"

class Node2D;

// What stops the party at a station: it notices who comes, holds him, has its panel opened and lets him go. Camps,
// shops, forges, core altars and choice events have one each; the event driver knows no more of them than this.
class 站点控制器 {
public:
	virtual ~站点控制器() = default;
	// With the hero who came. The driver opens the panel that suits the station. A choice event asks again when it goes
	// on after a fight.
	Signal<Node2D&> 请求打开界面;
	Signal<> 站点完成; // once; everybody has been let go
	// Ends it as it stands: lets go of all whom it holds, and tells 站点完成. Nothing when it is over already.
	virtual void 结束站点() = 0;
	virtual bool 有人停留() const { return false; } // somebody has come, and it isn't over yet
};
