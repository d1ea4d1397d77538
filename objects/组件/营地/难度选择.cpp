#include "objects/组件/营地/难度选择.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/事件进程.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/营地/菜单页签.h"

DEFINE_FIELDS(难度牌)
DEFINE_FIELDS(难度选择)

void 难度牌::显示(const Res<EventDifficultyProfileData>& 难度, bool 已选) {
	_难度 = 难度;
	头像->set_picture(难度->头像);
	名称->set_text(难度->难度显示名称);
	const char* 人数 = 难度->出战人数 == 2 ? "双人" : "单人";
	说明->set_text(只写人数 ? 人数 : 人数 + (" · " + 难度->说明));
	if (!已选标志) return;
	set_on(已选);
	已选标志->set_visible(已选);
	说明->set_color(已选 ? std::optional(已选说明颜色) : std::nullopt);
}

void 难度选择::ready() {
	开合面板::ready();
	if (页签)
		页签->菜单页签变化.connect(*this, [this] {
			if (visible()) 请求关闭();
		});
	auto 事件 = singleton<事件进程>(*this);
	auto 存档 = singleton<SaveManager>(*this);
	if (!事件 || !存档) return;
	if (auto 玩家 = singleton<PlayerData>(*this)) 玩家->云存档数据已应用.connect(*this, &难度选择::刷新);
	// The difficulty of the run that can be continued. If there is no such run, the difficulty of the latest run since
	// the game was started.
	Id 上次 = 存档->获取本局存档摘要().difficulty_id;
	if (auto 刚玩过 = 事件->获取当前难度事件配置(); 刚玩过 && 上次.empty()) 上次 = 刚玩过->难度标识;
	for (auto& 难度 : 事件->获取可用难度事件配置()) {
		if (!难度->营地可选) continue;
		auto& 牌 = 列表->add(难度牌场景->make<难度牌>());
		牌.显示(难度);
		牌.pressed.connect(*this, [this, 难度] { 选择(难度); });
		_牌.push_back(牌);
		if (难度->难度标识 == 上次) 当前牌->显示(难度);
	}
	刷新();
}

void 难度选择::选择(const Res<EventDifficultyProfileData>& 难度) {
	当前牌->显示(难度);
	请求关闭();
}

// Shows only unlocked difficulties. The chosen one may be locked again by now, since some can be won only once.
void 难度选择::刷新() {
	auto 存档 = singleton<SaveManager>(*this);
	难度牌* 首个 = nullptr;
	bool 当前可选 = false;
	for (auto& 牌 : _牌) {
		bool 已解锁 = 存档->难度是否已解锁(*牌->获取难度());
		牌->set_visible(已解锁);
		if (!已解锁) continue;
		if (!首个) 首个 = 牌.get();
		当前可选 = 当前可选 || 牌->获取难度() == 获取当前难度();
	}
	if (首个 && !当前可选) 当前牌->显示(首个->获取难度());
	for (auto& 牌 : _牌) 牌->显示(牌->获取难度(), 牌->获取难度() == 获取当前难度());
}
