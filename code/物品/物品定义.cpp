#include "code/物品/物品定义.h"
#include "code/物品/equipment_effect_resource.h"
#include "engine/draw/picture.h"
#include "engine/tree/node.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(EquipmentStatModifier)
DEFINE_FIELDS(物品定义, field_range("标准价格", 0, 999999999), field_range("购买价格", 0, 999999999),
              field_range("售出价格", 0, 999999999), field_range("基础魔法锻砂价值", 0, 999999),
              field_range("中位数魔法锻砂价值", 0, 999999), field_range("潜在魔法锻砂价值", 0, 999999))

double EquipmentStatModifier::应用到值(double 当前值) const {
	switch (修正模式) {
	case 修正模式枚举::加法: return 当前值 + 数值;
	case 修正模式枚举::倍率: return 当前值 * (1 + 数值);
	case 修正模式枚举::覆盖: return 数值;
	}
	return 当前值;
}

锻砂价值范围 物品定义::获取魔法锻砂价值范围() const {
	int 基础 = std::max(基础魔法锻砂价值, 0), 中位数 = std::max(中位数魔法锻砂价值, 基础);
	return {基础, 中位数, std::max(潜在魔法锻砂价值, 中位数)};
}

Color 物品定义::获取稀有度描边颜色() const {
	const Color 颜色[] = {白色描边颜色, 绿色描边颜色, 蓝色描边颜色, 紫色描边颜色, 金色描边颜色, 红色描边颜色};
	return 颜色[std::size_t(稀有度等级)];
}

std::unique_ptr<Node> 物品定义::创建对应节点() const { return 对应节点 ? 对应节点->make() : nullptr; }

void 物品定义::loaded() {
	if (!main_sprite) main_sprite = mini_icon;
	std::erase(特效资源列表, nullptr);
}
