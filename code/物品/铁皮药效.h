#pragma once

// What a potion of iron skin hangs below a fighter while it works: numbers of damage that he defends against then look
// different.
class 铁皮药效 {
public:
	virtual ~铁皮药效() = default;
};
