#pragma once
#include "code/战斗/分组.h"
#include "engine/time/tween.h"
#include "objects/组件/战斗/技能提示板.h"

class SkillCaster;
class SkillInstance;
struct 视觉触发键;

// Shows one passive skill of a hero. It hops and shakes when the skill acts, more strongly if that happens in quick
// succession. Its place in the row decides which skill it shows: first come those of 预设被动技能顺序, then the others
// in the order in which the hero has learnt them.
class 被动技能小板 : public 技能提示板 {
public:
	被动技能小板() : 技能提示板("被动技能提示", "被动技能长按预览计时器") {}

	void 绑定角色(Node* 角色); // null: the board shows no skill
	void 绑定技能释放器(SkillCaster* 释放器, int 显示索引 = -1);
	void 设置被动显示索引(int 显示索引);
	void 刷新显示();
	void 播放触发动画(Id 触发类型 = {});

	// The caster whose skills are shown; by default that of the hero at 指定角色路径, else of the first hero.
	Ref<SkillCaster> 技能释放器;
	std::string 指定角色路径;
	Id 默认角色名 = 分组::主角色;

	int 被动显示索引 = -1; // −1: its place among its siblings
	int 默认启用数量 = 3;  // boards further back in the row are disabled
	std::vector<Id> 预设被动技能顺序{"warrior_kuang_zhan_shu", "warrior_sheng_ming_yuan_quan", "warrior_yu_fa_zhe",
	                                 "warrior_qie_zei_zhi_shou"};
	bool 显示非预设被动技能 = true;
	double 空槽透明度 = 0.35;
	bool 禁用时隐藏 = true;
	bool 无图标时隐藏图标 = true; // off: the icon's picture in the scene is shown instead

	double Q弹峰值 = 1.18, Q弹时间 = 0.08, 收回时间 = 0.12;
	double 基础摇晃角度 = 4, 连续触发角度增量 = 2, 最大摇晃角度 = 12; // degrees
	double 连续触发统计窗口 = 0.65, 单次摆动时间 = 0.06;
	int 摇晃次数 = 4;
	double 触发震动强度 = 0.12; // strength with which the phone vibrates; 0: not at all
	double 长按触点上方避让高度 = 56;

	void ready() override;
	void input(InputEvent& event) override;
	FIELDS(被动技能小板, 技能提示板, 技能释放器, 指定角色路径, 默认角色名, 被动显示索引, 默认启用数量, 预设被动技能顺序,
	       显示非预设被动技能, 空槽透明度, 禁用时隐藏, 无图标时隐藏图标, Q弹峰值, Q弹时间, 收回时间, 基础摇晃角度,
	       连续触发角度增量, 最大摇晃角度, 连续触发统计窗口, 单次摆动时间, 摇晃次数, 触发震动强度, 长按触点上方避让高度)

protected:
	std::string 提示富文本() const override;
	void 安放提示(提示窗& 提示) override;
	void 按下(const InputEvent& event) override;
	void 松开(const InputEvent& event, 按压 之前) override;

private:
	SkillCaster* 查找释放器() const;
	int 显示索引() const;
	std::vector<const SkillInstance*> 有序被动() const;
	void on视觉触发(const SkillData& 技能, Id 触发类型, 视觉触发键 键);
	void 换上(const SkillInstance* 实例);
	void 重置触发动画();

	Res<SkillData> _技能; // the skill on display; null: none
	int _技能等级 = 1;
	Res<Picture> _默认图标;

	Tween _触发补间;
	std::optional<std::int64_t> _最后触发毫秒;
	int _连续触发次数 = 0;
	bool _刚收起提示 = false; // the current press has hidden the tooltip, and doesn't show it again
};
