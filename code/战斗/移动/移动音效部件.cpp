/*
 * Chooses and plays the sounds of a moving fighter at his body's position, with separate sounds
 * for slimes. Footsteps come from the swings of the sway, and landings from the measured fall. The
 * slime's squelch runs on its own countdown, which is reset while he is slow, in the air, dashing
 * or locked.
 */
#include "code/audio/sound_manager.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/移动/移动部件组.h"
#include "engine/tree/tree.h"

// Falls up to this height, in px, are silent.
static constexpr double 轻型落地不发声高度上限 = 50, 史莱姆落地不发声高度上限 = 30;

void 移动音效部件::播放(Id 音效, double 音量, int 间隔毫秒) const {
	播放音效(节点(), 音效, 身体().world_position(), 音量, 0, 间隔毫秒);
}

bool 移动音效部件::是史莱姆() const {
	auto 有 = [](Id 标识) { return 标识.text().find("史莱姆") != std::string_view::npos; };
	auto 战斗者身体 = dynamic_cast<const 战斗者*>(&身体());
	return 有(身体().name()) || (战斗者身体 && 有(战斗者身体->种类));
}

void 移动音效部件::脚步() const {
	if (节点().史莱姆单位) return 播放("SFX_ENEMY_SLIME_MOVE_HIT", -6, 95);
	bool 沉重 = 节点().体型预设 == BodySizePreset::LARGE || 节点().走路摇晃模式 == WalkSwayMode::LARGE;
	播放(沉重 ? Id("SFX_MOVE_FOOT_HEAVY") : Id("SFX_MOVE_FOOT_GRASS"), -7, 90);
}

// A fall of 90 px gives a volume of -7 + 90 / 45 = -5. From 360 px on it stays at 1.
void 移动音效部件::落地(double 高度) const {
	if (节点().史莱姆单位) {
		if (高度 > 史莱姆落地不发声高度上限) 播放("SFX_SLIME_LAND", -2, 70);
	} else if (高度 > 轻型落地不发声高度上限)
		播放("SFX_MOVE_LAND_LIGHT", std::clamp(-7 + 高度 / 45, -7.0, 1.0), 70);
}

void 移动音效部件::史莱姆移动(double delta) {
	if (!节点().史莱姆单位) return;
	if (_全部.特殊位移.进行中() || _全部.被锁定() || !身体().on_floor() ||
	    std::abs(身体().velocity.x) < 节点().走路判定最小速度) {
		// At 0 the next movement squelches at once instead of waiting out the old interval.
		_史莱姆剩余 = 0;
		return;
	}
	_史莱姆剩余 -= delta;
	if (_史莱姆剩余 > 0) return;
	_史莱姆剩余 = std::max(节点().史莱姆移动音效间隔, 0.05);
	播放("SFX_ENEMY_SLIME_MOVE_HIT", -6, 95);
}
