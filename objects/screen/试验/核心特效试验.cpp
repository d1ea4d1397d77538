#include "objects/screen/试验/核心特效试验.h"
#include "code/战斗/basic_move_node.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/核心特效.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/ui/label.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(核心特效试验::一次)
DEFINE_FIELDS(核心特效试验::一幕)
DEFINE_FIELDS(核心特效试验)

namespace {
constexpr double 突进时间 = 0.12, 突进止步 = 54;
}

void 核心特效试验::enter() { 补上单例<VfxSpawner>(*this, "VfxSpawner"); }

void 核心特效试验::ready() {
	for (auto& 谁 : {英雄, 游侠}) 谁->移动节点->设置移动速度覆盖("核心特效试验", true);
	start(轮流播放());
}

Task<> 核心特效试验::轮流播放() {
	const Vec2 起点 = 英雄->position();
	auto& 猎手 = *游侠->first<RangerCombatController>();
	for (std::size_t i = 0;; i++) {
		const 一幕& 幕 = 幕列表[i % 幕列表.size()];
		名称->set_text(幕.名称);
		英雄->set_position(起点);
		英雄->reset_interpolation();
		猎手.施加猎物标记(幕.是猎物 ? *目标 : *旁人);
		for (auto& 这次 : 幕.经过) tween(*this).wait(这次.开始).then().call([this, &这次] { 显示(这次); });
		if (!co_await wait_seconds(幕.时长)) co_return;
	}
}

void 核心特效试验::显示(const 一次& 这次) {
	战斗者* 目标列表[]{目标.get()};
	SkillContext context(英雄.get(), 目标列表, nullptr);
	context.hit_position = 目标->world_position() + 这次.位置;
	if (这次.突进) {
		const Vec2 从 = 英雄->world_position(), 到 = 目标->world_position() - Vec2{突进止步, 0};
		context.effect_data.hunt_core_rush = 位移轨迹{.start_position = 从, .end_position = 到, .direction = {1, 0}};
		tween(*英雄).to("position", 英雄->position() + 到 - 从, 突进时间);
	}
	auto 特效 = singleton<VfxSpawner>(*this)->spawn_vfx(*这次.表现, context);
	if (!特效) return;
	特效->set_scale(特效->scale() * 这次.比例);
	auto 持续的 = dynamic_cast<核心特效*>(特效);
	if (持续的 && 这次.结束 > 0)
		tween(*特效).wait(这次.结束 - 这次.开始).then().call([持续的] { 持续的->结束核心特效(); });
}
