#include "code/调试/战斗调试面板.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/game.h"
#include "code/物品/equip_node.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(战斗调试面板)

namespace {
constexpr double UI缩放倍率 = 0.75;
constexpr double 屏幕边距 = 8, 拖动距离 = 8;  // measured on the screen
constexpr double 页面间隔 = 10, 页面上移 = 8; // in the panel's own units

constexpr double 弓箭手距离[] = {220, 262};

// Returns the position that keeps a rectangle inside the margins. A rectangle that is too large is aligned to the left
// and upper margins.
Vec2 留在视口内(Vec2 位置, Vec2 大小, Vec2 视口) {
	Vec2 最远 = 视口 - 大小 - Vec2{屏幕边距, 屏幕边距};
	return larger(Vec2{std::min(位置.x, 最远.x), std::min(位置.y, 最远.y)}, {屏幕边距, 屏幕边距});
}
}

战斗调试面板::战斗调试面板() {
	scale = {UI缩放倍率, UI缩放倍率};
	set_pause_mode(PauseMode::AlwaysRuns);
}

void 战斗调试面板::ready() {
	if (小球按钮) {
		小球按钮->pointed.connect(*this, &战斗调试面板::拖动小球);
		小球按钮->pressed.connect(*this, [this] { 展开页面(!已展开()); });
	}
	tree()->view_resized.connect(*this, &战斗调试面板::刷新布局);
	if (auto game = singleton<Game>(*this)) game->调试模式变化.connect(*this, &战斗调试面板::核对显示);
	刷新布局();
	核对显示();
	if (visible()) 展开页面(默认展开);
}

// --- Visibility

void 战斗调试面板::设置强制调试显示(bool 启用, bool 是否展开) {
	强制显示调试面板 = 启用;
	核对显示();
	if (启用) 展开页面(是否展开);
}

void 战斗调试面板::核对显示() {
	auto game = singleton<Game>(*this);
	set_visible(强制显示调试面板 || (game && game->是否启用调试模式()));
	if (!visible()) 展开页面(false);
}

bool 战斗调试面板::已展开() const { return _页面 && _页面->visible(); }

void 战斗调试面板::展开页面(bool 是否展开) {
	if (是否展开 && !_页面) {
		auto 新的 = make_scene<Control>(*tree(), 页面场景);
		if (!新的) return;
		auto& 页面 = add(std::move(新的), 0); // drawn behind the ball
		if (auto 关闭按钮 = dynamic_cast<Button*>(页面.first("关闭按钮")))
			关闭按钮->pressed.connect(*this, [this] { 展开页面(false); });
		_页面大小 = 页面.size();
		_页面 = 页面;
	}
	if (!_页面) return;
	_页面->set_visible(是否展开);
	刷新布局();
}

// --- Positions

// Moves the ball when the player drags it. The ball's button must react only to a tap, not to a drag.
void 战斗调试面板::拖动小球(InputEvent& 事件) {
	if (事件.kind == InputEvent::Kind::Press) {
		_手指 = 事件.finger;
		_按下位置 = 事件.position;
		_按下时原点 = offset;
		_拖动中 = false;
	}
	if (事件.kind != InputEvent::Kind::Move || !(事件.buttons & 1) || 事件.finger != _手指) return;
	const Vec2 路程 = 事件.position - _按下位置;
	if (!_拖动中 && 路程.length() < 拖动距离) return;
	_拖动中 = true;
	offset = _按下时原点 + 路程;
	刷新布局();
	事件.handle();
}

void 战斗调试面板::刷新布局() {
	if (!小球按钮) return;
	const Vec2 视口 = tree()->view_size(), 球 = 小球按钮->size();
	offset = 留在视口内(offset, 球 * scale, 视口);
	if (!_页面) return;

	const Vec2 余地 = (视口 - Vec2{2 * 屏幕边距, 2 * 屏幕边距}) / scale;
	const Vec2 大小{std::min(_页面大小.x, 余地.x), std::min(_页面大小.y, 余地.y)};
	Vec2 位置{球.x + 页面间隔, -页面上移};
	if (offset.x + (位置.x + 大小.x) * scale.x > 视口.x - 屏幕边距) 位置.x = -大小.x - 页面间隔;
	// In the middle of a phone's screen, neither side has room for the page. Then the ball covers a part of the page.
	_页面->set_rect({(留在视口内(offset + 位置 * scale, 大小 * scale, 视口) - offset) / scale, 大小});
}

