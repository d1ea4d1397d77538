#include "code/物品/背包.h"
#include "code/事件系统/事件进程.h"
#include "code/事件系统/红色品质保底.h"
#include "code/图鉴/物品图鉴.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/奇迹栏.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/game.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "code/物品/物品目录.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"

DEFINE_FIELDS(背包)

namespace {
constexpr const char* 已满 = "背包已满";
constexpr Id 锻砂标识 = "魔法锻砂", 远古宝石标识 = "远古宝石";
}

背包* 背包::查找(const Tree& 树) {
	背包* 找到 = nullptr;
	树.each_in_group(组名, [&](Node& 节点) {
		if (!找到) 找到 = dynamic_cast<背包*>(&节点);
	});
	return 找到;
}

Id 背包::标识(const 物品定义& 物品) const {
	auto 目录 = singleton<物品目录>(*this);
	return 目录 ? 目录->获取物品标识(物品) : Id();
}

// --- Contents

std::vector<Res<物品定义>> 背包::获取全部背包物品列表() const {
	std::vector<Res<物品定义>> 列表;
	for (auto& 堆 : _格子)
		if (堆) 列表.push_back(堆.物品);
	return 列表;
}

int 背包::获取物品总数量(const 物品定义& 物品) const {
	int 总数 = 0;
	for (auto& 堆 : _格子)
		if (堆.物品.get() == &物品) 总数 += 堆.数量;
	return 总数;
}

int 背包::获取普通背包经济物总数量() const {
	auto 目录 = singleton<物品目录>(*this);
	if (!目录) return 0;
	auto 经济物 = 目录->获取全部经济物品();
	int 总数 = 0;
	for (auto& 堆 : 普通格子())
		if (堆 && std::ranges::find(经济物, 堆.物品) != 经济物.end()) 总数 += 堆.数量;
	return 总数;
}

// --- Where an item may be put

bool 背包::同类奇迹物已装备(const 物品定义& 物品, std::initializer_list<int> 除外格号) const {
	Id 种类 = 标识(物品);
	for (int 格号 = 普通格数; 格号 < 总格数; 格号++) {
		auto& 堆 = 格子(格号);
		if (!堆 || std::ranges::count(除外格号, 格号)) continue;
		if (!种类.empty() && 标识(*堆.物品) == 种类) return true;
		if (!物品.path().empty() && 堆.物品->path() == 物品.path()) return true;
	}
	return false;
}

std::vector<背包::格区> 背包::接收区(const 物品定义& 物品, bool 搁着) const {
	constexpr 格区 普通{0, 普通格数}, 奇迹{普通格数, 总格数};
	if (!物品.是否为奇迹物 || 同类奇迹物已装备(物品)) return {普通};
	if (搁着) return {普通, 奇迹};
	return {奇迹, 普通};
}

bool 背包::可放入格子(int 格号, const 物品定义& 物品, int 腾出格号) const {
	return !是奇迹格(格号) || (物品.是否为奇迹物 && !同类奇迹物已装备(物品, {格号, 腾出格号}));
}

int 背包::查找空格(const 物品定义& 物品, bool 搁着) const {
	for (auto [起, 止] : 接收区(物品, 搁着))
		for (int 格号 = 起; 格号 < 止; 格号++)
			if (!格子(格号)) return 格号;
	return -1;
}

int 背包::获取可接收数量(const 物品定义& 物品) const {
	const int 上限 = 物品.获取最大堆叠数量();
	int 总数 = 0;
	for (auto [起, 止] : 接收区(物品))
		for (int 格号 = 起; 格号 < 止; 格号++)
			if (auto& 堆 = 格子(格号); !堆 || 堆.物品.get() == &物品) 总数 += std::max(上限 - 堆.数量, 0);
	return 总数;
}

bool 背包::是否可接收物品列表(std::span<const 物品堆> 列表) const {
	全部格子 试放 = _格子;
	for (auto& 堆 : 列表) {
		int 剩余 = 堆.数量;
		if (堆) 放入(试放, 接收区(*堆.物品), 堆.物品, 剩余);
		if (剩余 > 0) return false;
	}
	return true;
}

// --- Items that come and go

