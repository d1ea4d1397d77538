#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/skill_dic.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "objects/screen/游侠试验/ranger_stage6_lab.h"

namespace {
// Writes to the log which skills the ranger may be offered at a new level.
class RangerStage7Lab : public RangerStage6Lab {
public:
	void 列出合法池();
	void 预览候选() { _抽取预览("预览"); }
	void 记录抽取() { _抽取预览("记录"); }
	FIELDS(RangerStage7Lab, RangerStage6Lab)

private:
	SkillDraftController* 抽取器() const { return 游侠->child<SkillDraftController>("SkillDraftController"); }
	void _抽取预览(const char* 方式);
};
#define 操作(名称) field_operation<&RangerStage7Lab::名称>(#名称)
DEFINE_FIELDS(RangerStage7Lab, 操作(列出合法池), 操作(预览候选), 操作(记录抽取))

void RangerStage7Lab::列出合法池() {
	auto 池 = 抽取器() ? 抽取器()->技能池 : nullptr;
	if (!池) return log_info("[RangerStage7Lab] 游侠未绑定显式技能池");
	log_info("[RangerStage7Lab] 池=%s 条目=%zu 阶段=%zu 规则=%zu 被动上限=%d", 池->技能池标识.c_str(),
	         池->条目列表.size(), 池->阶段列表.size(), 池->权重规则.size(), 抽取器()->被动技能上限数量);
	auto 目录 = singleton<SkillDic>(*this);
	auto 允许 = [](bool 是) { return 是 ? "允许" : "禁止"; };
	for (auto& 条目 : 池->条目列表) {
		if (!条目.技能数据) continue;
		const bool 可用 = !目录 || 目录->是否技能当前可用(*条目.技能数据);
		log_info("  %s 权重%.2f 新技能%s 升级%s 永久门禁%s", 条目.技能数据->技能名称.c_str(), 条目.基础权重,
		         允许(条目.允许作为新技能), 允许(条目.允许作为升级), 可用 ? "可用" : "锁定");
	}
}

const char* 种类词(OfferType 类型) {
	switch (类型) {
	case OfferType::技能升级: return "升级";
	case OfferType::技能进阶: return "进阶入口";
	case OfferType::技能分支: return "分支";
	default: return "新技能";
	}
}

// Draws offers and only logs them: the ranger learns nothing.
void RangerStage7Lab::_抽取预览(const char* 方式) {
	if (!抽取器()) return log_info("[RangerStage7Lab] 游侠缺少 SkillDraftController");
	std::string 候选;
	for (auto& 一个 : 抽取器()->生成升级候选()) {
		if (!候选.empty()) 候选 += " | ";
		候选 += formatted("%s:%s Lv%d", 种类词(一个.选项类型),
		                  一个.技能数据 ? 一个.技能数据->技能名称.c_str() : 一个.目标技能标识.c_str(), 一个.目标等级);
	}
	auto& 池 = 抽取器()->技能池;
	log_info("[RangerStage7Lab] %s 角色=ranger_1 池=%s 时间=%lld 候选=[%s]", 方式, 池 ? 池->技能池标识.c_str() : "",
	         static_cast<long long>(tree()->clock().milliseconds()), 候选.c_str());
}
}
