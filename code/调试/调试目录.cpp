#include "code/调试/调试分类.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_box.h"

namespace {
constexpr double 渐暗高度 = 16; // height of the shadow at the upper end of the list

// Lists the other categories of the page. A tap on an entry shows only that category.
class 调试目录 : public 调试分类 {
	struct 目录项 {
		Ref<调试分类> 分类;
		Ref<Button> 跳转按钮;
	};
	std::vector<目录项> _目录;

	void ready() override {
		调试分类::ready();
		auto& 两列 = 加两列();
		加按钮(两列, "展开全部", [this] { 展开(); });
		for (Node* 节点 : parent()->children()) {
			auto 分类 = dynamic_cast<调试分类*>(节点);
			if (!分类 || 分类 == this) continue;
			auto& 按钮 = 加按钮(两列, 分类->标题, [this, 分类] { 跳到(*分类); });
			_目录.push_back({*分类, 按钮});
		}
		展开();
	}

	// Shows only this category; null: shows all.
	void 展开(const 调试分类* 这个 = nullptr) {
		for (auto& 一项 : _目录) {
			const bool 可见 = !这个 || 一项.分类.get() == 这个;
			一项.分类->set_visible(可见);
			一项.跳转按钮->set_text((可见 ? "▼ " : "▶ ") + 一项.分类->标题);
			一项.跳转按钮->set_look(外观<ButtonLook>(可见 ? "按钮_展开" : "按钮"));
		}
	}

	void 跳到(const 调试分类& 分类) {
		展开(&分类);
		if (auto 列表 = ancestor<ScrollBox>()) 列表->set_offset(分类.position().y - 渐暗高度);
	}

	FIELDS(调试目录, 调试分类)
};

DEFINE_FIELDS(调试目录)
}
