#pragma once
#include "engine/tree/node.h"

class Label;

// Makes the letters of a label jump one after the other, in a wave that begins again after a rest. It runs on in a
// pause and at any game speed. Make it a child of the label, or set 目标文本:
//
//     说明: { 类: Label, text: 慢慢来，路又不会跑。, 子: { 跳动: { 类: 文本跳动节点 } } }
//
// It wraps the label's text in a tag, which it can remove at any time; the text without the tag is the base text. When
// other code sets the label's text meanwhile, the new text starts to jump a moment later.
class 文本跳动节点 : public Node {
public:
	Signal<Label&> 跳动开始, 跳动停止;
	Signal<Label&, const std::string&> 文本重新开始; // the second value is the base text

	void 开始跳动();
	void 停止跳动并恢复原文(); // the label shows the plain base text again
	void 停止跳动但保留当前文本();
	void 重启跳动() { 开始跳动(); }
	void 设置文本(std::string 文本);
	void 设置目标文本(Label& 新目标, bool 立即重启 = true);
	// Checks whether other code has changed the label's text. With `delta` it checks only every 文本检测间隔 seconds,
	// without `delta` immediately.
	void 检测文本变化(double delta = -1);
	// Call this after changing a setting below in code: a running wave adopts it without starting again.
	void 应用设置();

	Ref<Label> 目标文本; // empty: the parent
	bool 启用跳动 = true, 自动开始 = true;
	double 跳动幅度 = 5;        // design pixels
	double 单字跳动时间 = 0.18; // seconds
	double 每字间隔时间 = 0.18; // from one letter's start to the next one's
	double 全部跳完停留 = 0.12;
	Vec2 跳动方向{0, -1};
	bool 保留原文本BBCode = true; // off: brackets are shown as they are
	bool 自动检测文本变化 = true;
	double 文本检测间隔 = 0.08;
	bool 文本变化后重新开始 = true;

	void enter() override;
	void exit() override { 停止跳动并恢复原文(); }
	void frame(double delta) override;
	void field_changed(Id field) override;
	FIELDS(文本跳动节点, Node, 目标文本, 启用跳动, 自动开始, 跳动幅度, 单字跳动时间, 每字间隔时间, 全部跳完停留,
	       跳动方向, 保留原文本BBCode, 自动检测文本变化, 文本检测间隔, 文本变化后重新开始)

protected:
	Label* 目标() const;

private:
	void 重新开始波浪();
	void 写入包装(Label& 标签);
	void 取下包装(std::string 文本, bool 标记);

	std::string _原始文本, _已应用文本; // the base text; the text with the tag, as this node has last written it
	bool _原始标记 = false;             // whether the label's original text was markup
	double _开始时刻 = 0, _检测计时 = 0;
	bool _重启已排队 = false;
};
