#pragma once
#include "engine/tree/node.h"

class 主角色;
class 背包;

// Remembers whom the heroes have fought, what they have found, and what they have learnt. Add it below the tree's root.
class Diary : public Node {
public:
	void enter() override;
	void frame(double delta) override;
	// Names, each once: "fights", "finds", and "skills". A skill that has evolved is listed under its old and its new
	// name.
	void write(Value::Dict& report) const;
	FIELDS(Diary, Node)

private:
	void listen(主角色& hero);

	Ref<背包> _backpack;
	std::set<ObjectId> _known;
	std::set<std::string> _fights, _finds, _skills;
};
