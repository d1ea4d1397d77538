#include "code/物品/装备特技.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "engine/tree/canvas_node.h"

Record 装备特技攻击(Node2D& 持有者, double 基础伤害, double 击退值, double 击退方向) {
	Record 攻击;
	攻击.set(攻击键::基础伤害, 基础伤害);
	攻击.set(攻击键::击退值, 击退值);
	攻击.set(攻击键::击退方向, 击退方向 < 0 ? -1 : 1);
	攻击.set(攻击键::暴击伤害倍率, 2);
	攻击.set(攻击键::攻击类型, "装备特技");
	for (auto 键 : {攻击键::强制击退反馈, 攻击键::忽略无敌, 攻击键::不触发无敌帧, 攻击键::跳过装备命中特效})
		攻击.set(键, true);
	攻击.set(攻击键::攻击者, &持有者);
	攻击.set(攻击键::攻击者属性, 查找属性(&持有者));
	return 攻击;
}

Record 装备反击(Node2D& 持有者, const Node2D& 对方, double 伤害, double 击退值) {
	using namespace 攻击键;
	Record 攻击;
	攻击.set(基础伤害, 伤害);
	攻击.set(攻击键::击退值, 击退值);
	攻击.set(击退方向, 对方.world_position().x < 持有者.world_position().x ? -1 : 1);
	攻击.set(暴击伤害倍率, 1);
	攻击.set(攻击类型, "真实伤害");
	for (auto 键 : {是否真实伤害, 忽略防御, 忽略护甲, 忽略闪避, 忽略无敌, 禁止暴击, 不触发无敌帧}) 攻击.set(键, true);
	攻击.set(攻击者, &持有者);
	攻击.set(攻击者属性, 查找属性(&持有者));
	return 攻击;
}
