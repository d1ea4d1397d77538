#include "code/事件系统/遭遇执行.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/treasure_chest_event_resource.h"
#include "code/事件系统/事件提示.h"
#include "code/事件系统/宝箱执行.h"
#include "code/事件系统/战斗悬赏.h"
#include "code/事件系统/站点执行.h"
#include "code/图鉴/敌人图鉴.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/在场.h"
#include "code/战斗/永久货币敌人.h"
#include "code/掉落/miracle_crystal_world_item.h"
#include "code/核心/game.h"
#include "code/物品/装备组件.h"
#include "engine/draw/camera.h"
#include "engine/physics/moving_body.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"

namespace {
constexpr double 重复出生间距 = 42;
// A new enemy appears further out, in steps of 避让横距 px, if somebody already stands where it should appear.
constexpr double 避让横距 = 28, 避让同排高度 = 40;
constexpr int 避让最大步数 = 24;
// The leader never turns back. Enemies who are so many px behind him are out of his reach and off the screen.
constexpr double 甩在身后距离 = 400;

// Whether the enemy leaps, dashes, charges or does another trick. If it were moved meanwhile, it would rush back to its
// old target, through all heroes on the way.
bool 正在出招(const Node2D& 敌人) {
	auto 移动 = 敌人.child<BasicMoveNode>("Basic_move_node");
	return 移动 && (移动->是否正在跳击() || 移动->是否特殊位移中() || 移动->是否事件锁定());
}
}

// --- An event

Task<bool> 遭遇执行::执行事件(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌) {
	if (!事件资源) co_return true;
	const std::string 名称 = 事件资源->获取提示文本();
	if (!事件资源->是否有效()) {
		_系统.调试日志("事件 %s 无有效配置，已跳过。", 名称.c_str());
		co_return true;
	}
	if (!_系统.获取存活领队()) co_return false;

	清空当前事件();
	auto& 状态 = _系统.状态;
	状态.当前事件 = 事件资源;
	状态.当前事件已交战 = 状态.敌人已全部登场 = false;
	状态.当前事件运行序号++;
	_召唤序号 = 0;
	_系统.事件开始(*事件资源);
	_系统.提示->显示(名称);
	_系统.提示->尝试播放寒暄(*事件资源);
	_系统.调试日志("开始事件: %s (等级 %d)", 名称.c_str(), 事件资源->事件等级);

	bool 已完成 = co_await _系统.等待(事件资源->开始前等待, 场景令牌) && co_await 播放(事件资源, 场景令牌);
	if (!_系统.场景令牌有效(场景令牌)) co_return false;
	if (!已完成) {
		if (!_系统.获取存活领队()) co_return false;
		log_warning("[EventSystem] 事件 %s 没有正常结束，已跳过。", 名称.c_str());
	}
	_系统.调试日志("完成事件: %s", 名称.c_str());
	_系统.事件完成(*事件资源);
	if (!_系统.场景令牌有效(场景令牌)) co_return false;
	清空当前事件();
	co_return true;
}

Task<bool> 遭遇执行::播放(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌) {
	Ref<Node2D> 领队 = _系统.获取领队();
	if (auto 宝箱 = 事件资源.as<TreasureChestEventResource>())
		co_return co_await _系统.宝箱->执行(宝箱, 领队, 场景令牌);
	if (auto 站点 = 事件资源.as<StationEventResource>()) co_return co_await _系统.站点->执行(站点, 领队, 场景令牌);

	_系统.悬赏->开始当前战斗悬赏();
	bool 已完成 = co_await 执行遭遇(事件资源, 场景令牌) && co_await _系统.悬赏->结算当前战斗悬赏(场景令牌);
	// If the scene has changed, 当前战斗悬赏 no longer belongs to this fight.
	if (_系统.场景令牌有效(场景令牌)) _系统.悬赏->清除当前战斗悬赏();
	co_return 已完成;
}

void 遭遇执行::清空当前事件() {
	auto& 状态 = _系统.状态;
	状态.当前事件 = nullptr;
	状态.当前事件场景节点 = nullptr;
	状态.当前事件敌人.clear();
	_身后敌人.clear();
	_有永久货币Boss = false;
}

// --- A fight

