#pragma once
#include "engine/std.h"

enum class FileError : std::uint8_t { None, Missing, Exists, Denied, NotEmpty, WrongKind, Full, BadPath, Broken };
const char* text_of(FileError error);

// Whether a change has reached the disk when the call returns, which takes milliseconds, or gets there in the next half
// minute. A crash of the game loses neither, a power cut the second. Flushing a folder brings all earlier changes of
// names in it along.
enum class Flush : std::uint8_t { Now, Later };

// The folder in which the game keeps what belongs to one player. Paths are relative to it and may not lead out of it;
// an absolute path (a platform service hands such ones over) is taken as it is.
class Files {
public:
	enum class Operation : std::uint8_t { Read, Write, Rename, Remove, MakeFolder, List };
	struct Content {
		FileError error = FileError::None;
		std::string bytes;
	};

	explicit Files(std::string folder) : _folder(std::move(folder)) {}
	// $XDG_DATA_HOME/NAME, by default ~/.local/share/NAME, also where the environment names no home folder.
	static std::string user_folder(std::string_view name);
	// Keeps the folder for this process until it ends, in whatever way. False: another one has it, and two that write
	// would each undo what the other has saved.
	bool claim();

	bool exists(std::string_view path) const;
	Content read(std::string_view path) const;
	// Replaces the whole file; missing folders are made.
	FileError write(std::string_view path, std::string_view bytes, Flush flush = Flush::Now);
	// At once and whole, also over an existing file.
	FileError rename(std::string_view from, std::string_view to, Flush flush = Flush::Now);
	// A file or an empty folder.
	FileError remove(std::string_view path);
	// With its missing parents; one that exists is fine.
	FileError make_folder(std::string_view path);
	// The names in a folder, sorted.
	FileError list(std::string_view path, std::vector<std::string>& names) const;
	// Empty for a path that is refused.
	std::string absolute(std::string_view path) const;

	// For tests: asked before each operation, and an error that it answers is the outcome.
	std::function<FileError(Operation, std::string_view path)> fault;

private:
	std::string _folder;
	std::shared_ptr<void> _claim; // the open file that is locked

	FileError check(Operation operation, std::string_view path) const;
};
