#include "code/audio/sound_manager.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/物品目录.h"
#include "code/物品/背包.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/通用事件宿主.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"

namespace {
constexpr Id 直接打开 = "open", 检查机关 = "inspect", 拆掉箱子 = "dismantle", 离开 = "leave";

enum class 可疑宝箱结果 : std::uint8_t { 随机, 正常宝箱, 伏击, 空箱 };
ENUM_NAMES(可疑宝箱结果, 随机, 正常宝箱, 伏击, 空箱)

class SuspiciousChestEventData : public GeneralEventData {
public:
	bool 是否有效() const override { return GeneralEventData::是否有效() && 正常宝箱概率 + 伏击概率 <= 1.0001; }

	double 正常宝箱概率 = 0.6, 伏击概率 = 0.3; // in all other cases the chest is empty
	可疑宝箱结果 调试固定结果 = 可疑宝箱结果::随机;
	int 检查机关金币消耗 = 2;
	int 空箱锻砂数量 = 1, 伏击额外锻砂数量 = 1, 拆解锻砂数量 = 3;
	Id 锻砂物品标识 = "魔法锻砂";
	Res<ChestRewardProfileData> 正常宝箱奖励配置;
	std::vector<Res<EncounterSpawnEntry>> 伏击敌人列表;
	bool 伏击触发尖刺陷阱 = true;
	double 尖刺陷阱当前血量百分比 = 50;

	FIELDS(SuspiciousChestEventData, GeneralEventData, 正常宝箱概率, 伏击概率, 调试固定结果, 检查机关金币消耗,
	       空箱锻砂数量, 伏击额外锻砂数量, 拆解锻砂数量, 锻砂物品标识, 正常宝箱奖励配置, 伏击敌人列表, 伏击触发尖刺陷阱,
	       尖刺陷阱当前血量百分比)
};

DEFINE_FIELDS(SuspiciousChestEventData, field_range("正常宝箱概率", 0, 1), field_range("伏击概率", 0, 1),
              field_range("检查机关金币消耗", 0, 9999), field_range("空箱锻砂数量", 0, 999),
              field_range("伏击额外锻砂数量", 0, 999), field_range("拆解锻砂数量", 0, 999),
              field_range("尖刺陷阱当前血量百分比", 0, 100))

// While this object exists, the heroes hardly move, so that the chest is still in view after the fight. BasicMoveNode
// raises the speed factor 0 to a small one. So the heroes still approach an archer who shoots from a distance, and the
// fight can end.
class 固守 {
public:
	explicit 固守(const Tree& 树, Id 主角色组名) {
		for (主角色& 角色 : 在场英雄(树, 主角色组名))
			if (角色.移动节点) 角色.移动节点->设置移动速度倍率来源(来源, 0), _各人.push_back(角色.移动节点);
	}
	固守(const 固守&) = delete;
	~固守() {
		for (auto& 移动 : _各人)
			if (移动) 移动->移除移动速度倍率来源(来源);
	}

private:
	static constexpr Id 来源 = "suspicious_chest";
	std::vector<Ref<BasicMoveNode>> _各人;
};

// A golden chest that nobody guards. It is a normal chest, a trap, or empty. This is drawn before the party arrives, so
// that 检查机关 can tell the truth.
class SuspiciousChestController : public GeneralEventController {
public:
	// 打开动画 has the clips "open" and "empty", 拆开动画 has "dismantle".
	Ref<AnimationPlayer> 打开动画, 拆开动画;

	FIELDS(SuspiciousChestController, GeneralEventController, 打开动画, 拆开动画)

private:
	void 已配置() override {
		_数据 = 配置为<SuspiciousChestEventData>();
		const double 抽取 = 随机数().real();
		_结果 = _数据->调试固定结果;
		if (_结果 != 可疑宝箱结果::随机) return;
		_结果 = 抽取 < _数据->正常宝箱概率                     ? 可疑宝箱结果::正常宝箱
		        : 抽取 < _数据->正常宝箱概率 + _数据->伏击概率 ? 可疑宝箱结果::伏击
		                                                       : 可疑宝箱结果::空箱;
	}

