#pragma once
#include "engine/sound/device.h"
#include "engine/time/signal.h"
#include "engine/tree/canvas_node.h"

// The common part of the two nodes below. The fields may be changed while it plays, also by tweens and animations.
class SoundPlayer : VoiceOwner {
public:
	virtual ~SoundPlayer() { stop(); }

	// Plays `sound` from its beginning or from a given second. What it played before is cut off.
	void play(double from_second = 0);
	void play(Res<Sound> what) { sound = std::move(what), play(); }
	void stop();
	bool playing() const { return _voice; }
	double position() const; // seconds

	Signal<> finished; // emitted only when the sound has come to its own end

	Res<Sound> sound;
	Id bus = "SFX";
	double volume = 0; // dB
	double pitch = 1;
	bool looping = false;   // if switched off while playing, the present round is played to the end
	bool autostart = false; // plays when it enters the tree

protected:
	explicit SoundPlayer(Node& node) : _node(node) {}
	virtual SoundState state() const;

private:
	void renew_voice() override;
	Node& _node;
	Tree* _tree = nullptr; // the tree in which it plays
	Ref<SoundDevice> _device;
	SoundDevice::VoiceId _voice = 0;
};

// A sound without a place: for interface and music.
class SoundNode : public Node, public SoundPlayer {
public:
	SoundNode() : SoundPlayer(static_cast<Node&>(*this)) {}
	void engine_enter() override {
		if (autostart) play();
	}
	void play_again() { play(); } // the operation "play" for animation clips and other data
	FIELDS(SoundNode, Node, sound, bus, volume, pitch, looping, autostart)
};

// A sound with a place: softer the further it is from the middle of the view, and heard from its side.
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
