#include "objects/组件/战斗/刷新栏.h"
#include "code/audio/sound_manager.h"
#include "code/平台服务/激励广告.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(刷新栏)

namespace {
constexpr int 每次获取次数 = 3; // refreshes for one ticket or video
std::string 带次数(const char* 文字, std::int64_t 次数) { return 文字 + ("（x" + std::to_string(次数)) + "）"; }
}

void 刷新栏::ready() {
	_广告按钮默认文字 = 广告获取刷新按钮->text();
	_广告按钮默认图标 = 广告获取刷新按钮->icon();
	刷新按钮->pressed.connect(*this, &刷新栏::付出);
	广告获取刷新按钮->pressed.connect(*this, &刷新栏::获取);
	if (auto 玩家 = singleton<PlayerData>(*this)) 玩家->积累刷新次数变化.connect(*this, &刷新栏::更新按钮);
	更新按钮();
}

void 刷新栏::重置(int 免费次数) {
	_免费次数 = 免费次数;
	更新按钮();
}

std::int64_t 刷新栏::剩余次数() const {
	auto 玩家 = singleton<PlayerData>(*this);
	return _免费次数 + (玩家 ? 玩家->获取积累刷新次数() : 0);
}

void 刷新栏::更新按钮() {
	const auto 剩余 = 剩余次数();
	刷新按钮->set_visible(剩余 > 0);
	刷新按钮->set_text(带次数("刷新", 剩余));
	auto 玩家 = singleton<PlayerData>(*this);
	const auto 刷新券 = 玩家 ? 玩家->获取商店刷新券数量() : 0;
	广告获取刷新按钮->set_visible(剩余 == 0);
	广告获取刷新按钮->set_text(刷新券 > 0 ? 带次数("刷新券刷新", 刷新券) : _广告按钮默认文字);
	广告获取刷新按钮->set_icon(刷新券 > 0 ? 刷新券图标 : _广告按钮默认图标);
}

// --- Spending refreshes

void 刷新栏::付出() {
	_付出免费 = _免费次数 > 0;
	if (_付出免费) {
		_免费次数--;
		更新按钮();
	} else if (!singleton<PlayerData>(*this)->尝试消耗积累刷新次数()) {
		return 提醒玩家(*this, "刷新失败，请检查存储空间");
	}
	请求刷新();
}

void 刷新栏::退还() {
	auto 玩家 = singleton<PlayerData>(*this);
	if (!_付出免费) return void(玩家->退还刷新(玩家->获取已用刷新次数() - 1));
	_免费次数++;
	更新按钮();
}

// --- Getting more refreshes

void 刷新栏::获取() {
	auto 玩家 = singleton<PlayerData>(*this);
	if (!玩家) return;
	if (玩家->获取商店刷新券数量() > 0) {
		if (玩家->尝试用刷新券换刷新(每次获取次数)) return 显示到账();
		return 提醒玩家(*this, "刷新券消耗失败");
	}
	// The refreshes are credited even if this panel is gone when the video ends.
	auto 到账 = [玩家 = Ref(玩家), 次数 = 每次获取次数, 这里 = Ref(*this)] {
		if (!玩家) return false;
		if (!玩家->增加积累刷新次数(次数)) {
			提醒玩家(*玩家, "领取失败：长期档案写入失败，未获得刷新次数");
			return false;
		}
		if (这里.alive()) 这里->显示到账();
		return true;
	};
	auto 广告 = singleton<激励广告>(*this);
	if (!广告 || !广告->请求播放激励广告(*玩家, 到账)) 到账();
}

void 刷新栏::显示到账() { 播放音效(*this, "SFX_UI_CONFIRM", -2, 0, 80); }
