#pragma once
#include "code/战斗/分组.h"
#include "code/站点/站点控制器.h"
#include "engine/physics/area.h"

class 主角色;

// Base of stations at which the party stops. The first hero who arrives is held until the station is over. By default,
// the station's panel opens immediately.
class 停留站点 : public Area, public 站点控制器 {
public:
	void 结束站点() override;
	bool 有人停留() const override { return _已触发 && !_已结束; }

	Id 主角色组名 = 分组::主角色;

	void ready() override;
	void exit() override;
	FIELDS(停留站点, Area, 主角色组名)

protected:
	virtual void 角色已停留(主角色& 角色);
	void 留住(主角色& 角色); // holds one more hero
	void 放行();             // lets all held heroes go, although the station isn't over
	bool 已结束() const { return _已结束; }

private:
	void 有人到来(Body& 身体);

	std::vector<Ref<主角色>> _停留角色;
	bool _已触发 = false, _已结束 = false;
};