	std::string 资源提示() const override {
		return "金币：" + std::to_string(金币()) + "　" +
		       (_已检查 ? "机关结果已揭晓" : "检查机关需要" + std::to_string(_数据->检查机关金币消耗) + "金币");
	}

	std::vector<通用事件选项> 选项列表() const override {
		const int 费用 = _数据->检查机关金币消耗;
		return {{直接打开, "直接打开", 打开说明()},
		        {检查机关, _已检查 ? "已检查" : "检查机关", "消耗" + std::to_string(费用) + "金币，提前揭晓结果。",
		         _已检查         ? "已经检查过机关"
		         : 金币() < 费用 ? "金币不足"
		                         : ""},
		        {拆掉箱子, "拆掉箱子", "稳定获得" + std::to_string(_数据->拆解锻砂数量) + "锻砂，不开启宝箱。"},
		        {离开, "离开", "不触碰宝箱，继续前进。"}};
	}

	std::string 打开说明() const {
		if (!_已检查) return "结果未知，可能触发伏击。";
		if (_结果 == 可疑宝箱结果::正常宝箱) return "机关安全，里面确实装着正常宝物。";
		if (_结果 == 可疑宝箱结果::伏击) return "机关连接着埋伏，打开后会惊动敌人。";
		return "箱子已经被拿空，但夹层里似乎还有东西。";
	}

	Task<bool> 执行选项(Id 选项) override {
		if (选项 == 检查机关) {
			_已检查 = 尝试支付(_数据->检查机关金币消耗);
			co_return true;
		}
		if (选项 == 拆掉箱子) co_await 拆解();
		if (选项 == 直接打开) co_await 打开();
		co_return false;
	}

	Task<> 打开() {
		if (_结果 == 可疑宝箱结果::伏击) co_return co_await 中伏();
		if (_结果 == 可疑宝箱结果::正常宝箱) co_return co_await 开箱({});
		co_await 播放(打开动画.get(), "empty");
		co_await 打开箱盖();
		const std::string 数量 = std::to_string(_数据->空箱锻砂数量);
		co_await 领取锻砂(_数据->空箱锻砂数量, "箱子已经空了，夹层里还有" + 数量 + "锻砂。整理背包后再次领取。",
		                  "背包仍没有空间。奖励会一直保留在夹层中。");
		co_await 显示结果("箱子早已被拿空，但你在夹层里找到" + 数量 + "锻砂。");
	}

	Task<> 拆解() {
		co_await 领取锻砂(_数据->拆解锻砂数量, "背包没有足够空间。整理背包后再次领取，箱子不会被提前拆掉。",
		                  "背包仍没有空间。箱子保持原状，材料不会丢失。");
		co_await 播放(拆开动画.get(), "dismantle");
		co_await 显示结果("你拆下了还能使用的炉砂结晶，获得" + std::to_string(_数据->拆解锻砂数量) + "锻砂。");
	}

	// --- The ambush

	Task<> 中伏() {
		co_await 显示结果("你刚碰到箱盖，草丛里便响起急促的脚步声，脚下的尖刺陷阱同时被触发！附近有埋伏！", "迎战");
		co_await 关闭界面();
		放行();
		触发陷阱();
		if (!co_await 迎战()) co_return;
		co_await 显示结果("埋伏者已经被击败。箱子的夹层里还有一份锻砂，宝箱里只剩下最后一件战利品。", "领取并打开");
		const char* 没有空间 = "背包没有足够空间。整理背包后再次领取，宝箱奖励不会丢失。";
		co_await 领取锻砂(_数据->伏击额外锻砂数量, 没有空间, 没有空间);
		co_await 开箱(最后的战利品());
	}

