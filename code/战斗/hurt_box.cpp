#include "code/战斗/hurt_box.h"
#include "code/audio/sound_manager.h"
#include "code/save_system/长期档案.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/核心/game.h"
#include "code/物品/装备组件.h"
#include "engine/time/timeline.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(HurtBox, field_range("游侠击退命中宽容时间", 0, 0.5))

namespace {
// The fighter's components. Stats caches them; they are only searched for if there is no Stats.
战斗伙伴 伙伴(Node* 角色, const Stats* 属性) {
	if (!角色) return {};
	if (!属性 || 属性->parent() != 角色) 属性 = 角色->child<Stats>("Stats");
	return 属性 ? 属性->获取伙伴() : 战斗伙伴::寻找(*角色);
}

战斗伙伴 攻击方(const Record& 攻击数据) { return 伙伴(查找攻击者(攻击数据), 攻击数据.get(攻击键::攻击者属性).get()); }

bool 是否我方攻击(const Record& 攻击数据) {
	Node* 角色 = 查找攻击者(攻击数据);
	return 角色 && 角色->in_group(分组::主角色);
}

结算选项 读取选项(const Record& 攻击数据, bool 承伤者是敌人) {
	using namespace 攻击键;
	结算选项 选项;
	选项.是否真实伤害 = 攻击数据.get(是否真实伤害);
	选项.忽略无敌 = 攻击数据.get(忽略无敌) || (承伤者是敌人 && 攻击数据.get(远程投掷物伤害));
	选项.忽略闪避 = 攻击数据.get(忽略闪避);
	选项.忽略招架 = 攻击数据.get(忽略招架);
	选项.忽略防御 = 攻击数据.get(忽略防御);
	选项.忽略护甲 = 攻击数据.get(忽略护甲);
	选项.强制暴击 = 攻击数据.get(强制暴击);
	选项.禁止暴击 = 攻击数据.get(禁止暴击);
	选项.暴击率加成 = 攻击数据.get(暴击率加成);
	选项.破甲率加成 = 攻击数据.get(破甲率加成);
	选项.固定最终伤害 = 攻击数据.get(固定最终伤害, 选项.固定最终伤害);
	选项.忽略伤害承受倍率 = 攻击数据.get(忽略伤害承受倍率);
	选项.忽略最终伤害倍率 = 攻击数据.get(忽略最终伤害倍率);
	选项.忽略完全免伤 = 攻击数据.get(忽略完全免伤);
	选项.不触发无敌帧 = 攻击数据.get(不触发无敌帧);
	选项.攻击数据 = &攻击数据;
	return 选项;
}

int 取整显示(double 数值, int 最少) {
	return int(std::clamp(std::ceil(数值), double(最少), double(std::numeric_limits<int>::max())));
}
}

void HurtBox::enter() {
	if (!承伤角色) 承伤角色 = dynamic_cast<Node2D*>(parent());
	if (承伤角色 && !属性节点) 属性节点 = 承伤角色->child<Stats>("Stats");
	if (承伤角色 && !移动节点) 移动节点 = 承伤角色->child<BasicMoveNode>("Basic_move_node");
	if (!is_ready()) {
		set_can_be_seen(true);
		_原本监测 = watches();
		_原本层 = layer();
		_原本遮罩 = mask();
		_游侠宽容形状.reserve(children().size());
	}
	if (!属性节点) return;
	属性节点->无敌帧开始.connect(*this, &HurtBox::更新碰撞);
	属性节点->无敌帧结束.connect(*this, &HurtBox::更新碰撞);
	属性节点->血量恢复.connect(*this, &HurtBox::显示恢复);
}

// --- A hit

HitResult HurtBox::受到武器伤害(Record& 攻击数据) {
	if (!属性节点) return {};
	RunningCode 进行中(*this); // if a hook frees the fighter, he is deleted only after this function has returned
	bool 可修改 = !攻击数据.get(攻击键::跳过攻击前修改), 装备参与 = !攻击数据.get(攻击键::跳过承伤装备特效);
	auto 技能 = 可修改 && 承伤角色 ? 攻击方(攻击数据).技能.get() : nullptr;
	if (!技能) return 结算(攻击数据, 可修改, 装备参与);
	Record 修改后 = 攻击数据;
	技能->处理造成伤害前(*承伤角色, 修改后);
	return 结算(修改后, 可修改, 装备参与);
}

