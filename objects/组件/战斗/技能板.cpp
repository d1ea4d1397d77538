#include "objects/组件/战斗/技能板.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/技能消耗.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/核心/数值文本.h"
#include "engine/system/text.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/冷却帘.h"
#include "objects/组件/通用/提示窗.h"

DEFINE_FIELDS(技能板, field_range("开关过渡时长", 0.05, 2), field_range("提示与技能板间距", 0, 80))

namespace {
constexpr Color 阵亡色调{0.55F, 0.55F, 0.55F, 0.5F}, 冷却色调{0.75F, 0.75F, 0.75F, 1};
constexpr Color 空槽文字色调{0.6F, 0.6F, 0.75F, 1}, 放不出图标色调{0.45F, 0.45F, 0.6F, 1};
constexpr double 最短过渡 = 0.05;
// 闪亮程度: colour of the flash, from the board's new tint (0) to white (1).
constexpr double 闪亮时长比例 = 0.4, 闪亮程度 = 0.4;
constexpr Id 外观[] = {"主题/技能板_空", "主题/技能板", "主题/技能板_冷却", "主题/技能板_开启", "主题/技能板_冷却"};

// For evolved skills only the branch's name: 回震 for 裂地斩·回震.
std::string 短名(const std::string& 名称) {
	constexpr std::string_view 分隔 = "·";
	auto 开头 = 名称.find(分隔);
	if (开头 == 名称.npos) return 名称;
	std::string_view 其余 = std::string_view(名称).substr(开头 + 分隔.size());
	auto 第二段 = trimmed(其余.substr(0, 其余.find(分隔)));
	return 第二段.empty() ? 名称 : std::string(第二段);
}

// Tenths of a second, rounded up.
int 十分秒(double 秒) {
	constexpr double 误差 = 1e-6;
	return std::max(int(std::ceil(秒 * 10 - 误差)), 1);
}

std::string 填入(std::string 格式, int 十分秒) {
	constexpr std::string_view 数字 = "%.1f";
	if (auto 位置 = 格式.find(数字); 位置 != 格式.npos)
		格式.replace(位置, 数字.size(), std::to_string(十分秒 / 10) + "." + std::to_string(十分秒 % 10));
	return 格式;
}
}

void 技能板::ready() {
	技能提示板::ready();
	if (!名称文本) 名称文本 = first<Label>();
	_帘 = first<冷却帘>();
	_底 = dynamic_cast<CanvasNode*>(first(Id("底")));
	if (按钮) {
		按钮->store().set(按钮静音, true);
		按钮->pressed.connect(*this, &技能板::点按);
		按钮->went_down.connect(*this, &技能板::下沉, true);
		按钮->went_up.connect(*this, &技能板::下沉, false);
	}
	换上({});
	刷新显示();
}

// --- The skill on display

// Calls `做` for each signal of the caster after which the board has to check its slot.
template <class 操作> static void 每个信号(SkillCaster& 释放器, 操作 做) {
	做(释放器.技能槽变化);
	做(释放器.技能冷却变化);
	做(释放器.技能等级变化);
	做(释放器.开关技能状态变化);
	做(释放器.skill_cast);
	做(释放器.skill_failed);
}

void 技能板::绑定技能释放器(SkillCaster* 释放器, int 槽) {
	if (auto 原先 = _释放器.get()) 每个信号(*原先, [this](auto& 信号) { 信号.disconnect(*this, &技能板::刷新显示); });
	if (释放器) 每个信号(*释放器, [this](auto& 信号) { 信号.connect(*this, &技能板::刷新显示); });
	_释放器 = 释放器;
	_槽 = 槽;
	重置开关过渡状态();
	刷新显示();
}

void 技能板::设置技能槽索引(int 槽) {
	_槽 = 槽;
	刷新显示();
}

SkillCaster* 技能板::技能释放器() const { return _释放器.alive(); }

const SkillInstance* 技能板::当前实例() const {
	auto 释放器 = 技能释放器();
	return 释放器 ? 释放器->获取技能实例(_槽) : nullptr;
}

void 技能板::设置角色阵亡状态(bool 是否阵亡) {
	if (std::exchange(_角色阵亡, 是否阵亡) == 是否阵亡) return;
	重置开关过渡状态();
	if (是否阵亡) {
		取消长按();
		_屏蔽下一次按钮释放 = false;
		隐藏技能提示();
	}
	刷新显示();
}

// --- Display

// The caster sends no signal when the hero's energy changes or a skill's movement ends, so this is checked in each
// frame.
void 技能板::frame(double) {
	if (_面貌.现状 != 状态::就绪 && _面貌.现状 != 状态::放不出) return;
	if (auto 实例 = 当前实例(); 实例 && 现状(*实例) != _面貌.现状) 刷新显示();
}

技能板::状态 技能板::现状(const SkillInstance& 实例) const {
	if (_释放器->是否开关技能开启中(实例.data->获取skill_id())) return 状态::开启;
	if (实例.cooldown_left > 0) return 状态::冷却;
	return _释放器->是否处于武器技能动作中() || !_释放器->询问消耗(实例) ? 状态::放不出 : 状态::就绪;
}

void 技能板::刷新显示() {
	面貌 新的{.阵亡 = _角色阵亡};
	double 剩余 = 0, 总时长 = 0;
	if (auto 实例 = 当前实例()) {
		剩余 = std::max(实例->cooldown_left, 0.0);
		总时长 = 实例->data->获取冷却时间(实例->技能等级);
		新的.技能 = 实例->data;
		新的.现状 = 现状(*实例);
		if (新的.现状 == 状态::冷却) 新的.剩余十分秒 = 十分秒(剩余);
		if (_帘) _帘->剩余比例 = 剩余 > 0 ? 剩余 / std::max(实例->本次冷却总时长, 剩余) : 0;
	} else
		隐藏技能提示();
	if (按钮) 按钮->set_disabled(_角色阵亡 || (新的.现状 == 状态::冷却 && 冷却中禁用按钮 && 总时长 > 0));
	if (新的 != _面貌) 换上(std::move(新的));
	更新色调();
}

