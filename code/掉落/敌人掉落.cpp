#include "code/掉落/敌人掉落.h"
#include "code/audio/sound_manager.h"
#include "code/事件系统/事件进程.h"
#include "code/事件系统/难度限制.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "code/战斗/敌人难度.h"
#include "code/战斗/跳字显示.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/掉落/coin_pool.h"
#include "code/掉落/item_drop_entry.h"
#include "code/掉落/world_item_base.h"
#include "code/掉落/掉落池.h"
#include "code/掉落/掉落货币.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_resource.h"
#include "code/物品/relic_resource.h"
#include "code/物品/物品目录.h"
#include "code/物品/装备组件.h"
#include "engine/data/resources.h"
#include "engine/system/random.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

namespace {
constexpr Id 默认物品场景 = "objects/道具/item/物品基类";

// The chance that an enemy drops a relic in these stages of the run. In all other stages the pool's own chance is used.
constexpr std::pair<Id, double> 圣遗物阶段掉落概率[] = {
    {"early", 0.02}, {"early_mid", 0.015}, {"mid_late", 0.01}, {"late", 0.005}};

int 取整(double 数值) { return int(round_to_int(数值)); }

Res<PackedScene> 世界场景(const 物品定义& 物品, Tree& 树) {
	auto 装备 = dynamic_cast<const EquipmentResource*>(&物品);
	auto& 场景 = 装备 ? 装备->局内物品场景 : 物品.对应节点;
	return 场景 ? 场景 : 树.resources().load<PackedScene>(默认物品场景);
}
}

struct 敌人掉落::掉落物 {
	std::unique_ptr<Node2D> 节点;
	Vec2 位置, 速度;
	Res<物品定义> 物品; // null if this is a coin
	bool 通知奇迹 = false;
};

struct 敌人掉落::命中条目 {
	Res<ItemDropEntry> 条目;
	Res<物品定义> 物品;
	Id 衰减标识;
	int 数量 = 0;
};

敌人掉落::敌人掉落(敌人& 死者, const Record& 攻击数据)
    : _死者(死者), _攻击数据(攻击数据), _树(*死者.tree()), _随机(_树.random()), _目录(singleton<物品目录>(死者)),
      _击杀者(查找攻击者(攻击数据)) {
	if (_击杀者) _击杀者伙伴 = 战斗伙伴::寻找(*_击杀者);
}

敌人掉落::~敌人掉落() = default;

void 敌人掉落::结算() {
	if (_死者.是否提供击杀收益) {
		发放击杀收益();
		掉落货币堆(抽取金币数量(_死者, _随机) + _死者.额外金币, _死者.金币掉落场景, CoinPool::默认金币场景);
		auto 统计 = singleton<Global_stats>(_死者);
		if (统计 && _死者.是否广播击败事件)
			掉落货币堆(统计->判定渡鸦铜币掉落数量(_死者), _死者.渡鸦铜币掉落场景, CoinPool::默认渡鸦铜币场景);
		掉落条目物品();
		掉落奇迹物();
		掉落圣遗物();
		掉落奇迹晶石();
		放入世界();
	}
	auto 游戏 = singleton<Game>(_死者);
	if (游戏 && _死者.是否广播击败事件) 游戏->提交敌人被击败(_死者, _攻击数据);
}

// --- Experience and business income

void 敌人掉落::发放击杀收益() {
	if (!_击杀者) return;
	auto 击杀者身体 = dynamic_cast<Node2D*>(_击杀者.get());
	Vec2 位置 = (击杀者身体 ? 击杀者身体 : &_死者)->world_position();
	bool 有人获得 = false;
	for (Node2D& 角色 : 在场英雄<Node2D>(_树)) {
		auto 属性 = 角色.child<Stats>("Stats");
		auto 等级 = 角色.child<LevelNode>("Level_node");
		if (!属性 || !等级) continue;
		auto 装备 = 属性->获取伙伴().装备;
		int 经验 = 取整(_死者.掉落经验值 * (装备 ? 装备->获取经验收益倍率() : 1));
		if (经验 <= 0) continue;
		有人获得 = true;
		等级->增加经验(经验);
		if (_击杀者 != &角色) continue;
		跳字层 层;
		auto 受击框 = 角色.child<HurtBox>("HurtBox");
		Vec2 跳字位置 = 角色.world_position() + (受击框 ? 受击框->伤害跳字偏移 : Vec2{});
		if (auto 显示 = 层.寻找(角色)) 显示->create_exp_effect(经验, 层.换算(跳字位置));
	}
	if (有人获得) 播放音效(_死者, "SFX_REWARD_EXP_PICKUP", 位置, -1, 0, 80);

	auto 装备 = _击杀者伙伴.装备;
	int 产出 = 取整(_死者.掉落经营产出 * (装备 ? 装备->获取经营产出倍率() : 1));
	auto 全局 = singleton<GlobalData>(_死者);
	if (产出 > 0 && 全局) 全局->增加经营产出(产出);
}