HitResult HurtBox::结算(Record& 攻击数据, bool 可修改, bool 装备参与) {
	if (auto 本人 = 承伤者().本人.get()) {
		本人->记录最近受击数据(攻击数据);
		本人->记录敏捷接敌攻击者(攻击数据);
	}
	if (auto 装备 = 承伤者().装备.get(); 装备 && 装备参与) 装备->处理拥有者受击前(攻击数据);

	HitResult 结果 = 结算伤害(攻击数据, 可修改);
	if (结果.最终伤害 > 0) 记录宽容形状();
	播放受击音效(攻击数据, 结果);
	if (结果.是否无敌) return 结果;
	if (结果.是否被完全拦截 || 结果.是否被承伤裁决拦截) {
		if (auto 技能 = 承伤者().技能.get(); 技能 && 结果.是否被完全拦截) 技能->通知完全免伤拦截(攻击数据, 结果);
		显示伤害跳字(结果);
		return 结果;
	}

	if (auto 装备 = 承伤者().装备.get(); 装备 && 装备参与) 装备->处理拥有者受击后(攻击数据, 结果);
	通知攻击者命中(攻击数据, 结果);
	显示伤害跳字(结果);
	报告我方伤害(攻击数据, 结果);
	通知攻击者装备(攻击数据, 结果);
	暂停攻击冷却(攻击数据, 结果);
	结算死亡(攻击数据, 结果);
	通知奇迹(攻击数据, 结果);
	if (!结果.是否闪避 && !结果.是否招架) 处理反馈(攻击数据, 结果);
	return 结果;
}

HitResult HurtBox::结算伤害(Record& 攻击数据, bool 可修改) {
	using namespace 攻击键;
	if (!属性节点) return {};
	Ref<Stats> 攻击属性 = 攻击数据.get(攻击者属性);
	double 伤害 = 攻击数据.get(基础伤害);
	auto 奇迹 = 可修改 && 承伤角色 ? singleton<奇迹结算>(*this) : nullptr;
	if (奇迹) {
		auto 暴击 = 奇迹->修改暴击率加成(攻击数据, *承伤角色, 攻击数据.get(暴击率加成));
		攻击数据.set(暴击率加成, std::max(暴击, 0.0));
		auto 破甲 = 奇迹->修改破甲率加成(攻击数据, *承伤角色, 攻击数据.get(破甲率加成));
		攻击数据.set(破甲率加成, std::clamp(破甲, 0.0, 1.0));
		伤害 = std::max(奇迹->修改造成伤害(攻击数据, *承伤角色, 伤害), 0.0);
	}
	return 属性节点->结算受击(伤害, 攻击属性.get(), 攻击数据.get(暴击伤害倍率, 2), 读取选项(攻击数据, 是否敌人()));
}

void HurtBox::通知攻击者命中(const Record& 攻击数据, const HitResult& 结果) {
	if (结果.最终伤害 <= 0 || !承伤角色 || 攻击数据.get(攻击键::跳过攻击者命中通知)) return;
	if (auto 技能 = 攻击方(攻击数据).技能.get()) 技能->通知造成有效命中(*承伤角色, 攻击数据, 结果);
}

void HurtBox::报告我方伤害(const Record& 攻击数据, const HitResult& 结果) {
	if (结果.最终伤害 <= 0 || !是否敌人() || !是否我方攻击(攻击数据)) return;
	if (auto game = singleton<Game>(*this)) game->我方伤害跳出(取整显示(结果.最终伤害, 0));
}

void HurtBox::通知攻击者装备(Record& 攻击数据, const HitResult& 结果) {
	if (结果.最终伤害 <= 0 || !承伤角色) return;
	Ref<装备组件> 装备 = 攻击方(攻击数据).装备;
	if (装备 && !攻击数据.get(攻击键::跳过装备任意伤害特效)) 装备->处理拥有者造成任意伤害(*承伤角色, 攻击数据, 结果);
	if (装备 && !攻击数据.get(攻击键::跳过装备命中特效)) 装备->处理拥有者造成有效命中(*承伤角色, 攻击数据, 结果);
}

void HurtBox::暂停攻击冷却(const Record& 攻击数据, const HitResult& 结果) {
	if (结果.是否闪避 || 结果.是否招架 || 攻击数据.get(攻击键::跳过攻击冷却暂停)) return;
	if (移动节点)
		移动节点->通知受击攻击冷却暂停();
	else if (属性节点)
		属性节点->触发受击攻击冷却暂停();
}

void HurtBox::结算死亡(Record& 攻击数据, const HitResult& 结果) {
	if (!结果.是否死亡) return;
	if (auto 本人 = 攻击方(攻击数据).本人.get(); 本人 && 承伤角色 && 结果.是否本次致死)
		本人->处理造成角色击杀(*承伤角色, 攻击数据, 结果);
	立即关闭受击框();
	if (auto 装备 = 攻击方(攻击数据).装备.get(); 装备 && 承伤角色) 装备->处理拥有者击杀(*承伤角色, 攻击数据, 结果);
}

