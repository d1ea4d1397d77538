#pragma once
#include "code/站点/station_runtime_root.h"

class SoundNode2D;

// A forge at the roadside. The sound of its fire grows louder and softer.
class MagicForgeRuntimeRoot : public StationRuntimeRoot {
public:
	void ready() override;

private:
	void 离场() override;
	void 起伏(double 音量);

	Ref<SoundNode2D> _炉火声;
};