Task<bool> 遭遇执行::执行遭遇(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌) {
	auto& 状态 = _系统.状态;
	auto 条目列表 = 事件资源->获取有效敌人生成列表();
	for (int i = 0; i < int(条目列表.size()); i++) {
		auto& 条目 = *条目列表[std::size_t(i)];
		if (!co_await _系统.等待(事件资源->获取指定索引最终生成延迟(i, 条目), 场景令牌)) co_return false;
		if (!std::exchange(状态.当前事件已交战, true)) _系统.敌人交战开始(*事件资源);
		for (int 重复 = 0, 次数 = _系统.悬赏->获取当前悬赏敌人生成次数(); 重复 < 次数; 重复++) {
			auto 敌人 = 生成敌人(条目, 重复);
			if (!敌人) continue;
			标记每日任务键(*敌人, std::to_string(i) + ":" + std::to_string(重复));
			加入当前事件(*敌人);
		}
	}
	状态.敌人已全部登场 = !状态.当前事件敌人.empty();
	if (状态.敌人已全部登场) co_return co_await 等待当前事件清场(场景令牌);
	_系统.悬赏->恢复当前悬赏到下一场战斗();
	_系统.调试日志("事件敌人生成失败，本次悬赏保留到下一场有效敌人遭遇。");
	co_return true;
}

Task<bool> 遭遇执行::等待当前事件清场(std::uint64_t 场景令牌) {
	while (_系统.场景令牌有效(场景令牌) && _系统.获取存活领队()) {
		std::erase_if(_系统.状态.当前事件敌人, [](auto& 敌人) { return !敌人.alive(); });
		if (有存活敌人()) {
			if (!co_await _系统.等待(0.15, 场景令牌)) co_return false;
			continue;
		}
		if (!co_await 等待击败收益(场景令牌)) co_return false;
		if (有存活敌人()) continue; // the death of an enemy may have summoned others
		co_return !_有永久货币Boss || co_await 等待拾取永久货币(场景令牌);
	}
	co_return false;
}

bool 遭遇执行::有存活敌人() const {
	return std::ranges::any_of(_系统.状态.当前事件敌人, [](auto& 敌人) { return 仍存活(敌人.get()); });
}

// Returns whether rewards for dead enemies are still to be paid. Some enemies ask Game for their rewards only one step
// after their health has reached 0. So the enemies themselves are checked as well.
bool 遭遇执行::有未付收益() const {
	auto game = singleton<Game>(_系统);
	if (game && (game->是否有待处理死亡收益结算() || game->是否有待处理敌人击败批次())) return true;
	return std::ranges::any_of(_系统.状态.当前事件敌人, [](auto& 敌人) {
		auto 收益 = dynamic_cast<可结算死亡收益*>(敌人.alive());
		return 收益 && !仍存活(敌人.get()) && !收益->死亡收益已结算();
	});
}

Task<bool> 遭遇执行::等待击败收益(std::uint64_t 场景令牌) {
	while (有未付收益())
		if (!co_await _系统.等待一帧(场景令牌)) co_return false;
	co_return _系统.场景令牌有效(场景令牌);
}

// The party has three seconds to walk over the crystals that a boss has left; then they come by themselves.
Task<bool> 遭遇执行::等待拾取永久货币(std::uint64_t 场景令牌) {
	if (!co_await _系统.等待(0.1, 场景令牌)) co_return false;
	for (double 已等待 = 0; 已等待 < 3; 已等待 += 0.05) {
		if (_系统.tree()->group_size(MiracleCrystalWorldItem::分组) == 0) co_return true;
		if (!co_await _系统.等待(0.05, 场景令牌)) co_return false;
	}
	_系统.tree()->each_in_group(MiracleCrystalWorldItem::分组, [](Node& 节点) {
		if (auto 晶石 = dynamic_cast<MiracleCrystalWorldItem*>(&节点)) 晶石->强制吸取();
	});
	co_return _系统.场景令牌有效(场景令牌);
}

// --- Enemies