// --- Coins

int 敌人掉落::抽取金币数量(const 敌人掉落字段& 字段, Random& 随机) {
	double 少量 = 字段.金币少量掉落概率, 大量 = 字段.金币大量掉落概率;
	if (少量 + 大量 > 0) {
		double 抽取 = 随机.real();
		return 抽取 < 少量 ? 字段.金币少量掉落数量 : 抽取 < 少量 + 大量 ? 字段.金币大量掉落数量 : 0;
	}
	auto [最小, 最大] = std::minmax({字段.金币最小掉落数量, 字段.金币最大掉落数量});
	if (最小 == 最大) return 最小;
	int 峰值 = std::clamp(字段.金币正态分布峰值, 最小, 最大);
	double 标准差 = std::max(std::max(峰值 - 最小, 最大 - 峰值) / 3.0, 0.35);
	int 数量 = 0;
	for (int i = 0; i < 25; i++) {
		数量 = 取整(随机.normal(峰值, 标准差));
		if (数量 >= 最小 && 数量 <= 最大) return 数量;
	}
	return std::clamp(数量, 最小, 最大);
}

// Drops only a few coins, which share the whole value.
void 敌人掉落::掉落货币堆(int 数量, const Res<PackedScene>& 场景, Id 默认场景) {
	if (数量 <= 0 || !_死者.parent()) return;
	Vec2 位置 = _死者.world_position() + _死者.金币出生偏移;
	播放音效(_死者, "SFX_REWARD_COIN_DROP", 位置, 0, 0, 100);
	auto 货币场景 = 场景 ? 场景 : _树.resources().load<PackedScene>(默认场景);
	int 个数 = std::min(数量, std::max(_死者.单种货币表现实体上限, 1));
	for (int i = 0; i < 个数; i++) {
		auto 货币 = 创建货币(货币场景, _死者);
		if (!货币) continue;
		货币->拾取价值 = 数量 / 个数 + (i < 数量 % 个数 ? 1 : 0);
		货币->set_scale(_死者.金币掉落缩放);
		double 角度 = _随机.real(_死者.金币喷射最小角度, _死者.金币喷射最大角度) * std::numbers::pi / 180;
		double 速度 = _随机.real(_死者.金币喷射最小速度, _死者.金币喷射最大速度);
		_掉落物.push_back({std::move(货币), 位置, Vec2{速度, 0}.rotated(角度)});
	}
}

std::unique_ptr<掉落货币> 敌人掉落::创建货币(const Res<PackedScene>& 场景, const Node& 节点) {
	auto 池 = singleton<CoinPool>(节点);
	if (auto 货币 = 池 ? 池->取出货币实例(场景) : nullptr) return 货币;
	return 场景 ? 场景->make<掉落货币>() : nullptr;
}

// --- Items of the drop table

void 敌人掉落::掉落条目物品() {
	if (!_死者.parent()) return;
	std::vector<命中条目> 命中列表;
	for (auto& 条目 : _死者.掉落物品列表)
		if (auto 命中 = 判定条目(条目)) 命中列表.push_back(std::move(*命中));
	if (auto 上限 = std::size_t(std::max(_死者.最大掉落数量, 0)); 上限 > 0 && 命中列表.size() > 上限) {
		_随机.shuffle(命中列表);
		命中列表.resize(上限);
	}
	for (auto& 命中 : 命中列表) {
		bool 已掉落 = false;
		for (int i = 0; i < 命中.数量; i++)
			已掉落 |= 抛出物品(命中.物品, 方向::身后, 命中.条目->spawn_offset, 命中.条目->initial_velocity);
		if (已掉落 && _目录) _目录->记录掉落衰减(命中.衰减标识);
	}
}

