#include "objects/组件/背包/奇迹物栏面板.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/背包.h"
#include "engine/draw/canvas.h"
#include "engine/system/clock.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include "objects/组件/背包/奇迹物提示.h"
#include "objects/组件/背包/奇迹物格子.h"
#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(奇迹物栏面板, field_range("显示时长", 0.05, 1), field_range("隐藏时长", 0.05, 1),
              field_range("显示起始缩放", 0.6, 1.2), field_range("显示Q弹缩放", 1, 1.6),
              field_range("多格触发统计窗口", 0.05, 2), field_range("触发格子数量阈值", 2, 5),
              field_range("影响面板延迟", 0, 1), field_range("基础摇晃角度", 0, 20),
              field_range("基础摇晃时长", 0.05, 2), field_range("满栏幅度倍率", 0.1, 1),
              field_range("满栏时长倍率", 0.1, 1), field_range("摇晃次数", 1, 10),
              field_range("同批次触发间隔", 0, 0.5))

namespace {
// Seconds. An animation that has waited longer is left out, since in a hard fight items act faster than the bar can
// show.
constexpr double 最长等待 = 1;
constexpr double 助力时长 = 0.5, 助力距离 = 12;
constexpr Color 描边色 = Color::hex(0x120f24), 连线色 = Color::hex(0x8f7ae0);
}

void 奇迹物栏面板::ready() {
	_提示 = first<奇迹物提示>();
	for (int i = 0; i < 奇迹栏::槽位数; i++) {
		auto& 格子 = add(格子场景->make<奇迹物格子>());
		格子.slot_press_started.connect(*this, [&] { 按下(格子); });
		格子.slot_long_press_started.connect(*this, [&] { 提起(格子); });
		格子.mouse_entered.connect(*this, [&] { _提示->显示奇迹提示(格子); });
		格子.mouse_left.connect(*_提示, &奇迹物提示::隐藏奇迹提示);
		_格子.emplace_back(格子);
	}
	became_hidden.connect(*_提示, &奇迹物提示::隐藏奇迹提示);
	set_visible(false);
	tint.a = 0;
	set_frame_enabled(false);
	auto 奇迹 = singleton<奇迹栏>(*this);
	if (!奇迹) return;
	奇迹->已装备奇迹物变化.connect(*this, &奇迹物栏面板::同步奇迹显示);
	奇迹->奇迹触发.connect(*this, &奇迹物栏面板::排队, false);
	奇迹->奇迹负面触发.connect(*this, &奇迹物栏面板::排队, true);
	同步奇迹显示();
}

// --- Items

void 奇迹物栏面板::同步奇迹显示() {
	const auto 刚触发 = std::exchange(_队列, {});
	清空触发();
	auto 槽位 = singleton<奇迹栏>(*this)->获取已装备奇迹物槽位();
	const bool 空了 = std::ranges::none_of(槽位, [](auto& 物品) { return bool(物品); });
	for (std::size_t i = 0; i < _格子.size(); i++) {
		auto& 格子 = *_格子[i];
		if (!槽位[i] && std::ranges::count(刚触发, int(i), &待播触发::槽位))
			格子.播放用尽动画();
		else if (!空了 && (槽位[i] || !格子.正在用尽()))
			格子.设置奇迹物(槽位[i]);
	}
	if (空了) return 播放隐藏动画();
	_提示->刷新奇迹提示();
	播放显示动画();
}

void 奇迹物栏面板::播放显示动画() {
	if (std::exchange(_显示中, true)) return;
	set_visible(true);
	_隐藏.stop();
	auto 显示 = tween(*this).ease(Ease::QuadOut);
	显示.to("tint.a", 1, 显示时长);
	显示.to("scale", Vec2{1, 1} * 显示Q弹缩放, 显示时长 * 0.6).from(Vec2{1, 1} * 显示起始缩放);
	显示.then().to("scale", Vec2{1, 1}, 显示时长 * 0.4);
}

// The bar keeps showing its former items until it has disappeared.
void 奇迹物栏面板::播放隐藏动画() {
	if (!std::exchange(_显示中, false)) return;
	const bool 用尽 = std::ranges::any_of(_格子, [](auto& 格子) { return 格子->正在用尽(); });
	_隐藏 = tween(*this);
	_隐藏.to("tint.a", 0, 隐藏时长).ease(Ease::QuadIn).delay(用尽 ? 奇迹物格子::用尽时长 : 0);
	_隐藏.then().call([this] { set_visible(false); });
}

// --- Lines between neighbouring slots, whose items can strengthen each other

bool 奇迹物栏面板::相连(std::size_t 左格) const { return _格子[左格]->visible() && _格子[左格 + 1]->visible(); }

void 奇迹物栏面板::draw(Canvas& canvas) {
	for (std::size_t i = 0; i < _助力.size(); i++) {
		if (!相连(i)) continue;
		const Vec2 起{_格子[i]->rect().end().x, _格子[i]->rect().center().y}, 止{_格子[i + 1]->rect().position.x, 起.y};
		canvas.line(起, 止, 6, 描边色);
		canvas.line(起, 止, 2, 连线色);
	}
}

// When an item strengthens its neighbour, an arrow moves along the line to the neighbour.
void 奇迹物栏面板::draw_over(Canvas& canvas) {
	for (std::size_t i = 0; i < _助力.size(); i++) {
		if (_助力[i] == 0 || !相连(i)) continue;
		const double 方向 = _助力[i] > 0 ? 1 : -1;
		const Vec2 中间 = (_格子[i]->rect().center() + _格子[i + 1]->rect().center()) / 2;
		const Vec2 偏移{std::round(助力距离 * (方向 / 2 - _助力[i])), 0};
		canvas.picture(*助力箭头, 中间 + 偏移 - 助力箭头->size() / 2, {}, {.x = 方向 < 0});
	}
}

