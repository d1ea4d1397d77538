/*
 * Moves the player's permanent record to a cloud and back, one transfer at a time. An upload is
 * exported from PlayerData, written to a local file and handed over by its path; a download is
 * parsed and checked before PlayerData applies it. An adapter does the transfer, or a listener of
 * the request signals if there is no adapter. 开始 numbers the transfer and starts its time limit,
 * and answers, time-outs and early failures all meet in 结束, which sends the completion signal.
 */
#include "code/平台服务/cloud_save_service.h"
#include "code/平台服务/平台回复.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CloudSaveService)

namespace {
constexpr Id 云存档名称 = "player_data";
constexpr std::string_view 云存档目录 = "cloud_save", 上传临时文件路径 = "cloud_save/player_data.json";
constexpr double 请求超时秒数 = 30;

云传输结果 云失败(Id 原因, std::string 消息) { return 失败<云传输结果>(原因, std::move(消息)); }
云传输结果 无人接手() { return 云失败("bridge_unavailable", "TapTap 云存档原生桥尚未接入"); }

// JSON text that the platform shows beside the archive.
std::string 上传元数据(const Value& 记录) {
	Value::Dict 附加{{"schema_version", 记录.get("schema_version", 0)},
	                 {"saved_unix_time", 记录.get("saved_unix_time", 0)}};
	// `extra` is a string that itself holds JSON, so a reader has to parse it a second time.
	return write_json(
	    Value::Dict{{"name", 云存档名称}, {"summary", "玩家长期数据"}, {"extra", write_json(附加)}, {"playtime", 0}});
}

云传输结果 平台失败(const Value& 内容) {
	// A dictionary supplies the code and the message separately. Any other content is taken as the
	// message itself, and a missing code becomes "request_failed".
	auto 代码 = 回复文本(内容["code"]);
	return 云失败(Id(代码.empty() ? "request_failed" : 代码), 回复文本(内容.as_dict() ? 内容["message"] : 内容));
}

// Returns the record, or the reason why there is none.
std::variant<Value, Id> 解析下载数据(const Files& 文件, const 云端数据& 数据) {
	// The platform may deliver a finished value, the path of a file or the JSON text itself. The
	// last two are parsed below; in each form only a dictionary is accepted as a record.
	if (auto 记录 = std::get_if<Value>(&数据)) {
		if (记录->as_dict()) return *记录;
		return Id("unsupported_download_data");
	}
	Files::Content 内容;
	if (auto 来源 = std::get_if<云端文件>(&数据))
		内容 = 文件.read(来源->路径);
	else
		内容.bytes = std::get<std::string>(数据);
	if (内容.error != FileError::None) return Id("open_download_file_failed");
	auto 记录 = parse_json(内容.bytes);
	if (记录 && 记录->as_dict()) return *记录;
	return Id("invalid_cloud_json");
}
}

// --- The adapter

操作结果 CloudSaveService::注册平台适配器(云存档适配器* 适配器) {
	if (!适配器) return 失败("invalid_adapter");
	_平台适配器 = 适配器;
	return {};
}

云存档适配器* CloudSaveService::当前适配器() const {
	// A registered adapter that no longer exists gives null here, and the bridge found in the tree
	// takes over.
	auto 已注册 = _平台适配器.alive();
	return 已注册 ? 已注册 : singleton<云存档原生桥>(*this);
}

CloudSaveService::接入状态 CloudSaveService::获取平台接入状态() const {
	const bool 有适配器 = 当前适配器();
	return {有适配器 || 平台上传请求.has_listeners(), 有适配器, 云存档名称};
}

// --- Upload

操作结果 CloudSaveService::请求上传玩家数据() {
	if (_进行中) return 失败("busy");
	auto 玩家 = singleton<PlayerData>(*this);
	if (!玩家) return 结束(方向::上传, 云失败("missing_player_data", "PlayerData 云存档导出接口不可用"));
	const auto 记录 = 玩家->导出云存档数据();
	if (auto 原因 = 写入上传文件(记录); !原因.empty()) return 结束(方向::上传, 云失败(原因, "无法生成云存档上传文件"));
	auto 适配器 = 当前适配器();
	if (!适配器 && !平台上传请求.has_listeners()) return 结束(方向::上传, 无人接手());

	// The transfer must be open before it is handed over: 等着 would reject an answer that arrives
	// within the call.
	const int 序号 = 开始(方向::上传);
	const auto 路径 = tree()->files().absolute(上传临时文件路径), 元数据 = 上传元数据(记录);
	if (适配器) {
		适配器->上传完成.connect(*this, &CloudSaveService::上传已答复);
		适配器->请求上传(序号, 路径, 元数据);
	} else
		平台上传请求(序号, 路径, 元数据, [我 = Ref(*this), 序号](bool 成功, const Value& 内容) {
			// The listener may keep the callback longer than this node lives, hence the weak
			// reference.
			if (我) 我->上传已答复(序号, 成功, 内容);
		});
	return {};
}

