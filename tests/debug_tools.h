#pragma once
#include "code/调试/战斗调试面板.h"
#include "tests/panels.h"

// For tests that press the debug panel's buttons and read its answers.

template <class T = Button> T& 控件(const Node& 之下, Id 名称) {
	auto 找到 = dynamic_cast<T*>(之下.first(名称));
	if (!找到) throw std::runtime_error("there is no " + 名称.str());
	return *找到;
}

inline std::vector<Button*> 各按钮(const Node& 之下) {
	std::vector<Button*> 全部;
	之下.each([&](Node& 节点) {
		if (auto 按钮 = dynamic_cast<Button*>(&节点)) 全部.push_back(按钮);
	});
	return 全部;
}

// Runs `做` and returns the debug panel's messages and the warnings that it has logged, one per line. Fails if anything
// worse than `最坏` is logged.
inline std::string 听(const std::function<void()>& 做, LogLevel 最坏 = LogLevel::Error) {
	constexpr std::string_view 开头 = "[战斗调试面板] ";
	LogCapture log;
	做();
	std::string 全部;
	for (auto& 行 : log.lines()) {
		EXPECT_LE(行.level, 最坏) << 行.text;
		const bool 面板所说 = 行.text.starts_with(开头);
		if (面板所说 || 行.level == LogLevel::Warning)
			全部 += (全部.empty() ? "" : "\n") + 行.text.substr(面板所说 ? 开头.size() : 0);
	}
	return 全部;
}
inline std::string 按(Button& 按钮, LogLevel 最坏 = LogLevel::Error) {
	return 听([&] { 按钮.press(); }, 最坏);
}

// A real battle with the debug panel's page open.
class DebugTools : public Panels {
protected:
	Ref<战斗调试面板> 面板;

	void SetUp() override {
		Panels::SetUp();
		打开页面();
	}
	void 打开页面() {
		面板 = tree.current_scene()->first<战斗调试面板>();
		面板->设置强制调试显示(true, true);
	}
	std::string 按(Id 名称) { return ::按(控件(*面板, 名称)); }
};
