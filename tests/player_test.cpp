/*
 * Exercises the player's profile against real save files, along with the shop goods, trade cart
 * and hero level tables that feed it. The profile tests fill a catalogue, start a tree holding a
 * save manager and the player data, then call grants and purchases and compare the returned reason
 * with the signals recorded. Starting again over the same folder shows what really reached the
 * disk, while a simulated full disk shows that a failed save leaves the amounts as they were. The
 * remaining tests need no saved profile and check configuration errors, level prices and hourly
 * earnings directly.
 */
#include "code/save_system/save_manager.h"
#include "code/shop_item/saint_blessing_data.h"
#include "code/shop_item/trade_cart_data.h"
#include "code/shop_item/可售技能.h"
#include "code/事件系统/难度限制.h"
#include "code/玩家数据/character_definition_data.h"
#include "code/玩家数据/character_progression_data.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/log.h"
#include "tests/partners.h"

namespace {
// The largest amount a grant can name, so adding it to any positive balance overflows.
constexpr auto 最大数量 = std::numeric_limits<std::int64_t>::max();

class 技能 : public 可售技能 {
public:
	技能(Id 标识, bool 主动) : 标识(标识), 主动(主动) {}
	Id 获取skill_id() const override { return 标识; }
	bool 是否主动技能() const override { return 主动; }
	Id 标识;
	bool 主动;
};

Res<ShopItem> 商品(Id 标识, 商品种类 种类, std::int64_t 铜币 = 0, std::int64_t 晶石 = 0) {
	auto 商品 = make_resource<ShopItem>();
	商品.edit().商品标识 = 标识;
	商品.edit().标题 = "商品";
	商品.edit().商品类型 = 种类;
	商品.edit().渡鸦铜币价格 = 铜币;
	商品.edit().奇迹晶石价格 = 晶石;
	return 商品;
}

// Levels are numbered from the list size before each push, so {80, 260} gives level 1 at 80 and
// level 2 at 260.
Res<ShopItem> 锁头(std::initializer_list<std::int64_t> 铜币价格) {
	auto 锁头 = 商品("锁头", 商品种类::商店锁头);
	for (auto 价格 : 铜币价格) {
		ShopItemLevelData 等级;
		等级.等级 = int(锁头->等级配置列表.size()) + 1;
		等级.渡鸦铜币价格 = 价格;
		锁头.edit().等级配置列表.push_back(等级);
	}
	return 锁头;
}

// Some titles mark items that can't be obtained: unreleased ones, ones that the difficulty excludes, and ones from an
// expansion.
struct 目录节点 : 试目录, 难度限制 {
	bool 是否未投放(Id 标识) const override { return 标识 == "未投放"; }
	bool 是拓展包物品(Id 标识) const override { return 标识.text().starts_with("拓展包"); }
	bool 拓展包物品是否已解锁(Id 标识) const override { return 标识 == "拓展包_已解锁"; }
	bool 是否难度排除物品(Id 标识) const override { return 标识 == "排除"; }
};

// A player's profile in its own folder. start() restarts the game.
class PlayerTest : public testing::Test {
protected:
	// Declared before the tree so that it is destroyed after it, and untouched by start(), which
	// is how saved data survives a restart.
	TemporaryFolder folder;
	std::vector<Res<ShopItem>> 目录;
	std::unique_ptr<Tree> tree;
	// Owned by the tree, so each start() replaces it and older pointers must not be kept.
	PlayerData* 玩家 = nullptr;
	std::vector<std::string> 信号;
	// Holds the full-disk state while it has a value. It is built on the current tree, so tests
	// end it before they call start() again.
	std::optional<FullDisk> 满盘;

