#include "engine/tree/canvas_node.h"

namespace {
// A place on a hero's figure, such as his head. The first thing in it is what he came in; it is seen as long as he
// wears nothing else there.
class 穿戴位 : public Node2D {
	void children_changed() override {
		if (children().empty()) return;
		if (auto 原有 = dynamic_cast<CanvasNode*>(children().front())) 原有->set_visible(children().size() == 1);
	}

	FIELDS(穿戴位, Node2D)
};

DEFINE_FIELDS(穿戴位)
}
