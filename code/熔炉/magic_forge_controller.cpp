#include "code/熔炉/magic_forge_controller.h"
#include "code/audio/sound_manager.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(MagicForgeController)

namespace {
constexpr int 最多候选 = 3;
constexpr int 锻造费用表[] = {0, 4, 9, 17, 22}; // in magic sand, indexed by the rarity of the result
constexpr int 合成费用表[] = {2, 6, 15, 32, 54};
constexpr double 跃三级概率 = 0.01, 跃两级概率 = 0.025;
constexpr int 最大跃迁 = 3;
constexpr double 三件红色概率 = 0.6; // the chance of three red candidates; otherwise there are two
constexpr double 一项重铸概率 = 0.7; // the chance of a single reforge; otherwise the player can choose between two
constexpr int 重铸放弃费用 = 3;

constexpr Id 远古宝石 = "远古宝石", 紫荆碎片 = "紫荆碎片";
constexpr int 特殊材料锻砂上限 = 99;
struct 特殊配方 {
	Id 材料;
	稀有度 原品质;
	int 费用;
};
constexpr 特殊配方 特殊配方表[] = {
    {远古宝石, 稀有度::金色, 20},
    {紫荆碎片, 稀有度::紫色, 20},
    {紫荆碎片, 稀有度::金色, 10},
};

const char* 材料要求(Id 材料) {
	if (材料 == 远古宝石) return "远古宝石仅支持用金色装备锻造红色上位装备";
	if (材料 == 紫荆碎片) return "紫荆碎片仅支持用紫色或金色装备锻造";
	return "该特殊材料锻造条件不符";
}

// Indexed by 熔炉操作. Operations with relics have no sound and always find candidates.
struct 操作说明 {
	const char* 无候选;
	Id 音效;
};
constexpr 操作说明 操作说明表[] = {
    {"当前锻砂不足以锻造更高品质装备", "SFX_FORGE_FORGE_OUTPUT"},
    {"没有符合要求的红色装备或武器", "SFX_FORGE_FORGE_OUTPUT"},
    {"当前分类没有符合品质的装备", "SFX_FORGE_SYNTH_OUTPUT"},
    {"当前分类没有对应的系列合成结果", "SFX_FORGE_SYNTH_OUTPUT"},
    {},
    {},
    {},
};

操作结果 上一项未结清() { return 失败("busy", "上一项熔炉操作尚未结算"); }
操作结果 正在结算() { return 失败("busy", "正在结算上一项操作"); }
操作结果 锻砂超限() { return 失败("sand_limit", "放入的魔法锻砂超过本阶段上限"); }
操作结果 锻砂不足(int 需要) { return 失败("sand", "魔法锻砂不足，需要" + std::to_string(需要) + "份"); }

std::vector<待选结算::候选> 标价(const std::vector<Res<物品定义>>& 物品列表, int 费用) {
	std::vector<待选结算::候选> 候选列表;
	for (auto& 物品 : 物品列表) 候选列表.push_back({物品, 费用});
	return 候选列表;
}

// Draws how much magic sand a piece yields. Values near 中位数 are the likeliest.
int 抽取锻砂(锻砂价值范围 范围, Random& 随机) {
	const double 偏差 = std::max(范围.中位数 - 范围.基础, 范围.潜在 - 范围.中位数) / 3.0;
	if (偏差 == 0) return 范围.中位数;
	return std::clamp(int(std::lround(随机.normal(范围.中位数, 偏差))), 范围.基础, 范围.潜在);
}
}

MagicForgeController::MagicForgeController() : _阶段配置(make_resource<MagicForgeStageProfileData>()) {}

void MagicForgeController::配置阶段(Res<MagicForgeStageProfileData> 阶段配置, const 事件运行上下文& 上下文) {
	_阶段配置 = std::move(阶段配置);
	_随机.seed(std::uint64_t(上下文.event_seed));
}

// --- What can be made, and at what price