	// The save manager goes in before the player data, which looks for it on being added. The
	// signals are connected last, so nothing emitted while the profile loads is recorded.
	void start() {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(folder.path);
		setup.clock = std::make_unique<Clock>();
		// A fixed time and random seed keep every run of the tests the same.
		setup.clock->replace(1'800'000'000);
		setup.random = std::make_unique<Random>(1);
		tree = std::make_unique<Tree>(std::move(setup));
		tree->root().make_child<SaveManager>("SaveManager");
		auto 数据 = std::make_unique<PlayerData>();
		// The catalogue must be set before the node is added, because it is checked at that point.
		数据->商品目录 = 目录;
		玩家 = &tree->root().add(std::move(数据));
		// Records the new balance and the change, so spending 80 out of 300 copper becomes
		// "铜币220/-80".
		auto 记下 = [this](const char* 名称) {
			return [this, 名称](std::int64_t 当前, std::int64_t 变化) {
				信号.push_back(名称 + std::to_string(当前) + "/" + std::to_string(变化));
			};
		};
		玩家->渡鸦铜币变化.connect(*玩家, 记下("铜币"));
		玩家->奇迹晶石变化.connect(*玩家, 记下("晶石"));
		玩家->商品已解锁.connect(*玩家, [this](Id 标识, Id) { 信号.push_back("解锁" + 标识.str()); });
		玩家->商品等级变化.connect(*玩家, [this](Id, std::int64_t 等级, std::int64_t 最高) {
			信号.push_back("等级" + std::to_string(等级) + "/" + std::to_string(最高));
		});
	}
	// Empties the list as it returns it, so the next check sees only later signals.
	std::vector<std::string> 取出信号() { return std::exchange(信号, {}); }
	void 磁盘已满(bool 是否) {
		if (是否)
			满盘.emplace(*tree);
		else
			满盘.reset();
	}
};

using 文本 = std::vector<std::string>;
}

TEST_F(PlayerTest, currencies_reach_the_disk_before_memory) {
	start();
	EXPECT_EQ(玩家->发放渡鸦铜币(0).reason, Id("invalid_amount"));
	EXPECT_EQ(玩家->发放奇迹晶石(-5).reason, Id("invalid_amount"));
	auto 结果 = 玩家->发放渡鸦铜币(120);
	EXPECT_TRUE(结果);
	EXPECT_EQ(结果.raven_copper, 120);
	玩家->发放奇迹晶石(3);
	EXPECT_EQ(取出信号(), (文本{"铜币120/120", "晶石3/3"}));

	// The failed grant reports the old balance of 120 and emits no signal.
	磁盘已满(true);
	结果 = 玩家->发放渡鸦铜币(1);
	EXPECT_EQ(结果.reason, Id("save_failed"));
	EXPECT_FALSE(结果.save_reason.empty());
	EXPECT_EQ(结果.raven_copper, 120);
	磁盘已满(false);
	EXPECT_EQ(玩家->发放渡鸦铜币(最大数量).reason, Id("currency_overflow"));
	EXPECT_EQ(取出信号(), 文本());

	start();
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 120);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 3);
}

TEST_F(PlayerTest, a_run_is_paid_once) {
	start();
	EXPECT_EQ(玩家->发放本局永久货币("  ", 1, 1).reason, Id("invalid_run_id"));
	EXPECT_EQ(玩家->发放本局永久货币("a", 1, -1).reason, Id("invalid_amount"));
	// A failed save must not mark the run as settled, or the retry below would pay nothing.
	磁盘已满(true);
	EXPECT_EQ(玩家->发放本局永久货币("a", 10, 0).reason, Id("save_failed"));
	磁盘已满(false);
	// Spaces around the run's name are ignored: this settles the same run that "a" names after the
	// restart.
	auto 结果 = 玩家->发放本局永久货币(" a ", 10, 0);
	EXPECT_EQ(结果.reason, Id("run_rewards_granted"));
	EXPECT_EQ(结果.granted_raven_copper, 10);
	EXPECT_EQ(取出信号(), 文本{"铜币10/10"});

	start();
	// Settling a run again counts as success but grants nothing, whatever amounts are passed.
	结果 = 玩家->发放本局永久货币("a", 99, 99);
	EXPECT_TRUE(结果 && 结果.already_settled);
	EXPECT_EQ(结果.granted_raven_copper, 0);
	EXPECT_EQ(玩家->发放本局永久货币("b", 0, 0).reason, Id("run_rewards_granted"));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 10);
	EXPECT_EQ(取出信号(), 文本());
}