Node2D* 遭遇执行::生成敌人(const EncounterSpawnEntry& 条目, int 重复索引) {
	Node2D* 领队 = _系统.获取领队();
	Node* 父节点 = 领队 ? 获取生成父节点(*领队) : nullptr;
	auto 新敌人 = 父节点 && 条目.敌人场景 ? 条目.敌人场景->make<Node2D>() : nullptr;
	if (!新敌人) return nullptr;

	新敌人->set_scale(条目.获取最终缩放(_系统.敌人默认缩放));
	if (!条目.生成后节点名.empty()) 新敌人->set_name(条目.生成后节点名);
	const double 方向 = 获取出生方向符号(条目);
	Vec2 位置 = 获取生成位置(*领队, 条目);
	位置.x += 方向 * 重复出生间距 * 重复索引;
	// In a long fight, the row of those who wait for their turn reaches as far as here. An enemy who appeared among them
	// would share somebody's place until one of them dies.
	位置 = 避开存活敌人(位置, 方向 < 0);
	auto& 敌人 = 放入世界(std::move(新敌人), *父节点, 位置);
	_系统.调试日志("生成敌人: %s, 位置: (%g, %g)", 敌人.name().c_str(), 位置.x, 位置.y);
	准备新敌人(敌人);
	if (auto 图鉴 = singleton<敌人图鉴>(_系统)) 图鉴->注册敌人发现(条目);
	return &敌人;
}

void 遭遇执行::准备新敌人(Node2D& 敌人) {
	if (!敌人.in_group(_系统.敌人组名)) 敌人.join_group(_系统.敌人组名);
	if (_系统.自动关闭敌人状态调试) set_field(敌人, "输出状态调试", false); // only some kinds have this field
	Node2D* 领队 = _系统.获取领队();
	if (auto 装备 = 领队 ? 领队->child<装备组件>("Equip_node") : nullptr) 装备->处理怪物生成(敌人);
	_系统.悬赏->应用当前战斗悬赏到敌人(敌人);
}

void 遭遇执行::加入当前事件(Node2D& 敌人) {
	_系统.状态.当前事件敌人.push_back(敌人);
	auto 货币敌人 = dynamic_cast<永久货币敌人*>(&敌人);
	if (货币敌人 && 货币敌人->是Boss()) _有永久货币Boss = true;
}

bool 遭遇执行::注册召唤敌人(Node2D& 敌人) {
	auto& 状态 = _系统.状态;
	if (!状态.当前事件 || 敌人.freeing()) return false;
	if (std::ranges::find(状态.当前事件敌人, Ref<Node2D>(敌人)) != 状态.当前事件敌人.end()) return true;
	标记每日任务键(敌人, "summon:" + std::to_string(_召唤序号++));
	加入当前事件(敌人);
	准备新敌人(敌人);
	_系统.调试日志("注册当前事件召唤敌人: %s", 敌人.name().c_str());
	return true;
}

void 遭遇执行::标记每日任务键(Node2D& 敌人, const std::string& 来源) const {
	if (auto& 上下文 = _系统.状态.上下文)
		敌人.store().set(每日任务Boss键, Id(上下文->run_id + ":" + 上下文->event_instance_id + ":" + 来源));
}

// --- Placing nodes

Node* 遭遇执行::获取生成父节点(const Node2D& 角色) const {
	return 角色.parent() ? 角色.parent() : _系统.tree()->current_scene();
}

Node2D& 遭遇执行::放入世界(std::unique_ptr<Node2D> 节点, Node& 父节点, Vec2 世界位置) {
	auto 载体 = dynamic_cast<CanvasNode*>(&父节点);
	if (!载体) 载体 = 父节点.ancestor<CanvasNode>();
	节点->set_position(载体 ? 载体->to_local(世界位置) : 世界位置);
	return 父节点.add(std::move(节点));
}

std::optional<Rect> 遭遇执行::获取镜头可见区域() const {
	auto 镜头 = Camera::of(*_系统.tree());
	return 镜头 ? std::optional(镜头->visible_area()) : std::nullopt;
}

double 遭遇执行::获取出生方向符号(const EncounterSpawnEntry& 条目) const {
	return 条目.获取出生方向符号(_系统.默认出生方向 == DefaultSpawnDirection::LEFT ? -1 : 1);
}

Vec2 遭遇执行::获取生成位置(const Node2D& 领队, const EncounterSpawnEntry& 条目) const {
	const double 方向 = 获取出生方向符号(条目), 距离 = 条目.获取最终出生距离(_系统.敌人默认出生距离);
	const Vec2 起点 = 领队.world_position();
	Vec2 位置 = 起点 + Vec2{距离 * 方向, 0} + 条目.出生位置偏移;
	if (auto 可见 = 获取镜头可见区域(); 可见 && 可见->contains(位置))
		位置.x = 方向 > 0 ? 可见->end().x + _系统.镜头外额外缓冲距离 : 可见->position.x - _系统.镜头外额外缓冲距离;
	if (方向 > 0) 位置.x = std::max(位置.x, 起点.x + std::max(距离, _系统.事件前方最小出生距离) + 条目.出生位置偏移.x);
	return 位置;
}

