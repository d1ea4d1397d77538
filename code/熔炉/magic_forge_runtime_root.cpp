#include "code/熔炉/magic_forge_runtime_root.h"
#include "code/audio/sound_manager.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"

namespace {
constexpr double 淡入秒 = 1.5, 淡出秒 = 1.2;
constexpr double 起伏周期 = 8; // seconds
// The sound's amplitude is multiplied by a factor that swings between these two values.
constexpr double 最响比例 = 1.1, 最轻比例 = 0.5;
}

void MagicForgeRuntimeRoot::ready() {
	StationRuntimeRoot::ready();
	auto 声音 = singleton<SoundManager>(*this);
	_炉火声 = 声音 ? 声音->play_sfx_attached("SFX_FORGE_AMBIENT", *this, true) : nullptr;
	if (!_炉火声) return;
	const double 音量 = std::exchange(_炉火声->volume, SoundManager::静音分贝);
	tween(*this).to(*_炉火声, "volume", 音量, 淡入秒).then().call([=, this] { 起伏(音量); });
}

void MagicForgeRuntimeRoot::起伏(double 音量) {
	const double 最响 = 音量 + linear_to_db(最响比例), 最轻 = 音量 + linear_to_db(最轻比例);
	tween(*this)
	    .ease(Ease::SineInOut)
	    .to(*_炉火声, "volume", 最轻, 起伏周期 / 2)
	    .then()
	    .to(*_炉火声, "volume", 最响, 起伏周期 / 2)
	    .loop();
}

void MagicForgeRuntimeRoot::离场() {
	if (!_炉火声) return free_later();
	tween(*this).to(*_炉火声, "volume", SoundManager::静音分贝, 淡出秒).then().call([this] { free_later(); });
}
