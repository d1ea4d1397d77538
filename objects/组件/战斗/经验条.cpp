#include "objects/组件/战斗/经验条.h"
#include "code/战斗/level_node.h"
#include "code/战斗/主角色.h"
#include "engine/time/routines.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(经验条, field_range("增加动画时长", 0.01, 2), field_range("减少动画时长", 0.01, 2),
              field_range("升级满条动画时长", 0.01, 2), field_range("升级回卷停顿时长", 0, 0.5))

void 经验条::ready() {
	if (_绑定.查找(目标角色路径)) 重新连接();
	刷新经验条();
	// Look again later, when all heroes of the scene have their levels.
	defer([this] {
		if (_绑定.查找(目标角色路径)) 重新连接();
		停止播放();
		刷新经验条();
	});
}

// --- The hero on display

void 经验条::绑定角色(主角色* 角色) {
	if (!角色) return;
	目标角色路径.clear();
	if (_绑定.绑定(角色)) 重新连接();
}

void 经验条::设置目标角色路径(std::string 新路径) {
	目标角色路径 = std::move(新路径);
	if (_绑定.查找(目标角色路径)) 重新连接();
}

LevelNode* 经验条::等级节点() const {
	auto 角色 = _绑定.角色();
	return 角色 ? 角色->child<LevelNode>("Level_node") : nullptr;
}

void 经验条::重新连接() {
	停止播放();
	if (auto 等级 = 等级节点()) {
		_绑定.听(等级->经验值变化, &经验条::经验值变化);
		等级->等级变化.connect(_绑定, [this](int 当前等级, auto&) { 等级变化(当前等级); });
	}
	刷新经验条();
}

// --- Showing the progress without animation

void 经验条::刷新经验条() {
	auto 等级 = 等级节点();
	if (等级)
		直接设置进度(等级->当前经验值, 等级->获取下一级所需经验值());
	else
		直接设置进度(0, 1);
}

// At the highest level 下一级所需经验值 is 0, and the bar stays full.
void 经验条::直接设置进度(int 当前经验值, int 下一级所需经验值) {
	if (!进度条) return;
	进度条->set_highest(std::max(下一级所需经验值, 1));
	进度条->set_value(下一级所需经验值 > 0 ? 当前经验值 : 1);
}

// --- Animated steps, one after the other

void 经验条::经验值变化(int 当前经验值, int 下一级所需经验值) {
	auto 等级 = 等级节点();
	if (!等级 || !等级->正在恢复导入()) return 加入({当前经验值, 下一级所需经验值});
	停止播放();
	直接设置进度(当前经验值, 下一级所需经验值);
}

void 经验条::等级变化(int 当前等级) {
	auto 等级 = 等级节点();
	int 所需经验值 = 等级 ? 等级->获取下一级所需经验值(当前等级) : 0;
	if (!等级 || !等级->正在恢复导入()) return 加入({{}, 所需经验值});
	停止播放();
	直接设置进度(等级->当前经验值, 所需经验值);
}

void 经验条::停止播放() {
	_播放令牌.move_on();
	_补间.stop();
	_步骤.clear();
}

void 经验条::加入(步骤 一步) {
	_步骤.push_back(一步);
	defer([this] {
		if (!_播放.running() && !_步骤.empty()) _播放 = start(播放(), _播放令牌);
	});
}

Task<> 经验条::播放() {
	while (!_步骤.empty()) {
		auto [经验值, 所需经验值] = _步骤.front();
		_步骤.pop_front();
		if (!进度条) continue;
		if (经验值)
			co_await 播放经验值(*经验值, 所需经验值);
		else
			co_await 播放升级(所需经验值);
	}
}

Task<> 经验条::播放升级(int 所需经验值) {
	if (进度条->value() < 进度条->highest()) (void)co_await 移到(进度条->highest(), 升级满条动画时长, Ease::QuadIn);
	if (升级回卷停顿时长 > 0) (void)co_await wait_seconds(升级回卷停顿时长, {.pause = PauseRule::RunsOn});
	直接设置进度(0, 所需经验值);
}

Task<> 经验条::播放经验值(int 经验值, int 所需经验值) {
	if (round_to_int(进度条->highest()) != 所需经验值) 直接设置进度(int(round_to_int(进度条->value())), 所需经验值);
	double 目标 = 所需经验值 > 0 ? std::clamp<double>(经验值, 0, 进度条->highest()) : 1;
	if (!approximately_equal(进度条->value(), 目标)) {
		bool 增加 = 目标 > 进度条->value();
		(void)co_await 移到(目标, 增加 ? 增加动画时长 : 减少动画时长, 增加 ? Ease::QuadIn : Ease::QuadOut);
	}
	直接设置进度(经验值, 所需经验值);
}

EndWait 经验条::移到(double 数值, double 时长, Ease 曲线) {
	_补间.stop();
	_补间 = tween(*this).to(*进度条, "value", 数值, std::max(时长, 0.01)).ease(曲线);
	return wait_for(_补间);
}
