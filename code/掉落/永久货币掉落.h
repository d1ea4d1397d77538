#pragma once

// A drop in the world that the player keeps beyond the run once he has it.
class 永久货币掉落 {
public:
	virtual ~永久货币掉落() = default;
	virtual void 强制吸取() = 0; // collects it now, wherever it lies; does nothing if it is already collected
};