	Task<bool> 迎战() {
		const 固守 原地(*tree(), 主角色组名);
		co_return 宿主() && co_await 宿主()->执行通用事件伏击(_数据->伏击敌人列表);
	}

	void 触发陷阱() {
		const double 比例 = _数据->尖刺陷阱当前血量百分比 / 100;
		if (!_数据->伏击触发尖刺陷阱 || 比例 <= 0) return;
		bool 有人受伤 = false;
		for (主角色& 角色 : 在场英雄(*tree(), 主角色组名))
			有人受伤 |= 角色.属性节点 && 击中(角色, 陷阱攻击(角色.属性节点->血量 * 比例));
		if (有人受伤)
			提醒玩家(*this, "触发尖刺陷阱！全体角色受到当前血量" + std::to_string(std::lround(比例 * 100)) + "%的伤害");
	}

	static Record 陷阱攻击(double 伤害) {
		Record 攻击;
		攻击.set(攻击键::基础伤害, 伤害);
		攻击.set(攻击键::攻击类型, "尖刺陷阱");
		for (auto& 开关 : {攻击键::是否真实伤害, 攻击键::忽略无敌, 攻击键::不触发无敌帧, 攻击键::跳过装备命中特效,
		                   攻击键::跳过攻击冷却暂停})
			攻击.set(开关, true);
		return 攻击;
	}

	std::vector<Res<物品定义>> 最后的战利品() {
		std::vector<Res<物品定义>> 绿色;
		if (auto 目录 = singleton<物品目录>(*this))
			std::ranges::copy_if(目录->获取全部经济物品(), std::back_inserter(绿色),
			                     [](auto& 物品) { return 物品->稀有度等级 == 稀有度::绿色; });
		if (绿色.empty()) return {};
		return {随机数().one_of(绿色)};
	}

	// --- The content of the chest

	// Opens the chest. The event ends when the chest closes, or if the chest can't be shown.
	Task<> 开箱(std::vector<Res<物品定义>> 物品列表) {
		co_await 关闭界面();
		co_await 打开箱盖();
		if (!宿主()) co_return;
		if (物品列表.empty() && _数据->正常宝箱奖励配置)
			(void)co_await 宿主()->播放并等待通用事件宝箱配置(_数据->正常宝箱奖励配置, 上下文());
		else
			(void)co_await 宿主()->播放并等待通用事件普通宝箱(std::move(物品列表));
		co_await 播放(打开动画.get(), "empty");
	}

	// Offers the sand until the backpack has room for it.
	Task<> 领取锻砂(int 数量, std::string 没有空间, std::string 仍没有空间) {
		while (!放入锻砂(数量)) co_await 显示结果(std::exchange(没有空间, 仍没有空间), "重试领取");
	}

	bool 放入锻砂(int 数量) const {
		auto 目录 = singleton<物品目录>(*this);
		auto 锻砂 = 目录 ? 目录->获取物品(_数据->锻砂物品标识) : nullptr;
		auto 接收者 = 背包::查找(*tree());
		if (锻砂 && 接收者) return 数量 <= 0 || 接收者->尝试添加物品(锻砂, 数量);
		log_warning("[GeneralEvent] 锻砂无法发放：找不到%s。", 锻砂 ? "背包" : _数据->锻砂物品标识.c_str());
		return true; // the sand can never be given, so the caller must not try again
	}

	Task<> 打开箱盖() {
		播放音效(*this, "SFX_UI_CHEST_GOLD_OPEN", world_position());
		co_await 播放(打开动画.get(), "open");
	}

	static Task<> 播放(AnimationPlayer* 动画, Id 动画名) {
		if (动画 && 动画->play(动画名)) (void)co_await wait_until_over(*动画);
	}

	Res<SuspiciousChestEventData> _数据;
	可疑宝箱结果 _结果 = 可疑宝箱结果::随机;
	bool _已检查 = false;
};

DEFINE_FIELDS(SuspiciousChestController)
}
