#include "code/平台服务/cloud_save_service.h"
#include "code/平台服务/TapTap桥接.h"
#include "code/核心/玩家提醒.h"
#include "engine/system/clock.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/面板开关.h"

namespace {
constexpr const char* 请稍候 = "云存档正在处理中，请稍候";
constexpr const char* 不兼容 = "云存档格式不兼容，未覆盖本地数据";

// Returns the text that tells the player why a transfer has failed. For a reason without a text here, that is the
// service's own message.
std::string 失败提醒(const 云传输结果& 结果) {
	for (auto [原因, 提醒] : std::initializer_list<std::pair<Id, const char*>>{
	         {"bridge_unavailable", "TapTap云存档尚未接入原生桥接"},
	         {"busy", 请稍候},
	         {"not_logged_in", "请先登录TapTap账号"},
	         {"300001", "请先登录TapTap账号"},
	         {"save_failed", "云存档已下载，但本地存档写入失败"},
	         {"wrong_schema", 不兼容},
	         {"unsupported_schema_version", 不兼容},
	         {"invalid_player_data", 不兼容},
	         {"invalid_cloud_json", 不兼容},
	     })
		if (结果.reason == 原因) return 提醒;
	return first_text({结果.message, "云存档操作失败，请稍后重试"});
}

// Uploads the player's saved data to the cloud, or downloads it. A transfer overwrites the other copy, so the player
// has to tap twice. The panel can't be closed until the transfer has ended. The picture of a cloud on the panel comes
// to the front after a while.
class 云存档面板 : public 开合面板 {
	using 传输 = 操作结果 (CloudSaveService::*)();

	Ref<Button> 排行榜按钮; // opens the leaderboard of days played; stands outside the panel
	Ref<Button> 上传云存档按钮, 下载云存档按钮;
	double 二次确认有效秒数 = 4;
	Ref<CanvasNode> 云节点;
	double 云前置延迟秒 = 1, 云前置过渡时长 = 0.8;
	int 云前置层级增量 = 1;

	void ready() override {
		开合面板::ready();
		if (排行榜按钮) 排行榜按钮->pressed.connect(*this, &云存档面板::打开排行榜);
		上传云存档按钮->pressed.connect(*this, [this] { 按下(&CloudSaveService::请求上传玩家数据); });
		下载云存档按钮->pressed.connect(*this, [this] { 按下(&CloudSaveService::请求下载玩家数据); });
		// A change of the camp's page, for example by another finger, also closes the panel.
		became_hidden.connect(*this, [this] {
			if (开关) 开关->设置面板打开状态(false, true);
		});
		auto 服务 = singleton<CloudSaveService>(*this);
		if (!服务) return;
		服务->云存档上传完成.connect(*this, [this](const 云传输结果& 结果) { 完成(结果, "云存档上传成功"); });
		服务->云存档下载完成.connect(*this,
		                             [this](const 云传输结果& 结果) { 完成(结果, "云存档下载成功，玩家数据已更新"); });
	}

	void 打开排行榜() {
		auto 榜 = singleton<排行榜>(*this);
		榜 ? 榜->打开游玩天数排行榜() : 提醒玩家(*this, "TapTap排行榜服务尚未就绪");
	}

	// --- Transfers

	void 按下(传输 哪个) {
		if (!消费二次确认(哪个)) return 提醒玩家(*this, "请再按一次确认！！");
		auto 服务 = singleton<CloudSaveService>(*this);
		if (!服务) return 提醒玩家(*this, "云存档服务尚未就绪");
		设置处理中(true);
		auto 结果 = (服务->*哪个)();
		if (!结果 && _处理中) 完成({结果}, {}); // unless a signal has already reported the failure
	}
	bool 消费二次确认(传输 哪个) {
		const auto 现在 = tree()->clock().milliseconds();
		if (std::exchange(_待确认, nullptr) == 哪个 && 现在 <= _确认失效毫秒) return true;
		_待确认 = 哪个;
		_确认失效毫秒 = 现在 + std::llround(二次确认有效秒数 * 1000);
		return false;
	}
	void 设置处理中(bool 处理中) {
		_处理中 = 处理中;
		for (auto& 按钮 : {上传云存档按钮, 下载云存档按钮}) 按钮->set_disabled(处理中);
	}
	void 完成(const 云传输结果& 结果, const std::string& 成功提醒) {
		设置处理中(false);
		提醒原文(*this, 结果 ? 成功提醒 : 失败提醒(结果));
	}

	// --- Opening and closing

	void 请求关闭() override { _处理中 ? 提醒玩家(*this, 请稍候) : 开合面板::请求关闭(); }
	void 应用打开状态(bool 打开, bool 立即完成) override {
		_待确认 = nullptr;
		恢复云节点层级();
		开合面板::应用打开状态(打开, 立即完成);
		if (打开) 前置云节点();
	}
	void 前置云节点() {
		_云前置补间 = tween(*this);
		_云前置补间.wait(动画->length(打开动画名) + 云前置延迟秒);
		_云前置补间.then().to(*云节点, "tint.a", 0, 云前置过渡时长 * 0.35).ease(Ease::SineOut);
		_云前置补间.then().call([this] {
			_云已前置 = true;
			云节点->z += 云前置层级增量;
		});
		_云前置补间.then().to(*云节点, "tint.a", 1, 云前置过渡时长 * 0.65).ease(Ease::SineInOut);
	}
	void 恢复云节点层级() {
		_云前置补间.stop();
		if (std::exchange(_云已前置, false)) 云节点->z -= 云前置层级增量;
		云节点->tint.a = 1;
	}

	传输 _待确认 = nullptr; // the transfer that waits for its second tap
	std::int64_t _确认失效毫秒 = 0;
	bool _处理中 = false, _云已前置 = false;
	Tween _云前置补间;

	FIELDS(云存档面板, 开合面板, 排行榜按钮, 上传云存档按钮, 下载云存档按钮, 二次确认有效秒数, 云节点, 云前置延迟秒,
	       云前置过渡时长, 云前置层级增量)
};

DEFINE_FIELDS(云存档面板, field_range("二次确认有效秒数", 1, 10), field_range("云前置延迟秒", 0, 10),
              field_range("云前置过渡时长", 0.05, 3), field_range("云前置层级增量", -10, 10))
}
