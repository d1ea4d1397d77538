#include "objects/组件/战斗/魔法治炼界面.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/背包.h"
#include "code/站点/chest_reward_data.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/治炼页.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/自行弹出.h"

DEFINE_FIELDS(魔法治炼界面, field_range("产出卡牌打开延迟", 0, 3))

魔法治炼界面::魔法治炼界面() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 魔法治炼界面::ready() {
	for (std::size_t i = 0; i < 功能页列表.size(); i++) {
		auto& 页 = *功能页列表[i];
		功能按钮列表[i]->pressed.connect(*this, [this, &页] { 去(页); });
		页.操作按钮->pressed.connect(*this, [this, &页] { 动手(页); });
		页.一键放入按钮->pressed.connect(*this, [this, &页] {
			if (!_忙碌) 页.一键放入();
		});
		页.返回按钮->pressed.connect(*this, [this, &页] { 返回(页); });
	}
	注意按钮->pressed.connect(*this, [this] { 去(*魔法治炼提示面板); });
	提示返回按钮->pressed.connect(*this, [this] {
		if (!_忙碌) start(换页(治炼主控面板), _步骤);
	});
	出发按钮->pressed.connect(*this, &魔法治炼界面::出发);
	if (auto 包 = 背包::查找(*tree())) 包->物品变化.connect(*this, &魔法治炼界面::刷新锻砂);
}

void 魔法治炼界面::刷新锻砂() {
	if (visible()) 锻砂标签->set_text(std::to_string(功能页列表.front()->背包锻砂()));
}

// --- Arrival at the forge

void 魔法治炼界面::打开(Node2D&, 站点控制器& 控制器) {
	if (_熔炉) _熔炉->结束站点(); // ends the stop at an earlier forge, if that is still open
	_熔炉 = 认出站点<MagicForgeController>(控制器);
	if (!_熔炉) return;
	控制器.站点完成.connect(*this, &魔法治炼界面::站点已完成);
	_步骤.move_on();
	if (_当前页) _当前页->set_visible(false); // the former page may still be closing
	_当前页 = 治炼主控面板;
	set_visible(true);
	刷新锻砂();
	_技能面板.隐藏(*this, parent());
	start(到达(), _步骤);
}

Task<> 魔法治炼界面::到达() {
	co_await 展开();
	治炼主控已打开();
}

// --- Pages

Task<> 魔法治炼界面::展开() {
	_忙碌 = true;
	if (auto 页 = dynamic_cast<治炼页*>(_当前页.get())) 页->使用(*_熔炉);
	co_await 播放("打开", true);
	_忙碌 = false;
}

Task<> 魔法治炼界面::播放(Id 动画名, bool 打开) {
	auto 动画 = _当前页->child<AnimationPlayer>("动画");
	动效::开合(*_当前页, 动画, 动画名, 打开);
	if (动画) (void)co_await wait_until_over(*动画);
}

Task<> 魔法治炼界面::换页(Ref<Control> 到) {
	_忙碌 = true;
	co_await 播放("关闭", false);
	_当前页 = 到;
	co_await 展开();
}

void 魔法治炼界面::去(Control& 页) {
	if (_忙碌) return;
	离开治炼主控面板();
	start(换页(页), _步骤);
}

void 魔法治炼界面::返回(治炼页& 页) {
	if (_忙碌) return;
	页.结束拖拽();
	if (!页.全部退回()) return 提醒玩家(*this, "背包没有足够空间，无法退出当前面板");
	页.锁定 = true;
	start(换页(治炼主控面板), _步骤);
}

// --- The forge's work

void 魔法治炼界面::动手(治炼页& 页) {
	if (_忙碌) return;
	页.结束拖拽();
	if (auto 结果 = 页.动手(); !结果) return 提醒玩家(*this, 结果.message);
	if (!_熔炉->获取待选结算()) return;
	页.锁定 = true;
	_出炉 = start(挑选候选(), _步骤);
}

// Closes only the page. If the panel were hidden, too, the skill boards would come back for a moment.
Task<> 魔法治炼界面::挑选候选() {
	_忙碌 = true;
	auto 收起 = start(播放("关闭", false), _步骤);
	const bool 听得见 = _熔炉->获取待选结算()->操作 < 熔炉操作::圣遗物升级;
	if (听得见) (void)co_await wait_seconds(产出卡牌打开延迟, {.scaled = false});
	(void)co_await wait_for(收起);
	co_await 轮到自行弹出(*this);

	宝箱结算上下文 上下文;
	上下文.候选 = Ref<候选结算>(*_熔炉);
	上下文.close_callable = [界面 = Ref(*this)] {
		if (界面) 界面->回到当前页();
	};
	auto 宿主 = ancestor<事件界面宿主>();
	if (宿主 && 宿主->播放物品三选一(作为奖励(_熔炉->获取待选候选()), 上下文)) co_return;
	_熔炉->清除待选结算();
	提醒玩家(*this, "找不到装备三选一界面");
	回到当前页();
}

void 魔法治炼界面::回到当前页() {
	if (_熔炉) start(展开(), _步骤);
}

// --- Departure from the forge

void 魔法治炼界面::出发() {
	if (_忙碌) return;
	离开治炼主控面板();
	start(离开(), _步骤);
}

// Called when the stop ends. Closes the panel if the player hasn't left by himself, for example because a late hit
// drove the party away.
void 魔法治炼界面::站点已完成() {
	if (!_熔炉) return;
	for (auto& 页 : 功能页列表) 页->清场();
	_步骤.move_on();
	start(离开(), _步骤);
}

Task<> 魔法治炼界面::离开() {
	_忙碌 = true;
	if (_当前页->visible()) co_await 播放("关闭", false);
	set_visible(false);
	结束停留();
	_技能面板.显示(*this);
}

void 魔法治炼界面::结束停留() {
	if (auto 熔炉 = std::exchange(_熔炉, nullptr)) 熔炉->结束站点();
}
