#pragma once
#include "engine/time/animation_clip.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/node.h"

// Plays clips on the nodes around it, one at a time. Each step first sets all values, then makes the calls whose time
// has come, in order, and then emits `finished` if the clip is over. play_posed() and seek() set values but make no
// calls.
class AnimationPlayer : public Node, public Timed {
public:
	AnimationPlayer();
	~AnimationPlayer() override;

	// --- Clips
	bool has(Id name) const { return bool(clip(name)); }
	std::vector<Id> names() const;
	Res<AnimationClip> clip(Id name) const;
	double length(Id name) const;
	// The time (seconds) at which a clip first calls an operation.
	std::optional<double> time_of_call(Id name, Id operation) const;
	// These change only the clips of this player. Do not keep the answer of edit(): call it again for each change.
	void set_clip(Id name, Res<AnimationClip> clip);
	AnimationClip& edit(Id name);
	// All nodes, fields and operations in the clips that do not exist, for checks of the data.
	std::vector<std::string> problems();

	// --- Playing
	// Plays a clip from the start, or from the end when it runs backwards (a speed below 0). Answers false where there
	// is no such clip.
	bool play(Id name, double speed = 1);
	// Like play(), but the first pose is set before this returns.
	bool play_posed(Id name, double speed = 1);
	// Ends the clip; all values stay as they are.
	void stop();
	void pause();
	void resume();
	// Goes to a time of the clip (seconds). The pose is set before this returns.
	void seek(double time);
	// Sets the last pose and stops.
	void jump_to_end();

	// The clip that is playing, or was the last to play.
	Id current() const { return _current; }
	bool playing() const { return _state == State::Playing; }
	double position() const { return _position; }
	double length() const { return length(_current); }

	// Emitted only when a clip comes to its own end, not when it is stopped.
	Signal<Id> finished;

	Res<AnimationSet> clips;
	std::string root = ".."; // path of the node from which the paths in the clips begin
	Id autoplay;
	double speed = 1;
	bool fixed_time = false; // moves in fixed steps, as fights need it

	void engine_enter() override;
	void engine_exit() override { Timed::unlink(); }
	void advance(const TimePassed& passed) override;
	void show_start() override { pose(false); }
	FIELDS(AnimationPlayer, Node, clips, root, autoplay, speed, fixed_time)

private:
	friend EndWait wait_for_end(AnimationPlayer& player);
	friend EndWait wait_until_over(AnimationPlayer& player);
	enum class State : std::uint8_t { Stopped, Paused, Playing };
	struct Bound;
	struct Turn;

	std::shared_ptr<Bound> bind(const Res<AnimationClip>& clip, std::vector<std::string>& problems);
	Bound& bound();
	Timeline::Kind list() const { return fixed_time ? Timeline::FixedPlayers : Timeline::Players; }
	void pose(bool anew);
	bool make_calls(double from, double to, bool with_first, bool forward);
	void finish();
	void over(State state);

	Id _current;
	State _state = State::Stopped;
	double _position = 0, _play_speed = 1;
	bool _at_key = false; // calls exactly at `_position` are still to be made
	int _turn = 0;        // counts up whenever the player is told to do something else
	// For each clip the fields and operations that it names, found when first needed.
	std::map<Id, std::shared_ptr<Bound>> _bound;
	std::shared_ptr<Bound> _playing;
	Links<Wait> _end_waits, _over_waits;
};
