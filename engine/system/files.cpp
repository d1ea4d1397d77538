#include "engine/system/files.h"
#include "engine/system/log.h"
#include <fcntl.h>
#include <filesystem>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
namespace fs = std::filesystem;

FileError from_errno(int code) {
	switch (code) {
	case 0: return FileError::None;
	case ENOENT: return FileError::Missing;
	case EEXIST: return FileError::Exists;
	case EACCES:
	case EPERM:
	case EROFS: return FileError::Denied;
	case ENOTEMPTY: return FileError::NotEmpty;
	case EISDIR:
	case ENOTDIR: return FileError::WrongKind;
	case ENOSPC:
	case EDQUOT: return FileError::Full;
	case ENAMETOOLONG: return FileError::BadPath;
	default: return FileError::Broken;
	}
}

FileError from_code(const std::error_code& code) { return from_errno(code.value()); }

// An open file or folder, closed at the end of its scope.
class Descriptor {
public:
	Descriptor(const std::string& path, int flags) : _number(::open(path.c_str(), flags | O_CLOEXEC, 0644)) {}
	~Descriptor() {
		if (_number >= 0) ::close(_number);
	}
	Descriptor(const Descriptor&) = delete;
	Descriptor& operator=(const Descriptor&) = delete;
	explicit operator bool() const { return _number >= 0; }
	int number() const { return _number; }

private:
	int _number;
};

// Writes a file's folder to the disk. Without this, a new or renamed file may be lost in a power cut.
FileError flush_folder_of(const std::string& path) {
	Descriptor folder(fs::path(path).parent_path().string(), O_RDONLY | O_DIRECTORY);
	if (!folder) return from_errno(errno);
	if (::fsync(folder.number()) == 0) return FileError::None;
	return errno == EINVAL ? FileError::None : from_errno(errno); // EINVAL: this file system can't flush folders
}

FileError write_all(int file, std::string_view bytes) {
	while (!bytes.empty()) {
		auto written = ::write(file, bytes.data(), bytes.size());
		if (written < 0 && errno == EINTR) continue;
		if (written < 0) return from_errno(errno);
		bytes.remove_prefix(std::size_t(written));
	}
	return FileError::None;
}
}

// Returns the path in an environment variable; empty if the variable is not set or its path is not absolute.
static fs::path folder_from(const char* variable) {
	auto value = std::getenv(variable);
	fs::path path(value ? value : "");
	return path.is_absolute() ? path : fs::path();
}

// Some services and start scripts do not set HOME. In this case, look the folder up in the system's list of users.
static fs::path home_folder() {
	if (auto home = folder_from("HOME"); !home.empty()) return home;
	auto user = ::getpwuid(::getuid());
	if (user && user->pw_dir && *user->pw_dir == '/') return user->pw_dir;
	log_warning("This user has no home folder: the game is saved in the current one");
	return {};
}

const char* text_of(FileError error) {
	constexpr const char* texts[] = {"no error",      "not found",        "exists already",
	                                 "not permitted", "folder not empty", "wrong kind of file",
	                                 "no space left", "path refused",     "cannot be read or written"};
	return texts[std::size_t(error)];
}

std::string Files::user_folder(std::string_view name) {
	if (auto data = folder_from("XDG_DATA_HOME"); !data.empty()) return data / name;
	return home_folder() / ".local/share" / name;
}

// Returns false only if another process has the lock. If the file system does not support locks, this returns true, so
// that the game can run. The system releases the lock when the process ends.
bool Files::claim() {
	std::error_code ignored;
	fs::create_directories(_folder, ignored);
	auto file = std::make_shared<Descriptor>(absolute("in_use"), O_RDWR | O_CREAT);
	if (*file && ::flock(file->number(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return false;
	_claim = std::move(file);
	return true;
}

std::string Files::absolute(std::string_view path) const {
	if (path.find('\0') != path.npos) return {};
	fs::path wanted(path);
	if (wanted.is_absolute()) return wanted.lexically_normal();
	wanted = wanted.lexically_normal();
	if (!wanted.empty() && *wanted.begin() == "..") return {};
	return fs::absolute(_folder) / wanted;
}

FileError Files::check(Operation operation, std::string_view path) const {
	if (absolute(path).empty()) return FileError::BadPath;
	return fault ? fault(operation, path) : FileError::None;
}

bool Files::exists(std::string_view path) const {
	std::error_code ignored;
	auto full = absolute(path);
	return !full.empty() && fs::exists(full, ignored);
}

Files::Content Files::read(std::string_view path) const {
	if (auto error = check(Operation::Read, path); error != FileError::None) return {error, {}};
	Descriptor file(absolute(path), O_RDONLY);
	if (!file) return {from_errno(errno), {}};
	Content content;
	char block[65536];
	while (true) {
		auto got = ::read(file.number(), block, sizeof block);
		if (got < 0 && errno == EINTR) continue;
		if (got < 0) return {from_errno(errno), {}};
		if (got == 0) return content;
		content.bytes.append(block, std::size_t(got));
	}
}

FileError Files::write(std::string_view path, std::string_view bytes, Flush flush) {
	if (auto error = check(Operation::Write, path); error != FileError::None) return error;
	auto full = absolute(path);
	std::error_code code;
	fs::create_directories(fs::path(full).parent_path(), code);
	if (code) return from_code(code);
	Descriptor file(full, O_WRONLY | O_CREAT | O_TRUNC);
	if (!file) return from_errno(errno);
	if (auto error = write_all(file.number(), bytes); error != FileError::None || flush == Flush::Later) return error;
	return ::fsync(file.number()) == 0 ? flush_folder_of(full) : from_errno(errno);
}

FileError Files::rename(std::string_view from, std::string_view to, Flush flush) {
	if (auto error = check(Operation::Rename, from); error != FileError::None) return error;
	auto target = absolute(to);
	if (target.empty()) return FileError::BadPath;
	if (::rename(absolute(from).c_str(), target.c_str()) != 0) return from_errno(errno);
	return flush == Flush::Now ? flush_folder_of(target) : FileError::None;
}

FileError Files::remove(std::string_view path) {
	if (auto error = check(Operation::Remove, path); error != FileError::None) return error;
	std::error_code code;
	if (!fs::remove(absolute(path), code) && !code) return FileError::Missing;
	return from_code(code);
}

FileError Files::make_folder(std::string_view path) {
	if (auto error = check(Operation::MakeFolder, path); error != FileError::None) return error;
	std::error_code code;
	fs::create_directories(absolute(path), code);
	return from_code(code);
}

FileError Files::list(std::string_view path, std::vector<std::string>& names) const {
	names.clear();
	if (auto error = check(Operation::List, path); error != FileError::None) return error;
	std::error_code code;
	for (fs::directory_iterator entry(absolute(path), code), end; !code && entry != end; entry.increment(code))
		names.push_back(entry->path().filename());
	std::ranges::sort(names);
	return from_code(code);
}
