/*
 * Plays clips by turning names into nodes, properties and converted key values, then moving a
 * position along them. bind() does the search, bound() keeps its result under the clip's name, and
 * _playing holds the one in use. advance() computes the new position, lets pose() write the
 * fields, has make_calls() run the operations passed on the way, and calls finish() at the end of
 * a clip that does not loop. Setting a field or calling an operation may run code that commands or
 * frees this same player, so these steps hold a Turn and give up once it is stale.
 */
#include "engine/time/animation_player.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/time/property.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(AnimationPlayer)

namespace {
constexpr double rounding = TimePassed::rounding;

// The values of a track's keys, converted to the type of the field.
class KeyValues {
public:
	// The block is rounded up to whole max_align_t units: where these have 16 bytes, three values
	// of 12 bytes take 36 / 16 + 1 = 3 units. It starts as raw memory, so the values are
	// constructed here and must be destroyed one by one before it is released.
	KeyValues(const FieldType& type, std::size_t count)
	    : _type(type), _count(count),
	      _store(std::make_unique<std::max_align_t[]>(type.size * count / sizeof(std::max_align_t) + 1)) {
		for (std::size_t i = 0; i < count; i++) type.construct(at(i));
	}
	~KeyValues() {
		for (std::size_t i = 0; i < _count; i++) _type.destroy(at(i));
	}
	// Deleting the copy also rules out a move. BoundTrack holds this class through a unique_ptr,
	// so the values stay in place when the vector of tracks grows.
	KeyValues(const KeyValues&) = delete;
	void* at(std::size_t i) const { return reinterpret_cast<std::byte*>(_store.get()) + i * _type.size; }

private:
	const FieldType& _type;
	std::size_t _count;
	std::unique_ptr<std::max_align_t[]> _store;
};

// A track for which the node and the field have been found.
struct BoundTrack {
	Ref<Node> node;
	Property property;
	// Points into the clip's own keys, which Bound::clip holds.
	std::span<const AnimationKey> keys;
	std::unique_ptr<KeyValues> values;
	int last_key = -1; // index of the key whose value was written last; −1: none, so write the value in any case

	// Sets the field to its value at this time. If the value does not change until the next key, it is written only
	// once.
	void apply(double time) {
		Node* target = node.get();
		if (!target) return;
		// With keys at 0, 0.1 and 0.25 and a time of 0.175, `next` is the key at 0.25, `key` is 1
		// and `share` is 0.075 / 0.15 = 0.5. Before the first key, its value is used. A time just
		// short of a key counts as having reached it; the slightly negative share then becomes 0
		// in eased().
		auto next = std::ranges::upper_bound(keys, time + rounding, {}, &AnimationKey::time);
		int key = std::max(0, int(next - keys.begin()) - 1);
		if (next != keys.begin() && next != keys.end() && moves_to(*next)) {
			double share = (time - keys[key].time) / (next->time - keys[key].time);
			Property::Mixable value;
			share = eased(next->ease.value_or(Ease::Linear), share);
			property.type().mix(&value, values->at(key), values->at(key + 1), share);
			property.set(*target, &value);
			// Forces a write once the movement is over, so that the field gets the exact value of
			// the key.
			last_key = -1;
		} else if (key != last_key) {
			last_key = key;
			property.set(*target, values->at(key));
		}
	}
	// If the type can mix, an ease other than Hold makes even an Int field move; without an ease
	// it jumps.
	bool moves_to(const AnimationKey& key) const {
		if (!property.can_mix() || key.ease == Ease::Hold) return false;
		return key.ease || property.type().kind != FieldType::Kind::Int;
	}
};

struct BoundCall {
	Ref<Node> node;
	const Operation* operation;
	const AnimationCall* call;
};

// Converts the values of keys to the field's type. They may refer to resources and nodes.
class KeyReader : public FieldReader {
public:
	KeyReader(Node& root, std::vector<std::string>& problems) : _root(root), _problems(problems) {}
	// Gives null without reporting a problem if the value is no text or the root is not in a tree,
	// since the resources are reached through the tree.
	Resource* resource(const Value& value, const ClassInfo&) override {
		auto path = value.as_text();
		if (!path || !_root.tree()) return nullptr;
		auto resource = _root.tree()->resources().load(Id(*path));
		if (!resource) error("there is no \"" + *path + "\"");
		return const_cast<Resource*>(resource.get());
	}
	void node(const Value& path, void* target, const FieldType& type) override {
		Node* found = _root.find(*path.as_text());
		if (!found || !type.take(target, found)) error("\"" + *path.as_text() + "\" is no node that fits here");
	}
	void error(std::string text) override { _problems.push_back(place + ": " + text); }
	std::string place;

private:
	Node& _root;
	std::vector<std::string>& _problems;
};
}

