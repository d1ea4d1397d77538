#include "code/前台/战斗预热.h"
#include "code/核心/game.h"
#include "code/核心/调试开关.h"
#include "code/特效/敌人特效.h"
#include "engine/data/resources.h"
#include "engine/draw/particles.h"
#include "engine/draw/view.h"
#include "engine/system/device.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(战斗预热)

namespace {
constexpr Vec2 视口中位置{32, 52};

bool 是安卓(const Node& 节点) { return 节点.tree()->device().system_name() == "Android"; }

// Null if the root of the scene isn't a Node2D.
Node2D* 放入(View& 视口, const Res<PackedScene>& 场景) {
	auto 实例 = 场景 ? 场景->make<Node2D>() : nullptr;
	if (!实例) return nullptr;
	实例->set_position(视口中位置);
	return &视口.add(std::move(实例));
}

void 安静下来(Node2D& 实例) {
	实例.set_visible(false);
	实例.each(
	    [](Node& 节点) {
		    if (auto 粒子 = dynamic_cast<Particles*>(&节点)) 粒子->set_emitting(false);
	    },
	    true);
}
}

// If the game starts directly in the test scene, no loading page has loaded anything. So the scenes in 战斗预热场景路径
// are skipped, and only those in 安卓粒子驻留场景 are shown.
void 战斗预热::enter() {
	auto game = singleton<Game>(*this);
	auto 调试 = game ? game->first<调试开关>() : nullptr;
	if (调试 && 调试->启动直接进入测试场景 && 是安卓(*this)) defer([this] { start(显示一遍()); });
}

std::vector<Id> 战斗预热::加载清单() const {
	std::vector<Id> 清单 = 战斗预加载资源路径;
	清单.insert(清单.end(), 战斗预热场景路径.begin(), 战斗预热场景路径.end());
	return 清单;
}

Task<> 战斗预热::显示一遍() {
	// Frees the view when the routine ends, also when it is broken off.
	struct 临时视口 {
		Ref<View> 视口;
		~临时视口() {
			if (视口) 视口->free_later();
		}
	} 临时{make_child<View>("战斗场景预热视口")};
	std::vector<Ref<Node2D>> 过客, 驻留;
	auto& 资源 = tree()->resources();
	for (Id 路径 : 战斗预热场景路径)
		if (auto 实例 = 资源.in_memory(路径) ? 放入(*临时.视口, 资源.load<PackedScene>(路径)) : nullptr)
			过客.emplace_back(实例);
	if (是安卓(*this) && !_驻留视口)
		for (auto& 场景 : 安卓粒子驻留场景) {
			auto 实例 = 放入(*临时.视口, 场景);
			if (!实例) continue;
			驻留.emplace_back(实例);
			if (auto 狂暴 = dynamic_cast<狂暴特效*>(实例)) 狂暴->开始狂暴();
		}
	if (过客.empty() && 驻留.empty()) co_return;
	for (int 帧 = 0; 帧 < 2; 帧++)
		if (!co_await next_frame()) co_return;
	if (驻留.empty()) co_return;

	for (auto& 实例 : 过客)
		if (实例) 实例->free_later();
	for (auto& 实例 : 驻留)
		if (实例) 安静下来(*实例);
	_驻留视口 = std::exchange(临时.视口, {});
	_驻留视口->refresh = Refresh::Never;
	_驻留视口->set_pause_mode(PauseMode::Disabled);
}
