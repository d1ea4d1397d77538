#include "code/singletons.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "code/掉落/world_item_base.h"
#include "objects/character/兽人战士.h"
#include "objects/character/史莱姆王.h"
#include "objects/character/哥布林祭祀.h"
#include "objects/character/蝙蝠.h"
#include "tests/kit.h"

// Plays each fight of the game with two heroes who cannot lose. Only the panels of a battle are missing. The heroes win
// most fights quickly. Some fights last long enough to show the enemies' special moves: the last fight of each
// difficulty, and fights with moves that have not been seen yet.
namespace {
constexpr double 最长 = 240;                  // game seconds
constexpr double 一帧 = 6 * Tree::fixed_step; // longer frames, so that fewer have to be played
constexpr double 速战 = 40, 耐心 = 4;         // the heroes' strength in quick and in patient fights

using 遭遇 = Res<EncounterEventResource>;

std::vector<遭遇> 全部遭遇(Resources& 资源) {
	std::vector<遭遇> 全部;
	for (Id path : 资源.paths_in("objects/event/事件资源"))
		if (auto 事件 = 资源.load<EncounterEventResource>(path); 事件 && 事件->事件类型 == EventType::ENEMY)
			全部.push_back(事件);
	return 全部;
}

class 遭遇场 {
public:
	TestTree tree;

	explicit 遭遇场(double 英雄伤害倍率) {
		add_singletons(tree.root());
		系统().自动开始事件序列 = false;
		tree.change_scene("试验/战斗/英雄");
		tree.step(0.1);
		dynamic_cast<CanvasNode&>(*tree.current_scene()).set_visible(false); // drawing costs as much time as fighting
		for (主角色* 英雄 : 在场英雄(tree).列表()) {
			英雄->child<LevelNode>("Level_node")->调试禁止自动升级 = true;
			Stats& 属性 = *英雄->属性节点;
			属性.最大血量 = 属性.血量 = 1e9;
			属性.敏捷起手等待最高时间 = 属性.敏捷起手等待最低时间 = 0;
			属性.设置造成伤害倍率来源("test", 英雄伤害倍率);
		}
	}
	// Plays this fight to its end; a warning in the log is a failure.
	void 打(const 遭遇& 事件, const std::function<void()>& 每帧 = {}) {
		SCOPED_TRACE(事件->path().str());
		const auto 之前 = _log.lines().size();
		tree.random().seed(1);
		EXPECT_TRUE(系统().调试启动事件(事件));
		for (double 期限 = tree.game_time() + 最长; 系统().调试事件启动中();) {
			if (tree.game_time() > 期限) {
				ADD_FAILURE() << "it has no end";
				系统().调试停止当前事件();
			}
			tree.clock().advance(一帧);
			tree.frame(一帧);
			if (每帧) 每帧();
		}
		// Removes items that lie around, since there is no backpack to pick them up.
		for (Node* 节点 : tree.current_scene()->children())
			if (dynamic_cast<WorldItemBase*>(节点)) 节点->free_later();
		for (auto& line : std::span(_log.lines()).subspan(之前)) EXPECT_EQ(line.level, LogLevel::Info) << line.text;
	}

private:
	Event_system& 系统() { return *singleton<Event_system>(tree.root()); }
	LogCapture _log;
};
}

class Fights : public testing::TestWithParam<int> {
public:
	static constexpr int 份数 = 4; // the fights are divided among this many tests, which run in parallel
};

TEST_P(Fights, end_without_a_warning) {
	遭遇场 场(速战);
	auto 全部 = 全部遭遇(场.tree.resources());
	EXPECT_GT(全部.size(), 100);
	for (std::size_t i = std::size_t(GetParam()); i < 全部.size(); i += 份数)
		if (!全部[i]->是否通关事件) 场.打(全部[i]);
}
INSTANTIATE_TEST_SUITE_P(Shares, Fights, testing::Range(0, Fights::份数));