// --- The hero to whom the tools apply

template <class T> T* 战斗调试面板::指定的(const std::string& 路径) const {
	return 路径.empty() ? nullptr : find<T>(路径);
}

Node2D* 战斗调试面板::目标角色() const {
	if (auto 指定 = 指定的<Node2D>(目标角色路径)) return 指定;
	for (Node* 英雄 : tree()->group(主角色组名))
		if (auto 找到 = dynamic_cast<Node2D*>(英雄); 找到 && !找到->freeing()) return 找到;
	return nullptr;
}

namespace {
// Finds a part of a hero among the hero's child nodes.
template <class T> T* 部件(const Node* 角色, Id 名称) {
	if (!角色) return nullptr;
	auto 找到 = 角色->child<T>(名称);
	return 找到 ? 找到 : 角色->first<T>();
}
}

template <class T> T* 战斗调试面板::目标部件(Id 名称) const {
	if (auto 找到 = 部件<T>(目标角色(), 名称)) return 找到;
	for (Node* 英雄 : tree()->group(主角色组名))
		if (auto 找到 = 部件<T>(英雄, 名称); 找到 && !英雄->freeing()) return 找到;
	return nullptr;
}

Stats* 战斗调试面板::目标属性() const { return 部件<Stats>(目标角色(), "Stats"); }
CoreController* 战斗调试面板::目标核心控制器() const { return 部件<CoreController>(目标角色(), "CoreController"); }
EquipNode* 战斗调试面板::目标装备节点() const {
	auto 指定 = 指定的<EquipNode>(目标装备节点路径);
	return 指定 ? 指定 : 目标部件<EquipNode>("Equip_node");
}
SkillCaster* 战斗调试面板::目标技能释放器() const {
	auto 指定 = 指定的<SkillCaster>(目标技能释放器路径);
	return 指定 ? 指定 : 目标部件<SkillCaster>("SkillCaster");
}
LevelNode* 战斗调试面板::目标等级节点() const { return 目标部件<LevelNode>("Level_node"); }

调试启动结果 战斗调试面板::调试启动事件(const Res<EncounterEventResource>& 事件资源, bool 显示消息,
                                        Id 调试阶段标识) const {
	auto 系统 = singleton<Event_system>(*this);
	auto 结果 = 系统 ? 系统->调试启动事件(事件资源, 调试阶段标识) : 失败<调试启动结果>("missing_event_system");
	if (结果 || !显示消息) return 结果;
	if (!系统)
		调试日志("找不到事件系统");
	else if (结果.reason == "event_running")
		调试日志("已有事件在运行，跳过");
	else if (结果.reason == "missing_alive_player")
		调试日志("角色已死亡，跳过事件");
	else
		调试日志("启动事件失败: %s", 结果.reason.c_str());
	return 结果;
}

int 战斗调试面板::调试生成怪物军团2(bool 显示失败日志) const {
	auto 系统 = singleton<Event_system>(*this);
	if (!系统) {
		if (显示失败日志) 调试日志("生成怪物失败：找不到 Event_system");
		return 0;
	}
	auto 结果 = 系统->调试启动事件(tree()->resources().load<EncounterEventResource>(怪物军团2事件));
	if (!结果 && (显示失败日志 || 结果.reason != "event_running")) 调试日志("生成怪物失败：%s", 结果.reason.c_str());
	return 结果.scheduled_count;
}

int 战斗调试面板::调试生成哥布林弓箭手() const {
	auto 角色 = 目标角色();
	if (!角色) {
		调试日志("生成哥布林弓箭手失败：找不到主角色");
		return 0;
	}
	for (double 距离 : 弓箭手距离) {
		auto 弓箭手 = make_scene<Node2D>(*tree(), "objects/character/哥布林_弓箭手");
		弓箭手->set_position(角色->position() + Vec2{距离, 0});
		弓箭手->set_scale({3, 3});
		弓箭手->join_group(分组::敌人);
		角色->parent()->add(std::move(弓箭手));
	}
	return int(std::size(弓箭手距离));
}

void 调试日志(const char* 格式, ...) {
	va_list 参数;
	va_start(参数, 格式);
	log_info("[战斗调试面板] %s", formatted_list(格式, 参数).c_str());
	va_end(参数);
}
