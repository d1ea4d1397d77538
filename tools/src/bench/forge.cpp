#include "code/singletons.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/物品/item_dic.h"
#include "engine/tree/packed_scene.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/治炼页.h"
#include "objects/组件/战斗/魔法治炼界面.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// Measures the forge's screen while nobody touches it, and when the player lays another piece on the anvil.
namespace {
struct Forge : Stage {
	魔法治炼界面* screen;

	Forge() : Stage(false) {
		add_singletons(tree().root());
		auto made = std::make_unique<MagicForgeController>();
		made->配置阶段(tree().resources().load<MagicForgeStageProfileData>("objects/熔炉/阶段/魔法熔炉_后期"), {});
		auto& forge = tree().root().add(std::move(made));
		auto& hud = tree().root().add(make_scene<主视口窗>(tree(), "objects/组件/主视口窗"));
		hud.播放魔法治炼界面(tree().root().make_child<Node2D>("hero"), forge);
		screen = hud.first<魔法治炼界面>();
		prepare(300); // until the hint for newcomers has gone
	}
};

void quiet_frame_before_the_forge(benchmark::State& state) {
	Forge forge;
	forge.run(state);
}

// Lays two pieces on the anvil in turn. For the second piece the page searches all items of the game and finds nothing.
void other_piece_on_the_anvil(benchmark::State& state) {
	Forge forge;
	forge.screen->功能按钮列表.front()->press();
	forge.prepare(120);
	auto& page = *forge.screen->功能页列表.front();
	if (!page.visible()) return state.SkipWithError("its page is closed");
	auto& catalogue = *singleton<ItemDic>(page);
	const Res<物品定义> pieces[] = {catalogue.获取物品("木剑"), catalogue.获取物品("骑士圆盾")};
	for (std::size_t i = 0; auto _ : state) {
		page.设置内容(0, pieces[i++ % 2]);
		benchmark::DoNotOptimize(page.说明标签->least_size());
	}
}

BENCHMARK(quiet_frame_before_the_forge)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
BENCHMARK(other_piece_on_the_anvil)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
const Comparison quiet("quiet_frame_before_the_forge/process_time", "a_sixtieth_of_a_second/process_time", 0.05);
const Comparison change("other_piece_on_the_anvil/process_time", "a_sixtieth_of_a_second/process_time", 0.1);
}
