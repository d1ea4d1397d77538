#include "code/站点/general_event_controller.h"
#include "code/event_planning/派生种子.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/global_data.h"
#include "code/站点/通用事件宿主.h"
#include "engine/time/routines.h"

DEFINE_FIELDS(GeneralEventController)

namespace {
constexpr double 界面关闭时间 = 0.3;
}

void GeneralEventController::配置通用事件(Res<GeneralEventData> 配置, const 事件运行上下文& 上下文) {
	_配置 = std::move(配置);
	_上下文 = 上下文;
	// Not the event's seed itself: the chest that the event opens draws with that one.
	_随机数.seed(std::uint64_t(派生种子(上下文.event_seed, 0, {"choice"})));
	已配置();
}

void GeneralEventController::角色已停留(主角色& 角色) {
	if (!_配置) return 结束站点(); // without data the event is mere decoration
	_事件角色 = 角色;
	显示页面();
}

void GeneralEventController::结束站点() {
	_选项.cancel();
	停留站点::结束站点();
}

// --- The panel

通用事件界面状态 GeneralEventController::获取界面状态() const {
	通用事件界面状态 状态;
	状态.title = _配置->事件标题;
	状态.body = _配置->事件正文;
	状态.selected_id = _当前选项;
	状态.busy = _忙碌;
	if (_结果) {
		状态.有结果 = true;
		状态.result_text = _结果->文本;
		状态.continue_text = _结果->继续文本;
	} else {
		状态.options = 选项列表();
		状态.resource_hint = 资源提示();
		状态.confirm_text = 确认文本();
	}
	return 状态;
}

bool GeneralEventController::可选(Id 选项) const {
	return !_结果 && std::ranges::any_of(选项列表(), [=](auto& 一个) { return 一个.id == 选项 && 一个.可选(); });
}

void GeneralEventController::选择选项(Id 选项) {
	if (_忙碌 || !可选(选项)) return;
	_当前选项 = _当前选项 == 选项 ? Id() : 选项;
	刷新界面();
}

void GeneralEventController::确认当前选项() {
	if (_忙碌 || _当前选项.empty()) return;
	if (!可选(_当前选项)) return 显示页面(); // the party can't pay for the option any more
	_忙碌 = true;
	刷新界面();
	defer([this] {
		if (!已结束()) _选项 = start(播放选项(_当前选项));
	});
}

void GeneralEventController::继续当前结果() {
	if (_忙碌 || !_结果) return;
	_忙碌 = true;
	刷新界面();
	defer([this] { _已继续(); });
}

void GeneralEventController::刷新界面() {
	if (_界面已打开) 界面状态变化(获取界面状态());
}

// Returns the hero who stays at the panel. If that hero has fallen, the living hero in front takes over.
主角色* GeneralEventController::事件角色() {
	if (!仍存活(_事件角色.get()))
		_事件角色 = 在场英雄(*tree(), 主角色组名).最近([](auto& 角色) { return -角色.world_position().x; });
	return _事件角色.get();
}

void GeneralEventController::显示页面() {
	_忙碌 = false;
	_当前选项 = {};
	if (_界面已打开) return 刷新界面();
	auto 角色 = 事件角色();
	if (!角色) return 结束站点();
	// Holds all heroes, also those who were revived during an ambush. Otherwise the revived heroes would walk on alone.
	for (主角色& 每人 : 在场英雄(*tree(), 主角色组名)) 留住(每人);
	_界面已打开 = true;
	请求打开界面(*角色);
}

// --- The player's choice

Task<> GeneralEventController::播放选项(Id 选项) {
	if (co_await 执行选项(选项)) {
		_结果.reset();
		co_return 显示页面();
	}
	co_await 关闭界面();
	结束站点();
}

Task<> GeneralEventController::显示结果(std::string 文本, std::string 继续文本) {
	_结果 = {std::move(文本), std::move(继续文本)};
	显示页面();
	(void)co_await wait_for(_已继续);
}

Task<> GeneralEventController::关闭界面() {
	if (!std::exchange(_界面已打开, false)) co_return;
	if (auto 事件宿主 = 宿主()) 事件宿主->关闭通用事件界面();
	(void)co_await wait_seconds(界面关闭时间);
}

std::int64_t GeneralEventController::金币() const {
	auto 本局 = singleton<GlobalData>(*this);
	return 本局 ? 本局->coin() : 0;
}

bool GeneralEventController::尝试支付(int 费用) {
	auto 本局 = singleton<GlobalData>(*this);
	return 费用 <= 0 || (本局 && 本局->尝试花费金币(费用));
}

通用事件宿主* GeneralEventController::宿主() const { return singleton<通用事件宿主>(*this); }