int MagicForgeController::获取有效栏内锻砂上限(const 熔炉投入& 投入) const {
	if (投入.材料 && (是特殊锻造材料(*投入.材料) || 获取系列配方(*投入.材料))) return 特殊材料锻砂上限;
	const int 阶段上限 = _阶段配置->最大栏内锻砂;
	if (!投入.装备) return std::max(阶段上限, 合成费用表[int(稀有度::金色)]);
	if (auto 圣遗物 = 投入.装备.as<RelicResource>())
		return std::max({阶段上限, 圣遗物->获取下一级消耗锻砂(), 圣遗物->获取重铸消耗锻砂()});
	const auto 最高 = _阶段配置->获取最高锻造品质(投入.装备->稀有度等级);
	return 投入.装备->稀有度等级 < 最高 ? std::max(阶段上限, 锻造费用表[int(最高)]) : 阶段上限;
}

bool MagicForgeController::可锻造(const 熔炉投入& 投入) const {
	if (!投入.装备) return false;
	auto 足够 = [&](std::optional<int> 费用) { return 费用 && *费用 <= 投入.锻砂; };
	if (auto 圣遗物 = 投入.装备.as<RelicResource>()) {
		if (auto 另一件 = 投入.材料.as<RelicResource>())
			return 圣遗物->获取唯一标识() == 另一件->获取唯一标识() &&
			       合并等级(*圣遗物, *另一件) <= std::max(圣遗物->等级上限, 1);
		if (投入.材料) return false;
		if (!圣遗物->是否满级()) return 足够(圣遗物->获取下一级消耗锻砂());
		return 圣遗物->是否可重铸() && 足够(圣遗物->获取重铸消耗锻砂());
	}
	if (投入.材料) return 足够(获取特殊锻造费用(投入)) && !获取产出(熔炉操作::特殊锻造, 投入).物品.empty();
	return 投入.装备->稀有度等级 < 稀有度::金色 && 足够(获取锻造最低费用(*投入.装备)) &&
	       投入.锻砂 <= 获取有效栏内锻砂上限(投入);
}

bool MagicForgeController::可合成(const 熔炉投入& 投入) const {
	if (投入.材料) {
		const auto 费用 = 获取系列合成费用(*投入.材料);
		return 费用 && *费用 <= 投入.锻砂 && !获取产出(熔炉操作::系列合成, 投入).物品.empty();
	}
	return 投入.锻砂 <= 获取有效栏内锻砂上限(投入) && 获取合成配方(投入.锻砂) &&
	       !获取产出(熔炉操作::合成, 投入).物品.empty();
}

int MagicForgeController::合并等级(const RelicResource& 圣遗物, const RelicResource& 另一件) {
	return std::max(圣遗物.获取当前等级(), 另一件.获取当前等级()) + 1;
}

std::optional<int> MagicForgeController::获取锻造最低费用(const EquipmentResource& 装备) const {
	const int 最高 = int(_阶段配置->获取最高锻造品质(装备.稀有度等级));
	for (int 品质 = int(装备.稀有度等级) + 1; 品质 <= 最高; 品质++)
		if (!获取锻造产出(装备, 品质).物品.empty()) return 锻造费用表[品质];
	return {};
}

bool MagicForgeController::是特殊锻造材料(const 物品定义& 物品) const {
	const Id 标识 = 获取标识(物品);
	return 标识 == 远古宝石 || 标识 == 紫荆碎片;
}

std::optional<int> MagicForgeController::获取特殊锻造费用(const 熔炉投入& 投入) const {
	if (!投入.装备 || !投入.材料) return {};
	const Id 材料 = 获取标识(*投入.材料);
	for (auto& 配方 : 特殊配方表)
		if (配方.材料 == 材料 && 配方.原品质 == 投入.装备->稀有度等级) return 配方.费用;
	return {};
}

std::optional<int> MagicForgeController::获取系列合成费用(const 物品定义& 材料) const {
	auto 配方 = 获取系列配方(材料);
	return 配方 ? std::optional(配方->消耗锻砂数量) : std::nullopt;
}

