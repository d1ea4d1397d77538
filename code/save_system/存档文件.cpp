#include "code/save_system/存档文件.h"
#include "engine/system/log.h"

存档文件::存档文件(Files& 文件, Id 类型, std::string 正式路径, std::string 临时路径, 损坏时 处理)
    : _文件(文件), _类型(类型), _正式(std::move(正式路径)), _临时(std::move(临时路径)), _备份(换后缀(_正式, ".bak")),
      _处理(处理) {}

std::string 存档文件::换后缀(std::string 路径, std::string_view 后缀) {
	constexpr std::string_view 存档后缀 = ".sav";
	if (路径.ends_with(存档后缀)) 路径.resize(路径.size() - 存档后缀.size());
	return 路径.append(后缀);
}

// --- Reading

存档文件::读取结果 存档文件::读取() {
	_待另存.clear();
	auto 正式 = 读取单个(_正式);
	// With `损坏时::另存` the backup is read even if the live file is sound, since a damaged backup must be set aside.
	auto 备份 = !正式 || _处理 == 损坏时::另存 ? 读取单个(_备份) : 读取结果();
	_已读取 = true;
	_正式完好 = 正式.success;
	_仅临时完好 = false;
	_已落盘 = 已落盘::未知;
	if (正式) return 正式;

	auto 后备 = std::move(备份);
	if (!后备) {
		// After a crash during the very first write, or when both other files are lost, only the temporary file is
		// left.
		后备 = 读取单个(_临时);
		_仅临时完好 = 后备.success;
	}
	if (!后备) return 失败<读取结果>("missing_or_corrupt_save");
	后备.used_backup = true;
	return 后备;
}

存档文件::读取结果 存档文件::读取单个(const std::string& 路径) {
	auto 内容 = _文件.read(路径);
	if (内容.error == FileError::Missing) return 失败<读取结果>("missing_file");
	auto 解码 =
	    内容.error == FileError::None ? 存档记录::解码(内容.bytes, _类型) : 失败<存档记录::解码结果>("open_failed");
	if (解码) return {{}, std::move(解码.记录)};
	if (路径 != _临时) {
		log_error("[SaveManager] 存档文件无法读取：%s（%s）", 路径.c_str(), 解码.reason.c_str());
		if (_处理 == 损坏时::另存) _待另存.push_back(路径);
	}
	return 失败<读取结果>(解码);
}

// --- Writing

操作结果 存档文件::写入(存档记录 记录, Flush 落盘) {
	if (!_已读取 || 有文件消失()) 读取();
	if (!另存损坏文件()) return 失败("set_aside_failed");
	// If only the temporary file is sound, make it the live file first. Otherwise this write would overwrite it.
	if (_仅临时完好) {
		if (!移动(_临时, _正式)) return 写入失败("promote_temp_failed", _临时, "");
		_仅临时完好 = false;
		_正式完好 = true;
	}
	if (_已落盘 == 已落盘::未知) 落盘 = Flush::Now;

	if (auto 错误 = _文件.write(_临时, std::move(记录).编码(), 落盘); 错误 != FileError::None)
		return 写入失败("open_temp_failed", _临时, text_of(错误));
	if (auto 回读 = 读取单个(_临时); !回读) return 写入失败("temp_verify_failed", _临时, 回读.reason.text());

	bool 轮换 = _正式完好 && _已落盘 != 已落盘::备份;
	if (轮换) {
		if (!移动(_正式, _备份, Flush::Later)) return 写入失败("backup_rotate_failed", _正式, "");
		_正式完好 = false;
	}
	if (!移动(_临时, _正式, 落盘)) {
		if (轮换) _正式完好 = 移动(_备份, _正式);
		if (!_正式完好) _已落盘 = 已落盘::未知;
		return 写入失败("promote_temp_failed", _临时, "");
	}
	_正式完好 = true;
	_已落盘 = 落盘 == Flush::Now ? 已落盘::正式 : 已落盘::备份;
	return {};
}

bool 存档文件::有文件消失() const {
	auto 消失 = [this](const std::string& 路径) { return !_文件.exists(路径); };
	return (_正式完好 && 消失(_正式)) || (_仅临时完好 && 消失(_临时)) || (_已落盘 == 已落盘::备份 && 消失(_备份)) ||
	       std::ranges::any_of(_待另存, 消失);
}

bool 存档文件::另存损坏文件() {
	while (!_待另存.empty()) {
		auto& 路径 = _待另存.back();
		std::string 新路径;
		for (int 编号 = 1; 新路径.empty() || _文件.exists(新路径); 编号++)
			新路径 = 路径 + ".damaged-" + std::to_string(编号);
		if (!移动(路径, 新路径)) {
			log_error("[SaveManager] 损坏的存档无法另存，本次不写入：%s", 路径.c_str());
			return false;
		}
		log_warning("[SaveManager] 损坏的存档已另存为：%s", 新路径.c_str());
		_待另存.pop_back();
	}
	return true;
}

// True if the file has moved, even if its folder could not be flushed. In that case a power cut could undo the move.
// This does no harm, since the files under their old names are good saves as well.
bool 存档文件::移动(const std::string& 从, const std::string& 到, Flush 落盘) {
	auto 错误 = _文件.rename(从, 到, 落盘);
	return 错误 == FileError::None || (错误 != FileError::Missing && !_文件.exists(从) && _文件.exists(到));
}

操作结果 存档文件::写入失败(Id 原因, const std::string& 路径, std::string_view 详情) const {
	log_error("[SaveManager] 存档写入失败：%s（%s %.*s）", 路径.c_str(), 原因.c_str(), int(详情.size()), 详情.data());
	return 失败(原因);
}

std::vector<std::string> 存档文件::清除() {
	// Delete the newest file last. Otherwise a crash in between could leave only an older save, which would be loaded
	// next.
	std::vector<std::string> 未删除;
	for (auto& 路径 : {_备份, _临时, _正式})
		if (_文件.exists(路径) && _文件.remove(路径) != FileError::None && _文件.exists(路径)) 未删除.push_back(路径);
	_已读取 = false;
	return 未删除;
}