Res<物品定义> 背包::自有实例(const Res<物品定义>& 物品) const {
	if (auto 圣遗物 = 物品.as<RelicResource>()) return RelicResource::确保独立实例(圣遗物);
	auto 奇迹物 = 物品.as<MiracleItemResource>();
	if (!奇迹物) return 物品;
	// If the backpack already contains this very object, the new piece must be a copy with an id of its own.
	if (获取物品总数量(*物品) > 0) 奇迹物 = copy_of(奇迹物, CopyDepth::Shallow, true);
	return MiracleItemResource::确保独立实例(奇迹物, tree()->clock());
}

int 背包::放入(全部格子& 格子, std::span<const 格区> 区, const Res<物品定义>& 物品, int& 剩余) const {
	int 首个 = -1;
	for (auto [起, 止] : 区) {
		auto 试每格 = [&](bool 空的) {
			for (int 格号 = 起; 格号 < 止 && 剩余 > 0; 格号++) {
				auto& 堆 = 格子[std::size_t(格号)];
				if (空的 ? bool(堆) : 堆.物品 != 物品) continue;
				int 之前 = 剩余;
				if (空的) 堆 = 物品堆(自有实例(物品)), 剩余--;
				剩余 -= 堆.增加数量(剩余);
				if (剩余 < 之前 && 首个 < 0) 首个 = 格号;
			}
		};
		试每格(false);
		试每格(true);
	}
	return 首个;
}

背包::添加结果 背包::尝试添加物品(const Res<物品定义>& 物品, int 数量) {
	if (数量 == 1 && 自动装备(物品)) return 记录获得(*物品), 添加结果();
	auto 答 = 尝试收入背包(物品, 数量);
	if (答 && 物品.as<RelicResource>() && 自动装备启用() && !有空圣遗物槽(*物品))
		提醒玩家(*this, "圣遗物位已满，" + 物品->title + "在背包里");
	return 答;
}

背包::添加结果 背包::尝试收入背包(const Res<物品定义>& 物品, int 数量, bool 搁着) {
	if (!物品 || 数量 <= 0) return 失败<添加结果>("invalid_item", "没有可拾取的物品");
	if (获取可接收数量(*物品) < 数量) return 失败<添加结果>("inventory_full", 已满);
	添加结果 答;
	答.格号 = 放入(_格子, 接收区(*物品, 搁着), 物品, 数量);
	快捷.自动放入(物品);
	已变化();
	记录获得(*物品);
	return 答;
}

操作结果 背包::尝试移除物品(const 物品定义& 物品, int 数量) {
	if (数量 <= 0 || 获取物品总数量(物品) < 数量) return 失败("not_enough_items");
	for (auto& 堆 : _格子)
		if (堆.物品.get() == &物品) 数量 -= 堆.提取数量(数量);
	已变化();
	return {};
}

void 背包::有空位时放入(const 物品堆& 什么) {
	const int 上限 = 什么.物品->获取最大堆叠数量();
	for (int 余下 = 什么.数量; 余下 > 0; 余下 -= 上限) _等待空位.emplace_back(什么.物品, std::min(余下, 上限));
	放入等待的();
}

void 背包::放入等待的() {
	std::erase_if(_等待空位, [this](auto& 堆) { return bool(尝试收入背包(堆.物品, 堆.数量)); });
}

void 背包::记录获得(const 物品定义& 物品) const {
	if (auto 图鉴 = singleton<物品图鉴>(*this)) 图鉴->发现物品(物品);
	if (auto 保底 = singleton<红色品质保底>(*this)) 保底->记录本局实际获得物品(物品);
}

int 背包::整理次序(const 物品定义& 物品) const {
	Id 种类 = 标识(物品);
	if (种类 == 锻砂标识) return 0;
	if (dynamic_cast<const ConsumableResource*>(&物品)) return 1;
	if (种类 == 远古宝石标识) return 2;
	if (dynamic_cast<const MiracleItemResource*>(&物品)) return 3;
	if (dynamic_cast<const RelicResource*>(&物品)) return 4;
	return dynamic_cast<const EquipmentResource*>(&物品) ? 5 : 6;
}

