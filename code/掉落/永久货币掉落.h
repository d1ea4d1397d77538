#pragma once

// What lies in the world and is the player's for good once he has it.
class 永久货币掉落 {
public:
	virtual ~永久货币掉落() = default;
	virtual void 强制吸取() = 0; // now, wherever it lies; does nothing where he has it already
};
