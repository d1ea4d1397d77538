#include "objects/组件/战斗/技能提示板.h"
#include "code/技能系统/skill_dic.h"
#include "engine/system/text.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/通用/提示窗.h"

DEFINE_FIELDS(技能提示板, field_range("提示最大屏幕宽度比例", 0.25, 1), field_range("提示内边距", 1, 32),
              field_range("提示字体大小", 6, 48), field_range("移动端长按预览时长", 0.1, 1),
              field_range("移动端长按取消距离", 0, 128))

void 技能提示板::ready() {
	if (!按钮) 按钮 = first<Button>();
	if (!图标节点) 图标节点 = dynamic_cast<PictureBox*>(first(Id("图标")));
	_计时器 = make_child<Timer>(_计时器名);
	_计时器->once = true;
	_计时器->scaled = false;
	_计时器->timeout.connect(*this, [this] {
		_按压 = 按压::预览;
		显示技能提示();
	});
	for (Control* 控件 : {static_cast<Control*>(this), static_cast<Control*>(按钮.get())}) {
		if (!控件) continue;
		控件->pointed.connect(*this, &技能提示板::触碰);
		控件->mouse_entered.connect(*this, &技能提示板::显示技能提示);
		控件->mouse_left.connect(*this, &技能提示板::隐藏技能提示);
	}
}

void 技能提示板::显示图标(const Res<Picture>& 图片) {
	if (!图标节点) return;
	图标节点->set_picture(图片);
	图标节点->set_visible(bool(图片));
}

// --- The text

void 技能提示板::显示技能提示() {
	if (!启用自定义提示) return;
	auto 文本 = 提示富文本();
	if (文本.empty()) return;
	if (!_提示)
		_提示 = add(std::make_unique<提示窗>(
		    _提示名, 提示窗::样式{提示最大屏幕宽度比例, 提示内边距, 提示字体大小, 提示背景颜色, 提示描边颜色}));
	_提示->写上(std::move(文本), 提示文字颜色, true);
	安放提示(*_提示);
}

void 技能提示板::隐藏技能提示() {
	if (_提示) _提示->收起();
}

bool 技能提示板::提示显示中() const { return _提示 && _提示->显示中(); }

std::string 技能提示板::描述富文本(const Res<SkillData>& 技能, int 技能等级) const {
	auto 目录 = singleton<SkillDic>(*this);
	auto 阶段 = 目录 ? 目录->获取技能玩家描述阶段(技能, 技能等级)
	                 : 技能描述阶段{.initial_description = 技能->获取面向玩家描述(技能等级)};
	std::string 全部;
	for (auto& [文本, 颜色] : {std::pair(&阶段.initial_description, 提示基础描述颜色),
	                           std::pair(&阶段.upgrade_description, 提示升级描述颜色),
	                           std::pair(&阶段.evolution_description, 提示进阶描述颜色)})
		if (auto 描述 = trimmed(*文本); !描述.empty()) 全部 += (全部.empty() ? "" : "\n") + 提示窗::着色(描述, 颜色);
	return 全部;
}

// --- The pointer

void 技能提示板::触碰(InputEvent& event) {
	using Kind = InputEvent::Kind;
	if (event.kind == Kind::Move) {
		if (_按压 == 按压::无 || (event.position - _按压位置).length() < 移动端长按取消距离) return;
		if (_按压 == 按压::预览) 隐藏技能提示();
		取消长按();
	} else if (event.main_button() && event.kind == Kind::Press)
		按下(event);
	else if (event.main_button() && event.kind == Kind::Release) {
		const 按压 之前 = _按压;
		取消长按();
		松开(event, 之前);
	}
}

void 技能提示板::开始长按(const InputEvent& event) {
	_按压 = 按压::按下;
	_按压位置 = event.position;
	_计时器->start(移动端长按预览时长);
}

void 技能提示板::打断按压() {
	_计时器->stop();
	if (_按压 == 按压::按下) _按压 = 按压::预览;
	隐藏技能提示();
}

void 技能提示板::取消长按() {
	_按压 = 按压::无;
	_计时器->stop();
}
