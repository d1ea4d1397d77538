#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/global_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/通用事件宿主.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"

namespace {
constexpr Id 搜刮 = "loot", 离开 = "leave";

class ExplorerRelicEventData : public GeneralEventData {
public:
	bool 是否有效() const override { return GeneralEventData::是否有效() && 奖励配置; }

	Res<ChestRewardProfileData> 奖励配置;
	double 诅咒概率 = 0.2;
	int 最大生命值扣减 = 10; // for each hero, for the rest of the run
	std::string 诅咒文本 = "一道幽暗的气息缠上了你们，全员最大生命值下降。";
	std::string 无诅咒文本 = "你小心翻遍遗物，除了收获之外并没有异样。";

	FIELDS(ExplorerRelicEventData, GeneralEventData, 奖励配置, 诅咒概率, 最大生命值扣减, 诅咒文本, 无诅咒文本)
};

DEFINE_FIELDS(ExplorerRelicEventData, field_range("诅咒概率", 0, 1), field_range("最大生命值扣减", 0, 999))

// Things that explorers have left behind. Searching them gives a reward, but may also put a curse on the party.
class ExplorerRelicController : public GeneralEventController {
	void 已配置() override { _数据 = 配置为<ExplorerRelicEventData>(); }

	std::vector<通用事件选项> 选项列表() const override {
		return {{搜刮, "搜刮物品",
		         "获得一份遗留物，但有" + std::to_string(std::lround(_数据->诅咒概率 * 100)) +
		             "%概率被诅咒（全员最大生命-" + std::to_string(_数据->最大生命值扣减) + "）。"},
		        {离开, "直接离开", "不触碰遗物，继续前进。"}};
	}

	Task<bool> 执行选项(Id 选项) override {
		if (选项 == 离开) co_return false;
		co_await 关闭界面();
		if (!宿主() || !co_await 宿主()->播放并等待通用事件宝箱配置(_数据->奖励配置, 上下文())) co_return false;
		const bool 被诅咒 = _数据->诅咒概率 > 0 && 随机数().chance(_数据->诅咒概率);
		if (被诅咒) 诅咒全队();
		co_await 显示结果(被诅咒 ? first_text({_数据->诅咒文本, "遗物中涌出幽暗气息，全员最大生命值下降。"})
		                         : first_text({_数据->无诅咒文本, "你搜刮了遗物，似乎没有异样。"}));
		co_return false;
	}

	// Lowers the maximum health of all heroes. A hero's stats may be computed again later, so GlobalData keeps the sum
	// of all curses. A curse neither kills a hero nor revives a fallen one.
	void 诅咒全队() {
		const double 扣减 = _数据->最大生命值扣减;
		if (auto 本局 = singleton<GlobalData>(*this)) 本局->增加全员最大生命诅咒扣减(_数据->最大生命值扣减);
		for (主角色& 角色 : 全队(*tree(), 主角色组名)) {
			auto 属性 = 角色.属性节点.get();
			if (!属性) continue;
			属性->最大血量 = std::max(属性->最大血量 - 扣减, 1.0);
			属性->血量 = std::max(属性->血量 - 扣减, std::min(属性->血量, 1.0));
			属性->同步属性range();
		}
	}

	Res<ExplorerRelicEventData> _数据;

	FIELDS(ExplorerRelicController, GeneralEventController)
};

DEFINE_FIELDS(ExplorerRelicController)
}