// --- Tricks

namespace {
template <class 种类> int 状态(const 敌人& 它) { return static_cast<const 种类&>(它).状态机->current_state(); }

// Special moves without a scene of their own. All others are recognised by the scene that they create (an effect or a
// summoned enemy), which is named in a field of the enemy.
struct 招式 {
	Id 种类, 名称;
	bool (*看到)(const 敌人&);
};
bool 冲撞中(const 敌人& 它) {
	return static_cast<const 兽人战士&>(它).获取精英冲撞状态() != 兽人战士::精英冲撞状态::待机;
}
const 招式 无场景招式[] = {
    {"objects/character/兽人战士_精英_锁子头盔_钢制阔斧", "兽人冲撞", 冲撞中},
    {"objects/character/哥布林战士_精英", "哥布林冲撞", 冲撞中},
    {"objects/character/哥布林祭祀", "法球连发",
     [](const 敌人& 它) { return static_cast<const 哥布林祭祀&>(它).是否正在连发(); }},
    {"objects/character/蝙蝠", "蝙蝠反飞", [](const 敌人& 它) { return 状态<蝙蝠>(它) == 蝙蝠::反飞; }},
    {"objects/character/史莱姆王", "史莱姆王跳击",
     [](const 敌人& 它) { return 状态<史莱姆王>(它) == 史莱姆王::跳击状态; }},
};

// All kinds of enemies in the fights, each with the scenes and moves that it has to show.
std::map<Id, std::set<Id>> 各种招式(Resources& 资源) {
	std::map<Id, std::set<Id>> 全部;
	for (Id path : 资源.paths_in("objects/event/敌人生成条目")) {
		auto 场景 = 资源.load<EncounterSpawnEntry>(path)->敌人场景;
		auto 它 = 场景->make<敌人>();
		auto& 看点 = 全部[场景->path()];
		for (auto& 字段 : 它->class_info().fields()) {
			if (字段.type->kind != FieldType::Kind::Resource) continue;
			const Value 值 = get_field(*它, 字段.name);
			if (值.as_text() && 字段.type->class_info().is(PackedScene::static_class())) 看点.insert(Id(*值.as_text()));
		}
		for (auto& 一招 : 无场景招式)
			if (一招.种类 == 场景->path()) 看点.insert(一招.名称);
	}
	return 全部;
}
}

TEST(Tricks, are_all_seen_in_the_fights) {
	遭遇场 场(耐心);
	auto 全部 = 全部遭遇(场.tree.resources());
	auto 招式表 = 各种招式(场.tree.resources());
	std::set<Id> 未见;
	for (auto& [_, 看点] : 招式表) 未见.insert(看点.begin(), 看点.end());
	EXPECT_FALSE(未见.empty());

	auto 看头 = [&](const 遭遇& 事件) {
		if (事件->是否通关事件) return std::numeric_limits<std::size_t>::max();
		std::set<Id> 看点;
		for (auto& 条目 : 事件->获取有效敌人生成列表())
			std::ranges::set_intersection(招式表[条目->敌人场景->path()], 未见, std::inserter(看点, 看点.end()));
		return 看点.size();
	};
	auto 看 = [&] {
		场.tree.root().each([&](Node& 节点) {
			if (!节点.scene_path().empty()) 未见.erase(节点.scene_path());
		});
		for (敌人& 它 : 在场敌人<敌人>(场.tree))
			for (auto& 一招 : 无场景招式)
				if (它.种类 == 一招.种类 && 一招.看到(它)) 未见.erase(一招.名称);
	};
	while (!全部.empty()) {
		auto 最多 = std::ranges::max_element(全部, {}, 看头);
		if (!看头(*最多)) break;
		场.打(*最多, 看);
		全部.erase(最多);
	}
	for (Id 名称 : 未见) ADD_FAILURE() << "nobody has seen " << 名称.str();
}
