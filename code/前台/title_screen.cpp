/*
 * Fades the title in, then turns a press or key into a login or a change of scene. Requests go
 * through 请求进入, which locks itself with _已请求进入 until 交还按钮 unlocks it. A successful login only sets
 * _已通过登录, so it takes a second request to reach 进入游戏.
 */
#include "code/前台/title_screen.h"
#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/前台/end_screen.h"
#include "code/前台/场景加载.h"
#include "code/平台服务/登录验证.h"
#include "code/核心/game.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(TitleScreen, field_range("进入淡入时间", 0.1, 5))

TitleScreen::TitleScreen() { set_pause_mode(PauseMode::AlwaysRuns); }

void TitleScreen::ready() {
	继续按钮->pressed.connect(*this, &TitleScreen::请求进入);
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->退出战斗场景();
	if (auto 加载页 = singleton<场景加载>(*this)) 加载页->场景加载失败.connect(*this, &TitleScreen::on场景加载失败);
	if (auto 登录 = singleton<登录验证>(*this)) 登录->登录验证完成.connect(*this, &TitleScreen::on登录验证完成);
	if (auto 画面 = singleton<EndScreen>(*this)) 画面->序章流程已取消.connect(*this, &TitleScreen::交还按钮);
	显示版本号();
	淡入();
	if (auto 存档 = singleton<SaveManager>(*this))
		if (auto 文本 = 存档->取出档案提醒(); !文本.empty()) 提醒玩家(*this, 文本);
}

void TitleScreen::淡入() {
	_淡入中 = true;
	tween(*this).to(*进入黑幕, "tint.a", 0, 进入淡入时间).from(1).then().call([this] {
		_淡入中 = false;
		进入黑幕->set_visible(false);
	});
}

void TitleScreen::显示版本号() {
	auto 登录 = singleton<登录验证>(*this);
	std::string 名称(登录 ? trimmed(登录->获取版本名称()) : "");
	// "1.2" is shown as "v1.2", while "V1.2" stays as it is.
	if (!名称.empty()) 版本号->set_text((名称[0] == 'v' || 名称[0] == 'V' ? "" : "v") + 名称);
}

void TitleScreen::late_input(InputEvent& event) {
	const bool 按下 = event.kind == InputEvent::Kind::Press;
	// During the fade or a pending request the event is left unhandled. A held key counts once,
	// since its repeats are dropped.
	if (_已请求进入 || _淡入中 || (!按下 && (event.kind != InputEvent::Kind::KeyDown || event.repeat))) return;
	event.handle();
	if (按下) 播放按钮音效(*this);
	请求进入();
}

void TitleScreen::请求进入() {
	if (_已请求进入 || _淡入中) return;
	_已请求进入 = true;
	继续按钮->set_disabled(true);
	auto game = singleton<Game>(*this);
	auto 登录 = singleton<登录验证>(*this);
	// A missing login service is no exemption: unless the game skips the login, the player is told
	// and gets the button back.
	const bool 免登录 = (game && game->跳过TapTap登录验证) || (登录 && !登录->有平台());
	if (_已通过登录 || 免登录) return 进入游戏();
	if (!登录) 提醒玩家(*this, "TapTap登录服务尚未就绪");
	if (!登录 || !登录->请求登录与验证()) 交还按钮();
}

void TitleScreen::on登录验证完成(bool 成功, Id) {
	if (!_已请求进入) return;
	// Unlocked before the result is looked at, so that the player can try again after a failed
	// login too.
	交还按钮();
	if (!成功) return;
	_已通过登录 = true;
	提醒玩家(*this, "验证完成，请再次点击进入游戏");
}

void TitleScreen::进入游戏() {
	auto 画面 = singleton<EndScreen>(*this);
	if (画面 && 该播放序章()) return 画面->播放序章();
	// With a loading page this returns None at once and a failure arrives later by signal. Without
	// one the error is returned here, and the same handler deals with it.
	if (auto 错误 = 切换场景(*this, 目标场景路径); 错误 != SceneError::None) on场景加载失败(目标场景路径, 错误);
}

// The prologue is shown once, and never to a player who has already begun a run.
bool TitleScreen::该播放序章() const {
	auto 存档 = singleton<SaveManager>(*this);
	return 存档 && !存档->是否已播放序章() && !存档->是否已经开始过首次探索() && !存档->是否存在可继续本局();
}

void TitleScreen::交还按钮() {
	_已请求进入 = false;
	继续按钮->set_disabled(false);
}

void TitleScreen::on场景加载失败(Id 场景路径, SceneError 错误码) {
	// The signal reports each failed change of scene, also one to the prologue's battle, which has
	// its own handler.
	if (场景路径 != 目标场景路径) return;
	交还按钮();
	log_error("[TitleScreen] 无法进入目标场景：%s，错误码：%d", 场景路径.c_str(), int(错误码));
}
