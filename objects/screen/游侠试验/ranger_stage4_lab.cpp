#include "objects/screen/游侠试验/ranger_stage4_lab.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/team_coordinator.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/武器/基础远程武器节点.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/label.h"
#include "objects/screen/游侠试验/ranger_training_dummy.h"

#define 操作(名称) field_operation<&RangerStage4Lab::名称>(#名称)
DEFINE_FIELDS(RangerStage4Lab, 操作(重置木桩), 操作(清空目标), 操作(交换近桩), 操作(布置掩护靶阵), 操作(首桩闪避切换),
              操作(首桩免伤切换), 操作(击毁首桩), 操作(普攻一次), 操作(战士普攻一次), 操作(释放测试技能),
              操作(同编号双靶探针), 操作(补满精力), 操作(清空精力), 操作(切换暂停), 操作(切换控制))

namespace {
constexpr double 首桩距离 = 150, 木桩间距 = 90;
constexpr int 木桩数 = 3;
constexpr Vec2 战士位置{-80, 0}, 挥砍位置{-42, 0};
// Distance between the lines of the dummies' texts, in design pixels. Each text has a line of its own, since it is
// wider than the gap between two dummies.
constexpr double 读数行距 = 60;
}

void RangerStage4Lab::ready() {
	刷新计时器->timeout.connect(*this, [this] {
		if (游侠.alive()) 读数->set_text(读数文本());
	});
	start(开始());
}

// Wait two frames: then the heroes stand on the ground and hold their weapons.
Task<> RangerStage4Lab::开始() {
	if (!co_await next_frame() || !co_await next_frame()) co_return;
	_起点 = 游侠->world_position();
	_初始化试验();
}

void RangerStage4Lab::_初始化试验() {
	队伍协调者->set_branch_enabled(false);
	定住(*战士);
	定住(*游侠);
	控制器().输出调试日志 = true;
	释放器().最大可占用技能槽数 = 4;
	重置木桩();
}

// Stops the hero's movement and automatic attacks, and sets all chances (critical hit, piercing, dodge) to 0.
void RangerStage4Lab::定住(主角色& 谁) {
	谁.set_frame_enabled(false);
	谁.set_fixed_enabled(false);
	谁.child("StateMachine")->set_branch_enabled(false);
	谁.移动节点->set_branch_enabled(false);
	谁.属性节点->暴击率 = 谁.属性节点->破甲率 = 谁.属性节点->闪避值 = 0;
	谁.武器控制节点->停止攻击并重置();
	谁.武器控制节点->设置自动攻击启用(false);
	谁.动画播放器->play(战斗者::待机动画);
}

SkillCaster& RangerStage4Lab::释放器() const { return *游侠->child<SkillCaster>("SkillCaster"); }
RangerCombatController& RangerStage4Lab::控制器() const { return *释放器().职业战斗控制器; }

// --- Dummies

void RangerStage4Lab::重置木桩() {
	清空目标();
	_首桩免伤 = false;
	放到(*游侠, {});
	放到(*战士, 战士位置);
	for (int i = 0; i < 木桩数; i++) {
		auto 新的 = 木桩场景->make<RangerTrainingDummy>();
		新的->set_name(Id("木桩" + std::to_string(i + 1)));
		auto& 木桩 = 世界容器->add(std::move(新的));
		木桩.读数标签->set_shift({0, -读数行距 * i});
		放到(木桩, {首桩距离 + 木桩间距 * i, 0});
		_木桩.push_back(木桩);
	}
	补满精力();
}

void RangerStage4Lab::清空目标() {
	控制器().清理遭遇();
	for (auto& 木桩 : std::exchange(_木桩, {})) 木桩->free_later();
}

RangerTrainingDummy* RangerStage4Lab::首桩() const { return _木桩.empty() ? nullptr : _木桩[0].get(); }

void RangerStage4Lab::放到(Node2D& 谁, Vec2 离起点) const {
	谁.set_world_position(_起点 + 离起点);
	谁.reset_interpolation();
}

void RangerStage4Lab::交换近桩() {
	if (_木桩.size() < 2) return;
	const Vec2 原来 = _木桩[0]->position();
	_木桩[0]->set_position(_木桩[1]->position());
	_木桩[1]->set_position(原来);
}

