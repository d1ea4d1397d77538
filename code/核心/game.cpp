#include "code/核心/game.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Game, field_range("每帧死亡收益最大结算数", 1, 2), field_range("每帧死亡收益预算毫秒", 0.1, 5),
              field_property<&Game::是否启用调试模式, &Game::设置调试模式>("调试模式"))

namespace {
constexpr const char *设置路径 = "config.json", *设置临时路径 = "config.json.tmp",
                     *设置损坏路径 = "config.damaged.json";

constexpr std::pair<const char*, double 设置配置::*> 音量键[] = {
    {"music_volume", &设置配置::音乐音量},
    {"sfx_volume", &设置配置::音效音量},
};
constexpr std::pair<const char*, bool 设置配置::*> 开关键[] = {
    {"auto_speed_enabled", &设置配置::自动倍速启用},
    {"base_speed_enabled", &设置配置::基础倍率启用},
    {"light_crt_enabled", &设置配置::轻量crt效果启用},
    {"auto_rest_enabled", &设置配置::自动休整启用},
    {"auto_equip_relic_enabled", &设置配置::自动装备圣遗物启用},
    {"vibrate_enabled", &设置配置::震动开关},
    {"rear_mirror_enabled", &设置配置::启用后排视野镜},
};

// Settings that are missing or of a wrong type keep their present value.
设置配置 读出设置(const Value& 内容, 设置配置 设置) {
	for (auto [键, 音量] : 音量键)
		if (auto 数值 = 内容[键].as_real()) 设置.*音量 = std::clamp(*数值, 0.0, 1.0);
	for (auto [键, 开关] : 开关键)
		if (auto 数值 = 内容[键].as_real())
			设置.*开关 = *数值 != 0;
		else
			设置.*开关 = 内容.get(键, 设置.*开关);
	return 设置;
}

constexpr int 连杀震动门槛 = 3;
constexpr double 连杀窗口秒数 = 1;
constexpr int 震动节流毫秒 = 35;
}

void Game::enter() {
	读取设置();
	敌人死亡.connect(*this, &Game::计入连杀);
	手机震动.connect(*this, &Game::震动手机);
	defer([this] { 连接事件进程(); }); // the event driver enters the tree after this node
}

void Game::frame(double delta) {
	_死亡收益.结算一帧(tree()->clock(), std::clamp(每帧死亡收益最大结算数, 1, 2), 每帧死亡收益预算毫秒);
	_连杀窗口剩余秒数 = std::max(_连杀窗口剩余秒数 - delta, 0.0);
}

// --- Settings

void Game::读取设置() {
	auto& 文件 = tree()->files();
	auto 原文 = 文件.read(设置路径);
	auto 内容 = 原文.error == FileError::None ? parse_json(原文.bytes) : std::nullopt;
	if (内容 && 内容->as_dict()) {
		bool 原后排视野镜 = _设置.启用后排视野镜;
		_设置 = 读出设置(*内容, _设置);
		if (_设置.启用后排视野镜 != 原后排视野镜) 后排视野镜开关变化(_设置.启用后排视野镜);
	} else {
		if (原文.error != FileError::Missing) {
			bool 已保留 = 文件.rename(设置路径, 设置损坏路径) == FileError::None;
			log_warning("[Game] 设置文件无法读取，恢复默认设置。%s", 已保留 ? "原文件已改名保留。" : "");
		}
		排队写入设置();
	}
	设置配置变化(_设置);
}

// A slider that is being dragged changes a setting many times. So the file is written once, at the end of the frame,
// also in a pause.
void Game::排队写入设置() {
	if (std::exchange(_设置待写入, true)) return;
	defer([this] { 写入设置(); });
}

void Game::写入设置() {
	_设置待写入 = false;
	Value::Dict 内容{{"schema_version", 1}};
	for (auto [键, 音量] : 音量键) 内容.set(键, _设置.*音量);
	for (auto [键, 开关] : 开关键) 内容.set(键, _设置.*开关);
	// Flush::Later keeps this frame from waiting for the disk.
	auto& 文件 = tree()->files();
	auto 错误 = 文件.write(设置临时路径, write_json(std::move(内容), {.indent = "\t", .sorted = true}), Flush::Later);
	if (错误 == FileError::None) 错误 = 文件.rename(设置临时路径, 设置路径, Flush::Later);
	if (错误 != FileError::None) log_warning("[Game] 设置无法保存：%s", text_of(错误));
}

