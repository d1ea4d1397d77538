#pragma once
#include "engine/core/resource.h"
#include "engine/time/ease.h"

// The value of a field at a time (seconds). `ease` is the curve from the previous key to this one. Without `ease`,
// reals, points and colours change evenly from key to key; all other types jump when the key is reached.
struct AnimationKey {
	double time = 0;
	Value value;
	std::optional<Ease> ease;
	STRUCT_FIELDS(AnimationKey, time, value, ease)
};

// The values of one field, in order of time.
struct AnimationTrack {
	std::string node;
	Id field;
	std::vector<AnimationKey> keys;
	STRUCT_FIELDS(AnimationTrack, node, field, keys)
};

// A call of a node's operation at a time (seconds).
struct AnimationCall {
	double time = 0;
	std::string node;
	Id operation;
	std::vector<Value> arguments;
	STRUCT_FIELDS(AnimationCall, time, node, operation, arguments)
};

// An animation for an AnimationPlayer: changes fields of nodes over time and calls operations. Nodes are given by their
// paths from the player's root. A track may also change a part of a field, such as position.y. In data:
//
//     挥砍:
//       length: 0.4                  # if missing, the clip ends with its last key or call
//       loop: true
//       values:
//         graphics/剑:rotation: {0: 0, 0.1: -1.2, 0.25: [1.5, BackOut], 0.4: 0}
//         graphics/剑:position.y: {0: 0, 0.2: [-4, SineInOut], 0.4: 0}
//         :visible: {0: true}
//       calls:
//         - [0.1, "武器:启用攻击框", 5]
class AnimationClip : public Resource {
public:
	double length = 0;
	bool loop = false;
	std::vector<AnimationTrack> values;
	std::vector<AnimationCall> calls;

	bool read(const Value& definition, FieldReader& reader) override;
	// Sorts keys and calls by time. If no length was given, sets it to the time of the last key or call.
	void loaded() override;
	std::optional<double> time_of_call(Id operation) const;
	FIELDS(AnimationClip, Resource, length, loop, values, calls)
};

// The clips of an animation player by their names. In data, each entry of the player's `clips` is a clip or the path of
// one that several players share. A set can extend another one:
//
//     clips:
//       基于: 动画/怪物
//       受伤: 动画/重伤
//       挥砍: { values: … }
class AnimationSet : public Resource {
public:
	std::map<Id, Res<AnimationClip>> clips;

	bool read(const Value& definition, FieldReader& reader) override;
	FIELDS(AnimationSet, Resource, clips)
};
