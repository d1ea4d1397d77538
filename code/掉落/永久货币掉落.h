#pragma once

// Something on the battlefield that the player keeps after the run once it is collected.
class 永久货币掉落 {
public:
	virtual ~永久货币掉落() = default;
	virtual void 强制吸取() = 0; // collects it now, wherever it lies; does nothing if it is already collected
};
