#include "objects/组件/战斗/刷新栏.h"
#include "code/audio/sound_manager.h"
#include "code/平台服务/激励广告.h"
#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(刷新栏, field_range("每次获取次数", 1, 99))

namespace {
// The earned ones live in GlobalData alone, since a video may pay at any time.
int 积累次数(const Node& 节点) {
	auto 账目 = singleton<GlobalData>(节点);
	return 账目 ? 账目->读取广告积累刷新次数() : 0;
}

void 增加积累(const Node& 节点, int 次数) {
	if (auto 账目 = singleton<GlobalData>(节点)) 账目->写入广告积累刷新次数(账目->读取广告积累刷新次数() + 次数);
}

std::string 带次数(const char* 文字, std::int64_t 次数) { return 文字 + ("（x" + std::to_string(次数)) + "）"; }
}

void 刷新栏::ready() {
	_广告按钮默认文字 = 广告获取刷新按钮->text();
	_广告按钮默认图标 = 广告获取刷新按钮->icon();
	刷新按钮->pressed.connect(*this, &刷新栏::付出);
	广告获取刷新按钮->pressed.connect(*this, &刷新栏::获取);
	更新按钮();
}

void 刷新栏::重置(int 免费次数) {
	_免费次数 = 免费次数;
	更新按钮();
}

int 刷新栏::剩余次数() const { return _免费次数 + 积累次数(*this); }

void 刷新栏::更新按钮() {
	const int 剩余 = 剩余次数();
	刷新按钮->set_visible(剩余 > 0);
	刷新按钮->set_text(带次数("刷新", 剩余));
	auto 玩家 = singleton<PlayerData>(*this);
	const auto 刷新券 = 玩家 ? 玩家->获取商店刷新券数量() : 0;
	广告获取刷新按钮->set_visible(剩余 == 0);
	广告获取刷新按钮->set_text(刷新券 > 0 ? 带次数("刷新券刷新", 刷新券) : _广告按钮默认文字);
	广告获取刷新按钮->set_icon(刷新券 > 0 ? 刷新券图标 : _广告按钮默认图标);
}

// --- Spending

void 刷新栏::付出() {
	_付出免费 = _免费次数 > 0;
	_付出免费 ? void(_免费次数--) : 增加积累(*this, -1);
	更新按钮();
	请求刷新();
}

void 刷新栏::退还() {
	_付出免费 ? void(_免费次数++) : 增加积累(*this, 1);
	更新按钮();
}

// --- Getting more

void 刷新栏::获取() {
	auto 玩家 = singleton<PlayerData>(*this);
	auto 账目 = singleton<GlobalData>(*this);
	if (!账目) return;
	// It is credited even if this panel has gone by then.
	auto 到账 = [账目, 次数 = 每次获取次数, 这里 = Ref(*this)] {
		增加积累(*账目, 次数);
		if (这里.alive()) 这里->显示到账();
		return true;
	};
	if (玩家 && 玩家->获取商店刷新券数量() > 0) {
		if (玩家->尝试消耗商店刷新券()) return void(到账());
		提醒玩家(*this, "刷新券消耗失败");
		return 更新按钮();
	}
	auto 广告 = singleton<激励广告>(*this);
	if (!广告 || !广告->请求播放激励广告(*账目, 到账)) 到账();
}

void 刷新栏::显示到账() {
	更新按钮();
	播放音效(*this, "SFX_UI_CONFIRM", -2, 0, 80);
}