std::optional<MagicForgeController::合成配方> MagicForgeController::获取合成配方(int 锻砂) {
	for (int 品质 = int(std::size(合成费用表)) - 1; 品质 >= 0; 品质--)
		if (合成费用表[品质] <= 锻砂) return 合成配方{稀有度(品质), 合成费用表[品质]};
	return {};
}

锻砂价值范围 MagicForgeController::获取熔炼预估(std::span<const Res<物品定义>> 物品列表) {
	锻砂价值范围 总计;
	for (auto& 物品 : 物品列表) {
		if (!可熔炼(*物品)) continue;
		const auto 范围 = 物品->获取魔法锻砂价值范围();
		总计 = {总计.基础 + 范围.基础, 总计.中位数 + 范围.中位数, 总计.潜在 + 范围.潜在};
	}
	return 总计;
}

// --- Operations

操作结果 MagicForgeController::尝试锻造(const 熔炉投入& 投入) {
	if (未结清()) return 上一项未结清();
	if (!投入.装备) return 失败("equipment", "请先放入一件装备");
	if (auto 圣遗物 = 投入.装备.as<RelicResource>()) return 锻造圣遗物(投入, *圣遗物);
	if (投入.材料) return 特殊锻造(投入);
	if (投入.锻砂 > 获取有效栏内锻砂上限(投入)) return 锻砂超限();
	if (投入.装备->稀有度等级 >= 稀有度::金色) return 失败("rarity", "金色和红色装备不能进行普通锻造");
	return 开始选择(熔炉操作::锻造, 投入);
}

操作结果 MagicForgeController::特殊锻造(const 熔炉投入& 投入) {
	const auto 费用 = 获取特殊锻造费用(投入);
	if (!费用) return 失败("rarity", 材料要求(获取标识(*投入.材料)));
	return 投入.锻砂 < *费用 ? 锻砂不足(*费用) : 开始选择(熔炉操作::特殊锻造, 投入);
}

操作结果 MagicForgeController::尝试合成(const 熔炉投入& 投入) {
	if (未结清()) return 上一项未结清();
	if (投入.材料) {
		const auto 费用 = 获取系列合成费用(*投入.材料);
		if (!费用) return 失败("material", 投入.材料->title + "没有对应的合成配方");
		return 投入.锻砂 < *费用 ? 锻砂不足(*费用) : 开始选择(熔炉操作::系列合成, 投入);
	}
	if (投入.锻砂 > 获取有效栏内锻砂上限(投入)) return 锻砂超限();
	if (!获取合成配方(投入.锻砂)) return 失败("sand", "魔法锻砂不足以合成装备");
	return 开始选择(熔炉操作::合成, 投入);
}

熔炼结果 MagicForgeController::尝试熔炼(std::vector<Res<物品定义>> 物品列表) {
	if (未结清()) return 失败<熔炼结果>(上一项未结清());
	if (物品列表.empty()) return 失败<熔炼结果>("input", "请先放入可熔炼物品");
	if (物品列表.size() > 最多熔炼数) return 失败<熔炼结果>("input_limit", "熔炼栏最多放入4件物品");
	熔炼结果 结果;
	for (auto& 物品 : 物品列表) {
		if (!可熔炼(*物品)) return 失败<熔炼结果>("not_smeltable", 物品->title + "不能进行魔法熔炼");
		结果.锻砂 += 抽取锻砂(物品->获取魔法锻砂价值范围(), _随机);
	}
	auto 交付 = 结算([&](熔炉结算者& 结算者) { return 结算者.交付熔炼(结果.锻砂); });
	if (!交付) return 失败<熔炼结果>(交付);
	播放音效("SFX_FORGE_SMELT_OUTPUT");
	if (auto 奇迹 = singleton<MiracleController>(*this))
		for (auto& 物品 : 物品列表) 奇迹->通知物品已售出(*物品);
	return 结果;
}

