#pragma once
#include "code/战斗/分组.h"
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/弹窗.h"

class CharacterDefinitionData;
class SkillCaster;
class 主角色;
class 人物头像框;
class 技能板;
class 精力栏;
class 被动技能小板;

enum class 背包展开方式 : std::uint8_t { 上移, 左移消失 };
ENUM_NAMES(背包展开方式, 上移, 左移消失)

// One hero's panel, within reach of the thumb: portrait, energy, passive skills, and two active skills to tap. It is
// visible as long as the hero exists, also in a pause. It makes room for the open backpack and for panels that open
// over the battle.
class 技能面板 : public Panel, public 技能面板让位, public 背包让位 {
public:
	技能面板();

	void 绑定角色(主角色* 角色); // null: the panel shows no hero
	主角色* 当前角色() const;
	// The skill slot that board `显示索引` shows; −1 if the hero has fewer slots.
	int 获取可显示技能槽索引(int 显示索引) const;

	void 设置背包展开状态(bool 背包已展开) override;
	double 获取收回时长() const override;
	// The panel stays off the screen until no source hides it any more. Works only with 背包展开方式::左移消失.
	void 设置左移隐藏来源(Id 来源, bool 是否隐藏) override;

	// --- The panel shows the hero at 指定角色路径. If there is none, it shows the group's hero with this 角色定义 or,
	// without a 角色定义, the group's first hero
	std::string 指定角色路径;
	Res<CharacterDefinitionData> 角色定义;
	Id 主角色组名 = 分组::主角色;

	// --- Parts of the panel; an empty one is found by its class
	Ref<人物头像框> 头像框;
	Ref<::精力栏> 精力栏;
	Ref<技能板> 技能板1, 技能板2;
	std::vector<Ref<被动技能小板>> 被动技能小板列表;

	// --- Making room for the backpack
	背包展开方式 背包展开行为 = 背包展开方式::上移;
	double 左移消失距离 = 260;
	double 背包展开上移距离 = 180, 背包点击后动画延迟 = 1.5, 弹跳幅度 = 8;
	double 移动动画时长 = 0.8;
	bool 暂停时禁用上滑动画 = true; // true: in a pause the panel doesn't rise; if it has risen before, it returns

	void ready() override;
	void frame(double delta) override;
	FIELDS(技能面板, Panel, 指定角色路径, 角色定义, 主角色组名, 头像框, 精力栏, 技能板1, 技能板2, 被动技能小板列表,
	       背包展开行为, 左移消失距离, 背包展开上移距离, 背包点击后动画延迟, 弹跳幅度, 移动动画时长, 暂停时禁用上滑动画)

private:
	void 寻找部件();
	void 尝试绑定();
	void 绑定各板();
	void 显示阵亡(bool 是否阵亡);
	void 释放技能(int 槽);

	bool 游戏暂停中() const;
	Vec2 获取目标位置() const;
	void 回到原位();
	void 播放左移消失动画(bool 是否隐藏);

	Ref<主角色> _角色;
	Ref<SkillCaster> _释放器;
	double _绑定重试冷却 = 0;

	// Animates the panel's shift, which is zero at the normal place.
	Tween _移动;
	std::set<Id> _左移隐藏来源;
	bool _背包展开 = false, _上次暂停中 = false;
};