TEST_F(PlayerTest, goods_are_bought_level_by_level) {
	目录 = {锁头({80, 260})};
	start();
	玩家->发放渡鸦铜币(300);
	取出信号();
	auto 结果 = 玩家->尝试购买商品(目录[0]);
	EXPECT_EQ(结果.reason, Id("purchased"));
	EXPECT_EQ(结果.item_level, 1);
	EXPECT_EQ(结果.max_level, 2);
	EXPECT_EQ(取出信号(), (文本{"铜币220/-80", "解锁锁头", "等级1/2"}));

	结果 = 玩家->尝试购买商品(目录[0]);
	EXPECT_EQ(结果.reason, Id("insufficient_currency"));
	// The second level costs 260 and 220 is left, so 40 is missing.
	EXPECT_EQ(结果.missing_raven_copper, 40);
	EXPECT_EQ(结果.missing_miracle_crystal, 0);
	玩家->发放渡鸦铜币(40);
	磁盘已满(true);
	EXPECT_EQ(玩家->尝试购买商品(目录[0]).reason, Id("save_failed"));
	EXPECT_EQ(玩家->获取商品等级("锁头"), 1);
	磁盘已满(false);
	取出信号();
	// The balance exactly equals the price, which is enough. Only the first level emits the unlock
	// signal.
	玩家->尝试购买商品(目录[0]);
	EXPECT_EQ(取出信号(), (文本{"铜币0/-260", "等级2/2"}));
	EXPECT_EQ(玩家->尝试购买商品(目录[0]).reason, Id("already_unlocked"));

	// The shop now sells only one level, as a later version of the game might.
	目录 = {锁头({80})};
	start();
	// Level 2 was saved, but the level reported is limited to the highest one now on sale.
	EXPECT_EQ(玩家->获取商品等级("锁头"), 1);
	EXPECT_EQ(玩家->获取已解锁商品标识(), std::vector<Id>{"锁头"});
}

TEST_F(PlayerTest, the_shop_sells_only_sound_goods_and_each_once) {
	auto 斩 = make_resource<技能>(Id("斩"), true), 被动 = make_resource<技能>(Id("被动"), false);
	auto 游侠 = make_resource<CharacterDefinitionData>();
	游侠.edit().稳定ID = "ranger_1";
	auto 技能商品 = 商品("技能", 商品种类::技能解锁), 同一技能 = 商品("又一个", 商品种类::技能解锁),
	     伙伴 = 商品("伙伴", 商品种类::伙伴解锁);
	技能商品.edit().目标技能 = 同一技能.edit().目标技能 = 斩;
	伙伴.edit().目标角色 = 游侠;
	auto 被动商品 = 商品("被动", 商品种类::技能解锁);
	被动商品.edit().目标技能 = 被动;
	// Of two goods that share a skill or an identifier, the first is kept and the later one is
	// reported.
	目录 = {技能商品, nullptr, 同一技能, 伙伴, 商品("伙伴", 商品种类::圣遗物拓展包), 被动商品};
	{
		// The capture must exist before start(), since the catalogue's faults are logged during
		// it.
		LogCapture log;
		start();
		EXPECT_TRUE(log.has(LogLevel::Warning, "[PlayerData] 商品目录中存在空商品。"));
		EXPECT_TRUE(log.has(LogLevel::Error, "[PlayerData] 同一技能被多个商品解锁：斩"));
		EXPECT_TRUE(log.has(LogLevel::Error, "[PlayerData] 商品标识重复：伙伴"));
		EXPECT_TRUE(log.has(LogLevel::Error, "[PlayerData] 商品配置无效：被动（当前技能商品只能绑定主动技能）"));
	}
	EXPECT_EQ(玩家->尝试购买商品(nullptr).reason, Id("invalid_item"));
	// The passive skill's item is wrong in itself, while the second item for the same skill is
	// valid but was left out of the catalogue.
	EXPECT_EQ(玩家->尝试购买商品(被动商品).reason, Id("invalid_item"));
	EXPECT_EQ(玩家->尝试购买商品(同一技能).reason, Id("unregistered_item"));

	// A skill that no item sells is free to use, but a character that no item sells, such as
	// warrior_1 below, stays locked.
	EXPECT_TRUE(玩家->是否技能可用("没人卖"));
	EXPECT_FALSE(玩家->是否技能可用("斩"));
	EXPECT_FALSE(玩家->是否技能可用({}));
	EXPECT_FALSE(玩家->是否角色已解锁("ranger_1"));
	EXPECT_EQ(玩家->尝试购买商品(技能商品).skill_id, Id("斩"));
	玩家->尝试购买商品(伙伴);
	EXPECT_TRUE(玩家->是否技能可用("斩"));
	EXPECT_TRUE(玩家->是否角色已解锁("ranger_1"));
	EXPECT_FALSE(玩家->是否角色已解锁("warrior_1"));
	EXPECT_EQ(取出信号(), (文本{"解锁技能", "等级1/1", "解锁伙伴", "等级1/1"}));
}

