/*
 * Keeps a label's text wrapped in a seqjump tag whose parameters describe the wave, and takes the
 * tag off again on stopping. _已应用文本 holds exactly what was last written and is cleared on
 * stopping; the other steps use it to tell whether a wave runs and whether other code has changed
 * the label. 重新开始波浪 sets a new start time before it writes the tag, whereas 写入包装 alone renews the
 * tag and lets the wave run on.
 */
#include "objects/组件/通用/文本跳动节点.h"
#include "engine/system/clock.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/顺序跳字效果.h"

DEFINE_FIELDS(文本跳动节点, field_range("跳动幅度", 0, 64), field_range("单字跳动时间", 0.01, 5),
              field_range("每字间隔时间", 0.01, 5), field_range("全部跳完停留", 0, 5),
              field_range("文本检测间隔", 0.02, 2))

namespace {
constexpr std::string_view 标签头 = "[seqjump", 标签尾 = "[/seqjump]";

// Returns the text without the surrounding tag, if it has one.
std::string 去掉包装(const std::string& 文本) {
	auto 头尾 = 文本.find(']');
	// The last test makes sure that the first ] closes the opening tag and isn't the end of the
	// closing one: [seqjump[/seqjump] comes back unchanged.
	if (!文本.starts_with(标签头) || !文本.ends_with(标签尾) || 头尾 + 标签尾.size() >= 文本.size()) return 文本;
	return 文本.substr(头尾 + 1, 文本.size() - 标签尾.size() - 头尾 - 1);
}
}

Label* 文本跳动节点::目标() const { return 目标文本.empty() ? dynamic_cast<Label*>(parent()) : 目标文本.get(); }

void 文本跳动节点::enter() {
	if (!自动开始 || !启用跳动) return;
	defer([this] { 开始跳动(); });
}

void 文本跳动节点::开始跳动() {
	auto 标签 = 目标();
	if (!标签 || !启用跳动 || !in_tree()) return;
	_原始文本 = 去掉包装(标签->text());
	重新开始波浪();
	跳动开始(*标签);
}

void 文本跳动节点::停止跳动并恢复原文() { 取下包装(_原始文本, _原始标记); }

void 文本跳动节点::停止跳动但保留当前文本() {
	// The text inside the tag was written as markup, so the label must go on reading it as markup.
	if (auto 标签 = 目标()) 取下包装(去掉包装(标签->text()), true);
}

void 文本跳动节点::取下包装(std::string 文本, bool 标记) {
	auto 标签 = 目标();
	// Without a written tag there is nothing to undo, so a second stop neither touches the label
	// nor sends 跳动停止 again.
	if (!标签 || _已应用文本.empty()) return;
	_已应用文本.clear();
	_原始文本 = std::move(文本);
	标签->set_text(_原始文本);
	标签->set_markup(标记);
	跳动停止(*标签);
}

void 文本跳动节点::设置文本(std::string 文本) {
	auto 标签 = 目标();
	_原始文本 = std::move(文本);
	if (启用跳动 && in_tree())
		重新开始波浪();
	else if (标签)
		标签->set_text(_原始文本);
}

void 文本跳动节点::设置目标文本(Label& 新目标, bool 立即重启) {
	// The tag has to come off the old label while 目标 still returns that one.
	停止跳动并恢复原文();
	目标文本 = 新目标;
	if (立即重启) 开始跳动();
}

void 文本跳动节点::应用设置() {
	if (auto 标签 = 目标(); 标签 && 启用跳动 && !_已应用文本.empty()) 写入包装(*标签);
}

void 文本跳动节点::重新开始波浪() {
	auto 标签 = 目标();
	if (!标签) return;
	_开始时刻 = double(tree()->clock().milliseconds()) / 1000;
	写入包装(*标签);
	文本重新开始(*标签, _原始文本);
}

void 文本跳动节点::写入包装(Label& 标签) {
	// Only the first write sees the label's own setting; a later one would read the true that is
	// set below.
	if (_已应用文本.empty()) _原始标记 = 标签.markup();
	auto 效果 = 标签.effects();
	if (auto& 跳字 = 效果["seqjump"]; !跳字) {
		跳字 = make_resource<顺序跳字效果>();
		标签.set_effects(效果);
	}
	std::string 内容 = 保留原文本BBCode ? _原始文本 : as_markup(_原始文本);
	int 字数 = std::max(int(MarkedText::read(内容, {效果, {}}).characters.size()), 1);
	// A direction of almost no length can't be normalized, so it is replaced by straight up.
	const Vec2 方向 = 跳动方向.dot(跳动方向) > 0.0001 ? 跳动方向.normalized() : Vec2{0, -1};
	const std::string 参数 =
	    formatted(" count=%d amp=%.3f dur=%.3f interval=%.3f pause=%.3f start=%.6f dir_x=%.3f dir_y=%.3f]", 字数,
	              跳动幅度, 单字跳动时间, 每字间隔时间, 全部跳完停留, _开始时刻, 方向.x, 方向.y);
	_已应用文本.assign(标签头).append(参数).append(内容).append(标签尾);
	标签.set_markup(true);
	标签.set_text(_已应用文本);
}

void 文本跳动节点::frame(double delta) {
	if (自动检测文本变化 && 启用跳动) 检测文本变化(delta);
}

void 文本跳动节点::检测文本变化(double delta) {
	// A negative delta fills the timer in one step, so that a call without an argument checks
	// immediately.
	_检测计时 += delta < 0 ? 文本检测间隔 : delta;
	if (_检测计时 < 文本检测间隔) return;
	_检测计时 = 0;
	auto 标签 = 目标();
	if (!标签 || _已应用文本.empty() || 标签->text() == _已应用文本) return;
	auto 新文本 = 去掉包装(标签->text());
	// If other code writes the same base text again, the tag is put back without restarting the
	// wave.
	bool 重新开始 = 文本变化后重新开始 && 新文本 != _原始文本;
	_原始文本 = std::move(新文本);
	重新开始 ? 重新开始波浪() : 写入包装(*标签);
}

// Called when a field is set by its name. Changes of the target, and of whether the letters jump, take effect when the
// deferred calls run. All other changes take effect immediately.
void 文本跳动节点::field_changed(Id field) {
	if (!in_tree()) return;
	if (field != "启用跳动" && field != "自动开始" && field != "目标文本") return 应用设置();
	// Several fields set before the deferred calls run share one restart.
	if (std::exchange(_重启已排队, true)) return;
	defer([this] {
		_重启已排队 = false;
		if (!启用跳动)
			停止跳动并恢复原文();
		else if (自动开始)
			开始跳动();
	});
}
