#include "code/战斗/穿过对手.h"
#include "code/战斗/hurt_box.h"

void 穿过对手::开始(const HurtBox* 对方受击区域) {
	auto 身体 = 对方受击区域 ? dynamic_cast<Body*>(对方受击区域->parent()) : nullptr;
	if (_对手 || !身体 || !身体->layer()) return;
	_对手 = {身体, _自己.mask()};
	_自己.set_mask(_自己.mask() & ~身体->layer());
	身体->add_exception(_自己);
}

void 穿过对手::结束() {
	if (!_对手) return;
	_对手->等待分离 = 仍重叠();
	if (!_对手->等待分离) 立即结束();
}

void 穿过对手::更新() {
	if (_对手 && _对手->等待分离) 结束();
}

void 穿过对手::立即结束(bool 恢复遮罩) {
	if (!_对手) return;
	if (恢复遮罩) _自己.set_mask(_对手->原遮罩);
	if (_对手->身体) _对手->身体->remove_exception(_自己);
	_对手.reset();
}

// Only x is compared. So a fighter above his opponent's head counts as overlapping and doesn't land on it.
bool 穿过对手::仍重叠() const {
	const Body* 对方 = _对手->身体.get();
	if (!对方 || 对方->shapes().empty() || _自己.shapes().empty()) return false;
	const Rect 甲 = _自己.shapes()[0]->world_bounds(), 乙 = 对方->shapes()[0]->world_bounds();
	return 甲.position.x < 乙.end().x && 乙.position.x < 甲.end().x;
}
