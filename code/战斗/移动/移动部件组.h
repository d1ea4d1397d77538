#pragma once
#include "code/战斗/basic_move_node.h"
#include "code/战斗/移动/击退部件.h"
#include "code/战斗/移动/前方阻挡部件.h"
#include "code/战斗/移动/敌人互撞过滤部件.h"
#include "code/战斗/移动/朝向部件.h"
#include "code/战斗/移动/检测部件.h"
#include "code/战斗/移动/特殊位移部件.h"
#include "code/战斗/移动/移动音效部件.h"
#include "code/战斗/移动/落地部件.h"
#include "code/战斗/移动/走路摇晃部件.h"
#include "code/战斗/移动/跳击部件.h"
#include "code/战斗/移动/远程停步部件.h"
#include "engine/physics/moving_body.h"

// The components of one BasicMoveNode, which find each other and the node through this struct. It also contains the
// locks that keep the fighter in place.
struct 移动部件组 {
	explicit 移动部件组(BasicMoveNode& 节点) : 节点(节点) {}
	static 移动部件组& 属于(BasicMoveNode& 节点) { return *节点._部件; }

	bool 被锁定() const { return 死亡锁定 || 事件锁定 || !控制锁定来源.为空(); }
	// Returns the value for the fighter's size. The size is that of 走路摇晃模式, or that of 体型预设 if the fighter
	// doesn't sway.
	template <class T> T 按体型(T 小型, T 中型, T 大型) const;

	BasicMoveNode& 节点;
	bool 死亡锁定 = false, 事件锁定 = false;
	来源表 控制锁定来源{来源表::合成::相加};

	朝向部件 朝向{*this};
	检测部件 检测{*this};
	前方阻挡部件 前方阻挡{*this};
	远程停步部件 远程停步{*this};
	击退部件 击退{*this};
	落地部件 落地{*this};
	特殊位移部件 特殊位移{*this};
	跳击部件 跳击{*this};
	敌人互撞过滤部件 互撞过滤{*this};
	走路摇晃部件 走路摇晃{*this};
	移动音效部件 音效{*this};
};

inline BasicMoveNode& 移动部件::节点() const { return _全部.节点; }
inline MovingBody& 移动部件::身体() const { return *_全部.节点.获取身体(); }

template <class T> T 移动部件组::按体型(T 小型, T 中型, T 大型) const {
	auto 摇晃 = 节点.走路摇晃模式;
	auto 体型 = 节点.体型预设;
	bool 不摇晃 = 摇晃 == WalkSwayMode::DISABLED;
	if (不摇晃 ? 体型 == BodySizePreset::SMALL : 摇晃 == WalkSwayMode::SMALL) return 小型;
	if (不摇晃 ? 体型 == BodySizePreset::LARGE : 摇晃 == WalkSwayMode::LARGE) return 大型;
	return 中型;
}
