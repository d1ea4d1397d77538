#pragma once
#include "engine/sound/device.h"
#include "engine/time/signal.h"
#include "engine/tree/canvas_node.h"

// What the two nodes below can do. The fields may be changed while it plays, also by tweens and animations.
class SoundPlayer : VoiceOwner {
public:
	virtual ~SoundPlayer() { stop(); }

	// From the beginning, or from a second of it; what it played before is cut off.
	void play(double from_second = 0);
	void play(Res<Sound> what) { sound = std::move(what), play(); }
	void stop();
	bool playing() const { return _voice; }
	double position() const; // seconds

	Signal<> finished; // only when the sound has come to its own end

	Res<Sound> sound;
	Id bus = "SFX";
	double volume = 0; // dB
	double pitch = 1;
	bool looping = false;   // switched off while playing: this pass is finished, then it ends
	bool autostart = false; // plays when it enters the tree

protected:
	explicit SoundPlayer(Node& node) : _node(node) {}
	virtual SoundState state() const;

private:
	void renew_voice() override;
	Node& _node;
	Tree* _tree = nullptr; // where it plays
	Ref<SoundDevice> _device;
	SoundDevice::VoiceId _voice = 0;
};

// Sounds the same wherever it is: interface, music.
class SoundNode : public Node, public SoundPlayer {
public:
	SoundNode() : SoundPlayer(static_cast<Node&>(*this)) {}
	void engine_enter() override {
		if (autostart) play();
	}
	void play_again() { play(); } // "play" for clips and other data
	FIELDS(SoundNode, Node, sound, bus, volume, pitch, looping, autostart)
};

// Sounds from its place: softer the further it is from the middle of the view, and from its side.
class SoundNode2D : public Node2D, public SoundPlayer {
public:
	SoundNode2D() : SoundPlayer(static_cast<Node&>(*this)) {}
	double reach = 1200; // silent from here on, in px
	void engine_enter() override {
		if (autostart) play();
	}
	void play_again() { play(); }
	FIELDS(SoundNode2D, Node2D, sound, bus, volume, pitch, looping, autostart, reach)

protected:
	SoundState state() const override;
};