void 技能板::换上(面貌 新的) {
	// Ignore a hasty second tap: it would cast a different skill, or stop the skill that the first tap has started.
	const bool 另有所指 = 新的.技能 != _面貌.技能 || (新的.现状 == 状态::开启) != (_面貌.现状 == 状态::开启);
	if (另有所指) meaning_changed();
	_面貌 = std::move(新的);
	set_look(theme_entry(*this, 外观[int(_面貌.现状)]).as<FrameLook>());
	if (_底) _底->set_visible(bool(_面貌.技能));
	if (_帘) _帘->set_visible(_面貌.现状 == 状态::冷却 && !_面貌.阵亡);
	显示图标(_面貌.技能 ? _面貌.技能->图标 : nullptr);
	for (CanvasNode* 标志 : {_底.get(), static_cast<CanvasNode*>(图标节点.get())})
		if (标志) 标志->tint = _面貌.现状 == 状态::放不出 ? 放不出图标色调 : Color();
	if (!名称文本) return;
	名称文本->set_text(标签文本());
	名称文本->self_tint = _面貌.技能 ? Color() : 空槽文字色调;
}

std::string 技能板::标签文本() const {
	auto& [技能, 现状, 阵亡, 剩余] = _面貌;
	if (!技能) return 空槽文本;
	std::string 名称 = 短名(技能->获取显示名称());
	if (阵亡) return 名称 + "\n阵亡";
	if (现状 == 状态::开启) return 名称 + "\n" + 开启提示文本;
	if (现状 == 状态::冷却) return 名称 + "\n" + 填入(冷却文本格式, 剩余);
	return 名称;
}

// --- Colours. They change without a transition, except when a skill is switched on or off

void 技能板::重置开关过渡状态() {
	_开关过渡补间.stop();
	_开关显示状态.reset();
}

Color 技能板::目标色调() const {
	if (_面貌.阵亡) return 阵亡色调;
	if (_面貌.现状 == 状态::开启) return 开启高亮颜色;
	return _面貌.现状 == 状态::冷却 ? 冷却色调 : Color();
}

void 技能板::更新色调() {
	const Color 目标 = 目标色调();
	const bool 开启 = _面貌.现状 == 状态::开启;
	if (_面貌.阵亡 || !_面貌.技能) {
		重置开关过渡状态();
		tint = 目标;
	} else if (_开关显示状态 == 开启) {
		if (!_开关过渡补间.running()) tint = 目标;
	} else if (!std::exchange(_开关显示状态, 开启) || !in_tree()) {
		_开关过渡补间.stop();
		tint = 目标;
	} else
		过渡到(目标, 开启);
}

void 技能板::过渡到(Color 目标, bool 先闪亮) {
	_开关过渡补间.stop();
	_开关过渡补间 = tween(*this, {.scaled = false});
	if (!先闪亮) {
		_开关过渡补间.to("tint", 目标, 开关过渡时长);
		return;
	}
	const double 闪亮时长 = 开关过渡时长 * 闪亮时长比例;
	_开关过渡补间.to("tint", lerp(目标, Color().with_alpha(目标.a), 闪亮程度), std::max(闪亮时长, 最短过渡))
	    .then()
	    .to("tint", 目标, std::max(开关过渡时长 - 闪亮时长, 最短过渡));
}

// --- The pointer. A long press only shows the tooltip and casts nothing

void 技能板::下沉(bool 按住) {
	constexpr double 深度 = 2, 回升时间 = 0.1;
	tween(*this, {.scaled = false}).to("shift.y", 按住 ? 深度 : 0, 按住 ? 0 : 回升时间);
}

void 技能板::点按() {
	if (_角色阵亡 || std::exchange(_屏蔽下一次按钮释放, false)) return;
	if (当前实例()) 请求释放技能(_槽);
}

void 技能板::按下(const InputEvent& event) {
	_屏蔽下一次按钮释放 = false;
	if (_角色阵亡) return;
	开始长按(event);
	if (!event.touch) 显示技能提示();
}

void 技能板::松开(const InputEvent& event, 按压 之前) {
	_屏蔽下一次按钮释放 = 之前 == 按压::预览;
	if (!event.touch || 之前 == 按压::预览) 隐藏技能提示();
}

std::string 技能板::提示富文本() const {
	auto 实例 = 当前实例();
	if (!实例 || _角色阵亡) return {};
	auto 文本 = 提示窗::着色(实例->data->获取显示名称(), 提示文字颜色);
	if (auto 描述 = 描述富文本(实例->data, 实例->技能等级); !描述.empty()) 文本 += "\n" + 描述;
	auto 花费 = _释放器->询问消耗(*实例);
	if (花费.需要精力 > 0 || 花费.需要生命 <= 0)
		文本 += "\n" + 提示窗::着色("精力消耗：" + 数值文本(花费.需要精力), 提示精力消耗颜色);
	if (花费.需要生命 > 0) 文本 += "\n" + 提示窗::着色("生命消耗：" + 数值文本(花费.需要生命), 提示精力消耗颜色);
	if (_面貌.现状 == 状态::开启) 文本 += "\n" + 提示窗::着色("使用中：" + 开启提示文本, 开启高亮颜色);
	return 文本;
}

void 技能板::安放提示(提示窗& 提示) { 提示.显示在旁(screen_rect(), 提示与技能板间距, 提示窗口偏移); }
