#include "objects/组件/战斗/升级请求队列.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/level_node.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/game.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/通用/自行弹出.h"

DEFINE_FIELDS(升级请求队列, field_range("升级后打开获取技能界面延迟", 0, 10),
              field_range("宝箱关闭后升级界面延迟", 0, 10), field_range("队列下一个升级界面延迟", 0, 10))

namespace {
constexpr int 存档版本 = 1;
constexpr double 离技能面板距离 = 240;
constexpr int 升级音效间隔毫秒 = 500; // so that heroes who gain a level together cause only one sound
}

主视口窗& 升级请求队列::窗() const { return *ancestor<主视口窗>(); }

void 升级请求队列::ready() {
	tree()->view_resized.connect(*this, [this] {
		if (auto 弹窗 = 寻找弹窗(); 弹窗 && _已显示) 弹窗->设置弹出位置偏移(弹出位置偏移());
	});
}

void 升级请求队列::frame(double) {
	监听英雄等级();
	if (窗().是否打开(弹窗名::获取技能界面)) return;
	const bool 刚选完 = _已显示;
	if (刚选完) 清除当前();
	if (_当前.标识 == 0 && 取下一个())
		start(稍后打开(刚选完 ? 队列下一个升级界面延迟 : 升级后打开获取技能界面延迟), _等待);
}

// --- Levels

void 升级请求队列::监听英雄等级() {
	tree()->each_in_group(主角色组名, [this](Node& 角色) {
		auto 等级 = 角色.child<LevelNode>("Level_node");
		if (等级 && !等级->等级变化.connected(*this, &升级请求队列::on等级变化, 等级))
			等级->等级变化.connect(*this, &升级请求队列::on等级变化, 等级);
	});
}

void 升级请求队列::on等级变化(LevelNode* 等级) {
	auto 角色 = dynamic_cast<Node2D*>(等级->parent());
	if (!角色 || 等级->正在恢复导入()) return;
	显示升级跳字(*角色);
	播放音效(*this, "SFX_LEVEL_UP", 0, 0, 升级音效间隔毫秒);
	if (升级后自动打开获取技能界面) _队列.push_back({*角色, ++_序号});
}

void 升级请求队列::显示升级跳字(Node2D& 角色) const {
	跳字层 层;
	auto 显示 = 层.寻找(角色);
	if (!显示) return;
	auto 受击框 = 角色.child<HurtBox>("HurtBox");
	const Vec2 偏移 = 升级跳字额外偏移 + (受击框 ? 受击框->伤害跳字偏移 : Vec2());
	显示->create_level_up_effect(层.换算(角色.world_position() + 偏移));
}

// --- Requests

bool 升级请求队列::取下一个() {
	while (!_队列.empty()) {
		_当前 = _队列.front();
		_队列.pop_front();
		if (_当前.角色.alive()) return true;
	}
	清除当前();
	return false;
}

void 升级请求队列::清除当前() {
	_已完成.erase(_当前.标识);
	_当前 = {};
	_已显示 = false;
}

// Opens the choice after `延迟` seconds; the time also runs in a pause. If a chest, an altar or the revive panel is
// open then, the choice opens a moment after that panel has closed. If the run has ended meanwhile, the choice doesn't
// open.
Task<> 升级请求队列::稍后打开(double 延迟) {
	if (!co_await wait_seconds(延迟)) co_return;
	while (不可打扰() || !可自行弹出(*this)) {
		const bool 刚才 = 不可打扰();
		if (!co_await next_frame()) co_return;
		if (刚才 && !不可打扰() && !co_await wait_seconds(宝箱关闭后升级界面延迟)) co_return;
	}
	if (auto game = singleton<Game>(*this); game && game->是否已请求结局()) co_return;
	_当前.角色.alive() ? 打开() : 清除当前();
}

bool 升级请求队列::不可打扰() const {
	constexpr Id 弹窗列表[] = {弹窗名::宝箱开启界面, 弹窗名::核心选择界面, 弹窗名::复活界面};
	return !在场英雄(*tree(), 主角色组名).第一个() ||
	       std::ranges::any_of(弹窗列表, [this](Id 弹窗) { return 窗().是否打开(弹窗); });
}

升级弹窗* 升级请求队列::寻找弹窗() const {
	Node* 界面 = 窗().child(弹窗名::获取技能界面);
	return 界面 ? 界面->first<升级弹窗>(Order::DepthFirst, true) : nullptr;
}

