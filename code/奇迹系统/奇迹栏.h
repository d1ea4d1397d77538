#pragma once
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class MiracleItemResource;
class 物品定义;

// A number of a miracle item that its neighbours in the bar have changed.
struct 奇迹参数变化 {
	Id 参数标识;
	std::string 基础显示, 有效显示;
};

// What backpack, prices and descriptions need of the miracle system, which offers it.
class 奇迹栏 {
public:
	virtual ~奇迹栏() = default;
	// Everything that a description of a miracle item tells may be different now.
	Signal<> 说明变化;

	// The whole row, null where it is free.
	virtual void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) = 0;
	virtual void 通知物品已丢弃(const 物品定义& 物品) = 0;
	virtual std::optional<int> 获取物品动态售出价格(const 物品定义& 物品, int 基础价格) const = 0;
	virtual std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource& 物品) const = 0;
	// What its effects have gathered so far, one text for each.
	virtual std::vector<std::string> 获取当前积累提示(const MiracleItemResource& 物品) const = 0;
};