// --- Fingers. After a short tap the tooltip stays until the next press

void 奇迹物栏面板::input(InputEvent& event) {
	using enum InputEvent::Kind;
	if (event.kind == Press) _提示->隐藏奇迹提示();
	if (event.kind == Press || event.kind == Release) _拿不走 = nullptr;
	if (event.kind != Move || !_拿不走) return;
	if ((event.position - _拿不走->触点()).length() < _拿不走->移动端长按取消距离) return;
	_拿不走 = nullptr;
	_提示->隐藏奇迹提示(); // the tooltip makes room for the notice that is shown next
	提醒玩家(*this, 背包::战斗取下限制提示);
}

// Hides the tooltip, since it would cover the panel that opens.
void 奇迹物栏面板::设置弹出遮挡来源(bool) { _提示->隐藏奇迹提示(); }

void 奇迹物栏面板::按下(奇迹物格子& 格子) {
	if (auto 宿主 = 背包面板节点::查找(*tree())) 宿主->关闭物品详情面板();
	_提示->显示奇迹提示(格子);
}

void 奇迹物栏面板::提起(奇迹物格子& 格子) {
	// No notice yet: the player may only want to read the tooltip.
	if (背包::是否战斗锁定(*this)) return void(_拿不走 = 格子);
	_提示->隐藏奇迹提示();
	if (auto 携带者 = 选中格子::查找(*tree())) 携带者->开始拖拽(*this, 格子);
}

投放物 奇迹物栏面板::获取投放物(物品格子& 格子) {
	auto 包 = 背包::查找(*tree());
	return {.内容 = 包 ? 包->格子(获取格号(格子)) : 物品堆()};
}

int 奇迹物栏面板::获取格号(const 物品格子& 格子) const {
	return 背包::普通格数 + int(std::ranges::find(_格子, &格子, &Ref<奇迹物格子>::get) - _格子.begin());
}

// --- Items that have acted: their animations play one after the other

void 奇迹物栏面板::排队(const 奇迹触发上下文& 上下文, bool 负面) {
	const int 槽位 = 上下文.槽位序号 - 1;
	if (槽位 < 0) return;
	_队列.push_back({上下文.结算批次ID, 槽位, 上下文.批次内序号, 上下文.修正目标槽位 - 1, 负面});
	set_frame_enabled(true);
}

void 奇迹物栏面板::frame(double delta) {
	_距下次 -= delta;
	for (auto& 触发 : _队列) 触发.已等待 += delta;
	std::erase_if(_队列, [](auto& 触发) { return 触发.已等待 > 最长等待; });
	while (!_队列.empty()) {
		auto 首个 =
		    std::ranges::min_element(_队列, {}, [](auto& 触发) { return std::tuple(触发.批次, 触发.槽位, 触发.次序); });
		if (首个->批次 == _当前批次 && _距下次 > 0) return;
		_当前批次 = 首个->批次;
		_距下次 = 同批次触发间隔;
		播放(*首个);
		_队列.erase(首个);
	}
	set_frame_enabled(false);
}

void 奇迹物栏面板::播放(const 待播触发& 触发) {
	auto& 格子 = *_格子[std::size_t(触发.槽位)];
	if (!格子.visible()) return; // the item is gone
	if (触发.负面) {
		格子.播放负面触发动画();
	} else {
		格子.播放触发动画();
		start(传到面板(触发.槽位), _传播);
	}
	if (触发.助力目标 < 0) return;
	const auto 连线 = std::size_t(std::min(触发.槽位, 触发.助力目标));
	const double 方向 = 触发.助力目标 > 触发.槽位 ? 1 : -1;
	tween(*this).run(方向, 0, 助力时长, [this, 连线](double 余下) { _助力[连线] = 余下; });
}

void 奇迹物栏面板::清空触发() {
	_队列.clear();
	_传播.move_on();
	_多格触发.clear();
	_摇晃.stop();
	set_rotation(0);
}

// --- The whole bar shakes when several items have acted

Task<> 奇迹物栏面板::传到面板(int 槽位) {
	if (!co_await wait_seconds(影响面板延迟)) co_return;
	const auto 现在 = tree()->clock().milliseconds();
	if (现在 - _窗口开始毫秒 > std::lround(多格触发统计窗口 * 1000)) _多格触发.clear();
	if (_多格触发.empty()) _窗口开始毫秒 = 现在;
	_多格触发.insert(槽位);
	if (int(_多格触发.size()) < 触发格子数量阈值) co_return;
	_多格触发.clear();
	播放面板摇晃();
}

void 奇迹物栏面板::播放面板摇晃() {
	const auto 件数 = std::ranges::count_if(_格子, [](auto& 格子) { return 格子->visible(); });
	const double 满度 = double(件数 - 1) / (奇迹栏::槽位数 - 1);
	const double 角度 = 基础摇晃角度 * lerp(1.0, 满栏幅度倍率, 满度);
	const double 单次时间 = 基础摇晃时长 * lerp(1.0, 满栏时长倍率, 满度) / (摇晃次数 + 1);
	_摇晃.stop();
	_摇晃 = tween(*this);
	动效::加摆动(_摇晃, rotation() > 0 ? -角度 : 角度, 0.25, 摇晃次数, 单次时间);
	_摇晃.then().to("rotation", 0, 单次时间).ease(Ease::BackOut);
}