struct AnimationPlayer::Bound {
	Res<AnimationClip> clip;
	std::vector<BoundTrack> tracks;
	std::vector<BoundCall> calls;

	// bind() leaves out what it cannot find, so a shorter list means that something was missing.
	// An empty reference means that a node has gone since then.
	bool all_there() const {
		auto there = [](auto& part) { return bool(part.node); };
		return tracks.size() == clip->values.size() && calls.size() == clip->calls.size() &&
		       std::ranges::all_of(tracks, there) && std::ranges::all_of(calls, there);
	}
};

// Detects that the player was freed or given another command (play, stop, seek) while it was calling code or setting a
// value. Then the player must not continue its old work.
struct AnimationPlayer::Turn {
	explicit Turn(AnimationPlayer& player) : player(player), number(player._turn) {}
	bool holds() const { return player && player->_turn == number; }
	Ref<AnimationPlayer> player;
	int number;
};

AnimationPlayer::AnimationPlayer() = default;
AnimationPlayer::~AnimationPlayer() {
	Wait::end_all_later(_end_waits, false);
	Wait::end_all_later(_over_waits, false);
}

// --- Clips

std::vector<Id> AnimationPlayer::names() const {
	std::vector<Id> names;
	if (!clips) return names;
	for (auto& [name, clip] : clips->clips)
		if (clip) names.push_back(name);
	return names;
}

Res<AnimationClip> AnimationPlayer::clip(Id name) const {
	if (!clips) return {};
	auto found = clips->clips.find(name);
	return found == clips->clips.end() ? nullptr : found->second;
}

double AnimationPlayer::length(Id name) const {
	auto found = clip(name);
	return found ? found->length : 0;
}

std::optional<double> AnimationPlayer::time_of_call(Id name, Id operation) const {
	auto found = clip(name);
	return found ? found->time_of_call(operation) : std::nullopt;
}

// The set is copied before the change because other players may share it. Clearing _playing makes
// bound() look up the clip again and bind the new one.
void AnimationPlayer::set_clip(Id name, Res<AnimationClip> clip) {
	clips = clips ? copy_of(clips) : make_resource<AnimationSet>();
	clips.edit().clips[name] = std::move(clip);
	if (name == _current) _playing = nullptr;
}

AnimationClip& AnimationPlayer::edit(Id name) {
	auto shared = clip(name);
	auto own = shared ? copy_of(shared) : make_resource<AnimationClip>();
	set_clip(name, own);
	return own.edit();
}

std::vector<std::string> AnimationPlayer::problems() {
	std::vector<std::string> problems;
	for (Id name : names()) {
		std::vector<std::string> found;
		// Only the messages are wanted here: the binding is dropped and _bound stays unchanged.
		bind(clip(name), found);
		for (auto& problem : found) problems.push_back(path() + ", " + name.str() + ": " + problem);
	}
	return problems;
}

