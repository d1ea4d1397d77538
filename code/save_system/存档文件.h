#pragma once
#include "code/save_system/存档记录.h"
#include "engine/system/files.h"

// One save on disk: the live file, the save before it as a backup, and a temporary file while a write is under way.
// Whatever happens during a write (a crash, a full disk), the last save or the one before it can be read afterwards.
class 存档文件 {
public:
	// What the next write does with a damaged file: overwrite it, or first rename it, so that a player's whole progress
	// can still be rescued.
	enum class 损坏时 : std::uint8_t { 覆盖, 另存 };

	// The backup is named like the live file, with ".bak" in place of ".sav".
	存档文件(Files& 文件, Id 类型, std::string 正式路径, std::string 临时路径, 损坏时 处理 = 损坏时::覆盖);
	// The path with another ending in place of ".sav".
	static std::string 换后缀(std::string 路径, std::string_view 后缀);

	struct 读取结果 : 操作结果 {
		存档记录 记录;
		bool used_backup = false; // the live file could not be read; what was written last may be lost
	};
	// Changes nothing on disk.
	读取结果 读取();
	// If the write fails, the previous save can still be read. A power cut can't undo a save written with
	// `Flush::Now`.
	操作结果 写入(存档记录 记录, Flush 落盘 = Flush::Now);
	// Deletes all three files. Returns the paths of those that could not be deleted.
	std::vector<std::string> 清除();

	// Files that the last read found damaged and the next write will set aside.
	const std::vector<std::string>& 待另存文件() const { return _待另存; }

private:
	读取结果 读取单个(const std::string& 路径);
	// True if somebody else, such as a clean-up tool, has deleted a file that the next write relies on.
	bool 有文件消失() const;
	bool 另存损坏文件();
	bool 移动(const std::string& 从, const std::string& 到, Flush 落盘 = Flush::Now);
	操作结果 写入失败(Id 原因, const std::string& 路径, std::string_view 详情) const;

	Files& _文件;
	Id _类型;
	std::string _正式, _临时, _备份;
	损坏时 _处理;

	// The state of the files after the last read or write. Only a sound live file may replace the backup.
	bool _已读取 = false, _正式完好 = false, _仅临时完好 = false;
	// The file that has certainly reached the disk, and so survives a power cut. Don't overwrite it before a later save
	// has reached the disk too. After a read no such file is known, so the next write waits for the disk in any case.
	enum class 已落盘 : std::uint8_t { 未知, 正式, 备份 } _已落盘 = 已落盘::未知;
	std::vector<std::string> _待另存;
};
