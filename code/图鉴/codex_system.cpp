#include "code/图鉴/codex_system.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/物品/item_dic.h"
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CodexSystem)

namespace {
constexpr const char* 敌人目录 = "objects/event/敌人生成条目";

constexpr std::pair<Id, 图鉴分类> 槽位分类[] = {
    {"圣遗物", 图鉴分类::圣遗物}, {"主武器", 图鉴分类::武器}, {"副武器", 图鉴分类::武器},
    {"头盔", 图鉴分类::防具},     {"护甲", 图鉴分类::防具},
};

// Empty for items that the codex doesn't collect, such as potions.
std::optional<图鉴分类> 分类(const 物品定义& 物品) {
	if (dynamic_cast<const MiracleItemResource*>(&物品)) return 图鉴分类::奇迹物;
	auto 找到 = std::ranges::find(槽位分类, 物品.获取装备槽位名(), &std::pair<Id, 图鉴分类>::first);
	return 找到 == std::end(槽位分类) ? std::nullopt : std::optional(找到->second);
}

Id 物品条目标识(Id 物品标识) { return Id("item:" + 物品标识.str()); }
Id 敌人条目标识(const EncounterSpawnEntry& 条目) { return Id("enemy:" + 条目.获取有效图鉴标识()); }

struct 敌人候选 {
	Id 标识;
	std::string 名称;
	Res<EncounterSpawnEntry> 记录;

	// The first enemy in this order represents its group. An enemy marked as `图鉴归类代表` comes before all others.
	// Among the others, plain and short names come first.
	auto 次序() const {
		const bool 有间隔号 = 名称.find("·") != std::string::npos;
		return std::tuple(!记录->图鉴归类代表, 有间隔号, character_count(名称), 标识);
	}
};
}

// --- The entries

// Makes the entries when all other singletons exist. If an entry is needed earlier, all are made at that moment.
void CodexSystem::enter() {
	defer([this] { 启动(); });
}

void CodexSystem::启动() {
	if (std::exchange(_已启动, true)) return;
	登记物品();
	编目(登记敌人());
	读取发现();
}

void CodexSystem::登记物品() {
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录) return;
	for (auto& 物品 : 目录->获取全部物品()) {
		const auto 所属 = 分类(*物品);
		const Id 标识 = 目录->获取物品标识(*物品);
		if (!所属 || !目录->是否图鉴收录(标识)) continue;
		auto& 图像 = 物品->mini_icon ? 物品->mini_icon : 物品->main_sprite;
		列表(*所属).push_back({物品条目标识(标识), 物品->title, 物品->详细属性文本, 图像, 物品->稀有度等级});
	}
}

CodexSystem::别名表 CodexSystem::登记敌人() {
	std::map<std::string, std::vector<敌人候选>> 各组;
	for (Id 路径 : tree()->resources().paths_in(敌人目录)) {
		auto 记录 = tree()->resources().load<EncounterSpawnEntry>(路径);
		if (!记录 || 记录->获取有效图鉴标识().empty()) continue;
		const Id 标识 = 敌人条目标识(*记录);
		各组[first_text({记录->获取图鉴归类标识(), 标识.text()})].push_back({标识, 记录->获取图鉴显示名称(), 记录});
	}
	if (各组.empty()) log_warning("图鉴：目录 %s 下没有可用的敌人生成条目。", 敌人目录);

	别名表 别名;
	for (auto& [归类, 候选] : 各组) {
		auto& 代表 = *std::ranges::min_element(候选, {}, &敌人候选::次序);
		auto& 记录 = *代表.记录;
		列表(图鉴分类::敌人)
		    .push_back({代表.标识, 代表.名称, 记录.详细属性文本, 记录.获取图鉴纹理(), {}, 记录.敌人场景});
		for (auto& 成员 : 候选) 别名.emplace_back(成员.标识, 代表.标识);
	}
	return 别名;
}

// From here on `_按标识` points to the entries, so they must not move in memory any more.
void CodexSystem::编目(const 别名表& 别名) {
	for (auto& 条目列表 : _分类条目) {
		std::ranges::sort(条目列表, {}, [](auto& 条目) { return std::tie(条目.名称, 条目.标识); });
		for (auto& 条目 : 条目列表) _按标识[条目.标识] = &条目;
	}
	for (auto [成员, 代表] : 别名) _按标识.emplace(成员, _按标识[代表]);
}

图鉴条目* CodexSystem::查找(Id 标识) {
	启动();
	auto 找到 = _按标识.find(标识);
	return 找到 == _按标识.end() ? nullptr : 找到->second;
}

std::span<const 图鉴条目> CodexSystem::获取分类条目(图鉴分类 分类) {
	启动();
	return 列表(分类);
}

图鉴计数 CodexSystem::获取分类发现计数(图鉴分类 分类) {
	auto 条目列表 = 获取分类条目(分类);
	return {int(std::ranges::count(条目列表, true, &图鉴条目::已发现)), int(条目列表.size())};
}

// --- Discoveries

// Reads the discovered ids from the save. If an update has put a discovered enemy into a group, the group's entry
// counts as discovered.
void CodexSystem::读取发现() {
	auto 存档 = singleton<SaveManager>(*this);
	if (!存档) return;
	for (auto& 标识 : 存档->获取长期图鉴发现标识()) {
		auto 条目 = 查找(Id(标识));
		if (条目) 条目->已发现 = true;
		_发现标识.push_back(条目 ? 条目->标识.str() : 标识);
	}
}

bool CodexSystem::注册敌人发现(const EncounterSpawnEntry& 条目) { return 发现条目(敌人条目标识(条目)); }

bool CodexSystem::发现物品(const 物品定义& 物品) {
	auto 目录 = singleton<ItemDic>(*this);
	return 目录 && 发现条目(物品条目标识(目录->获取物品标识(物品)));
}

bool CodexSystem::发现条目(Id 标识) {
	auto 条目 = 查找(标识);
	if (!条目) return false;
	if (std::exchange(条目->已发现, true)) return true;
	_发现标识.push_back(条目->标识.str());
	保存发现();
	图鉴条目发现(*条目);
	return true;
}

// Saves once for all discoveries of the same frame, such as all the items that a hero has at the start.
void CodexSystem::保存发现() {
	if (std::exchange(_待保存, true)) return;
	defer([this] {
		_待保存 = false;
		if (auto 存档 = singleton<SaveManager>(*this)) 存档->保存长期图鉴发现标识(_发现标识);
	});
}
