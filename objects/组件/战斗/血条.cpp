#include "objects/组件/战斗/血条.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/状态系统/status_controller.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/status_board.h"

DEFINE_FIELDS(血条, field_range("血量增加动画时长", 0.01, 1), field_range("血量减少动画时长", 0.01, 1))

static constexpr double 小跳高度 = 60; // pixels; real jumps go at least twice as high

void 血条::ready() {
	开始跟随();
	if (!属性节点 && parent()) 属性节点 = parent()->child<Stats>("Stats");
	Stats* 属性 = 属性节点.get();
	if (!属性) {
		set_highest(1);
		set_value(0);
		return set_visible(false);
	}
	属性->血量变化.connect(*this, &血条::血量变化);
	属性->血量恢复.connect(*this, &血条::闪烁全部状态板);
	属性->死亡.connect(*this, &血条::死亡);
	血量变化(属性->血量, 属性->最大血量);
	if (!属性->是否存活()) 死亡();
	defer([this] { 绑定状态(); });
}

// --- The position of the bar

void 血条::开始跟随() {
	auto 宿主 = dynamic_cast<Node2D*>(parent());
	if (!宿主) return;
	_地面Y = 宿主->world_position().y;
	auto 原位 = world_transform();
	_水平偏移 = 原位.origin.x - 宿主->world_position().x;
	auto 参照 = 其他英雄的血条();
	_固定高度 = 参照 ? 参照->world_position().y : 原位.origin.y;
	_显示缩放 = {原位.x.length(), 原位.y.length()};
	_宿主 = 宿主;
	moved();
}

const 血条* 血条::其他英雄的血条() const {
	for (Node2D& 英雄 : 全队<Node2D>(*tree()).除了(parent()))
		if (auto 条 = 英雄.child<血条>("血条")) return 条;
	return nullptr;
}

Transform 血条::local_transform() const { return _宿主 ? 跟随(_宿主->world_position()) : 滑动条::local_transform(); }

Transform 血条::drawn_transform() const { return _宿主 ? 跟随(_宿主->drawn_position()) : 滑动条::drawn_transform(); }

// Transforms from the fighter's coordinates to the bar's place in the world, so that his rotation and scale don't
// affect the bar.
Transform 血条::跟随(Vec2 宿主位置) const {
	Transform 宿主 = _宿主->world_transform();
	if (!仅水平跟随) return 随行(宿主.y.length(), _地面Y - 宿主位置.y);
	宿主.origin = 宿主位置;
	return 宿主.inverse() * Transform{{_显示缩放.x, 0}, {0, _显示缩放.y}, {宿主位置.x + _水平偏移, _固定高度}};
}

// The bar keeps its height until the fighter has risen by 小跳高度. Then it catches up, and from twice that height on
// it follows him fully.
Transform 血条::随行(double 宿主缩放, double 升高) const {
	Transform 位置 = 滑动条::local_transform();
	位置.origin.y += std::max(std::min(升高, 2 * 小跳高度 - 升高), 0.0) / 宿主缩放;
	return 位置;
}

// --- Health

void 血条::血量变化(double 当前值, double 最大值) {
	double 之前 = std::exchange(_上次血量, 当前值);
	if (之前 >= 0 && 当前值 < 之前) 闪烁全部状态板();
	停下();
	set_highest(std::max(最大值, 1.0));
	double 目标 = std::clamp(当前值, 0.0, highest());
	if (启用血量动画)
		滑到(目标, 目标 >= value() ? 血量增加动画时长 : 血量减少动画时长);
	else
		set_value(目标);
}

// Hides the bar. After a revive 主角色 shows it again.
void 血条::死亡() {
	停下();
	set_visible(false);
}

// --- Statuses

void 血条::绑定状态() {
	Stats* 属性 = 属性节点.alive();
	if (!属性) return;
	if (状态栏)
		for (Node* 子 : 状态栏->children())
			if (auto 板 = dynamic_cast<StatusBoard*>(子)) _状态板.push_back({*板, {}});
	auto 状态 = dynamic_cast<StatusController*>(属性->获取状态管理器());
	if (!状态) return;
	状态->状态列表变化.connect(*this, &血条::状态列表变化);
	状态->状态闪烁提示.connect(*this, &血条::闪烁全部状态板);
	状态列表变化(状态->获取状态列表());
}

void 血条::状态列表变化(const std::vector<状态快照>& 状态列表) {
	if (!状态栏 || !状态小板场景) return;
	for (auto& 格 : _状态板) 格.仍在 = false;
	bool 有状态 = false;
	for (int 位置 = 0; auto& 快照 : 状态列表) {
		int 此处 = 位置++;
		if (快照.runtime_id.empty()) continue;
		有状态 = true;
		auto 格 = 取状态格(快照.runtime_id);
		if (!格) continue;
		格->仍在 = true;
		格->板->更新状态(快照);
		if (此处 < int(状态栏->children().size())) 格->板->move_to(此处);
	}
	for (auto& 格 : _状态板) {
		if (格.仍在 || 格.状态.empty()) continue;
		格.状态 = {};
		if (格.板) 格.板->更新状态({});
	}
	状态栏->set_visible(有状态);
}

// The board that already shows this status, else a free one, else a new one.
血条::状态格* 血条::取状态格(Id 状态) {
	std::erase_if(_状态板, [](auto& 格) { return !格.板.alive(); });
	auto 找 = [&](Id 标识) {
		auto 找到 = std::ranges::find(_状态板, 标识, &状态格::状态);
		return 找到 == _状态板.end() ? nullptr : &*找到;
	};
	auto 格 = 找(状态);
	if (!格) 格 = 找({});
	if (!格) {
		auto 新板 = 状态小板场景->make<StatusBoard>();
		if (!新板) return nullptr;
		格 = &_状态板.emplace_back(状态栏->add(std::move(新板)));
	}
	格->状态 = 状态;
	return 格;
}

void 血条::闪烁全部状态板() {
	for (auto& 格 : _状态板)
		if (!格.状态.empty() && 格.板) 格.板->闪烁提示();
}
