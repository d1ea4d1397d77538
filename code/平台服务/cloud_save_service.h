#pragma once
#include "code/平台服务/云存档适配器.h"
#include "engine/tree/node.h"

// How a transfer ended.
struct 云传输结果 : 操作结果 {
	Value cloud; // what the cloud reports about an uploaded archive; null if it reports nothing
};

// Copies what the player owns permanently (PlayerData) to a platform's cloud, and back. If there is no answer within
// half a minute, the transfer has failed. Late or repeated answers are ignored.
class CloudSaveService : public Node, public 云存档接入 {
public:
	// Sent once at the end of each request, but not for a request refused as "busy".
	Signal<const 云传输结果&> 云存档上传完成, 云存档下载完成;

	// Success means that the transfer has begun.
	操作结果 请求上传玩家数据();
	操作结果 请求下载玩家数据();

	操作结果 注册平台适配器(云存档适配器* 适配器) override;
	// Without an adapter these signals carry the request: a listener does the transfer and passes its result to the
	// callback.
	using 上传回调 = std::function<void(bool, const Value&)>;
	using 下载回调 = std::function<void(bool, const 云端数据&)>;
	Signal<int, const std::string&, const std::string&, const 上传回调&> 平台上传请求; // 请求序号, 路径, 元数据JSON
	Signal<int, Id, const 下载回调&> 平台下载请求;                                     // 请求序号, 存档名称

	struct 接入状态 {
		bool available, native_bridge; // whether requests can be handled, and whether an adapter handles them
		Id archive_name;
	};
	接入状态 获取平台接入状态() const;

	FIELDS(CloudSaveService, Node)

private:
	enum class 方向 : std::uint8_t { 上传, 下载 };

	云存档适配器* 当前适配器() const;
	Id 写入上传文件(const Value& 记录) const; // empty after a success; after a failure the reason
	int 开始(方向 哪边);
	Task<> 限时(方向 哪边);
	bool 等着(方向 哪边, int 序号) const { return _进行中 == 哪边 && _当前请求序号 == 序号; }
	void 上传已答复(int 序号, bool 成功, const Value& 内容);
	void 下载已答复(int 序号, bool 成功, const 云端数据& 内容);
	云传输结果 应用下载数据(const 云端数据& 内容) const;
	操作结果 结束(方向 哪边, const 云传输结果& 结果);

	Ref<云存档适配器> _平台适配器;
	std::optional<方向> _进行中;
	int _当前请求序号 = 0;
	RoutineToken _限时;
};
