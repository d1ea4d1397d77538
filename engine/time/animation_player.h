#pragma once
#include "engine/time/animation_clip.h"
#include "engine/time/routines.h"
#include "engine/time/timeline.h"
#include "engine/tree/node.h"

// Plays clips on the nodes around it, one at a time. A step first brings all values to their new place, then makes the
// calls that it has crossed in their order, then tells that the clip has finished; posing and seeking call nothing.
class AnimationPlayer : public Node, public Timed {
public:
	AnimationPlayer();
	~AnimationPlayer() override;

	// --- Clips
	bool has(Id name) const { return bool(clip(name)); }
	std::vector<Id> names() const;
	Res<AnimationClip> clip(Id name) const;
	double length(Id name) const;
	// When a clip first calls an operation.
	std::optional<double> time_of_call(Id name, Id operation) const;
	// These change the clips of this player alone. Ask for the one to edit anew at each change.
	void set_clip(Id name, Res<AnimationClip> clip);
	AnimationClip& edit(Id name);
	// What in the clips does not fit the nodes, for checks of the data.
	std::vector<std::string> problems();

	// --- Playing
	// From the start, or from the end when backwards (a speed below 0). Answers false where there is no such clip.
	bool play(Id name, double speed = 1);
	// The same, and the first pose is there when this returns.
	bool play_posed(Id name, double speed = 1);
	// The pose stays as it is.
	void stop();
	void pause();
	void resume();
	// The pose is there when this returns.
	void seek(double time);
	// Takes the last pose and stops there.
	void jump_to_end();

	// The clip that plays or was the last to play.
	Id current() const { return _current; }
	bool playing() const { return _state == State::Playing; }
	double position() const { return _position; }
	double length() const { return length(_current); }

	// Only at a natural end, in the step in which it comes.
	Signal<Id> finished;

	Res<AnimationSet> clips;
	std::string root = ".."; // where the paths in its clips begin
	Id autoplay;
	double speed = 1;
	bool fixed_time = false; // moves with the fixed steps, for what fights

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
	bool _at_key = false; // what lies exactly at the position is still to be called
	int _turn = 0;        // changes when the player is asked for something else
	// Clips with the fields and operations that they name, found when first needed.
	std::map<Id, std::shared_ptr<Bound>> _bound;
	std::shared_ptr<Bound> _playing;
	Links<Wait> _end_waits, _over_waits;
};