void 背包::整备背包排序() {
	std::multimap<int, 物品堆> 分类; // keeps the order of items of the same kind
	for (auto& 堆 : 普通格子()) 分类.emplace(堆 ? 整理次序(*堆.物品) : 7, 堆);
	std::ranges::transform(分类, _格子.begin(), [](auto& 项) { return 项.second; });
	已变化();
}

void 背包::已变化() {
	快捷.整理();
	排队更新奇迹栏();
	// Puts in the waiting items only at the end of the frame, because the caller may have made this room for another
	// item.
	if (!_等待空位.empty()) defer([this] { 放入等待的(); });
	物品变化();
}

// --- Relics that go straight to a hero

bool 背包::自动装备启用() const {
	auto game = singleton<Game>(*this);
	return game && game->获取设置配置().自动装备圣遗物启用;
}

bool 背包::逐个圣遗物槽(const std::function<bool(EquipNode&, Id)>& 调用) const {
	if (!自动装备启用()) return false;
	for (auto& 英雄 : 在场英雄(*tree())) {
		auto 装备 = dynamic_cast<EquipNode*>(英雄.获取装备组件());
		if (!装备) continue;
		for (Id 槽位名 : 装备->获取圣遗物槽位名列表())
			if (!装备->获取装备资源(槽位名) && 调用(*装备, 槽位名)) return true;
	}
	return false;
}

bool 背包::有空圣遗物槽(const 物品定义& 物品) const {
	return dynamic_cast<const RelicResource*>(&物品) && 逐个圣遗物槽([](EquipNode&, Id) { return true; });
}

bool 背包::自动装备(const Res<物品定义>& 物品) {
	if (!物品.as<RelicResource>()) return false;
	bool 已装备 = 逐个圣遗物槽([&](EquipNode& 装备, Id 槽位名) { return bool(装备.设置装备资源(槽位名, 物品)); });
	if (已装备) 提醒玩家(*this, "已自动装备圣遗物" + (物品->title.empty() ? "" : "：" + 物品->title));
	return 已装备;
}

// --- A single slot

物品堆 背包::放入格子(int 格号, 物品堆 新的) {
	auto& 堆 = _格子[std::size_t(格号)];
	auto 之前 = std::exchange(堆, {});
	新的.物品 = 自有实例(新的.物品);
	堆 = std::move(新的);
	已变化();
	return 之前;
}

背包::换入结果 背包::尝试换入格子(int 格号, const 物品堆& 新的) {
	if (新的 && !可放入格子(格号, *新的.物品)) return 失败<换入结果>("not_admitted");
	全部格子 试放 = _格子;
	换入结果 答;
	答.换出 = std::exchange(试放[std::size_t(格号)], {});
	int 其余 = 新的.数量;
	for (格区 区 : {格区{格号, 格号 + 1}, 格区{0, 普通格数}})
		if (其余 > 0) 放入(试放, std::span(&区, 1), 新的.物品, 其余);
	if (其余 > 0) return 失败<换入结果>("inventory_full", 已满);
	_格子 = std::move(试放);
	已变化();
	return 答;
}

int 背包::从格子提取(int 格号, int 数量) {
	int 取出 = _格子[std::size_t(格号)].提取数量(数量);
	if (取出 > 0) 已变化();
	return 取出;
}

bool 背包::是否战斗锁定(const Node& 节点) {
	auto 进程 = singleton<事件进程>(节点);
	return 进程 && 进程->是否处于敌人已参战的事件();
}

操作结果 背包::尝试交换背包格子(int 来源, int 目标) {
	auto &从 = _格子[std::size_t(来源)], &到 = _格子[std::size_t(目标)];
	if (来源 == 目标 || !从) return 失败("invalid_slot");
	if ((是奇迹格(来源) || 是奇迹格(目标)) && 是否战斗锁定(*this)) {
		提醒玩家(*this, 战斗取下限制提示);
		return 失败("battle_locked");
	}
	if (!可放入格子(目标, *从.物品, 来源) || (到 && !可放入格子(来源, *到.物品, 目标))) return 失败("not_admitted");
	std::swap(从, 到);
	已变化();
	return {};
}

// --- Items on their way from the battlefield