void MagicForgeController::播放音效(Id 音效标识) const {
	if (!音效标识.empty()) ::播放音效(*this, 音效标识, 0, 0.025, 60);
}

// --- Relics

操作结果 MagicForgeController::锻造圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物) {
	if (auto 另一件 = 投入.材料.as<RelicResource>()) return 合并圣遗物(投入, 圣遗物, *另一件);
	if (投入.材料) return 失败("material", "圣遗物升级或重铸不能使用特殊材料");
	return 圣遗物.是否满级() ? 重铸圣遗物(投入, 圣遗物) : 升级圣遗物(投入, 圣遗物);
}

操作结果 MagicForgeController::升级圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物) {
	const int 费用 = 圣遗物.获取下一级消耗锻砂();
	if (投入.锻砂 < 费用) return 锻砂不足(费用);
	auto 升级后 = 圣遗物.创建独立实例();
	升级后.edit().设置当前等级(圣遗物.获取当前等级() + 1);
	return 开始选择(熔炉操作::圣遗物升级, 投入, {{升级后, 费用}}, 0);
}

操作结果 MagicForgeController::重铸圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物) {
	if (!圣遗物.是否可重铸()) return 失败("relic_not_reforgeable", "该圣遗物尚未满级或没有重铸选项");
	const int 费用 = 圣遗物.获取重铸消耗锻砂();
	if (投入.锻砂 < 费用) return 失败("sand", "魔法锻砂不足，重铸需要" + std::to_string(费用) + "份");

	候选表 候选列表;
	auto 选项列表 = 圣遗物.重铸选项列表;
	for (int 项数 = _随机.chance(一项重铸概率) ? 1 : 2; 项数 > 0 && !选项列表.empty(); 项数--) {
		std::vector<double> 权重;
		for (auto& 选项 : 选项列表) 权重.push_back(选项.抽取权重);
		const auto 选中 = 选项列表.begin() + std::ptrdiff_t(_随机.pick(权重).value_or(0));
		auto 重铸后 = 圣遗物.创建独立实例();
		重铸后.edit().设置当前重铸标识(选中->重铸标识);
		候选列表.push_back({重铸后, 费用});
		选项列表.erase(选中);
	}
	return 开始选择(熔炉操作::圣遗物重铸, 投入, std::move(候选列表), std::min(重铸放弃费用, 费用));
}

操作结果 MagicForgeController::合并圣遗物(const 熔炉投入& 投入, const RelicResource& 圣遗物,
                                          const RelicResource& 另一件) {
	if (圣遗物.获取唯一标识() != 另一件.获取唯一标识())
		return 失败("relic_not_identical", "两件圣遗物不是同一种，无法合并");
	const int 等级 = 合并等级(圣遗物, 另一件), 上限 = std::max(圣遗物.等级上限, 1);
	if (等级 > 上限)
		return 失败("relic_merge_level_cap",
		            "合并后的" + std::to_string(等级) + "级超过该圣遗物的等级上限" + std::to_string(上限));
	auto 合并后 = 圣遗物.创建独立实例();
	合并后.edit().设置当前重铸标识({});
	合并后.edit().设置当前等级(等级);
	return 开始选择(熔炉操作::圣遗物合并, 投入, {{合并后, 0}}, 0);
}

// --- Choosing a candidate

操作结果 MagicForgeController::开始选择(熔炉操作 操作, const 熔炉投入& 投入) {
	auto 候选列表 = 抽取候选(操作, 投入);
	if (候选列表.empty()) return 失败("candidate", 操作说明表[std::size_t(操作)].无候选);
	const int 最高费用 = std::ranges::max(候选列表, {}, &待选结算::候选::费用).费用;
	// Giving up costs a fifth of the highest price, rounded up
	return 开始选择(操作, 投入, std::move(候选列表), std::max((最高费用 + 4) / 5, 1));
}

