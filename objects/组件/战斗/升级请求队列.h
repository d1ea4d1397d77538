#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/战斗/分组.h"
#include "engine/tree/node.h"

class LevelNode;
class Node2D;
class 主视口窗;
class 升级弹窗;

// Lets the player choose a skill for each level that a hero gains. Requests are served in the order in which they
// arise: some seconds after the new level the HUD opens the panel for the choice. If more requests wait, the panel goes
// on with them before it closes. Open requests are a part of the run's checkpoint.
class 升级请求队列 : public Node, public 本局存档参与者 {
public:
	// Called after the player's choice. True: the choice stays open, with the offers of the next request.
	bool 尝试切换下一个升级请求();

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	bool 升级后自动打开获取技能界面 = true;
	double 升级后打开获取技能界面延迟 = 2, 宝箱关闭后升级界面延迟 = 1;
	double 队列下一个升级界面延迟 = 3; // seconds from the end of one choice until the next one opens
	Id 主角色组名 = 分组::主角色;
	Vec2 升级跳字额外偏移{0, -24};

	void ready() override;
	void frame(double delta) override;
	FIELDS(升级请求队列, Node, 升级后自动打开获取技能界面, 升级后打开获取技能界面延迟, 宝箱关闭后升级界面延迟,
	       队列下一个升级界面延迟, 主角色组名, 升级跳字额外偏移)

private:
	struct 请求 {
		Ref<Node2D> 角色;
		std::int64_t 标识 = 0; // 0: no request
	};
	struct 存档 {
		std::int64_t 序号 = 0;
		std::deque<请求> 待处理;
		std::set<std::int64_t> 已完成;
	};

	主视口窗& 窗() const;
	void 监听英雄等级();
	void on等级变化(LevelNode* 等级);
	void 显示升级跳字(Node2D& 角色) const;

	bool 取下一个();
	void 清除当前();
	Task<> 稍后打开(double 延迟);
	bool 不可打扰() const;      // true while a chest, a core altar or the revive panel is open, or while no hero stands
	升级弹窗* 寻找弹窗() const; // null: the HUD has none
	void 打开();
	Vec2 弹出位置偏移() const;

	操作结果 读出(const Value& 快照, 存档& 到) const;

	std::deque<请求> _队列;
	请求 _当前;
	bool _已显示 = false;           // whether the choice for `_当前` is open
	std::int64_t _序号 = 0;         // id of the newest request
	std::set<std::int64_t> _已完成; // requests for which a choice was made
	RoutineToken _等待;
};
