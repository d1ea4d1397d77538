#pragma once
#include "engine/time/animation_clip.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/node.h"

// Plays animation clips on the nodes around it, one clip at a time. Each step first sets all fields, then makes the
// calls that are due, in order, and then emits `finished` if the clip has ended. play_posed() and seek() set fields
// before they return, but make no calls themselves.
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
	// set_clip() and edit() change clips for this player only, even if others share them. Do not keep the reference
	// that edit() returns: call edit() again for each change.
	void set_clip(Id name, Res<AnimationClip> clip);
	AnimationClip& edit(Id name);
	// Lists all nodes, fields and operations that the clips refer to but that do not exist. For checks of the data.
	std::vector<std::string> problems();

	// --- Playing
	// Plays a clip from its start, or backwards from its end if the speed is negative. Returns false if there is no
	// such clip.
	bool play(Id name, double speed = 1);
	// Like play(), but sets the fields to the clip's first values before it returns.
	bool play_posed(Id name, double speed = 1);
	// Ends the clip; the fields keep their current values.
	void stop();
	void pause();
	void resume();
	// Jumps to a time of the clip (seconds), and sets the fields to their values at this time before it returns.
	void seek(double time);
	// Sets the fields to the clip's last values and stops.
	void jump_to_end();

	// The clip that is playing, or the last one that was played.
	Id current() const { return _current; }
	bool playing() const { return _state == State::Playing; }
	double position() const { return _position; }
	double length() const { return length(_current); }

	// Emitted when a clip has been played to its end, but not when it is stopped.
	Signal<Id> finished;

	Res<AnimationSet> clips;
	std::string root = ".."; // path to the node at which the paths in the clips begin
	Id autoplay;
	double speed = 1;
	bool fixed_time = false; // advances in fixed steps instead of frames, for everything that matters in fights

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
	bool _at_key = false; // calls exactly at `_position` have not been made yet
	int _turn = 0;        // increased by every command such as play() or stop()
	// For each clip the fields and operations that it uses. Found when the clip is first played.
	std::map<Id, std::shared_ptr<Bound>> _bound;
	std::shared_ptr<Bound> _playing;
	Links<Wait> _end_waits, _over_waits;
};
