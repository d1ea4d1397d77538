#pragma once
#include "engine/sound/device.h"
#include "engine/time/signal.h"
#include "engine/tree/canvas_node.h"

// The common part of the two node classes below. Changes of its fields take effect while the sound is playing, also if
// tweens or animations make them.
class SoundPlayer : VoiceOwner {
public:
	virtual ~SoundPlayer() { stop(); }

	// Plays `sound` from its beginning or from a given second. Stops the sound that this player was playing.
	void play(double from_second = 0);
	void play(Res<Sound> what) { sound = std::move(what), play(); }
	void stop();
	bool playing() const { return _voice; }
	double position() const; // seconds

	Signal<> finished; // emitted when the sound has ended, but not after stop()

	Res<Sound> sound;
	Id bus = "SFX";
	double volume = 0; // dB
	double pitch = 1;
	bool looping = false;   // if switched off while playing, the sound continues to its end and stops there
	bool autostart = false; // plays when it enters the tree

protected:
	explicit SoundPlayer(Node& node) : _node(node) {}
	virtual SoundState state() const;

private:
	void renew_voice() override;
	Node& _node;
	Tree* _tree = nullptr; // the tree in which the sound was started
	Ref<SoundDevice> _device;
	SoundDevice::VoiceId _voice = 0;
};

// Plays a sound that has no place in the world: for the interface and music.
class SoundNode : public Node, public SoundPlayer {
public:
	SoundNode() : SoundPlayer(static_cast<Node&>(*this)) {}
	void engine_enter() override {
		if (autostart) play();
	}
	void play_again() { play(); } // animation clips and other data call this by the name "play"
	FIELDS(SoundNode, Node, sound, bus, volume, pitch, looping, autostart)
};

// Plays a sound at the node's place: the further the node is from the middle of the view, the softer the sound. A node
// at the left is heard from the left.
class SoundNode2D : public Node2D, public SoundPlayer {
public:
	SoundNode2D() : SoundPlayer(static_cast<Node&>(*this)) {}
	double reach = 1200; // px; silent from this distance on
	void engine_enter() override {
		if (autostart) play();
	}
	void play_again() { play(); }
	FIELDS(SoundNode2D, Node2D, sound, bus, volume, pitch, looping, autostart, reach)

protected:
	SoundState state() const override;
};