void Game::改音量(double 设置配置::*音量, double 数值) {
	数值 = std::clamp(数值, 0.0, 1.0);
	if (approximately_equal(_设置.*音量, 数值)) return;
	_设置.*音量 = 数值;
	排队写入设置();
	设置配置变化(_设置);
}

bool Game::改开关(bool 设置配置::*开关, bool 启用, const Signal<bool>* 单独信号) {
	if (_设置.*开关 == 启用) return false;
	_设置.*开关 = 启用;
	排队写入设置();
	if (单独信号) (*单独信号)(启用);
	设置配置变化(_设置);
	return true;
}

void Game::设置自动倍速启用(bool 启用) {
	if (改开关(&设置配置::自动倍速启用, 启用, &自动倍速设置变化) && 启用) 同步自动倍速请求();
}

void Game::设置调试模式(bool 启用) {
	if (std::exchange(_调试模式, 启用) != 启用) 调试模式变化(启用);
}

// --- The end of a run

bool Game::尝试请求进入结局(结局状态 状态) {
	if (std::exchange(_结局已请求, true)) return false;
	请求进入结局(状态);
	return true;
}

// --- Dead enemies

void Game::提交敌人被击败(Node& 敌人, const Record& 攻击数据) {
	if (_待发送击败.empty()) defer([this] { 发送击败批次(); });
	_待发送击败.push_back({敌人, 攻击数据});
	敌人被击败(敌人, 攻击数据);
}

void Game::发送击败批次() {
	// Listeners may defeat more enemies. Those belong to the next batch.
	auto 批次 = std::exchange(_待发送击败, {});
	_正在发送击败批次 = true;
	敌人被击败批次(批次);
	_正在发送击败批次 = false;
}

// --- Feedback

void Game::触发震动(double 相机强度, double 手机强度) {
	相机震动(相机强度);
	手机震动(手机强度);
}

// The third kill within a second shakes the camera and the phone. Later kills in the same second don't.
void Game::计入连杀() {
	if (_连杀窗口剩余秒数 <= 0) {
		_连杀窗口剩余秒数 = 连杀窗口秒数;
		_连杀窗口内击杀数 = 0;
	}
	if (++_连杀窗口内击杀数 == 连杀震动门槛) 触发震动(1.2, 0.2);
}

void Game::震动手机(double 强度) {
	强度 = std::clamp(强度, 0.0, 1.0);
	auto 现在 = tree()->clock().milliseconds();
	if (!_设置.震动开关 || !(强度 > 0.01) || 现在 - _上次震动毫秒 < 震动节流毫秒) return;
	_上次震动毫秒 = 现在;
	start(连续震动(int(18 + 70 * 强度), 1 + int(2 * 强度)));
}

Task<> Game::连续震动(int 毫秒, int 次数) {
	for (tree()->device().vibrate(毫秒); --次数 > 0; tree()->device().vibrate(毫秒))
		if (!co_await wait_seconds(0.04, real_time)) co_return;
}

void Game::连接事件进程() {
	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return;
	进程->事件开始.connect(
	    *this, [this](const EncounterEventResource& 事件) { 暂停自动倍速(事件.事件类型 != EventType::ENEMY); });
	进程->敌人交战开始.connect(*this, &Game::暂停自动倍速, true);
	进程->事件完成.connect(*this, &Game::暂停自动倍速, false);
	同步自动倍速请求();
}

// The automatic speed-up is for walking. Fights and stations suspend it.
void Game::暂停自动倍速(bool 是否) {
	_自动倍速因事件暂停 = 是否;
	同步自动倍速请求();
}

void Game::同步自动倍速请求() {
	if (_设置.自动倍速启用) 请求设置倍速(!_自动倍速因事件暂停);
}

void Game::播放寒暄文本(const std::string& 文本) {
	if (std::string 内容(trimmed(文本)); !内容.empty()) 请求播放寒暄文本(内容);
}

bool Game::是否已配置评价直链() const { return !trimmed(TapTap评价直链).empty(); }

bool Game::打开TapTap评价() {
	return 是否已配置评价直链() && tree()->device().open_link(std::string(trimmed(TapTap评价直链)));
}