std::optional<敌人掉落::命中条目> 敌人掉落::判定条目(const Res<ItemDropEntry>& 条目) const {
	if (!条目) return {};
	命中条目 命中{.条目 = 条目};
	if (_目录 && !条目->item_id.empty()) 命中.物品 = _目录->获取物品(条目->item_id);
	if (!命中.物品) 命中.物品 = 条目->item_resource;
	if (!命中.物品) return {};
	命中.衰减标识 = 条目->item_id;
	if (_目录 && 命中.衰减标识.empty()) 命中.衰减标识 = _目录->获取物品标识(*命中.物品);
	if (!_随机.chance(条目概率(命中))) return {};
	命中.数量 = 条目->获取数量(_随机);
	if (_击杀者伙伴.技能)
		命中.数量 += std::max(_击杀者伙伴.技能->获取物品掉落额外数量(_死者, *条目, *命中.物品, _攻击数据), 0);
	return 命中.数量 > 0 ? std::optional(std::move(命中)) : std::nullopt;
}

// Starts with the entry's own chance. Several effects then change it one after the other, always within 0 and 1.
double 敌人掉落::条目概率(const 命中条目& 命中) const {
	auto 界内 = [](double 概率) { return std::clamp(概率, 0.0, 1.0); };
	double 概率 = 命中.条目->drop_chance;
	if (_目录 && !命中.衰减标识.empty()) 概率 = 界内(_目录->应用掉落概率衰减(概率, 命中.衰减标识));
	if (_击杀者伙伴.技能) 概率 = 界内(概率 * _击杀者伙伴.技能->获取物品掉落概率倍率(_死者, *命中.条目, _攻击数据));
	if (!是经济物品(*命中.物品)) return 概率;
	if (auto 奇迹 = singleton<奇迹结算>(_死者)) 概率 = 界内(概率 + std::max(奇迹->获取经济物掉落概率总加成(), 0.0));
	if (auto 难度 = 敌人难度::获取当前难度配置(_死者)) 概率 = 界内(概率 * 难度->怪物经济物掉落概率倍率);
	return 概率;
}

bool 敌人掉落::是经济物品(const 物品定义& 物品) const { return _目录 && _目录->是经济物品(物品); }

// --- One item out of a pool

void 敌人掉落::掉落奇迹物() {
	auto& 池 = _死者.奇迹物掉落池;
	if (!池 || !_随机.chance(_死者.使用池默认概率 ? 池->获取默认掉落概率() : _死者.奇迹物掉落概率)) return;
	auto 难度 = singleton<难度限制>(_死者);
	抛出物品(从池抽取(*池, [&](const 物品定义& 物品,
	                           Id 标识) { return 物品.是否为奇迹物 && !(难度 && 难度->是否难度排除物品(标识)); }),
	         方向::身后);
}

void 敌人掉落::掉落圣遗物() {
	auto& 池 = _死者.圣遗物掉落池;
	if (!池) return;
	double 概率 = 池->获取默认掉落概率();
	if (auto 进程 = singleton<事件进程>(_死者))
		for (auto& [阶段, 阶段概率] : 圣遗物阶段掉落概率)
			if (阶段 == 进程->获取当前编排阶段标识()) 概率 = 阶段概率;
	if (!_随机.chance(概率)) return;
	auto 是圣遗物 = [](const 物品定义& 物品, Id) { return dynamic_cast<const RelicResource*>(&物品) != nullptr; };
	抛出物品(从池抽取(*池, 是圣遗物), 方向::身后);
}

template <class 条件> Res<物品定义> 敌人掉落::从池抽取(const 掉落池& 池, 条件 可掉落) const {
	if (!_目录) return nullptr;
	auto 候选 = _目录->获取全部物品();
	std::vector<double> 权重;
	for (auto& 物品 : 候选) {
		Id 标识 = _目录->获取物品标识(*物品);
		权重.push_back(_目录->已投放(标识) && 可掉落(*物品, 标识) ? 池.获取品质权重(物品->稀有度等级) : 0);
	}
	auto 抽中 = _随机.pick(权重);
	return 抽中 ? 候选[*抽中] : nullptr;
}

void 敌人掉落::掉落奇迹晶石() {
	auto 统计 = singleton<Global_stats>(_死者);
	if (_死者.奇迹晶石物品 && 统计 && 统计->尝试判定Boss奇迹晶石掉落(_死者)) 抛出物品(_死者.奇迹晶石物品, 方向::原地);
}

// --- Into the world