// Reports what is missing and leaves it out, so the result may be partial. find_node() sets
// reader.place first, so later errors about the same track or call name the right place. The clip
// must not be null.
std::shared_ptr<AnimationPlayer::Bound> AnimationPlayer::bind(const Res<AnimationClip>& shared,
                                                              std::vector<std::string>& problems) {
	auto bound = std::make_shared<Bound>();
	bound->clip = shared;
	const AnimationClip& clip = *shared;
	Node* top = find(root);
	if (!top) return problems.push_back("there is no node \"" + root + "\""), bound;
	KeyReader reader(*top, problems);
	auto find_node = [&](const std::string& path, Id name) {
		reader.place = path + ":" + name.str();
		Node* node = top->find(path);
		if (!node) reader.error("there is no such node");
		return node;
	};
	for (auto& track : clip.values) {
		Node* node = find_node(track.node, track.field);
		auto property = node ? Property::find(node->class_info(), track.field) : std::nullopt;
		if (node && !property) reader.error(node->class_info().name.str() + " has no such field");
		if (!property || track.keys.empty()) continue;
		auto values = std::make_unique<KeyValues>(property->type(), track.keys.size());
		for (std::size_t i = 0; i < track.keys.size(); i++)
			property->type().read(values->at(i), track.keys[i].value, reader);
		bound->tracks.push_back({node, *property, track.keys, std::move(values)});
	}
	for (auto& call : clip.calls) {
		Node* node = find_node(call.node, call.operation);
		auto operation = node ? node->class_info().operation(call.operation) : nullptr;
		if (node && !operation) reader.error(node->class_info().name.str() + " has no such operation");
		// Keeps the order of clip.calls, since make_calls() walks this list forwards or backwards.
		if (operation) bound->calls.push_back({node, operation, &call});
	}
	return bound;
}

// Callers check has(_current) first, because bind() needs a clip. A finished search is reused
// until the clip is replaced or a node is missing; then the search runs again.
AnimationPlayer::Bound& AnimationPlayer::bound() {
	if (_playing) return *_playing;
	auto& known = _bound[_current];
	auto wanted = clip(_current);
	bool first = !known || known->clip != wanted;
	if (first || !known->all_there()) {
		std::vector<std::string> problems;
		known = bind(wanted, problems);
		// Warn only the first time: later, nodes may be missing because the game has removed them.
		if (first)
			for (auto& problem : problems)
				log_warning("[Animation] %s, %s: %s", path().c_str(), _current.c_str(), problem.c_str());
	}
	// Other code may have changed the fields since the last time, so write all values again.
	for (auto& track : known->tracks) track.last_key = -1;
	_playing = known;
	return *known;
}

// --- Playing

void AnimationPlayer::engine_enter() {
	// engine_exit() unlinks the player but keeps its state, so a playing clip goes on from its old
	// position, while a paused one stays paused.
	if (_state == State::Playing)
		tree()->timeline().go_on(*this, list());
	else if (_state == State::Stopped && !autoplay.empty() && !is_ready())
		play(autoplay);
}

// An unknown name leaves the current clip running. The sign of both speeds multiplied decides the
// start: a clip of 0.4 seconds at speed -1 begins at 0.4. Outside a tree only the state is set,
// and engine_enter() joins the timeline later.
bool AnimationPlayer::play(Id name, double speed) {
	auto found = clip(name);
	if (!found) return false;
	over(State::Playing);
	_current = name;
	_playing = nullptr;
	_play_speed = speed;
	_position = speed * this->speed < 0 ? found->length : 0;
	_at_key = true;
	if (in_tree()) tree()->timeline().begin(*this, list());
	return true;
}

bool AnimationPlayer::play_posed(Id name, double speed) {
	if (!play(name, speed)) return false;
	pose(true);
	return true;
}

// Stops the current clip before its end, without emitting `finished`.
void AnimationPlayer::over(State state) {
	// Makes the Turn of any step still running stale, so that it stops its old work.
	_turn++;
	_state = state;
	Timed::unlink();
	Wait::end_all_later(_end_waits, false);
	Wait::end_all_later(_over_waits, true);
}

void AnimationPlayer::stop() { over(State::Stopped); }

// Leaves _turn and the waits alone. A call that pauses the player therefore does not cut short the
// step it belongs to: the other calls due are still made.
void AnimationPlayer::pause() {
	if (_state != State::Playing) return;
	_state = State::Paused;
	Timed::unlink();
}

void AnimationPlayer::resume() {
	if (_state != State::Paused) return;
	_state = State::Playing;
	if (in_tree()) engine_enter();
}

void AnimationPlayer::seek(double time) {
	if (!has(_current)) return;
	// Interrupts a running step but does not change the state, so a stopped player shows the new
	// pose and stays stopped.
	_turn++;
	_position = std::clamp(time, 0.0, length());
	_at_key = true;
	pose(true);
}

