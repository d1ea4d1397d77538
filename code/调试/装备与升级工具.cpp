#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/物品/equip_node.h"
#include "code/物品/物品目录.h"
#include "code/调试/调试分类.h"

namespace {
// A button that puts an item into one of the hero's equipment slots. If `物品` is empty, the button empties the slot.
struct 换装 {
	const char* 文本;
	Id 槽位, 物品;
};
constexpr 换装 换装表[] = {
    {"装备蓝宝剑", "主武器", "蓝宝剑"},
    {"装备铁头盔", "头盔", "铁头盔"},
    {"装备铁护甲", "护甲", "铁护甲"},
    {"装备紫荆头盔", "头盔", "紫荆头盔"},
    {"装备紫荆护甲", "护甲", "紫荆护甲"},
    {"卸下头盔", "头盔", {}},
    {"卸下护甲", "护甲", {}},
};

// Tools for the hero's equipment, level, energy and health.
class 装备与升级工具 : public 调试分类 {
public:
	装备与升级工具() { set_frame_enabled(false); }

private:
	static constexpr double 无限精力值 = 9999;

	void ready() override {
		调试分类::ready();
		auto& 网格 = 加两列();
		for (auto& 一件 : 换装表) 加按钮(网格, 一件.文本, [this, &一件] { 装备(一件); });
		加按钮(网格, "升级一级", [this] { 升级一级(); });
		加按钮(网格, "游侠升级一级", [this] { 游侠升级一级(); });
		加开关(网格, "无限精力", [this](bool 启用) { 切换无限精力(启用); });
		加按钮(网格, "主角血量3", [this] { 降低血量(); });
	}

	void 装备(const 换装& 一件) {
		auto 目录 = singleton<物品目录>(*this);
		if (auto 装备节点 = 目标装备节点(); 装备节点 && 目录)
			装备节点->设置装备资源(一件.槽位, 目录->获取物品(一件.物品));
	}

	void 升级一级() {
		auto 等级节点 = 目标等级节点();
		if (!等级节点) return 调试日志("升级失败：找不到主角 Level_node");
		if (!等级节点->调试强制升级一级()) return 调试日志("升级失败：角色已满级或没有下一级经验配置");
		调试日志("已升级：当前等级 %d", 等级节点->当前等级);
	}
	void 游侠升级一级() {
		auto 游侠 = 主角色::查找(*tree(), 角色标识::游侠);
		auto 等级节点 = 游侠 ? 游侠->child<LevelNode>("Level_node") : nullptr;
		if (!等级节点) return 调试日志("游侠升级失败：场景中找不到游侠的 Level_node");
		if (!等级节点->调试强制升级一级()) return 调试日志("游侠升级失败：已满级或没有下一级经验配置");
		调试日志("游侠已升级：当前等级 %d", 等级节点->当前等级);
	}

	// When unlimited energy is switched off, the hero keeps the raised maximum at first. The maximum returns to normal
	// when the hero's stats are next computed.
	void 切换无限精力(bool 启用) {
		set_frame_enabled(启用);
		if (启用) frame(0);
		调试日志("无限精力：%s", 启用 ? "开启" : "关闭");
	}
	void frame(double) override {
		auto 属性 = 目标属性();
		if (!属性) return;
		if (属性->最大精力 < 无限精力值) {
			属性->最大精力 = 无限精力值;
			属性->同步属性range();
		}
		if (属性->精力 < 无限精力值) 属性->设置精力(无限精力值);
	}

	void 降低血量() {
		auto 属性 = 目标属性();
		if (!属性) return 调试日志("设置血量失败：未找到主角");
		属性->设置血量(3);
		调试日志("主角血量已设为 3");
	}

	FIELDS(装备与升级工具, 调试分类)
};

DEFINE_FIELDS(装备与升级工具)
}
