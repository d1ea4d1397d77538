#include "code/掉落/敌人掉落.h"
#include "code/核心/global_data.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "code/调试/调试分类.h"
#include "engine/data/resources.h"
#include "engine/draw/camera.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/ui/text_field.h"

namespace {
struct 指定物品 {
	Id 标识;
	const char* 说明; // what testers should check
};
constexpr 指定物品 指定物品表[] = {
    {"勇者残剑", "红色圣遗物，装备后普通近战每2次释放剑气"},
    {"狮家护章", "金色圣遗物，佩戴者每4点防御+1武器伤害"},
    {"回锋符文", "金色圣遗物，仅战士；1.4秒内被打两次触发回锋突刺"},
    {"吸血鬼之牙", "紫色圣遗物，每击杀3名敌人生命上限+3"},
    {"斯巴达之魂", "蓝色圣遗物，被打扣2%上限税，战末归还本场所受伤害的35%"},
    {"斩马剑", "蓝色圣遗物，普攻命中削减目标10%防御（Boss 5%）"},
    {"回响之石", "蓝色圣遗物，技能后下次普攻+30%"},
    {"荆棘护手", "金色圣遗物，被打时反刺周围并击退"},
    {"风暴之锤", "紫色圣遗物，普通攻击命中15%概率晕眩1秒"},
    {"象棋", "蓝色奇迹物，奇迹栏缺1件武器伤害+1"},
    {"骷髅旗帜", "紫色奇迹物，每场遭遇召唤我方骷髅"},
    {"泌银铸件", "红色奇迹物，左侧正面×1+每件红品或金品+1"},
    {"史莱姆王冠",
     "红色奇迹物，敌方遭遇期间每3秒召唤1只我方史莱姆；该物品不进随机池，正式获取途径为击败史莱姆王30%掉落"},
    {"长枪", "绿色近战主武器，突刺/挥砍双动画"},
};
constexpr Id 上位弓[] = {"曜日长弓", "猎魂长弓"};

// What the log says when an item can't be given.
struct 拒绝说法 {
	const char *没有背包, *没有目录, *未注册, *放不下;
};
constexpr 拒绝说法 通常说法{"找不到背包面板", "找不到 ItemDic", "ItemDic 未注册", "背包可能已满"};
constexpr 拒绝说法 上位弓说法{"背包或物品字典未就绪", "背包或物品字典未就绪", "物品未注册", "背包空间不足"};

using 条件 = bool (*)(const 物品定义&);
template <class T> bool 属于(const 物品定义& 物品) { return dynamic_cast<const T*>(&物品); }
bool 是奇迹物(const 物品定义& 物品) { return 物品.是否为奇迹物; }
std::string 名称(const 物品定义& 物品) { return first_text({物品.title, 物品.name()}); }

// Gives items and gold to the party: into the backpack, or into the world to be picked up.
class 物品发放工具 : public 调试分类 {
public:
	// The place where items start to fall, in px. The first value is its distance from the view's right edge. The
	// second value is its y relative to the view's middle; a negative value is above the middle.
	double 经济物右缘内缩距离 = 24, 经济物生成高度偏移 = -140;

	void ready() override;
	FIELDS(物品发放工具, 调试分类, 经济物右缘内缩距离, 经济物生成高度偏移)

private:
	ItemDic* 目录() const { return singleton<ItemDic>(*this); }
	背包* 找背包(const char* 做什么) const; // if there is no backpack, logs this and returns null
	std::vector<Res<物品定义>> 候选(条件 符合) const;
	Res<物品定义> 随机一件(条件 符合) const;

	void 获得锻砂(int 数量);
	void 获得全部奇迹物();
	void 获得随机(const char* 做什么, const char* 种类, 条件 符合);
	void 获得指定(const 指定物品& 这件);
	void 获得上位弓(Id 标识);
	bool 获得(Id 标识, const 拒绝说法& 说法);

	void 掉落经济物();
	void 掉落圣遗物();
	bool 掉落(const Res<物品定义>& 物品);
	Vec2 掉落位置() const;

