#pragma once
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/升级草案.h"
#include "objects/组件/战斗/弹窗.h"

class Button;
class Label;
class PictureBox;
class 刷新栏;
class 升级卡牌容器;
class 技能交换面板;
class 箭头;

// Lets the player choose a skill for a hero's new level: he takes one of three cards, or pays for other cards (刷新栏).
// If the skill evolves, cards with its branches follow; if a new skill has no free slot, the player chooses which one
// it replaces (技能交换面板). The game is paused meanwhile, so the animations use real time.
class 获取技能界面 : public Control, public 升级弹窗 {
public:
	// Sent before a choice is applied, even if applying it then fails.
	Signal<const SkillOfferData&> 选择确认;
	Signal<const SkillOfferData&, int> 替换确认; // the new skill, and the slot of the skill that it replaces
	Signal<> 获取技能界面关闭;                   // not sent when the next request follows

	获取技能界面();
	void 设置升级请求角色(Node2D& 角色) override { _草案.角色 = 角色; }
	void 设置弹出位置偏移(Vec2 偏移) override;
	void 打开() override; // without offers the panel closes unseen
	// Closes the panel, unless another request waits: then the panel goes on with that request.
	void 关闭();
	SkillCaster* 学习者() const { return _草案.释放器(); } // null: no hero

	Ref<Control> 背景面板, 中心点;
	Ref<Control> 标题栏; // contains 标题 and 提醒标签
	Ref<Label> 标题, 提醒标签;
	Ref<Control> 技能卡牌主容器; // contains the cards
	Ref<Control> 分支图;         // in 技能卡牌主容器, above two branches: shows the skill from which they come
	Ref<PictureBox> 分支来源图标;
	Ref<Label> 分支来源名称;
	Ref<箭头> 选中箭头;
	Ref<Control> 按钮容器;
	Ref<Button> 获得按钮, 替换按钮, 取消按钮;
	Ref<刷新栏> 刷新;
	Ref<技能交换面板> 交换面板;
	// By hero id: the text that tells the player which hero the choice is for. Shown only if there are several heroes.
	std::map<Id, std::string> 角色提醒;
	std::vector<Res<SkillData>> 备用技能; // offered if there is no catalogue
	double 打开动画时长 = 0.38, 关闭动画时长 = 0.24, 横向滑入距离 = 360;

	void ready() override;
	FIELDS(获取技能界面, Control, 背景面板, 中心点, 标题栏, 标题, 提醒标签, 技能卡牌主容器, 分支图, 分支来源图标,
	       分支来源名称, 选中箭头, 按钮容器, 获得按钮, 替换按钮, 取消按钮, 刷新, 交换面板, 角色提醒, 备用技能,
	       打开动画时长, 关闭动画时长, 横向滑入距离)

private:
	using 选项列表 = 升级草案::选项列表;
	enum class 阶段 : std::uint8_t { 选卡, 选分支, 交换, 移动 }; // 移动: nothing can be chosen

	// --- Opening and closing
	void 显示角色();
	void 滑入();
	bool 切换到下一个();
	Task<> 滑出();
	void 收起();

	// --- Display
	void 进入(阶段 新的);
	void 更新按钮();
	void 填充卡牌(const 选项列表& 选项);
	Task<> 换卡(选项列表 选项, 阶段 之后);

	// --- The player's actions
	void 选中(升级卡牌容器* 卡牌);
	void 获得();
	bool 有人可学(const std::string& 失败);
	void 处理结果(const 技能选择结果& 结果);
	void 选择分支(const 技能选择结果& 结果);
	void 说明失败(const 技能选择结果& 结果);
	void 替换();
	void 换一批();
	void 完成();

	升级草案 _草案;
	Vec2 _弹出位置偏移;
	std::vector<Ref<升级卡牌容器>> _卡牌;
	选项列表 _候选; // the cards offered first; the player can return to them from the branch cards
	std::optional<SkillOfferData> _选中选项;
	阶段 _阶段 = 阶段::移动;
	std::string _默认获得按钮文本;
	RoutineToken _步骤;
	Tween _移动;
};
