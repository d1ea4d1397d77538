#include "objects/screen/游侠试验/ranger_stage5_lab.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "objects/screen/游侠试验/ranger_training_dummy.h"

#define 操作(名称) field_operation<&RangerStage5Lab::名称>(#名称)
DEFINE_FIELDS(RangerStage5Lab, 操作(使用狙击箭), 操作(使用贯穿箭), 操作(使用掩护射击), 操作(选择贯穿档位),
              操作(选择掩护档位), 操作(释放狙击箭), 操作(释放贯穿箭), 操作(释放掩护射击), 操作(释放当前技能),
              操作(重置狙击冷却), 操作(重置当前冷却), 操作(布置血量靶阵), 操作(标记首桩))

// --- Choice of the skill

void RangerStage5Lab::使用(const Res<SkillData>& 模板) {
	if (tree()->paused() || !模板) return;
	_当前模板 = 模板;
	_当前档位 = -1;
	选择档位(模板, 0);
}

void RangerStage5Lab::选择档位(const Res<SkillData>& 模板, int 索引) {
	if (tree()->paused() || 索引 < 0 || 索引 > 3 || !模板) return;
	if (模板 == _当前模板 && 索引 == _当前档位) return;
	停止技能动作();
	释放器().设置技能列表({&模板, 1});
	auto 结果 = 设置阶段(模板, 索引);
	if (!结果) {
		_选择说明 = formatted("切换失败：%s", 结果.reason.empty() ? "未知" : 结果.reason.c_str());
		return;
	}
	_当前档位 = 索引;
	_当前模板 = 模板;
	_当前技能 = 结果.skill_data;
	_选择说明 = formatted("已选择：%s %d级（切换档位仅用于测试）", _当前技能->技能名称.c_str(),
	                      释放器().获取技能等级(_当前技能->获取skill_id()));
	log_info("[RangerLab] %s", _选择说明.c_str());
}

// --- Casting

void RangerStage5Lab::释放(const Res<SkillData>& 模板) {
	if (!_当前技能 || _当前模板 != 模板) 使用(模板);
	释放当前技能();
}

void RangerStage5Lab::释放当前技能() {
	if (tree()->paused() || !_当前技能)
		_选择说明 = "未选择技能：请先点选档位按钮";
	else
		释放器().cast_skill_data(_当前技能);
}

void RangerStage5Lab::重置当前冷却() {
	if (_当前技能) 释放器().重置技能冷却(_当前技能->获取skill_id());
}

// --- Targets

void RangerStage5Lab::布置血量靶阵() {
	重置木桩();
	_木桩[0]->属性节点->最大血量 = 8000;
	for (std::size_t i = 0; double 血量 : {8000, 9000, 7000}) _木桩[i++]->属性节点->血量 = 血量;
	log_info("[RangerA1Lab] 无标记应选二号9000生命；一号虽100%%但仅8000");
}

void RangerStage5Lab::标记首桩() {
	if (首桩()) 控制器().施加猎物标记(*首桩());
}

std::string RangerStage5Lab::读数文本() const {
	return formatted("阶段5·%s：%s\n", _当前模板 ? _当前模板->技能名称.c_str() : "未选择", _选择说明.c_str()) +
	       状态文本(_当前技能.get());
}