操作结果 MagicForgeController::开始选择(熔炉操作 操作, const 熔炉投入& 投入, 候选表 候选列表, int 放弃费用) {
	_待选 = {操作, 投入, std::move(候选列表), std::min(放弃费用, 投入.锻砂)};
	播放音效(操作说明表[std::size_t(操作)].音效);
	return {};
}

std::vector<Res<物品定义>> MagicForgeController::获取待选候选() const {
	std::vector<Res<物品定义>> 物品列表;
	if (_待选)
		for (auto& 候选 : _待选->候选列表) 物品列表.push_back(候选.物品);
	return 物品列表;
}

const 待选结算::候选* MagicForgeController::查找候选(const Res<物品定义>& 物品) const {
	if (!_待选) return nullptr;
	auto 找到 = std::ranges::find(_待选->候选列表, 物品, &待选结算::候选::物品);
	return 找到 == _待选->候选列表.end() ? nullptr : &*找到;
}

int MagicForgeController::获取候选费用(const Res<物品定义>& 候选) const {
	auto 找到 = 查找候选(候选);
	return 找到 ? 找到->费用 : 0;
}

操作结果 MagicForgeController::尝试确认候选(const Res<物品定义>& 候选) {
	auto 选中 = 查找候选(候选);
	if (!选中) return 失败("candidate", "候选物品已经失效");
	return 结算([&](熔炉结算者& 结算者) { return 结算者.交付候选(*_待选, *选中); });
}

操作结果 MagicForgeController::尝试放弃候选() {
	if (!_待选) return 失败("candidate", "当前没有可放弃的候选");
	return 结算([&](熔炉结算者& 结算者) { return 结算者.支付放弃(*_待选); });
}

bool MagicForgeController::候选可刷新() const {
	if (!_待选) return false;
	switch (_待选->操作) {
	case 熔炉操作::锻造:
	case 熔炉操作::合成: return true;
	case 熔炉操作::特殊锻造: return 获取标识(*_待选->投入.材料) == 远古宝石;
	default: return false;
	}
}

bool MagicForgeController::还有别的候选() const {
	auto& [操作, 投入, 候选列表, 放弃费用] = *_待选;
	if (操作 != 熔炉操作::锻造)
		return !std::ranges::all_of(获取产出(操作, 投入).物品, [this](auto& 物品) { return 查找候选(物品); });
	const int 原品质 = int(投入.装备->稀有度等级), 保底 = int(候选列表.front().物品->稀有度等级);
	const int 最高 = std::clamp(原品质 + 最大跃迁, 保底, int(_阶段配置->获取最高锻造品质(投入.装备->稀有度等级)));
	for (int 品质 = 保底; 品质 <= 最高 && 锻造费用表[品质] <= 投入.锻砂; 品质++)
		if (!获取锻造产出(*投入.装备, 品质, 候选列表).物品.empty()) return true;
	return false;
}

操作结果 MagicForgeController::尝试刷新候选() {
	if (_结算中) return 正在结算();
	if (!候选可刷新()) return 失败("candidate", "当前候选不可刷新");
	if (!还有别的候选()) return 失败("candidate", "暂时没有可刷新的候选");
	_待选->候选列表 = 抽取候选(_待选->操作, _待选->投入);
	return {};
}

bool MagicForgeController::候选用简述() const { return _待选 && _待选->操作 == 熔炉操作::圣遗物重铸; }

void MagicForgeController::清除待选结算() {
	if (!_结算中) _待选.reset();
}

操作结果 MagicForgeController::结算(const std::function<操作结果(熔炉结算者&)>& 交付) {
	auto 结算者 = _结算者.alive();
	if (!结算者) return 失败("callback", "候选结算接口未绑定");
	if (std::exchange(_结算中, true)) return 正在结算();
	auto 结果 = 交付(*结算者);
	_结算中 = false;
	if (结果) _待选.reset();
	return 结果;
}

// --- The candidates