	void 获得锁头(int 数量);
	void 获得金币();
};

DEFINE_FIELDS(物品发放工具, field_range("经济物右缘内缩距离", 0, 300), field_range("经济物生成高度偏移", -600, 600))

void 物品发放工具::ready() {
	调试分类::ready();
	auto& 锻砂行 = 加行();
	auto& 锻砂数量 = 加数字(锻砂行, 1, 20, "魔法锻砂数量");
	加按钮(锻砂行, "获得魔法锻砂", [this, &锻砂数量] { 获得锻砂(int(锻砂数量.value())); });
	auto& 奇迹行 = 加行();
	加按钮(奇迹行, "一键获取奇迹物", [this] { 获得全部奇迹物(); });
	加按钮(奇迹行, "随机获取奇迹物", [this] { 获得随机("随机获取奇迹物", "奇迹物", 是奇迹物); });
	加按钮(*this, "获得随机消耗品", [this] { 获得随机("获得随机消耗品", "消耗品", 属于<ConsumableResource>); });
	加按钮(*this, "右侧生成随机经济物", [this] { 掉落经济物(); });
	加按钮(*this, "右侧随机掉落圣遗物", [this] { 掉落圣遗物(); });

	auto& 指定 = 加两列();
	for (auto& 这件 : 指定物品表) 加按钮(指定, "获得" + 这件.标识.str(), [this, &这件] { 获得指定(这件); });
	for (Id 弓 : 上位弓) 加按钮(指定, "获得" + 弓.str(), [=, this] { 获得上位弓(弓); });

	auto& 锁头行 = 加行();
	for (int 数量 : {2, 1}) 加按钮(锁头行, "获得" + std::to_string(数量) + "个锁头", [=, this] { 获得锁头(数量); });
	加按钮(*this, "获得9999金币", [this] { 获得金币(); });
}

std::vector<Res<物品定义>> 物品发放工具::候选(条件 符合) const {
	auto 全部 = 目录() ? 目录()->获取全部物品() : std::vector<Res<物品定义>>();
	std::erase_if(全部, [=](auto& 物品) { return !符合(*物品); });
	return 全部;
}

Res<物品定义> 物品发放工具::随机一件(条件 符合) const {
	auto 全部 = 候选(符合);
	return 全部.empty() ? nullptr : tree()->random().one_of(全部);
}

// --- Into the backpack

背包* 物品发放工具::找背包(const char* 做什么) const {
	auto 包 = 背包::查找(*tree());
	if (!包) 调试日志("%s失败：找不到背包面板", 做什么);
	return 包;
}

void 物品发放工具::获得锻砂(int 数量) {
	auto 包 = 找背包("获得魔法锻砂");
	if (!包) return;
	auto 锻砂 = tree()->resources().load<物品定义>("objects/道具/item/材料/魔法锻砂_item");
	if (!包->尝试添加物品(锻砂, 数量)) return 调试日志("获得魔法锻砂失败");
	调试日志("已获得 %d 份魔法锻砂", 数量);
}

void 物品发放工具::获得全部奇迹物() {
	auto 包 = 找背包("一键获取奇迹物");
	if (!包) return;
	auto 全部 = 候选(是奇迹物);
	if (全部.empty()) return 调试日志("一键获取奇迹物失败：ItemDic 中没有奇迹物");
	int 获得 = int(std::ranges::count_if(全部, [=](auto& 物品) { return bool(包->尝试添加物品(物品)); }));
	if (int 失败 = int(全部.size()) - 获得)
		return 调试日志("一键获取奇迹物：获得 %d 件，%d 件失败（背包可能已满）", 获得, 失败);
	调试日志("一键获取奇迹物完成：已获得 %d 件奇迹物", 获得);
}

void 物品发放工具::获得随机(const char* 做什么, const char* 种类, 条件 符合) {
	auto 包 = 找背包(做什么);
	if (!包) return;
	auto 物品 = 随机一件(符合);
	if (!物品) return 调试日志("%s失败：ItemDic 中没有%s", 做什么, 种类);
	if (!包->尝试添加物品(物品)) return 调试日志("%s失败：%s", 做什么, 名称(*物品).c_str());
	调试日志("已获得随机%s：%s", 种类, 名称(*物品).c_str());
}

void 物品发放工具::获得指定(const 指定物品& 这件) {
	if (!获得(这件.标识, 通常说法)) return;
	const char* 标记 = 目录()->是拓展包物品(这件.标识) ? "；调试直接发放会打上本局获取标记，概率回落" : "";
	调试日志("已获得%s（%s%s）", 这件.标识.c_str(), 这件.说明, 标记);
}

void 物品发放工具::获得上位弓(Id 标识) {
	if (获得(标识, 上位弓说法)) 调试日志("已获得%s，可在背包装备给游侠测试", 标识.c_str());
}

bool 物品发放工具::获得(Id 标识, const 拒绝说法& 说法) {
	auto 包 = 背包::查找(*tree());
	auto 物品 = 目录() ? 目录()->获取物品(标识) : nullptr;
	const char* 原因 = !包                       ? 说法.没有背包
	                   : !目录()                 ? 说法.没有目录
	                   : !物品                   ? 说法.未注册
	                   : !包->尝试添加物品(物品) ? 说法.放不下
	                                             : nullptr;
	if (原因) 调试日志("获得%s失败：%s", 标识.c_str(), 原因);
	return !原因;
}

// --- Into the world

void 物品发放工具::掉落经济物() {
	auto 抽中 = 目录() ? 目录()->获取随机经济物品列表(1) : std::vector<Res<物品定义>>();
	if (抽中.empty()) return 调试日志("右侧生成经济物失败：ItemDic 中没有经济物");
	if (!掉落(抽中.front())) return 调试日志("右侧生成经济物失败：找不到对应场景");
	调试日志("已在右侧生成随机经济物：%s", 名称(*抽中.front()).c_str());
}

void 物品发放工具::掉落圣遗物() {
	auto 物品 = 随机一件(属于<RelicResource>);
	if (!物品) return 调试日志("右侧随机掉落圣遗物失败：ItemDic 中没有圣遗物");
	if (!掉落(物品)) return 调试日志("右侧随机掉落圣遗物失败：找不到对应场景");
	调试日志("已在右侧随机掉落圣遗物：%s", 名称(*物品).c_str());
}

bool 物品发放工具::掉落(const Res<物品定义>& 物品) {
	auto 英雄 = 面板() ? 面板()->目标角色() : nullptr;
	Node* 场景 = tree()->current_scene();
	Node& 世界 = 英雄 ? *英雄->parent() : 场景 ? *场景 : tree()->root();
	return 敌人掉落::抛出(物品, 世界, 掉落位置(), {});
}

Vec2 物品发放工具::掉落位置() const {
	if (auto 相机 = Camera::of(*tree())) {
		Rect 可见 = 相机->visible_area();
		return {可见.end().x - 经济物右缘内缩距离, 可见.center().y + 经济物生成高度偏移};
	}
	auto 英雄 = 面板() ? 面板()->目标角色() : nullptr;
	return (英雄 ? 英雄->world_position() : Vec2{}) + Vec2{280, 经济物生成高度偏移};
}

// --- Locks and gold

void 物品发放工具::获得锁头(int 数量) {
	if (!目录()) return 调试日志("获得锁头失败：找不到 ItemDic");
	目录()->调试设置本局锁头数(数量);
	调试日志("已设置本局锁头数：%d（当前可用 %d，原有锁定与消耗记录已清空）", 数量, 目录()->获取本局可用锁头数());
}

void 物品发放工具::获得金币() {
	auto 账目 = singleton<GlobalData>(*this);
	if (!账目) return 调试日志("获得金币失败：找不到 GlobalData");
	auto 结算 = 账目->增加金币(9999, "调试");
	调试日志("已获得金币：9999（实际到账 %d，偿还旅商欠款 %d）", int(结算.到账金币), int(结算.偿还债务));
}
}
