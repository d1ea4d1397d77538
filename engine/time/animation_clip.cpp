/*
 * Turns animation data into clips and sets: a clip's tracks of timed keys, its timed calls, and
 * its length. AnimationClip::read() hands "values" and "calls" to the helpers here and everything
 * else to Resource::read(). The helpers report errors through the shared FieldReader and carry on
 * with the next entry. Order in time comes only from loaded(), which has to run after the reading.
 */
#include "engine/time/animation_clip.h"
#include "engine/data/format.h"
#include <charconv>

DEFINE_FIELDS(AnimationKey)
DEFINE_FIELDS(AnimationTrack)
DEFINE_FIELDS(AnimationCall)
DEFINE_FIELDS(AnimationClip, field_range("length", 0, 3600))
DEFINE_FIELDS(AnimationSet)

namespace {
// Splits "node:name" into the node's path and the name. Without a colon, the node is the player's root.
std::pair<std::string, Id> split_target(std::string_view text) {
	// The last colon splits, so "a:b:c" gives node "a:b" and name "c". With nothing before the
	// colon, as in ":play", the node is again the root.
	auto colon = text.rfind(':');
	if (colon == text.npos) return {".", Id(text)};
	return {colon == 0 ? "." : std::string(text.substr(0, colon)), Id(text.substr(colon + 1))};
}

std::optional<Ease> ease_named(const Value& value) {
	if (auto text = value.as_text())
		for (auto& name : enum_names(Ease()))
			if (name.name.text() == *text) return Ease(name.value);
	return {};
}

// Sorts by time; entries with the same time keep their order.
template <class T> void sort_by_time(std::vector<T>& list) {
	// An insertion sort: each entry is rotated to the place behind those with an equal or earlier
	// time. Times 0, 2, 1 become 0, 1, 2 when the third is reached.
	for (auto next = list.begin(); next != list.end(); ++next)
		std::rotate(std::ranges::upper_bound(list.begin(), next, next->time, {}, &T::time), next, next + 1);
}

bool read_keys(AnimationTrack& track, const Value& keys, FieldReader& reader) {
	auto dict = keys.as_dict();
	if (!dict) return fields_detail::wrong_kind(keys, reader, "values by their times, as in {0: 1, 0.5: [3, BackOut]}");
	bool good = true;
	for (auto& [time, value] : *dict) {
		AnimationKey key;
		auto end = std::from_chars(time.data(), time.data() + time.size(), key.time).ptr;
		// The number must use up the whole text, so "0.5s" is refused.
		if (end != time.data() + time.size() || key.time < 0) {
			reader.error("\"" + time + "\" is no time");
			good = false;
		}
		auto list = value.as_list();
		// A pair is ambiguous: [3, BackOut] is a value with an ease, but [3, 4] names no ease and
		// stays whole as the value.
		if (list && list->size() == 2) key.ease = ease_named(list->back());
		key.value = key.ease ? list->front() : value;
		track.keys.push_back(std::move(key));
	}
	return good;
}

bool read_values(std::vector<AnimationTrack>& tracks, const Value& values, FieldReader& reader) {
	auto dict = values.as_dict();
	if (!dict)
		return fields_detail::wrong_kind(values, reader, "tracks by what they move, as in \"graphics:position\"");
	bool good = true;
	for (auto& [target, keys] : *dict) {
		reader.enter(target);
		auto& track = tracks.emplace_back();
		std::tie(track.node, track.field) = split_target(target);
		good &= read_keys(track, keys, reader);
		reader.leave();
	}
	return good;
}

bool read_calls(std::vector<AnimationCall>& calls, const Value& values, FieldReader& reader) {
	auto list = values.as_list();
	if (!list) return fields_detail::wrong_kind(values, reader, "a list of calls");
	bool good = true;
	for (std::size_t i = 0; i < list->size(); i++) {
		reader.enter(i);
		auto entry = (*list)[i].as_list();
		// Each step needs the one before: without two entries there is no time, and without a time
		// the second entry is not looked at.
		auto time = entry && entry->size() >= 2 ? entry->front().as_real() : std::nullopt;
		auto target = time ? (*entry)[1].as_text() : nullptr;
		if (target) {
			auto [node, operation] = split_target(*target);
			calls.push_back({*time, node, operation, {entry->begin() + 2, entry->end()}});
		} else
			good = fields_detail::wrong_kind((*list)[i], reader, "a call as in [0.1, \"node:operation\", value]");
		reader.leave();
	}
	return good;
}
}

bool AnimationClip::read(const Value& definition, FieldReader& reader) {
	Value rest = definition;
	bool good = true;
	// A missing key leaves the list as it was; a present one replaces it.
	auto take = [&](std::string_view key, auto& to, auto read) {
		auto dict = rest.as_dict();
		if (!dict || !dict->has(key)) return;
		reader.enter(key);
		to.clear();
		good &= read(to, definition[key], reader);
		reader.leave();
		dict->erase(key);
	};
	take("values", values, read_values);
	take("calls", calls, read_calls);
	// Resource::read() stands first so that it runs even after an earlier error.
	return Resource::read(rest, reader) && good;
}

void AnimationClip::loaded() {
	double last = 0;
	for (auto& track : values) {
		sort_by_time(track.keys);
		if (!track.keys.empty()) last = std::max(last, track.keys.back().time);
	}
	sort_by_time(calls);
	if (!calls.empty()) last = std::max(last, calls.back().time);
	// A positive length is kept, even if keys lie beyond it. Otherwise, keys up to 0.5 and a call
	// at 0.8 give 0.8.
	if (length <= 0) length = last;
}

std::optional<double> AnimationClip::time_of_call(Id operation) const {
	// Finds the earliest call once loaded() has sorted them.
	auto found = std::ranges::find(calls, operation, &AnimationCall::operation);
	return found == calls.end() ? std::nullopt : std::optional(found->time);
}

bool AnimationSet::read(const Value& definition, FieldReader& reader) {
	auto dict = definition.as_dict();
	if (!dict) return fields_detail::wrong_kind(definition, reader, "clips by their names");
	bool good = true;
	for (auto& [name, clip] : *dict) {
		// These two keys are not clip names.
		if (name == data_format::key::type || name == data_format::key::base) continue;
		reader.enter(name);
		good &= field_type<Res<AnimationClip>>().read(&clips[Id(name)], clip, reader);
		reader.leave();
	}
	return good;
}
