#include "code/前台/end_typewriter_label.h"
#include "code/audio/sound_manager.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(EndTypewriterLabel)

EndTypewriterLabel::EndTypewriterLabel() {
	set_pause_mode(PauseMode::AlwaysRuns);
	自动开始 = 自动检测文本变化 = false;
}

Label* EndTypewriterLabel::停下(std::string 文本) {
	_播放令牌.move_on();
	_逐字.stop();
	停止跳动并恢复原文();
	启用跳动 = false;
	auto 标签 = 目标();
	if (!标签) return nullptr;
	标签->set_markup(false);
	设置文本(std::move(文本));
	标签->visible_characters = -1;
	return 标签;
}

void EndTypewriterLabel::取消播放并清空() { 停下({}); }

void EndTypewriterLabel::显示全文() {
	if (auto 标签 = 目标()) 停下(标签->text());
}

Routine EndTypewriterLabel::播放打字机(std::string 目标文本, double 每字时间, bool 完成后启用跳动,
                                       double 跳动等待时间) {
	auto 标签 = 停下(std::move(目标文本));
	if (!标签) return {};
	标签->visible_characters = 0;
	return start(打字(每字时间, 完成后启用跳动, 跳动等待时间), _播放令牌);
}

Routine EndTypewriterLabel::播放倒序收尾(double 每字时间) {
	停止跳动但保留当前文本();
	auto 标签 = 目标();
	if (!标签 || !停下(标签->text())) return {};
	return start(收尾(每字时间), _播放令牌);
}

// `打字` and `收尾` begin in the next frame, so that the caller can wait for their signals.
Task<> EndTypewriterLabel::打字(double 每字时间, bool 跳动, double 跳动等待时间) {
	if (!co_await next_frame()) co_return;
	int 总字数 = 目标() ? 目标()->character_count() : 0;
	显示字数(std::min(1, 总字数), true);
	_逐字 = tween(*this, real_time).run(0.0, 总字数, 总字数 * std::max(每字时间, 0.0), [this, 总字数](double 已过) {
		显示字数(std::min(int(已过) + 1, 总字数), true);
	});
	if (!co_await wait_for(_逐字)) co_return;
	显示字数(-1, false);
	打字完成();
	if (!跳动 || !co_await wait_seconds(std::max(跳动等待时间, 0.0), real_time)) co_return;
	启用跳动 = true;
	开始跳动();
}

Task<> EndTypewriterLabel::收尾(double 每字时间) {
	if (!co_await next_frame()) co_return;
	int 总字数 = 目标() ? 目标()->character_count() : 0;
	_逐字 = tween(*this, real_time).run(0.0, 总字数, 总字数 * std::max(每字时间, 0.0), [this, 总字数](double 已过) {
		显示字数(std::max(总字数 - 1 - int(已过), 0), false);
	});
	if (!co_await wait_for(_逐字)) co_return;
	设置文本({});
	显示字数(-1, false);
	收尾完成();
}

void EndTypewriterLabel::显示字数(int 字数, bool 出声) {
	auto 标签 = 目标();
	if (!标签 || 标签->visible_characters == 字数) return;
	标签->visible_characters = 字数;
	if (出声) 播放音效(*this, "SFX_UI_TYPEWRITER", -10, 0, 35);
}
