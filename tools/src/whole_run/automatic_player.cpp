#include "tools/src/whole_run/automatic_player.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/整顿面板.h"

DEFINE_FIELDS(AutomaticPlayer)

namespace {
bool press(const Ref<Button>& button) {
	bool can = button && button->visible_in_tree() && !button->disabled();
	if (can) button->press();
	return can;
}
}

void AutomaticPlayer::frame(double) {
	Node* battle = tree()->current_scene();
	if (!battle) return;
	if (!_revive) _revive = battle->first<复活面板>();
	if (!_camp) _camp = battle->first<整顿面板>();
	if (_revive) press(_revive->免费复活按钮) || press(_revive->放弃按钮);
	if (_camp) press(_camp->休息按钮) && press(_camp->出发按钮);
}
