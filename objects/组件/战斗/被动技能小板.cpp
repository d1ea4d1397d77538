/*
 * Binds a board to a skill caster and redraws it when that caster's slots or levels change. Each
 * redraw builds the list of passives afresh, takes the entry at the board's index and hands it to
 * 换上, which stores the skill and level. The tooltip text and the matching of triggers both rest on
 * that stored skill. A trigger with the same skill id starts the hop and shake, at an angle that
 * grows with the count of recent triggers.
 */
#include "objects/组件/战斗/被动技能小板.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_dic.h"
#include "code/核心/game.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/提示窗.h"

DEFINE_FIELDS(被动技能小板, field_range("默认启用数量", 1, 4), field_range("空槽透明度", 0, 1),
              field_range("Q弹峰值", 1, 1.4), field_range("Q弹时间", 0.01, 0.5), field_range("收回时间", 0.01, 0.5),
              field_range("基础摇晃角度", 0, 30), field_range("连续触发角度增量", 0, 15),
              field_range("最大摇晃角度", 0, 45), field_range("连续触发统计窗口", 0.05, 2),
              field_range("单次摆动时间", 0.01, 0.3), field_range("摇晃次数", 1, 10), field_range("触发震动强度", 0, 1),
              field_range("长按触点上方避让高度", 0, 160))

namespace {
constexpr Id 不震动的触发 = "周期恢复"; // happens so often that the phone would vibrate all the time
constexpr double 最高底线 = 40;
}

void 被动技能小板::ready() {
	技能提示板::ready();
	if (图标节点) _默认图标 = 图标节点->picture();
	became_hidden.connect(*this, &被动技能小板::重置触发动画);
	defer([this] { 绑定技能释放器(查找释放器()); });
}

// --- The skill on display

SkillCaster* 被动技能小板::查找释放器() const {
	if (技能释放器) return 技能释放器.get();
	Node* 角色 = 指定角色路径.empty() ? nullptr : find(指定角色路径);
	if (!角色 && !默认角色名.empty()) 角色 = tree()->first_in_group(默认角色名);
	// The same id serves twice: first as a group, then as the name of a node below the root.
	if (!角色 && !默认角色名.empty()) 角色 = tree()->root().first(默认角色名);
	return 角色 ? 角色->first<SkillCaster>(Order::DepthFirst, true) : nullptr;
}

void 被动技能小板::绑定角色(Node* 角色) {
	绑定技能释放器(角色 ? 角色->first<SkillCaster>(Order::DepthFirst, true) : nullptr);
}

void 被动技能小板::绑定技能释放器(SkillCaster* 释放器, int 新索引) {
	// The old connections end first, even if the same caster is bound again, so that signals
	// aren't connected twice.
	if (auto 原先 = 技能释放器.get()) {
		原先->技能槽变化.disconnect(*this, &被动技能小板::刷新显示);
		原先->技能等级变化.disconnect(*this, &被动技能小板::刷新显示);
		原先->被动技能视觉触发.disconnect(*this, &被动技能小板::on视觉触发);
	}
	重置触发动画();
	技能释放器 = 释放器;
	if (新索引 >= 0) 被动显示索引 = 新索引;
	if (释放器) {
		释放器->技能槽变化.connect(*this, &被动技能小板::刷新显示);
		释放器->技能等级变化.connect(*this, &被动技能小板::刷新显示);
		释放器->被动技能视觉触发.connect(*this, &被动技能小板::on视觉触发);
	}
	刷新显示();
}

void 被动技能小板::设置被动显示索引(int 新索引) {
	被动显示索引 = 新索引;
	刷新显示();
}

int 被动技能小板::显示索引() const {
	if (被动显示索引 >= 0 || !parent()) return std::max(被动显示索引, 0);
	// Siblings of other types don't count: a board that stands after a board, a label and another
	// board gets index 2.
	auto 之前 = parent()->children().first(std::size_t(index()));
	return int(std::ranges::count_if(之前, [](Node* 兄弟) { return dynamic_cast<被动技能小板*>(兄弟); }));
}

// The hero's passive skills in the order of display, without duplicates.
std::vector<const SkillInstance*> 被动技能小板::有序被动() const {
	std::vector<const SkillInstance*> 全部, 有序;
	if (auto 释放器 = 技能释放器.alive())
		for (auto& 实例 : 释放器->skill_instances())
			if (实例->data->是否被动类()) 全部.push_back(实例.get());
	auto 加入 = [&](const SkillInstance* 实例) {
		auto 标识 = [](const SkillInstance* 哪个) { return 哪个->data->获取skill_id(); };
		if (std::ranges::find(有序, 标识(实例), 标识) == 有序.end()) 有序.push_back(实例);
	};
	auto 目录 = singleton<SkillDic>(*this);
	// A preset may name a skill by id or by 技能名称. One that the hero lacks leaves no gap: with
	// presets C, X, A and learnt skills A, B, C, the order is C, A, B.
	for (Id 预设 : 预设被动技能顺序) {
		Res<SkillData> 技能 = 目录 ? 目录->获取技能(预设) : nullptr;
		auto 找到 = std::ranges::find_if(全部, [&](const SkillInstance* 实例) {
			return 实例->data->获取skill_id() == 预设 || 实例->data->技能名称 == 预设.text() ||
			       (技能 && 实例->data == 技能);
		});
		if (找到 != 全部.end()) 加入(*找到);
	}
	if (显示非预设被动技能) std::ranges::for_each(全部, 加入);
	return 有序;
}