Id CloudSaveService::写入上传文件(const Value& 记录) const {
	auto& 文件 = tree()->files();
	if (文件.make_folder(云存档目录) != FileError::None) return "create_directory_failed";
	auto 写入 = 文件.write(上传临时文件路径, write_json(记录), Flush::Later);
	return 写入 == FileError::None ? Id() : Id("open_upload_file_failed");
}

void CloudSaveService::上传已答复(int 序号, bool 成功, const Value& 内容) {
	// If request 3 times out and request 4 is running, a late answer to 3 fails this check and
	// can't end 4.
	if (!等着(方向::上传, 序号)) return;
	if (!成功) return void(结束(方向::上传, 平台失败(内容)));
	云传输结果 结果{{.reason = "uploaded"}};
	if (内容.as_dict()) 结果.cloud = 内容;
	结束(方向::上传, 结果);
}

// --- Download

操作结果 CloudSaveService::请求下载玩家数据() {
	if (_进行中) return 失败("busy");
	auto 适配器 = 当前适配器();
	if (!适配器 && !平台下载请求.has_listeners()) return 结束(方向::下载, 无人接手());

	const int 序号 = 开始(方向::下载);
	if (适配器) {
		适配器->下载完成.connect(*this, &CloudSaveService::下载已答复);
		适配器->请求下载(序号, 云存档名称);
	} else
		平台下载请求(序号, 云存档名称, [我 = Ref(*this), 序号](bool 成功, const 云端数据& 内容) {
			if (我) 我->下载已答复(序号, 成功, 内容);
		});
	return {};
}

void CloudSaveService::下载已答复(int 序号, bool 成功, const 云端数据& 内容) {
	if (!等着(方向::下载, 序号)) return;
	if (成功) return void(结束(方向::下载, 应用下载数据(内容)));
	auto 值 = std::get_if<Value>(&内容);
	auto 文本 = std::get_if<std::string>(&内容);
	结束(方向::下载, 平台失败(值 ? *值 : 文本 ? Value(*文本) : Value()));
}

云传输结果 CloudSaveService::应用下载数据(const 云端数据& 内容) const {
	auto 解析 = 解析下载数据(tree()->files(), 内容);
	// Every failure up to here leaves the local player data as it was, because PlayerData first
	// sees the record when it is known to be a dictionary.
	if (auto 原因 = std::get_if<Id>(&解析)) return 云失败(*原因, "云存档数据无法解析");
	auto 玩家 = singleton<PlayerData>(*this);
	if (!玩家) return 云失败("missing_player_data", "PlayerData 云存档应用接口不可用");
	auto 应用 = 玩家->应用云存档数据(std::get<Value>(解析));
	if (!应用) return 云失败(应用.reason, "下载成功，但本地玩家数据未被修改");
	return {{.reason = "downloaded_and_applied"}};
}

// --- Begin and end of a transfer

int CloudSaveService::开始(方向 哪边) {
	_进行中 = 哪边;
	start(限时(哪边), _限时);
	return ++_当前请求序号;
}

Task<> CloudSaveService::限时(方向 哪边) {
	if (!co_await wait_seconds(请求超时秒数, real_time)) co_return;
	结束(哪边, 云失败("request_timeout", 哪边 == 方向::上传 ? "TapTap 云存档上传超时" : "TapTap 云存档下载超时"));
}

// Clears the state before sending the signal, since a listener may begin the next transfer immediately.
操作结果 CloudSaveService::结束(方向 哪边, const 云传输结果& 结果) {
	_进行中.reset();
	_限时.move_on();
	(哪边 == 方向::上传 ? 云存档上传完成 : 云存档下载完成)(结果);
	// Returning the result lets a request that fails before it begins report the same reason to
	// its caller and to the signal's listeners.
	return 结果;
}
