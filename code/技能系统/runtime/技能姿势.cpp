#include "code/技能系统/runtime/技能姿势.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/武器/武器摆位.h"
#include "engine/time/animation_player.h"

DEFINE_FIELDS(姿势图形)
DEFINE_FIELDS(技能姿势, field_range("身体压低", 0, 1), field_range("身体倾斜", -90, 90), field_range("拉弦进度", 0, 1))

namespace {
constexpr double 收势时间 = 0.12, 重新拉弦时间 = 0.12;
constexpr double 压低下沉 = 0.6, 压低缩短 = 0.16;
// A turning body is drawn at least this wide, as a share of its width; else the flat picture would shrink to a line.
constexpr double 侧身最窄 = 0.5;
constexpr double 身后角度 = -15;
constexpr Id 拉弦动画 = "拉弦";

double 弧度(double 角度) { return 角度 * std::numbers::pi / 180; }
}

战斗者* 技能姿势::主人() const { return dynamic_cast<战斗者*>(parent()); }

武器摆位* 技能姿势::手中() const { return dynamic_cast<武器摆位*>(主人()->武器控制节点.alive()); }

void 技能姿势::ready() {
	set_pause_mode(PauseMode::AlwaysRuns); // a hero who dies while the game is paused must still lose his pose
	set_frame_enabled(false);
	if (auto 释放器 = parent()->child<SkillCaster>("SkillCaster"))
		释放器->武器技能动画结束.connect(*this, &技能姿势::收势);
}

技能姿势::全身 技能姿势::当前() const {
	double 宽 = std::cos(身体转身 * 2 * std::numbers::pi);
	宽 = std::copysign(std::max(std::abs(宽), 侧身最窄), 宽);
	全身 姿势;
	姿势[身体] = {{-身体后坐, 身体压低 * 压低下沉 - 身体腾空}, 0, 弧度(身体倾斜), {宽 - 1, -身体压低 * 压低缩短}};
	姿势[武器] = {武器位移, 弧度(武器旋转), 0, {0, 武器伸展}};
	姿势[副手] = {副手位移, 0, 0, {}};
	for (int i = 0; i < 部位数; i++) 姿势[i] = 姿势[i].加(_余势[i], _余势份额);
	return 姿势;
}

void 技能姿势::收势() {
	_余势 = 当前();
	_余势份额 = 1;
	身体压低 = 身体倾斜 = 身体后坐 = 身体腾空 = 身体转身 = 武器旋转 = 武器伸展 = 拉弦进度 = _放弦 = 0;
	武器横挡 = false;
	武器位移 = 副手位移 = {};
	set_frame_enabled(true);
}

void 技能姿势::frame(double delta) {
	if (_余势份额 > 0) {
		_余势份额 = std::max(_余势份额 - delta / 收势时间, 0.0);
		熄灭刀光();
	}
	_放弦 = std::max(_放弦 - delta / 重新拉弦时间, 0.0);
	auto 姿势 = 当前();
	auto 摆出 = [&](Node* 图形, 部位 哪里) {
		auto& 这里 = 姿势[哪里];
		if (auto 可摆 = dynamic_cast<姿势图形*>(图形))
			可摆->姿势 = Transform::from(这里.位移, 这里.旋转, Vec2{1, 1} + 这里.伸缩, 这里.倾斜);
	};
	Node* 图形 = 主人()->图形节点.get();
	摆出(图形, 身体);
	摆出(图形 ? 图形->child("副手位节点") : nullptr, 副手);
	if (auto 组件 = 手中()) {
		摆出(组件->parent()->child("graphics"), 武器);
		放到身后(*组件->parent(), !武器横挡 && 武器旋转 < 身后角度);
	}
	拉弦();
	if (刀光) 刀光->set_scale({朝向符号(*主人()), 1});
	if (_余势份额 == 0 && 姿势 == 全身()) set_frame_enabled(false);
}

void 技能姿势::熄灭刀光() {
	if (!刀光) return;
	刀光->tint.a = _余势份额 > 0 ? _余势份额 : 1;
	if (_余势份额 > 0) return;
	for (Node* 光 : 刀光->children()) static_cast<CanvasNode*>(光)->set_visible(false);
}

// Draws the weapon behind the body while the weapon is swung far back. Otherwise it would hide the hero's face.
void 技能姿势::放到身后(Node& 武器, bool 在身后) {
	if (在身后 != std::exchange(_在身后, 在身后) && 武器.parent() == 主人()->图形节点.get())
		武器.move_to(在身后 ? 0 : -1);
}

// Shows how far the bow is drawn: holds the weapon's clip at the moment that `拉弦进度` gives.
void 技能姿势::拉弦() {
	if (拉弦进度 == 0 && !_已拉弦) return;
	_已拉弦 = 拉弦进度 > 0;
	auto 组件 = 手中();
	auto 播放器 = 组件 ? 组件->动画播放器.alive() : nullptr;
	if (!播放器) return;
	if (!_已拉弦) return 组件->停止攻击并重置();
	if (!播放器->play(拉弦动画)) return;
	播放器->pause();
	播放器->seek(拉弦进度 * (1 - _放弦) * 播放器->length());
}