Vec2 遭遇执行::获取召唤生成位置(double 出生距离覆盖, Vec2 出生偏移, bool 朝左) const {
	Node2D* 领队 = _系统.获取领队();
	constexpr double 无穷 = std::numeric_limits<double>::infinity();
	if (!领队) return {无穷, 无穷}; // without a hero, the summoner chooses the place itself
	EncounterSpawnEntry 条目;
	条目.出生距离覆盖 = 出生距离覆盖;
	条目.出生位置偏移 = 出生偏移;
	if (朝左) 条目.出生方向 = SpawnDirection::LEFT;
	return 避开存活敌人(获取生成位置(*领队, 条目), 朝左);
}

Vec2 遭遇执行::避开存活敌人(Vec2 位置, bool 朝左) const {
	std::vector<Vec2> 同排;
	for (Node2D& 敌人 : 在场敌人<Node2D>(*_系统.tree(), _系统.敌人组名))
		if (std::abs(敌人.world_position().y - 位置.y) <= 避让同排高度) 同排.push_back(敌人.world_position());
	auto 被占 = [&](Vec2 敌人位置) { return std::abs(敌人位置.x - 位置.x) < 避让横距; };
	for (int 步数 = 0; 步数 < 避让最大步数 && std::ranges::any_of(同排, 被占); 步数++)
		位置.x += 朝左 ? -避让横距 : 避让横距;
	return 位置;
}

// --- Enemies behind the party

void 遭遇执行::检查身后敌人() {
	auto& 状态 = _系统.状态;
	bool 要检查 = _系统.启用身后敌人重新进场 && 状态.当前事件 && !状态.当前事件敌人.empty();
	Node2D* 最后角色 = 要检查 ? _系统.获取最后存活角色() : nullptr;
	if (!最后角色) return _身后敌人.clear();

	// Also moves enemies between the heroes if the leader has left them behind, for example with a dash through them.
	// Otherwise he would walk on alone for as long as the other hero fights them.
	const double 界线 = std::max(最后角色->world_position().x - _系统.身后判定距离,
	                             _系统.获取存活领队()->world_position().x - 甩在身后距离);
	const auto 现在 = _系统.tree()->clock().milliseconds();
	std::vector<身后敌人> 仍在身后;
	// Loops by index, because moving an enemy may add other enemies to this list.
	for (std::size_t i = 0; i < 状态.当前事件敌人.size(); i++) {
		Node2D* 敌人 = 状态.当前事件敌人[i].alive();
		if (!敌人 || 敌人->world_position().x >= 界线 || !仍存活(敌人)) continue;
		auto 已知 = std::ranges::find(_身后敌人, 状态.当前事件敌人[i], &身后敌人::敌人);
		const auto 开始 = 已知 != _身后敌人.end() ? 已知->开始毫秒 : 现在;
		if (!正在出招(*敌人) && double(现在 - 开始) >= _系统.身后持续时间 * 1000)
			从屏幕右侧重新进场(*敌人);
		else
			仍在身后.push_back({敌人, 开始});
	}
	_身后敌人 = std::move(仍在身后);
}

bool 遭遇执行::从屏幕右侧重新进场(Node2D& 敌人) {
	Node2D* 领队 = _系统.获取存活领队();
	if (!领队) return false;
	const Vec2 前方 = 领队->world_position();
	const double 最小距离 = _系统.事件前方最小出生距离;
	auto 可见 = 获取镜头可见区域();
	double x = 可见 ? 可见->end().x + _系统.重新进场屏幕外距离 : 前方.x + _系统.敌人默认出生距离;
	敌人.set_world_position({std::max(x, 前方.x + 最小距离), 前方.y});
	敌人.reset_interpolation();
	if (auto 身体 = dynamic_cast<MovingBody*>(&敌人)) 身体->velocity = {};
	if (auto 移动 = 敌人.child<BasicMoveNode>("Basic_move_node")) 移动->准备从右侧重新进场();
	_系统.调试日志("敌人 %s 持续位于队伍身后，已移至屏幕右侧重新进场。位置: (%g, %g)", 敌人.name().c_str(),
	               敌人.world_position().x, 敌人.world_position().y);
	return true;
}