// --- Display

void 被动技能小板::刷新显示() {
	const int 索引 = 显示索引();
	const bool 启用 = 索引 < 默认启用数量;
	auto 有序 = 有序被动();
	// An enabled board without a skill stays visible as a faded empty slot; only a disabled one
	// can be hidden.
	换上(启用 && 索引 < int(有序.size()) ? 有序[std::size_t(索引)] : nullptr);
	set_visible(启用 || !禁用时隐藏);
}

void 被动技能小板::换上(const SkillInstance* 实例) {
	const Res<SkillData> 技能 = 实例 ? 实例->data : nullptr;
	// A new level of the same skill leaves a running shake and its count alone; another skill, or
	// none, resets both.
	if (!技能 || !_技能 || 技能->获取skill_id() != _技能->获取skill_id()) 重置触发动画();
	_技能 = 技能;
	_技能等级 = 实例 ? 实例->技能等级 : 1;
	if (!技能) 隐藏技能提示();
	显示图标(!技能 ? nullptr : !技能->图标 && !无图标时隐藏图标 ? _默认图标 : 技能->图标);
	if (auto 底 = dynamic_cast<CanvasNode*>(first(Id("底")))) 底->set_visible(bool(技能));
	if (按钮) 按钮->set_disabled(!技能);
	tint = Color().with_alpha(技能 ? 1 : float(空槽透明度));
}

// --- Animation when the skill acts

void 被动技能小板::on视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键) {
	if (_技能 && 技能.获取skill_id() == _技能->获取skill_id()) 播放触发动画(触发类型);
}

void 被动技能小板::播放触发动画(Id 触发类型) {
	if (!_技能 || !visible_in_tree()) return;
	if (auto game = singleton<Game>(*this); game && 触发震动强度 > 0 && 触发类型 != 不震动的触发)
		game->触发手机震动(触发震动强度);
	const auto 现在 = tree()->clock().milliseconds(), 窗口 = std::int64_t(连续触发统计窗口 * 1000);
	// The window runs from the previous trigger, not from the first of the series. With the
	// defaults, triggers at 0, 500 and 1000 ms count 1, 2 and 3 and shake by 4, 6 and 8 degrees;
	// from the fifth on, the angle stays at 12.
	_连续触发次数 = _最后触发毫秒 && 现在 - *_最后触发毫秒 <= 窗口 ? _连续触发次数 + 1 : 1;
	_最后触发毫秒 = 现在;
	_触发补间 = 动效::触发(*this,
	                       {.缩放 = Q弹峰值,
	                        .缩放时间 = Q弹时间,
	                        .角度 = std::min(基础摇晃角度 + (_连续触发次数 - 1) * 连续触发角度增量, 最大摇晃角度),
	                        .次数 = 摇晃次数,
	                        .单次摆动时间 = 单次摆动时间,
	                        .收回时间 = 收回时间},
	                       {.scaled = false});
}

void 被动技能小板::重置触发动画() {
	动效::停止触发(*this, _触发补间);
	_最后触发毫秒.reset();
	_连续触发次数 = 0;
}

// --- The pointer. After a short tap the tooltip stays until the next press

void 被动技能小板::input(InputEvent& event) {
	if (event.kind != InputEvent::Kind::Press || !event.touch) return;
	// Must happen before 按下 handles the same press: there the flag keeps a tap on the board from
	// reopening the tooltip that it has just closed.
	_刚收起提示 = 提示显示中();
	隐藏技能提示();
}

void 被动技能小板::按下(const InputEvent& event) {
	开始长按(event);
	if (!std::exchange(_刚收起提示, false)) 显示技能提示();
}

void 被动技能小板::松开(const InputEvent&, 按压 之前) {
	if (之前 == 按压::预览) 隐藏技能提示();
}

std::string 被动技能小板::提示富文本() const { return _技能 ? 描述富文本(_技能, _技能等级) : ""; }

// Places the tooltip above the finger, so that the finger doesn't cover it.
void 被动技能小板::安放提示(提示窗& 提示) {
	const Rect 矩形 = screen_rect();
	const double 触点 = 当前按压() == 按压::无 ? 矩形.center().y : 按压位置().y;
	// A touch at y = 300 puts the tooltip's lower limit at 244. A touch at 80 would give 24, so
	// 最高底线 holds it at 40.
	提示.显示在上方(矩形.center().x, std::max(触点 - 长按触点上方避让高度, 最高底线));
}
