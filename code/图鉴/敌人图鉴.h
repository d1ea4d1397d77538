#pragma once

class EncounterSpawnEntry;

// The part of the codex that the event driver needs.
class 敌人图鉴 {
public:
	virtual ~敌人图鉴() = default;
	// False when the codex does not know such an enemy.
	virtual bool 注册敌人发现(const EncounterSpawnEntry& 条目) = 0;
};
