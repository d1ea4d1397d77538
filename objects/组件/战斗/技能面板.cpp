#include "objects/组件/战斗/技能面板.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/tree/tree.h"
#include "objects/组件/战斗/人物头像框.h"
#include "objects/组件/战斗/技能板.h"
#include "objects/组件/战斗/精力栏.h"
#include "objects/组件/战斗/被动技能小板.h"
#include "objects/组件/战斗/角色绑定.h"

DEFINE_FIELDS(技能面板, field_range("左移消失距离", 40, 600), field_range("背包展开上移距离", 0, 600),
              field_range("背包点击后动画延迟", 0, 5), field_range("弹跳幅度", 0, 80),
              field_range("移动动画时长", 0.05, 2))

namespace {
constexpr double 绑定重试间隔 = 1;
constexpr double 过头时长比例 = 0.72, 淡化时长比例 = 0.8;
constexpr Id 背包来源 = "背包";
}

技能面板::技能面板() { set_pause_mode(PauseMode::AlwaysRuns); }

void 技能面板::ready() {
	寻找部件();
	if (头像框) 头像框->阵亡显示变化.connect(*this, &技能面板::显示阵亡);
	for (auto& 板 : {技能板1, 技能板2})
		if (板) 板->请求释放技能.connect(*this, &技能面板::释放技能);
	_上次暂停中 = 游戏暂停中();
	defer([this] { 尝试绑定(); });
}

void 技能面板::寻找部件() {
	if (!头像框) 头像框 = first<人物头像框>();
	if (!精力栏) 精力栏 = first<::精力栏>();
	const bool 寻找小板 = 被动技能小板列表.empty();
	each([&](Node& 节点) {
		if (auto 板 = dynamic_cast<技能板*>(&节点); 板 && 板 != 技能板1.get()) {
			if (!技能板1)
				技能板1 = 板;
			else if (!技能板2)
				技能板2 = 板;
		} else if (auto 小板 = dynamic_cast<被动技能小板*>(&节点); 小板 && 寻找小板)
			被动技能小板列表.emplace_back(小板);
	});
}

// --- The hero on display

主角色* 技能面板::当前角色() const { return _角色.alive(); }

void 技能面板::尝试绑定() {
	auto 角色 = 查找英雄(*this, 指定角色路径, 主角色组名, 角色定义);
	set_visible(角色);
	if (!角色) return;
	绑定角色(角色);
	if (头像框 && 角色定义) 头像框->设置头像纹理(角色定义->头像纹理);
}

void 技能面板::绑定角色(主角色* 角色) {
	if (auto 原先 = _释放器.get()) 原先->技能槽变化.disconnect(*this, &技能面板::绑定各板);
	_角色 = 角色;
	_释放器 = 角色 ? 角色->first<SkillCaster>() : nullptr;
	if (_释放器) _释放器->技能槽变化.connect(*this, &技能面板::绑定各板);
	if (头像框) 头像框->绑定角色(角色);
	if (精力栏) 精力栏->绑定角色(角色);
	绑定各板();
}

int 技能面板::获取可显示技能槽索引(int 显示索引) const {
	auto 释放器 = _释放器.alive();
	auto 槽列表 = 释放器 ? 释放器->获取可占用技能槽索引列表() : std::vector<int>();
	return 显示索引 < int(槽列表.size()) ? 槽列表[std::size_t(显示索引)] : -1;
}

void 技能面板::绑定各板() {
	int 索引 = 0;
	for (auto& 板 : {技能板1, 技能板2})
		if (板) 板->绑定技能释放器(_释放器.alive(), 获取可显示技能槽索引(索引++));
	显示阵亡(头像框 && 头像框->是否显示阵亡());
	索引 = 0;
	for (auto& 小板 : 被动技能小板列表)
		if (小板) 小板->绑定技能释放器(_释放器.alive(), 索引++);
}

void 技能面板::显示阵亡(bool 是否阵亡) {
	for (auto& 板 : {技能板1, 技能板2})
		if (板) 板->设置角色阵亡状态(是否阵亡);
}

