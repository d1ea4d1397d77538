#include "code/战斗/level_node.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/物品/装备组件.h"
#include "engine/system/log.h"

namespace {
constexpr int 最大经验值 = 99999999;

using 行 = CharacterLevelData;
constexpr std::pair<Id, double 行::*> 成长属性[] = {
    {"最大血量", &行::最大血量}, {"防御", &行::防御},     {"最大法力值", &行::最大法力值}, {"最大精力", &行::最大精力},
    {"闪避值", &行::闪避值},     {"暴击率", &行::暴击率}, {"破甲率", &行::破甲率}};
}

DEFINE_FIELDS(LevelNode, field_range("当前等级", 1, 999), field_range("当前经验值", 0, 最大经验值))

void LevelNode::ready() {
	if (配置有效()) {
		当前等级 = std::clamp(当前等级, 1, 成长配置->获取最大等级());
		应用等级数据(true);
		尝试升级();
	}
	报告经验值();
}

bool LevelNode::配置有效() const {
	if (!成长配置) return log_error("%s 未配置 CharacterProgressionData", path().c_str()), false;
	std::string 错误;
	for (auto& 一条 : 成长配置->验证配置()) 错误 += (错误.empty() ? "" : "；") + 一条;
	if (!错误.empty()) log_error("%s 成长配置无效：%s", path().c_str(), 错误.c_str());
	return 错误.empty();
}

// --- Experience

void LevelNode::增加经验(int 数量) {
	if (数量 <= 0 || !成长配置) return;
	当前经验值 += std::min(数量, 最大经验值 - 当前经验值);
	if (_正在处理经验) return;
	if (!调试禁止自动升级) 尝试升级();
	报告经验值();
}

void LevelNode::尝试升级() {
	_正在处理经验 = true;
	for (int 所需; (所需 = 获取下一级所需经验值()) > 0 && 当前经验值 >= 所需 && 获取等级配置(当前等级 + 1);) {
		当前经验值 -= 所需;
		升一级();
	}
	_正在处理经验 = false;
}

void LevelNode::升一级() {
	auto 成长 = 获取等级成长数据();
	当前等级++;
	应用等级数据(false);
	等级变化(当前等级, 成长);
}

bool LevelNode::调试强制升级一级() {
	if (!获取等级配置(当前等级 + 1)) return false;
	升一级();
	报告经验值();
	return true;
}

// --- The table of levels

const CharacterLevelData* LevelNode::获取等级配置(int 指定等级) const {
	return 成长配置 ? 成长配置->获取等级数据(指定等级 <= 0 ? 当前等级 : 指定等级) : nullptr;
}

int LevelNode::获取下一级所需经验值(int 指定等级) const {
	auto 数据 = 获取等级配置(指定等级);
	return 数据 ? std::max(数据->升级所需经验, 0) : 0;
}

bool LevelNode::是否已满级() const { return 获取下一级所需经验值() == 0 || !获取等级配置(当前等级 + 1); }

等级成长 LevelNode::获取等级成长数据(int 指定等级) const {
	int 起始 = 指定等级 <= 0 ? 当前等级 : 指定等级;
	auto 数据 = 获取等级配置(起始), 下一级 = 获取等级配置(起始 + 1);
	等级成长 成长;
	std::ranges::transform(成长属性, 成长.begin(), [&](auto& 一项) {
		auto [属性名, 数值] = 一项;
		return 基础属性{属性名, (下一级 ? 下一级->*数值 : 0) - (数据 ? 数据->*数值 : 0)};
	});
	return 成长;
}

void LevelNode::应用等级数据(bool 回满) {
	auto 数据 = 获取等级配置();
	Node* 角色 = parent();
	if (!数据 || !角色) return;
	if (auto 装备 = 角色->child<装备组件>("Equip_node")) {
		std::vector<std::pair<Id, double>> 属性表;
		for (auto& 一项 : 数据->获取基础属性表()) 属性表.emplace_back(一项.属性名, 一项.数值);
		装备->设置等级基础属性(属性表, 回满);
	} else if (auto 属性 = 角色->child<Stats>("Stats"))
		直接应用基础属性(*属性, *数据, 回满);
	if (auto 移动 = 角色->child<BasicMoveNode>("Basic_move_node")) 移动->移动速度 = 数据->移动速度;
	if (auto 身体 = dynamic_cast<战斗者*>(角色)) {
		身体->攻击频率 = 数据->攻击间隔;
		身体->连击数 = 数据->连击数;
		身体->连击冷却 = 数据->连击冷却;
	}
}

void LevelNode::直接应用基础属性(Stats& 属性, const CharacterLevelData& 数据, bool 回满) {
	属性.换上等级属性(回满, [&] {
		for (auto& 一项 : 数据.获取基础属性表()) set_field(属性, 一项.属性名, 一项.数值);
		属性.最大血量 += 属性.获取最大血量加成();
		属性.同步属性range();
	});
}

// --- Checkpoints

Value LevelNode::导出本局存档() const { return Value::Dict{{"level", 当前等级}, {"experience", 当前经验值}}; }

操作结果 LevelNode::读出(const Value& 快照, 存档& 到) const {
	if (!成长配置) return 失败("missing_progression_data");
	if (快照["experience"].is_null()) return 失败("missing_experience");
	auto 等级 = 读取整数(快照, "level"), 经验值 = 读取整数(快照, "experience");
	if (!等级 || *等级 < 1 || *等级 > 成长配置->获取最大等级()) return 失败("invalid_level");
	if (!获取等级配置(int(*等级))) return 失败("missing_level_data");
	if (!经验值 || *经验值 < 0) return 失败("negative_experience");
	到 = {int(*等级), int(std::min<std::int64_t>(*经验值, 最大经验值))};
	return {};
}

操作结果 LevelNode::验证本局存档(const Value& 快照) const {
	存档 不用;
	return 读出(快照, 不用);
}

操作结果 LevelNode::导入本局存档(const Value& 快照) {
	存档 读到;
	if (auto 结果 = 读出(快照, 读到); !结果) return 结果;
	_正在恢复导入 = true;
	当前等级 = 读到.等级;
	当前经验值 = 读到.经验值;
	应用等级数据(false);
	等级变化(当前等级, 获取等级成长数据());
	报告经验值();
	_正在恢复导入 = false;
	return {};
}