bool 敌人掉落::抛出物品(const Res<物品定义>& 物品, 方向 出生方向, Vec2 出生偏移, Vec2 附加速度) {
	auto 场景 = 物品 && _死者.parent() ? 世界场景(*物品, _树) : nullptr;
	auto 节点 = 场景 ? 场景->make<Node2D>() : nullptr;
	if (!节点) return false;
	Vec2 位置 = _死者.world_position() + _死者.物品爆出中心偏移 + 出生偏移;
	if (出生方向 == 方向::身后) {
		double 散布 = _死者.物品出生水平散布;
		位置.x += 身后符号() * std::max(_死者.物品身后出生偏移 + _随机.real(-0.25 * 散布, 散布), 0.0);
	}
	_掉落物.push_back({std::move(节点), 位置, 物品喷射速度() + 附加速度, 物品, 是经济物品(*物品)});
	return true;
}

Vec2 敌人掉落::物品喷射速度() const {
	double 水平 = _随机.real(_死者.物品喷射最小水平速度, _死者.物品喷射最大水平速度) +
	              _随机.real(-_死者.物品喷射水平散布, _死者.物品喷射水平散布);
	double 上抛 = _随机.real(_死者.物品喷射最小上抛速度, _死者.物品喷射最大上抛速度);
	return {身后符号() * std::max(水平, 0.0), -上抛};
}

double 敌人掉落::身后符号() const {
	Node2D* 英雄 = 领队(_树);
	if (double 距离 = 英雄 ? _死者.world_position().x - 英雄->world_position().x : 0; 距离 != 0)
		return 距离 > 0 ? 1 : -1;
	double 朝向 = _死者.移动节点 ? _死者.移动节点->获取朝向符号() : 0;
	if (朝向 == 0 && _死者.图形节点) 朝向 = _死者.图形节点->scale().x;
	return 朝向 < 0 ? 1 : -1;
}

void 敌人掉落::放入世界() {
	if (_掉落物.empty()) return;
	auto 全部 = std::make_shared<std::vector<掉落物>>(std::move(_掉落物));
	auto 放入 = [全部, 世界 = Ref<Node>(_死者.parent()), 池 = Ref<CoinPool>(singleton<CoinPool>(_死者))] {
		for (auto& 掉落 : *全部)
			if (世界.alive() && 世界->in_tree())
				放入一件(掉落, *世界);
			else if (auto 货币 = dynamic_cast<掉落货币*>(掉落.节点.get()); 货币 && 货币->池托管 && 池) {
				掉落.节点.release();
				池->归还(std::unique_ptr<掉落货币>(货币));
			}
	};
	// Deferred at the root, since the root outlives the battle's world. If that world is gone by then, the coins must
	// still return to their pool.
	_树.defer(_树.root(), std::move(放入));
}

bool 敌人掉落::抛出(const Res<物品定义>& 物品, Node& 世界, Vec2 位置, Vec2 速度) {
	auto 节点 = 世界场景(*物品, *世界.tree())->make<Node2D>();
	if (!节点) return false;
	掉落物 掉落{std::move(节点), 位置, 速度, 物品};
	放入一件(掉落, 世界);
	return true;
}

bool 敌人掉落::抛出货币(const Res<PackedScene>& 场景, int 价值, Node& 世界, Vec2 位置) {
	auto 货币 = 创建货币(场景, 世界);
	if (!货币) return false;
	货币->拾取价值 = 价值;
	货币->set_scale(敌人掉落字段().金币掉落缩放);
	掉落物 掉落{std::move(货币), 位置, {}};
	放入一件(掉落, 世界);
	return true;
}

void 敌人掉落::放入一件(掉落物& 掉落, Node& 世界) {
	auto 场景物品 = dynamic_cast<WorldItemBase*>(掉落.节点.get());
	if (场景物品) 场景物品->设置物品资源(掉落.物品); // before it enters the world, where its outline gets its colour
	Node2D& 节点 = 世界.add(std::move(掉落.节点));
	节点.set_world_position(掉落.位置);
	节点.reset_interpolation();
	if (场景物品) {
		场景物品->设置初始速度(掉落.速度);
	} else if (auto 身体 = dynamic_cast<MovingBody*>(&节点))
		身体->velocity = 掉落.速度;
	auto 奇迹 = 掉落.通知奇迹 ? singleton<奇迹结算>(节点) : nullptr;
	if (奇迹) 奇迹->通知经济物实际掉落();
}