void 技能面板::释放技能(int 槽) {
	if (!_左移隐藏来源.empty() || (头像框 && 头像框->是否显示阵亡())) return;
	if (auto 释放器 = _释放器.alive()) 释放器->cast_skill(槽, true);
}

void 技能面板::frame(double delta) {
	if (角色定义 && !当前角色() && (_绑定重试冷却 -= delta) <= 0) {
		_绑定重试冷却 = 绑定重试间隔;
		尝试绑定();
	}
	if (背包展开行为 != 背包展开方式::上移) return;
	const bool 暂停中 = 游戏暂停中(), 开始暂停 = 暂停中 && !_上次暂停中;
	_上次暂停中 = 暂停中;
	if (开始暂停 && 暂停时禁用上滑动画) 回到原位();
}

// --- Making room by rising above the backpack

bool 技能面板::游戏暂停中() const {
	auto 显示中 = [this](Id 弹窗) {
		auto 界面 = parent() && parent()->parent() ? parent()->parent()->child<CanvasNode>(弹窗) : nullptr;
		return 界面 && 界面->visible();
	};
	return tree()->paused() || 显示中(弹窗名::宝箱开启界面) || 显示中(弹窗名::获取技能界面);
}

Vec2 技能面板::获取目标位置() const { return {0, _背包展开 ? -背包展开上移距离 : 0}; }

void 技能面板::设置背包展开状态(bool 背包已展开) {
	_背包展开 = 背包已展开;
	if (背包展开行为 == 背包展开方式::左移消失) return 设置左移隐藏来源(背包来源, 背包已展开);
	const Vec2 目标 = 获取目标位置(), 路程 = 目标 - shift();
	if (!in_tree()) return set_shift(目标);
	_移动.stop();
	if (暂停时禁用上滑动画 && 游戏暂停中()) return 回到原位();
	if (路程 == Vec2()) return;
	_移动 = tween(*this, {.scaled = false}).ease(Ease::QuintOut);
	if (背包已展开) _移动.wait(背包点击后动画延迟).then();
	if (弹跳幅度 <= 0) {
		_移动.to("shift", 目标, 移动动画时长);
		return;
	}
	_移动.to("shift", 目标 + 路程 / 路程.length() * 弹跳幅度, 移动动画时长 * 过头时长比例)
	    .then()
	    .to("shift", 目标, 移动动画时长 * (1 - 过头时长比例))
	    .ease(Ease::SineOut);
}

void 技能面板::回到原位() {
	_移动.stop();
	if (shift() == Vec2()) return;
	_移动 = tween(*this, {.scaled = false});
	_移动.to("shift", Vec2(), 移动动画时长).ease(Ease::QuintOut);
}

double 技能面板::获取收回时长() const { return !_背包展开 && _移动.running() && shift() != Vec2() ? 移动动画时长 : 0; }

// --- Making room by moving out to the left

void 技能面板::设置左移隐藏来源(Id 来源, bool 是否隐藏) {
	if (背包展开行为 != 背包展开方式::左移消失) return;
	const bool 原先隐藏 = !_左移隐藏来源.empty();
	if (是否隐藏)
		_左移隐藏来源.insert(来源);
	else
		_左移隐藏来源.erase(来源);
	if (原先隐藏 == _左移隐藏来源.empty()) 播放左移消失动画(是否隐藏);
}

void 技能面板::播放左移消失动画(bool 是否隐藏) {
	if (!in_tree()) return;
	if (是否隐藏)
		each([](Node& 节点) {
			if (auto 板 = dynamic_cast<技能提示板*>(&节点)) 板->打断按压();
		});
	z = 是否隐藏 ? -1 : 0; // below the panel that opens, so that the panel gets all taps from now on
	meaning_changed();
	_移动.stop();
	_移动 = tween(*this, {.scaled = false}).ease(Ease::QuintOut);
	_移动.to("shift", Vec2{是否隐藏 ? -左移消失距离 : 0, 0}, 移动动画时长)
	    .to("tint.a", 是否隐藏 ? 0 : 1, 移动动画时长 * 淡化时长比例);
}
