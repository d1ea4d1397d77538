#include "engine/sound/player.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SoundNode, field_range("volume", -80, 24), field_range("pitch", 0.05, 8),
              field_operation<&SoundNode::play_again>("play"))
DEFINE_FIELDS(SoundNode2D, field_range("volume", -80, 24), field_range("pitch", 0.05, 8),
              field_range("reach", 1, 100000), field_operation<&SoundNode2D::play_again>("play"))

void SoundPlayer::play(double from_second) {
	stop();
	_tree = _node.tree();
	if (!_tree || !sound) return;
	_device = &_tree->sound();
	_device->tell_time(_tree->clock().microseconds());
	_voice = _device->start(sound, state(), from_second);
	if (_voice) _device->follow(*this);
}

void SoundPlayer::stop() {
	unlink();
	if (_voice && _device) _device->stop(_voice);
	_voice = 0;
}

double SoundPlayer::position() const { return _voice && _device ? _device->position(_voice) : 0; }

SoundState SoundPlayer::state() const { return {bus, volume, pitch, 0, looping, !_node.runs()}; }

void SoundPlayer::renew_voice() {
	// A move within the tree does not stop the sound, but leaving the tree does.
	if (_node.tree() != _tree) return stop();
	if (_device->playing(_voice)) return _device->change(_voice, state());
	_voice = 0;
	unlink();
	RunningCode code(&_node);
	finished(); // a listener may free this player
}

SoundState SoundNode2D::state() const {
	SoundState state = SoundPlayer::state();
	// The further a sound is from the middle of the view, the more it is shifted to one speaker. At `all_to_one_side`
	// px the shift would be 1, and the other speaker would be silent. So the shift is limited to `widest`.
	constexpr double all_to_one_side = 500, widest = 0.8;
	Vec2 from_middle = to_screen({}) - tree()->view_size() / 2;
	state.volume += linear_to_db(std::max(0.0, 1 - from_middle.length() / reach));
	state.pan = std::clamp(from_middle.x / all_to_one_side, -widest, widest);
	return state;
}
