#include "objects/组件/战斗/获取技能界面.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/升级卡牌容器.h"
#include "objects/组件/战斗/升级请求队列.h"
#include "objects/组件/战斗/技能交换面板.h"
#include "objects/组件/战斗/技能底图.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/箭头.h"

DEFINE_FIELDS(获取技能界面, field_range("打开动画时长", 0.05, 1.2), field_range("关闭动画时长", 0.05, 1.2),
              field_range("横向滑入距离", 20, 600))

namespace {
constexpr double 淡入比例 = 0.7; // share of 打开动画时长 until the panel is opaque
constexpr const char* 分支失效 = "进阶失败：分支数据已经失效";
constexpr int 免费刷新次数 = 1;

// What the player is told for each reason of a failure. For all other reasons he is told "获取技能失败".
constexpr std::pair<Id, const char*> 失败提示[] = {
    {"duplicate", "已经拥有这个技能"},
    {"max_level", "技能已满级"},
    {"not_owned", "还没有这个技能，无法升级"},
    {"invalid_source_level", "技能等级已经变化，请重新选择进阶"},
    {"requires_evolution", "该技能需要先选择进阶方向"},
    {"invalid_evolution_option", 分支失效},
    {"skill_type_mismatch", 分支失效},
    {"slot_type_mismatch", 分支失效},
    {"duplicate_result_skill", 分支失效},
    {"unsupported_offer_type", "这个技能选择类型暂未开放"},
};

bool 关于进阶(const SkillOfferData& 选项) {
	return 选项.选项类型 == OfferType::技能进阶 || 选项.选项类型 == OfferType::技能分支;
}
}

获取技能界面::获取技能界面() {
	set_anchor(Anchor::Full);
	set_pause_mode(PauseMode::AlwaysRuns);
	pointer_mode = PointerMode::Stop;
	set_visible(false);
}

void 获取技能界面::ready() {
	_草案.备用技能 = 备用技能;
	_默认获得按钮文本 = 获得按钮->text();
	for (Node* 节点 : 技能卡牌主容器->children())
		if (auto 卡牌 = dynamic_cast<升级卡牌容器*>(节点)) {
			_卡牌.emplace_back(卡牌);
			卡牌->card_selected.connect(*this, &获取技能界面::选中, 卡牌);
		}
	获得按钮->pressed.connect(*this, &获取技能界面::获得);
	替换按钮->pressed.connect(*this, &获取技能界面::替换);
	取消按钮->pressed.connect(*this, [this] { 进入(阶段::选卡); });
	刷新->请求刷新.connect(*this, &获取技能界面::换一批);
	交换面板->已选择.connect(*this, &获取技能界面::更新按钮);
	收起();
}

// --- Opening and closing

// Moves the panel only up or down: its movement to the side belongs to the animation.
void 获取技能界面::设置弹出位置偏移(Vec2 偏移) {
	_弹出位置偏移 = 偏移;
	中心点->set_shift({中心点->shift().x, 偏移.y});
}

void 获取技能界面::打开() {
	_步骤.move_on();
	技能卡牌主容器->set_shift({});
	_候选 = _草案.抽取();
	if (_候选.empty()) {
		defer([this] {
			if (_候选.empty() && !切换到下一个()) 收起();
		});
		return;
	}
	显示角色();
	填充卡牌(_候选);
	刷新->重置(免费刷新次数);
	进入(阶段::选卡);
	滑入();
	播放音效(*this, "SFX_UI_CARD_APPEAR", -2, 0.03, 120);
}

void 获取技能界面::显示角色() {
	auto 英雄 = dynamic_cast<主角色*>(_草案.角色.alive());
	const Id 标识 = 英雄 ? 英雄->获取存档角色标识() : Id();
	技能底图::设置英雄(*this, 标识);
	auto 目录 = singleton<ItemDic>(*this);
	auto 提醒 = 角色提醒.find(标识);
	const bool 多人 = 目录 && 目录->获取本局出战角色().size() > 1;
	提醒标签->set_text(多人 && 提醒 != 角色提醒.end() ? 提醒->second : "");
}

