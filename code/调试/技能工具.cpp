#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_dic.h"
#include "code/调试/调试分类.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"

// Four categories of tools for the hero's skills. The hero can be given any skill, also those of other heroes, and more
// than there are slots.

namespace {
constexpr Id 一键释放技能[] = {"裂地斩", "铁壁反击", "断首突进", "旋风斩",  "破甲重击",
                               "战吼",   "恢复术",   "战术闪身", "飓风横扫"};

std::span<const Res<SkillData>> 全部技能(const Node& 谁) {
	auto 目录 = singleton<SkillDic>(谁);
	return 目录 ? 目录->获取全部技能() : std::span<const Res<SkillData>>();
}

// Returns 释放器. If that is null, logs what could not be done.
SkillCaster* 需要(SkillCaster* 释放器, const char* 做什么) {
	if (!释放器) 调试日志("%s失败：找不到主角 SkillCaster", 做什么);
	return 释放器;
}

void 报告失败(const char* 做什么, const SkillData& 技能, const 技能操作结果& 结果) {
	调试日志("%s失败：%s / %s", 做什么, 技能.获取显示名称().c_str(), 结果.reason.c_str());
}

class 技能获取工具 : public 调试分类 {
	void ready() override {
		调试分类::ready();
		加按钮(*this, "一键获取战士技能", [this] { 获取全部(); });
		加开关(
		    *this, "获取后自动升一级", [this](bool 启用) { 切换自动升级(启用); }, "自动升级一级");
		auto& 网格 = 加两列();
		for (auto& 技能 : 全部技能(*this)) 加按钮(网格, "获取" + 技能->获取显示名称(), [this, 技能] { 获取(技能); });
	}

	void 获取全部() {
		auto 释放器 = 需要(目标技能释放器(), "获取战士技能");
		if (!释放器) return;
		释放器->自动释放 = false;
		int 新增 = 0, 升级 = 0;
		for (auto& 技能 : 全部技能(*this)) {
			新增 += 释放器->调试获取技能(技能).reason == Id("added");
			升级 += 自动升一级(*释放器, 技能);
		}
		调试日志("已获取战士技能：新增 %d 个，自动升级 %d 个，当前技能 %d 个", 新增, 升级,
		         int(释放器->skill_instances().size()));
	}
	void 获取(const Res<SkillData>& 技能) {
		auto 释放器 = 需要(目标技能释放器(), "获取技能");
		if (!释放器) return;
		释放器->自动释放 = false;
		if (auto 结果 = 释放器->调试获取技能(技能); !结果) return 报告失败("获取技能", *技能, 结果);
		auto 名称 = 技能->获取显示名称();
		if (自动升一级(*释放器, 技能))
			调试日志("已获取技能并自动升级一级：%s Lv.%d", 名称.c_str(), 释放器->获取技能等级(技能->获取skill_id()));
		else
			调试日志("已获取技能：%s", 名称.c_str());
	}

	void 切换自动升级(bool 启用) {
		_自动升级启用 = 启用;
		调试日志("获取后自动升一级：%s", 启用 ? "开启" : "关闭");
	}
	// Skills with branches are only raised to level 2: the tester has to choose the branch for the next level.
	bool 自动升一级(SkillCaster& 释放器, const Res<SkillData>& 技能) const {
		const int 等级 = 释放器.获取技能等级(技能->获取skill_id());
		const int 上限 = 技能->获取合法进阶选项().empty() ? 技能->获取最大等级() : 2;
		return _自动升级启用 && 等级 < 上限 && 释放器.调试设置技能等级(技能, 等级 + 1);
	}

	bool _自动升级启用 = false;
	FIELDS(技能获取工具, 调试分类)
};

class 技能等级工具 : public 调试分类 {
	void ready() override {
		调试分类::ready();
		for (auto& 技能 : 全部技能(*this)) {
			auto& 行 = 加行();
			加文字(行, 技能->获取显示名称());
			auto& 数字 = 加数字(行, 1, 技能->获取最大等级(), "等级");
			加按钮(行, "设置", [this, 技能, &数字] { 设置(技能, 数字); });
		}
	}
	void 设置(const Res<SkillData>& 技能, NumberField& 数字) {
		auto 释放器 = 需要(目标技能释放器(), "设置技能等级");
		if (!释放器) return;
		auto 结果 = 释放器->调试设置技能等级(技能, int(std::lround(数字.value())));
		if (!结果) return 报告失败("设置技能等级", *技能, 结果);
		数字.set_value(结果.new_level);
		调试日志("已设置技能等级：%s Lv.%d", 技能->获取显示名称().c_str(), 结果.new_level);
	}
	FIELDS(技能等级工具, 调试分类)
};

class 技能分支工具 : public 调试分类 {
	void ready() override {
		调试分类::ready();
		for (auto& 技能 : 全部技能(*this)) {
			auto 分支列表 = 技能->获取合法进阶选项();
			if (分支列表.empty()) continue;
			加文字(*this, 技能->获取显示名称());
			auto& 行 = 加行();
			for (auto& 分支 : 分支列表) 加按钮(行, 分支->获取分支副标题(), [this, 技能, 分支] { 选择(技能, 分支); });
		}
	}
	void 选择(const Res<SkillData>& 技能, const Res<SkillEvolutionOptionData>& 分支) {
		auto 释放器 = 需要(目标技能释放器(), "选择技能分支");
		if (!释放器) return;
		释放器->自动释放 = false;
		auto 结果 = 释放器->调试选择技能进阶分支(技能, 分支);
		if (!结果) return 报告失败("选择技能分支", *技能, 结果);
		调试日志("已选择技能分支：%s", 结果.skill_data->获取显示名称().c_str());
	}
	FIELDS(技能分支工具, 调试分类)
};

class 技能释放工具 : public 调试分类 {
	bool 释放技能时关闭自动释放 = true, 释放技能时重置冷却 = true;

	void ready() override {
		调试分类::ready();
		auto& 网格 = 加两列();
		for (Id 名称 : 一键释放技能) 加按钮(网格, "释放" + 名称.str(), [this, 名称] { 释放(名称); });
	}
	void 释放(Id 名称) {
		auto 目录 = singleton<SkillDic>(*this);
		auto 技能 = 目录 ? 目录->获取技能(名称) : nullptr;
		if (!技能) return 调试日志("技能释放失败：没有技能资源");
		auto 释放器 = 需要(目标技能释放器(), "技能释放");
		if (!释放器) return;
		if (释放技能时关闭自动释放) 释放器->自动释放 = false;
		if (释放技能时重置冷却) 释放器->重置技能冷却(技能->获取skill_id());
		if (!释放器->cast_skill_data(技能)) 调试日志("技能释放失败：%s", 技能->获取显示名称().c_str());
	}
	FIELDS(技能释放工具, 调试分类, 释放技能时关闭自动释放, 释放技能时重置冷却)
};

DEFINE_FIELDS(技能获取工具)
DEFINE_FIELDS(技能等级工具)
DEFINE_FIELDS(技能分支工具)
DEFINE_FIELDS(技能释放工具)
}