场景物品预留 背包::请求接收场景物品(const Res<物品定义>& 物品, Node&) {
	if (!物品) return 失败<场景物品预留>("invalid_item", "没有可拾取的物品");
	auto 已预留 = [this](int 格号) {
		return int(std::ranges::count_if(_预留, [=](auto& 项) { return 项.second.格号 == 格号; }));
	};
	const int 上限 = 物品->获取最大堆叠数量();
	int 目标 = -1, 空格 = -1;
	for (auto [起, 止] : 接收区(*物品))
		for (int 格号 = 起; 格号 < 止; 格号++) {
			auto& 堆 = 格子(格号);
			if (!堆 && 空格 < 0 && 已预留(格号) == 0) 空格 = 格号;
			if (堆.物品 == 物品 && 目标 < 0 && 堆.数量 + 已预留(格号) < 上限) 目标 = 格号;
		}
	if (目标 < 0) 目标 = 空格;
	if (目标 < 0 && !有空圣遗物槽(*物品)) return 失败<场景物品预留>("inventory_full", 已满);

	场景物品预留 答;
	答.reservation_id = ++_预留序号;
	if (auto 显示 = ancestor<背包显示>()) 答.target_control = 显示->获取场景物品飞行目标(目标);
	_预留[答.reservation_id] = {目标, 物品};
	return 答;
}

bool 背包::完成接收场景物品(int 预留标识) {
	auto 项 = _预留.extract(预留标识);
	if (!项) return false;
	auto 结果 = 尝试添加物品(项.mapped().物品);
	if (!结果) {
		提醒玩家(*this, 结果.message);
		return false;
	}
	auto 显示 = ancestor<背包显示>();
	const int 飞向 = 项.mapped().格号;
	if (显示 && 结果.格号 >= 0) 显示->播放场景物品格子弹跳(飞向 >= 0 ? 飞向 : 结果.格号);
	return true;
}

// --- The miracle row

std::vector<Res<MiracleItemResource>> 背包::获取已装备奇迹物槽位() const {
	std::vector<Res<MiracleItemResource>> 槽位;
	for (auto& 堆 : 奇迹格子()) 槽位.push_back(堆.物品.as<MiracleItemResource>());
	return 槽位;
}

std::vector<Res<MiracleItemResource>> 背包::获取已装备奇迹物列表() const {
	auto 列表 = 获取已装备奇迹物槽位();
	std::erase(列表, nullptr);
	return 列表;
}

bool 背包::消耗已装备奇迹物(const MiracleItemResource& 物品) {
	for (auto& 堆 : std::span(_格子).last(奇迹格数)) {
		auto 奇迹物 = 堆.物品.as<MiracleItemResource>();
		if (!奇迹物) continue;
		if (奇迹物.get() != &物品 && (物品.path().empty() || 奇迹物->path() != 物品.path())) continue;
		堆 = {};
		已变化();
		return true;
	}
	return false;
}

// Updates the miracle row at most once in a frame, however many changes there are.
void 背包::排队更新奇迹栏() {
	if (std::exchange(_奇迹栏待更新, true)) return;
	defer([this] {
		_奇迹栏待更新 = false;
		更新奇迹栏();
	});
}

void 背包::更新奇迹栏() const {
	if (auto 栏 = singleton<奇迹栏>(*this)) 栏->设置已装备奇迹物槽位(获取已装备奇迹物槽位());
}

void 背包::enter() {
	join_group(组名);
	排队更新奇迹栏();
}

void 背包::exit() {
	if (auto 栏 = singleton<奇迹栏>(*this)) 栏->设置已装备奇迹物槽位({});
}

// --- Saves

Value::Dict 背包::导出物品(const 物品堆& 堆) const {
	if (!堆) return {};
	Value::Dict 条目{{"item_id", 标识(*堆.物品)}, {"resource_path", 堆.物品->path()}, {"quantity", 堆.数量}};
	if (auto 圣遗物 = 堆.物品.as<RelicResource>()) 条目.set("relic_instance", 圣遗物->导出实例数据());
	if (auto 奇迹物 = 堆.物品.as<MiracleItemResource>()) 条目.set("miracle_instance_id", 奇迹物->持有实例标识);
	return 条目;
}