抽取池 MagicForgeController::获取产出(熔炉操作 操作, const 熔炉投入& 投入) const {
	const 熔炉产出 产出(*this, 主角色组名);
	auto 红色同类 = [&](auto& 装备) { return 装备.稀有度等级 == 稀有度::红色 && 熔炉产出::同类(*投入.装备, 装备); };
	auto 同分类 = [&](auto& 装备) { return 熔炉产出::属于(投入.分类, 装备); };
	if (操作 == 熔炉操作::合成) return 产出.按品质(获取合成配方(投入.锻砂)->品质, 同分类);
	if (操作 == 熔炉操作::特殊锻造 && 获取标识(*投入.材料) == 远古宝石) return 产出.按品质(稀有度::红色, 红色同类);
	auto 配方 = 获取系列配方(*投入.材料);
	if (!配方) return {};
	auto& 列表 = 配方->产出装备标识列表;
	return {操作 == 熔炉操作::系列合成 ? 产出.按标识(列表, 同分类) : 产出.按标识(列表, 红色同类), {}};
}

MagicForgeController::候选表 MagicForgeController::抽取候选(熔炉操作 操作, const 熔炉投入& 投入) {
	if (操作 == 熔炉操作::锻造) return 抽取锻造候选(投入);
	auto 产出 = 获取产出(操作, 投入);
	if (操作 == 熔炉操作::合成) return 标价(产出.抽取(最多候选, _随机), 获取合成配方(投入.锻砂)->费用);
	if (操作 == 熔炉操作::系列合成) return 标价(产出.物品, *获取系列合成费用(*投入.材料));
	const int 费用 = *获取特殊锻造费用(投入);
	if (获取标识(*投入.材料) != 远古宝石) return 标价(产出.物品, 费用);
	const int 件数 = _随机.chance(三件红色概率) ? 3 : 2;
	return 标价(产出.抽取(件数, _随机), 费用);
}

抽取池 MagicForgeController::获取锻造产出(const EquipmentResource& 装备, int 品质, const 候选表& 除外) const {
	return 熔炉产出(*this, 主角色组名).按品质(稀有度(品质), [&](const EquipmentResource& 新件) {
		return 熔炉产出::同类(装备, 新件) && std::ranges::none_of(除外, [&](auto& 候选) { return 候选.物品 == &新件; });
	});
}

// The first candidate has the lowest rarity that the forge can offer here. The others may be rarer, if there is enough
// sand.
MagicForgeController::候选表 MagicForgeController::抽取锻造候选(const 熔炉投入& 投入) {
	候选表 候选列表;
	auto 加入 = [&](int 品质) {
		if (锻造费用表[品质] > 投入.锻砂) return false;
		auto 抽中 = 获取锻造产出(*投入.装备, 品质, 候选列表).抽取(1, _随机);
		if (!抽中.empty()) 候选列表.push_back({抽中.front(), 锻造费用表[品质]});
		return !抽中.empty();
	};
	const int 原品质 = int(投入.装备->稀有度等级);
	const int 最高 = int(_阶段配置->获取最高锻造品质(投入.装备->稀有度等级));
	int 保底 = 原品质 + 1;
	while (保底 <= 最高 && !加入(保底)) 保底++;
	if (候选列表.empty()) return {};
	for (int 额外 = 1; 额外 < 最多候选; 额外++) {
		const double 点 = _随机.real();
		const int 跃迁 = 点 < 跃三级概率 ? 最大跃迁 : 点 < 跃三级概率 + 跃两级概率 ? 2 : 1;
		const int 品质 = std::clamp(原品质 + 跃迁, 保底, 最高);
		if (!加入(品质) && 品质 != 保底) 加入(保底);
	}
	return 候选列表;
}

const MagicForgeSeriesRecipeData* MagicForgeController::获取系列配方(const 物品定义& 材料) const {
	return _阶段配置->获取系列配方(获取标识(材料));
}

Id MagicForgeController::获取标识(const 物品定义& 物品) const {
	auto 目录 = singleton<ItemDic>(*this);
	return 目录 ? 目录->获取物品标识(物品) : Id();
}
