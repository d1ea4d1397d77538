#include "objects/组件/战斗/核心选择界面.h"
#include "code/audio/sound_manager.h"
#include "code/技能系统/core_data.h"
#include "code/技能系统/skill_dic.h"
#include "code/站点/核心祭坛.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/卡牌容器.h"
#include "objects/组件/通用/箭头.h"

DEFINE_FIELDS(核心选择界面, field_range("角色切换退场时间", 0.05, 0.5), field_range("角色切换弹入时间", 0.05, 0.8))

namespace {
// 过大前比例: share of 角色切换弹入时间 until the cards are largest.
constexpr double 缩小 = 0.88, 过大 = 1.06, 过大前比例 = 0.65;
}

核心选择界面::核心选择界面() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 核心选择界面::ready() {
	for (auto& 卡牌 : {第一核心卡牌, 第二核心卡牌}) 卡牌->card_selected.connect(*this, &核心选择界面::选中, 卡牌.get());
	选择核心按钮->pressed.connect(*this, &核心选择界面::确认);
	清除选择();
}

// --- The altar

void 核心选择界面::打开(Node2D&, 站点控制器& 控制器) {
	_祭坛 = 认出站点<核心祭坛>(控制器);
	if (!_祭坛) return set_visible(false);
	_祭坛->核心选择状态变化.connect(*this, &核心选择界面::换人);
	控制器.站点完成.connect(*this, &核心选择界面::祭坛已结束);
	显示(_祭坛->获取界面状态());
}

void 核心选择界面::换人(const 核心祭坛状态& 状态) {
	if (状态.waiting_close) return;
	显示(状态);
	弹出卡牌();
}

// Called when the altar ends. Closes the panel if the player hasn't finished his choice: an open panel would keep the
// game paused.
void 核心选择界面::祭坛已结束() {
	if (_祭坛 && !_正在交互) start(离开());
}

Task<> 核心选择界面::离开() {
	_正在交互 = true;
	清除选择();
	播放音效(*this, "SFX_CORE_ALTAR_CLOSE", 0, 0.015, 150);
	动效::开合(*this, 动画播放器.get(), 关闭动画名, false);
	if (动画播放器) (void)co_await wait_until_over(*动画播放器);
	set_visible(false);
	if (auto 祭坛 = std::exchange(_祭坛, nullptr)) 祭坛->确认核心界面已关闭();
}

// --- Cards

void 核心选择界面::显示(const 核心祭坛状态& 状态) {
	清除选择();
	_正在交互 = false;
	auto 候选 = 状态.candidates.begin();
	for (auto& [卡牌, 充能说明] : {std::pair(第一核心卡牌, 第一充能说明), std::pair(第二核心卡牌, 第二充能说明)}) {
		const auto 核心 = 候选 != 状态.candidates.end() ? *候选++ : nullptr;
		卡牌->set_visible(bool(核心));
		卡牌->set_item_resource(核心);
		充能说明->set_text(核心 ? 充能文字(*核心) : "");
	}
	提醒标签->set_text("为" + 状态.role_name + "选择核心：");
	播放音效(*this, "SFX_CORE_CARD_APPEAR", 0, 0.025, 100);
}

std::string 核心选择界面::充能文字(const CoreData& 核心) const {
	std::string 技能名;
	auto 目录 = singleton<SkillDic>(*this);
	if (目录 && 核心.充能标签)
		for (auto& 技能 : 目录->获取充能技能(*核心.充能标签)) 技能名 += (技能名.empty() ? "" : "、") + 技能->技能名称;
	return 技能名.empty() ? "" : "靠" + 技能名 + "充能";
}

void 核心选择界面::弹出卡牌() {
	const Vec2 原大小{1, 1};
	_角色切换动画.stop();
	_角色切换动画 = tween(*this)
	                    .ease(Ease::BackOut)
	                    .to(*卡牌主容器, "tint.a", 1, 角色切换退场时间)
	                    .from(0)
	                    .to(*卡牌主容器, "scale", 原大小 * 过大, 角色切换弹入时间 * 过大前比例)
	                    .from(原大小 * 缩小)
	                    .then()
	                    .to(*卡牌主容器, "scale", 原大小, 角色切换弹入时间 * (1 - 过大前比例));
}

void 核心选择界面::选中(卡牌容器* 卡牌) {
	auto 核心 = 卡牌->get_item_resource().as<CoreData>();
	if (_正在交互 || !核心) return;
	_当前选中核心 = 核心;
	for (auto& 一张 : {第一核心卡牌, 第二核心卡牌}) 一张->set_selected(一张 == 卡牌);
	播放音效(*this, "SFX_CORE_CARD_SELECT", 0, 0.02, 70);
	按钮容器->set_visible(true);
	选择核心按钮->set_disabled(false);
	箭头->show_under_card(卡牌);
}

void 核心选择界面::清除选择() {
	_当前选中核心 = nullptr;
	for (auto& 卡牌 : {第一核心卡牌, 第二核心卡牌}) 卡牌->set_selected(false);
	按钮容器->set_visible(false);
	选择核心按钮->set_disabled(true);
	箭头->set_visible(false);
}

void 核心选择界面::确认() {
	const auto 核心 = _当前选中核心; // a copy: 尝试确认核心 may show the next hero's cards, which clears the choice
	if (_正在交互 || !核心 || !_祭坛) return;
	_正在交互 = true;
	选择核心按钮->set_disabled(true);
	播放音效(*this, "SFX_CORE_CARD_CONFIRM", 0, 0.015, 100);
	const auto 结果 = _祭坛->尝试确认核心(核心);
	if (结果.finished)
		start(离开());
	else if (!结果) {
		_正在交互 = false;
		选择核心按钮->set_disabled(false);
	}
}