void 升级请求队列::打开() {
	auto 弹窗 = 寻找弹窗();
	if (!弹窗) return;
	弹窗->请求队列 = *this;
	弹窗->升级选择已应用.connect(*this, [this] {
		if (_当前.标识 != 0) _已完成.insert(_当前.标识); // 0: the choice was opened without a request
	});
	弹窗->设置升级请求角色(*_当前.角色);
	弹窗->设置弹出位置偏移(弹出位置偏移());
	_已显示 = true;
	窗().暂停并显示(弹窗名::获取技能界面);
	弹窗->打开();
}

// Offset from the middle of the screen to a place next to the first visible skill board. The result is the same while
// the board is shifted to make room.
Vec2 升级请求队列::弹出位置偏移() const {
	auto 节点 = 窗().child<Control>("技能面板节点");
	auto 面板 = 节点 ? 节点->child<Control>("技能面板1") : nullptr;
	if (面板 && !面板->visible()) 面板 = 节点->child<Control>("技能面板2");
	if (!面板) return {};
	const double 距离 = 节点->position().y + 面板->rect().center().y - tree()->view_size().y / 2;
	return {0, 距离 + (距离 < 0 ? 离技能面板距离 : -离技能面板距离)};
}

bool 升级请求队列::尝试切换下一个升级请求() {
	if (!_已显示 || _队列.empty()) return false;
	清除当前();
	if (!取下一个()) return false;
	打开();
	return true;
}

// --- Checkpoint

Value 升级请求队列::导出本局存档() const {
	Value::List 待处理;
	auto 写入 = [&](const 请求& 一个) {
		auto 角色 = dynamic_cast<主角色*>(一个.角色.alive());
		if (!角色 || _已完成.contains(一个.标识)) return;
		待处理.push_back(Value::Dict{{"request_id", 一个.标识}, {"character_id", 角色->获取存档角色标识()}});
	};
	写入(_当前);
	for (auto& 一个 : _队列) 写入(一个);
	return Value::Dict{{"save_version", 存档版本},
	                   {"level_up_request_serial", _序号},
	                   {"pending_level_up_requests", std::move(待处理)},
	                   {"completed_level_up_request_ids", Value::List(_已完成.begin(), _已完成.end())}};
}

操作结果 升级请求队列::读出(const Value& 快照, 存档& 到) const {
	if (读取整数(快照, "save_version", 存档版本) != 存档版本) return 失败("invalid_battle_ui_save_version");
	auto 序号 = 读取整数(快照, "level_up_request_serial");
	if (!序号 || *序号 < 0) return 失败("invalid_level_up_request_serial");
	到.序号 = *序号;

	static const Value 空列表 = Value::List();
	auto 列表 = [&](const char* 键) { return (快照[键].is_null() ? 空列表 : 快照[键]).as_list(); };
	auto 待处理 = 列表("pending_level_up_requests"), 已完成 = 列表("completed_level_up_request_ids");
	if (!待处理 || !已完成) return 失败("invalid_level_up_request_list");

	std::set<std::int64_t> 出现过;
	auto 是新标识 = [&](std::optional<std::int64_t> 标识) {
		return 标识 && *标识 > 0 && *标识 <= 到.序号 && 出现过.insert(*标识).second;
	};
	for (auto& 标识 : *已完成)
		if (!是新标识(标识.as_int())) return 失败("invalid_completed_level_up_request");
	到.已完成 = 出现过;
	for (auto& 条目 : *待处理) {
		auto 标识 = 读取整数(条目, "request_id");
		if (!是新标识(标识)) return 失败("invalid_pending_level_up_request");
		auto 角色 = 主角色::查找(*tree(), Id(条目.get("character_id", "")));
		if (!角色) return 失败("missing_level_up_request_character", 条目.get("character_id", ""));
		到.待处理.push_back({*角色, *标识});
	}
	return {};
}

操作结果 升级请求队列::验证本局存档(const Value& 快照) const {
	存档 读到;
	return 读出(快照, 读到);
}

操作结果 升级请求队列::导入本局存档(const Value& 快照) {
	存档 读到;
	if (auto 结果 = 读出(快照, 读到); !结果) return 结果;
	_等待.move_on();
	_当前 = {};
	_已显示 = false;
	_序号 = 读到.序号;
	_队列 = std::move(读到.待处理);
	_已完成 = std::move(读到.已完成);
	return {};
}