TEST_F(PlayerTest, a_new_run_begins_with_bought_items) {
	auto 血瓶 = make_resource<ItemResource>();
	auto 开局 = [](Id 标识, ShopItemLevelData 等级) {
		auto 结果 = 商品(标识, 商品种类::开局物品);
		结果.edit().等级配置列表 = {等级};
		return 结果;
	};
	ShopItemLevelData 三瓶, 随机;
	三瓶.开局物品 = 血瓶;
	三瓶.开局物品数量 = 3;
	随机.开局随机奇迹物品质 = 稀有度::绿色;
	目录 = {开局("血瓶", 三瓶), 开局("奇迹物", 随机), 开局("没买", 三瓶)};
	start();
	玩家->尝试购买商品(目录[0]);
	玩家->尝试购买商品(目录[1]);
	{
		LogCapture log;
		// There is no item directory in the tree yet, so the random relic is skipped with a
		// warning and the bought bottles are still given.
		auto 物品 = 玩家->获取新本局初始物品();
		ASSERT_EQ(物品.size(), 1u);
		EXPECT_EQ(物品[0].item, 血瓶);
		EXPECT_EQ(物品[0].quantity, 3);
		EXPECT_TRUE(
		    log.has(LogLevel::Warning, "[PlayerData] 商品奇迹物等级1没有可发放的随机奇迹物（品质1），本局跳过。"));
	}

	// Only one of these items may be given to the player.
	auto& 节点 = tree->root().make_child<目录节点>("ItemDic");
	// Each entry but "拓展包_已解锁" breaks one condition: released, not excluded, expansion unlocked,
	// green, or a relic. The random choice therefore has a single candidate.
	for (auto 标识 : {"未投放", "排除", "拓展包", "拓展包_已解锁", "白色", "不是奇迹物"}) {
		auto 定义 = make_resource<ItemResource>();
		定义.edit().title = 标识;
		// The conversion to a string makes this compare text, where two plain character pointers
		// would compare addresses.
		定义.edit().稀有度等级 = 标识 == std::string("白色") ? 稀有度::白色 : 稀有度::绿色;
		定义.edit().是否为奇迹物 = 标识 != std::string("不是奇迹物");
		节点.物品.push_back(定义);
	}
	auto 物品 = 玩家->获取新本局初始物品();
	ASSERT_EQ(物品.size(), 2u);
	EXPECT_EQ(物品[1].item->title, "拓展包_已解锁");

	RelicExpansionPackShopItem 拓展包;
	// The overview lists a pack's relics even while they are locked, and leaves out identifiers
	// the directory doesn't know.
	拓展包.包内圣遗物标识列表 = {"拓展包", "没有这件", "白色"};
	EXPECT_EQ(拓展包.获取包内圣遗物概览文本(节点), "拓展包（绿）、白色（白）");
}