Value 背包::导出本局存档() const {
	Value::List 普通, 奇迹, 等待;
	for (auto& 堆 : 普通格子()) 普通.push_back(导出物品(堆));
	for (auto& 堆 : 奇迹格子()) 奇迹.push_back(导出物品(堆));
	for (auto& 堆 : _等待空位) 等待.push_back(导出物品(堆));
	return Value::Dict{{"normal_slots", std::move(普通)},
	                   {"miracle_slots", std::move(奇迹)},
	                   {"waiting_items", std::move(等待)},
	                   {"quickbar_slots", 快捷.导出()}};
}

Res<物品定义> 背包::查找存档物品(const Value& 条目) const {
	auto 目录 = singleton<物品目录>(*this);
	auto 物品 = 目录 ? 目录->获取物品(Id(条目.get("item_id", ""))) : nullptr;
	return 物品 ? 物品 : tree()->resources().load<物品定义>(Id(条目.get("resource_path", "")));
}

操作结果 背包::读出格子(const Value& 条目, bool 奇迹格, 物品堆& 到) const {
	if (!条目.as_dict() || 条目.as_dict()->empty()) return {};
	auto 物品 = 查找存档物品(条目);
	if (!物品) return 失败("missing_item_resource");
	if (奇迹格 && !物品->是否为奇迹物) return 失败("normal_item_in_miracle_slot");
	auto 数量 = 读取整数(条目, "quantity", 1);
	if (!数量 || *数量 < 1 || *数量 > 物品->获取最大堆叠数量()) return 失败("invalid_item_quantity");
	物品 = 自有实例(物品);
	if (auto 奇迹物 = 物品.as<MiracleItemResource>()) {
		auto& 实例 = 条目["miracle_instance_id"];
		if (!实例.is_null() && !实例.as_text()) return 失败("invalid_miracle_instance_id");
		if (实例.as_text() && !实例.as_text()->empty()) 奇迹物.edit().持有实例标识 = *实例.as_text();
	}
	if (auto 圣遗物 = 物品.as<RelicResource>()) {
		auto& 实例 = 条目["relic_instance"];
		if (auto 结果 = 圣遗物.edit().导入实例数据(实例.is_null() ? Value::Dict() : 实例); !结果) return 结果;
	}
	到 = {物品, int(*数量)};
	return {};
}

操作结果 背包::读出(const Value& 快照, 全部格子& 到, std::vector<物品堆>& 等待空位) const {
	if (快照.is_null()) return {}; // the run was saved by a version without a backpack
	auto 普通 = 快照["normal_slots"].as_list(), 奇迹 = 快照["miracle_slots"].as_list();
	if (!普通 || !奇迹 || 普通->size() != 普通格数 || 奇迹->size() != 奇迹格数)
		return 失败("inventory_slot_count_mismatch");
	for (int 格号 = 0; 格号 < 总格数; 格号++) {
		auto& 条目 = 是奇迹格(格号) ? (*奇迹)[std::size_t(格号 - 普通格数)] : (*普通)[std::size_t(格号)];
		if (auto 结果 = 读出格子(条目, 是奇迹格(格号), 到[std::size_t(格号)]); !结果) return 结果;
	}
	if (auto 等待 = 快照["waiting_items"].as_list()) // missing in older saves
		for (auto& 条目 : *等待)
			if (auto 结果 = 读出格子(条目, false, 等待空位.emplace_back()); !结果) return 结果;
	return 快捷.验证(快照);
}

操作结果 背包::验证本局存档(const Value& 快照) const {
	全部格子 不用;
	std::vector<物品堆> 也不用;
	return 读出(快照, 不用, 也不用);
}

操作结果 背包::导入本局存档(const Value& 快照) {
	全部格子 新的;
	std::vector<物品堆> 等待空位;
	if (auto 结果 = 读出(快照, 新的, 等待空位); !结果) return 结果;
	_格子 = std::move(新的);
	_等待空位 = std::move(等待空位);
	快捷.导入(快照);
	已变化();
	更新奇迹栏(); // not deferred, because the state of the miracle items is loaded right after this
	if (auto 图鉴 = singleton<物品图鉴>(*this))
		for (auto& 堆 : _格子)
			if (堆) 图鉴->发现物品(*堆.物品);
	return {};
}
