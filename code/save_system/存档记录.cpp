#include "code/save_system/存档记录.h"
#include "engine/system/cbor.h"
#include "engine/system/text.h"

namespace {
constexpr std::int64_t 当前外层格式版本 = 1;
constexpr std::size_t 校验值长度 = 64;

std::string_view 校验范围(std::string_view 字节) {
	return 字节.substr(0, 字节.size() - std::min(字节.size(), 校验值长度));
}
}

std::string 存档记录::编码() && {
	Value::Dict 外层{{"format_version", 当前外层格式版本},
	                 {"record_type", 类型},
	                 {"run_id", std::move(对局标识)},
	                 {"checkpoint_serial", 检查点序号},
	                 {"saved_unix_time", 保存时间}};
	外层.set("payload", std::move(载荷));
	外层.set("sha256", std::string(校验值长度, '0'));
	std::string 字节 = write_cbor(std::move(外层));
	return 字节.replace(字节.size() - 校验值长度, 校验值长度, sha256(校验范围(字节)));
}

存档记录::解码结果 存档记录::解码(std::string_view 字节, Id 期望类型) {
	auto 值 = parse_cbor(字节);
	auto 外层 = 值 ? 值->as_dict() : nullptr;
	if (!外层) return 失败<解码结果>("invalid_record_type");
	if (值->get("format_version", 0) != 当前外层格式版本) return 失败<解码结果>("unsupported_format");
	if (值->get("record_type", "") != 期望类型.text()) return 失败<解码结果>("wrong_record_type");
	auto 载荷 = 外层->find("payload");
	if (!载荷 || !载荷->as_dict()) return 失败<解码结果>("missing_payload");
	if (值->get("sha256", "") != sha256(校验范围(字节))) return 失败<解码结果>("checksum_mismatch");
	if (非有限数位置(*载荷)) return 失败<解码结果>("unsafe_payload");

	解码结果 结果;
	结果.记录 = {期望类型, 值->get("run_id", ""), 值->get("checkpoint_serial", 0), 值->get("saved_unix_time", 0),
	             std::move(*载荷)};
	return 结果;
}

std::optional<std::string> 非有限数位置(const Value& 值) {
	if (值.kind() == Value::Kind::Real && !std::isfinite(*值.as_real())) return "";
	auto 接上 = [](std::string 键, const std::string& 位置) { return 位置.empty() ? 键 : 键 + "/" + 位置; };
	if (auto 字典 = 值.as_dict())
		for (auto& [键, 元素] : *字典)
			if (auto 位置 = 非有限数位置(元素)) return 接上(键, *位置);
	if (auto 列表 = 值.as_list())
		for (std::size_t i = 0; i < 列表->size(); i++)
			if (auto 位置 = 非有限数位置((*列表)[i])) return 接上(std::to_string(i), *位置);
	return {};
}
