#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/奇迹系统/miracle_effect_resource.h"
#include "code/奇迹系统/奇迹全队加成.h"
#include "code/奇迹系统/奇迹遭遇.h"
#include "engine/tree/node.h"

// The miracle items at work: the singleton "MiracleSystem". The backpack owns the items and tells which lie in the bar.
// The rest of the run asks through the interfaces that this class offers; below is what effects and shops need of it.
class MiracleController : public Node,
                          public 奇迹栏,
                          public 奇迹结算,
                          public 奇迹遭遇,
                          public 奇迹全队加成,
                          public 本局存档参与者 {
public:
	// --- For effects: where the run stands
	bool 是否处于敌人遭遇() const;
	bool 是否处于非敌人事件() const;  // a station; between two events there is none
	int 获取当前敌人遭遇序号() const; // grows with each fight of the run

	// --- For effects: what they do
	double 解析奇迹物数值(const MiracleEffectResource& 效果, const 编排参数& 参数, double 基础值);
	// It has really done something. Whoever has strengthened it is shown, too.
	void 通知奇迹触发(const MiracleEffectResource& 效果);
	void 通知奇迹负面触发(const MiracleEffectResource& 效果);
	void 延后通知奇迹负面触发(const MiracleEffectResource& 效果); // at the end of the frame
	// Armour for a while; what is still there of the same source is replaced.
	void 施加临时来源护甲(Node2D& 角色, Id 来源标识, double 护甲值, double 持续时间);
	void 停止临时来源护甲(Id 来源标识); // takes it from everybody
	int 获取已装备数量() const;
	Res<MiracleItemResource> 获取效果所属奇迹物(const MiracleEffectResource& 效果) const; // null: it is not in the bar
	bool 消耗奇迹物品(const MiracleEffectResource& 效果);

	// --- For shop and forge
	赊购结果 尝试赊购(int 价格, Id 商店);
	void 撤销赊购(const 赊购收据& 收据);
	void 通知物品已售出(const 物品定义& 物品);
	int 获取商店欠款() const;

	FIELDS(MiracleController, Node)
};
