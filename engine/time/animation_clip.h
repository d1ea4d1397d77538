#pragma once
#include "engine/core/resource.h"
#include "engine/time/ease.h"

// The value of a field at a time (seconds). `ease` says how the field gets there from the key before. Without `ease`,
// reals, points and colours change evenly; whole numbers and everything else jump when the key is reached.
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

// An operation of a node that is called at a time, in seconds.
struct AnimationCall {
	double time = 0;
	std::string node;
	Id operation;
	std::vector<Value> arguments;
	STRUCT_FIELDS(AnimationCall, time, node, operation, arguments)
};

// An animation, as an animation player plays it. Nodes are named by their paths from the player's root, fields and
// operations by their names. A track may also move a part of a field. In data:
//
//     挥砍:
//       length: 0.4                  # without it: up to the last key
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
	// Sorts keys and calls by time, and works out the length if none was given.
	void loaded() override;
	std::optional<double> time_of_call(Id operation) const;
	FIELDS(AnimationClip, Resource, length, loop, values, calls)
};

// The clips of an animation player by their names. In data, the player's `clips` holds them directly: each is written
// out, or is the path of a clip that others play too. A set can build on another one:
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