TEST(PlayerData, without_a_profile_nothing_is_held_and_nothing_changes) {
	LogCapture log;
	TestTree tree;
	auto& 玩家 = tree.root().make_child<PlayerData>("PlayerData");
	EXPECT_TRUE(log.has(LogLevel::Error, "[PlayerData] SaveManager 缺少长期玩家数据接口。"));
	EXPECT_EQ(玩家.发放渡鸦铜币(1).save_reason, Id("missing_save_manager"));
	EXPECT_EQ(玩家.获取渡鸦铜币数量(), 0);
	// If a SaveManager is added this late, `PlayerData` hasn't read the saved amounts, and must not overwrite them.
	tree.root().make_child<SaveManager>("SaveManager");
	EXPECT_EQ(玩家.发放渡鸦铜币(1).save_reason, Id("missing_save_manager"));
}

TEST(ShopItem, tells_its_first_mistake) {
	auto 开局 = [](std::vector<ShopItemLevelData> 等级) {
		auto 结果 = 商品("开局", 商品种类::开局物品);
		// Levels still at 1 are numbered by position and others keep their number, so a level set
		// to 3 in second place leaves a gap.
		for (std::size_t i = 0; i < 等级.size(); i++) 等级[i].等级 = 等级[i].等级 == 1 ? int(i) + 1 : 等级[i].等级;
		结果.edit().等级配置列表 = std::move(等级);
		return 结果;
	};
	ShopItemLevelData 随机, 两者, 空;
	随机.开局随机奇迹物品质 = 两者.开局随机奇迹物品质 = 稀有度::白色;
	两者.开局物品 = make_resource<ItemResource>();
	auto 跳级 = 随机;
	跳级.等级 = 3;
	auto 贸易小车 = 商品("小车", 商品种类::资源设施);
	贸易小车.edit().资源设施配置 = make_resource<TradeCartData>();
	auto 祈福 = 商品("祈福", 商品种类::战斗辅助);
	祈福.edit().战斗辅助配置 = make_resource<SaintBlessingData>();
	// Pairs each item with the first error it should report, where an empty text means the item is
	// valid.
	std::pair<Res<ShopItem>, const char*> 例子[] = {
	    {商品({}, 商品种类::圣遗物拓展包), "商品标识不能为空"},
	    {商品("a", 商品种类::圣遗物拓展包, -1), "商品价格不能为负数"},
	    {商品("a", 商品种类::圣遗物拓展包), ""},
	    {商品("a", 商品种类::技能解锁), "技能商品没有绑定目标技能"},
	    {开局({}), "开局物品商品没有等级配置"},
	    {开局({随机, 跳级}), "等级配置必须从1开始连续排列"},
	    {开局({随机, 两者}), "等级2：开局物品与开局随机奇迹物品质只能配置其一"},
	    {开局({空}), "等级1：没有绑定开局物品或随机奇迹物品质"},
	    {锁头({1, 2}), ""},
	    {锁头({-1}), "等级1：商品价格不能为负数"},
	    {贸易小车, "资源设施配置：铜币数量与权重列表必须非空且长度一致"},
	    {祈福, ""},
	};
	for (auto& [商品, 错误] : 例子) EXPECT_EQ(商品->获取配置错误(), 错误);
}