// The fade of the background starts from its present opacity, so it stays dark between the choices of two heroes.
void 获取技能界面::滑入() {
	动效::浮现(*按钮容器);
	_移动.stop();
	_移动 = tween(*this, real_time)
	            .to(*中心点, "shift.x", _弹出位置偏移.x, 打开动画时长)
	            .from(_弹出位置偏移.x + 横向滑入距离)
	            .ease(Ease::ElasticOut)
	            .to(*中心点, "tint.a", 1, 打开动画时长 * 淡入比例)
	            .from(0)
	            .ease(Ease::QuadOut)
	            .to(*背景面板, "tint.a", 1, 打开动画时长 * 淡入比例)
	            .ease(Ease::QuadOut);
}

void 获取技能界面::关闭() {
	进入(阶段::移动);
	if (!切换到下一个()) start(滑出(), _步骤);
}

// True: the panel has been opened again for the next request.
bool 获取技能界面::切换到下一个() { return 请求队列 && 请求队列->尝试切换下一个升级请求(); }

Task<> 获取技能界面::滑出() {
	_移动.stop();
	_移动 = tween(*this, real_time)
	            .ease(Ease::QuadIn)
	            .to(*中心点, "shift.x", _弹出位置偏移.x + 横向滑入距离, 关闭动画时长)
	            .to(*中心点, "tint.a", 0, 关闭动画时长)
	            .to(*背景面板, "tint.a", 0, 关闭动画时长);
	(void)co_await wait_for(_移动);
	收起();
}

void 获取技能界面::收起() {
	set_visible(false);
	背景面板->tint.a = 0;
	_草案.角色 = nullptr;
	获取技能界面关闭();
}

// --- Display

void 获取技能界面::进入(阶段 新的) {
	_阶段 = 新的;
	_选中选项.reset();
	const bool 可选 = 新的 == 阶段::选卡 || 新的 == 阶段::选分支;
	for (auto& 卡牌 : _卡牌) {
		卡牌->set_selected(false);
		卡牌->set_interactable(可选);
	}
	选中箭头->hide_arrow();
	更新按钮();
	if (新的 == 阶段::移动) return; // content that slides out keeps its look
	标题栏->set_visible(新的 != 阶段::交换);
	技能卡牌主容器->set_visible(新的 != 阶段::交换);
	if (新的 != 阶段::交换) 交换面板->关闭();
}

void 获取技能界面::更新按钮() {
	const bool 交换中 = _阶段 == 阶段::交换;
	获得按钮->set_visible(_选中选项 && !交换中);
	替换按钮->set_visible(交换中);
	替换按钮->set_disabled(交换面板->待替换技能槽索引() < 0);
	取消按钮->set_visible(交换中);
	刷新->set_visible(_阶段 == 阶段::选卡);
}

void 获取技能界面::填充卡牌(const 选项列表& 选项) {
	for (std::size_t i = 0; i < _卡牌.size(); i++) {
		const bool 有 = i < 选项.size();
		_卡牌[i]->set_offer_data(有 ? std::optional(选项[i]) : std::nullopt);
		_卡牌[i]->set_visible(有);
	}
	const bool 是分支 = 选项[0].选项类型 == OfferType::技能分支;
	标题->set_text(是分支 ? "进阶" : "升级");
	分支图->set_visible(是分支 && 选项.size() < _卡牌.size()); // only two branches leave room for 分支图
}

// The present cards leave to the left, then the new ones come from the right.
Task<> 获取技能界面::换卡(选项列表 选项, 阶段 之后) {
	进入(阶段::移动);
	_移动 = tween(*this, real_time).to(*技能卡牌主容器, "shift.x", -横向滑入距离, 关闭动画时长).ease(Ease::QuadIn);
	(void)co_await wait_for(_移动);
	填充卡牌(选项);
	播放音效(*this, "SFX_UI_CARD_APPEAR", -1, 0.03, 120);
	_移动 = tween(*this, real_time)
	            .to(*技能卡牌主容器, "shift.x", 0, 打开动画时长)
	            .from(横向滑入距离)
	            .ease(Ease::ElasticOut);
	(void)co_await wait_for(_移动);
	进入(之后);
}

