#pragma once
#include "engine/std.h"

enum class FileError : std::uint8_t { None, Missing, Exists, Denied, NotEmpty, WrongKind, Full, BadPath, Broken };
const char* text_of(FileError error);

// When a change is written to the disk. `Now`: before the call returns, together with all earlier renames in the same
// folder; this takes some milliseconds. `Later`: by the system, within half a minute. Until then, a power cut can undo
// the change, but a crash of the game cannot.
enum class Flush : std::uint8_t { Now, Later };

// The folder in which the game keeps a player's files. Paths are relative to it and may not lead out of it. Absolute
// paths, such as those from a platform service, are used unchanged.
class Files {
public:
	enum class Operation : std::uint8_t { Read, Write, Rename, Remove, MakeFolder, List };
	struct Content {
		FileError error = FileError::None;
		std::string bytes;
	};

	explicit Files(std::string folder) : _folder(std::move(folder)) {}
	// The folder $XDG_DATA_HOME/NAME, or ~/.local/share/NAME where that variable is not set.
	static std::string user_folder(std::string_view name);
	// Locks the folder for this process. The lock ends with the process, even after a crash. Returns false if another
	// process has locked the folder: two running games would overwrite each other's saves.
	bool claim();

	bool exists(std::string_view path) const;
	Content read(std::string_view path) const;
	// Replaces the whole file. Creates missing folders.
	FileError write(std::string_view path, std::string_view bytes, Flush flush = Flush::Now);
	// Atomic: after a crash there is either the old file or the new one. Replaces an existing file at `to`.
	FileError rename(std::string_view from, std::string_view to, Flush flush = Flush::Now);
	// Removes a file or an empty folder.
	FileError remove(std::string_view path);
	// Also creates missing parent folders. It is no error if the folder exists already.
	FileError make_folder(std::string_view path);
	// The names in a folder, sorted.
	FileError list(std::string_view path, std::vector<std::string>& names) const;
	// Returns the absolute path, or an empty text for a path that leads out of the folder.
	std::string absolute(std::string_view path) const;

	// For tests: called before each operation. If it returns an error, the operation fails with this error.
	std::function<FileError(Operation, std::string_view path)> fault;

private:
	std::string _folder;
	std::shared_ptr<void> _claim; // the open file that is locked

	FileError check(Operation operation, std::string_view path) const;
};
