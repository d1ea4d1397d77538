/*
 * Tells a listening process where the player is and what is about to be saved. Each frame
 * determines the present place and sends a message when it has changed, while a hook on file
 * operations sends the state of run and profile before a write goes ahead. Both share `_place`:
 * the hook clears it, so the next frame reports the place again.
 */
#include "tools/src/whole_run/witness.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/图鉴/codex_system.h"
#include "code/核心/global_stats.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/files.h"
#include "tools/src/whole_run/automatic_camper.h"
#include "tools/src/whole_run/playing.h"

DEFINE_FIELDS(Witness)

namespace {
Value::List list(const std::vector<std::string>& texts) { return {texts.begin(), texts.end()}; }
}

// Takes everything from the save manager's long-term data. `Witness::profile()` starts from this
// and replaces the codex and the tasks by their present state.
Value::Dict profile_of(const SaveManager& saves) {
	auto player = saves.获取长期玩家数据();
	return {{"copper", player.渡鸦铜币数量},
	        {"crystals", player.奇迹晶石数量},
	        {"paid_runs", list(player.已结算本局奖励标识)},
	        {"tasks", player.每日任务.导出()},
	        {"wins", saves.获取通关次数()},
	        {"won_difficulties", list(saves.获取已通关事件难度标识())},
	        {"codex", list(saves.获取长期图鉴发现标识())}};
}

void Witness::enter() {
	// The hook only observes: it reports no error for any operation, so the files are handled as
	// usual.
	tree()->files().fault = [this](Files::Operation operation, std::string_view path) {
		if (operation == Files::Operation::Write) before_write(path);
		return FileError::None;
	};
}

// The hook holds a pointer to this node and must not outlive its time in the tree.
void Witness::exit() { tree()->files().fault = nullptr; }

void Witness::frame(double) {
	// The camper is added once, when the ending has been requested. From then on its presence
	// tells `place()` that the run is over.
	if (!_camper && singleton<Game>(*this)->是否已请求结局()) _camper = &make_child<AutomaticCamper>("AutomaticCamper");
	const char* now = place();
	if (now == std::string_view("camp")) _frames_at_home++;
	if (std::exchange(_place, now) != now) tell(listener, Value::Dict{{"at", now}});
}

const char* Witness::place() const {
	auto& events = *singleton<Event_system>(*this);
	// The first match decides, so the order matters: a paused fight is a "panel", and after the
	// ending only "ending" and "camp" are possible once the battle scene is initialised.
	if (singleton<SaveManager>(*this)->是否等待战斗场景初始化()) return "beginning";
	if (_camper) return _camper->at_home() ? "camp" : "ending";
	if (tree()->paused()) return "panel";
	if (events.是否处于敌人已参战的事件()) return "fight";
	return events.获取当前事件资源() ? "station" : "way";
}

// The profile as it is in memory, including changes that are not written yet.
Value Witness::profile() const {
	auto profile = profile_of(*singleton<SaveManager>(*this));
	auto& player = *singleton<PlayerData>(*this);
	Value::List found;
	for (auto kind : {图鉴分类::奇迹物, 图鉴分类::圣遗物, 图鉴分类::武器, 图鉴分类::防具, 图鉴分类::敌人})
		for (auto& entry : singleton<CodexSystem>(*this)->获取分类条目(kind))
			if (entry.已发现) found.push_back(entry.标识);
	profile.set("codex", found);
	profile.set("tasks", player.获取每日任务状态().导出());
	return profile;
}

void Witness::before_write(std::string_view path) {
	auto& saves = *singleton<SaveManager>(*this);
	Node* scene = tree()->current_scene();
	auto bridge = scene ? scene->first<BattleSaveBridge>() : nullptr;
	// Writes outside of a battle or without a current run are not reported, nor are files other
	// than those of runs and profiles.
	if (!bridge || saves.获取当前对局标识().empty()) return;
	const bool of_run = path.starts_with(saves.存档目录 + "/run_");
	if (!of_run && !path.starts_with(saves.存档目录 + "/profile_")) return;

	auto& events = *singleton<Event_system>(*this);
	const bool over = singleton<Game>(*this)->是否已请求结局();
	auto earned = singleton<Global_stats>(*this)->获取本局永久货币快照();
	// A run file is a "checkpoint". A profile file is a "payment" once the ending has been
	// requested, and a plain "profile" before. "won" only says that a leader is alive at this
	// moment, so it can be true in the middle of a run.
	Value::Dict all{{"at", of_run ? "checkpoint"
	                       : over ? "payment"
	                              : "profile"},
	                {"run", saves.获取当前对局标识()},
	                {"difficulty", events.获取当前难度事件配置()->难度标识},
	                {"copper", earned.run_raven_copper},
	                {"crystals", earned.run_miracle_crystal},
	                {"won", events.获取存活领队() != nullptr},
	                {"profile", profile()}};
	if (of_run) all.set("state", bridge->导出复活存档()); // between two events this is an ordinary checkpoint
	tell(listener, all);
	_place.clear(); // so that the next frame sends a message, which shows that the write has finished
}
