#pragma once
#include "engine/core/value.h"

class Tree;

// All that the player has in a run, as he sees it: what his heroes can do, wear and carry, what has been paid, and what
// still lies on the road or is owed to him. The list comes from the running game and not from its files. So it also
// contains things that a checkpoint forgets by mistake. Things that begin anew after a continue are left out: armour,
// stacks, and statuses that soon pass.
Value::Dict belongings(Tree& tree);
