#include "code/前台/loading_screen.h"
#include "code/前台/战斗预热.h"
#include "code/核心/game.h"
#include "engine/draw/material.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/tree/canvas_node.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/消息提醒面板.h"

DEFINE_FIELDS(LoadingScreen, field_range("最短显示时间", 0, 20), field_range("遮屏时间", 0, 3),
              field_range("揭示时间", 0, 3), field_range("加载停滞超时秒", 1, 120), field_range("最大加载秒", 5, 300))

namespace {
// A change of scenes is stuck if it takes longer than 最大加载秒 plus this many seconds. The next request then cancels
// the stuck change.
constexpr double 收尾余量 = 20;
constexpr double 满格提前 = 0.1;  // the page shows 100 % this many seconds before it is covered
constexpr double 未满 = 0.99;     // the highest progress that the page shows before the 100 %
constexpr double 最短行走 = 2;    // minimum seconds for the party's walk on the map
constexpr double 最短转场 = 0.01; // seconds; in debug mode every wipe is this short

// On these phones loading in the background fails. They load everything in one go behind the covered screen.
constexpr std::string_view 安卓同步加载兜底机型关键词[] = {"ALN-AL00",  "ALN-AL80",     "PLA-AL10",  "MATE 60 PRO",
                                                           "MATE60PRO", "MATE 70 PRO+", "MATE70PRO+"};

bool 需要同步加载(const Device& 设备) {
	if (设备.system_name() != "Android") return false;
	std::string 机型 = 设备.model();
	std::ranges::transform(机型, 机型.begin(), [](unsigned char 字) { return char(std::toupper(字)); });
	bool 符合 = std::ranges::any_of(安卓同步加载兜底机型关键词,
	                                [&](auto 关键词) { return 机型.find(关键词) != std::string::npos; });
	if (符合) log_warning("[LoadingScreen] 当前机型启用同步场景加载兜底：%s", 设备.model().c_str());
	return 符合;
}

class 树的资源 : public 资源来源 {
public:
	explicit 树的资源(Resources& 资源) : _资源(资源) {}
	void request(Id 路径) override { _资源.request(路径); }
	LoadState state(Id 路径) const override { return _资源.state(路径); }
	double fraction(Id 路径) const override { return _资源.fraction(路径); }

private:
	Resources& _资源;
};
}

LoadingScreen::LoadingScreen() { set_pause_mode(PauseMode::AlwaysRuns); }

void LoadingScreen::ready() {
	if (!来源) 来源 = std::make_unique<树的资源>(tree()->resources());
	转场层->material = copy_of(转场层->material);
	行程->play(行程->names().front());
	行程->pause();
	收尾();
}

void LoadingScreen::加载并切换场景(Id 场景路径) {
	if (加载中()) {
		double 已过 = double(tree()->clock().milliseconds() - *_开始毫秒) / 1000;
		if (已过 < 最大加载秒 + 收尾余量) return;
		log_warning("[LoadingScreen] 作废超时未收尾的加载流程，重新开始。");
		_流程.move_on();
		恢复旧场景();
	}
	tree()->each_in_group(消息提醒面板::分组, [](Node& 节点) {
		if (auto 提醒 = dynamic_cast<消息提醒面板*>(&节点)) 提醒->立即隐藏();
	});
	start(换场(场景路径.empty() ? 默认目标场景路径 : 场景路径), _流程);
}

Task<> LoadingScreen::换场(Id 目标) {
	_开始毫秒 = tree()->clock().milliseconds();
	_遮盖 = _走到 = 0;
	// If the player leaves during a pause, the game must stay paused until the old scene is freed. The panel that began
	// the pause may close earlier, so the old scene itself holds the pause from now on.
	if (auto 旧场景 = tree()->current_scene(); 旧场景 && tree()->paused()) tree()->hold_pause(*旧场景);
	挑选文本();
	显示进度(0);
	转场画布->set_visible(true);
	加载画布->set_visible(false);
	if (!co_await 转场(1, 遮屏时间)) co_return;
	if (auto 旧场景 = tree()->current_scene()) 隐藏(*旧场景);
	加载画布->set_visible(true);
	if (!co_await 转场(0, 揭示时间)) co_return;

	const auto 开始 = tree()->clock().milliseconds();
	const bool 已加载 = co_await 加载(目标);
	const double 已显示 = double(tree()->clock().milliseconds() - 开始) / 1000;
	if (!调试模式() && 已显示 < 最短显示时间 && !co_await wait_seconds(最短显示时间 - 已显示)) co_return;

	显示进度(未满);
	start(稍后满格(), _流程);
	if (!co_await 转场(1, 遮屏时间)) co_return;
	加载画布->set_visible(false);
	const SceneError 错误 = 已加载 ? tree()->change_scene(目标) : SceneError::NotFound;
	if (错误 == SceneError::None) {
		_已隐藏.clear();
		if (!co_await next_frame()) co_return;
	} else {
		log_error(已加载 ? "[LoadingScreen] 目标场景加载失败：%s"
		                 : "[LoadingScreen] 目标场景线程加载停滞，放弃本次换场：%s",
		          目标.c_str());
		恢复旧场景();
	}
	if (!co_await 转场(0, 揭示时间)) co_return;
	收尾();
	if (错误 != SceneError::None) 场景加载失败(目标, 错误);
}