void HurtBox::通知奇迹(const Record& 攻击数据, const HitResult& 结果) {
	if (!结果.是否招架 && !结果.是否暴击) return;
	if (攻击数据.get(攻击键::跳过攻击者命中通知) || !承伤角色 || !是否我方攻击(攻击数据)) return;
	auto 奇迹 = singleton<奇迹结算>(*this);
	if (!奇迹) return;
	if (结果.是否招架)
		奇迹->通知攻击被招架(攻击数据, *承伤角色, 结果);
	else
		奇迹->通知攻击造成暴击(攻击数据, *承伤角色, 结果);
}

void HurtBox::处理反馈(const Record& 攻击数据, const HitResult& 结果) {
	if (结果.是否死亡 || !攻击数据.get(攻击键::跳过受击反馈)) {
		if (auto 本人 = 承伤者().本人.get()) return 本人->处理受击反馈(攻击数据, 结果);
		if (结果.是否死亡) {
			if (承伤角色) 承伤角色->free_later();
			return;
		}
	}
	double 击退值 = 攻击数据.get(攻击键::击退值);
	if (移动节点 && 击退值 > 0) 移动节点->施加击退(攻击数据.get(攻击键::击退方向, 1), 击退值);
}

// --- Sounds and flying numbers of a hit

void HurtBox::播放受击音效(const Record& 攻击数据, const HitResult& 结果) {
	if (攻击数据.get(攻击键::跳过受击音效)) return;
	if (结果.是否无敌 || 结果.是否闪避) return 播放音效("SFX_HIT_MISS", -2, 45);
	if (结果.是否招架 || 结果.是否被完全拦截) return 播放音效("SFX_WEAPON_SHIELD", -1, 45);
	if (结果.最终伤害 <= 0) return;
	Id 指定音效 = 攻击数据.get(攻击键::命中音效标识);
	播放音效(指定音效.empty() ? 获取材质音效() : 指定音效, 0, 28);
	if (结果.是否暴击) 播放音效("SFX_HIT_CRIT", 1.5, 45);
	if (攻击数据.get(攻击键::击退值) > 0) 播放音效("SFX_COMBAT_KNOCKBACK", -3, 55);
}

// Returns the sound of the fighter's material. The table lists words with their sounds; the first word that occurs in
// the fighter's name or kind decides. The sound is cached until his name or kind changes.
Id HurtBox::获取材质音效() {
	static constexpr struct {
		std::string_view 词;
		Id 音效;
	} 材质表[] = {{"哥布林", "SFX_HIT_GOBLIN"}, {"蝙蝠", "SFX_HIT_BAT"},  {"史莱姆", "SFX_HIT_SLIME"},
	              {"骷髅", "SFX_HIT_BONE"},     {"死灵", "SFX_HIT_BONE"}, {"骑士", "SFX_HIT_ARMOR"},
	              {"兽人", "SFX_HIT_ARMOR"}};
	auto 本人 = 承伤者().本人.get();
	Id 名称 = 承伤角色 ? 承伤角色->name() : Id(), 种类 = 本人 ? 本人->种类 : Id();
	if (!_材质音效.empty() && 名称 == _材质名称 && 种类 == _材质种类) return _材质音效;
	_材质名称 = 名称;
	_材质种类 = 种类;
	auto 含有 = [&](auto& 行) {
		return 名称.text().find(行.词) != std::string_view::npos || 种类.text().find(行.词) != std::string_view::npos;
	};
	auto 行 = std::ranges::find_if(材质表, 含有);
	return _材质音效 = 行 == std::end(材质表) ? Id("SFX_HIT_FLESH") : 行->音效;
}

void HurtBox::播放音效(Id 音效标识, double 附加音量分贝, int 最小间隔毫秒) {
	::播放音效(*this, 音效标识, 角色位置(), 附加音量分贝, 0, 最小间隔毫秒);
}

void HurtBox::显示伤害跳字(const HitResult& 结果) {
	auto 显示 = _跳字层.寻找(承伤角色 ? *承伤角色 : *this);
	if (!显示) return;
	Vec2 位置 = _跳字层.换算(角色位置() + 伤害跳字偏移);
	int 数值 = 取整显示(结果.最终伤害, 0);
	if (结果.是否闪避)
		显示->create_miss_effect(位置);
	else if (结果.是否招架)
		显示->create_招架_effect(0, 位置);
	else if (!结果.是否被完全拦截 && 结果.防御是否参与结算 && 承伤者().铁皮)
		显示->create_铁皮_effect(数值, 位置);
	else
		显示->create_hit_effect(数值, 位置, 结果.是否暴击, 结果.是否触发破甲);
}