// The end depends on the direction: time 0 when playing backwards. Calls that were skipped are not
// made, and `finished` is not emitted.
void AnimationPlayer::jump_to_end() {
	seek(speed * _play_speed < 0 ? 0 : length());
	stop();
}

void AnimationPlayer::pose(bool anew) {
	if (!has(_current)) return;
	bound();
	// This copy keeps the tracks alive if setting a field starts another clip and replaces
	// _playing.
	auto playing = _playing;
	Turn turn(*this);
	double time = _position;
	for (auto& track : playing->tracks) {
		if (anew) track.last_key = -1;
		track.apply(time);
		if (!turn.holds()) return;
	}
}

void AnimationPlayer::advance(const TimePassed& passed) {
	double way = passed.of(*this, {}) * speed * _play_speed;
	if (way == 0 || !has(_current)) return;
	RunningCode code(this);
	const auto& clip = *bound().clip;
	bool forward = way > 0, with_first = std::exchange(_at_key, false);
	double length = clip.length, start = forward ? 0 : length, end = length - start, from = _position;
	// Example: a looping clip of 0.4 seconds at 0.3 moves on by 1.0. The end is 0.1 away, so
	// `beyond` is 0.9, `rounds` is 2, `in_round` is 0.1 and the new position is 0.1.
	double beyond = std::abs(way) - std::abs(end - from);
	// A looping clip with almost no length neither loops nor ends, which also avoids dividing by
	// zero below.
	bool at_end = beyond >= -rounding, loops = at_end && clip.loop && length > rounding, ends = at_end && !clip.loop;
	int rounds = loops ? int((beyond + rounding) / length) : 0; // whole rounds after the current one
	double in_round = std::max(0.0, beyond - rounds * length);
	_position = !at_end ? from + way : !loops ? end : forward ? in_round : length - in_round;

	Turn turn(*this);
	// After a loop, everything is written again, even where the key is the same as before.
	pose(loops);
	if (!turn.holds() || !make_calls(from, loops ? end : _position, with_first, forward)) return;
	if (ends) return finish();
	if (!loops) return;
	for (; rounds > 0; rounds--)
		if (!make_calls(start, end, true, forward)) return;
	make_calls(start, _position, true, forward);
}

// Makes all calls between two times of the clip. Returns false if one of them has stopped the player or made it play
// something else.
bool AnimationPlayer::make_calls(double from, double to, bool with_first, bool forward) {
	auto playing = _playing;
	Turn turn(*this);
	auto& calls = playing->calls;
	double sign = forward ? 1 : -1;
	// Negated times let one test serve both directions. Going from 0.1 to 0.2, a call at 0.1 is
	// left out, as the previous step made it, and one at 0.2 is made. `with_first` includes the
	// start, for a new position or a new round.
	double first = sign * from + (with_first ? -rounding : rounding), last = sign * to + rounding;
	for (std::size_t i = 0; i < calls.size(); i++) {
		auto& call = calls[forward ? i : calls.size() - 1 - i];
		double time = sign * call.call->time;
		Node* node = call.node.get();
		if (time <= first || time > last || !node) continue;
		RunningCode code(node);
		call.operation->call(*node, call.call->arguments);
		if (!turn.holds()) return false;
	}
	return true;
}

void AnimationPlayer::finish() {
	// The state changes before the signal, so a listener can call play() without having its new
	// state overwritten here.
	_state = State::Stopped;
	Timed::unlink();
	// Move the waits to local variables first: a listener may free the player or start another clip.
	Links<Wait> ended = std::move(_end_waits), over = std::move(_over_waits);
	finished(_current);
	Wait::end_all(ended);
	Wait::end_all(over);
}

// A paused player still counts as running, so the wait is linked and lasts until the clip ends or
// is stopped.
EndWait wait_for_end(AnimationPlayer& player) {
	return EndWait(player._state == AnimationPlayer::State::Stopped ? nullptr : &player._end_waits, false);
}

EndWait wait_until_over(AnimationPlayer& player) {
	return EndWait(player._state == AnimationPlayer::State::Stopped ? nullptr : &player._over_waits, true);
}