void LoadingScreen::收尾() {
	转场画布->set_visible(false);
	加载画布->set_visible(false);
	_开始毫秒.reset();
}

// --- Loading

std::vector<Id> LoadingScreen::加载清单(Id 目标) const {
	if (需要同步加载(tree()->device())) return {};
	std::vector<Id> 清单{目标};
	std::ranges::copy(额外预加载资源, std::back_inserter(清单));
	if (目标 == 默认目标场景路径) std::ranges::copy(预热->加载清单(), std::back_inserter(清单));
	return 清单;
}

Task<bool> LoadingScreen::加载(Id 目标) {
	后台加载 批次(*来源, 加载清单(目标));
	const auto 开始 = tree()->clock().milliseconds();
	for (auto 上次 = 开始;;) {
		const auto 现在 = tree()->clock().milliseconds();
		const bool 完成 = 批次.推进(double(现在 - 上次) / 1000, 加载停滞超时秒);
		显示进度(std::min(批次.进度(), 未满));
		if (完成) break;
		if (double(现在 - 开始) / 1000 >= 最大加载秒) {
			批次.放弃其余();
			break;
		}
		上次 = 现在;
		if (!co_await next_frame()) co_return false;
	}
	const auto 停滞 = 批次.停滞列表();
	if (!停滞.empty()) {
		std::string 文本;
		for (Id 路径 : 停滞) 文本 += (文本.empty() ? "" : ", ") + 路径.str();
		log_warning("[LoadingScreen] 线程加载停滞，按缺失继续：%s", 文本.c_str());
	}
	if (目标 == 默认目标场景路径) co_await 预热->显示一遍();
	co_return std::ranges::find(停滞, 目标) == 停滞.end();
}

// --- The page

void LoadingScreen::挑选文本() {
	auto 换一条 = [this](const Res<LoadingTextPool>& 池, Id& 上次, Label& 标签) {
		auto 条目 = 池->pick_random_excluding(上次, tree()->random());
		if (!条目) return;
		上次 = 条目->获取有效id();
		标签.set_text(条目->text);
	};
	换一条(进度文本池, _上次进度, *进度文本条);
	换一条(提示文本池, _上次提示, *提示文本条);
}

void LoadingScreen::显示进度(double 进度) {
	进度百分比->set_text(std::to_string(int(std::floor(进度 * 100 + 0.5))) + "%");
	// The page is shown for a minimum time, even if the loading ends earlier. The party walks until that time is over.
	const double 已过 = _开始毫秒 ? double(tree()->clock().milliseconds() - *_开始毫秒) / 1000 : 0;
	const double 行走时间 = std::max(遮屏时间 + 揭示时间 + 最短显示时间 - 已过, 最短行走);
	_行走.stop();
	_行走 = tween(*this).ease(Ease::SineOut).run(_走到, 进度, 行走时间, [this](double 到) { 行程->seek(_走到 = 到); });
}

Task<> LoadingScreen::稍后满格() {
	const double 遮屏 = 调试模式() ? 最短转场 : std::max(遮屏时间, 最短转场);
	if (co_await wait_seconds(std::max(遮屏 - 满格提前, 0.0))) 显示进度(1);
}

Task<bool> LoadingScreen::转场(double 目标, double 秒数) {
	转场层->set_visible(true);
	auto 遮盖 = [this](double 程度) { 转场层->material.edit().set("progress", _遮盖 = 程度); };
	const double 时长 = 调试模式() ? 最短转场 : std::max(秒数, 最短转场);
	if (!co_await wait_for(tween(*this).ease(Ease::QuadInOut).run(_遮盖, 目标, 时长, 遮盖))) co_return false;
	转场层->set_visible(目标 > 0);
	co_return true;
}

// --- The old scene

// Hides the node. Some nodes can't be hidden, such as the root of a battle. Then this hides the topmost nodes below it
// that can be hidden.
void LoadingScreen::隐藏(Node& 节点) {
	auto 藏起 = [&](auto 可见节点) {
		if (!可见节点) return false;
		if (可见节点->visible()) {
			可见节点->set_visible(false);
			_已隐藏.emplace_back(节点);
		}
		return true;
	};
	if (藏起(dynamic_cast<CanvasNode*>(&节点)) || 藏起(dynamic_cast<Layer*>(&节点))) return;
	for (Node* 子节点 : std::vector(节点.children().begin(), 节点.children().end())) 隐藏(*子节点);
}

void LoadingScreen::恢复旧场景() {
	if (auto 旧场景 = tree()->current_scene()) tree()->release_pause(*旧场景);
	for (auto& 节点 : std::exchange(_已隐藏, {})) {
		if (auto 画布节点 = dynamic_cast<CanvasNode*>(节点.get())) 画布节点->set_visible(true);
		if (auto 层 = dynamic_cast<Layer*>(节点.get())) 层->set_visible(true);
	}
}

bool LoadingScreen::调试模式() const {
	auto game = singleton<Game>(*this);
	return game && game->是否启用调试模式();
}