void HurtBox::显示恢复(double 实际恢复值, double 当前值, double 最大值) {
	// A fighter gets his starting health before he is ready. Don't show that as healing.
	if (实际恢复值 <= 0 || (承伤角色 && !承伤角色->is_ready())) return;
	if (auto 档案 = singleton<长期档案>(*this); 档案 && 档案->正在恢复本局()) return;
	if (实际恢复值 < 1) {
		_零碎恢复 += 实际恢复值;
		if (_零碎恢复 < 1) return;
		_零碎恢复 -= 1;
	}
	播放音效("SFX_STATUS_HEAL", -2, 70);
	if (auto 显示 = _跳字层.寻找(承伤角色 ? *承伤角色 : *this))
		显示->create_heal_effect(取整显示(实际恢复值, 1), _跳字层.换算(角色位置() + 伤害跳字偏移 + 恢复跳字额外偏移));
}

战斗伙伴 HurtBox::承伤者() const { return 伙伴(承伤角色.get(), 属性节点.get()); }

bool HurtBox::是否敌人() const { return 承伤角色 && 承伤角色->in_group(分组::敌人); }

Vec2 HurtBox::角色位置() const { return 承伤角色 ? 承伤角色->world_position() : world_position(); }

// --- Opening and closing

void HurtBox::立即关闭受击框() {
	if (std::exchange(_受击框已关闭, true)) return;
	_游侠宽容形状.clear();
	更新碰撞();
}

void HurtBox::重新开启受击框() {
	_受击框已关闭 = _临时碰撞禁用 = false;
	更新碰撞();
}

void HurtBox::设置临时碰撞禁用(bool 是否禁用) {
	if (_受击框已关闭) return;
	_临时碰撞禁用 = 是否禁用;
	if (是否禁用) _游侠宽容形状.clear();
	更新碰撞();
}

// An invincible hero can't be detected. An invincible enemy can, since some hits ignore invincibility.
void HurtBox::更新碰撞() {
	bool 无敌中 = 属性节点 && 属性节点->是否处于无敌帧() && !是否敌人();
	bool 开启 = !_受击框已关闭 && !_临时碰撞禁用 && !无敌中;
	if (std::exchange(_碰撞开启, 开启) != 开启) defer([this] { 应用碰撞(); });
}

void HurtBox::应用碰撞() {
	set_watches(_碰撞开启 && _原本监测);
	set_can_be_seen(_碰撞开启);
	set_layer(_碰撞开启 ? _原本层 : 0);
	set_mask(_碰撞开启 ? _原本遮罩 : 0);
	for (Shape* 形状 : shapes()) 形状->set_enabled(_碰撞开启);
}

HurtBox* 查找受击框(Node& 对象) {
	if (auto 角色 = dynamic_cast<战斗者*>(&对象); 角色 && 角色->受击框) return 角色->受击框.get();
	if (auto 自身 = dynamic_cast<HurtBox*>(&对象)) return 自身;
	for (Node* 子 : 对象.children())
		if (auto 受击框 = dynamic_cast<HurtBox*>(子)) return 受击框;
	return nullptr;
}

// --- Arrows of the ranger

bool HurtBox::是否允许游侠无敌帧接触() const {
	return !_受击框已关闭 && !_临时碰撞禁用 && 是否敌人() && 属性节点 && 属性节点->是否存活() &&
	       属性节点->是否处于无敌帧();
}

void HurtBox::记录宽容形状() {
	if (_受击框已关闭 || _临时碰撞禁用 || 游侠击退命中宽容时间 <= 0 || !是否敌人() || !in_tree()) return;
	if (!属性节点 || !属性节点->是否存活()) return;
	bool 含停用形状 = 是否允许游侠无敌帧接触();
	_游侠宽容形状.clear();
	for (Shape* 形状 : shapes())
		if (形状->enabled() || 含停用形状) _游侠宽容形状.push_back({形状, 形状->world_transform()});
	_游侠宽容截止 = tree()->game_time() + 游侠击退命中宽容时间;
}

std::span<const HurtBox::宽容形状> HurtBox::获取游侠击退宽容形状() const {
	bool 有效 =
	    in_tree() && 属性节点 && 属性节点->是否存活() && tree()->game_time() < _游侠宽容截止 - TimePassed::rounding;
	if (!有效) return {};
	return _游侠宽容形状;
}
