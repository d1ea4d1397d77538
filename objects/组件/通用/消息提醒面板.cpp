#include "objects/组件/通用/消息提醒面板.h"
#include "code/核心/玩家提醒.h"
#include "engine/time/animation_player.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(消息提醒面板)

namespace {
constexpr double 最大文字宽度 = 280; // longer messages are wrapped
}

消息提醒面板::消息提醒面板() { set_pause_mode(PauseMode::AlwaysRuns); }

void 消息提醒面板::ready() {
	set_visible(false);
	join_group(分组);
	动画->finished.connect(*this, &消息提醒面板::动画结束);
	显示时钟->timeout.connect(*this, &消息提醒面板::淡出);
	if (auto 提醒 = singleton<玩家提醒>(*this)) 提醒->消息提醒.connect(*this, &消息提醒面板::显示);
}

void 消息提醒面板::显示(const std::string& 消息) {
	文本->set_wrap(false);
	文本->set_text(消息);
	const double 宽度 = 折行宽度();
	文本->set_wrap(宽度 > 0);
	文本->set_size({宽度, 0});

	if (动画->playing() && 动画->current() == "淡入") return;
	显示时钟->stop();
	动画->play_posed("淡入");
}

// Returns the narrowest width at which the text needs no additional line. The lines then have similar lengths, and the
// last one isn't a single character.
double 消息提醒面板::折行宽度() const {
	constexpr double 步长 = 4;
	const TextLayout& 一行 = 文本->layout();
	if (一行.width() <= 最大文字宽度) return 0;
	auto 行数 = [&](double 宽度) { return TextLayout(一行.text(), 一行.style(), {宽度}).lines().size(); };
	const auto 最少 = 行数(最大文字宽度);
	double 宽度 = 最大文字宽度;
	while (宽度 > 步长 && 行数(宽度 - 步长) == 最少) 宽度 -= 步长;
	return 宽度;
}

void 消息提醒面板::动画结束(Id 名称) {
	if (名称 == "淡入")
		显示时钟->start(std::max(最短显示时间, 文本->character_count() * 每字时间));
	else
		set_visible(false);
}

void 消息提醒面板::淡出() {
	if (visible()) 动画->play("淡出");
}

void 消息提醒面板::立即隐藏() {
	显示时钟->stop();
	动画->stop();
	set_visible(false);
}
