#pragma once
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"

// Chooses a skill for each new level, at once and without looking: the first offer, and of an evolution the first
// branch. A new skill takes the place of the least advanced one where there is none left.
class AutomaticDraft : public Control, public 升级弹窗 {
public:
	AutomaticDraft() { set_visible(false); }
	void 设置升级请求角色(Node2D& hero) override { _hero = hero; }
	void 设置弹出位置偏移(Vec2) override {}
	void 打开() override;

private:
	Ref<Node2D> _hero;
};
