#include "code/事件系统/事件进程.h"
#include "code/事件系统/战斗悬赏.h"
#include "code/核心/玩家提醒.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/monster_bounty_event_data.h"
#include "code/站点/通用事件宿主.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

namespace {
constexpr Id 撕掉 = "tear_bounty";

// A board with three ways to make the next fight harder, each with its own reward. The event driver changes the fight
// and gives the reward.
class MonsterBountyController : public GeneralEventController {
	using 悬赏 = 战斗悬赏;
	void 已配置() override { _数据 = 配置为<MonsterBountyEventData>(); }
	std::string 确认文本() const override { return "接受悬赏"; }

	std::vector<通用事件选项> 选项列表() const override {
		auto 百分比 = [](double 倍率) { return std::to_string(std::lround((倍率 - 1) * 100)) + "%"; };
		return {{悬赏::迅捷兽群, "追猎迅捷兽群",
		         "下一战敌人快" + 百分比(std::min(_数据->迅捷移动速度倍率, _数据->迅捷攻击节奏倍率)) + "，每只多" +
		             std::to_string(_数据->每只额外金币) + "金币。"},
		        {悬赏::铁甲怪物, "讨伐铁甲怪物",
		         "下一战敌人生命+" + 百分比(_数据->铁甲最大生命倍率) + "，清场得" +
		             std::to_string(_数据->清场奖励锻砂数量) + "锻砂。"},
		        {悬赏::怪物巢穴, "清除怪物巢穴",
		         "下一战敌人变为" + std::to_string(_数据->巢穴敌人数量倍率) + "倍，胜利得" + 宝箱名称() + "。"},
		        {撕掉, "撕掉悬赏", "放弃额外风险，下一场战斗正常进行。"}};
	}

	std::string 宝箱名称() const {
		auto 进程 = singleton<事件进程>(*this);
		auto 奖励 = _数据->获取阶段奖励宝箱配置(进程 ? 进程->获取当前编排阶段标识() : Id());
		return 奖励 ? 奖励->显示名称 : "金宝箱";
	}

	Task<bool> 执行选项(Id 选项) override {
		if (auto 结果 = 登记(选项); !结果) {
			提醒玩家(*this, "悬赏登记失败。" + 结果.message);
			co_return true;
		}
		co_await 显示结果(结果文本(选项));
		co_return false;
	}

	操作结果 登记(Id 选项) {
		if (!宿主()) return 失败("missing_host", "事件系统不可用");
		if (选项 != 撕掉) return 宿主()->设置下一场战斗悬赏(选项, 配置().as<MonsterBountyEventData>());
		宿主()->清除下一场战斗悬赏();
		return {};
	}

	std::string 结果文本(Id 选项) const {
		if (选项 == 悬赏::迅捷兽群) return "你接下了迅捷兽群的悬赏。下一场战斗的敌人会更快，但每只都会携带额外金币。";
		if (选项 == 悬赏::铁甲怪物) return "你接下了铁甲怪物的悬赏。下一场战斗的敌人会更耐打，清场后领取锻砂。";
		if (选项 == 悬赏::怪物巢穴)
			return "你接下了怪物巢穴的悬赏。下一场战斗敌人数量翻倍，胜利后领取" + 宝箱名称() + "。";
		return "你撕掉了悬赏令。下一场战斗将正常进行。";
	}

	Res<MonsterBountyEventData> _数据;

	FIELDS(MonsterBountyController, GeneralEventController)
};

DEFINE_FIELDS(MonsterBountyController)
}
