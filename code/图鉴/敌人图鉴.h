#pragma once

class EncounterSpawnEntry;

// The part of the codex that the event driver needs.
class 敌人图鉴 {
public:
	virtual ~敌人图鉴() = default;
	// Returns false if the codex has no entry for this enemy.
	virtual bool 注册敌人发现(const EncounterSpawnEntry& 条目) = 0;
};
