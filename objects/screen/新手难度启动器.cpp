#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/前台/场景加载.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"
#include "engine/ui/label.h"

// For developers: starts a new run of the easiest difficulty at once, without the camp. An existing saved run is
// deleted without a question.
namespace {
constexpr Id NOVICE_DIFFICULTY_PATH = "objects/event/编排配置/新手难度事件配置";
constexpr Id BATTLE_SCENE_PATH = "objects/screen/battle_screen";

class 新手难度启动器 : public Control {
public:
	std::string 提示标签路径 = "中心点/提示标签";

	// Starts the run only if this node is the current scene. Inside another scene it would delete the player's run.
	void ready() override {
		defer([this] {
			if (tree()->current_scene() == this) 启动();
		});
	}
	FIELDS(新手难度启动器, Control, 提示标签路径)

private:
	void 启动() {
		auto 难度 = tree()->resources().load<EventDifficultyProfileData>(NOVICE_DIFFICULTY_PATH);
		if (!难度) return _显示失败("无法加载新手难度配置");
		auto 存档 = singleton<SaveManager>(*this);
		auto 事件 = singleton<Event_system>(*this);
		if (!存档 || !事件) return _显示失败("缺少 SaveManager 或 Event_system");
		事件->_sync_scene_context(); // clears the events of the previous scene
		// Delete the saved run first: while it waits to be restored, the difficulty can't be changed.
		存档->清除本局存档("auto_novice_start");
		if (!事件->设置当前难度配置(难度)) return _显示失败("新手难度配置不可用");
		if (!存档->准备开始新本局(难度.get())) return _显示失败("新本局准备失败");
		事件->开始存档恢复门闩();
		if (切换场景(*this, BATTLE_SCENE_PATH) != SceneError::None) _显示失败("无法加载战斗场景");
	}

	void _显示失败(const std::string& 信息) {
		if (auto 标签 = find<Label>(提示标签路径)) 标签->set_text("启动失败：" + 信息);
		log_error("[新手难度启动] %s", 信息.c_str());
	}
};
DEFINE_FIELDS(新手难度启动器)
}
