#pragma once
#include "objects/screen/游侠试验/ranger_stage4_lab.h"

// Gives the ranger one of three active skills, at any of its levels or in any of its branches.
class RangerStage5Lab : public RangerStage4Lab {
public:
	// --- Choice of the skill and its stage: 0 and 1 are its first levels, 2 and 3 its branches
	void 使用狙击箭() { 使用(狙击箭); }
	void 使用贯穿箭() { 使用(贯穿箭); }
	void 使用掩护射击() { 使用(掩护射击); }
	void 释放测试技能(int 索引) override { 选择档位(狙击箭, 索引); }
	void 选择贯穿档位(int 索引) { 选择档位(贯穿箭, 索引); }
	void 选择掩护档位(int 索引) { 选择档位(掩护射击, 索引); }
	virtual void 选择档位(const Res<SkillData>& 模板, int 索引);

	// --- Casting
	void 释放狙击箭() { 释放(狙击箭); }
	void 释放贯穿箭() { 释放(贯穿箭); }
	void 释放掩护射击() { 释放(掩护射击); }
	void 释放当前技能();
	void 重置狙击冷却() { 重置当前冷却(); }
	void 重置当前冷却();

	// --- Targets
	void 布置血量靶阵();
	void 标记首桩();

	Res<SkillData> 狙击箭, 贯穿箭, 掩护射击;
	FIELDS(RangerStage5Lab, RangerStage4Lab, 狙击箭, 贯穿箭, 掩护射击)

protected:
	std::string 读数文本() const override;

	Res<SkillData> _当前模板;
	int _当前档位 = -1;

private:
	void 使用(const Res<SkillData>& 模板);
	void 释放(const Res<SkillData>& 模板);

	Res<SkillData> _当前技能; // the skill itself, or the branch into which it has evolved
	std::string _选择说明 = "先选档位，再点释放狙击箭";
};
