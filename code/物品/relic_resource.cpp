#include "code/物品/relic_resource.h"
#include "code/save_system/本局存档参与者.h"
#include "code/物品/equipment_effect_resource.h"
#include "engine/system/text.h"

DEFINE_FIELDS(RelicLevelData)
DEFINE_FIELDS(RelicReforgeOption, field_range("抽取权重", 0, 1000))
DEFINE_FIELDS(RelicResource)

namespace {
// Prices of the forge, in magic sand.
constexpr int 稀有度升级消耗表[] = {4, 5, 7, 11, 14, 17};
constexpr int 锻砂费用减免 = 2, 最少锻砂 = 2;
constexpr double 重铸倍率 = 1.5;

int 减免后(double 标价) { return std::max(int(std::ceil(标价)) - 锻砂费用减免, 最少锻砂); }
}

Id RelicResource::获取唯一标识() const { return path().empty() ? Id(title) : path(); }

// --- Copies

Res<RelicResource> RelicResource::创建独立实例() const {
	// A shallow copy is enough, because the resources in the fields never change.
	auto 副本 = copy_resource(*this, CopyDepth::Shallow, true).as<RelicResource>();
	auto& 新的 = 副本.edit();
	新的._已独立实例 = true;
	新的._等级 = _等级;
	新的._重铸标识 = _重铸标识;
	return 副本;
}

Res<RelicResource> RelicResource::确保独立实例(const Res<RelicResource>& 模板) {
	return !模板 || 模板->_已独立实例 ? 模板 : 模板->创建独立实例();
}

Value RelicResource::导出实例数据() const { return Value::Dict{{"等级", std::max(_等级, 1)}, {"重铸标识", _重铸标识}}; }

操作结果 RelicResource::导入实例数据(const Value& 快照) {
	if (!_已独立实例) return 失败("relic_not_independent");
	if (!快照.is_null() && !快照.as_dict()) return 失败("invalid_relic_instance_data");
	auto 等级 = 读取整数(快照, "等级", 1);
	if (!等级 || *等级 < 1) return 失败("invalid_relic_instance_level");
	if (auto& 标识 = 快照["重铸标识"]; !标识.is_null() && !标识.as_text())
		return 失败("invalid_relic_instance_reforge");
	if (*等级 > 最高等级()) return 失败("relic_instance_level_out_of_range");
	Id 标识(快照.get("重铸标识", ""));
	if (!标识.empty() && !获取重铸选项(标识)) return 失败("unknown_relic_reforge");
	_等级 = int(*等级);
	_重铸标识 = 标识;
	return {};
}

// --- Levels

bool RelicResource::设置当前等级(int 新等级) {
	if (!_已独立实例) return false;
	_等级 = std::clamp(新等级, 1, 最高等级());
	return true;
}

int RelicResource::获取下一级消耗锻砂(int 指定等级) const {
	if (是否满级(指定等级)) return 0;
	auto 索引 = std::size_t(所指等级(指定等级) - 1);
	int 标价 = 索引 < 升级消耗列表.size() ? 升级消耗列表[索引] : 0;
	return 减免后(标价 > 0 ? 标价 : 稀有度升级消耗表[std::size_t(稀有度等级)]);
}

const RelicLevelData* RelicResource::获取等级配置(int 指定等级) const {
	int 等级 = 所指等级(指定等级);
	const RelicLevelData* 首级 = nullptr;
	for (auto& 配置 : 等级配置列表) {
		if (配置.等级 == 等级) return &配置;
		if (配置.等级 == 1) 首级 = &配置;
	}
	return 首级;
}

std::string RelicResource::获取当前等级详细文本() const {
	auto 配置 = 获取等级配置();
	return 配置 && !trimmed(配置->详细属性文本).empty() ? 配置->详细属性文本 : 详细属性文本;
}

std::string RelicResource::获取当前等级简述() const { return 获取当前等级() > 1 ? 获取当前等级详细文本() : text; }

// --- Reforges

int RelicResource::获取重铸消耗锻砂() const {
	return 减免后(重铸消耗锻砂 > 0 ? 重铸消耗锻砂 : 稀有度升级消耗表[std::size_t(稀有度等级)] * 重铸倍率);
}

bool RelicResource::设置当前重铸标识(Id 标识) {
	if (!_已独立实例) return false;
	if (!标识.empty() && (!是否可重铸() || !获取重铸选项(标识))) return false;
	_重铸标识 = 标识;
	return true;
}

const RelicReforgeOption* RelicResource::获取重铸选项(Id 标识) const {
	auto 选项 = std::ranges::find(重铸选项列表, 标识, &RelicReforgeOption::重铸标识);
	return 标识.empty() || 选项 == 重铸选项列表.end() ? nullptr : &*选项;
}

std::string RelicResource::获取重铸文本() const {
	auto 选项 = 获取当前重铸选项();
	if (!选项) return {};
	const auto 名称 = trimmed(选项->重铸名称), 描述 = trimmed(选项->重铸描述);
	if (名称.empty()) return std::string(描述);
	return "【重铸】" + std::string(名称) + (描述.empty() ? "" : "：") + std::string(描述);
}

// --- Effects

std::vector<Res<EquipmentEffectResource>> RelicResource::创建等级特效副本列表(int 等级, Id 重铸标识) const {
	auto 配置 = 获取等级配置(等级);
	bool 有覆盖 = 配置 && std::ranges::any_of(配置->特效覆盖列表, &Res<EquipmentEffectResource>::get);
	std::vector<Res<EquipmentEffectResource>> 副本列表;
	for (auto& 特效 : 有覆盖 ? 配置->特效覆盖列表 : 特效资源列表) {
		auto 副本 = copy_of(特效, CopyDepth::Deep);
		if (!副本) continue;
		auto& 新的 = 副本.edit();
		if (配置) 新的.应用等级数据(配置->等级, 配置->参数覆盖);
		新的.当前重铸标识 = 重铸标识;
		新的.应用重铸(重铸标识);
		新的.当前等级 = std::max(新的.当前等级, 等级);
		副本列表.push_back(std::move(副本));
	}
	return 副本列表;
}
