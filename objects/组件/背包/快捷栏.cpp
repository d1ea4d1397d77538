#include "objects/组件/背包/快捷栏.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/背包.h"
#include "objects/组件/背包/动作栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/背包/装备栏.h"

DEFINE_FIELDS(快捷栏, field_range("滑出距离", 0, 400), field_range("收起位移比例", 0, 1),
              field_range("滑出时长", 0.05, 1), field_range("显示时长", 0.05, 1), field_range("隐藏时长", 0.05, 1),
              field_range("显示起始缩放", 0.6, 1))

void 快捷栏::ready() {
	set_visible(false);
	each([this](Node& 节点) {
		auto 格子 = dynamic_cast<物品格子*>(&节点);
		if (!格子) return;
		_格子.emplace_back(格子);
		格子->slot_clicked.connect(*this, &快捷栏::点击格子);
	});
	_包 = 背包::查找(*tree());
	_选择栏 = parent()->child<动作栏>("外部选择栏");
	if (!_包) return;
	_包->物品变化.connect(*this, &快捷栏::刷新);
	if (_选择栏) 添加动作();
	if (auto 宿主 = dynamic_cast<背包面板节点*>(parent()))
		宿主->物品详情开始关闭.connect(*this, [this] {
			if (!_装备栏.empty()) 关闭外部选择栏();
		});
	刷新();
}

void 快捷栏::刷新() {
	auto& 快捷 = _包->快捷;
	for (int 格号 = 0; 格号 < std::min(int(_格子.size()), 快捷引用::格数); 格号++) {
		auto& 物品 = 快捷.物品(格号);
		_格子[std::size_t(格号)]->设置物品堆叠({物品, 物品 ? _包->获取物品总数量(*物品) : 0});
	}
	if (_选择栏 && _选择栏->当前格子() && _装备栏.empty())
		快捷.是否已引用物品(*_物品) ? _选择栏->刷新() : _选择栏->收回();
	更新显隐();
}

// --- Taps

void 快捷栏::点击格子(物品格子& 格子) {
	if (!格子.获取内容() || !_已显示) return;
	格子.meaning_changed(); // ignore the second tap of a double tap, so that only one item is used
	if (_选择栏 && _选择栏->当前格子() == &格子) return 关闭外部选择栏();
	关闭外部选择栏(true);
	_物品 = 格子.获取内容().物品;
	_装备栏 = nullptr;
	if (!_物品.as<ConsumableResource>()) {
		if (_物品.as<ItemResource>()->直接使用(*tree())) 用掉一个();
		return;
	}
	auto 英雄 = 在场英雄(*tree()).列表();
	if (英雄.empty()) return 提醒玩家(*this, "没有可使用的角色");
	if (英雄.size() == 1) return 使用(*英雄[0]);
	if (_选择栏) _选择栏->弹出(格子, *this);
}

void 快捷栏::使用(主角色& 角色) {
	if (_物品.as<ConsumableResource>()->使用到角色(角色))
		用掉一个();
	else if (_选择栏 && _选择栏->当前格子())
		_选择栏->刷新();
}

void 快捷栏::用掉一个() {
	_包->尝试移除物品(*_物品);
	if (使用后自动补充消耗品) _包->快捷.补充();
}

// --- The bar of actions

void 快捷栏::添加动作() {
	auto 是引用 = [this] { return _装备栏.empty(); };
	auto 可使用 = [this](主角色& 角色) {
		return _装备栏.empty() && _物品.as<ConsumableResource>()->可以对角色使用(角色);
	};
	_选择栏->添加角色动作({"外部使用于角色1按钮", "外部使用于角色2按钮"}, "使用于", 可使用,
	                      [this](主角色& 角色) { 使用(角色); });
	_选择栏->添加动作("外部丢弃按钮", 是引用, [this] { _包->快捷.尝试移出背包引用(*_物品); });
	_选择栏->添加动作("外部脱下装备按钮", std::not_fn(是引用), [this] { 脱下(); });
}

void 快捷栏::打开装备外部选择栏(装备栏& 栏, 物品格子& 格子) {
	if (!_选择栏 || !格子.获取内容()) return;
	_物品 = 格子.获取内容().物品;
	_装备栏 = 栏;
	_选择栏->弹出(格子, 格子);
}

void 快捷栏::关闭外部选择栏(bool 立即) {
	if (_选择栏) _选择栏->收回(立即);
}

void 快捷栏::脱下() {
	auto& 格子 = *_选择栏->当前格子();
	if (!_装备栏 || 格子.获取内容().物品 != _物品) return 关闭外部选择栏();
	auto 结果 = _装备栏->脱下装备到背包(格子);
	if (结果)
		关闭外部选择栏();
	else if (!结果.message.empty())
		提醒玩家(*this, 结果.message);
}

// --- Showing and hiding

void 快捷栏::让开(bool& 为谁, bool 是否让开) {
	为谁 = 是否让开;
	if (是否让开) 关闭外部选择栏(true);
	更新显隐();
}

void 快捷栏::更新显隐() {
	const bool 已让开 = _为背包让开 || _被遮挡, 显示 = !已让开 && _包 && !_包->快捷.为空();
	if (std::exchange(_已显示, 显示) == 显示) return;
	_动画.stop();
	_动画 = tween(*this, {.scaled = false});
	const Vec2 原大小{1, 1};
	if (显示) {
		set_shift({0, shift().y});
		set_scale(原大小 * 显示起始缩放);
		tint.a = 0;
		set_visible(true);
		_动画.to("tint.a", 1, 显示时长).ease(Ease::SineOut).to("scale", 原大小, 显示时长).ease(Ease::BackOut);
		return;
	}
	if (已让开)
		_动画.ease(Ease::SineIn).to("shift.x", 滑出距离 * 收起位移比例, 滑出时长).to("tint.a", 0, 滑出时长);
	else
		_动画.to("tint.a", 0, 隐藏时长)
		    .ease(Ease::SineIn)
		    .to("scale", 原大小 * 显示起始缩放, 隐藏时长)
		    .ease(Ease::QuadIn);
	_动画.then().call([this] { set_visible(false); });
}
