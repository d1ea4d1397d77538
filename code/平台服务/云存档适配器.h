#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"
#include "engine/time/signal.h"

// A downloaded record that the platform hands over as a file.
struct 云端文件 {
	std::string 路径; // a file on this device with the JSON text
};
// The record itself, its JSON text, or a file with the text.
using 云端数据 = std::variant<Value, std::string, 云端文件>;

// Uploads the player's record to a platform's cloud and downloads it again. The result of each request comes later as a
// signal, on the main thread, with the number of the request.
class 云存档适配器 {
public:
	virtual ~云存档适配器() = default;
	// The arguments are 请求序号, whether the request succeeded, and its result. After an upload, the result is what
	// the cloud reports about the archive; after a download, it is the record. After a failure, the result is a
	// dictionary with "code" and "message", or only the message.
	Signal<int, bool, const Value&> 上传完成;
	Signal<int, bool, const 云端数据&> 下载完成;

	virtual void 请求上传(int 请求序号, const std::string& 本地文件绝对路径, const std::string& 元数据JSON) = 0;
	virtual void 请求下载(int 请求序号, Id 存档名称) = 0; // the latest archive of this name
};

// The adapter that a phone's plug-in provides: a node directly below the tree's root. It is used while no other adapter
// is registered.
class 云存档原生桥 : public 云存档适配器 {};

// Keeps the player's record in a cloud, through an adapter that registers here.
class 云存档接入 {
public:
	virtual ~云存档接入() = default;
	virtual 操作结果 注册平台适配器(云存档适配器* 适配器) = 0; // replaces an earlier one
};
