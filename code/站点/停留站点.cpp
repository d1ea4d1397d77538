#include "code/站点/停留站点.h"
#include "code/战斗/主角色.h"

DEFINE_FIELDS(停留站点)

void 停留站点::ready() { body_entered.connect(*this, &停留站点::有人到来); }

void 停留站点::exit() {
	if (_已触发) 结束站点();
}

void 停留站点::有人到来(Body& 身体) {
	auto 角色 = 身体.in_group(主角色组名) ? dynamic_cast<主角色*>(&身体) : nullptr;
	if (!角色 || _已结束 || std::exchange(_已触发, true)) return;
	留住(*角色);
	角色已停留(*角色);
}

void 停留站点::角色已停留(主角色& 角色) { 请求打开界面(角色); }

void 停留站点::留住(主角色& 角色) {
	角色.开始事件停留状态(0, true);
	_停留角色.push_back(角色);
}

void 停留站点::放行() {
	for (auto& 角色 : std::exchange(_停留角色, {}))
		if (角色) 角色->结束事件停留状态();
}

void 停留站点::结束站点() {
	if (std::exchange(_已结束, true)) return;
	放行();
	站点完成();
}
