#pragma once
#include "code/站点/停留站点.h"
#include "code/站点/核心祭坛.h"

class CoreAltarProfileData;
class CoreController;

// An altar at which the whole party stops. Each hero without a core chooses one, in the order of the heroes' ids. A
// hero for whom there are no cores is skipped. So is a hero who has left, or who already has a core when the turn
// comes.
class CoreAltarController : public 停留站点, public 核心祭坛 {
public:
	// Call before the altar enters the world. With the same seed, each hero is offered the same cores again.
	void 配置核心祭坛(Res<CoreAltarProfileData> 配置, std::int64_t 事件种子);

	核心祭坛状态 获取界面状态() const override;
	核心确认结果 尝试确认核心(const Res<CoreData>& 核心) override;
	void 确认核心界面已关闭() override;

	FIELDS(CoreAltarController, 停留站点)

private:
	struct 选择者 {
		std::string 名称;
		Ref<CoreController> 控制器;
		std::vector<Res<CoreData>> 候选;
		bool 还没有核心() const;
	};

	void 角色已停留(主角色& 到来者) override;
	std::vector<Res<CoreData>> 抽取候选(const 主角色& 角色, const CoreController& 控制器) const;
	bool 都选过了() const { return _轮到 == _选择者.size(); }
	void 下一位();

	Res<CoreAltarProfileData> _配置;
	std::int64_t _事件种子 = 1;
	std::vector<选择者> _选择者;
	std::size_t _轮到 = 0; // index in _选择者 of the hero whose turn it is
};
