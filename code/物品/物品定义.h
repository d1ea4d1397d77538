#pragma once
#include "engine/core/resource.h"

class EquipmentEffectResource;
class Node;
class PackedScene;
class Picture;

enum class 稀有度 : std::uint8_t { 白色, 绿色, 蓝色, 紫色, 金色, 红色 };
ENUM_NAMES(稀有度, 白色, 绿色, 蓝色, 紫色, 金色, 红色)

enum class 修正模式枚举 : std::uint8_t { 加法, 倍率, 覆盖 };
ENUM_NAMES(修正模式枚举, 加法, 倍率, 覆盖)

// A change of a stat by an item. With 倍率, 0.1 means 10 % more.
struct EquipmentStatModifier {
	Id 属性名 = "最大血量";
	修正模式枚举 修正模式 = 修正模式枚举::加法;
	double 数值 = 0;

	double 应用到值(double 当前值) const;

	STRUCT_FIELDS(EquipmentStatModifier, 属性名, 修正模式, 数值)
};

// How much magic sand a piece yields in the forge; 基础 ≤ 中位数 ≤ 潜在.
struct 锻砂价值范围 {
	int 基础 = 0, 中位数 = 0, 潜在 = 0;
	bool operator==(const 锻砂价值范围&) const = default;
};

// An item that a hero can pick up, carry, sell, smelt or wear. The subclasses are ItemResource and EquipmentResource.
// There is one shared object for each kind of item; only relics and miracle items are copied for their owner.
class 物品定义 : public Resource {
public:
	// Empty if the item can't be worn.
	virtual Id 获取装备槽位名() const { return {}; }
	virtual int 获取最大堆叠数量() const { return 1; }
	virtual 锻砂价值范围 获取魔法锻砂价值范围() const;
	Color 获取稀有度描边颜色() const;
	// Null without 对应节点.
	std::unique_ptr<Node> 创建对应节点() const;
	void loaded() override;

	std::string title;
	std::string text; // on cards and in tooltips
	std::string 详细属性文本;
	std::string 开发者演示文本;
	Res<Picture> main_sprite; // a large picture for the world; null: mini_icon is used
	Res<Picture> mini_icon;
	// For a plain item: the scene of the item while it lies in the world. For equipment: the scene that shows it on its
	// wearer.
	Res<PackedScene> 对应节点;

	int 标准价格 = 1;                      // used if the shops' price list doesn't have the item
	std::optional<int> 购买价格, 售出价格; // if set, used instead of the price list and 标准价格
	bool 是否为奇迹物 = false;

	bool 允许魔法熔炼 = false;
	int 基础魔法锻砂价值 = 0, 中位数魔法锻砂价值 = 0, 潜在魔法锻砂价值 = 0;

	稀有度 稀有度等级 = 稀有度::白色;
	Color 白色描边颜色{0.93f, 0.89f, 0.85f};
	Color 绿色描边颜色{0.33f, 0.49f, 0.33f};
	Color 蓝色描边颜色{0.46f, 0.62f, 0.65f};
	Color 紫色描边颜色{0.35f, 0.35f, 0.53f};
	Color 金色描边颜色{0.93f, 0.71f, 0.32f};
	Color 红色描边颜色{0.66f, 0.29f, 0.29f};

	std::vector<EquipmentStatModifier> 数值修正列表;
	std::vector<Res<EquipmentEffectResource>> 特效资源列表;

	FIELDS(物品定义, Resource, title, text, 详细属性文本, 开发者演示文本, main_sprite, mini_icon, 对应节点, 标准价格,
	       购买价格, 售出价格, 是否为奇迹物, 允许魔法熔炼, 基础魔法锻砂价值, 中位数魔法锻砂价值, 潜在魔法锻砂价值,
	       稀有度等级, 白色描边颜色, 绿色描边颜色, 蓝色描边颜色, 紫色描边颜色, 金色描边颜色, 红色描边颜色, 数值修正列表,
	       特效资源列表)

protected:
	物品定义() = default;
};
