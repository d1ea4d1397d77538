#include "code/吉祥物/吉祥物对话框.h"
#include "code/前台/end_typewriter_label.h"
#include "code/前台/换一句.h"
#include "engine/system/clock.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(吉祥物对话资源)
DEFINE_FIELDS(吉祥物面板对话资源)
DEFINE_FIELDS(吉祥物对话框, field_range("彩蛋连击次数", 2, 10), field_range("彩蛋连击窗口秒数", 0.5, 10),
              field_range("彩蛋冷却秒数", 5, 600), field_range("每字打字时间", 0.01, 0.3),
              field_range("弹出时长", 0.1, 1), field_range("收回时长", 0.05, 0.5))

namespace {
constexpr std::size_t 短句字数 = 15; // lines with fewer letters stay visible a little longer
constexpr double 短句停留 = 1, 跳动余量 = 0.05;
}

吉祥物对话框::吉祥物对话框() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 吉祥物对话框::ready() {
	using 类 = 对话面板类别;
	if (吉祥物点击区) 吉祥物点击区->pressed.connect(*this, &吉祥物对话框::点击);
	for (auto& [面板, 类别] : {std::pair(技能商店面板, 类::技能商店),
	                           {成长商店面板, 类::成长商店},
	                           {补给商店面板, 类::补给商店},
	                           {职业商店面板, 类::职业商店},
	                           {整备面板, 类::整备面板}})
		if (面板) 面板->became_visible.connect(*this, [this, 类别] { 首次播放(_已播放面板, 类别); });
	for (auto& [按钮, 类别] :
	     {std::pair(商店入口按钮, 类::商店主页), {整备入口按钮, 类::整备面板}, {图鉴入口按钮, 类::图鉴面板}})
		if (按钮) 按钮->pressed.connect(*this, [this, 类别] { 首次播放(_已播放入口, 类别); });
	if (auto 宿主 = dynamic_cast<CanvasNode*>(parent())) 宿主->became_hidden.connect(*this, &吉祥物对话框::收起);
}

// --- Choosing a line

void 吉祥物对话框::播放点击对话() {
	std::vector<std::string> 全部;
	for (auto& 对话 : 点击对话列表) std::ranges::copy(对话->对话文本列表, std::back_inserter(全部));
	播放(_上次点击文本 = 换一句(全部, _上次点击文本, tree()->random()));
}

void 吉祥物对话框::播放面板对话(对话面板类别 类别) {
	std::vector<std::string> 全部;
	for (auto& 对话 : 面板对话列表)
		if (对话->面板类别 == 类别) std::ranges::copy(对话->对话文本列表, std::back_inserter(全部));
	auto& 上次 = _上次面板文本[类别];
	播放(上次 = 换一句(全部, 上次, tree()->random()));
}

void 吉祥物对话框::首次播放(类别集& 已播放, 对话面板类别 类别) {
	if (已播放.insert(类别).second) 播放面板对话(类别);
}

void 吉祥物对话框::点击() {
	if (!visible() && (!彩蛋连击触发 || 计入彩蛋连击())) 播放点击对话();
}

bool 吉祥物对话框::计入彩蛋连击() {
	const double 现在 = double(tree()->clock().milliseconds()) / 1000;
	if (现在 < _彩蛋冷却结束) return false;
	if (现在 - _上次连击时间 > 彩蛋连击窗口秒数) _彩蛋连击 = 0;
	_上次连击时间 = 现在;
	if (++_彩蛋连击 < 彩蛋连击次数) return false;
	_彩蛋连击 = 0;
	_彩蛋冷却结束 = 现在 + 彩蛋冷却秒数;
	return true;
}

// --- The bubble

void 吉祥物对话框::播放(const std::string& 文本) {
	if (文本.empty()) return;
	收起();
	set_visible(true);
	_缩放 = tween(*this, real_time).to("scale", Vec2{1, 1}, 弹出时长).from(Vec2()).ease(Ease::BackOut);
	start(说完(文本), _对话);
}

Task<> 吉祥物对话框::说完(std::string 文本) {
	const auto 字数 = character_count(文本);
	if (!co_await wait_for(打字机节点->播放打字机(文本, 每字打字时间, true, 0))) co_return;
	// The letters jump one after the other. Wait until all have jumped.
	const double 跳动时间 = double(字数 - 1) * 打字机节点->每字间隔时间 + 打字机节点->单字跳动时间 + 跳动余量;
	if (!co_await wait_seconds(跳动时间, real_time)) co_return;
	打字机节点->停止跳动并恢复原文();
	if (字数 < 短句字数 && !co_await wait_seconds(短句停留, real_time)) co_return;
	_缩放 = tween(*this, real_time).to("scale", Vec2(), 收回时长).ease(Ease::QuadIn);
	if (co_await wait_for(_缩放)) 收起();
}

void 吉祥物对话框::收起() {
	_对话.move_on();
	_缩放.stop();
	打字机节点->取消播放并清空();
	set_visible(false);
	set_scale({1, 1});
}