TEST(ShopItem, shows_and_charges_the_level_that_comes_next) {
	auto 商品 = 锁头({80, 0});
	商品.edit().渡鸦铜币价格 = 7;
	商品.edit().描述文字 = "基础";
	商品.edit().等级配置列表[0].描述文字 = "第一级";
	商品.edit().等级配置列表[1].描述文字 = "  ";
	// The argument is the level already owned, so 0 asks for the price of level 1. The item's own
	// price of 7 is ignored while levels apply.
	EXPECT_EQ(商品->获取渡鸦铜币价格(0), 80);
	EXPECT_EQ(商品->获取渡鸦铜币价格(1), 0);
	EXPECT_EQ(商品->获取渡鸦铜币价格(9), 0);
	EXPECT_EQ(商品->获取显示描述(0), "第一级");
	// A description of nothing but spaces counts as missing, so the item's own text is shown.
	EXPECT_EQ(商品->获取显示描述(1), "基础");
	// Only some kinds of goods have levels.
	商品.edit().商品类型 = 商品种类::圣遗物拓展包;
	EXPECT_EQ(商品->获取最高等级(), 1);
	EXPECT_EQ(商品->获取渡鸦铜币价格(0), 7);
}

TEST(TradeCart, every_hour_keeps_its_own_find) {
	TradeCartData 小车;
	小车.铜币数量列表 = {2, 3, 100};
	// The weight of 0 means 100 is never drawn, so each hour must add 2 or 3.
	小车.铜币权重列表 = {1, 1, 0};
	小车.每小时奇迹晶石概率 = 0.5;
	TradeCartData::收益 之前;
	for (int 小时 = 1; 小时 <= 4; 小时++) {
		auto 现在 = 小车.计算收益(12345, 小时);
		// The same seed and hours must give the same total, however often it is computed.
		EXPECT_EQ(现在, 小车.计算收益(12345, 小时));
		auto 增加 = 现在.渡鸦铜币 - 之前.渡鸦铜币;
		EXPECT_TRUE(增加 == 2 || 增加 == 3) << 增加;
		EXPECT_GE(现在.奇迹晶石, 之前.奇迹晶石);
		之前 = 现在;
	}
	// Earnings stop growing after four hours, so nine hours give the same as four. Whole hours are
	// limited the same way, and negative time counts as none.
	EXPECT_EQ(小车.计算收益(12345, 9), 之前);
	EXPECT_EQ(小车.计算完整小时数(3599), 0);
	EXPECT_EQ(小车.计算完整小时数(3600 * 9), 4);
	EXPECT_EQ(小车.计算完整小时数(-5), 0);
	小车.铜币权重列表 = {0, 0, 0};
	EXPECT_EQ(小车.获取配置错误(), "铜币总权重必须大于0");
}

TEST(HeroLevels, tell_gaps_and_wrong_experience) {
	auto 等级表 = [](std::initializer_list<std::pair<int, int>> 行) {
		CharacterProgressionData 表;
		表.character_id = "warrior_1";
		for (auto [等级, 经验] : 行) {
			CharacterLevelData 数据;
			数据.等级 = 等级;
			数据.升级所需经验 = 经验;
			表.等级列表.push_back(数据);
		}
		return 表;
	};
	EXPECT_EQ(等级表({{1, 5}, {2, 0}}).验证配置(), 文本());
	EXPECT_EQ(等级表({}).验证配置(), 文本{"等级列表不能为空"});
	// One gap gives one message: the row for level 4 isn't reported as well.
	EXPECT_EQ(等级表({{1, 5}, {3, 5}, {4, 0}}).验证配置(), 文本{"等级必须从 1 连续排列，期望 2，实际 3"});
	// Every error is gathered here, unlike a shop item, which reports only its first. The last row
	// is the top level and must need no experience.
	EXPECT_EQ(等级表({{1, 0}, {2, 50}}).验证配置(),
	          (文本{"非满级 1 的升级经验必须大于 0", "满级 2 的升级经验必须为 0"}));
	EXPECT_EQ(等级表({{1, 5}, {2, 0}}).获取等级数据(0), nullptr);
}
