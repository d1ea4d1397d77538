#include "code/物品/装备特技.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"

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
