#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/玩家数据/character_progression_data.h"
#include "engine/tree/node.h"

class Stats;

// How much the next level adds to each stat that players are shown.
using 等级成长 = std::array<基础属性, 7>;

// A hero's level and experience; his child "Level_node". It writes the numbers of the level into his other components,
// so it must come after them in the scene.
class LevelNode : public Node, public 本局存档参与者 {
public:
	// First the experience gained within this level, then how much the next level needs (0 at the highest level).
	Signal<int, int> 经验值变化;
	Signal<int, const 等级成长&> 等级变化; // sent for each level, after its numbers have been applied
	// True while the two signals are sent because a checkpoint is being loaded.
	bool 正在恢复导入() const { return _正在恢复导入; }

	// May raise several levels. Listeners may add more experience during the call.
	void 增加经验(int 数量);
	bool 调试强制升级一级();

	// Without an argument these functions return the numbers of the current level.
	const CharacterLevelData* 获取等级配置(int 指定等级 = -1) const; // null if there is no such level
	int 获取下一级所需经验值(int 指定等级 = -1) const;
	等级成长 获取等级成长数据(int 指定等级 = -1) const;
	bool 是否已满级() const;

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	Res<CharacterProgressionData> 成长配置;
	int 当前等级 = 1, 当前经验值 = 0;
	bool 调试禁止自动升级 = false;

	void ready() override;
	FIELDS(LevelNode, Node, 成长配置, 当前等级, 当前经验值)

private:
	struct 存档 {
		int 等级, 经验值;
	};
	操作结果 读出(const Value& 快照, 存档& 到) const;
	bool 配置有效() const;
	void 尝试升级();
	void 升一级();
	void 应用等级数据(bool 回满);
	void 直接应用基础属性(Stats& 属性, const CharacterLevelData& 数据, bool 回满);
	void 报告经验值() { 经验值变化(当前经验值, 获取下一级所需经验值()); }

	bool _正在处理经验 = false, _正在恢复导入 = false;
};
