#include "engine/draw/sprite.h"

namespace {
// A piece of clothing that a hero has put on. It hangs in its place on his figure, and hides what he wore there from
// the start until it is taken off.
class 穿戴外观 : public Sprite {
	Id 取代; // stands beside the place

	void enter() override { 显示原有(false); }
	void exit() override { 显示原有(true); }
	void 显示原有(bool 是否显示) {
		auto 身上 = parent() ? parent()->parent() : nullptr;
		if (auto 原有 = 身上 ? 身上->child<CanvasNode>(取代) : nullptr) 原有->set_visible(是否显示);
	}

	FIELDS(穿戴外观, Sprite, 取代)
};

DEFINE_FIELDS(穿戴外观)
}