// --- The player's actions

void 获取技能界面::选中(升级卡牌容器* 卡牌) {
	_选中选项 = 卡牌->get_offer_data();
	for (auto& 一张 : _卡牌) 一张->set_selected(一张 == 卡牌);
	选中箭头->show_under_card(卡牌);
	获得按钮->set_text(关于进阶(*_选中选项) ? "进阶" : _默认获得按钮文本);
	更新按钮();
	播放音效(*this, "SFX_UI_SKILL_CARD_SELECT", -2, 0.025, 80);
}

void 获取技能界面::获得() {
	const SkillOfferData 选项 = *_选中选项;
	if (选项.选项类型 != OfferType::技能进阶) 选择确认(选项);
	if (有人可学("获取技能失败")) 处理结果(_草案.应用(选项));
}

// False: there is nobody to learn a skill, and the panel closes.
bool 获取技能界面::有人可学(const std::string& 失败) {
	if (_草案.释放器()) return true;
	提醒玩家(*this, 失败 + "：找不到主角色 SkillCaster");
	关闭();
	return false;
}

void 获取技能界面::处理结果(const 技能选择结果& 结果) {
	if (结果.branch_offers.size() > 1) return 选择分支(结果);
	if (结果.requires_exchange) {
		进入(阶段::交换);
		_选中选项 = 结果.offer;
		交换面板->打开(结果.offer.技能数据, *_草案.释放器());
		return 更新按钮();
	}
	if (!结果) return 说明失败(结果);
	if (结果.offer.选项类型 == OfferType::技能分支)
		播放音效(*this, "SFX_UI_SKILL_EVOLUTION", 0, 0, 120);
	else if (结果.offer.选项类型 == OfferType::技能升级)
		播放音效(*this, "SFX_UI_SKILL_UPGRADE", 0, 0, 120);
	else
		播放音效(*this, "SFX_UI_CONFIRM", -2, 0, 80);
	完成();
}

void 获取技能界面::选择分支(const 技能选择结果& 结果) {
	分支来源图标->set_picture(结果.offer.显示图标);
	分支来源名称->set_text(结果.offer.显示标题);
	start(换卡(结果.branch_offers, 阶段::选分支), _步骤);
}

void 获取技能界面::说明失败(const 技能选择结果& 结果) {
	auto 提示 = std::ranges::find(失败提示, 结果.reason, &std::pair<Id, const char*>::first);
	const char* 文本 = 提示 == std::end(失败提示) ? "获取技能失败" : 提示->second;
	if (结果.branch_offers.size() == 1) 文本 = "进阶失败：该技能没有足够的有效分支";
	提醒玩家(*this, 文本);
	// Back to the first cards: there is no button to leave the branches.
	if (_阶段 == 阶段::选分支) start(换卡(_候选, 阶段::选卡), _步骤);
}

void 获取技能界面::替换() {
	const SkillOfferData 选项 = *_选中选项;
	const int 槽 = 交换面板->待替换技能槽索引();
	替换确认(选项, 槽);
	if (!有人可学("替换技能失败")) return;
	if (!_草案.应用替换(选项, 槽)) return 提醒玩家(*this, "替换技能失败");
	完成();
}

void 获取技能界面::换一批() {
	auto 新的 = _草案.抽取(_候选);
	if (新的.empty()) {
		刷新->退还();
		return 提醒玩家(*this, "暂时没有可刷新的技能候选");
	}
	for (std::size_t i = 新的.size(); i < _候选.size(); i++) 新的.push_back(_候选[i]); // too few others: the rest stays
	_候选 = 新的;
	start(换卡(std::move(新的), 阶段::选卡), _步骤);
}

void 获取技能界面::完成() {
	升级选择已应用();
	关闭();
}
