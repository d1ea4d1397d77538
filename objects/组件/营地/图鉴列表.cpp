#include "objects/组件/营地/图鉴列表.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/营地/图鉴单格子.h"
#include "objects/组件/营地/图鉴画框.h"
#include "objects/组件/营地/图鉴进度.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/返回节点.h"

DEFINE_FIELDS(图鉴列表)

namespace {
constexpr double 移动时长 = 0.2;
}

void 图鉴列表::ready() {
	_列表原位 = 列表面板->place();
	返回按钮->返回请求.connect(*this, &图鉴列表::关闭);
	列表动画->finished.connect(*this, [this](Id 动画名) {
		if (下层 && 动画名 == "打开") 下层->set_visible(false);
	});
	// Keeps the pressed entry in sight while the list becomes smaller.
	列表内容->resized.connect(*this, [this] {
		if (_选中) 列表内容->show(*_选中);
	});
}

// --- The list

void 图鉴列表::打开(图鉴分类 分类, const std::string& 标题, const std::string& 说明) {
	_已打开 = true;
	_分类 = 分类;
	列表标题->set_text(标题);
	列表说明->set_text(说明);
	选中(nullptr);
	动效::开合(*详情面板, 详情动画.get(), "关闭", false, true);
	_移动.stop();
	列表面板->set_place(_列表原位);
	动效::开合(*列表面板, 列表动画.get(), "打开", true);
	刷新();
	列表内容->set_offset(0);
}

void 图鉴列表::关闭() {
	if (!std::exchange(_已打开, false)) return;
	if (下层) 下层->set_visible(true);
	if (_选中) 动效::开合(*详情面板, 详情动画.get(), "关闭", false);
	选中(nullptr);
	动效::开合(*列表面板, 列表动画.get(), "关闭", false);
}

void 图鉴列表::刷新() {
	auto 图鉴 = singleton<CodexSystem>(*this);
	if (!图鉴 || !列表面板->visible()) return;
	进度->显示(图鉴->获取分类发现计数(_分类));
	auto 条目列表 = 图鉴->获取分类条目(_分类);
	while (_格子.size() < 条目列表.size()) 添加格子();
	for (std::size_t i = 0; i < _格子.size(); i++) {
		_格子[i]->set_visible(i < 条目列表.size());
		if (i < 条目列表.size()) _格子[i]->设置图鉴条目(条目列表[i]);
	}
	if (_选中) 显示详情();
}

void 图鉴列表::添加格子() {
	auto& 格子 = 列表网格->add(图鉴单格子场景->make<图鉴单格子>());
	格子.pressed.connect(*this, [this, &格子] {
		if (!_已打开) return; // the list is still visible while it closes
		选中(&格子);
		显示详情();
	});
	_格子.push_back(格子);
}

// --- The entry that is open

void 图鉴列表::选中(图鉴单格子* 格子) {
	if (_选中) _选中->设置选中(false);
	_选中 = 格子;
	if (格子) 格子->设置选中(true);
}

void 图鉴列表::显示详情() {
	auto 条目 = singleton<CodexSystem>(*this)->获取条目(_选中->获取图鉴稳定标识());
	详情图像->显示(*条目);
	详情名称->set_text(条目->可见名称());
	详情文本->set_text(std::string(trimmed(条目->可见文本())));
	if (!详情面板->visible()) 动效::开合(*详情面板, 详情动画.get(), "打开", true);
	让出位置(详情面板->size().y + 间距);
}

void 图鉴列表::让出位置(double 高度) {
	Rect 余下 = _列表原位;
	余下.position.y += 高度;
	余下.size.y -= 高度;
	_移动 = tween(*列表面板).to("place", 余下, 移动时长).ease(Ease::CubicOut);
}