void RangerStage4Lab::布置掩护靶阵() {
	重置木桩();
	放到(*战士, {230, 0});
	for (std::size_t i = 0; double x : {140, 270, 304}) 放到(*_木桩[i++], {x, 0});
	log_info("[RangerLab] 掩护应选战士附近的木桩2、3，绕过离游侠更近的木桩1");
}

void RangerStage4Lab::首桩闪避切换() {
	if (!首桩()) return;
	double& 闪避值 = 首桩()->属性节点->闪避值;
	闪避值 = 闪避值 == 0 ? 100 : 0;
	log_info("[RangerLab] 木桩1闪避值=%.0f", 闪避值);
}

void RangerStage4Lab::首桩免伤切换() {
	if (!首桩()) return;
	_首桩免伤 = !_首桩免伤;
	首桩()->属性节点->设置完全免伤来源(锁定来源, _首桩免伤);
	log_info("[RangerLab] 木桩1完全免伤=%s", _首桩免伤 ? "是" : "否");
}

void RangerStage4Lab::击毁首桩() {
	if (首桩()) 首桩()->属性节点->设置血量(0);
}

// --- Attacks

void RangerStage4Lab::普攻一次() {
	if (auto 弓 = 控制器().获取弓控制器()) 弓->手动开始攻击();
}

void RangerStage4Lab::战士普攻一次() {
	if (!首桩()) return;
	战士->set_world_position(首桩()->world_position() + 挥砍位置);
	战士->reset_interpolation();
	战士->武器控制节点->手动开始攻击();
}

void RangerStage4Lab::释放测试技能(int 索引) {
	if (tree()->paused() || 索引 < 0 || 索引 >= int(测试技能.size())) return;
	_测试技能索引 = 索引;
	释放器().cast_skill_data(测试技能[std::size_t(索引)]);
}

void RangerStage4Lab::同编号双靶探针() {
	auto 快照 = 控制器().创建弓技能快照();
	if (_木桩.size() < 2 || tree()->paused() || !快照) return;
	Record 攻击 = 快照->攻击数据;
	攻击.set(攻击键::普通攻击编号, tree()->clock().microseconds());
	击中(*_木桩[0], 攻击);
	击中(*_木桩[1], 攻击);
}

void RangerStage4Lab::停止技能动作() const {
	释放器().取消职业技能动作();
	控制器().取消未发射箭();
}

技能操作结果 RangerStage4Lab::设置阶段(const Res<SkillData>& 技能, int 阶段) const {
	if (阶段 < 2) return 释放器().调试设置技能等级(技能, 阶段 + 1);
	const std::size_t 分支 = std::size_t(阶段 - 2);
	return 释放器().调试选择技能进阶分支(技能, 分支 < 技能->进阶选项.size() ? 技能->进阶选项[分支] : nullptr);
}

// --- The ranger

void RangerStage4Lab::补满精力() { 游侠->属性节点->设置精力(游侠->属性节点->最大精力); }
void RangerStage4Lab::清空精力() { 游侠->属性节点->设置精力(0); }
void RangerStage4Lab::切换暂停() { tree()->paused() ? tree()->release_pause(*this) : tree()->hold_pause(*this); }

// Toggles only the lab's own lock: locks from other sources stay.
void RangerStage4Lab::切换控制() { 释放器().设置施法锁定来源(锁定来源, !释放器().是否施法锁定()); }

// --- Readout

std::string RangerStage4Lab::读数文本() const {
	return "阶段4实验室（无收益木桩）\n" +
	       状态文本(_测试技能索引 < 0 ? nullptr : 测试技能[std::size_t(_测试技能索引)].get());
}

std::string RangerStage4Lab::状态文本(const SkillData* 技能) const {
	auto 实例 = 技能 ? 释放器().获取技能实例(释放器().获取技能数据槽索引(技能->获取skill_id())) : nullptr;
	auto 是否 = [](bool 是) { return 是 ? "是" : "否"; };
	return formatted("%s\n精力 %.1f  冷却 %.2f  暂停 %s / 控制 %s", 控制器().获取调试文本().c_str(),
	                 游侠->属性节点->精力, 实例 ? 实例->cooldown_left : 0, 是否(tree()->paused()),
	                 是否(释放器().是否施法锁定()));
}
